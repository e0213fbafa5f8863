import assert from "node:assert/strict";
import { execFileSync, spawnSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { after, test } from "node:test";
import { fileURLToPath } from "node:url";

const folder = fs.mkdtempSync(path.join(os.tmpdir(), "make-sounds-"));
after(() => fs.rmSync(folder, { recursive: true }));

const write = (file, text) => {
  fs.mkdirSync(path.dirname(`${folder}/data/${file}`), { recursive: true });
  fs.writeFileSync(`${folder}/data/${file}`, text);
};
const made = () =>
  Object.fromEntries(
    fs
      .readdirSync(`${folder}/made`, { recursive: true })
      .filter((file) => file.endsWith(".ogg"))
      .sort()
      .map((file) => [file, fs.statSync(`${folder}/made/${file}`).ino]),
  );
const maker = fileURLToPath(new URL("../../tools/make_sounds.mjs", import.meta.url));
const make = (env = process.env) =>
  spawnSync("node", [maker, "--data", `${folder}/data`, "--out", `${folder}/made`], { encoding: "utf8", env });

test("only what changed is made again", () => {
  write("sounds/effects.yaml", "pop: synth 0.1 sine 300-900\nbip: synth 0.1 sine 900\n");
  write("music/tune.abc", "X:1\nM:2/4\nL:1/8\nQ:1/4=120\nK:C\nCEGc|cGE2|\n");
  write("voices/speakers.yaml", "girl: {pitch: 70}\n");
  write("levels/L1/texts.yaml", "hello: {en: Hello!, vi: Xin chào!, ja: 今日は}\nbye: Bye!\n");
  write("levels/L1/voices.yaml", "girl: {greeting: hello}\n");
  assert.deepEqual([make().stderr, make().stdout], ["", ""]);
  const first = made();
  assert.deepEqual(Object.keys(first), [
    "levels/L1/voices/en/greeting.ogg",
    "levels/L1/voices/vi/greeting.ogg",
    "music/tune.ogg",
    "sounds/bip.ogg",
    "sounds/pop.ogg",
  ]);
  const seconds = Number(execFileSync("soxi", ["-D", `${folder}/made/music/tune.ogg`]));
  assert.ok(Math.abs(seconds - 2) < 0.0001, `two bars of a second each loop in ${seconds} s`);

  write("sounds/effects.yaml", "pop: synth 0.1 sine 300-900\nbop: synth 0.1 sine 90\n");
  write("levels/L1/texts.yaml", "hello: {en: Hello!, vi: Chào bạn!}\nbye: Bye!\n");
  write("music/tune.ogg", "recorded by a band");
  make();
  const second = made();
  const isKept = Object.entries(second).map(([file, inode]) => [file, first[file] === inode]);
  assert.deepEqual(Object.fromEntries(isKept), {
    "levels/L1/voices/en/greeting.ogg": true,
    "levels/L1/voices/vi/greeting.ogg": false,
    "sounds/bop.ogg": false,
    "sounds/pop.ogg": true,
  });
});

test("an author's mistake is told with its line, and keeps nothing else from being made", () => {
  write("sounds/effects.yaml", "pop: synth 0.1 sine 300-900\nbad: sing loudly\nding: synth 0.2 sine 1200\n");
  write("levels/L1/voices.yaml", "girl:\n  greeting: hello\n  parting: see_you\nking: [bye]\n");
  const { status, stderr } = make();
  assert.equal(status, 1);
  assert.match(stderr, /effects\.yaml:2: bad: /);
  assert.match(stderr, /voices\.yaml:1: there is no text 'see_you'/);
  assert.match(stderr, /voices\.yaml:4: there is no speaker 'king'/);
  assert.ok(made()["sounds/ding.ogg"]);
});

test("what a full disk has cut off is no sound", () => {
  const cut = 'for file; do case $file in *.ogg) truncate --size=-1 "$file" ;; esac; done';
  fs.writeFileSync(`${folder}/sox`, `#!/bin/sh\n/usr/bin/sox "$@"\n${cut}\n`, { mode: 0o755 });
  write("sounds/effects.yaml", "cut: synth 0.1 sine 400\n");
  assert.match(make({ ...process.env, PATH: `${folder}:${process.env.PATH}` }).stderr, /cut: there is no room/);
  assert.ok(!made()["sounds/cut.ogg"]);
});

test("a noise is no word to spell", () => {
  write("sounds/effects.yaml", "");
  write("levels/L1/texts.yaml", "noise: Brrr!\nspelled: B. r. r. r!\n");
  write("levels/L1/voices.yaml", "girl: [noise, spelled]\n");
  assert.equal(make().stderr, "");
  const seconds = (name) => Number(execFileSync("soxi", ["-D", `${folder}/made/levels/L1/voices/en/${name}.ogg`]));
  assert.ok(seconds("noise") < seconds("spelled") / 2, `${seconds("noise")} s, and ${seconds("spelled")} s letter by letter`);
});

test("each language of the game can be spoken", () => {
  const level = "levels/Level/Level40";
  fs.rmSync(`${folder}/data`, { recursive: true });
  fs.rmSync(`${folder}/made`, { recursive: true });
  for (const part of ["voices", "texts", level])
    fs.cpSync(new URL(`../../data/${part}`, import.meta.url), `${folder}/data/${part}`, { recursive: true });
  assert.equal(make().stderr, "");
  assert.deepEqual(fs.readdirSync(`${folder}/made/${level}/voices`).sort().join(" "), "ar de en es fr hi id ja ko pt ru th tl tr vi");
});

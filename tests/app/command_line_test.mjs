// The program as a user starts it. Arguments: the program, and its --data options.
import assert from "node:assert/strict";
import { spawn, spawnSync } from "node:child_process";
import fs from "node:fs";
import { test } from "node:test";
import { fileURLToPath } from "node:url";

const [game, ...data] = process.argv.slice(2);
const run = (...args) => spawnSync(game, args, { encoding: "utf8" });
const play = (steps, ...more) => run(...data, "--headless", "--level", "Level/Level901", "--do", steps, ...more);

test("bad input gets one line and exit code 2", () => {
  const cases = [
    ["--size", "-5x-5"], ["--size", "nanxnan"], ["--size", "100000x100000"], ["--language", "xx"], ["--seed", "abc"],
    ["--ads", "some"], ["--play", "."], ["--level", "Foo/Level52"], ["--data", "/nope"], ["--frobnicate"], ["--seed"],
  ].map((args) => [...data, "--headless", ...args]);
  for (const args of [...cases, [...data, "--do", "wait 1"], ["--headless", "--language", "de"]]) {
    const { status, stderr } = run(...args);
    assert.deepEqual([status, stderr.trim().split("\n").length], [2, 1], `${args.slice(-2).join(" ")}: ${stderr}`);
  }
});

test("a play cannot pass by accident", () => {
  fs.writeFileSync("win.play", "");
  fs.writeFileSync("lose.play", "wait 1");
  const cases = [
    [["expect hidden NoSuchThing"], /nothing is called 'NoSuchThing'/],
    [["expect gone NoSuchThing"], /nothing was ever called/],
    [["expect stored no_such_key 0"], /nothing is stored under/],
    [["wait 1; expect progress 1"], /this is not so/],
    [["release"], /no finger is down/],
    [["wait 1; tap Pauses"], /nothing on screen is called 'Pauses'. Did you mean 'Pause'/],
    [["wait 1; tap Item", "--level", "Level/Level91"], /'Item' could be any of:\n.*or Item#1\n.*or Item#2/],
    [["tap 9000,10"], /outside the screen/],
    [["", "--play", "win.play"], /did not end in a win/],
    [["", "--play", "lose.play"], /did not end in a loss/],
  ];
  for (const [args, message] of cases) {
    const { status, stderr } = play(...args);
    assert.equal(status, 1, args.join(" "));
    assert.match(stderr, message);
  }
  assert.equal(play("store a_key two words; expect stored a_key two words").status, 0);
  assert.equal(play("wait 1; expect progress 0; press 270,480; move by 10,10; release").status, 0);
});

test("a play tells and films what is seen, and can be repeated", () => {
  const told = play("wait 1; title; hint; look", "--film", "film", "--record", "record");
  assert.match(told.stdout, /^Title: .*\nHint: \(none\)\n$/);
  assert.ok(fs.existsSync("film/01.png"));
  const repeat = (level) => run(...data, "--headless", "--level", level, "--repeat", "record", "--film", "other");
  assert.deepEqual([repeat("Level/Level901").status, fs.existsSync("other")], [0, false]);
  const { status, stdout } = repeat("Level/Level903");
  assert.equal(status, 1);
  const [second] = stdout.match(/^\S+(?= something else is seen)/);
  assert.ok(fs.existsSync(`other/${second}.png`));
});

test("in a window the saves are the user's, and closing it is no failure", async () => {
  const open = (screen) => {
    const env = { ...process.env, XDG_DATA_HOME: process.cwd(), SDL_VIDEODRIVER: screen, SDL_AUDIODRIVER: "dummy" };
    const window = spawn(game, [...data, "--level", "Level/Level901", "--events"], { env });
    return { window, closed: new Promise((done) => window.on("close", done)) };
  };
  assert.equal(await open("none").closed, 1);
  const { window, closed } = open("offscreen");
  const isPlaying = () => fs.statSync("puzzle-book/events.jsonl", { throwIfNoEntry: false })?.size > 0;
  while (!isPlaying() && window.exitCode === null) await new Promise((next) => setTimeout(next, 20));
  window.kill("SIGTERM");
  assert.equal(await closed, 0);
  assert.ok(fs.existsSync("puzzle-book/settings.db"));
});

test("a second copy on one home says so and ends", async () => {
  const args = [...data, "--headless", "--home", "home"];
  const first = spawn(game, [...args, "--do", "wait 100000000"]);
  try {
    while (!fs.existsSync("home/settings.db") && first.exitCode === null) await new Promise((next) => setTimeout(next, 20));
    const second = run(...args);
    assert.equal(second.status, 2);
    assert.match(second.stderr, /already running/);
  } finally {
    first.kill("SIGKILL");
  }
  await new Promise((done) => first.on("close", done));
  assert.equal(run(...args).status, 0);
});

test("./dev lists the options without the program", () => {
  const dev = fileURLToPath(new URL("../../dev", import.meta.url));
  const { stdout, stderr } = spawnSync(dev, ["play", "--help"], { encoding: "utf8", timeout: 20000 });
  assert.deepEqual([stdout, stderr], [run("--help").stdout, ""]);
});

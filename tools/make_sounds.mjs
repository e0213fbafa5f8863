// Makes the sound files that the data describes: effects, music and voices. Only what changed is made again.
//   node tools/make_sounds.mjs --data data --out build/made [--cache FOLDER] [--languages en,de]
// The cache keeps every sound under its recipe's fingerprint, for other checkouts to copy.
import { createHash } from "node:crypto";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { fileURLToPath } from "node:url";
import { parseArgs } from "node:util";

import { effects } from "./sounds/effects.mjs";
import { music } from "./sounds/music.mjs";
import { complain, filesBelow } from "./sounds/shared.mjs";
import { voices } from "./sounds/voices.mjs";

const folder = { type: "string" };
const options = { data: folder, out: folder, cache: folder, languages: { type: "string" } };
const { data, out, cache, languages } = parseArgs({ options }).values;
if (!data || !out) throw new Error("say where the data is and where to put the sounds: --data FOLDER --out FOLDER");

const makers = fileURLToPath(new URL("sounds", import.meta.url));
const digest = (value) => createHash("sha1").update(JSON.stringify(value)).digest("hex");
const craft = digest(filesBelow(makers).map((file) => fs.readFileSync(path.join(makers, file), "utf8")));
const fingerprint = (recipe) => digest([craft, recipe]);

// A made file carries its recipe's fingerprint among its comments, so that no list can disagree with the files.
function fingerprintIn(file) {
  const start = Buffer.alloc(512);
  const handle = fs.openSync(file);
  fs.readSync(handle, start);
  fs.closeSync(handle);
  return start.toString("latin1").match(/recipe=(\w{40})/)?.[1];
}

// A sound is { name, recipe, from, make(workFolder, sounds) }; its name is its data path without ending. `make` gets one
// sound, or some of those with the same `together`, and puts each into its `target` with its `comment`.
const authored = filesBelow(data);
const recorded = new Set(authored.filter((file) => /\.(ogg|wav)$/.test(file)).map((file) => file.replace(/\.\w+$/, "")));
const wanted = new Map();
for (const maker of [effects, music, voices])
  for (const sound of maker(data, authored)) if (!recorded.has(sound.name)) wanted.set(sound.name, sound);

const made = new Map();
for (const file of filesBelow(out).filter((file) => file.endsWith(".ogg"))) {
  const mark = fingerprintIn(path.join(out, file));
  const name = file.slice(0, -4);
  // While some file cannot be read, what it describes is not known.
  if (mark && !wanted.has(name) && !process.exitCode) fs.rmSync(path.join(out, file));
  made.set(name, mark);
}

const languageOf = (name) => name.match(/(?:^|\/)voices\/([a-z]+)\/[^/]+$/)?.[1];
const isAsked = ({ name }) => !languages || !languageOf(name) || languages.split(",").includes(languageOf(name));
const todo = [...wanted.values()].filter(isAsked).filter((sound) => made.get(sound.name) !== fingerprint(sound.recipe));

const targetOf = ({ name }) => path.join(out, `${name}.ogg`);
const cachedOf = ({ recipe }) => cache && path.join(cache, `${fingerprint(recipe)}.ogg`);

// On a full disk sox cuts an Ogg file off and says nothing: its last page tells.
function isWhole(file) {
  if (!fs.existsSync(file)) return false;
  const bytes = fs.readFileSync(file);
  const page = Math.max(0, bytes.lastIndexOf("OggS"));
  const segments = bytes.subarray(page + 27, page + 27 + bytes[page + 26]);
  const end = segments.reduce((at, length) => at + length, page + 27 + segments.length);
  return Boolean(bytes[page + 5] & 4) && end === bytes.length;
}

// Nobody ever sees half a file.
function copyWhole(from, to) {
  fs.mkdirSync(path.dirname(to), { recursive: true });
  fs.copyFileSync(from, `${to}.${process.pid}.new`);
  fs.renameSync(`${to}.${process.pid}.new`, to);
}

const missing = todo.filter((sound) => {
  const cached = cachedOf(sound);
  if (!cached || !isWhole(cached)) return true;
  copyWhole(cached, targetOf(sound));
});

const mostTogether = 40;
const batches = [];
const filling = new Map();
for (const sound of missing) {
  const batch = filling.get(sound.together);
  if (sound.together && batch?.length < mostTogether) batch.push(sound);
  else filling.set(sound.together, batches[batches.push([sound]) - 1]);
}

let count = 0;

async function make(batch) {
  const work = fs.mkdtempSync(path.join(os.tmpdir(), "sounds-"));
  const sounds = batch.map((sound, index) => ({ ...sound, target: `${work}/${index}.ogg`, comment: `recipe=${fingerprint(sound.recipe)}` }));
  let failure;
  try {
    await sounds[0].make(work, sounds);
  } catch (error) {
    failure = error.message.trim();
  }
  for (const sound of sounds) {
    if (failure || !isWhole(sound.target)) {
      const problem = failure ?? (fs.existsSync(sound.target) ? `there is no room in ${work}` : "it is silent");
      complain(`${sound.from}: ${path.basename(sound.name)}: ${problem}`);
      continue;
    }
    copyWhole(sound.target, targetOf(sound));
    if (cache) copyWhole(sound.target, cachedOf(sound));
    count++;
  }
  fs.rmSync(work, { recursive: true });
}

async function work() {
  while (batches.length) await make(batches.shift());
}
await Promise.all(Array.from({ length: os.availableParallelism() }, work));
if (count) console.log(`${count} sounds made`);

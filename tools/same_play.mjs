// Proves that levels play as they did before: with the data of an earlier commit their plays are recorded, frame by
// frame, and then the same touches are played with the present data. `./dev same` calls it:
//   same_play.mjs --game PROGRAM --data FOLDER... --out FOLDER [--from COMMIT] [--tries COUNT] [--built PROGRAM] LEVEL...
// --built is an earlier build of the game, which then makes the records.
// Beside the level's own plays there are tries: part of win.play, and then random fingers.
import { execFileSync, spawn } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { parseArgs } from "node:util";

const text = { type: "string" };
const { values: options, positionals: wanted } = parseArgs({
  options: { game: text, data: { ...text, multiple: true }, out: text, from: { ...text, default: "HEAD" }, tries: { ...text, default: "24" }, built: text },
  allowPositionals: true,
});
const [data, ...made] = options.data;

/** The data of that commit, in a folder of its own. */
function unpack(commit) {
  const hash = execFileSync("git", ["-C", data, "rev-parse", "--short", commit], { encoding: "utf8" }).trim();
  const folder = path.resolve(options.out, hash);
  if (!fs.existsSync(folder)) {
    fs.mkdirSync(`${folder}.new`, { recursive: true });
    execFileSync("sh", ["-c", `git -C "${data}" archive ${hash} . | tar -x -C "${folder}.new"`]);
    fs.renameSync(`${folder}.new`, folder);
  }
  return folder;
}
const before = unpack(options.from);

const levels = fs.readdirSync(`${data}/levels`).flatMap((mode) => fs.readdirSync(`${data}/levels/${mode}`).map((name) => `${mode}/${name}`));
const chosen = wanted.flatMap((name) => levels.filter((level) => name === "all" || `/${level}`.endsWith(`/${name}`)));
if (!chosen.length) {
  console.error(`There is no level ${wanted.join(" ")}.`);
  process.exit(2);
}

function run(folder, args, program = options.game) {
  const all = ["--headless", ...args, "--data", folder, ...made.flatMap((one) => ["--data", one])];
  const game = spawn(program, all, { stdio: ["ignore", "pipe", "pipe"] });
  let said = "";
  for (const stream of [game.stdout, game.stderr]) stream.on("data", (part) => (said += part));
  return new Promise((done) => game.on("close", (code) => done({ code, said })));
}

/** The beginning of win.play, up to a gesture, and then random fingers. */
function tries(level) {
  const play = `${before}/levels/${level}/win.play`;
  if (!fs.existsSync(play)) return [];
  const steps = fs.readFileSync(play, "utf8").split(/[\n;]/).map((step) => step.replace(/(^|\s)#.*/, "").trim());
  const known = steps.filter((step) => step && !/^(expect|look|wait for win)/.test(step));
  const gestures = known.flatMap((step, i) => (/^(wait|store)/.test(step) ? [] : [i]));
  return Array.from({ length: Number(options.tries) }, (_, i) => {
    const begin = known.slice(0, [...gestures, known.length][i % (gestures.length + 1)]);
    return { name: `try ${i + 1}`, args: ["--do", [...begin, `fidget 30 ${i + 1}`].join("; ")] };
  });
}

const work = chosen.flatMap((level) => {
  const plays = fs.readdirSync(`${before}/levels/${level}`).filter((file) => file.endsWith(".play"));
  const own = plays.map((file) => ({ name: file, args: ["--play", `${before}/levels/${level}/${file}`] }));
  return [...own, ...tries(level)].map((play) => ({ level, ...play }));
});

let same = 0, frames = 0;
async function compare({ level, name, args }) {
  const record = path.resolve(options.out, `${level}-${name}`.replace(/[/ ]/g, "-"));
  const first = await run(before, ["--level", level, ...args, "--record", record], options.built);
  if (!fs.existsSync(record)) return console.log(`${level}, ${name}: not played: ${first.said}`);
  const second = await run(data, ["--level", level, "--repeat", record]);
  frames += fs.readFileSync(record, "utf8").split("\n").length - 1;
  if (second.code === 0) {
    same++;
    return fs.rmSync(record);
  }
  process.exitCode = 1;
  console.log(`${level}, ${name}: see ${record}\n${second.said.trim().split("\n").slice(0, 8).map((line) => `    ${line}`).join("\n")}`);
}
await Promise.all(Array.from({ length: os.availableParallelism() }, async () => {
  while (work.length) await compare(work.shift());
}));
console.log(`${same} plays are the same, with ${frames} frames in all.`);

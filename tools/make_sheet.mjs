// Plays a level and lays the frames out on one picture, whose path it prints. `./dev sheet` and `./dev try` call it:
//   make_sheet.mjs sheet|try --game PROGRAM --data FOLDER... --out FOLDER LEVEL [STEPS] [--every SECONDS] [--language CODE]
//   [--size WxH]
import { execFileSync, spawn, spawnSync } from "node:child_process";
import fs from "node:fs";
import path from "node:path";
import { parseArgs } from "node:util";

const text = { type: "string" };
const { values: options, positionals } = parseArgs({
  options: { game: text, data: { ...text, multiple: true }, out: text, every: text, language: text, size: text },
  allowPositionals: true,
});
const [command, levelName = "", steps] = positionals;

const phone = (options.size ?? "540x960").split("x").map(Number);
const otherScreens = { "9:21": [540, 1260], "3:4": [720, 960] };

function stop(message) {
  console.error(message);
  process.exit(2);
}

/** "Level52" where that is unique, else with its folder: "LevelStory/Level2". */
function findLevel(levels) {
  if (!levelName) stop("Name a level, such as Level52.");
  const all = fs.readdirSync(levels).flatMap((mode) => fs.readdirSync(`${levels}/${mode}`).map((name) => `${mode}/${name}`));
  const found = all.filter((level) => `/${level}`.endsWith(`/${levelName}`));
  if (found.length > 1) stop(`Which one: ${found.join(", ")}?`);
  if (!found.length) {
    const data = options.data.flatMap((folder) => ["--data", folder]);
    process.exit(spawnSync(options.game, ["--check", "--level", levelName, ...data], { stdio: "inherit" }).status);
  }
  return found[0];
}

const levels = path.join(options.data[0], "levels");
const level = findLevel(levels);
const folder = path.join(options.out, level.replace("/", "-") + (command === "try" ? "-try" : ""));
fs.rmSync(folder, { recursive: true, force: true });

/** Runs one play and answers its frames as { file, caption, size }. A play that fails gives those that it reached. */
async function film(name, { script = "", file, size = phone }) {
  const frames = path.join(folder, name);
  const args = ["--headless", "--level", level, "--size", size.join("x"), "--film", frames, "--do", script];
  args.push(...options.data.flatMap((data) => ["--data", data]));
  if (file) args.push("--play", file);
  if (options.language) args.push("--language", options.language);
  const code = await new Promise((done) => spawn(options.game, args, { stdio: ["ignore", "inherit", "inherit"] }).on("close", done));
  if (code !== 0) {
    console.error(`FAILED: ${name}`);
    process.exitCode = 1;
  }
  const index = path.join(frames, "frames.tsv");
  const rows = fs.existsSync(index) ? fs.readFileSync(index, "utf8").trim().split("\n") : [];
  return rows.map((row) => row.split("\t")).map(([file, caption]) => ({ file: `${name}/${file}`, caption, size }));
}

const escaped = (words) => words.replace(/[<>&]/g, (letter) => `&#${letter.charCodeAt(0)};`);

/** Marks every 100 pixels along the edges and across the picture, for aiming by position. */
function rulers([width, height]) {
  const marks = (length) => Array.from({ length: Math.floor(length / 100) }, (_, i) => (i + 1) * 100);
  const label = (x, y, number) => `<text x="${x}" y="${y}" font-size="15" stroke="#000" stroke-width="3" paint-order="stroke">${number}</text>`;
  return [
    ...marks(width).flatMap((x) => marks(height).map((y) => `<path d="M${x - 4} ${y}h8m-4 -4v8" stroke="#000" opacity=".5"/>`)),
    ...marks(width).map((x) => label(x - 13, height - 4, x)),
    ...marks(height).map((y) => label(1, y + 5, y)),
  ].join("");
}

/** The number of columns that leaves the fewest cells empty, on a sheet that is neither tall nor a strip. */
function columnsFor(frames) {
  const cells = Math.ceil(frames.reduce((sum, { size }) => sum + size[0] / size[1] / (phone[0] / phone[1]), 0));
  if (cells <= 4) return cells;
  const fewest = Math.ceil(Math.sqrt(cells * 1.5));
  const empty = (columns) => Math.ceil(cells / columns) * columns - cells;
  return [fewest + 2, fewest + 1, fewest].reduce((best, columns) => (empty(columns) <= empty(best) ? columns : best));
}

/** Rows of frames of one height. */
function drawSheet(frames, { withRulers = false } = {}) {
  const columns = columnsFor(frames);
  const gap = 6, captionHeight = 36;
  const scale = Math.min(1, (2000 / columns - gap) / phone[0]);
  const rowHeight = phone[1] * scale, fullWidth = columns * (phone[0] * scale + gap);
  let x = 0, y = 0, width = 0;
  const cells = frames.map(({ file, caption, size }) => {
    const zoom = rowHeight / size[1];
    if (x > 0 && x + size[0] * zoom > fullWidth) [x, y] = [0, y + rowHeight + captionHeight];
    const cell = `<g transform="translate(${x} ${y})">
      <text y="14" opacity=".6">${file}</text><text y="31">${escaped(caption.slice(0, (size[0] * zoom) / 7.5))}</text>
      <g transform="translate(0 ${captionHeight}) scale(${zoom})">
        <image href="${file}" width="${size[0]}" height="${size[1]}"/>${withRulers ? rulers(size) : ""}</g></g>`;
    x += size[0] * zoom + gap;
    width = Math.max(width, x - gap);
    return cell;
  });
  const drawing = path.join(folder, "sheet.svg"), picture = path.join(folder, "sheet.png");
  fs.writeFileSync(drawing, `<svg xmlns="http://www.w3.org/2000/svg" width="${Math.ceil(width)}" height="${Math.ceil(y + rowHeight + captionHeight)}">
    <rect width="100%" height="100%" fill="#222"/><g font-family="Noto Sans" font-size="15" fill="#fff">${cells.join("")}</g></svg>`);
  execFileSync("rsvg-convert", ["--output", picture, drawing]);
  console.log(picture);
}

/** The level's film: win.play, the endings of its other plays, and its start on the other screens. */
async function wholeLevel(script) {
  const play = (name) => path.join(levels, level, `${name}.play`);
  if (!fs.existsSync(play("win"))) return film("start", { script: "wait 1" });
  const ending = (frames) => frames.slice(Math.max(0, frames.findIndex(({ caption }) => caption.startsWith("ending"))));
  const losses = fs.readdirSync(path.join(levels, level)).filter((file) => /^lose.*\.play$/.test(file)).map((file) => path.parse(file).name);
  const films = [
    film("win", { script, file: play("win") }),
    ...losses.map((name) => film(name, { script, file: play(name) }).then(ending)),
    ...Object.entries(otherScreens).map(([shape, size]) => film(shape.replace(":", "x"), { script: "film start", file: play("win"), size })),
  ];
  return (await Promise.all(films)).flat();
}

/** At a child's pace, with a look half a second after each gesture. What stands before a "|" is played unseen. */
function asTried(script) {
  const isTimedByHand = (step) => /^(wait|press|move|look|hint|$)/.test(step);
  const paced = (part) => part.split(";").map((step) => step.trim()).map((step) => (isTimedByHand(step) ? step : `${step}; wait 0.5; look; wait 1.7`)).join("; ");
  const [unseen, seen] = script.includes("|") ? script.split("|") : [undefined, script];
  return unseen === undefined ? `wait 1; title; ${paced(seen)}` : `film off; wait 1; ${paced(unseen)}; film all; ${paced(seen)}`;
}

const every = options.every ? `film every ${options.every};` : "";
let frames;
if (command === "try") frames = await film("try", { script: every + asTried(steps ?? "") });
else frames = await (steps ? film("steps", { script: every + steps }) : wholeLevel(every));
if (!frames.length) stop("No frame was drawn.");
drawSheet(frames, { withRulers: command === "try" });

// Lists the pictures, drawn and ready-made, whose names or kinds hold all given words, and draws them on a sheet if asked.
import { execFileSync } from "node:child_process";
import { readFileSync, readdirSync } from "node:fs";
import { parseArgs } from "node:util";
import { draw, kinds, names } from "./things.mjs";

const { values, positionals: words } = parseArgs({ options: { sheet: { type: "string" } }, allowPositionals: true });
const kindOf = new Map(Object.entries(kinds()).flatMap(([kind, members]) => members.map((name) => [name, kind])));
const drawn = new Map();
for (const folder of ["rooms", "props"]) {
  const place = new URL(`../data/art/${folder}/`, import.meta.url);
  for (const file of readdirSync(place)) if (file.endsWith(".svg")) drawn.set(file.slice(0, -4), new URL(file, place));
}
const holds = (name, word) => name.includes(word) || kindOf.get(name)?.toLowerCase().includes(word);
// People come in six tones of skin; the plain name stands for all.
const found = [...drawn.keys(), ...names].sort().filter((name) => words.every((word) => holds(name, word)) && !/-(light|medium|dark)$/.test(name));
if (!found.length) {
  console.error(`No picture matches '${words.join(" ")}'.`);
  process.exit(1);
}
console.log(found.join("\n"));

/// In a square of 128.
function look(name) {
  if (!drawn.has(name)) return draw(name);
  const [, tag, rest] = readFileSync(drawn.get(name), "utf8").match(/<svg([^>]*)>(.*)/s);
  return `<svg width="128" height="128" ${tag.match(/viewBox="[^"]*"/)[0]}>${rest}`;
}

if (values.sheet) {
  const columns = Math.min(8, found.length);
  const cells = found.map((name, index) => {
    const place = `translate(${(index % columns) * 160} ${Math.floor(index / columns) * 170})`;
    return `<g transform="${place}"><g transform="translate(16 8)">${look(name)}</g><text x="80" y="158">${name}</text></g>`;
  });
  const sheet = `<svg xmlns="http://www.w3.org/2000/svg" width="${columns * 160}" height="${Math.ceil(found.length / columns) * 170}">
    <rect width="100%" height="100%" fill="#e8efe9"/>
    <g font-family="Noto Sans" font-size="11" text-anchor="middle">${cells.join("")}</g></svg>`;
  execFileSync("rsvg-convert", ["--unlimited", "--output", values.sheet], { input: sheet });
}

// Writes the ready-made pictures that the data names: make_things.mjs --data DIR --out DIR
import fs from "node:fs";
import path from "node:path";
import { parseArgs } from "node:util";
import { draw, names } from "./things.mjs";

const { data, out } = parseArgs({ options: { data: { type: "string" }, out: { type: "string" } } }).values;
const folder = path.join(out, "art/things");
fs.mkdirSync(folder, { recursive: true });

const texts = fs
  .readdirSync(data, { recursive: true })
  .filter((file) => /\.ya?ml$/.test(file))
  .map((file) => fs.readFileSync(path.join(data, file), "utf8"));

// Any field may name a picture, so every word counts that is a picture's name.
const words = new Set(texts.join("\n").match(/[a-z0-9]+(-[a-z0-9]+)*/g));
for (const name of names.filter((name) => words.has(name))) {
  const file = path.join(folder, `${name}.svg`);
  const picture = draw(name);
  if (!fs.existsSync(file) || fs.readFileSync(file, "utf8") !== picture) fs.writeFileSync(file, picture);
}

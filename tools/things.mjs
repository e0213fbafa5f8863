// The ready-made pictures by name: flat things, people and symbols, each drawn on 32 by 32 units.
import fs from "node:fs";

const read = (file) =>
  JSON.parse(fs.readFileSync(new URL(`../node_modules/@iconify-json/fluent-emoji-flat/${file}`, import.meta.url)));
const { icons, aliases } = read("icons.json");

export const names = [...Object.keys(icons), ...Object.keys(aliases)].sort();

/** Names by kind, such as "Food & Drink". */
export const kinds = () => read("metadata.json").categories;

// The game's SVG reader skips `use`, clip paths and filters, and wants a gradient before the shape that it fills.
// In these pictures the clip paths cut nothing off, and the filters are faint shadows.
function simplify(body) {
  const shapes = new Map([...body.matchAll(/<path id="(\w+)"[^>]*>/g)].map(([shape, id]) => [id, shape]));
  const gradients = body.match(/<(linear|radial)Gradient.*?<\/\1Gradient>/gs) ?? [];
  return (
    `<defs>${gradients.join("")}</defs>` +
    body
      .replace(/<use href="#(\w+)"\/>/g, (_, id) => shapes.get(id))
      .replace(/<clipPath[^>]*><path[^>]* d="M0 0h32v32H0z"\/><\/clipPath>|<filter.*?<\/filter>/gs, "")
      .replace(/ (clip-path|filter)="[^"]*"/g, "")
  );
}

/** The picture as SVG of 128 pixels. */
export function draw(name) {
  const { parent, hFlip } = aliases[name] ?? { parent: name };
  const body = simplify(icons[parent].body);
  if (/<(use|clipPath|mask|filter|image|text)\b/.test(body)) throw new Error(`${name} has parts that the game cannot draw`);
  const turned = hFlip ? `<g transform="translate(32 0) scale(-1 1)">${body}</g>` : body;
  return `<svg xmlns="http://www.w3.org/2000/svg" width="128" height="128" viewBox="0 0 32 32">${turned}</svg>\n`;
}

// The small level of docs/levels.md can be made from what stands there, and is won.
import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import { test } from "node:test";

const [game, ...options] = process.argv.slice(2);

test("the level in the documentation is won", () => {
  const folder = "small/levels/Level/Level99";
  fs.mkdirSync(folder, { recursive: true });
  const page = fs.readFileSync(new URL("../../docs/levels.md", import.meta.url), "utf8");
  const files = [...page.matchAll(/^```yaml\n# (\S+)\n(.*?)^```/gms)];
  assert.deepEqual(files.map((file) => file[1]), ["card.yaml", "texts.yaml", "level.yaml", "win.play"]);
  for (const [, name, text] of files) fs.writeFileSync(`${folder}/${name}`, text);
  execFileSync(game, ["--data", "small", ...options, "--headless", "--level", "Level/Level99", "--play", `${folder}/win.play`]);
});

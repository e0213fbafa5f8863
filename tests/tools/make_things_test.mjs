import assert from "node:assert/strict";
import { execFileSync } from "node:child_process";
import fs from "node:fs";
import os from "node:os";
import path from "node:path";
import { test } from "node:test";
import { fileURLToPath } from "node:url";

import { draw, names } from "../../tools/things.mjs";

test("whatever field names a ready-made picture, it is made", () => {
  const home = fs.mkdtempSync(path.join(os.tmpdir(), "things-"));
  fs.mkdirSync(`${home}/data/levels`, { recursive: true });
  fs.writeFileSync(`${home}/data/levels/level.yaml`, "picture: {art: umbrella}\nsteps: [{Show: [things/top-hat, Cat]}]\n");
  const maker = fileURLToPath(new URL("../../tools/make_things.mjs", import.meta.url));
  execFileSync("node", [maker, "--data", `${home}/data`, "--out", `${home}/made`]);
  assert.deepEqual(fs.readdirSync(`${home}/made/art/things`), ["top-hat.svg", "umbrella.svg"]);
  fs.rmSync(home, { recursive: true });
});

test("every ready-made picture can be drawn by the game", () => names.forEach(draw));

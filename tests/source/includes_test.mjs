// The direction of includes, as docs/architecture.md gives it.
import assert from "node:assert/strict";
import fs from "node:fs";
import { test } from "node:test";

const layers = ["engine", "sdk", "core", "ui", "levels", "app"];
const root = new URL("../../", import.meta.url);

const includes = layers
  .flatMap((layer) => fs.readdirSync(new URL(layer, root), { recursive: true }).map((file) => `${layer}/${file}`))
  .filter((file) => /\.(h|cpp)$/.test(file))
  .flatMap((file) =>
    [...fs.readFileSync(new URL(file, root), "utf8").matchAll(/^\s*#\s*include ([<"])(.*)[>"]/gm)].map(
      ([, bracket, header]) => ({ file, header, isOurs: bracket === '"' }),
    ),
  );

const layerOf = (path) => layers.indexOf(path.split("/")[0]);

function refuse(isWrong) {
  assert.ok(includes.length > 0);
  assert.deepEqual(includes.filter(isWrong).map(({ file, header }) => `${file} includes ${header}`), []);
}

test("a layer includes only itself and the layers below it", () =>
  refuse(({ file, header, isOurs }) => isOurs && (layerOf(header) < 0 || layerOf(header) > layerOf(file))));

test("only the application knows the stand-ins", () =>
  refuse(({ file, header }) => header.startsWith("sdk/stand_ins/") && !/^(app|sdk\/stand_ins)\//.test(file)));

// The standard library's headers have neither folder nor ending.
test("headers of libraries and of the system appear only in the engine's .cpp files", () =>
  refuse(({ file, header, isOurs }) => !isOurs && /[./]/.test(header) && !/^engine\/.*\.cpp$/.test(file)));

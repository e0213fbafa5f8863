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

// A room is a folder with all that is in it, or a header beside the folders with its .cpp. Those of sdk/foundation and sdk/ads count one by one.
const floored = ["engine", "sdk", "core", "ui"];
const roomOf = (path) => path.match(/^(sdk\/(foundation|ads)\/\w+(?=\/)|\w+\/[^/.]+)/)[0];

test("the folders of a layer stand on floors: none includes another that includes it, not even round a circle", () => {
  const below = new Map();
  for (const { file, header, isOurs } of includes)
    if (isOurs && floored.includes(file.split("/")[0]) && layerOf(header) === layerOf(file))
      below.set(roomOf(file), (below.get(roomOf(file)) ?? new Set()).add(roomOf(header)));

  const done = new Set();
  const circleFrom = (room, path) => {
    if (path.includes(room)) return [...path.slice(path.indexOf(room)), room];
    if (done.has(room)) return;
    for (const next of below.get(room) ?? [])
      if (next !== room) {
        const circle = circleFrom(next, [...path, room]);
        if (circle) return circle;
      }
    done.add(room);
  };
  assert.ok(below.size > 1);
  for (const room of below.keys()) assert.equal(circleFrom(room, [])?.join(" -> "), undefined);
});

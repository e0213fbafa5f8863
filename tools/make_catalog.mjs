// Writes FOLDER/catalog.json for a content server: each sub-folder is a label, with the size and SHA-256 of its files.
//     node tools/make_catalog.mjs FOLDER
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";
import { parse } from "yaml";

const root = process.argv[2];
if (!root) {
  console.error("usage: node tools/make_catalog.mjs FOLDER");
  process.exit(2);
}

const parsers = { ".yaml": parse, ".json": JSON.parse };

/// Players would go on with the file that they have, and nobody would tell the maker.
function refuseSlips(file, content) {
  try {
    parsers[path.extname(file)]?.(content.toString());
  } catch (slip) {
    console.error(`${file}: ${slip.message}\nNo catalog is written.`);
    process.exit(1);
  }
}

function filesOf(folder) {
  return fs
    .readdirSync(folder, { recursive: true })
    .filter((name) => fs.statSync(path.join(folder, name)).isFile())
    .sort()
    .map((name) => {
      const content = fs.readFileSync(path.join(folder, name));
      refuseSlips(path.join(folder, name), content);
      return { name, size: content.length, sha256: createHash("sha256").update(content).digest("hex") };
    });
}

const labels = fs
  .readdirSync(root, { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !entry.name.startsWith("."))
  .map(({ name }) => [name, filesOf(path.join(root, name))]);
fs.writeFileSync(path.join(root, "catalog.json"), JSON.stringify({ labels: Object.fromEntries(labels) }, null, 1) + "\n");

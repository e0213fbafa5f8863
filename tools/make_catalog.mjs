// Writes FOLDER/catalog.json for a content server: each sub-folder is a label, with the size and SHA-256 of its files.
//     node tools/make_catalog.mjs FOLDER
import { createHash } from "node:crypto";
import fs from "node:fs";
import path from "node:path";

const root = process.argv[2];
if (!root) {
  console.error("usage: node tools/make_catalog.mjs FOLDER");
  process.exit(2);
}

function filesOf(folder) {
  return fs
    .readdirSync(folder, { recursive: true })
    .filter((name) => fs.statSync(path.join(folder, name)).isFile())
    .sort()
    .map((name) => {
      const content = fs.readFileSync(path.join(folder, name));
      return { name, size: content.length, sha256: createHash("sha256").update(content).digest("hex") };
    });
}

const labels = fs
  .readdirSync(root, { withFileTypes: true })
  .filter((entry) => entry.isDirectory() && !entry.name.startsWith("."))
  .map(({ name }) => [name, filesOf(path.join(root, name))]);
fs.writeFileSync(path.join(root, "catalog.json"), JSON.stringify({ labels: Object.fromEntries(labels) }, null, 1) + "\n");

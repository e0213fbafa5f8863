import fs from "node:fs";
import path from "node:path";
import { LineCounter, parseDocument } from "yaml";

import { run } from "../run.mjs";

/// Paths of all files below a folder, with "/" on every system, sorted.
export function filesBelow(folder) {
  if (!fs.existsSync(folder)) return [];
  return fs
    .readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => path.relative(folder, path.join(entry.parentPath ?? entry.path, entry.name)).replaceAll("\\", "/"))
    .sort();
}

/// Tells the author what is wrong; the rest is made all the same.
export function complain(text) {
  console.error(text);
  process.exitCode = 1;
}

/// Each entry of a YAML file's top level as { key, value, from }, where `from` tells a reader file and line.
export function entriesOf(data, file) {
  const lines = new LineCounter();
  const place = path.join(data, file);
  const document = parseDocument(fs.readFileSync(place, "utf8"), { lineCounter: lines, prettyErrors: true });
  if (document.errors.length) {
    complain(`${place}: ${document.errors[0].message}`);
    return [];
  }
  const values = document.toJS() ?? {};
  return (document.contents?.items ?? []).map(({ key }) => ({
    key: String(key),
    value: values[key],
    from: `${place}:${lines.linePos(key.range[0]).line}`,
  }));
}

export const sox = (...args) => run("sox", ["-V1", ...args.flat(2).map(String)]);
export const secondsOf = async (file) => Number(await run("soxi", ["-D", file]));

/// The end of a sound that is to loop sounds on in its beginning: no seam, no gap.
export async function wrapAround(file, seconds, wrapped, { crossfade = 0 } = {}) {
  const fadeIn = crossfade ? ["fade", "q", crossfade] : [];
  const fadeOut = crossfade ? ["fade", "q", 0, crossfade, crossfade] : [];
  await sox(file, `${file}.body.wav`, "trim", 0, seconds, fadeIn);
  await sox(file, `${file}.rest.wav`, "trim", seconds, fadeOut);
  await sox("-m", "-v", 1, `${file}.body.wav`, "-v", 1, `${file}.rest.wav`, wrapped, "trim", 0, seconds);
}

const headroom = 2;

/// Brings a sound to a loudness (dB of its loudest moment, or of the whole for `even` ones) and packs it.
export async function pack(inputs, target, comment, { loudness, even = false, quality = 2, then = [] }) {
  const whole = `${target}.wav`;
  const stats = await sox(inputs, "-b", 24, whole, then, "stats");
  const level = (name) => Number(stats.match(new RegExp(`^${name}\\s+(\\S+)`, "m"))?.[1]);
  // Of a short sound, the loudest moment is measured as softer than the whole.
  const loudest = even ? level("RMS lev dB") : Math.max(level("RMS lev dB"), level("RMS Pk dB"));
  const gain = loudness - loudest;
  if (!Number.isFinite(gain)) throw new Error("it is silent");
  // The limiter rounds off short peaks, such as a bell's first moment, that would keep the rest too soft.
  const room = -headroom - level("Pk lev dB");
  const levelled = gain <= room ? ["gain", gain.toFixed(2)] : ["gain", "-l", Math.min(gain, room + 4) + headroom, "gain", -headroom];
  await sox(whole, "-C", quality, "--comment", comment, target, levelled);
}

// Has the speaking program say lines. It takes longer to start than to say one, so many are said in one go, with long
// silences between them.
import fs from "node:fs";

import { run } from "../run.mjs";
import { sox } from "./shared.mjs";

/// The program's name for each of the game's languages. It has no Filipino; Indonesian sounds nearest.
export const languages = {
  en: "en-us", vi: "vi", id: "id", hi: "hi", tl: "id", fil: "id", ru: "ru", th: "th", es: "es-419",
  pt: "pt-br", tr: "tr", ja: "ja", ko: "ko", ar: "ar", fr: "fr-fr", de: "de",
};

const rate = 22050;
const secondsBetween = 3;
const audible = 0.006;

/// Answers each text's samples (-1 to 1), without silence around them; undefined for a text that has no sound.
export async function say(texts, language, speaker, file) {
  const { voice = "f3", pitch = 50, speed = 160, then = "" } = speaker;
  const options = { "-v": `${languages[language]}+${voice}`, "-p": pitch, "-s": speed, "-w": file };
  const pause = `<break time="${secondsBetween}s"/>`;
  const lines = texts.map((text) => text.replaceAll("&", "&amp;").replaceAll("<", "&lt;"));
  await run("espeak-ng", ["-m", "--stdin", ...Object.entries(options).flat()], lines.join(`\n${pause}\n`));
  if (then.trim()) {
    await sox(file, `${file}.then.wav`, then.trim().split(/\s+/));
    fs.renameSync(`${file}.then.wav`, file);
  }
  const heard = cut(readWave(file), texts.length > 1 ? secondsBetween / 2 : Infinity);
  if (heard.length === texts.length || texts.length === 1) return heard;
  // One of them is silent, or pauses for long.
  const half = texts.length >> 1;
  return [
    ...(await say(texts.slice(0, half), language, speaker, file)),
    ...(await say(texts.slice(half), language, speaker, file)),
  ];
}

/// What is heard between silences of so many seconds, each with soft ends.
function cut(samples, seconds) {
  const parts = [];
  for (let at = 0, last; at < samples.length; at++) {
    if (Math.abs(samples[at]) < audible) continue;
    if (last === undefined || at - last > seconds * rate) parts.push([at, at]);
    parts.at(-1)[1] = last = at;
  }
  const fade = 0.01 * rate;
  return parts.map(([begin, end]) => {
    const part = samples.slice(Math.max(0, begin - fade), end + fade);
    return part.map((value, at) => value * Math.min(1, (at + 1) / fade, (part.length - at) / fade));
  });
}

const headerSize = 44;

function readWave(file) {
  const bytes = fs.readFileSync(file);
  return Float32Array.from({ length: (bytes.length - headerSize) >> 1 }, (_, index) => bytes.readInt16LE(headerSize + 2 * index) / 32768);
}

export function writeWave(file, samples) {
  const bytes = Buffer.alloc(headerSize + 2 * samples.length);
  bytes.write("RIFF    WAVEfmt ");
  bytes.write("data", 36);
  const numbers = [[4, bytes.length - 8], [16, 16], [20, 1 | (1 << 16)], [24, rate], [28, 2 * rate], [32, 2 | (16 << 16)], [40, 2 * samples.length]];
  for (const [at, number] of numbers) bytes.writeUInt32LE(number, at);
  samples.forEach((value, index) => bytes.writeInt16LE(Math.round(32767 * value), headerSize + 2 * index));
  fs.writeFileSync(file, bytes);
}

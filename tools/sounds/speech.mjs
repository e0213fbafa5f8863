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
const audible = 0.012;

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
  const fade = Math.round(0.01 * rate);
  return parts.map(([begin, end]) => {
    const part = samples.slice(begin, end + 1);
    for (let at = 0; at < Math.min(fade, part.length); at++) {
      part[at] *= at / fade;
      part[part.length - 1 - at] *= at / fade;
    }
    return part;
  });
}

const headerSize = 44;

function readWave(file) {
  const { buffer, byteOffset, length } = fs.readFileSync(file);
  const written = new Int16Array(buffer.slice(byteOffset + headerSize, byteOffset + length - (length % 2)));
  const samples = new Float32Array(written.length);
  for (let at = 0; at < samples.length; at++) samples[at] = written[at] / 32768;
  return samples;
}

export function writeWave(file, samples) {
  const header = Buffer.from("RIFF    WAVEfmt                     data    ");
  const size = 2 * samples.length;
  const numbers = { 4: headerSize - 8 + size, 16: 16, 20: 1 | (1 << 16), 24: rate, 28: 2 * rate, 32: 2 | (16 << 16), 40: size };
  for (const [at, number] of Object.entries(numbers)) header.writeUInt32LE(number, Number(at));
  const written = new Int16Array(samples.length);
  for (let at = 0; at < samples.length; at++) written[at] = Math.round(32767 * samples[at]);
  fs.writeFileSync(file, Buffer.concat([header, Buffer.from(written.buffer)]));
}

// Music is written as ABC notation: music/*.abc for all, and a level's own beside its other files.
// It loops, unless a line says "%once".
import fs from "node:fs";
import path from "node:path";

import { run } from "../run.mjs";
import { pack, wrapAround } from "./shared.mjs";

const instruments = "/usr/share/sounds/sf2/TimGM6mb.sf2";

export function music(data, files) {
  return files
    .filter((file) => file.endsWith(".abc"))
    .map((file) => {
      const from = path.join(data, file);
      const notes = fs.readFileSync(from, "utf8");
      return { name: file.slice(0, -4), recipe: notes, from, make: (work, [{ target, comment }]) => play(notes, work, target, comment) };
    });
}

async function play(notes, work, target, comment) {
  const played = `${work}/played.wav`;
  const seconds = await perform(notes, work, played);
  if (!/^%once/m.test(notes)) await wrapAround(played, seconds, played);
  await pack([played], target, comment, { loudness: -25, even: true, quality: 1 });
}

/// Plays ABC notation into a file; answers how many seconds its bars last, without what rings on after them.
export async function perform(notes, work, file) {
  fs.writeFileSync(`${work}/tune.abc`, `${notes}\n`);
  const midi = `${work}/tune.mid`;
  const complaint = (await run("abc2midi", [`${work}/tune.abc`, "-o", midi])).match(/^(Error|Warning).*$/m);
  if (complaint) throw new Error(complaint[0]);
  await run("fluidsynth", ["-niq", "-r", "44100", "-g", "0.5", "-T", "wav", "-F", file, instruments, midi]);
  return secondsOfBars(fs.readFileSync(midi));
}

/// How long the tune's bars last, the last one to its end.
function secondsOfBars(midi) {
  const ticksPerBeat = midi.readUInt16BE(12);
  let secondsPerBeat = 0.5;
  let beatsPerBar = 4;
  let lastTick = 0;
  for (let at = 14; at < midi.length; at += 8 + midi.readUInt32BE(at + 4)) {
    for (const { tick, type, meta, bytes } of eventsOf(midi, at + 8, at + 8 + midi.readUInt32BE(at + 4))) {
      if (meta === 0x51) secondsPerBeat = bytes.readUIntBE(0, 3) / 1e6;
      if (meta === 0x58) beatsPerBar = (bytes[0] * 4) / 2 ** bytes[1];
      if (type === 0x80 || type === 0x90) lastTick = Math.max(lastTick, tick);
    }
  }
  return Math.ceil(lastTick / ticksPerBeat / beatsPerBar) * beatsPerBar * secondsPerBeat;
}

function* eventsOf(midi, at, end) {
  const number = () => {
    let value = 0;
    do value = value * 128 + (midi[at] & 127);
    while (midi[at++] & 128);
    return value;
  };
  for (let tick = 0, status = 0; at < end; ) {
    tick += number();
    if (midi[at] & 128) status = midi[at++];
    const meta = status === 0xff ? midi[at++] : undefined;
    const type = status & 0xf0;
    const length = type === 0xf0 ? number() : type === 0xc0 || type === 0xd0 ? 1 : 2;
    yield { tick, type, meta, bytes: midi.subarray(at, at + length) };
    at += length;
  }
}

// Effects are recipes, in sounds/effects.yaml for all and in a level's own sounds.yaml.
import path from "node:path";

import { perform } from "./music.mjs";
import { entriesOf, pack, secondsOf, sox, wrapAround } from "./shared.mjs";
import { say, writeWave } from "./speech.mjs";
import { speakersOf } from "./voices.mjs";

const loopCrossfade = 0.4;

export function effects(data, files) {
  const speakers = speakersOf(data, files);
  return files
    .filter((file) => file === "sounds/effects.yaml" || path.posix.basename(file) === "sounds.yaml")
    .flatMap((file) => entriesOf(data, file).map((entry) => effect(entry, path.posix.dirname(file), speakers)));
}

function effect({ key, value, from }, folder, speakers) {
  const isLoop = Boolean(value?.loop);
  const layers = [isLoop ? value.loop : value].flat();
  const recipe = layers.map((layer) => (layer?.say ? { ...layer, speaker: speakers[layer.speaker] } : layer));
  const make = async (work, [{ target, comment }]) => {
    const files = recipe.map((_, index) => `${work}/${index}.wav`);
    for (const [index, file] of files.entries()) await makeLayer(recipe[index], file, work);
    const together = files.length > 1 ? ["-m", ...files.flatMap((file) => ["-v", 1 / files.length, file])] : files;
    if (!isLoop) return pack(together, target, comment, { loudness: -17, then: ["highpass", 40, "norm", -3, softEnds] });
    const looped = `${work}/looped.wav`;
    await sox(together, looped);
    await wrapAround(looped, (await secondsOf(looped)) - loopCrossfade, looped, { crossfade: loopCrossfade });
    await pack([looped], target, comment, { loudness: -26, even: true });
  };
  return { name: `${folder}/${key}`, recipe: [isLoop, recipe], from, make };
}

/// Without the silence that follows it, nor a click at either end.
const softEnds = ["reverse", "silence", 1, 0, "-55d", "fade", 0.012, "reverse", "fade", 0.002];

/// A layer is a line of sox effects on silence, { notes, instrument, tempo } or { say, speaker };
/// the last two may go through sox effects: `then`.
async function makeLayer(layer, file, work) {
  const sound = ["-r", 44100, "-c", 1, "-b", 24];
  const words = (text) => text?.trim().split(/\s+/) ?? [];
  if (typeof layer === "string") return sox("-n", sound, file, words(layer));

  const raw = `${work}/raw.wav`;
  if (layer?.notes) await perform(tuneOf(layer), work, raw);
  else if (layer?.speaker) writeWave(raw, (await say([layer.say], "en", layer.speaker, raw))[0] ?? []);
  else throw new Error("a layer is a line for sox, { notes, instrument } or { say, speaker } with a known speaker");
  return sox(raw, sound, file, "norm", -3, words(layer.then));
}

const tuneOf = ({ notes, instrument = 0, tempo = 120 }) =>
  [
    `X:1\nM:none\nL:1/8\nQ:1/4=${tempo}\nK:C`,
    instrument === "drums" ? "%%MIDI channel 10" : `%%MIDI program ${instrument}`,
    notes,
  ].join("\n");

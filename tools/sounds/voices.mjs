// Voices are spoken from the texts, in every language that a text has. A voices.yaml beside a level's texts.yaml says
// who speaks which; the sound is called like the text, unless it is given a name of its own:
//     girl: [too_cold, so_warm]
//     boy: {Intro: intro}
// A text's `spoken` form is used where the written one misleads: {en: Hi!, ja: 今日は, spoken: {ja: こんにちは}}.
// Japanese with kanji needs it; without, the English voice is heard.
import path from "node:path";

import { run } from "../run.mjs";
import { complain, entriesOf } from "./shared.mjs";
import { languages, say, writeWave } from "./speech.mjs";

/// Filipino words that the Indonesian voice would say as they are written.
const filipino = { ng: "nang", mga: "manga" };

/// What the letters of "Shhh", "Brrr" or "Хм" sound like, long enough to be heard; the others sound as they are written.
const noises = {
  r: "'@r@r", р: "'@r@r", m: "m'@m", м: "m'@m", z: "z'@zz", з: "z'@zz", ж: "Z'@ZZ", s: "s:s:s:", с: "s:s:s:",
  ş: "S:S:S:", ш: "S:S:S:", sh: "S:S:S:", f: "f:f:", ф: "f:f:", ph: "f:f:", б: "b", т: "t", х: "x", ch: "x",
};

const asObject = (entries) => Object.fromEntries(entries.map(({ key, value }) => [key, value]));

export const speakersOf = (data, files) =>
  files.includes("voices/speakers.yaml") ? asObject(entriesOf(data, "voices/speakers.yaml")) : {};

export function voices(data, files) {
  const speakers = speakersOf(data, files);
  const textsIn = (chosen) => Object.assign({}, ...files.filter(chosen).map((file) => asObject(entriesOf(data, file))));
  const shared = textsIn((file) => file.startsWith("texts/") && file.endsWith(".yaml"));
  return files
    .filter((file) => path.posix.basename(file) === "voices.yaml")
    .flatMap((file) => {
      const folder = path.posix.dirname(file);
      const texts = { ...shared, ...textsIn((other) => other === `${folder}/texts.yaml`) };
      return entriesOf(data, file).flatMap(({ key, value, from }) => {
        const speaker = speakers[key];
        if (!speaker) complain(`${from}: there is no speaker '${key}' in voices/speakers.yaml`);
        return linesOf(speaker ? value : []).flatMap(([name, text]) => {
          if (texts[text] === undefined) complain(`${from}: there is no text '${text}'`);
          return inEachLanguage(texts[text]).map(([language, words]) => ({
            name: path.posix.join(folder, "voices", language, name),
            recipe: [words, language, speaker],
            from,
            together: `${key} ${language}`,
            make: speak,
          }));
        });
      });
    });
}

const linesOf = (said) => (Array.isArray(said) ? said.map((text) => [text, text]) : Object.entries(said));

function inEachLanguage(text) {
  const written = typeof text === "object" ? text : { en: text };
  const spoken = { ...written, ...written?.spoken };
  const isReadable = { ja: (words) => !/\p{Script=Han}/u.test(words) };
  return Object.keys(languages)
    .filter((language) => spoken[language] && isReadable[language]?.(spoken[language]) !== false)
    .map((language) => [language, spoken[language]]);
}

/// A noise that is no word would be spelled, letter by letter: the program takes phonemes in [[ ]].
function asHeard(word, language) {
  const letters = word.toLowerCase().replaceAll("-", "");
  if (language === "tl" && filipino[letters]) return filipino[letters];
  const isNoise = /^[bcfghmnprstzşбжзмрстфхш]+$/.test(letters) && /(.)\1|^(h[mr]|pst|х[мр])/.test(letters);
  return isNoise ? ` [[${letters.replace(/(ch|ph|sh|.)\1*h*/g, (run, letter) => noises[letter] ?? run)}]] ` : word;
}

/// Lines of one speaker in one language.
async function speak(work, lines) {
  const [, language, speaker] = lines[0].recipe;
  const texts = lines.map(({ recipe: [words] }) =>
    words.replace(/<[^>]*>|\{\d+[^}]*\}/g, " ").replace(/[\p{L}\p{M}'’-]+/gu, (word) => asHeard(word, language)),
  );
  const heard = await say(texts, language, speaker, `${work}/said.wav`);
  const packed = lines.flatMap(({ target, comment }, index) => {
    if (!heard[index]) return [];
    const wave = target.replace(/ogg$/, "wav");
    writeWave(wave, levelled(heard[index]));
    return ["--title", comment, wave];  // of several files, only the titles may differ
  });
  if (packed.length) await run("oggenc", ["--quiet", "--quality", 1, ...packed]);
}

const decibels = (value) => 10 ** (value / 20);
const loudness = decibels(-19);
const loudest = decibels(-2);
const knee = decibels(-8);

/// As loud as all others. Where there is no room for that, the loudest moments are rounded off.
function levelled(samples) {
  let power = 0;
  for (const value of samples) power += value * value;
  const gain = loudness / Math.sqrt(power / samples.length);
  const room = loudest - knee;
  return samples.map((value) => {
    const above = Math.abs(value * gain) - knee;
    return above < 0 ? value * gain : Math.sign(value) * (knee + room * Math.tanh(above / room));
  });
}

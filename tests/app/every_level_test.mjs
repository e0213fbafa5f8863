// What holds for every level. Arguments: which promise, the level, the program, and its --data options.
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import fs from "node:fs";
import { test } from "node:test";

const promises = {
  answers: {
    says: "answers every touch, and ends in time",
    options: ["--check"],
    unfinished: "unanswered_levels.txt",
    fixture: "Level/Level903",
    findings: [/win\.play:1: Cup is silent/, /win\.play:1: Key gets no answer from Girl/, /\d\.\d seconds from the win/],
  },
  hints: {
    says: "can be won by its hints from anywhere",
    options: ["--hints", "0"],
    unfinished: "misleading_hints.txt",
    fixture: "Level/Level904",
    findings: [/seed \d+: there is no hint/],
  },
};

const [name, level, game, ...data] = process.argv.slice(2);
const promise = promises[name];
const check = (level) => spawnSync(game, [...data, ...promise.options, "--level", level], { encoding: "utf8" });

if (level === "fixture") {
  test(`the check finds all that is wrong with a small level, and nothing else`, () => {
    const { status, stdout, stderr } = check(promise.fixture);
    const found = stdout.split("\n").filter((line) => /win\.play:|seed/.test(line));
    assert.equal(status, 1, stderr);
    assert.equal(found.length, promise.findings.length, stdout + stderr);
    for (const finding of promise.findings)
      assert.ok(found.some((line) => finding.test(line)), `${finding} is not in:\n${stdout}`);
  });
} else {
  test(`${level} ${promise.says}`, () => {
    const { status, stdout, stderr } = check(level);
    const unfinished = fs.readFileSync(new URL(promise.unfinished, import.meta.url), "utf8").split("\n");
    if (!unfinished.includes(level)) return assert.equal(status, 0, stdout + stderr);
    assert.notEqual(status, 0, `${level} passes now: take it out of tests/app/${promise.unfinished}`);
  });
}

// Whether a level answers every touch, and ends in time. Arguments: the level, the program, and its --data options.
import assert from "node:assert/strict";
import { spawnSync } from "node:child_process";
import fs from "node:fs";
import { test } from "node:test";

const [level, game, ...data] = process.argv.slice(2);
const check = (name) => spawnSync(game, [...data, "--check", "--level", name], { encoding: "utf8" });
const unfinished = new URL("unanswered_levels.txt", import.meta.url);

if (level === "fixture") {
  test("the check finds a silent thing, an unanswered offer and a long ending, and nothing else", () => {
    const { status, stdout, stderr } = check("Level/Level903");
    const found = stdout.split("\n").filter((line) => line.includes("win.play"));
    assert.equal(status, 1, stderr);
    assert.equal(found.length, 3, stdout + stderr);
    for (const finding of [/win\.play:1: Cup is silent/, /win\.play:1: Key gets no answer from Girl/, /\d\.\d seconds from the win/])
      assert.ok(found.some((line) => finding.test(line)), `${finding} is not in:\n${stdout}`);
  });
} else {
  test(`${level} answers every touch, and ends in time`, () => {
    const { status, stdout, stderr } = check(level);
    if (!fs.readFileSync(unfinished, "utf8").split("\n").includes(level)) return assert.equal(status, 0, stdout + stderr);
    assert.notEqual(status, 0, `${level} passes now: take it out of tests/app/unanswered_levels.txt`);
  });
}

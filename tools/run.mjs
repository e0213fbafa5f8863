// Runs many short programs. A process as large as this one starts them so slowly that most cores would wait, thus small
// shells do it: as many as there are programs at work.
import { spawn } from "node:child_process";

const idle = [];
const quoted = (word) => `'${String(word).replaceAll("'", "'\\''")}'`;

/// Answers what the program said on both channels.
export async function run(program, args, input = "") {
  const shell = idle.pop() ?? startShell();
  const command = [program, ...args].map(quoted).join(" ");
  const [said, code] = await shell(`printf %s ${quoted(input)} | ${command} 2>&1; printf '\\0%d\\0' $?\n`);
  idle.push(shell);
  // On a full disk sox answers 0 all the same.
  if (code !== "0" || said.includes("sox FAIL")) throw new Error(`${program}: ${said || code}`);
  return said;
}

function startShell() {
  const shell = spawn("sh", { stdio: ["pipe", "pipe", "inherit"] });
  let said = "";
  let finish;
  shell.stdout.setEncoding("utf8").on("data", (text) => {
    said += text;
    const parts = said.split("\0");
    if (parts.length < 3) return;
    shell.stdout.unref();
    finish(parts);
    said = "";
  });
  // While it is idle, it does not keep this process from ending.
  shell.unref();
  shell.stdin.unref();
  return (line) =>
    new Promise((resolve) => {
      finish = resolve;
      shell.stdout.ref();
      shell.stdin.write(line);
    });
}

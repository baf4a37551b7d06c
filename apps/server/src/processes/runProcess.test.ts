/*
 * Tests `runProcess` from outside, in real child processes, since it sets listeners on the
 * process's own output and ends the process. One test takes away the place for its log lines, the
 * other sends connections to a cluster in which a process is stopping.
 */
import { spawn } from "node:child_process";
import { once } from "node:events";
import { closeSync, openSync } from "node:fs";
import { expect, onTestFinished, test } from "vitest";
import { spawnProgram } from "../../test/serverProcess.ts";

const PROGRAM = `
  import { logger } from "./src/phone/api/frame/requestLog.ts";
  import { runProcess } from "./src/processes/runProcess.ts";
  const writeLines = () => {
    console.log("text");
    console.error("text");
    logger.info("JSON");
  };
  await runProcess(async () => {
    writeLines();
    setTimeout(writeLines, 10);
    setTimeout(() => process.exit(7), 50);
  });`;

test("a process works on while the log's disk is full", async () => {
  const args = ["--conditions=quorvex", "--input-type=module", "-e", PROGRAM];
  // Each write to this device fails as if the disk had no space left.
  const full = openSync("/dev/full", "w");
  const cwd = new URL("../..", import.meta.url);
  const child = spawn("node", args, { cwd, stdio: ["ignore", full, full] });
  // The child has its own copy of the descriptor, so this one can go.
  closeSync(full);
  onTestFinished(() => void child.kill("SIGKILL"));
  // 7 is the program's own exit code, set after 50 ms. A process ended by the failed writes at the
  // start or after 10 ms would give another.
  expect(await once(child, "exit")).toEqual([7, null]);
});

test("a connection that a stopping process is handed goes to another one", async () => {
  const { child, printed } = spawnProgram(["stoppingCluster.ts"], {});
  onTestFinished(() => void child.kill("SIGKILL"));
  await once(child.stdout, "data");
  // Turns a request that hangs into a failure after 30 s.
  const signal = AbortSignal.timeout(30_000);
  const visits = Array.from({ length: 4 }, async () => {
    const answer = await fetch(`http://127.0.0.1:${printed().trim()}`, { signal });
    return answer.text();
  });
  expect(await Promise.all(visits)).toEqual(["served", "served", "served", "served"]);
});

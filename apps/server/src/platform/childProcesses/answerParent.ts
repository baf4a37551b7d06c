/** The child's side of `workerProcess.ts`. */
import { Worker } from "node:worker_threads";

/**
 * Ends the child when it takes too much memory, and when its parent was killed. Runs in a second thread, because a
 * hostile file can block the first.
 */
const WATCH = `
  const [parentId, mostMb] = require("node:worker_threads").workerData.map(Number);
  setInterval(() => {
    const isTooLarge = process.memoryUsage.rss() > mostMb * 1024 ** 2;
    if (isTooLarge || process.ppid !== parentId) process.kill(process.pid, "SIGKILL");
  }, 100);`;

/** Call this in the child. A throw from `answer` ends it, so return expected failures as values. */
export function answerParent(answer: (question: never) => Promise<object>): void {
  new Worker(WATCH, { eval: true, execArgv: [], workerData: process.argv.slice(2) }).unref();
  // Ctrl-C and some process managers signal children too. The parent still waits for the answer.
  for (const signal of ["SIGINT", "SIGTERM"] as const) process.on(signal, () => {});
  // The browser's driver then ends its browsers and removes their profiles.
  process.once("disconnect", () => process.exit());
  process.on("message", ({ id, question }: { id: number; question: unknown }) => {
    void answer(question as never).then((result) => process.send?.({ id, answer: result }));
  });
  process.send?.({ isReady: true });
}

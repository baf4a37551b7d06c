/** Start-up and shutdown of every server process: one clear log line if it can't start, and a graceful stop. */
import { existsSync } from "node:fs";
import { CodedError } from "../platform/codedError.ts";
import { messageOf } from "../platform/log.ts";

/** Logs why the process can't start, and exits. */
export function giveUpStarting(error: unknown): never {
  const code = error instanceof CodedError ? `${error.code}: ` : "";
  console.error(`[startup] ${code}${messageOf(error)}`);
  process.exit(1);
}

/** The clean-up that must finish before the process exits. */
export type Stop = (signal: NodeJS.Signals) => Promise<void>;

/**
 * Starts the process. A stop signal during start-up takes effect once start-up has finished, so that the
 * clean-up is complete. Further signals are ignored.
 */
export async function runProcess(start: () => Promise<Stop>): Promise<void> {
  // When the log's disk is full, its lines are lost. Without a listener the process would end.
  for (const output of [process.stdout, process.stderr]) output.on("error", () => {});
  if (existsSync(".env")) process.loadEnvFile(".env");
  const started = start();
  let isLeaving = false;
  const leave = async (signal: NodeJS.Signals): Promise<void> => {
    if (isLeaving) return;
    isLeaving = true;
    try {
      const stop = await started;
      await stop(signal);
      process.exit(0);
    } catch (error) {
      console.error(`[process] did not end tidily: ${messageOf(error)}`);
      process.exit(1);
    }
  };
  process.on("SIGTERM", (signal) => void leave(signal));
  process.on("SIGINT", (signal) => void leave(signal));
  await started.catch(giveUpStarting);
}

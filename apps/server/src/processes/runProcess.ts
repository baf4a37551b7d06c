/** How every server process starts and leaves: one clear line when it can't start, and a tidy end. */
import { existsSync } from "node:fs";
import { CodedError } from "../platform/codedError.ts";
import { messageOf } from "../platform/log.ts";

/** Ends a process that can't do its work, with one line that says why. */
export function giveUpStarting(error: unknown): never {
  const code = error instanceof CodedError ? `${error.code}: ` : "";
  console.error(`[startup] ${code}${messageOf(error)}`);
  process.exit(1);
}

/** What has to be done before the process may end. */
export type Stop = (signal: NodeJS.Signals) => Promise<void>;

/**
 * Starts the process. Told to end while it still starts, it first gets that far: it can't leave half of it behind.
 * Telling it again changes nothing.
 */
export async function runProcess(start: () => Promise<Stop>): Promise<void> {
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

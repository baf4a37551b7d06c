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

/** Starts the process. Once it is told to end, telling it again changes nothing. */
export async function runProcess(start: () => Promise<Stop>): Promise<void> {
  if (existsSync(".env")) process.loadEnvFile(".env");
  try {
    const stop = await start();
    let isLeaving = false;
    const leave = (signal: NodeJS.Signals): void => {
      if (isLeaving) return;
      isLeaving = true;
      stop(signal).then(
        () => process.exit(0),
        (error: unknown) => {
          console.error(`[process] did not end tidily: ${messageOf(error)}`);
          process.exit(1);
        },
      );
    };
    process.on("SIGTERM", leave);
    process.on("SIGINT", leave);
  } catch (error) {
    giveUpStarting(error);
  }
}

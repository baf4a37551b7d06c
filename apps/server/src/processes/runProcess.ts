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

/** Starts the process; `start` gives what has to be done before it may end. */
export async function runProcess(start: () => Promise<() => Promise<void>>): Promise<void> {
  if (existsSync(".env")) process.loadEnvFile(".env");
  try {
    const stop = await start();
    const leave = (): void => {
      stop().then(
        () => process.exit(0),
        (error: unknown) => {
          console.error(`[process] did not end tidily: ${messageOf(error)}`);
          process.exit(1);
        },
      );
    };
    process.once("SIGTERM", leave);
    process.once("SIGINT", leave);
  } catch (error) {
    giveUpStarting(error);
  }
}

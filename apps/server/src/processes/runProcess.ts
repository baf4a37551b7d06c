/** How every server process starts and leaves: one clear line when it can't start, and a tidy end. */
import { existsSync } from "node:fs";
import { messageOf } from "../platform/log.ts";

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
    console.error(`[process] not started: ${messageOf(error)}`);
    process.exit(1);
  }
}

/** For jobs that need every model, including those that their process doesn't import. */
import { readdir } from "node:fs/promises";
import { logFor } from "../platform/log.ts";

const log = logFor("records");
/** Matches source modules, but not tests, type declarations or source maps. */
const PROGRAM = /^(?!.*\.(?:test|d)\.[jt]s$).*\.[jt]s$/u;

/** Imports every record module. Returns the files that failed to load. */
export async function loadEveryRecord(): Promise<string[]> {
  const files = (await readdir(new URL(".", import.meta.url), { recursive: true })).filter((file) =>
    PROGRAM.test(file),
  );
  const failed = await Promise.all(
    files.map(async (file) => {
      try {
        await import(new URL(file, import.meta.url).href);
        return [];
      } catch (error) {
        log.error(`${file} does not load:`, error);
        return [file];
      }
    }),
  );
  return failed.flat();
}

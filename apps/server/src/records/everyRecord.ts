/** For jobs that have to know every collection, whatever their process works with. */
import { readdir } from "node:fs/promises";
import { logFor } from "../platform/log.ts";

const log = logFor("records");
/** Neither tests nor what a build puts beside a program. */
const PROGRAM = /^(?!.*\.(?:test|d)\.[jt]s$).*\.[jt]s$/u;

/** Loads the definition of every record; gives the files that did not load. */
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

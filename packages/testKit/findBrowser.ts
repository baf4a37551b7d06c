/** Which Chromium the tests run. `CHROMIUM_PATH` names another one. */
import { existsSync } from "node:fs";
import { delimiter, join } from "node:path";

const WHOLE_BROWSERS = ["chromium", "chromium-browser", "google-chrome"];
/** The same Chromium without windows of its own. It starts and prints in less than half the time. */
const HEADLESS_SHELL = "chromium-headless-shell";

function findFirst(names: readonly string[]): string {
  const folders: string[] = (process.env["PATH"] ?? "").split(delimiter);
  const candidates = names.flatMap((name) => folders.map((folder) => join(folder, name)));
  const found = [process.env["CHROMIUM_PATH"], ...candidates].find(
    (file) => file && existsSync(file),
  );
  if (!found) throw new Error("Chromium was not found: install it, or set CHROMIUM_PATH");
  return found;
}

export const findBrowser = (): string => findFirst([HEADLESS_SHELL, ...WHOLE_BROWSERS]);

/** For a test of what users set in the browser's own settings, which the headless shell doesn't have. */
export const findWholeBrowser = (): string => findFirst(WHOLE_BROWSERS);

import { availableParallelism } from "node:os";
import { defaultServerConditions } from "vite";
import { defineConfig } from "vitest/config";
import { BaseSequencer, type TestSpecification } from "vitest/node";
import { testProcesses } from "./scripts/dev/testProcess.ts";

/** Shared packages are read from their sources, so nothing has to be built before a test. */
const conditions = ["quorvex", ...defaultServerConditions];

const FOLDERS = "{packages,apps,local,scripts,e2e}";
const BROWSER_TESTS = `${FOLDERS}/**/*.browser.test.ts`;
const MINUTE_MS = 60_000;

const LONG =
  /\/(?:tour\d*\.browser|worstBodies|longTexts|documentsRead|badInput\d|largeRecords|faults|simulation|mistakes)\.test\.ts$/u;
const isLong = ({ moduleId }: TestSpecification) => LONG.test(moduleId);

/** Vitest starts large files first. These are small files that run longest, and would finish alone. */
class LongestFirst extends BaseSequencer {
  override async sort(files: TestSpecification[]): Promise<TestSpecification[]> {
    // oxlint-disable-next-line unicorn/no-array-sort -- not an array's sort
    const sorted = await super.sort(files);
    return [...sorted.filter(isLong), ...sorted.filter((file) => !isLong(file))];
  }
}

// Timeouts only end a test that hangs. They are long so that a busy machine doesn't fail a sound test.
export default defineConfig({
  resolve: { conditions },
  ssr: { resolve: { conditions } },
  test: {
    exclude: ["**/node_modules", "**/dist", "**/out", "**/.next"],
    env: { TZ: "Europe/London" },
    silent: "passed-only",
    restoreMocks: true,
    // A failure is summed up in one line, which should say what a list of faults holds.
    chaiConfig: { truncateThreshold: 300 },
    pool: testProcesses,
    sequence: { sequencer: LongestFirst },
    projects: [
      {
        extends: true,
        test: {
          name: "node",
          include: [`${FOLDERS}/**/*.test.{ts,tsx}`],
          exclude: [BROWSER_TESTS],
          testTimeout: 2 * MINUTE_MS,
          hookTimeout: 3 * MINUTE_MS,
          expect: { poll: { timeout: 30_000 } },
          // On a given database server, all files share its one fail point.
          fileParallelism: !process.env["DOCDB_TEST_URI"],
        },
      },
      {
        extends: true,
        test: {
          name: "browser",
          include: [BROWSER_TESTS],
          testTimeout: 5 * MINUTE_MS,
          hookTimeout: 10 * MINUTE_MS,
          expect: { poll: { timeout: 45_000 } },
          // Each file runs a browser and several server processes.
          maxWorkers: Math.max(1, Math.floor(availableParallelism() * 0.75)),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

import { availableParallelism } from "node:os";
import { defaultServerConditions } from "vite";
import { defineConfig } from "vitest/config";

/** Shared packages are read from their sources, so nothing has to be built before a test. */
const conditions = ["quorvex", ...defaultServerConditions];

const FOLDERS = "{packages,apps,local,scripts,e2e}";
const BROWSER_TESTS = `${FOLDERS}/**/*.browser.test.ts`;
const MINUTE_MS = 60_000;

// Timeouts only end a test that hangs. They are long so that a busy machine doesn't fail a sound test.
export default defineConfig({
  resolve: { conditions },
  ssr: { resolve: { conditions } },
  test: {
    exclude: ["**/node_modules", "**/dist", "**/out", "**/.next"],
    env: { TZ: "Europe/London" },
    silent: "passed-only",
    restoreMocks: true,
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
          maxWorkers: Math.max(1, Math.floor(availableParallelism() / 2)),
          sequence: { groupOrder: 1 },
        },
      },
    ],
  },
});

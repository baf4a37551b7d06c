import { defaultServerConditions } from "vite";
import { defineConfig } from "vitest/config";

/** Shared packages are read from their sources, so nothing has to be built before a test. */
const conditions = ["quorvex", ...defaultServerConditions];

export default defineConfig({
  resolve: { conditions },
  ssr: { resolve: { conditions } },
  test: {
    include: ["{packages,apps,local,scripts}/**/*.test.{ts,tsx}"],
    exclude: ["**/node_modules", "**/dist"],
    env: { TZ: "Europe/London" },
    // What a failing test printed helps; the rest hides it.
    silent: "passed-only",
    testTimeout: 20_000,
    hookTimeout: 20_000,
  },
});

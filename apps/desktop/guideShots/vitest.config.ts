import { defineConfig } from "vitest/config";
import all from "../../../vitest.config.ts";

/** The screenshots are taken with the browser tests' kit, but never as part of `./dev test`: they write source files. */
export default defineConfig({
  ...all,
  test: {
    ...all.test,
    projects: undefined,
    include: ["apps/desktop/guideShots/*.shots.ts"],
    testTimeout: 120_000,
    maxWorkers: 3,
  },
});

import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { buildPhone } from "./build.ts";

test.each(["ios", "android"] as const)(
  "the %s production bundle builds, without the gallery",
  { timeout: 900_000 },
  async (platform) => {
    const scripts = join(await buildPhone(platform, "production"), "_expo/static/js", platform);
    const code = readdirSync(scripts)
      .map((file) => readFileSync(join(scripts, file), "utf8"))
      .join("");
    expect(code.includes("Choose your look")).toBe(true);
    expect(code.includes("Fill the list")).toBe(false);
  },
);

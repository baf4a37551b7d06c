/*
 * Builds the app through buildPhone and searches the finished ios and android scripts as plain
 * text, then opens the design build in a browser and counts its API calls while the screens fill.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, test } from "vitest";
import { buildPhone } from "./build.ts";
import { startOfflinePhone } from "./look.ts";

/** Hermes, the JavaScript engine of both phones, lacks these. Some shared modules use them on the server. */
const MISSING_IN_HERMES =
  "toSorted toReversed toSpliced fromAsync withResolvers PluralRules RelativeTimeFormat ListFormat Segmenter";

test.each(["ios", "android"] as const)(
  "the %s production bundle compiles for Hermes, without the gallery and the canned data",
  { timeout: 900_000 },
  async (platform) => {
    const scripts = join(await buildPhone(platform, "production"), "_expo/static/js", platform);
    const code = readdirSync(scripts)
      .map((file) => readFileSync(join(scripts, file), "utf8"))
      .join("");
    // Proves that app code was read at all: with an empty text the three checks below would pass
    // too.
    expect(code.includes("Choose your look")).toBe(true);
    expect(code.includes("Fill the list")).toBe(false);
    expect(code.includes("design.example")).toBe(false);
    expect(MISSING_IN_HERMES.split(" ").filter((name) => code.includes(name))).toEqual([]);
  },
);

test("the design build fills its screens without a network", { timeout: 900_000 }, async () => {
  const phone = await startOfflinePhone("design");
  const { page } = await phone.open("/companies");
  const calls: string[] = [];
  // Attached after the page has opened, so only requests from the tap on Owner onwards are
  // counted.
  page.on("request", (request) => request.url().includes("/v1/") && calls.push(request.url()));
  await page.getByRole("button", { name: "Owner", exact: true }).click();
  await page.getByRole("button", { name: "Pay runs", exact: true }).waitFor();
  await phone.stop();
  expect(calls).toEqual([]);
});

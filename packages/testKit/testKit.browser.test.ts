import { afterAll, beforeAll, expect, test } from "vitest";
import type { Browser } from "playwright-core";
import { launchBrowser, openPage } from "./browser.ts";
import { lostChange } from "./dialogForms.ts";
import { inspectStop, LOOKS } from "./tour.ts";

let browser: Browser;
beforeAll(async () => {
  browser = await launchBrowser();
});
afterAll(() => browser.close());

test("a tour stop reports each kind of problem", async () => {
  const watched = await openPage(browser);
  await watched.page.setContent(`<html lang="en"><title>Broken</title>
    <div style="width: 3000px">wide</div><button></button>
    <script>console.error("boom"); console.warn("Translation key not found: a.b")</script>`);
  const problems = await inspectStop(watched, { app: "kit", name: "broken", look: LOOKS[0] });
  expect(problems).toEqual([
    "console: boom",
    "console: Translation key not found: a.b",
    expect.stringContaining("scrolls sideways"),
    expect.stringContaining("axe button-name"),
  ]);
});

test("a tour stop names a field whose text the dialog's form doesn't know", async () => {
  const { page } = await openPage(browser);
  await page.setContent(`<div data-dialog><form data-changed="false">
    <label>Name<input oninput="this.form.dataset.changed = this.value !== ''" /></label>
    <label>Top-up<input /></label></form></div>`);
  expect(await lostChange(page)).toEqual([expect.stringContaining("typed in: Top-up")]);
});

test("a page's clock can be moved to another day, whichever time it is", async () => {
  const { page } = await openPage(browser, { today: "2027-07-15" });
  await page.goto("data:text/html,");
  const now = await page.evaluate(() => new Date().toString());
  expect(now).toMatch(/^Thu Jul 15 2027 13:/u);
});

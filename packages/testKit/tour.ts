/** What every stop of a tour is checked for, and where its screenshot goes. */
import { readFileSync } from "node:fs";
import { createRequire } from "node:module";
import { join } from "node:path";
import { setTimeout as delay } from "node:timers/promises";
import type axe from "axe-core";
import type { Page } from "playwright-core";
import { type WatchedPage, withBlur } from "./browser.ts";
import { ROOT } from "./buildOnce.ts";

/** Every tour runs once in each of these. */
export const LOOKS = [
  { language: "en", theme: "light" },
  { language: "tr", theme: "dark" },
] as const;

export type Look = (typeof LOOKS)[number];

const AXE_SOURCE = readFileSync(
  createRequire(import.meta.url).resolve("axe-core/axe.min.js"),
  "utf8",
);
const SETTLE_TIMEOUT_MS = 45_000;
const POLL_MS = 50;
/** One request often starts the next, so the page must be idle several polls in a row. */
const IDLE_POLLS = 4;

/** Waits until no request is pending and nothing on the page is marked `aria-busy`. */
export async function settle(watched: WatchedPage): Promise<void> {
  // A button that asked a question stays busy behind the dialog until it is answered.
  const busy = watched.page.locator('[aria-busy="true"]:not([aria-hidden="true"] *):visible');
  const deadline = Date.now() + SETTLE_TIMEOUT_MS;
  for (let idlePolls = 0; idlePolls < IDLE_POLLS;) {
    if (Date.now() > deadline) throw new Error(`${watched.page.url()} is still loading`);
    const [busyCount] = await Promise.all([busy.count(), delay(POLL_MS)]);
    idlePolls = busyCount > 0 || watched.isLoading() ? 0 : idlePolls + 1;
  }
  await watched.page.evaluate(async () => {
    const finite = document
      .getAnimations()
      .filter((animation) => animation.effect?.getComputedTiming().endTime !== Infinity)
      .filter((animation) => Number(animation.effect?.getComputedTiming().endTime) < 1_000);
    await Promise.allSettled([document.fonts.ready, ...finite.map(({ finished }) => finished)]);
  });
}

async function accessibilityProblems(page: Page): Promise<string[]> {
  // Evaluated rather than added as a script element, which the content security policy would block.
  if (!(await page.evaluate(() => "axe" in window))) await page.evaluate(AXE_SOURCE);
  const violations = await page.evaluate(async () => {
    const checker = (window as unknown as { axe: typeof axe }).axe;
    const results = await checker.run(document, { iframes: false, resultTypes: ["violations"] });
    return results.violations;
  });
  return violations
    .filter(({ impact }) => impact === "serious" || impact === "critical")
    .flatMap(({ id, nodes }) =>
      nodes.slice(0, 3).map((node) => {
        const reason = node.failureSummary?.split("\n")[1]?.trim() ?? "";
        return `axe ${id}: ${node.html.slice(0, 160)} (${reason})`;
      }),
    );
}

export async function layoutProblems(page: Page): Promise<string[]> {
  const overflowPx = await page.evaluate(() => {
    const scrollers = [document.documentElement, ...document.querySelectorAll("main")];
    return Math.max(...scrollers.map((element) => element.scrollWidth - element.clientWidth));
  });
  return overflowPx > 1 ? [`the page scrolls sideways by ${overflowPx} px`] : [];
}

/** Saves `.screenshots/<app>/<name>.png` and returns its path. */
export async function screenshot(page: Page, app: string, name: string): Promise<string> {
  const path = join(ROOT, ".screenshots", app, `${name.replaceAll(/[^\w.-]+/gu, "-")}.png`);
  await withBlur(page, () => page.screenshot({ path, fullPage: true, animations: "disabled" }));
  return path;
}

/** Lets the page settle, saves its screenshot, and returns everything that is wrong with it. */
export async function inspectStop(
  watched: WatchedPage,
  stop: { app: string; name: string; look: Look },
): Promise<string[]> {
  const { page } = watched;
  await settle(watched);
  await screenshot(page, stop.app, `${stop.name}.${stop.look.theme}`);
  const found = [...(await layoutProblems(page)), ...(await accessibilityProblems(page))];
  return [...watched.takeProblems(), ...found];
}

/** Visits every stop of every feature in both themes, and every route that has no stop. */
import { basename } from "node:path";
import { lostChange } from "@quorvex/test-kit/dialogForms";
import { inspectStop, LOOKS, screenshot } from "@quorvex/test-kit/tour";
import { expect, test } from "vitest";
import { type PagePath, PAGES, PUBLIC_PAGES } from "../src/app/routes.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "./desktop.ts";
import { openStop } from "./openStop.ts";
import type { Stop } from "./stop.ts";
import type { ClientWindow } from "./window.ts";

const TALLEST_WINDOW_PX = 2600;
const SHARES = 4;

/** A tour file that doesn't load fails as one stop, and leaves the other features' stops running. */
async function stopsOf([file, load]: [string, () => Promise<Stop[]>]): Promise<Stop[]> {
  const stops = await load().catch((error: Error): Stop[] => [
    { name: "loads", route: "/", prepare: () => Promise.reject(error) },
  ]);
  return stops.map((stop) => ({ ...stop, name: `${basename(file, ".tour.ts")}-${stop.name}` }));
}

const files = import.meta.glob<Stop[]>("../src/**/*.tour.ts", { import: "stops" });
const features = await Promise.all(Object.entries(files).map(stopsOf));
const listed = features.flat();
const unlisted = (Object.keys({ ...PUBLIC_PAGES, ...PAGES }) as PagePath[])
  .filter((route) => !listed.some((stop) => stop.route === route))
  .map((route): Stop => ({
    name: `route-${route.split("/")[1] || "home"}`,
    route,
    as: route === "/team-chat" ? "member" : "owner",
  }));

/** The page and its dialogs scroll inside the window, so the window grows until all of it shows. */
async function showEverything({ page }: ClientWindow): Promise<void> {
  const hiddenPx = await page.evaluate(() => {
    const dialog = [...document.querySelectorAll("[role=dialog]")].at(-1);
    const boxes = dialog?.querySelectorAll(".overflow-auto") ?? document.querySelectorAll("main");
    return Math.max(0, ...[...boxes].map((box) => box.scrollHeight - box.clientHeight));
  });
  const { width = 0, height = 0 } = page.viewportSize() ?? {};
  await page.setViewportSize({ width, height: Math.min(height + hiddenPx, TALLEST_WINDOW_PX) });
}

async function smallWindowProblems({ page }: ClientWindow, name: string): Promise<string[]> {
  await page.setViewportSize(SMALLEST_WINDOW);
  await screenshot(page, "desktop", `${name}.small`);
  const overflowPx = await page.evaluate(() =>
    Math.max(
      0,
      ...[...document.querySelectorAll("main")].map((m) => m.scrollWidth - m.clientWidth),
    ),
  );
  return overflowPx > 1 ? [`at 800 x 600 the page scrolls sideways by ${overflowPx} px`] : [];
}

/** Deals out whole features, the largest first, so that the shares take about the same time. */
function shareOut(): Stop[][] {
  const shares = Array.from({ length: SHARES }, (): Stop[] => []);
  for (const stops of [...features, unlisted].toSorted((a, b) => b.length - a.length)) {
    shares.reduce((a, b) => (b.length < a.length ? b : a)).push(...stops);
  }
  return shares;
}

/** Declares the tests of one share. Each share has a test file of its own, so that they run side by side. */
export function testTourShare(share: 1 | 2 | 3 | 4): void {
  const desktop = setUpDesktop();
  const visits = (shareOut()[share - 1] ?? []).flatMap((stop) =>
    LOOKS.map((look) => [`${stop.name} ${look.theme}`, stop, look] as const),
  );

  test.for(visits)("%s", async ([, stop, look]) => {
    const { app, path } = await openStop(desktop, stop, look, (...page) => desktop.visit(...page));
    expect(app.path().split("?")[0], "the page redirected").toBe(path);
    await stop.act?.(app, look.language, desktop);
    await app.settle();
    await showEverything(app);

    const problems = await inspectStop(app, { app: "desktop", name: stop.name, look });
    // Turkish has the longer words.
    if (look.language === "tr") problems.push(...(await smallWindowProblems(app, stop.name)));
    else if (!stop.hasFilterFirst) problems.push(...(await lostChange(app.page)));
    expect(problems).toEqual([]);
  });
}

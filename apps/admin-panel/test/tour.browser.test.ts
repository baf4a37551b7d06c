/*
 * Visits each listed stop, and each route that has none, once per look, and fails on the problems
 * found there. The tests depend on their order: `preparations` and `last` carry data and the open
 * tab from one to the next.
 */
import { basename } from "node:path";
import { lostChange } from "@quorvex/test-kit/dialogForms";
import { inspectStop, LOOKS } from "@quorvex/test-kit/tour";
import { generatePath } from "react-router";
import { expect, test } from "vitest";
import { type PagePath, PAGES } from "../src/app/routes.ts";
import { setUpPanel } from "./panel.ts";
import type { Stop } from "./stop.ts";
import type { Tab } from "./tab.ts";

const TALLEST_WINDOW_PX = 2400;
const panel = setUpPanel();

const files = import.meta.glob<Stop[]>("../src/**/*.tour.ts", { import: "stops", eager: true });
const listed = Object.entries(files).flatMap(([file, stops]) =>
  stops.map((stop) => ({ ...stop, name: `${basename(file, ".tour.ts")}-${stop.name}` })),
);
/**
 * A route with parameters needs a listed stop whose `prepare` supplies them, as `generatePath`
 * throws without them. The name for "/transfers" is "route-transfers".
 */
const unlisted = (Object.keys(PAGES) as PagePath[])
  .filter((route) => !listed.some((stop) => stop.route === route))
  .map((route): Stop => ({ name: `route${route.replaceAll(/\W+/gu, "-")}`, route }));

/**
 * Keyed by the function itself, so stops that share a `prepare` await one promise. Those without
 * one share the key `undefined`.
 */
const preparations = new Map<
  Stop["prepare"],
  ReturnType<NonNullable<Stop["prepare"]>> | undefined
>();

/** The page and its dialogs scroll inside the window, so the window grows until all of it shows. */
async function showEverything({ page }: Tab): Promise<void> {
  const hiddenPx = await page.evaluate(() => {
    const box =
      document.querySelector("[role=dialog] .overflow-auto") ?? document.querySelector("main");
    return box ? box.scrollHeight - box.clientHeight : 0;
  });
  const { width = 0, height = 0 } = page.viewportSize() ?? {};
  // With a height of 900 and 300 hidden, the window becomes 1200 high.
  await page.setViewportSize({ width, height: Math.min(height + hiddenPx, TALLEST_WINDOW_PX) });
}

// The light theme comes second, because its test also tries to lose what a dialog holds.
const visits = [...listed, ...unlisted].flatMap((stop) =>
  LOOKS.toReversed().map((look) => [`${stop.name} ${look.theme}`, stop, look] as const),
);
/** Where the last test ended. */
let last: { name: string; tab: Tab } | undefined;

test.for(visits)("%s", async ([, { name, route, prepare, act, ...options }, look]) => {
  // Must be read before the map is filled: only the first use of a `prepare` creates data that the
  // open panel hasn't loaded.
  const reload = !preparations.has(prepare);
  if (reload) preparations.set(prepare, prepare?.(panel));
  const path = generatePath<string>(route, { ...(await preparations.get(prepare)) });
  const stays = last?.name === name;
  const tab = await panel.visit(path, { ...options, theme: look.theme, stays, reload });
  expect(tab.path(), "the page redirected").toBe(path);
  // A stop with `allow` gets a new tab at each visit, so `act` must run again there even though
  // the name is the same.
  if (!stays || last?.tab !== tab) await act?.(tab, panel);
  // Set only after `act` succeeds; if it throws, the next look goes to the page again and repeats
  // it.
  last = { name, tab };
  await tab.settle();
  await showEverything(tab);
  const problems = await inspectStop(tab, { app: "admin-panel", name, look });
  if (look.theme === "light") problems.push(...(await lostChange(tab.page)));
  expect(problems).toEqual([]);
});

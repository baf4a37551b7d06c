/** Opens every stop in both looks, and once more on a small phone. */
import { readdirSync } from "node:fs";
import { join } from "node:path";
import { startSystem } from "@quorvex/server/test/wholeSystem/system";
import type { WatchedPage } from "@quorvex/test-kit/browser";
import { follow, TestPages } from "@quorvex/test-kit/testPages";
import {
  inspectStop,
  layoutProblems,
  type Look,
  LOOKS,
  screenshot,
  settle,
} from "@quorvex/test-kit/tour";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { resources, TRANSLATORS } from "../src/i18n/translate.ts";
import { type PhoneApp, startPhoneApp, unlock } from "./app.ts";
import { addDemoConversations } from "./conversations.ts";
import { PHONE_SIZE } from "./look.ts";
import type { Stop } from "./stop.ts";

const STOPS_FOLDER = join(import.meta.dirname, "stops");
const modules = await Promise.all(
  readdirSync(STOPS_FOLDER).map(
    (file) => import(join(STOPS_FOLDER, file)) as Promise<{ stops: Stop[] }>,
  ),
);
export const STOPS = modules.flatMap(({ stops }) => stops);
const TEXT_KEY = new RegExp(
  `(?<![\\w@.])(?:${Object.keys(resources.en).join("|")})\\.[a-z]\\w+|\\{\\w+\\}`,
  "gu",
);

/** The smallest phone that the screens are made for. */
const SMALL_PHONE = { width: 360, height: 640 };
/** Larger text isn't followed. */
const LARGEST_TEXT = 1.4;
const KEYPAD_KEYS = ["0", resources.en.common.deleteDigit, resources.tr.common.deleteDigit];
const KEYPAD = `:is(button, [role="button"]):is(${KEYPAD_KEYS.map((key) => `[aria-label="${key}"]`).join()})`;
/** Only a main button is filled with the brand's gradient. */
const MAIN_CONTROLS = `${KEYPAD}, :is(button, [role="button"]):has(linearGradient)`;

/** Pages on which a stop has opened, typed or enlarged something. Some of it outlives its screen. */
const changed = new WeakSet<Page>();

/** The keypads and main buttons that are cut off or covered, and stay so: a button takes no tap just after one. */
async function hiddenControls(page: Page, controls: string): Promise<string[]> {
  for (let tries = 1; tries < 20; tries += 1) {
    if ((await hiddenNow(page, controls)).length === 0) return [];
    await page.waitForTimeout(100);
  }
  return hiddenNow(page, controls);
}

function hiddenNow(page: Page, controls: string): Promise<string[]> {
  return page.evaluate((selector) => {
    const shown = [...document.querySelectorAll('[aria-modal="true"]')].at(-1) ?? document.body;
    return [...shown.querySelectorAll(selector)].flatMap((control) => {
      const { left, top, width, height, bottom } = control.getBoundingClientRect();
      if (height === 0) return [];
      // A scroll area cuts its content off, so the edges tell more than the middle.
      const isInView = [top + 2, bottom - 2].every((y) =>
        control.contains(document.elementFromPoint(left + width / 2, y)),
      );
      return isInView ? [] : [`out of view: ${control.ariaLabel ?? ""}`];
    });
  }, controls);
}

/** The tabs whose names end in an ellipsis. */
function cutTabs(page: Page): Promise<string[]> {
  return page
    .locator('[data-testid^="tab."] [dir="auto"]')
    .evaluateAll((names) =>
      names
        .filter(({ scrollWidth, clientWidth }) => scrollWidth > clientWidth)
        .map(({ textContent }) => `cut off: ${textContent}`),
    );
}

/** A browser has no text size of its own, so this draws every text as a phone with the largest text does. */
function enlargeText(page: Page): Promise<void> {
  changed.add(page);
  return page.evaluate((scale) => {
    const texts = [...document.querySelectorAll<HTMLElement>('[dir="auto"]')];
    const sizes = texts.map((text) => getComputedStyle(text));
    const enlarged = sizes.map(({ fontSize, lineHeight }) =>
      [fontSize, lineHeight].map((size) => `${Number.parseFloat(size) * scale}px`),
    );
    for (const [index, text] of texts.entries()) {
      const [fontSize = "", lineHeight = ""] = enlarged[index] ?? [];
      // The tabs' names never grow.
      if (!text.closest('[data-testid^="tab."]'))
        Object.assign(text.style, { fontSize, lineHeight });
    }
  }, LARGEST_TEXT);
}

/** The stop that is open, once more on a small phone. What it says and its colours have been checked already. */
async function inspectSmall(
  page: Page,
  { name, endsWithButton }: Pick<Stop, "name" | "endsWithButton">,
): Promise<string[]> {
  await page.setViewportSize(SMALL_PHONE);
  await page.evaluate(
    () =>
      new Promise((resolve) => void requestAnimationFrame(() => requestAnimationFrame(resolve))),
  );
  await screenshot(page, "phone", `${name}.small`);
  const problems = [
    ...(await layoutProblems(page)),
    ...(await cutTabs(page)),
    ...(endsWithButton ? [] : await hiddenControls(page, MAIN_CONTROLS)),
  ];
  if ((await page.locator(KEYPAD).count()) === 0) return problems;
  await enlargeText(page);
  await screenshot(page, "phone", `${name}.small.large-text`);
  return [...problems, ...(await hiddenControls(page, KEYPAD))];
}

const isEmployees = ({ as }: Stop): boolean => as === "employee" || as === "leaver";

/** Stops that share a page follow each other. */
const groupOf = ({ as, isLocked, today }: Stop): string => JSON.stringify([as, isLocked, today]);

/**
 * Declares the tests of one share of the stops. Each share has a test file of its own, so that they run side by side.
 * A stop goes on in the page of the stop before, as signing in and unlocking take longer than all the rest.
 */
export function testTourOf(share: "employees" | "others"): void {
  const stops = STOPS.filter((stop) => isEmployees(stop) === (share === "employees")).toSorted(
    (a, b) => groupOf(a).localeCompare(groupOf(b)),
  );
  const visits = [false, true].flatMap((isEnd) =>
    LOOKS.flatMap((look) =>
      stops
        .filter(({ comesLast = false }) => comesLast === isEnd)
        .map((stop) => [stop.name, look.language, stop, look] as const),
    ),
  );

  let app: PhoneApp;
  const paths = new Map<Stop, string>();
  // A person has one device, so each sign-in ends the session of the page before.
  const pages = new TestPages<WatchedPage>("phone", { mostKept: 1 });

  beforeAll(async () => {
    const settings = { TRANSFER_DIRECTOR_APPROVAL: "on" };
    app = await startPhoneApp({ start: () => startSystem({ settings }) });
    await addDemoConversations(app);
    // Before the first page is open, because some of them sign in as its person.
    for (const stop of stops) {
      const { path = `/${stop.route.replace(/^\(\w+\)\//u, "")}` } = stop;
      paths.set(stop, typeof path === "string" ? path : await path(app));
    }
  });
  afterEach(async ({ task }) => expect(await pages.endTest(task)).toEqual([]));
  afterAll(() => app.stop());

  async function goOn(watched: WatchedPage, { as }: Stop, path: string): Promise<void> {
    const { page } = watched;
    await page.setViewportSize(PHONE_SIZE);
    const mustReload = changed.delete(page) || !as;
    await (mustReload ? page.goto(app.url + path) : follow(page, path));
    await (mustReload && as ? unlock(watched) : settle(watched));
  }

  async function visit(stop: Stop, look: Look): Promise<WatchedPage> {
    const { as, isLocked, today } = stop;
    const path = paths.get(stop) ?? "";
    async function open(): Promise<WatchedPage> {
      const watched = await (as
        ? app[isLocked ? "openLocked" : "openAs"](as, { path, look, today })
        : app.open(path, { look }));
      pages.add(watched);
      return watched;
    }
    if (isLocked) return open();
    const key = JSON.stringify([as, look, today]);
    return pages.visit(key, { open, goOn: (watched) => goOn(watched, stop, path) });
  }

  test.each(visits)("%s (%s)", async (name, language, stop, look) => {
    const watched = await visit(stop, look);
    await watched.page.getByRole("heading").first().waitFor();
    if (stop.act) changed.add(watched.page);
    function allowProblem(pattern: RegExp): void {
      watched.allowProblem(pattern);
      pages.forget(watched);
    }
    await stop.act?.({ ...watched, allowProblem, t: TRANSLATORS[language], app });
    const problems = await inspectStop(watched, { app: "phone", name, look });
    const untranslated = (await watched.page.locator("body").innerText()).match(TEXT_KEY) ?? [];
    const small = await inspectSmall(watched.page, { ...stop, name: `${name}.${look.theme}` });
    expect([...problems, ...untranslated, ...small]).toEqual([]);
  });
}

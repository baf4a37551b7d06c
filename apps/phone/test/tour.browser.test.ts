import { readdirSync } from "node:fs";
import { join } from "node:path";
import { startSystem } from "@quorvex/server/test/wholeSystem/system";
import { inspectStop, layoutProblems, LOOKS, screenshot } from "@quorvex/test-kit/tour";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { resources, TRANSLATORS } from "../src/i18n/translate.ts";
import { type PhoneApp, startPhoneApp } from "./app.ts";
import { addDemoConversations } from "./conversations.ts";
import type { Stop } from "./stop.ts";

const STOPS_FOLDER = join(import.meta.dirname, "stops");
const modules = await Promise.all(
  readdirSync(STOPS_FOLDER).map(
    (file) => import(join(STOPS_FOLDER, file)) as Promise<{ stops: Stop[] }>,
  ),
);
const STOPS = modules.flatMap(({ stops }) => stops);
const TEXT_KEY = new RegExp(
  `(?<![\\w@.])(?:${Object.keys(resources.en).join("|")})\\.[a-z]\\w+|\\{\\w+\\}`,
  "gu",
);

/** The smallest phone that the screens are made for. */
const SMALL_PHONE = { width: 360, height: 640 };
/** Larger text isn't followed. */
const LARGEST_TEXT = 1.4;
const KEYPAD = ':is(button, [role="button"]):is([aria-label="0"], [aria-label="Delete"])';
/** Only a main button is filled with the brand's gradient. */
const MAIN_CONTROLS = `${KEYPAD}, :is(button, [role="button"]):has(linearGradient)`;

/** The keypads and main buttons that are cut off or covered. */
function hiddenControls(page: Page, controls: string): Promise<string[]> {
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

/** Layouts, the fallback, and the gallery, which has its own tests. */
const NO_SCREEN = /_layout$|^\+|^gallery$/u;

test("every route has a stop", () => {
  const routes = readdirSync(join(import.meta.dirname, "../src/app"), {
    recursive: true,
    encoding: "utf8",
  })
    .filter((file) => file.endsWith(".tsx"))
    .map((file) => file.replace(/(?:\/index)?\.tsx$/u, ""));
  expect(
    routes.filter((route) => !NO_SCREEN.test(route) && !STOPS.some((stop) => stop.route === route)),
  ).toEqual([]);
});

describe("the tour", () => {
  let app: PhoneApp;
  beforeAll(async () => {
    const settings = { TRANSFER_DIRECTOR_APPROVAL: "on" };
    app = await startPhoneApp({ start: () => startSystem({ settings }) });
    await addDemoConversations(app);
  });
  afterEach(() => app.closePages());
  afterAll(() => app.stop());

  const visits = STOPS.flatMap((stop) =>
    LOOKS.map((look) => [stop.name, look.language, stop, look] as const),
  );

  test.each(visits)("%s (%s)", async (name, language, stop, look) => {
    const { as, isLocked, today, path: given = `/${stop.route.replace(/^\(\w+\)\//u, "")}` } = stop;
    const path = typeof given === "string" ? given : await given(app);
    const watched = await (as
      ? app[isLocked ? "openLocked" : "openAs"](as, { path, look, today })
      : app.open(path, { look }));
    await watched.page.getByRole("heading").first().waitFor();
    await stop.act?.({ ...watched, t: TRANSLATORS[language], app });
    const problems = await inspectStop(watched, { app: "phone", name, look });
    const untranslated = (await watched.page.locator("body").innerText()).match(TEXT_KEY) ?? [];
    const small = await inspectSmall(watched.page, { ...stop, name: `${name}.${look.theme}` });
    expect([...problems, ...untranslated, ...small]).toEqual([]);
  });
});

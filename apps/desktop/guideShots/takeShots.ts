/** Takes the guide's screenshots from the demonstration data. Run it with `./dev guide [PATTERN]`. */
import { writeFile } from "node:fs/promises";
import { join } from "node:path";
import { withBlur } from "@quorvex/test-kit/browser";
import { screenshot } from "@quorvex/test-kit/tour";
import type { Locator, Page } from "playwright-core";
import { expect, test } from "vitest";
import { setUpDesktop } from "../test/desktop.ts";
import { openStop } from "../test/openStop.ts";
import type { Stop } from "../test/stop.ts";
import type { ClientWindow } from "../test/window.ts";

const FOLDER = join(import.meta.dirname, "../src/features/guide/screenshots");
const WINDOW = { width: 1180, height: 740 };
const WEBP_QUALITY = 72;
const CROP_MARGIN_PX = 16;

/** A stop of a tour whose `name` is the `image` of a step. */
export interface GuideShot extends Stop {
  /** The controls that the step's text calls (1), (2) and so on. */
  marks?: (app: ClientWindow) => Locator[];
  /** What to show. By default the topmost dialog, or else the whole window. */
  crop?: (app: ClientWindow) => Locator;
  /** A taller window, for a long dialog. */
  height?: number;
}

type Box = { x: number; y: number; width: number; height: number };

/** Runs in the page. */
function drawMarks(boxes: Box[]): void {
  const colour = "#e8590c";
  for (const [index, { x, y, width, height }] of boxes.entries()) {
    const [frame, number] = [document.createElement("div"), document.createElement("div")];
    frame.style.cssText = `position: fixed; z-index: 2147483647; left: ${x - 4}px; top: ${y - 4}px;
      width: ${width + 8}px; height: ${height + 8}px; border: 2px solid ${colour}; border-radius: 9px`;
    number.style.cssText = `position: absolute; right: -11px; top: -12px; width: 22px; border-radius: 11px;
      background: ${colour}; color: white; font-size: 13px; font-weight: 700; line-height: 22px; text-align: center`;
    number.textContent = String(index + 1);
    frame.append(number);
    document.body.append(frame);
  }
}

async function boxOf(locator: Locator): Promise<Box> {
  const box = await locator.boundingBox();
  if (!box) throw new Error(`${String(locator)} isn't visible`);
  return box;
}

async function clipOf(app: ClientWindow, shot: GuideShot, window: Box): Promise<Box> {
  const shown = shot.crop?.(app) ?? app.page.locator("[role=dialog]:visible").last();
  if (!shot.crop && (await shown.count()) === 0) return window;
  const box = await boxOf(shown);
  const [x, y] = [Math.max(0, box.x - CROP_MARGIN_PX), Math.max(0, box.y - CROP_MARGIN_PX)];
  const right = Math.min(window.width, box.x + box.width + CROP_MARGIN_PX);
  const bottom = Math.min(window.height, box.y + box.height + CROP_MARGIN_PX);
  return { x, y, width: right - x, height: bottom - y };
}

/** Playwright writes only PNG and JPEG, so this asks Chromium directly. */
async function saveWebp(page: Page, name: string, clip: Box): Promise<void> {
  const devTools = await page.context().newCDPSession(page);
  const { data } = await withBlur(page, () =>
    devTools.send("Page.captureScreenshot", {
      format: "webp",
      quality: WEBP_QUALITY,
      clip: { ...clip, scale: 1 },
    }),
  );
  await writeFile(join(FOLDER, `${name}.webp`), Buffer.from(data, "base64"));
}

const isInside = (box: Box, clip: Box): boolean =>
  box.x >= clip.x && box.y >= clip.y && box.x < clip.x + clip.width && box.y < clip.y + clip.height;

/** All shots of a file share one system, and run in their order. */
export function takeShots(shots: GuideShot[], options?: Parameters<typeof setUpDesktop>[0]): void {
  const desktop = setUpDesktop(options);

  test.for(shots.map((shot) => [shot.name, shot] as const))("%s", async ([, shot]) => {
    const { marks, crop: _crop, height = WINDOW.height, ...stop } = shot;
    const { app } = await openStop(desktop, stop, { language: "en", theme: "light" });
    const { page } = app;
    await page.setViewportSize({ ...WINDOW, height });
    await stop.act?.(app, "en", desktop);
    await page.mouse.move(0, 0);
    const marked = marks?.(app) ?? [];
    await marked.at(-1)?.scrollIntoViewIfNeeded();
    await marked[0]?.scrollIntoViewIfNeeded();
    await app.settle();

    const clip = await clipOf(app, shot, { x: 0, y: 0, ...WINDOW, height });
    const boxes = await Promise.all(marked.map(boxOf));
    expect(
      boxes.findIndex((box) => !isInside(box, clip)),
      "a mark outside the picture",
    ).toBe(-1);
    await page.evaluate(drawMarks, boxes);
    await saveWebp(page, `${shot.name}-light`, clip);
    await screenshot(page, "guide", shot.name);
    await page.evaluate(() => document.documentElement.classList.add("dark"));
    await app.settle();
    await saveWebp(page, `${shot.name}-dark`, clip);
  });
}

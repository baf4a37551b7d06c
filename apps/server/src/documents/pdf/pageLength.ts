/** A very long page keeps a printer busy for a minute, so its length is measured before it is printed. */
import type { Page } from "playwright-core";

const MAX_SHEETS = 1_000;
/** A4 in CSS pixels. */
const SHEET = { short: 794, long: 1_123 };

/** Runs in the page. A forced break starts a new sheet, however short the text before it is. */
const MEASURE = `(() => {
  const forced = new Set(["page", "left", "right", "recto", "verso", "always"]);
  let breaks = 0;
  for (const element of document.body.querySelectorAll("*")) {
    const { breakBefore, breakAfter } = getComputedStyle(element);
    breaks += forced.has(breakBefore) + forced.has(breakAfter);
  }
  return { breaks, height: document.documentElement.scrollHeight };
})()`;

interface Margin {
  top: string;
  right: string;
  bottom: string;
  left: string;
}

/** Lays the page out as on paper. The margins are in pixels. */
export async function isTooLong(
  page: Page,
  { margin, landscape = false }: { margin: Margin; landscape: boolean | undefined },
): Promise<boolean> {
  const px = (length: string) => Number.parseFloat(length) || 0;
  const [paperWidth, paperHeight] = landscape
    ? [SHEET.long, SHEET.short]
    : [SHEET.short, SHEET.long];
  const width = Math.round(paperWidth - px(margin.left) - px(margin.right));
  const height = Math.round(paperHeight - px(margin.top) - px(margin.bottom));
  await page.emulateMedia({ media: "print" });
  await page.setViewportSize({ width, height });
  const measured = await page.evaluate<{ breaks: number; height: number }>(MEASURE);
  return measured.breaks + measured.height / height > MAX_SHEETS;
}

/** The first draw of a long list, and a change of look with it on screen, in the web build. */
import { compared, inMs, type Report } from "@quorvex/server/bench/report";
import type { Page } from "playwright-core";
import { type OfflinePhone, startOfflinePhone } from "../test/look.ts";

const REPEATS = 5;

/** The milliseconds from a click until the frame after it has been painted. */
function timeClick(page: Page, label: string): Promise<number> {
  return page.getByRole("button", { name: label }).evaluate(async (button: HTMLElement) => {
    const startedAt = performance.now();
    button.click();
    await new Promise((resolve) => {
      requestAnimationFrame(() => setTimeout(resolve));
    });
    return performance.now() - startedAt;
  });
}

async function measure(
  phone: OfflinePhone,
  rows: number,
): Promise<{ drawMs: number; lookMs: number }> {
  const fastest = { drawMs: Infinity, lookMs: Infinity };
  for (let repeat = 0; repeat < REPEATS; repeat += 1) {
    const { page } = await phone.open(`/gallery?page=list&rows=${rows}`);
    fastest.drawMs = Math.min(fastest.drawMs, await timeClick(page, "Fill the list"));
    await page.getByText("Employee 12", { exact: true }).waitFor();
    fastest.lookMs = Math.min(fastest.lookMs, await timeClick(page, "Switch the look"));
    await page.close();
  }
  return fastest;
}

export default async function phoneList(report: Report) {
  const phone = await startOfflinePhone();
  const [short, long] = [await measure(phone, 50), await measure(phone, 500)];
  await phone.stop();
  report("first draw of a list of 50 rows, and of 500", ...compared(short.drawMs, long.drawMs, 2));
  report("change of look with 500 rows on screen", inMs(long.lookMs));
}

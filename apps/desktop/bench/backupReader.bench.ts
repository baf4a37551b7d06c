/** Reading a backup must take linear time: 20 MB at most 12 times as long as 2 MB. */
import { launchBrowser } from "@quorvex/test-kit/browser";
import { compared, type Report } from "@quorvex/server/bench/report";
import type { Browser } from "playwright-core";
import { backupOf, EPS, FPS, loadReader, type ReaderWindow } from "../test/backups/backups.ts";

/**
 * Both shapes of one byte make a file that is a single unbroken run, 0x61 being "a" and 0x37 being
 * "7".
 */
const RUNS = 3;
const SHAPES = {
  "typical backup": [...backupOf(FPS, EPS, Buffer.alloc(4000))],
  "one run of letters": [0x61],
  "one run of digits": [0x37],
};

/** The fastest of a few runs, in a fresh page: other work on the machine only ever adds time. */
async function fastestMs(browser: Browser, unit: number[], megabytes: number): Promise<number> {
  const page = await browser.newPage();
  await loadReader(page);
  const input = { unit, size: megabytes * 1_000_000, runs: RUNS };
  // This function runs in the page, where the variables of this module don't exist, so what it
  // needs comes in through `input`.
  const times = await page.evaluate(async ({ unit: repeated, size, runs }) => {
    const { pbuProcessor } = (window as unknown as ReaderWindow).reader;
    // The unit repeats until the file is full: with a unit of 3 bytes, byte 7 is the unit's byte
    // 1.
    const bytes = new Uint8Array(size).map((_, at) => repeated[at % repeated.length] ?? 0);
    const file = new File([bytes], "backup.pbu");
    const measured = [];
    for (let run = 0; run < runs; run++) {
      const start = performance.now();
      const results = [await pbuProcessor.analyzeFile(file), await pbuProcessor.processFile(file)];
      // A refused file has to stop the bench, or a quick refusal would pass for a quick read.
      for (const result of results) if (!result.success) throw new Error(result.error);
      measured.push(performance.now() - start);
    }
    return measured;
  }, input);
  await page.close();
  return Math.min(...times);
}

export default async function bench(report: Report) {
  const browser = await launchBrowser();
  try {
    for (const [shape, unit] of Object.entries(SHAPES)) {
      const small = await fastestMs(browser, unit, 2);
      const large = await fastestMs(browser, unit, 20);
      // Ten times the bytes should take about ten times as long, so a limit of 12 leaves a fifth
      // for noise, while quadratic work would come near 100.
      report(`${shape}: 2 MB, and 20 MB`, ...compared(small, large, 12));
    }
  } finally {
    await browser.close();
  }
}

/** How long the largest hours file takes, and how long it makes other requests wait. */
import { setTimeout as delay } from "node:timers/promises";
import { prepareLargeImport } from "../test/largeHoursFile.ts";
import { inMs, type Report } from "./report.ts";
import { elapsedMs, withApiProcess } from "./timing.ts";

export default function benchHoursImport(report: Report): Promise<void> {
  return withApiProcess(async (api) => {
    const importFile = await prepareLargeImport(api.url);
    const probe = () => elapsedMs(() => api.call("GET", "/tax-config"));
    await probe();

    const state = { isImporting: true };
    const importing = elapsedMs(importFile).finally(() => {
      state.isImporting = false;
    });
    const waits: number[] = [];
    while (state.isImporting) {
      waits.push(await probe());
      await delay(10);
    }
    report("150,000 rows, uploaded and mapped", inMs(await importing));
    // The database runs in this process, so its work counts too: the figure is an upper bound.
    report(`the slowest of ${waits.length} other requests meanwhile`, inMs(Math.max(...waits)));
  });
}

/** One print, twenty at once, and what a burst of prints costs in memory and in other requests' time. */
import { readdirSync, readFileSync } from "node:fs";
import { setTimeout as sleep } from "node:timers/promises";
import type { ApiProcess } from "../test/apiProcess.ts";
import { signedIn } from "../test/people.ts";
import { compared, inMs, median, type Report } from "./report.ts";
import { elapsedMs, withApiProcess } from "./timing.ts";

const AT_ONCE = 20;
const SAMPLE_EVERY_MS = 200;
const ROW =
  '<tr class="border-b"><td class="p-2">Şükrü Işık</td><td class="p-2">£1,234.56</td></tr>';
const HTML = `<h1 class="text-2xl font-bold">Pay run</h1><table class="w-full">${ROW.repeat(60)}</table>`;

/** Linux only. Proportional set size, so pages that Chromium's processes share count once. */
function memoryKbOfTree(pid: string): number {
  try {
    const own = /^Pss:\s*(\d+)/mu.exec(readFileSync(`/proc/${pid}/smaps_rollup`, "utf8"))?.[1];
    return readdirSync(`/proc/${pid}/task`)
      .flatMap((task) => readFileSync(`/proc/${pid}/task/${task}/children`, "utf8").split(" "))
      .filter(Boolean)
      .reduce((sum, child) => sum + memoryKbOfTree(child), Number(own ?? 0));
  } catch {
    // The process has ended since it was listed.
    return 0;
  }
}

async function measure({ call, pid }: ApiProcess, report: Report): Promise<void> {
  const { token } = await signedIn("agent");
  async function timed(method: string, path: string, body?: object): Promise<number> {
    return elapsedMs(async () => {
      const { status } = await call(method, path, { token, body });
      if (status !== 200) throw new Error(`${path} answered ${status}`);
    });
  }
  const print = () => timed("POST", "/pdfdownload", { html: HTML });
  report("the first print, which starts the browser", inMs(await print()));
  const oneMs = await print();

  const otherMs: number[] = [];
  let peakKb = 0;
  const burst = elapsedMs(() => Promise.all(Array.from({ length: AT_ONCE }, print)));
  async function sampleDuringBurst(): Promise<number> {
    otherMs.push(await timed("GET", "/files/storage-stats"));
    peakKb = Math.max(peakKb, memoryKbOfTree(String(pid)));
    return (await Promise.race([burst, sleep(SAMPLE_EVERY_MS)])) ?? sampleDuringBurst();
  }
  const burstMs = await sampleDuringBurst();
  report(`one print, and ${AT_ONCE} at once`, ...compared(oneMs, burstMs, AT_ONCE));
  report("peak memory of the API with its browser", `${Math.round(peakKb / 1024)} MB`);
  report(
    "another request meanwhile: median, slowest",
    `${inMs(median(otherMs))}, ${inMs(Math.max(...otherMs))}`,
  );
}

export default function benchPrinting(report: Report): Promise<void> {
  return withApiProcess((api) => measure(api, report));
}

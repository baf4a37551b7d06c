/** The period backfill as a real process: its time should grow linearly, and its memory hardly at all. */
import { readFileSync } from "node:fs";
import { start } from "@quorvex/docdb";
import { openScriptDatabase } from "../test/scripts.ts";
import { atMost, compared, type Report } from "./report.ts";

/**
 * Runs the backfill script against 5,000 and then 50,000 small payrolls, and reports how its time
 * and peak memory change. Each call of measure starts a server of its own, so neither run meets
 * the other's rows. With ten times the rows, linear growth gives about ten times the time, while
 * memory that doesn't depend on the rows gives a ratio near 1.
 */
async function measure(size: number): Promise<{ ms: number; peakMb: number }> {
  const server = await start();
  const scripts = await openScriptDatabase(`${server.uri}quorvex`);
  const payment = { paymentDate: "2026-06-28", payFreq: "M1" };
  await scripts.db
    .collection("payrolls")
    .insertMany(Array.from({ length: size }, () => ({ payment })));
  let peakMb = 0;
  const startedAt = performance.now();
  const { exitCode, stderr } = await scripts.run("backfill-payroll-period --apply", {
    nth: size,
    beforeWrite({ pid }) {
      // The kernel keeps this figure only while the process lives, so it's read inside the hook.
      // VmHWM is the peak resident memory so far: 153,600 kB gives 150 MB.
      const status = readFileSync(`/proc/${pid}/status`, "utf8");
      peakMb = Number(/^VmHWM:\s*(\d+) kB$/mu.exec(status)?.[1]) / 1024;
    },
  });
  const ms = performance.now() - startedAt;
  await scripts.close();
  await server.close();
  // Checked after both are closed, so a failed script leaves no server running.
  if (exitCode !== 0) throw new Error(stderr);
  return { ms, peakMb };
}

export default async function backfill(report: Report) {
  const small = await measure(5_000);
  const large = await measure(50_000);
  const memoryRatio = large.peakMb / small.peakMb;
  report("period backfill of 5,000 payrolls, and of 50,000", ...compared(small.ms, large.ms, 12));
  report(
    "its peak memory",
    `${small.peakMb.toFixed(0)} MB, ${large.peakMb.toFixed(0)} MB: ${memoryRatio.toFixed(2)} times`,
    atMost(memoryRatio, 2),
  );
}

/** The period backfill as a real process: its time should grow linearly, and its memory hardly at all. */
import { readFileSync } from "node:fs";
import { start } from "@quorvex/docdb";
import { openScriptDatabase } from "../test/scripts.ts";

async function measure(size: number): Promise<{ seconds: number; peakMb: number }> {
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
      const status = readFileSync(`/proc/${pid}/status`, "utf8");
      peakMb = Number(/^VmHWM:\s*(\d+) kB$/mu.exec(status)?.[1]) / 1024;
    },
  });
  const seconds = (performance.now() - startedAt) / 1000;
  await scripts.close();
  await server.close();
  if (exitCode !== 0) throw new Error(stderr);
  return { seconds, peakMb };
}

export default async function backfill(report: (what: string, figure: string) => void) {
  const small = await measure(5_000);
  const large = await measure(50_000);
  const figures = ({ seconds, peakMb }: typeof small) =>
    `${seconds.toFixed(1)} s, ${peakMb.toFixed(0)} MB`;
  report("period backfill of 5,000 payrolls", figures(small));
  report("period backfill of 50,000 payrolls", figures(large));
  const ratios = `${(large.seconds / small.seconds).toFixed(1)} and ${(large.peakMb / small.peakMb).toFixed(1)}`;
  report("ratios of time and memory (at most 12 and 2)", ratios);
}

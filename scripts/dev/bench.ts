/** `./dev bench`: the figures that we watch. */
import { benchPayments } from "@quorvex/rules/bench";
import { benchPayRuns } from "../../apps/server/src/payRuns/bench.ts";

export async function runBenchmarks(): Promise<void> {
  benchPayments(console.log);
  await benchPayRuns(console.log);
}

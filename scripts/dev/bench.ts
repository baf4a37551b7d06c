/** `./dev bench`: the figures that we watch. */
import { benchPayments } from "@quorvex/rules/bench";
import { benchPayRuns } from "@quorvex/server/payRuns/bench";
import { benchAnswers } from "@quorvex/server/processes/bench";

export async function runBenchmarks(): Promise<void> {
  benchPayments(console.log);
  await benchPayRuns(console.log);
  await benchAnswers(console.log);
}

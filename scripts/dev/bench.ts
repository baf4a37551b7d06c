/** `./dev bench`: the figures that we watch. */
import { benchPayments } from "@quorvex/rules/bench";

export async function runBenchmarks(): Promise<void> {
  benchPayments(console.log);
}

import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { sumPounds } from "@quorvex/rules/money/pounds";

export type SummedFigure = "gross" | "cost" | "hmrc";

/** A payment that was rejected and made again by another run counts once. */
export function sumOfRuns(
  runs: readonly Pick<PayRunTotals, SummedFigure | "replaced">[],
  figure: SummedFigure,
): number {
  return sumPounds(runs.flatMap((run) => [run[figure], -(run.replaced?.[figure] ?? 0)]));
}

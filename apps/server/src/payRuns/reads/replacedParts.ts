/*
 * Works out how much of each rejected run has been paid again by other runs, with the amounts
 * summed in pounds. The rejected runs are looked up together, and the returned function then only
 * reads the result by the run's key, so a caller can use it on each row of a list.
 */
import type { ReplacedPart } from "@quorvex/contracts/payRunViews";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { runOverview } from "@quorvex/rules/pay/runOverview";
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { rejectedPayments } from "../../workforce/payrollHistory/replacedPayrolls.ts";

type Run = Pick<PayrollBatch, "batchId" | "submissionStatus">;

/** Looks up what other runs have paid again of each rejected run, so that no total counts it twice. */
export async function replacedParts(
  companyId: AnyId,
  runs: readonly Run[],
): Promise<(run: Run) => { replaced?: ReplacedPart }> {
  const keys = runs.flatMap(({ batchId, submissionStatus }) =>
    submissionStatus === "rejected" ? batchId : [],
  );
  // Without a rejected run there is nothing to look up, and the returned function gives an empty
  // object, which adds no key when spread into a row.
  const payments =
    keys.length > 0 ? await rejectedPayments(companyId, { batchId: { $in: keys } }) : [];
  const replaced = groupBy(
    payments.filter(({ isReplaced }) => isReplaced),
    ({ batch }) => batch.batchId,
  );
  return ({ batchId }) => {
    const payrolls = replaced.get(batchId)?.map(({ payroll }) => payroll);
    if (!payrolls) return {};
    return {
      replaced: {
        count: payrolls.length,
        gross: sumPounds(payrolls.map(({ grossSalary }) => grossSalary)),
        cost: sumPounds(payrolls.map(({ totalEmployerCost }) => totalEmployerCost)),
        hmrc: runOverview(payrolls).hmrc,
      },
    };
  };
}

import { type ReactNode, useMemo } from "react";
import { ReviewKpis } from "./ReviewKpis.tsx";
import type { ReviewRun } from "./reviewRun.ts";
import { ReviewSubmission } from "./ReviewSubmission.tsx";
import { ReviewTable, type RowExtras } from "./ReviewTable.tsx";
import { runTotals } from "../run/runTotals.ts";

interface Props extends RowExtras {
  run: ReviewRun;
  /** Shown between the submission panel and the table. */
  children?: ReactNode;
}

/** Key figures, submission details and the payments of a run. */
export function RunReview({ run, children, ...rowExtras }: Props) {
  const totals = useMemo(
    () => runTotals(run.payrollDetails.map(({ summary }) => summary)),
    [run.payrollDetails],
  );
  return (
    <div className="@container flex flex-col gap-4">
      <ReviewKpis run={run} totals={totals} />
      <ReviewSubmission run={run} />
      {children}
      <ReviewTable rows={run.payrollDetails} totals={totals} {...rowExtras} />
    </div>
  );
}

import type { Facts, RowChange, RunRow } from "../payment/runRow.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import type { WorkedRow } from "../payment/workRow.ts";

/** What each section of a row's panel is given. */
export interface SectionProps {
  run: PayrollRun;
  worked: WorkedRow;
  row: RunRow;
  facts: Facts;
  change: (change: RowChange) => void;
}

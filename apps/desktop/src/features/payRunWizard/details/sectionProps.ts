import type { Facts, RowChange, RunRow } from "../run/runRow.ts";
import type { PayrollRun } from "../run/usePayrollRun.ts";
import type { WorkedRow } from "../run/workRow.ts";

/** What each section of a row's panel is given. */
export interface SectionProps {
  run: PayrollRun;
  worked: WorkedRow;
  row: RunRow;
  facts: Facts;
  change: (change: RowChange) => void;
}

import type { PayrollRun } from "../run/usePayrollRun.ts";

/** What each step of the wizard is given. */
export interface StepProps {
  run: PayrollRun;
  variant: "page" | "modal";
}

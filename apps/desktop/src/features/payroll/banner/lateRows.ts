import type { Json } from "@quorvex/contracts/api/route";
import type { RunPayroll } from "@quorvex/contracts/payRunViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import { employeeNames } from "../records/payrollRecords.ts";

export interface LateRow {
  /** The payroll's id. */
  id: string;
  name: string;
  paymentDate: string;
  lateReason: string;
}

/** The run's payrolls whose payday has passed: HMRC asks why each is reported late. */
export function lateRowsOf(payrolls: readonly Json<RunPayroll>[]): LateRow[] {
  const today = ukToday();
  const late = payrolls.filter(({ payment }) => isLateReported(payment.paymentDate, today));
  const names = employeeNames(late.map(({ employee }) => employee));
  return late.map(({ _id, payment: { paymentDate, lateReason = "" } }, index) => ({
    id: idText(_id),
    name: names[index] ?? "",
    paymentDate,
    lateReason,
  }));
}

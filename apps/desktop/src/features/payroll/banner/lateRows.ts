import type { Json } from "@quorvex/contracts/api/route";
import type { RunPayroll } from "@quorvex/contracts/payRunViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import { fullName } from "../../../shared/formats/names.ts";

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
  return payrolls
    .filter(({ payment }) => isLateReported(payment.paymentDate, today))
    .map(({ _id, employee, payment: { paymentDate, lateReason = "" } }) => ({
      id: idText(_id),
      name: fullName(employee),
      paymentDate,
      lateReason,
    }));
}

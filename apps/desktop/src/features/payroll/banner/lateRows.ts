import { ukToday } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isLateReported } from "@quorvex/rules/rti/lateReason";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { fullName } from "../../../shared/formats/names.ts";

export interface LateRow {
  /** The payroll's id. */
  id: string;
  name: string;
  paymentDate: string;
  lateReason: string;
}

/** The run's payrolls whose payday has passed: HMRC asks why each is reported late. */
export async function lateRowsOfBatch(companyId: string, batchId: string): Promise<LateRow[]> {
  const { data } = await payrollAPI.getBatchDetail(companyId, batchId);
  const today = ukToday();
  return data.payrolls
    .filter(({ payment }) => isLateReported(payment.paymentDate, today))
    .map(({ _id, employee, payment: { paymentDate, lateReason = "" } }) => ({
      id: idText(_id),
      name: fullName(employee),
      paymentDate,
      lateReason,
    }));
}

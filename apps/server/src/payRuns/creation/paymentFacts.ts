/** Writes down what only the moment of its creation tells of a payment: what it pays again, and for which days its hours are. */
import type { PaymentFacts } from "@quorvex/contracts/payroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import { clock } from "../../platform/clock.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { paidHoursOf } from "../../workforce/payrollHistory/paidHours.ts";
import { rejectedOfSameDays } from "../../workforce/payrollHistory/replacedPayrolls.ts";
import { discardedPayrolls } from "../again/keptRuns.ts";
import type { NewPayroll } from "./newPayrolls.ts";
import type { PayRunRequest } from "./payRunRequest.ts";

/** Changes the payrolls, which aren't stored yet. `entries` are in the same order. */
export async function addPaymentFacts(
  company: AnyId,
  payrolls: readonly NewPayroll[],
  { payDay, madeAgainFrom, entries }: PayRunRequest,
): Promise<void> {
  const employeeIds = entries.map(({ employeeId }) => employeeId);
  const run = { payDate: payDay, employeeIds, ...(madeAgainFrom && { madeAgainFrom }) };
  const [discarded, rejected] = await Promise.all([
    discardedPayrolls(company, run),
    rejectedOfSameDays(company, payrolls),
  ]);
  for (const [index, payroll] of payrolls.entries()) {
    const { employee, payment } = payroll;
    const { replaces = [], netBefore } = discarded.get(idText(employee)) ?? {};
    const ids = [...replaces, ...(rejected[index] ?? [])];
    payment.replaces = [...new Map(ids.map((id) => [idText(id), id])).values()];
    if (netBefore !== undefined)
      Object.assign(payment, { netBefore, madeAgainOn: clock.today() } satisfies PaymentFacts);
    const { paidHours, advice, timesheetImportId: importId } = entries[index] ?? {};
    if (payment.hourLines && isRecordId(importId)) payment.timesheetImportId = idText(importId);
    // Of an older desktop's payments, imported hours tell their days, and `advice` what else was settled.
    const known = paidHours ?? (payment.hourLines && advice ? paidHoursOf(payroll) : undefined);
    if (known) payment.paidHours = [...known];
  }
}

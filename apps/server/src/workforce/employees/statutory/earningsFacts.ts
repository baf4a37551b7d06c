/** Loads the current data from which average weekly earnings are calculated. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type PaymentInHistory, paymentHistory } from "@quorvex/rules/statutory/paymentHistory";
import { ratesFromConfigs } from "@quorvex/rules/statutory/statutoryRates";
import { byEmployee, findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { getRecentPayrolls } from "../../payrollHistory/recentPayrolls.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";

const HISTORY_SELECT = [
  "grossSalary",
  "salary",
  "workingHours",
  "NIlettersAndValues.grossEarningsForNICsInPd",
  "payment.inPeriod",
  "payment.supplementary",
  "payment.periodsCovered",
  "payment.leaverOnly",
  "payment.ytdCorrection",
].join(" ");

/** All that the employees were ever paid here, by employee id. */
export async function paymentHistories(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
): Promise<Map<string, PaymentInHistory[]>> {
  const pairs = await findPayrollsWithBatch({ companyId, employeeIds, select: HISTORY_SELECT });
  const payrolls = byEmployee(
    pairs.map(({ payroll }) => payroll),
    ({ employee }) => employee,
  );
  return new Map([...payrolls].map(([id, own]) => [id, paymentHistory(own)]));
}

export interface EarningsFacts {
  payments: readonly PaymentInHistory[];
  recentPayrolls: readonly RecentPayroll[];
  rates: StatutoryRates;
  today: Day;
  now: Date;
}

export async function earningsFactsOf({
  _id,
  companyId,
}: Pick<EmployeeRecord, "_id" | "companyId">): Promise<EarningsFacts> {
  const company = idText(companyId);
  const [histories, recent] = await Promise.all([
    paymentHistories(company, [_id]),
    getRecentPayrolls(company, [_id]),
  ]);
  return {
    payments: histories.get(String(_id)) ?? [],
    recentPayrolls: recent.get(String(_id)) ?? [],
    rates: ratesFromConfigs(currentRates()),
    today: clock.today(),
    now: new Date(),
  };
}

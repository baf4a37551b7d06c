/** Loads the current data from which average weekly earnings are calculated. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import type { Paydays } from "@quorvex/rules/calendar/payPeriodDue";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type PaymentInHistory, paymentHistory } from "@quorvex/rules/statutory/paymentHistory";
import { ratesFromConfigs } from "@quorvex/rules/statutory/statutoryRates";
import { Types } from "mongoose";
import { readPaydays } from "../../payrollHistory/paydays.ts";
import { byEmployee, findPayrollsWithBatch } from "../../payrollHistory/payrollOccupancy.ts";
import { getRecentPayrolls } from "../../payrollHistory/recentPayrolls.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { EmployeeRecord } from "../../../records/workforce/employees.ts";
import { currentRates } from "../../../core/taxYears/taxYearRates.ts";

/**
 * These fields are passed as the select list for the payrolls that go to paymentHistory. Here
 * workingHours also decides whether the company's paydays are read at all.
 */
const HISTORY_FIELDS = [
  "grossSalary",
  "salary",
  "workingHours",
  "NIlettersAndValues.grossEarningsForNICsInPd",
  "payment.inPeriod",
  "payment.supplementary",
  "payment.periodsCovered",
  "payment.coveredRange",
  "payment.leaverOnly",
  "payment.ytdCorrection",
] as const;

/** A leave can be entered after it has begun, and its earnings are those of months before. */
const MONTHS_OF_PAYDAYS = 18;

/** All that the employees were ever paid here, by employee id, and the paydays on which they had no work. */
export async function paymentHistories(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
): Promise<Map<string, PaymentInHistory[]>> {
  // One query covers all the employees asked for. Only the payroll of each pair is used here, and
  // its batch is ignored.
  const pairs = await findPayrollsWithBatch({ companyId, employeeIds, select: HISTORY_FIELDS });
  const payrolls = byEmployee(
    pairs.map(({ payroll }) => payroll),
    ({ employee }) => employee,
  );
  // One payroll with workingHours, whoever's it is, is enough to load the paydays for the whole
  // company. If there is none, the read is skipped and paymentHistory gets undefined for the
  // paydays.
  const isAnyHourly = pairs.some(({ payroll }) => payroll.workingHours !== undefined);
  const company = String(companyId);
  const paydays = isAnyHourly
    ? await readPaydays([new Types.ObjectId(company)], clock.today(), MONTHS_OF_PAYDAYS)
    : new Map<string, Paydays>();
  // An employee without payrolls may have no entry, so callers fall back to an empty list.
  return new Map([...payrolls].map(([id, own]) => [id, paymentHistory(own, paydays.get(company))]));
}

/**
 * The inputs that changeLeave spreads into applyStatutoryInput, all for a single employee.
 */
export interface EarningsFacts {
  payments: readonly PaymentInHistory[];
  recentPayrolls: readonly RecentPayroll[];
  rates: StatutoryRates;
  /**
   * This comes from the platform clock, while now is read straight from the system time.
   */
  today: Day;
  now: Date;
}

/**
 * Both reads run at once, and if either fails the whole call rejects, so a leave is never judged
 * on half of the facts.
 */
export async function earningsFactsOf({
  _id,
  companyId,
}: Pick<EmployeeRecord, "_id" | "companyId">): Promise<EarningsFacts> {
  const company = idText(companyId);
  const [histories, recent] = await Promise.all([
    paymentHistories(company, [_id]),
    getRecentPayrolls(company, [_id]),
  ]);
  // The maps are keyed by the id as text, hence String(_id). An employee never paid here gets
  // empty lists, not undefined.
  return {
    payments: histories.get(String(_id)) ?? [],
    recentPayrolls: recent.get(String(_id)) ?? [],
    rates: ratesFromConfigs(currentRates()),
    today: clock.today(),
    now: new Date(),
  };
}

/** Reads the pay that 52-week rates are worked on: once for a whole run, whatever its size. */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { RecordId } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { type PayHistory, payHistoryWindow } from "@quorvex/rules/holiday/payHistory";
import { idText } from "@quorvex/rules/rti/fieldText";
import { PERIOD_FIELDS } from "@quorvex/rules/statutory/leaveTypes";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import { groupBy } from "../platform/groupBy.ts";
import type { AnyId } from "../platform/recordId.ts";
import { HolidayHistories } from "../records/holidayHistories.ts";

const PAYROLL_FIELDS = [
  "salaryType",
  "workingHours",
  "hourlyPrice",
  "additions",
  "payment.periodsCovered",
  "payment.leaverOnly",
  "payment.ytdCorrection.reason",
  "payment.hourLines",
  "payment.hoursByDate",
  "payment.hoursByWeek",
  "payment.hoursPeriod",
  "payment.sickPay",
  "payment.holiday",
  ...PERIOD_FIELDS.map((field) => `payment.${field}`),
].join(" ");

/** What was paid in the two years before leave that begins on these days. */
export async function payHistoryOf(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  leaveStarts: readonly Day[],
): Promise<PayHistory> {
  const window = payHistoryWindow(leaveStarts);
  if (window === null || employeeIds.length === 0) return { payrolls: [], history: [] };
  const [pairs, history] = await Promise.all([
    findPayrollsWithBatch({
      companyId,
      employeeIds,
      select: PAYROLL_FIELDS,
      filter: {
        "payment.leaverOnly": { $ne: true },
        "payment.period.end": { $gte: window.start },
        "payment.period.start": { $lte: window.end },
      },
    }),
    HolidayHistories.find({
      companyId,
      employeeId: { $in: employeeIds },
      weekStart: { $gte: window.start, $lte: window.end },
    })
      .select("employeeId weekStart hoursCenti payPence extrasPence excluded")
      .lean(),
  ]);
  return { payrolls: pairs.map(({ payroll }) => payroll), history };
}

/** Two thousand employees take half a second, in which nobody else would be answered. */
const EMPLOYEES_AT_ONCE = 200;

/** Works out the rates of many employees, each from their own pay, and lets other requests have their turn. */
export async function ratesInParts<E extends { _id: RecordId }, Rate>(
  employees: readonly E[],
  pay: PayHistory,
  ratesOf: (part: { employees: E[] } & PayHistory) => Map<string, Rate>,
): Promise<Map<string, Rate>> {
  const payrollsOf = groupBy(pay.payrolls, ({ employee }) => idText(employee));
  const historyOf = groupBy(pay.history, ({ employeeId }) => idText(employeeId));
  const rates = new Map<string, Rate>();
  for (let from = 0; from < employees.length; from += EMPLOYEES_AT_ONCE) {
    const part = employees.slice(from, from + EMPLOYEES_AT_ONCE);
    const ids = part.map(({ _id }) => idText(_id));
    const payrolls = ids.flatMap((id) => payrollsOf.get(id) ?? []);
    const history = ids.flatMap((id) => historyOf.get(id) ?? []);
    for (const [id, rate] of ratesOf({ employees: part, payrolls, history })) rates.set(id, rate);
    // One part after the other is the very point.
    // eslint-disable-next-line no-await-in-loop
    await nextTurn();
  }
  return rates;
}

/** Reads the pay that 52-week holiday rates are worked on: the company's own payrolls, and the weeks before them. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { type PayHistory, payHistoryWindow } from "@quorvex/rules/holiday/payHistory";
import { PERIOD_FIELDS } from "@quorvex/rules/statutory/leaveTypes";
import { findPayrollsWithBatch } from "../payrollHistory/payrollOccupancy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { HolidayHistories } from "../../records/workforce/holidayHistories.ts";

/**
 * The parts of a payroll that are loaded for the rates. A rule that starts to read another field
 * needs it here, or it will find it undefined.
 */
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
  ...PERIOD_FIELDS.map((field) => `payment.${field}` as const),
] as const;

/** What these employees were paid in the two years before leave that begins on these days. */
export async function payHistoryOf(
  companyId: AnyId,
  employeeIds: readonly AnyId[],
  leaveStarts: readonly Day[],
): Promise<PayHistory> {
  // One window serves all the employees of a call. Without a window or employees the answer is
  // empty and the database isn't asked.
  const window = payHistoryWindow(leaveStarts);
  if (window === null || employeeIds.length === 0) return { payrolls: [], history: [] };
  // A payroll counts when its period overlaps the window, an earlier week when its first day lies
  // inside. For a window from 20 April, the month from 6 April to 5 May is read, but the week from
  // 19 April isn't. `$ne: true` also lets through payrolls without the `leaverOnly` field.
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

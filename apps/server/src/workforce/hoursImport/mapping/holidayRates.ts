/** The 52-week rate beside imported holiday hours: the user may pay it in place of the usual one. */
import type {
  EmployeeTotals,
  ImportHolidayRate,
  ImportIssue,
} from "@quorvex/contracts/hoursImport";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodRange } from "@quorvex/rules/calendar/payPeriods";
import { groupBy } from "@quorvex/rules/holiday/groups";
import { type HolidayEmployee, leaveStartOf } from "@quorvex/rules/holiday/holidayFacts";
import { whyNoWeeklyRate } from "@quorvex/rules/holiday/storedWeeklyRate";
import type { WeekAverages } from "@quorvex/rules/holiday/weekAverages";
import { rateOf, recordRateOf } from "@quorvex/rules/hoursImport/people/importPay";
import { poundsOf } from "@quorvex/rules/money/pounds";
import type { ImportEmployee } from "@quorvex/rules/hoursImport/people/checkedHours";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { Employees } from "../../../records/workforce/employees.ts";
import { INFO_FIELDS } from "../../holiday/holidayInfo.ts";
import { holidayRatesFor, periodRatesFor } from "../../holiday/holidayRates.ts";
import type { StoredImportEmployee } from "./companyFacts.ts";

/** The pay week of a payday: only the weeks before it count in an average. */
export function holidayRateDay(payDate: Day): Day {
  return periodRange(payDate, "W1").start;
}

function keptRate(rate: WeekAverages, includeExtras: boolean): ImportHolidayRate {
  const { holidayHourlyPence, weeksUsed, complete } = rate;
  const { basicHourlyPence, extrasWeeklyPence } = rate;
  return {
    ratePence: holidayHourlyPence,
    weeksUsed,
    complete,
    includeExtras,
    basicHourlyPence,
    extrasWeeklyPence,
  };
}

type RatesById = Map<string, ImportHolidayRate>;

async function weeklyRates(
  companyId: Types.ObjectId,
  employees: readonly StoredImportEmployee[],
  payDate: Day,
): Promise<RatesById> {
  const calcDate = holidayRateDay(payDate);
  const rates = await holidayRatesFor({ companyId, employees, calcDate });
  return new Map(
    Array.from(rates).flatMap(([id, rate]) =>
      rate.eligible ? [[id, keptRate(rate, rate.includeExtras)] as const] : [],
    ),
  );
}

/** For hourly staff who are paid less often than weekly. Their averages also need their absences and working days. */
async function periodRates(
  companyId: Types.ObjectId,
  employees: readonly StoredImportEmployee[],
  payDate: Day,
): Promise<RatesById> {
  const rated = employees.filter(
    (employee) =>
      employee.salaryType === "hourly" &&
      employee.holidayBasis !== "rolledUp" &&
      whyNoWeeklyRate(employee) === "NOT_WEEKLY",
  );
  const records = await Employees.find({ companyId, _id: { $in: rated.map(({ _id }) => _id) } })
    .select(INFO_FIELDS)
    .lean<HolidayEmployee[]>();
  const kept: RatesById = new Map();
  const byLeaveStart = groupBy(records, (employee) => leaveStartOf(employee, payDate) ?? "");
  for (const [leaveStart, group] of byLeaveStart) {
    // Sequential: one company has few pay frequencies.
    const rates = await periodRatesFor({ companyId, employees: group, leaveStart });
    for (const { _id, includeExtrasInHoliday } of group) {
      const rate = rates.get(idText(_id));
      if (rate?.kind === "hourly") {
        kept.set(idText(_id), keptRate(rate, includeExtrasInHoliday === true));
      }
    }
  }
  return kept;
}

function holidayIn({ entries }: EmployeeTotals) {
  return entries.find(({ kind, dropped }) => kind === "holiday" && !dropped);
}

/** Holiday must not be paid below the average rate, so the clerk is warned if the usual rate is lower. */
function rateIssues(
  totals: EmployeeTotals,
  employee: ImportEmployee,
  { ratePence, weeksUsed, complete }: ImportHolidayRate,
): ImportIssue[] {
  const holiday = holidayIn(totals);
  if (!holiday || !ratePence) return [];
  const used = rateOf(holiday, recordRateOf(employee), false);
  const rate = poundsOf(ratePence);
  const isBelow = used === null || used < ratePence;
  return [
    { code: "HOLIDAY_RATE", level: "info", params: { rate, weeksUsed, complete } },
    ...(isBelow
      ? [
          {
            code: "HOLIDAY_RATE_CHECK",
            level: "warning" as const,
            params: { rate, used: used === null ? null : poundsOf(used) },
          },
        ]
      : []),
  ];
}

/** Somebody with hours in a file. */
export interface PersonTotals {
  totals: EmployeeTotals;
  employee: StoredImportEmployee;
}

export async function withHolidayRates(
  companyId: Types.ObjectId,
  people: readonly PersonTotals[],
  payDate: Day,
): Promise<PersonTotals[]> {
  const employeesOf = (some: readonly PersonTotals[]) => some.map(({ employee }) => employee);
  const onHoliday = people.filter(({ totals }) => holidayIn(totals));
  const [weekly, longer] = await Promise.all([
    weeklyRates(companyId, employeesOf(people), payDate),
    periodRates(companyId, employeesOf(onHoliday), payDate),
  ]);
  return people.map(({ totals, employee }) => {
    const id = idText(employee._id);
    const holidayRate = longer.get(id) ?? weekly.get(id);
    if (!holidayRate) return { totals, employee };
    const issues = [...totals.issues, ...rateIssues(totals, employee, holidayRate)];
    return { totals: { ...totals, issues, holidayRate }, employee };
  });
}

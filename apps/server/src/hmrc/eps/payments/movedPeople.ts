/** The employees whom previous payroll software paid in the same tax year, with what it reported for them. */
import type { OpeningYtd } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { openingToDate } from "@quorvex/rules/employment/openingPrior";
import { openingForTaxYear, openingNicLetters } from "@quorvex/rules/employment/openingYtd";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { pick } from "../../../platform/database/pick.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { EpsSources } from "../figures/epsFigures.ts";
import {
  AMOUNT_NAMES,
  type AmountsToDate,
  readFirstMonths,
  YTD_FIELD,
} from "../figures/payrollYear.ts";

export interface MovedPerson {
  lastPayday: Day;
  /** What the previous software reported, up to `lastPayday`. */
  reported: AmountsToDate;
  /** The tax month of the first accepted payroll here; undefined if there is none. */
  firstMonth: number | undefined;
}

function reportedFor(opening: OpeningYtd): AmountsToDate {
  const toDate = openingToDate(opening);
  const letters = openingNicLetters(opening);
  const statutoryPay = Object.entries(YTD_FIELD).map(([type, field]) => [type, toDate[field] ?? 0]);
  return {
    ...(Object.fromEntries(statutoryPay) as Record<keyof typeof YTD_FIELD, number>),
    tax: opening.tax,
    studentLoan: opening.studentLoan,
    pgLoan: opening.postgradLoan,
    eeNI: sumPounds(letters.map(({ employeeNIC }) => employeeNIC)),
    erNI: sumPounds(letters.map(({ employerNIC }) => employerNIC)),
    payBill: sumPounds(letters.map(({ grossEarnings }) => grossEarnings)),
    class1A: 0,
  };
}

export function sumAmounts(amounts: readonly AmountsToDate[]): AmountsToDate {
  const sums = AMOUNT_NAMES.map((name) => [name, sumPounds(amounts.map((one) => one[name]))]);
  return Object.fromEntries(sums) as AmountsToDate;
}

export async function readMovedPeople({ company, payrolls }: EpsSources): Promise<MovedPerson[]> {
  const { startYear } = payrolls;
  const employees = await pick(Employees, ["openingYtd", "starterType.source"]).find({
    companyId: company._id,
    "openingYtd.taxYearStart": startYear,
  });
  const moved = employees.flatMap((employee) => {
    const opening = openingForTaxYear(employee, taxYearFromStart(startYear).end);
    const lastPayday = toYmd(opening?.lastPayDate);
    return opening && lastPayday ? [{ id: employee._id, lastPayday, opening }] : [];
  });
  if (moved.length === 0) return [];
  const ids = moved.map(({ id }) => id);
  const firstMonths = await readFirstMonths(company._id, payrolls, ids);
  return moved.map(({ id, lastPayday, opening }) => ({
    lastPayday,
    reported: reportedFor(opening),
    firstMonth: firstMonths.get(String(id)),
  }));
}

/** The last tax month in which the previous software paid somebody. */
export function lastMonthBefore(people: readonly MovedPerson[]): number | undefined {
  const last = people
    .map(({ lastPayday }) => lastPayday)
    .toSorted()
    .at(-1);
  return last === undefined ? undefined : taxMonth(last);
}

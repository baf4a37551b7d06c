/** Validates each row of a pay history file. A row gives either one employee's week or one error. */
import type { HistoryCheck, HistoryRowCode, HolidayHistory } from "@quorvex/contracts/holiday";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { weekdayOf } from "@quorvex/rules/calendar/weeks";
import { employeeFinder, type Matchable } from "@quorvex/rules/hoursImport/people/matchEmployees";
import { idText } from "@quorvex/rules/rti/fieldText";
import { isValidNino, normaliseNino } from "@quorvex/rules/rti/nino";
import { hundredths, parseDate, parseExcluded } from "./historyCells.ts";
import type { HistoryRow } from "./readHistory.ts";

/** As far back as an average may look. */
const LOOKBACK_DAYS = 106 * 7;
const MOST_HOURS_CENTI = 168 * 100;
const MOST_PENCE = 10_000_000;
const MOST_ERRORS_SHOWN = 50;

export type HistoryWeek = Pick<
  HolidayHistory,
  "employeeId" | "weekStart" | "hoursCenti" | "payPence" | "extrasPence" | "excluded"
>;

const MATCH_PROBLEMS: ReadonlyMap<string, HistoryRowCode> = new Map([
  ["ID_AMBIGUOUS", "HOLIDAY_HISTORY_ID_AMBIGUOUS"],
  ["NINO_AMBIGUOUS", "HOLIDAY_HISTORY_NINO_AMBIGUOUS"],
  ["ID_NINO_CONFLICT", "HOLIDAY_HISTORY_ID_NINO"],
]);

type EmployeeFinder = ReturnType<typeof employeeFinder<Matchable>>;

/** The finder ignores an invalid stored NI number, but here a row must not give a different one. */
function contradictsInvalidNino({ nicNumber }: Matchable, nino: string | null): boolean {
  const stored = normaliseNino(nicNumber);
  return nino !== null && stored !== "" && !isValidNino(stored) && stored !== nino;
}

function findEmployee(row: HistoryRow, find: EmployeeFinder): Matchable | HistoryRowCode {
  const payrollId = row.payrollId || null;
  const nino = normaliseNino(row.nino) || null;
  if (payrollId === null && nino === null) return "HOLIDAY_HISTORY_NO_KEY";
  const found = find({ payrollId, nino });
  if (!found.employee) return MATCH_PROBLEMS.get(found.issue.code) ?? "HOLIDAY_HISTORY_NO_EMPLOYEE";
  return contradictsInvalidNino(found.employee, nino) ? "HOLIDAY_HISTORY_ID_NINO" : found.employee;
}

type Amounts = Pick<HistoryWeek, "hoursCenti" | "payPence" | "extrasPence">;

function readAmounts({ hours, pay, extras }: HistoryRow): Amounts | HistoryRowCode {
  const hoursCenti = hundredths(hours);
  const payPence = hundredths(pay);
  const extrasPence = hundredths(extras, true);
  if (hoursCenti === null || payPence === null || extrasPence === null) {
    return "HOLIDAY_HISTORY_NUMBER";
  }
  const isTooMuch = Math.max(payPence, extrasPence) > MOST_PENCE || hoursCenti > MOST_HOURS_CENTI;
  if (isTooMuch) return "HOLIDAY_HISTORY_NUMBER";
  // An hourly rate can't be calculated without hours.
  if (hoursCenti === 0 && payPence > 0) return "HOLIDAY_HISTORY_NO_HOURS";
  return { hoursCenti, payPence, extrasPence };
}

/** Returns the row's week, or the code of its first error. */
function readWeek(row: HistoryRow, find: EmployeeFinder, today: Day): HistoryWeek | HistoryRowCode {
  const employee = findEmployee(row, find);
  if (typeof employee === "string") return employee;
  const weekStart = parseDate(row.weekStart);
  if (weekStart === null) return "HOLIDAY_HISTORY_DATE";
  if (weekdayOf(weekStart) !== 0) return "HOLIDAY_HISTORY_NOT_SUNDAY";
  if (weekStart >= today || weekStart < addDays(today, -LOOKBACK_DAYS)) {
    return "HOLIDAY_HISTORY_DATE_RANGE";
  }
  const amounts = readAmounts(row);
  if (typeof amounts === "string") return amounts;
  const excluded = parseExcluded(row.excluded);
  if (excluded === undefined) return "HOLIDAY_HISTORY_EXCLUDED";
  return { employeeId: employee._id, weekStart, ...amounts, excluded };
}

interface CheckedHistory extends HistoryCheck {
  accepted: HistoryWeek[];
}

export async function checkHistory(
  parts: AsyncIterable<readonly HistoryRow[]>,
  employees: readonly Matchable[],
  today: Day,
): Promise<CheckedHistory> {
  const find = employeeFinder(employees);
  const accepted = new Map<string, HistoryWeek>();
  const paid = new Set<string>();
  const errors: HistoryCheck["errors"] = [];
  const judge = (row: HistoryRow): HistoryRowCode | null => {
    const week = readWeek(row, find, today);
    if (typeof week === "string") return week;
    const id = idText(week.employeeId);
    const key = `${id} ${week.weekStart}`;
    if (accepted.has(key)) return "HOLIDAY_HISTORY_DUPLICATE";
    accepted.set(key, week);
    paid.add(id);
    return null;
  };
  let rows = 0;
  for await (const part of parts) {
    rows += part.length;
    for (const row of part) {
      const code = judge(row);
      if (code) errors.push({ line: row.line, code });
    }
  }
  return {
    rows,
    employees: paid.size,
    weeks: accepted.size,
    errors: errors.slice(0, MOST_ERRORS_SHOWN),
    errorCount: errors.length,
    accepted: [...accepted.values()],
  };
}

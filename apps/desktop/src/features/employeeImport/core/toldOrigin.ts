/** Who moves here from other payroll software, and who is a new starter, if the file leaves no doubt. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { sundayOf } from "@quorvex/rules/calendar/weeks";
import { isTotal } from "./cellDoubts.ts";
import { _coerce, amount } from "./coerce.ts";
import type { FieldKey } from "./fields.ts";
import { isToDate } from "./groupHeadings.ts";
import { _norm } from "./headers.ts";
import { columnOf, type MatchedTable } from "./matchedTable.ts";
import { readDay } from "./readDay.ts";

export interface ToldOrigin {
  /** "new" if everybody starts this week or later: no software can have paid them here, so HMRC doesn't know them yet. */
  origin: "new" | "existing" | "mixed";
  /** The columns that say whom other software has paid this tax year, and the rows of these people. */
  paidColumns: readonly string[];
  moving: ReadonlySet<number>;
}

const PAY = /pay|earnings|gross|taxable/u;
/** New starters may bring "Total pay to date" along, from a P45. It has neither of these. */
const NEVER_ON_P45 = /gross|taxable/u;
const OF_STARTERS = /prev|p45/u;

/** Whoever started longer ago has been paid: weekly pay often comes a week late, and new staff may miss a payday. */
const MOST_DAYS_UNPAID = { W1: 14, W2: 28, other: 31 };

export function mayBeUnpaid(started: Day, payFrequency: unknown, today: Day): boolean {
  const freq = normaliseFreq(payFrequency);
  const days = MOST_DAYS_UNPAID[freq === "W1" || freq === "W2" ? freq : "other"];
  return started > addDays(today, -days);
}

/** Undefined if only the user knows it of somebody. */
export function toldOrigin(
  { headers, rows, matches }: MatchedTable,
  today: Day,
): ToldOrigin | undefined {
  const people = rows.flatMap((cells, row) => {
    const cellOf = (key: FieldKey) => cells[columnOf(headers, matches[key])]?.trim() ?? "";
    const hasName = cellOf("lastName") || cellOf("firstName");
    if (!hasName || isTotal(cells) || cells.filter(Boolean).length < 2) return [];
    const frequency = _coerce("payFrequency", cellOf("payrollType"));
    return [{ row, cells, started: readDay(cellOf("dateStarted")) ?? "", frequency }];
  });
  type Person = (typeof people)[number];
  const hasAmount = ({ cells }: Person, header: string) =>
    (amount(cells[headers.indexOf(header)] ?? "") ?? 0) > 0;

  // Nobody needs the P45 of these any more.
  const lastYear = addDays(today, -365);
  const longHere = people.filter(({ started }) => started !== "" && started < lastYear);
  const bringsP45 = headers.some((header) => OF_STARTERS.test(_norm(header)));
  const paidColumns = headers.filter((header) => {
    const norm = _norm(header);
    const isPay = PAY.test(norm) && (isToDate(header) || norm.endsWith("td"));
    const sure = NEVER_ON_P45.test(norm) ? people : longHere;
    return isPay && !bringsP45 && sure.some((person) => hasAmount(person, header));
  });

  const isPaid = (person: Person) => paidColumns.some((header) => hasAmount(person, header));
  const isStarting = ({ started }: Person) => started >= sundayOf(today);
  // Whoever should have an amount and has none may be away, or the figures are old.
  const isNew = (person: Person) =>
    paidColumns.length > 0
      ? mayBeUnpaid(person.started, person.frequency, today)
      : isStarting(person);
  const [moving, others] = [people.filter(isPaid), people.filter((person) => !isPaid(person))];
  if (people.length === 0 || moving.some(isStarting) || !others.every(isNew)) return undefined;
  const ofOthers = moving.length > 0 ? "mixed" : "new";
  return {
    origin: others.length > 0 ? ofOthers : "existing",
    paidColumns,
    moving: new Set(moving.map(({ row }) => row)),
  };
}

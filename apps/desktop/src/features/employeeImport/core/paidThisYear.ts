/** What tells a list of people whom other payroll software pays from one of new starters. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { sundayOf } from "@quorvex/rules/calendar/weeks";
import { amount } from "./coerce.ts";
import { isToDate } from "./groupHeadings.ts";
import { _norm } from "./headers.ts";
import { columnOf, type MatchedTable } from "./matchedTable.ts";
import { readDay } from "./readDay.ts";
import type { TextTable } from "./table.ts";

/** "Gross pay to date" and "Taxable TD". A P45 has "Total pay to date", which new starters bring along. */
const PAY_TO_DATE = /gross|taxable/u;
const OF_STARTERS = /prev|p45/u;

const peopleIn = (rows: readonly string[][]) =>
  rows.filter((row) => row.filter(Boolean).length > 1);

/** Empty unless everybody has been paid this tax year, and nothing in the file may come from another employer. */
export function headersOfPaidThisYear({ headers, rows }: TextTable): string[] {
  const norms = headers.map(_norm);
  const found = headers.filter(
    (header, column) =>
      PAY_TO_DATE.test(norms[column] ?? "") && (isToDate(header) || norms[column]?.endsWith("td")),
  );
  const people = peopleIn(rows);
  const isPaid = (row: readonly string[]) =>
    found.some((header) => (amount(row[headers.indexOf(header)] ?? "") ?? 0) > 0);
  const areSure = people.every(isPaid) && !norms.some((norm) => OF_STARTERS.test(norm));
  return areSure ? found : [];
}

/** True if everybody starts this week or later: no software can have paid them here, so HMRC doesn't know them yet. */
export function areAllStarting({ headers, rows, matches }: MatchedTable, today: Day): boolean {
  const column = columnOf(headers, matches.dateStarted);
  const people = peopleIn(rows);
  const isStarting = (row: readonly string[]) =>
    (readDay(row[column] ?? "") ?? "") >= sundayOf(today);
  return people.length > 0 && people.every(isStarting);
}

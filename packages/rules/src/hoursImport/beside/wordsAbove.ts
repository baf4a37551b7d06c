/**
 * Rows of words between people's rows. "Sick", "Overtime" or "Do not pay" above somebody says as much of their hours as a note
 * beside them.
 */
import type { ImportCells, ImportedRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { foldText } from "../../text/search.ts";
import { isTimeHeading } from "../words/dayHeadings.ts";
import { isOwnName, type NamedEmployee } from "../people/matchEmployees.ts";
import { dateIn, isOnlyDate } from "../words/olderDates.ts";
import { mayBePaidMore } from "../words/plainHours.ts";
import { concernsPay } from "./rowNotes.ts";
import { hoursOlder, remark } from "./unreadColumns.ts";

/** One word with a digit, such as "E12". */
const ID = /^[^\s\d]*\d\S*$/u;

/** What a row without numbers says. Undefined for a person without hours, and for the headings of the next page. */
export function wordsIn(
  cells: ImportCells,
  headers: readonly string[],
  { payrollId, nino, entries }: Pick<ImportedRow, "payrollId" | "nino" | "entries">,
): string | undefined {
  if (entries.length > 0 || nino !== null || ID.test(payrollId ?? "")) return undefined;
  const filled = cells.flatMap((cell, column) => (cell === null ? [] : { cell, column }));
  const areWords = filled.every(({ cell }) => typeof cell === "string" && /\p{L}/u.test(cell));
  const isHeadings = filled.some(
    ({ cell, column }) => foldText(String(cell)) === foldText(headers[column] ?? ""),
  );
  return areWords && !isHeadings
    ? filled.map(({ cell }) => String(cell).trim()).join(" ")
    : undefined;
}

const MOST_WORDS = 12;

/** The words that the next rows stand below, and who has hours there. */
export class WordsAbove {
  readonly #period: DayRange;
  readonly #people = new Map<NamedEmployee, Set<ImportIssue>>();
  #older: ImportIssue | undefined;
  /** Several rows of words without people between them belong together. */
  #remarks: ImportIssue[] = [];
  #hasPeople = false;
  /** What stands below the last person. */
  readonly below: string[] = [];

  constructor(period: DayRange) {
    this.#period = period;
  }

  begin(text: string): void {
    if (this.below.length < MOST_WORDS) this.below.push(text);
    // These stand within a group, too, so they don't end it.
    if (isTimeHeading(text) || isOnlyDate(text)) {
      const date = dateIn(text, this.#period);
      if (date !== null) this.#older = date === "before" ? hoursOlder(text) : undefined;
      return;
    }
    if (this.#hasPeople) this.#remarks = [];
    this.#hasPeople = false;
    if (concernsPay(text) || text.includes("£") || mayBePaidMore(`${text} hours`))
      this.#remarks = [...this.#remarks, remark(text)].slice(-MOST_WORDS);
  }

  /** `isDated` is true if the row itself says when the work was done. */
  add(employee: NamedEmployee, isDated: boolean): void {
    this.#hasPeople = true;
    this.below.length = 0;
    const older = this.#older && !isDated ? [this.#older] : [];
    for (const issue of [...older, ...this.#remarks]) {
      const own = this.#people.get(employee) ?? new Set();
      if (own.has(issue) || isOwnName(String(issue.params["text"]), employee)) continue;
      this.#people.set(employee, own.add(issue));
    }
  }

  of(employee: NamedEmployee): Iterable<ImportIssue> {
    return this.#people.get(employee) ?? [];
  }
}

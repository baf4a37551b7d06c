/**
 * Rows of words between people's rows. "Sick", "Overtime" or "Do not pay" above somebody says something of their hours,
 * whatever it says, so it is named with them.
 */
import type { ImportCells, ImportedRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { DayRange } from "@quorvex/contracts/payPeriod";
import { foldText } from "../text/search.ts";
import type { ImportEmployee } from "./checkedHours.ts";
import { isTimeHeading } from "./dayHeadings.ts";
import { saysMore } from "./harmlessColumns.ts";
import { isOwnName } from "./matchEmployees.ts";
import { dateIn, isOnlyDate } from "./olderDates.ts";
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

/** Where people work. Any other word may change what they are paid. */
const PLACES = new Set(
  "admin, bar, cafe, cleaners, cleaning, drivers, factory, floor, foh, boh, front of house, back of house, garage, garden, housekeeping, kitchen, management, managers, office, production, reception, restaurant, salon, shop, stores, warehouse, workshop, mutfak, ofis, depo".split(
    ", ",
  ),
);
const STAFF = /\b(?:department|dept|employees?|section|staff|team|personel)\b/gu;
/** What belongs to the paper, and not to the people. */
export const FORM =
  /^(?:page \d|(?:(?:employee|manager)(?:['’]s)? )?(?:signature|signed)\b|(?:approved|authori[sz]ed|checked|prepared|printed) (?:by|on)\b)/iu;

/** True for "Kitchen & bar staff", too. */
function isUsual(text: string): boolean {
  const places = foldText(text)
    .replaceAll(STAFF, "")
    .split(/[&/,+]| and | ve /u)
    .map((place) => place.replaceAll(/[^\p{L}]+/gu, " ").trim());
  return places.every((place) => place === "" || PLACES.has(place)) || !saysMore(text, "");
}

/** These stand within a group, too, so they don't end it. */
function isTimeOrForm(text: string): boolean {
  return isTimeHeading(text) || isOnlyDate(text) || FORM.test(text);
}

function lettersIn(name: string): string[] {
  return foldText(name).match(/\p{L}+/gu) ?? [];
}

type Named = Pick<ImportEmployee, "firstName" | "lastName">;

const MOST_WORDS = 4;

/** Finds "Baker, Joan" and "Employee: Joan Baker", but not "Do not pay Joan Baker". */
function nameFinder(employees: readonly Named[]): (text: string) => boolean {
  const nameOf = ({ firstName, lastName }: Named) =>
    `${lettersIn(firstName)[0]} ${lettersIn(lastName).at(-1)}`;
  const names = new Set(employees.map(nameOf));
  return (text) => {
    const words = lettersIn(text.replace(/^(?:employee|name|staff)\b/iu, ""));
    return (
      words.length <= MOST_WORDS &&
      words.some((first) => words.some((last) => names.has(`${first} ${last}`)))
    );
  };
}

/** From so many people on, words above most of them are those of groups, and take one sentence. */
const FEWEST_IN_GROUPS = 3;
const MOST_GROUPS = 12;

/** The words that the next rows stand below, and who has hours there. */
export class WordsAbove {
  readonly #isName: (text: string) => boolean;
  readonly #period: DayRange;
  readonly #people = new Map<Named, Set<ImportIssue>>();
  #older: ImportIssue | undefined;
  /** Several rows of words without people between them belong together. */
  #remarks: ImportIssue[] = [];
  #hasPeople = false;
  /** What stands below the last person. */
  readonly below: string[] = [];

  constructor(employees: readonly Named[], period: DayRange) {
    this.#isName = nameFinder(employees);
    this.#period = period;
  }

  /** False for words that needn't be shown, such as "Kitchen". */
  begin(text: string): boolean {
    if (this.below.length < MOST_GROUPS) this.below.push(text);
    // Somebody without hours can stand among the others.
    if (this.#isName(text)) return true;
    if (isTimeOrForm(text)) {
      const date = dateIn(text, this.#period);
      if (date !== null) this.#older = date === "before" ? hoursOlder(text) : undefined;
      return date === "before";
    }
    if (this.#hasPeople) this.#remarks = [];
    this.#hasPeople = false;
    if (isUsual(text)) return false;
    this.#remarks = [...this.#remarks, remark(text, { isAbove: true })].slice(-MOST_GROUPS);
    return true;
  }

  /** `isDated` is true if the row itself says when the work was done. */
  add(employee: Named, isDated: boolean): void {
    this.#hasPeople = true;
    this.below.length = 0;
    const older = this.#older && !isDated ? [this.#older] : [];
    for (const issue of [...older, ...this.#remarks]) {
      const own = this.#people.get(employee) ?? new Set();
      if (own.has(issue) || isOwnName(String(issue.params["text"]), employee)) continue;
      this.#people.set(employee, own.add(issue));
    }
  }

  /** What to tell of each person, of `count` people in all. */
  issues(count: number): ReadonlyMap<Named, Iterable<ImportIssue>> {
    const said = [...this.#people.values()].flatMap((issues) => [...issues]);
    const words = new Set(said.map(({ params }) => params["text"]));
    const areGroups =
      this.#people.size >= FEWEST_IN_GROUPS &&
      this.#people.size * 2 > count &&
      (words.size > 1 || this.#people.size === count) &&
      words.size <= MOST_GROUPS &&
      said.every(({ code }) => code === "REMARK");
    if (!areGroups) return this.#people;
    const groups: ImportIssue = { code: "REMARK", level: "warning", params: { words: [...words] } };
    return new Map(Array.from(this.#people.keys(), (employee) => [employee, [groups]]));
  }
}

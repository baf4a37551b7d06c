/** Matches rows to employees by payroll ID, or else by NI number. Never by name. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { ImportedRow, ImportIssue, ImportMatch } from "@quorvex/contracts/hoursImport";
import { payrollIdKey } from "../../employment/payrollIdKey.ts";
import { TITLE_WORDS } from "../../rti/identity.ts";
import { isValidNino, normaliseNino } from "../../rti/nino.ts";
import { foldText } from "../../text/search.ts";

export type Matchable = { _id: RecordId } & Pick<Employee, "payrollId" | "nicNumber"> &
  Partial<Pick<Employee, "status">>;

export type NamedEmployee = Pick<Employee, "firstName" | "lastName">;

/** Without the last letter: no two people differ by it alone, and some records and files lack it. */
export function ninoKey(value: unknown): string | null {
  const nino = normaliseNino(value);
  return isValidNino(nino) ? nino.slice(0, 8) : null;
}

type PayrollId = string | null | undefined;

const exactIdKey = (value: PayrollId) => value?.trim().toLowerCase() || null;
/** Spreadsheets drop the zeros of "0012". */
const looseIdKey = (value: PayrollId) => payrollIdKey(value ?? "") || null;

export function listBy<One>(
  employees: readonly One[],
  keysOf: (one: One) => readonly (string | null)[],
): Map<string, Set<One>> {
  const lists = new Map<string, Set<One>>();
  for (const employee of employees)
    for (const key of keysOf(employee))
      if (key !== null) lists.set(key, (lists.get(key) ?? new Set()).add(employee));
  return lists;
}

/** "Dr" of "Dr S Osei" and "Osei, Dr Samuel". "Doctor, Ann" has it as a surname. */
const TITLE = new RegExp(
  `(?:^|,)\\s*(?:${TITLE_WORDS.map(([, words]) => words.replaceAll(" ", "|")).join("|")})(?:\\.\\s*|\\s+)(?=\\p{L})`,
  "u",
);

function wordsIn(name: string, fewestLetters: number): string[] {
  return foldText(name)
    .replace(TITLE, " ")
    .split(/[^\p{L}]+/u)
    .filter((word) => word.length >= fewestLetters);
}

/**
 * True if a name of the file has no word in common with the employee's, so that the payroll ID may be another person's.
 * "Doyle, A" and "Alex" are Alexandra Doyle. Initials alone say nothing.
 */
export function isOtherName(displayName: string, { firstName, lastName }: NamedEmployee): boolean {
  const words = wordsIn(displayName, 3);
  const own = wordsIn(`${firstName} ${lastName}`, 2);
  const isOwn = (word: string) =>
    own.some((other) => other.startsWith(word) || word.startsWith(other));
  return words.length > 0 && own.length > 0 && !words.some(isOwn);
}

/** The same for "Ann Lowe", "LOWE, Ann" and "Mrs Ann Lowe", and for "Mr Lowe" and "Mrs Lowe": a title makes one word a surname. */
export function nameKey(name: string): string {
  const words = wordsIn(name, 1);
  const isSurname = words.length === 1 && TITLE.test(foldText(name));
  return (isSurname ? ["mr", ...words] : words).toSorted().join(" ");
}

/** True for "Lowe, Ann" and "A Lowe" of Ann Lowe. One word alone may mean something else: "Hol" isn't Holly. */
export function isOwnName(text: string, { firstName, lastName }: NamedEmployee): boolean {
  const words = wordsIn(text, 1);
  const own = wordsIn(`${firstName} ${lastName}`, 1);
  return words.length > 1 && words.every((word) => own.some((other) => other.startsWith(word)));
}

/** True for "Ask Ann" and "Lowe: 3 hours" of Ann Lowe. */
export function speaksOf(text: string, { firstName, lastName }: NamedEmployee): boolean {
  const words = wordsIn(text, 2);
  const [first = ""] = wordsIn(firstName, 2);
  return words.includes(first) || words.includes(foldText(lastName));
}

export type FoundEmployee<T> =
  | { employee: T; matchedBy: ImportMatch }
  | { employee: null; issue: ImportIssue };

const UNMATCHED: ImportIssue = { code: "UNMATCHED", level: "info", params: {} };

function refused<T>(code: string): FoundEmployee<T> {
  return { employee: null, issue: { code, level: "error", params: {} } };
}

type Find<T> = (row: Pick<ImportedRow, "payrollId" | "nino">) => FoundEmployee<T>;

function finderAmong<T extends Matchable>(
  employees: readonly T[],
  idKeyOf: (value: PayrollId) => string | null,
): Find<T> {
  const byPayrollId = listBy(employees, ({ payrollId }) => [idKeyOf(payrollId)]);
  const byNino = listBy(employees, ({ nicNumber }) => [ninoKey(nicNumber)]);
  return ({ payrollId, nino }) => {
    const withId = byPayrollId.get(idKeyOf(payrollId) ?? "");
    const withNino = byNino.get(ninoKey(nino) ?? "");
    if (withId && withId.size > 1) return refused("ID_AMBIGUOUS");
    const [employee] = withId ?? withNino ?? [];
    if (!employee) return { employee: null, issue: UNMATCHED };
    if (!withId) {
      if (withNino && withNino.size > 1) return refused("NINO_AMBIGUOUS");
      return { employee, matchedBy: "nino" };
    }
    // A record without a number can't disagree, unless the number is somebody else's.
    const disagrees = nino !== null && ninoKey(employee.nicNumber) !== null;
    const isOfOther = withNino !== undefined || disagrees;
    if (isOfOther && !withNino?.has(employee)) return refused("ID_NINO_CONFLICT");
    return { employee, matchedBy: "payrollId" };
  };
}

/**
 * Returns a function that finds the employee of a row. Leavers are searched after the staff, because a rehired employee
 * has two records with the same NI number. An ID in another form counts only if nobody has it as the file writes it.
 */
export function employeeFinder<T extends Matchable>(employees: readonly T[]): Find<T> {
  const staff = employees.filter(({ status }) => status !== "inactive");
  const leavers = employees.filter(({ status }) => status === "inactive");
  const finders = [exactIdKey, looseIdKey].flatMap((idKeyOf) =>
    [staff, leavers].map((group) => finderAmong(group, idKeyOf)),
  );
  return (row) => {
    for (const find of finders) {
      const found = find(row);
      if (!("issue" in found) || found.issue !== UNMATCHED) return found;
    }
    return { employee: null, issue: UNMATCHED };
  };
}

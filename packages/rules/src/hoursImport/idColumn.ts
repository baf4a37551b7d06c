/** Which column says whose hours these are, if no heading does: "Badge" above the payroll IDs of the company's people. */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  ImportTarget,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { isValidNino, normaliseNino } from "../rti/nino.ts";
import { isBlank, parseId, UNREADABLE } from "./cellValues.ts";
import type { ImportEmployee } from "./checkedHours.ts";
import { guessMapping, layoutOf } from "./guessMapping.ts";
import { letterOf } from "./headers.ts";
import { employeeFinder, isOtherName, isOwnName } from "./matchEmployees.ts";
import { peopleFinder } from "./namedPeople.ts";

type Person = Pick<ImportEmployee, "_id" | "payrollId" | "nicNumber" | "firstName" | "lastName"> &
  Partial<Pick<ImportEmployee, "status">>;

/** Below other headings, such as "Hours", the same numbers mean something else. */
const MAY_HAVE_IDS: ReadonlySet<ImportTarget | undefined> = new Set([
  undefined,
  "displayName",
  "payCode",
]);
export const COUNTS =
  /^\W*\d|\b(?:basic|hours?|hrs?|nights?|o\/?t|overtime|pay|rates?|total)\b|£/iu;
/** Without a name beside it, "8" may be anything, and 101 below "Room" isn't a person. */
const SHORTEST_ID = 3;
const PEOPLE =
  /\b(?:badge|clock|emp\w*|payroll|person\w*|pin|sicil|staff|workers?|works)\b|^(?:code|id|no|number|ref)\W*$/iu;

const HAS_ID = /^(.*[\w\p{L}])[^\w\p{L}]*\W(?:code|id|no|number|ref)\W*$/iu;
/** Such a row is nobody's. */
const SAYS_TOTAL = /\btotals?\b/iu;
/** Whoever approves the hours isn't paid for them. */
const APPROVES = /\bby$|\b(?:approv\w*|authori[sz]\w*|lead\w*|manager|supervisor)\b/iu;

/** True for "Ann Lowe RVN" of Ann Lowe. */
function hasName(text: string, { firstName, lastName }: Person): boolean {
  return isOwnName(`${firstName} ${lastName}`, { firstName: text, lastName: "" });
}

/**
 * Whose row it is by one of its cells: "certain" if nothing else in the row speaks against that person, and "nobody" if the
 * cell has no employee's payroll ID.
 */
type Owner = "certain" | "doubtful" | "nobody";

export function hasIdColumn({ columns }: Pick<ColumnMapping, "columns">): boolean {
  return columns.some(({ target }) => target === "payrollId" || target === "nino");
}

export function hasNameColumn({ columns }: Pick<ColumnMapping, "columns">): boolean {
  return columns.some(({ target }) => target === "displayName");
}

/**
 * The corner of a timesheet is often empty: the names are down the side, and the days across the top. A column without a heading
 * can't be chosen, so that of the names becomes "Column A".
 */
export function withCornerNamed(
  headings: readonly string[],
  rows: readonly ImportCells[],
): string[] {
  const guessed = guessMapping(headings);
  if (hasIdColumn(guessed) || hasNameColumn(guessed)) return [...headings];
  const first = headings.findIndex((heading) => heading.trim() !== "");
  return headings.map((heading, index) => {
    const hasTexts = () => rows.some((cells) => /\p{L}/u.test(String(cells[index] ?? "")));
    return index < first && hasTexts() ? `Column ${letterOf(index)}` : heading;
  });
}

/** "Driver" has the names if most of what is below it are people of the company. One name beside several people is their boss. */
export function withNameColumn(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
  employees: readonly Person[],
): ColumnMapping {
  if (hasNameColumn(mapping)) return mapping;
  const own = rows.filter(
    (cells) => !cells.every(isBlank) && !cells.some((cell) => SAYS_TOTAL.test(String(cell))),
  );
  const textsIn = (index: number) =>
    new Set(own.flatMap((cells) => (isBlank(cells[index]) ? [] : String(cells[index]).trim())));
  const targetOf = (heading: string) =>
    mapping.columns.find(({ source }) => source === heading)?.target;
  const ids = textsIn(headers.findIndex((heading) => targetOf(heading) === "payrollId"));
  const fewest = ids.size || Math.min(own.length, 2);
  const findPeople = peopleFinder(employees);
  const counts = headers.map((heading, index) => {
    if (heading === "" || targetOf(heading) || APPROVES.test(heading)) return 0;
    const names = Array.from(textsIn(index)).filter((text) => /\p{L}/u.test(text));
    if (names.length === 0) return 0;
    const known = findPeople(names).filter(({ employeeId }) => employeeId !== null);
    return known.length * 2 > Math.max(names.length, fewest) ? known.length : 0;
  });
  const most = Math.max(...counts);
  const source = most > 0 ? headers[counts.indexOf(most)] : undefined;
  if (source === undefined) return mapping;
  return { ...mapping, columns: [...mapping.columns, { source, target: "displayName" }] };
}

/** Adds the column to a mapping that has none. `rows` are some of those below the headings. */
export function withIdColumn(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
  employees: readonly Person[],
): ColumnMapping {
  if (hasIdColumn(mapping)) return mapping;
  const find = employeeFinder(employees);
  const targetOf = (source: string) =>
    mapping.columns.find((column) => column.source === source)?.target;
  const names = headers.flatMap((source, index) =>
    targetOf(source) === "displayName" ? index : [],
  );
  /** Or else "Carer" has the names for "Carer ID". */
  function namesBeside(index: number): number[] {
    const others = names.filter((at) => at !== index);
    const [, who = ""] = HAS_ID.exec(headers[index] ?? "") ?? [];
    if (others.length > 0 || !/\p{L}/u.test(who) || APPROVES.test(who)) return others;
    return headers.flatMap((heading, at) => (at !== index && heading.startsWith(who) ? at : []));
  }
  function ownerBy(cells: ImportCells, index: number): Owner {
    const payrollId = parseId(cells[index]);
    if (payrollId === null || payrollId === UNREADABLE) return "nobody";
    const { employee } = find({ payrollId, nino: null });
    if (!employee) return "nobody";
    const name = namesBeside(index)
      .flatMap((at) => cells[at] ?? [])
      .join(" ");
    const texts = cells.filter((cell, at) => at !== index && /\p{L}/u.test(String(cell ?? "")));
    const said = name ? [name] : texts.map(String);
    const isAboutPeople =
      said.length > 0 || (payrollId.length >= SHORTEST_ID && PEOPLE.test(headers[index] ?? ""));
    // "Ann Lowe" isn't Tom Lowe, but "Tom" or "Lowe" may be.
    const isOwn = said.every((text) =>
      text.trim().includes(" ")
        ? isOwnName(text, employee) || hasName(text, employee)
        : !isOtherName(text, employee),
    );
    return isAboutPeople && isOwn ? "certain" : "doubtful";
  }
  const isNino = (cell: ImportCell | undefined) => isValidNino(normaliseNino(cell));
  for (const [index, source] of headers.entries()) {
    const isCounted = COUNTS.test(source) && !HAS_ID.test(source);
    if (source === "" || isCounted || !MAY_HAVE_IDS.has(targetOf(source))) continue;
    // A text alone in its row is a remark, and a total is nobody's.
    const filled = rows.filter(
      (cells) =>
        !isBlank(cells[index]) &&
        !SAYS_TOTAL.test(String(cells[index])) &&
        cells.some((cell, at) => at !== index && !isBlank(cell)),
    );
    const isMost = (holds: (cells: ImportCells) => boolean) =>
      filled.filter(holds).length * 2 > filled.length;
    // Later on, only a column that is known to have names is compared with the person.
    const isDoubtful =
      names.every((at) => at === index) &&
      filled.some((cells) => ownerBy(cells, index) === "doubtful");
    const target =
      !isDoubtful && isMost((cells) => ownerBy(cells, index) === "certain")
        ? "payrollId"
        : isMost((cells) => isNino(cells[index])) && "nino";
    if (!target) continue;
    const others = mapping.columns.filter((column) => column.source !== source);
    const columns: MappedColumn[] = [...others, { source, target }];
    return { ...mapping, layout: layoutOf(columns), columns };
  }
  return mapping;
}

/** Which column says whose hours these are, if no heading does: "Badge" above the payroll IDs of the company's people. */
import type {
  ColumnMapping,
  ImportCell,
  ImportCells,
  MappedColumn,
} from "@quorvex/contracts/hoursImport";
import { isValidNino, normaliseNino } from "../../rti/nino.ts";
import { isBlank, parseId, UNREADABLE } from "../cells/cellValues.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";
import { layoutOf, saysInitials } from "../words/guessMapping.ts";
import { letteredColumn, normHeader } from "../cells/headers.ts";
import { employeeFinder, isOtherName, isOwnName, nameKey } from "../people/matchEmployees.ts";
import { peopleFinder, suggestPeople } from "../people/namedPeople.ts";

type Person = Pick<ImportEmployee, "_id" | "payrollId" | "nicNumber" | "firstName" | "lastName"> &
  Partial<Pick<ImportEmployee, "status">>;

export const COUNTS =
  /^\W*\d|\b(?:amount|basic|date|duration|hours?|hrs?|in|nights?|o\/?t|overtime|pay|rates?|start|time|total|value)\b|£/iu;
/** 101 below "Room" isn't a person, nor is 2 below "Holiday", although somebody may have that payroll ID. */
const PEOPLE =
  /\b(?:badge|clock|emp\w*|payroll|person\w*|pin|sicil|staff|wages? ref|workers?|works)\b|^(?:code|id|no|number|ref)\W*$/iu;

/** Such a row is nobody's. */
const SAYS_TOTAL = /\btotals?\b/iu;
/** Whoever approves the hours isn't paid for them, nor is whoever was away. "Covered by" and "Replacement" worked. */
const OTHERS =
  /(?<!\b(?:covered|done|replaced|taught|worked) )\bby$|\bfor$|\b(?:absen\w*|approv\w*|authori[sz]\w*|away|behalf|covered(?! by)|covering|instead|lead\w*|manager|off|on (?:holiday|leave)|place|replac(?:es|ing|ed(?! by))|sick|supervisor)\b/iu;
/** "Client name", but not "Client adviser". */
const LOOKED_AFTER =
  /\b(?:buddy|child|children|client|contact|customer|mentor|patient|pupil|resident|supported|service[ -]user)s?(?: names?)?[^\p{L}]*$/iu;
/** Of two columns with names, this one has those who worked. */
const WORKERS =
  /\b(?:carer|cleaner|colleague|crew|driver|employee|nurse|operative|people|person|personn?el|staff|team ?member|who|worker)s?\b/iu;

export function hasIdColumn({ columns }: Pick<ColumnMapping, "columns">): boolean {
  return columns.some(({ target }) => target === "payrollId" || target === "nino");
}

export function hasNameColumn({ columns }: Pick<ColumnMapping, "columns">): boolean {
  return columns.some(({ target }) => target === "displayName");
}

/**
 * The corner of a timesheet is often empty: the names are down the side, and the days across the top. The column of the names
 * becomes "Column A".
 */
export function withCornerNamed(
  headings: readonly string[],
  rows: readonly ImportCells[],
): string[] {
  const first = headings.findIndex((heading) => heading.trim() !== "");
  const hasTexts = (index: number) =>
    rows.some((cells) => /\p{L}/u.test(String(cells[index] ?? "")));
  return headings.map((heading, index) =>
    index < first && hasTexts(index) ? letteredColumn(index) : heading,
  );
}

/**
 * "Driver" has the names if most of what is below it are people of the company. One name beside several people is their boss. If
 * two columns have people and no heading says who worked, whole names count before "Amy", and then the first column.
 */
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
  const isMost = (known: number, names: readonly string[]) =>
    known * 2 > Math.max(names.length, fewest);
  const found = headers.flatMap((source, index) => {
    const isOther = OTHERS.test(source) || LOOKED_AFTER.test(source);
    if (source === "" || targetOf(source) || isOther) return [];
    const names = Array.from(textsIn(index)).filter((text) => /\p{L}/u.test(text));
    const known = findPeople(names).filter(({ employeeId }) => employeeId !== null);
    const saysWorkers = WORKERS.test(source);
    // Beside payroll IDs, nobody needs the names. Without them, "Staff" can have new people, and short names.
    const isEnough = saysWorkers && ids.size === 0 ? known.length > 0 : isMost(known.length, names);
    if (!isEnough) return [];
    const whole = known.filter(({ name }) => /\S\s+\S/u.test(name));
    const rank = (saysWorkers ? 2 : 0) + (whole.length * 2 > known.length ? 1 : 0);
    return { source, rank };
  });
  const source = found.toSorted((a, b) => b.rank - a.rank)[0]?.source;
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
  // "AJ" can have a middle name that the record lacks.
  const named = mapping.columns.filter(
    ({ source, target }) => target === "displayName" && !saysInitials(source),
  );
  const names = named.map(({ source }) => headers.indexOf(source));
  /** True if the cell has somebody's payroll ID, and nothing else in the row speaks against that person. */
  function hasOwnId(cells: ImportCells, index: number): boolean {
    const payrollId = parseId(cells[index]);
    if (payrollId === null || payrollId === UNREADABLE) return false;
    const { employee } = find({ payrollId, nino: null });
    if (!employee || !PEOPLE.test(headers[index] ?? "")) return false;
    const name = names.flatMap((at) => (at === index ? [] : (cells[at] ?? []))).join(" ");
    const texts = cells.filter((cell, at) => at !== index && /\p{L}/u.test(String(cell ?? "")));
    const said = name ? [name] : texts.map(String);
    // "Ann Lowe" isn't Tom Lowe, but "Tom" or "Lowe" may be.
    return said.every((text) =>
      text.trim().includes(" ") ? isOwnName(text, employee) : !isOtherName(text, employee),
    );
  }
  const isNino = (cell: ImportCell | undefined) => isValidNino(normaliseNino(cell));
  for (const [index, source] of headers.entries()) {
    if (source === "" || COUNTS.test(source)) continue;
    // A text alone in its row is a remark, and a total is nobody's.
    const filled = rows.filter(
      (cells) =>
        !isBlank(cells[index]) &&
        !SAYS_TOTAL.test(String(cells[index])) &&
        cells.some((cell, at) => at !== index && !isBlank(cell)),
    );
    const isMost = (holds: (cells: ImportCells) => boolean) =>
      filled.filter(holds).length * 2 > filled.length;
    const target = isMost((cells) => hasOwnId(cells, index))
      ? "payrollId"
      : isMost((cells) => isNino(cells[index])) && "nino";
    if (!target) continue;
    const others = mapping.columns.filter((column) => column.source !== source);
    const columns: MappedColumn[] = [...others, { source, target }];
    return { ...mapping, layout: layoutOf(columns), columns };
  }
  return mapping;
}

/** Below such a heading, another name is a mistake in the file, and the clerk is asked about it. */
const PAYROLL = /\bpay/u;

/**
 * "Staff no" can have the numbers of a clock, which are other people's payroll IDs, or nobody's. The names decide then. If most
 * numbers are right, the others are mistakes, and the clerk is asked about them.
 */
export function withoutOtherNumbers(
  mapping: ColumnMapping,
  headers: readonly string[],
  rows: readonly ImportCells[],
  employees: readonly Person[],
): ColumnMapping {
  const column = mapping.columns.find(({ target }) => target === "payrollId");
  if (!column || !hasNameColumn(mapping)) return mapping;
  const named = mapping.columns.filter(({ target }) => target === "displayName");
  const find = employeeFinder(employees);
  const numberOf = new Map<string, string | null>();
  for (const cells of rows) {
    const name = named.map(({ source }) => cells[headers.indexOf(source)] ?? "").join(" ");
    const payrollId = parseId(cells[headers.indexOf(column.source)]);
    if (payrollId === null || payrollId === UNREADABLE || nameKey(name) === "") continue;
    // Of one name with two numbers, either can be the mistake.
    if ((numberOf.get(name) ?? payrollId) !== payrollId) return mapping;
    numberOf.set(name, payrollId);
  }
  const isPayroll = PAYROLL.test(normHeader(column.source));
  const people = suggestPeople([...numberOf.keys()], employees).map(({ name, employeeId }) => {
    const { employee } = find({ payrollId: numberOf.get(name) ?? null, nino: null });
    const isWhole = employeeId !== null && name.trim().includes(" ");
    // "Sue Carter" may be Sue Hall by now.
    const fits = (one: Person) =>
      isPayroll || (isWhole ? isOwnName(name, one) : !isOtherName(name, one));
    const isOwn = employee !== null && fits(employee);
    return { isOwn, isOther: !isOwn && employeeId !== null };
  });
  const own = people.filter(({ isOwn }) => isOwn);
  if (people.filter(({ isOther }) => isOther).length <= own.length) return mapping;
  return { ...mapping, columns: mapping.columns.filter((one) => one !== column) };
}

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
import type { ImportEmployee } from "./employeeIssues.ts";
import { layoutOf } from "./guessMapping.ts";
import { employeeFinder, isOtherName, isOwnName } from "./matchEmployees.ts";

type Person = Pick<ImportEmployee, "_id" | "payrollId" | "nicNumber" | "firstName" | "lastName"> &
  Partial<Pick<ImportEmployee, "status">>;

/** Below other headings, such as "Hours", the same numbers mean something else. */
const MAY_HAVE_IDS: ReadonlySet<ImportTarget | undefined> = new Set([
  undefined,
  "displayName",
  "payCode",
]);
const COUNTS = /^\W*\d|\b(?:basic|hours?|hrs?|nights?|o\/?t|overtime|pay|rates?|total)\b|£/iu;
/** Without a name beside it, "8" may be anything, and 101 below "Room" isn't a person. */
const SHORTEST_ID = 3;
const PEOPLE =
  /\b(?:badge|clock|emp\w*|payroll|person\w*|pin|sicil|staff|workers?|works)\b|^(?:code|id|no|number|ref)\W*$/iu;

export function hasIdColumn({ columns }: Pick<ColumnMapping, "columns">): boolean {
  return columns.some(({ target }) => target === "payrollId" || target === "nino");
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
  function isPerson(cells: ImportCells, index: number): boolean | undefined {
    const payrollId = parseId(cells[index]);
    if (payrollId === null || payrollId === UNREADABLE) return undefined;
    const { employee } = find({ payrollId, nino: null });
    if (!employee) return undefined;
    const name = names.flatMap((at) => (at === index ? [] : (cells[at] ?? []))).join(" ");
    const texts = cells.filter((cell, at) => at !== index && /\p{L}/u.test(String(cell ?? "")));
    const said = name ? [name] : texts.map(String);
    if (said.length === 0)
      return payrollId.length >= SHORTEST_ID && PEOPLE.test(headers[index] ?? "");
    // "Ann Lowe" isn't Tom Lowe, but "Tom" or "Lowe" may be.
    return said.every((text) =>
      text.trim().includes(" ") ? isOwnName(text, employee) : !isOtherName(text, employee),
    );
  }
  const isNino = (cell: ImportCell | undefined) => isValidNino(normaliseNino(cell));
  for (const [index, source] of headers.entries()) {
    if (source === "" || COUNTS.test(source) || !MAY_HAVE_IDS.has(targetOf(source))) continue;
    const filled = rows.filter((cells) => !isBlank(cells[index]));
    const isMost = (holds: (cells: ImportCells) => boolean | undefined) =>
      filled.filter(holds).length * 2 > filled.length;
    // Later on, only a column that is known to have names is compared with the person.
    const isOfOthers =
      names.every((at) => at === index) && filled.some((cells) => isPerson(cells, index) === false);
    const target =
      !isOfOthers && isMost((cells) => isPerson(cells, index))
        ? "payrollId"
        : isMost((cells) => isNino(cells[index])) && "nino";
    if (!target) continue;
    const others = mapping.columns.filter((column) => column.source !== source);
    const columns: MappedColumn[] = [...others, { source, target }];
    return { ...mapping, layout: layoutOf(columns), columns };
  }
  return mapping;
}

/**
 * Validates a column mapping against a file's headers. It may come from a client or from an earlier import.
 */
import type { ImportTarget } from "@quorvex/contracts/hoursImport";
import { isAllowedMultiplier } from "../../hours/hourLinesCheck.ts";
import { absenceList } from "../rows/absenceList.ts";
import { LONGEST_NAME, MOST_PEOPLE } from "../people/namedPeople.ts";
import { isGrossPay } from "../words/namedKind.ts";
import { mayBeHours } from "../words/plainHours.ts";
import { clockPlaces } from "../beside/shiftColumns.ts";
import { mayHavePay, salaryColumn } from "../beside/unreadColumns.ts";
import {
  DATE_FORMATS,
  FLAGS,
  HOURS_FORMATS,
  isOneOf,
  KINDS,
  LAYOUTS,
  MAX_PAY_CODE,
  SHIFT_TARGETS,
  SINGLE_TARGETS,
  TARGETS,
} from "../cells/vocabulary.ts";

export type MappingProblem =
  | "MAPPING_INVALID"
  | "MAPPING_LAYOUT"
  | "MAPPING_DATE_FORMAT"
  | "MAPPING_HOURS_FORMAT"
  | "MAPPING_DECIMAL"
  | "MAPPING_HEADER_ROW"
  | "MAPPING_COLUMNS"
  | "MAPPING_SOURCE"
  | "MAPPING_TARGET"
  | "MAPPING_KIND"
  | "MAPPING_FLAG"
  | "MAPPING_MULTIPLIER"
  | "MAPPING_SLOT"
  | "MAPPING_DUPLICATE_TARGET"
  | "MAPPING_NO_KEY"
  | "MAPPING_NO_DATE"
  | "MAPPING_NO_HOURS"
  | "MAPPING_PAY_CODES"
  | "MAPPING_PEOPLE";

type Sent = Readonly<Record<string, unknown>>;
type Report = (problem: MappingProblem) => void;

const MAX_COLUMNS = 200;
export const MAX_PAY_CODES = 200;
const LAST_HEADER_ROW = 20;
const SLOT = /^[a-z\d]{1,8}$/u;

function isRecord(value: unknown): value is Sent {
  return typeof value === "object" && value !== null && !Array.isArray(value);
}

function isGiven(value: unknown): boolean {
  return value !== undefined && value !== null;
}

export function isSlot(value: unknown): value is string {
  return typeof value === "string" && SLOT.test(value);
}

function checkFormat(format: unknown, report: Report): void {
  const { dateFormat, hoursFormat, decimal, headerRow }: Sent = isRecord(format) ? format : {};
  if (!isOneOf(DATE_FORMATS, dateFormat)) report("MAPPING_DATE_FORMAT");
  if (!isOneOf(HOURS_FORMATS, hoursFormat)) report("MAPPING_HOURS_FORMAT");
  if (isGiven(decimal) && !isOneOf(["", "dot", "comma"], decimal)) report("MAPPING_DECIMAL");
  const row = isGiven(headerRow) ? headerRow : 1;
  const isRow = typeof row === "number" && Number.isInteger(row);
  if (!isRow || row < 0 || row > LAST_HEADER_ROW) report("MAPPING_HEADER_ROW");
}

function checkColumn(
  column: Sent,
  earlierTargets: readonly unknown[],
  headers: ReadonlySet<unknown>,
  report: Report,
): void {
  const { source, target, kind, flag, multiplier, slot } = column;
  if (!headers.has(source)) return report("MAPPING_SOURCE");
  if (!isOneOf(TARGETS, target)) return report("MAPPING_TARGET");
  if (isGiven(kind) && !isOneOf(KINDS, kind)) report("MAPPING_KIND");
  if (isGiven(flag) && !isOneOf(FLAGS, flag)) report("MAPPING_FLAG");
  if (multiplier !== undefined && !isAllowedMultiplier(multiplier)) report("MAPPING_MULTIPLIER");
  if (isGiven(slot) && !isSlot(slot)) report("MAPPING_SLOT");
  if (SINGLE_TARGETS.includes(target) && earlierTargets.includes(target)) {
    report("MAPPING_DUPLICATE_TARGET");
  }
}

/**
 * The mapped columns must identify the employee, the date (for shifts) and the hours or amount to pay. Salaries are only
 * compared with the records, and absences named, so they needn't be mapped.
 */
function checkTargets(
  layout: unknown,
  targets: readonly unknown[],
  { paysNothing, hasPeople }: { paysNothing: boolean; hasPeople: boolean },
  report: Report,
): void {
  const has = (...wanted: ImportTarget[]) => wanted.every((target) => targets.includes(target));
  const areNamed = hasPeople && has("displayName");
  if (!has("payrollId") && !has("nino") && !areNamed) report("MAPPING_NO_KEY");
  if (layout === "shift" && !has("date")) report("MAPPING_NO_DATE");
  const isPaying = has("hours") || has("start", "end") || has("amount");
  if (!isPaying && !paysNothing) report("MAPPING_NO_HOURS");
  const [starts = 0, ends = 0, breaks = 0] = SHIFT_TARGETS.map(
    (target) => targets.filter((one) => one === target).length,
  );
  const shifts = Math.max(starts, ends, 1);
  if ((shifts > 1 && starts !== ends) || breaks > shifts) report("MAPPING_DUPLICATE_TARGET");
}

function checkPayCodes(payCodes: unknown, report: Report): void {
  if (!Array.isArray(payCodes) || payCodes.length > MAX_PAY_CODES) {
    return report("MAPPING_PAY_CODES");
  }
  for (const payCode of payCodes as unknown[]) {
    const { source, kind, multiplier }: Sent = isRecord(payCode) ? payCode : {};
    const isText = typeof source === "string" && source.length <= MAX_PAY_CODE;
    if (!isText || !isOneOf(KINDS, kind)) report("MAPPING_PAY_CODES");
    if (isGiven(multiplier) && !isAllowedMultiplier(multiplier)) report("MAPPING_MULTIPLIER");
  }
}

function checkPeople(people: unknown, report: Report): void {
  if (!Array.isArray(people) || people.length > MOST_PEOPLE) return report("MAPPING_PEOPLE");
  for (const person of people as unknown[]) {
    const { name, employeeId }: Sent = isRecord(person) ? person : {};
    // Rows without a name belong to nobody.
    const isName = typeof name === "string" && name.trim() !== "" && name.length <= LONGEST_NAME;
    if (!isName || (employeeId !== null && typeof employeeId !== "string"))
      report("MAPPING_PEOPLE");
  }
}

/** Each problem once, in the order in which it was met; none when the mapping can be used. */
export function checkMapping(mapping: unknown, headers: readonly string[]): MappingProblem[] {
  if (!isRecord(mapping)) return ["MAPPING_INVALID"];
  const problems = new Set<MappingProblem>();
  const report: Report = (problem) => void problems.add(problem);
  const { layout, format, payCodes, defaultKind, people } = mapping;
  if (!isOneOf(LAYOUTS, layout)) report("MAPPING_LAYOUT");
  checkFormat(format, report);
  if (!Array.isArray(mapping["columns"]) || mapping["columns"].length > MAX_COLUMNS) {
    return [...problems, "MAPPING_COLUMNS"];
  }
  const columns = (mapping["columns"] as unknown[]).map((one) => (isRecord(one) ? one : {}));
  const targets = columns.map(({ target }) => target);
  const known = new Set<unknown>(headers);
  columns.forEach((column, index) => {
    checkColumn(column, targets.slice(0, index), known, report);
  });
  const salaryAt = salaryColumn(columns, headers);
  const hasSalaries = headers.some((header, index) => {
    const isGross = isGrossPay(header) && mayHavePay(header, columns);
    return (isGross || index === salaryAt) && !mayBeHours(header);
  });
  const clocks = new Set<unknown>(Array.from(clockPlaces(headers), (place) => headers[place]));
  // A shift has one break, or the start and the end of as many as there are.
  const counted = columns.flatMap(({ source, target }) =>
    target === "breakMinutes" && clocks.has(source) ? [] : [target],
  );
  const paysNothing = hasSalaries || absenceList(headers, columns) !== undefined;
  checkTargets(layout, counted, { paysNothing, hasPeople: isGiven(people) }, report);
  const hasSlots = columns.some(({ target, slot }) => target === "hours" && isGiven(slot));
  if (layout !== "summary" && hasSlots) report("MAPPING_LAYOUT");
  checkPayCodes(payCodes ?? [], report);
  if (isGiven(defaultKind) && !isOneOf(KINDS, defaultKind)) report("MAPPING_KIND");
  if (isGiven(people)) checkPeople(people, report);
  return [...problems];
}

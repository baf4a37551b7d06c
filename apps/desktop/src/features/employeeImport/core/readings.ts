/** The values that the import changes on the way, such as a month's salary into that of a year. */
import { DEFAULT_EMPLOYER_RATE } from "@quorvex/rules/pensions/pensionRates";
import type { CellValue } from "./coerce.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "./fields.ts";
import type { ImportRow } from "./importRows.ts";
import type { MatchedTable } from "./matchedTable.ts";
import { amountIn } from "./readPay.ts";
import { meaningOf } from "./words.ts";

export interface Reading {
  header: string;
  /** As the file shows it. */
  cell: string;
  /** The field that took it, with its value. */
  key: FieldKey;
  value: CellValue;
  /** How many other cells of the column are changed in this way. */
  others: number;
}

type Payload = ImportRow["payload"];
type Taken = Pick<Reading, "key" | "value"> | undefined;

const PAY = ["fixedSalary", "hourlyPrice"] as const;
const ONE_PENNY = 0.01;

function takenPay(key: (typeof PAY)[number], cell: string, payload: Payload): Taken {
  const other = key === "fixedSalary" ? "hourlyPrice" : "fixedSalary";
  const field = payload[key] === undefined ? other : key;
  const value = payload[field];
  const written = amountIn(cell);
  if (typeof value !== "number" || written === undefined) return undefined;
  const isSame = Math.abs(value - written) < ONE_PENNY;
  // "12.71 ph" among the salaries says itself what it is.
  const isMoved = field !== key && !/\p{L}/u.test(cell);
  return isSame && !isMoved ? undefined : { key: field, value };
}

function takenHours(cell: string, { hoursTotal }: Payload): Taken {
  const [, hours, minutes] = /^(\d+):(\d\d)/u.exec(cell) ?? [];
  const written = hours ? Number(hours) + Number(minutes) / 60 : amountIn(cell);
  const isSame = typeof hoursTotal !== "number" || written === hoursTotal;
  return isSame ? undefined : { key: "hoursTotal", value: hoursTotal };
}

function taken(key: FieldKey, cell: string, payload: Payload): Taken {
  if (key === "fixedSalary" || key === "hourlyPrice") return takenPay(key, cell, payload);
  if (key === "hoursBand" || key === "hoursTotal") return takenHours(cell, payload);
  const isGuessed =
    payload[key as keyof Payload] === false && meaningOf("yesNo", cell) === undefined;
  return isGuessed ? { key, value: false } : undefined;
}

const CHANGED = EMPLOYEE_IMPORT_FIELDS.filter(
  ({ type, key }) => type === "number" || type === "boolean" || key === "hoursBand",
);

const HOURS = ["hoursTotal", "hoursBand"] as const;
/** What was typed in one of these fields also decides about the others. */
const TAKEN_TOGETHER: Partial<Record<FieldKey, readonly FieldKey[]>> = {
  fixedSalary: PAY,
  hourlyPrice: PAY,
  hoursTotal: HOURS,
  hoursBand: HOURS,
};

/** One for each column and field: the first cell that was changed. */
export function readingsOf(
  { headers, rows, textRows = rows, matches, corrections }: MatchedTable,
  people: readonly ImportRow[],
): Reading[] {
  const found = new Map<string, Reading>();
  for (const { index, payload } of people) {
    for (const { key } of CHANGED) {
      const header = matches[key] ?? "";
      const cell = textRows[index]?.[headers.indexOf(header)]?.trim();
      const typed = corrections?.get(index) ?? {};
      if (!cell || (TAKEN_TOGETHER[key] ?? [key]).some((one) => typed[one] !== undefined)) continue;
      const change = taken(key, cell, payload);
      if (!change) continue;
      const id = `${change.key} ${header}`;
      const known = found.get(id);
      if (known) known.others += 1;
      else found.set(id, { header, cell, ...change, others: 0 });
    }
  }
  return [...found.values()];
}

function lacksPensionRate({ workplacePension, employeeRate, employerRate }: Payload): boolean {
  const isIn = workplacePension
    ? workplacePension !== "opt-out"
    : Number(employeeRate) > 0 || Number(employerRate) > 0;
  return isIn && (employeeRate === undefined || employerRate === undefined);
}

/** Schemes with a higher rate often count the whole pay, as those of teachers and councils do. */
const mayCountWholePay = ({ employerRate }: Payload) =>
  Number(employerRate) > DEFAULT_EMPLOYER_RATE;

const saysNoPension = ({ workplacePension, employeeRate, employerRate }: Payload) =>
  [workplacePension, employeeRate, employerRate].every((value) => value === undefined);

/** What is taken as usual for at least one person, because the file doesn't say it. */
export function assumedIn(
  people: readonly ImportRow[],
): ("gender" | "niCategory" | "pension" | "pensionRates" | "qualifyingEarnings")[] {
  const payloads = people.map(({ payload }) => payload);
  return [
    ...(people.some(({ hasGenderOfTitle }) => hasGenderOfTitle) ? (["gender"] as const) : []),
    ...(payloads.some(({ nicCategory }) => !nicCategory) ? (["niCategory"] as const) : []),
    ...(payloads.length > 0 && payloads.every(saysNoPension) ? (["pension"] as const) : []),
    ...(payloads.some(lacksPensionRate) ? (["pensionRates"] as const) : []),
    ...(payloads.some(mayCountWholePay) ? (["qualifyingEarnings"] as const) : []),
  ];
}

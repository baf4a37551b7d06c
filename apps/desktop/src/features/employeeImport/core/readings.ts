/** The values that the import changes on the way, such as a month's salary into that of a year. */
import { ukToday } from "@quorvex/rules/calendar/days";
import { mustBeEnrolled } from "@quorvex/rules/pensions/enrolmentDuty";
import type { CellValue } from "./coerce.ts";
import { hasDirectorTitle } from "../../employeeForms/form/employeeForm.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "./fields.ts";
import type { ImportRow } from "./importRows.ts";
import type { Corrections, MatchedTable } from "./matchedTable.ts";
import { payOf } from "./payOf.ts";
import { amountIn, isPaidByHour, payCellAt } from "./readPay.ts";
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

function takenPay(
  key: (typeof PAY)[number],
  header: string,
  cell: string,
  hasUnit: boolean,
  payload: Payload,
): Taken {
  const other = key === "fixedSalary" ? "hourlyPrice" : "fixedSalary";
  const field = payload[key] === undefined ? other : key;
  const value = payload[field];
  const written = amountIn(cell);
  if (typeof value !== "number" || written === undefined) return undefined;
  const pay = payOf(payload, cell);
  // The check shows what is paid in each pay period: "£780.00 weekly", as the file does.
  const isSame = Math.abs(value - written) < ONE_PENNY || (pay !== undefined && !pay.inFile);
  // "12.71 ph" among the salaries says itself what it is, and so do "Hour" in the column beside it and the heading "Salary/Rate".
  const isSaid = hasUnit || (field === "hourlyPrice" && /rate|hour/iu.test(header));
  const isMoved = field !== key && !isSaid;
  return isSame && !isMoved ? undefined : { key: field, value };
}

/** A salary is paid for any hours. */
function takenHours(cell: string, payload: Payload): Taken {
  const { hoursTotal } = payload;
  const [, hours, minutes] = /^(\d+):(\d\d)/u.exec(cell) ?? [];
  const written = hours ? Number(hours) + Number(minutes) / 60 : amountIn(cell);
  const isSame = typeof hoursTotal !== "number" || written === hoursTotal;
  return isSame || !isPaidByHour(payload) ? undefined : { key: "hoursTotal", value: hoursTotal };
}

function taken(
  key: FieldKey,
  header: string,
  cell: string,
  hasUnit: boolean,
  { payload, isDirector }: ImportRow,
): Taken {
  if (key === "fixedSalary" || key === "hourlyPrice") {
    return takenPay(key, header, cell, hasUnit, payload);
  }
  if (key === "hoursBand" || key === "hoursTotal") return takenHours(cell, payload);
  if (key === "jobTitle") {
    const { jobTitle = "" } = payload;
    return isDirector && !hasDirectorTitle({ jobTitle: cell })
      ? { key, value: jobTitle }
      : undefined;
  }
  const isGuessed =
    payload[key as keyof Payload] === false && meaningOf("yesNo", cell) === undefined;
  return isGuessed ? { key, value: false } : undefined;
}

const CHANGED = EMPLOYEE_IMPORT_FIELDS.filter(
  ({ type, key }) =>
    type === "number" || type === "boolean" || key === "hoursBand" || key === "jobTitle",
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
export function readingsOf(table: MatchedTable, people: readonly ImportRow[]): Reading[] {
  const { headers, rows, textRows = rows, matches, corrections } = table;
  const found = new Map<string, Reading>();
  for (const person of people) {
    const { index } = person;
    for (const { key } of CHANGED) {
      const header = matches[key] ?? "";
      const column = headers.indexOf(header);
      const cell = textRows[index]?.[column]?.trim();
      const typed = corrections?.get(index) ?? {};
      if (!cell || (TAKEN_TOGETHER[key] ?? [key]).some((one) => typed[one] !== undefined)) continue;
      const hasUnit = /\p{L}/u.test(cell + payCellAt(table, index, column));
      const change = taken(key, header, cell, hasUnit, person);
      if (!change) continue;
      const id = `${change.key} ${header}`;
      const known = found.get(id);
      if (known) known.others += 1;
      else found.set(id, { header, cell, ...change, others: 0 });
    }
  }
  return [...found.values()];
}

const hasPensionRate = ({ employeeRate, employerRate }: Payload) =>
  Number(employeeRate) > 0 || Number(employerRate) > 0;

const isInPension = (payload: Payload) =>
  payload.workplacePension ? payload.workplacePension !== "opt-out" : hasPensionRate(payload);

const lacksPensionRate = (payload: Payload) =>
  isInPension(payload) &&
  (payload.employeeRate === undefined || payload.employerRate === undefined);

const saysNoPension = ({ workplacePension, employeeRate, employerRate }: Payload) =>
  [workplacePension, employeeRate, employerRate].every((value) => value === undefined);

function mustEnrol({ payload, leavingDate }: ImportRow): boolean {
  const salaryType = isPaidByHour(payload) ? "hourly" : "fixed";
  return leavingDate === undefined && mustBeEnrolled({ ...payload, salaryType }, ukToday());
}

type Assumed =
  | "gender"
  | "letterA"
  | "letterM"
  | "bothLetters"
  | "pension"
  | "enrolment"
  | "pensionRates"
  | "qualifyingEarnings";

/** The NI letters of people without one in the file. */
function assumedLetters(people: readonly ImportRow[]): Assumed[] {
  const hasA = people.some(({ payload }) => !payload.nicCategory);
  const hasM = people.some(({ hasLetterOfAge }) => hasLetterOfAge);
  if (hasA) return [hasM ? "bothLetters" : "letterA"];
  return hasM ? ["letterM"] : [];
}

/** What is taken as usual for at least one person, because the file doesn't say it. */
export function assumedIn(people: readonly ImportRow[], corrections?: Corrections): Assumed[] {
  const payloads = people.map(({ payload }) => payload);
  const saysNothing = payloads.length > 0 && payloads.every(saysNoPension);
  // In the column for the answer, any other text is a rate, or a scheme that may count the whole pay.
  const needsBasis = ({ index, payload }: ImportRow) =>
    isInPension(payload) &&
    (hasPensionRate(payload) ||
      payload.workplacePension !== "opt-in" ||
      corrections?.get(index)?.workplacePension !== undefined);
  return [
    ...(people.some(({ hasGenderOfTitle }) => hasGenderOfTitle) ? (["gender"] as const) : []),
    ...assumedLetters(people),
    ...(saysNothing ? (["pension"] as const) : []),
    ...(saysNothing && people.some(mustEnrol) ? (["enrolment"] as const) : []),
    ...(payloads.some(lacksPensionRate) ? (["pensionRates"] as const) : []),
    ...(people.some(needsBasis) ? (["qualifyingEarnings"] as const) : []),
  ];
}

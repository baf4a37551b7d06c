/**
 * What a file has and the import leaves out is named in the review until the clerk has entered it. The sum tells: whoever types
 * £36.90 for somebody with “Expenses” of £36.90 has done what the remark says.
 */
import type { ImportIssue } from "@quorvex/contracts/hoursImport";
import { penceOf } from "@quorvex/rules/money/pounds";
import {
  EXPENSES,
  isExtraPay,
  namedKind,
  TAKEN_OFF,
} from "@quorvex/rules/hoursImport/words/namedKind";
import { UNPAID_TIME } from "@quorvex/rules/hoursImport/words/harmlessColumns";
import { mayBeHours } from "@quorvex/rules/hoursImport/words/plainHours";
import { absenceIn } from "@quorvex/rules/hoursImport/beside/unreadCells";
import { ADDITIONAL_FIELD_KEYS } from "@quorvex/rules/pay/salaryInputs";
import type { RowWithUsual } from "../payment/followRecord.ts";
import { carriedFields, type RunRow } from "../payment/runRow.ts";

type Issue = Pick<ImportIssue, "code" | "params">;

const ASKS_FOR_TICK: ReadonlySet<string> = new Set(["NOT_SELECTABLE", "SALARY_NOT_ADDED"]);

/** True for a remark that is answered once the person is ticked. */
export function asksForTick({ code }: Pick<Issue, "code">): boolean {
  return ASKS_FOR_TICK.has(code);
}

/** Where a sum can be entered: a bonus is no deduction, and repaid expenses aren't taxed. */
const PLACES = ["pay", "untaxed", "deduction"] as const;
type Place = (typeof PLACES)[number];

function placesOf({ header, number, kind }: ImportIssue["params"]): readonly Place[] {
  const heading = String(header);
  if (kind !== undefined || isExtraPay(heading)) return ["pay", "untaxed"];
  if (EXPENSES.test(heading)) return ["untaxed"];
  return Number(number) < 0 || TAKEN_OFF.test(heading) ? ["deduction"] : PLACES;
}

/** The amounts in the payment that don't come from imported lines. */
function enteredPence(row: RunRow): { place: Place; pence: number }[] {
  const carried: readonly string[] = carriedFields(row.hourLines);
  const { nonTaxOrNIC = [], fromNetPay = [], payrollGiving = null } = row.adjustments ?? {};
  const entered: Record<Place, (number | null)[]> = {
    pay: ADDITIONAL_FIELD_KEYS.filter((key) => !carried.includes(key)).map((key) => row[key]),
    untaxed: nonTaxOrNIC.map(({ amount }) => amount),
    deduction: [...fromNetPay.map(({ amount }) => amount), payrollGiving],
  };
  return PLACES.flatMap((place) =>
    entered[place].flatMap((pounds) => (pounds ? { place, pence: penceOf(pounds) } : [])),
  );
}

/** 0 if the file has no sum for it. */
const penceIn = ({ code, params: { amount, number } }: Issue) =>
  code === "COLUMN_NOT_IMPORTED" ? Math.abs(penceOf(Number(amount ?? number ?? 0))) : 0;

/** "Off sick" and "Sick leave" say no more than "Sick". "Paid sick leave" does. */
const ONLY_SICK = /^(?:off )?sick(?:ness)?(?: (?:absence|day|leave))?$/iu;

/** What kind of pay is missing, if the file has no sum for it. */
function kindOf({ code, params }: Issue): unknown {
  const { header, text, kind, amount, isBasicPay } = params;
  if (isBasicPay) return "normal";
  if (code === "NO_RATE") return kind;
  if (code !== "COLUMN_NOT_IMPORTED" || amount !== undefined) return undefined;
  if (typeof text === "string") return absenceIn(text.replace(ONLY_SICK, "sick"));
  return kind ?? namedKind(String(header)) ?? (mayBeHours(String(header)) ? "normal" : undefined);
}

/** True for what typed hours settle. */
export function isAboutHours(issue: Issue): boolean {
  const kind = kindOf(issue);
  return kind === undefined ? issue.code !== "COLUMN_NOT_IMPORTED" : kind === "normal";
}

export function saysSick(issue: Issue): boolean {
  return kindOf(issue) === "sick";
}

/** True for “Unpaid leave (days)” once somebody has typed less than the usual basic pay. */
export function isUnpaidTimeTyped({ params }: Issue, { row, usual }: RowWithUsual): boolean {
  if (!params["isTakenOff"] || !UNPAID_TIME.test(String(params["header"]))) return false;
  if (row.salaryType === "fixed") return (row.salary ?? 0) < usual.salary;
  const isImported = row.hourLines && !row.linesEdited;
  return (
    !isImported && (row.hoursBeforeReduce ?? row.workingHours ?? 0) < (usual.workingHours ?? 0)
  );
}

const isTyped = (row: RunRow, field: "holidayPay" | "overtimePay") =>
  Boolean(row[field]) && !carriedFields(row.hourLines).includes(field);

/** “Hol” in the columns “Wed, Fri” is two days. */
export function daysNamedIn({ params: { header, text } }: Issue): number {
  return text === undefined ? 1 : String(header).split(", ").length;
}

/** Neither a holiday of another time nor one with fewer days than the file names is that of the file. */
function hasHoliday(row: RunRow, issue: Issue): boolean {
  const { holiday, hoursPeriod, hourLines = [] } = row;
  if (!holiday)
    return isTyped(row, "holidayPay") || hourLines.some(({ kind }) => kind === "rolledUpHoliday");
  const days = daysNamedIn(issue);
  const { from, to } = holiday;
  const isOther = from && to && hoursPeriod && (to < hoursPeriod.start || from > hoursPeriod.end);
  return !isOther && (holiday.days ?? days) >= days;
}

function hasKind(row: RunRow, issue: Issue): boolean {
  const kind = kindOf(issue);
  if (kind === "holiday") return hasHoliday(row, issue);
  return kind === "overtime" && isTyped(row, "overtimePay");
}

/**
 * Those that nothing in the payment answers. An amount answers the remark with this sum, or else all that can be entered there
 * together. If several have the same sum, it has to be there as often.
 */
export function openRemarks<One extends Issue>(issues: readonly One[], row: RunRow): One[] {
  const entered = enteredPence(row);
  let open = issues.filter((issue) => !hasKind(row, issue));
  for (const { place, pence } of entered) {
    const fitting = open.filter((one) => penceIn(one) > 0 && placesOf(one.params).includes(place));
    const same = fitting.filter((one) => penceIn(one) === pence);
    const times = entered.filter((one) => one.place === place && one.pence === pence).length;
    const isSumOfAll = fitting.reduce((sum, one) => sum + penceIn(one), 0) === pence;
    const answered = same.length === 0 && isSumOfAll ? fitting : same;
    if (same.length <= times) open = open.filter((issue) => !answered.includes(issue));
  }
  return open;
}

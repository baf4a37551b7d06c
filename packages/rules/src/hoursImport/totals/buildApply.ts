/** What one employee of an import puts into a row of a pay run, with the rates that the user chose. */
import type {
  EmployeeEntry,
  EmployeeTotals,
  ImportedPayRow,
  ImportIssue,
  ImportPreview,
  NmwOverrideReason,
} from "@quorvex/contracts/hoursImport";
import type { HourLine } from "@quorvex/contracts/hourLine";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { MinimumWageConfig } from "@quorvex/contracts/taxYearConfig";
import { minimumWageOf, nmwExcludedReason, type NmwFigures } from "../../hours/minimumWage.ts";
import { rolledUpPenceOf } from "../../holiday/rolledUpPay.ts";
import { poundsOf } from "../../money/pounds.ts";
import { isHoursKind, linesTotals, makeHoursLine } from "../../hours/hourLines.ts";
import { pence } from "../../hours/hourLinesPence.ts";
import { idText } from "../../rti/fieldText.ts";
import type { ImportEmployee } from "../people/checkedHours.ts";
import { pays } from "./employeeTotals.ts";
import { hasSpecialRate, rateOf, recordRateOf } from "../people/importPay.ts";
import { isAmountKind, isOneOf } from "../cells/vocabulary.ts";

/** Why pay below the minimum wage may be right. */
export const OVERRIDE_REASONS: readonly NmwOverrideReason[] = [
  "ACCOMMODATION_OFFSET",
  "FAMILY_WORKER",
  "OTHER",
];
const SHORTEST_NOTE = 10;
const LONGEST_NOTE = 500;

export interface NmwOverride {
  reason?: unknown;
  note?: unknown;
}

export type OverrideProblem = "NMW_OVERRIDE_MISSING" | "NMW_OVERRIDE_REASON" | "NMW_OVERRIDE_NOTE";

export function overrideProblem(override: NmwOverride | null | undefined): OverrideProblem | null {
  if (!override) return "NMW_OVERRIDE_MISSING";
  const { reason, note } = override;
  if (!isOneOf(OVERRIDE_REASONS, reason)) return "NMW_OVERRIDE_REASON";
  const length = typeof note === "string" ? note.trim().length : 0;
  const isTooShort = reason === "OTHER" && length < SHORTEST_NOTE;
  return isTooShort || length > LONGEST_NOTE ? "NMW_OVERRIDE_NOTE" : null;
}

export interface ApplyQuery {
  agg:
    | (Pick<EmployeeTotals, "entries" | "applicable" | "holidayRate"> &
        Partial<Pick<EmployeeTotals, "issues" | "unreadNumbers">>)
    | null;
  emp: ImportEmployee;
  /** Pays the rates of the file where it has some. */
  useFileRates?: boolean;
  /** Keeps the file's rate on the record. */
  saveRates?: boolean;
  /** Pays holiday hours at the 52-week rate. */
  useHolidayRate?: boolean;
  period: { start: Day };
  nmwBlocks?: readonly MinimumWageConfig[];
  override?: NmwOverride | null;
}

/** What the prices of the lines depend on. */
export type PriceQuery = Pick<ApplyQuery, "agg" | "emp" | "useFileRates" | "useHolidayRate">;

export type ApplyRefusal =
  | "NOT_APPLICABLE"
  | "NO_RATE"
  | "MULTIPLIER_MISSING"
  | "NO_HOURS"
  | "BELOW_NMW";

export type BuiltRow =
  | {
      ok: true;
      row: Omit<ImportedPayRow, "timesheetImportId">;
      /** In pounds. */
      rateUpdate: { from: number | null; to: number } | null;
      /** The pay is below the minimum wage, and the override says why. */
      isOverridden?: true;
    }
  | { ok: false; code: ApplyRefusal; params: Record<string, unknown> };

type Refused = Extract<BuiltRow, { ok: false }>;

function refused(code: ApplyRefusal, params: Record<string, unknown> = {}): Refused {
  return { ok: false, code, params };
}

/** The 52-week rate is used for holiday hours only if it is higher than their normal rate. */
function payRateOf(entry: EmployeeEntry, query: PriceQuery): number | null {
  const { agg, emp, useFileRates = false, useHolidayRate } = query;
  const base = rateOf(entry, recordRateOf(emp), useFileRates);
  const holidayRate = (useHolidayRate && agg?.holidayRate?.ratePence) || 0;
  if (entry.kind !== "holiday" || holidayRate <= 0) return base;
  return Math.max(holidayRate, base ?? 0);
}

/** What all basic hours are paid at; undefined if their rates differ. */
function usualRateOf(entries: readonly EmployeeEntry[], query: PriceQuery): number | undefined {
  const basic = entries.filter(
    ({ kind, isOwnRate, centi }) => kind === "normal" && !isOwnRate && (centi ?? 0) > 0,
  );
  const [rate, ...others] = new Set(basic.flatMap((entry) => payRateOf(entry, query) ?? []));
  return others.length === 0 ? rate : undefined;
}

/** None for an entry that pays nothing. */
function lineOf(entry: EmployeeEntry, query: PriceQuery): HourLine[] | Refused {
  const { kind, code, centi, amountPence } = entry;
  if (isAmountKind(kind)) {
    const amount = poundsOf(amountPence ?? 0);
    const paidAs = kind === "overtimePay" ? "overtime" : kind;
    return amount > 0 ? [{ kind: paidAs, ...(code && { code }), amount }] : [];
  }
  // 0 normal hours replace the usual ones.
  if (!isHoursKind(kind) || !(centi || kind === "normal")) return [];
  const ratePence = payRateOf(entry, query);
  if (ratePence === null) return refused("NO_RATE", { kind });
  const multiplier = kind === "overtime" ? (entry.multiplier ?? null) : 1;
  if (multiplier === null) return refused("MULTIPLIER_MISSING");
  const hours = (centi ?? 0) / 100;
  const line = makeHoursLine({ kind, code, hours, rate: poundsOf(ratePence), multiplier });
  return line.amount === null ? refused("MULTIPLIER_MISSING") : [{ ...line, amount: line.amount }];
}

function rolledUpLine({ salaryType, holidayBasis }: ImportEmployee, lines: readonly HourLine[]) {
  if (salaryType !== "hourly" || holidayBasis !== "rolledUp") return [];
  const amount = poundsOf(rolledUpPenceOf(lines));
  return amount > 0 ? [{ kind: "rolledUpHoliday" as const, amount }] : [];
}

/** The minimum wage shortfall at the chosen rates. Salaries are assessed per year and never refused here. */
function shortfall(query: ApplyQuery, entries: readonly EmployeeEntry[]): NmwFigures | null {
  const { emp, period, nmwBlocks = [] } = query;
  const isChecked = emp.salaryType === "hourly" && nmwExcludedReason(emp) === null;
  if (!isChecked || nmwBlocks.length === 0) return null;
  const check = minimumWageOf({
    blocks: nmwBlocks,
    periodStart: period.start,
    dateOfBirth: emp.dateOfBirth,
    apprenticeSince: emp.apprenticeStart,
    entries: entries.map((entry) => ({ ...entry, ratePence: payRateOf(entry, query) })),
  });
  return check.status === "ok" || check.status === "notChecked" ? null : check;
}

function paidEntries({ agg }: PriceQuery): EmployeeEntry[] {
  return agg?.entries.filter(({ dropped }) => !dropped) ?? [];
}

function linesOf(query: PriceQuery): HourLine[] | Refused {
  const lines: HourLine[] = [];
  for (const entry of paidEntries(query)) {
    const line = lineOf(entry, query);
    if (!Array.isArray(line)) return line;
    lines.push(...line);
  }
  return [...lines, ...rolledUpLine(query.emp, lines)];
}

/** What the hours and amounts would add to the payment, for the preview. Null while one of them has no price. */
export function importedPence(query: PriceQuery): number | null {
  const lines = linesOf(query);
  if (!Array.isArray(lines)) return null;
  return lines.reduce((sum, { amount }) => sum + (pence(amount) ?? 0), 0);
}

/** In pounds a year: the salary that the file has for somebody from now on, and the record hasn't. */
export function newSalaryIn(issues: readonly Pick<ImportIssue, "params">[]): number | undefined {
  const found = issues.map(({ params }) => params["newSalary"]);
  return found.find((pounds) => typeof pounds === "number");
}

/** Which rates there are to choose from: a choice that changes nothing for anybody isn't one. */
export function rateChoicesOf(
  people: readonly PriceQuery[],
): Pick<ImportPreview, "hasOtherRates" | "hasNewSalaries" | "hasHolidayRates"> {
  const rises = people.flatMap(({ agg }) => agg?.issues ?? []).filter((one) => newSalaryIn([one]));
  const has = (isOther: (entry: EmployeeEntry, query: PriceQuery) => boolean) =>
    people.some((query) => paidEntries(query).some((entry) => isOther(entry, query)));
  return {
    // The overtime of a salary has no other rate.
    hasOtherRates: has(
      (entry, { emp }) =>
        emp.salaryType === "hourly" &&
        Boolean(entry.ratePence) &&
        entry.ratePence !== recordRateOf(emp) &&
        !hasSpecialRate(entry),
    ),
    ...(rises.length > 0 && { hasNewSalaries: true }),
    hasHolidayRates: has((entry, query) =>
      [false, true].some((useFileRates) => {
        const usual = { ...query, useFileRates, useHolidayRate: false };
        return payRateOf(entry, { ...usual, useHolidayRate: true }) !== payRateOf(entry, usual);
      }),
    ),
  };
}

/** True for pay of the file that the payment doesn't have, and that nobody has decided about. */
export function isLeftOut({ code, params }: Pick<ImportIssue, "code" | "params">): boolean {
  return (
    code === "COLUMN_NOT_IMPORTED" ||
    code === "ROWS_LEFT_OUT" ||
    code === "SICK_NO_ABSENCE" ||
    code === "SICK_NO_DATES" ||
    (code === "PAY_DIFFERS" && "isSalary" in params) ||
    (code === "BONUS_EQUALS_PAY" && "difference" in params)
  );
}

type LeftOut = Pick<EmployeeTotals, "issues"> & Partial<Pick<EmployeeTotals, "unreadNumbers">>;

/** With the number that a column has for the employee, unless that only counts what another column pays. */
function leftOutOf({ issues, unreadNumbers = [] }: LeftOut): ImportIssue[] {
  return issues.filter(isLeftOut).map((issue) => {
    const { header, text, words, paidOnce } = issue.params;
    const own = unreadNumbers.find((one) => one.header === header);
    const isOther =
      issue.code !== "COLUMN_NOT_IMPORTED" || (text ?? words ?? paidOnce) !== undefined;
    return own && !isOther ? { ...issue, params: { ...issue.params, number: own.number } } : issue;
  });
}

/** What may be wrong with the pay. The review repeats it, because it can come days after the preview. */
const DOUBTS = new Set([
  "HOURS_DIFFER",
  "HOURS_FROM_CLOCK",
  "HOURS_IMPOSSIBLE",
  "HOURS_OLDER",
  "HOURS_OR_MINUTES",
  "NORMAL_HOURS_MISSING",
  "OPEN_PAYROLL",
  "PAY_DIFFERS",
  "RATE_DIFFERS",
  "REMARK",
  "ROWS_CROSSED_OUT",
  "ROWS_HIDDEN",
  "SHIFT_LONG",
  "SHIFT_REPEATED",
]);

function isDoubt(issue: ImportIssue): boolean {
  const { code, params } = issue;
  if (isLeftOut(issue)) return false;
  // Words of groups are the same for everybody.
  if (DOUBTS.has(code)) return !("words" in params);
  return (
    "hasExtra" in params || (code === "ROWS_ADDED" && ("hours" in params || "isOneName" in params))
  );
}

/** Whether the file's total pay differs, and from what, depends on the rates that are paid. */
export function atRates(issue: ImportIssue, useFileRates: boolean): ImportIssue[] {
  const { payAtFileRates, ...params } = issue.params;
  if (issue.code !== "PAY_DIFFERS") return [issue];
  const pay = useFileRates ? (payAtFileRates ?? params["pay"]) : params["pay"];
  return pay === undefined ? [] : [{ ...issue, params: { ...params, pay } }];
}

const DECIDED_IN_PREVIEW = new Set(["BELOW_NMW", "OTHER_FREQUENCY"]);

/** True if the clerk can have the employee paid in spite of the errors. */
export function canDecide(issues: readonly ImportIssue[]): boolean {
  return issues.every(({ code, level }) => level !== "error" || DECIDED_IN_PREVIEW.has(code));
}

/**
 * What the file has beside the normal hours of somebody whom an error keeps out. Whoever is added by hand is owed it, too. An error
 * can have named some of it, such as overtime without a rate.
 */
export function payBeside(
  error: Pick<ImportIssue, "code" | "params">,
  { entries, ...totals }: LeftOut & Pick<EmployeeTotals, "entries">,
): ImportIssue[] {
  const named = error.code === "NO_RATE" ? error.params["kind"] : "normal";
  const others = entries.filter((entry) => pays(entry) && !["normal", named].includes(entry.kind));
  return [
    ...others.map(({ kind, code, centi, amountPence }): ImportIssue => {
      const paid = amountPence ? { amount: poundsOf(amountPence) } : { hours: (centi ?? 0) / 100 };
      const paidAs = kind === "overtimePay" ? "overtime" : kind;
      const params = { header: code ?? paidAs, kind: paidAs, ...paid };
      return { code: "COLUMN_NOT_IMPORTED", level: "warning", params };
    }),
    ...leftOutOf(totals),
  ];
}

/** Why somebody gets nothing from the file, although it may have pay for them. An error comes last, after what it keeps out. */
export function reasonsForNothing(
  totals: LeftOut & Pick<EmployeeTotals, "entries">,
): ImportIssue[] {
  const { issues, entries } = totals;
  const error = entries.some(pays) && issues.find(({ level }) => level === "error");
  return error ? [...payBeside(error, totals), error] : leftOutOf(totals);
}

/** What the file has for somebody and a payment leaves out. `isPaid` is true if the payment has hours from the file. */
export function leftOutIssues(
  totals: LeftOut & Pick<EmployeeTotals, "entries" | "applicable">,
  isPaid: boolean,
): ImportIssue[] {
  if (isPaid) return leftOutOf(totals);
  // The clerk has taken the hours out again if they could have been paid.
  return totals.applicable ? [] : reasonsForNothing(totals);
}

export function buildApply(query: ApplyQuery): BuiltRow {
  const { agg, emp, useFileRates, saveRates, override } = query;
  if (!agg?.applicable) return refused("NOT_APPLICABLE");
  const lines = linesOf(query);
  if (!Array.isArray(lines)) return lines;
  if (lines.length === 0) return refused("NO_HOURS");

  const entries = paidEntries(query);
  const short = shortfall(query, entries);
  const problem = short && overrideProblem(override);
  if (problem) {
    const { shortPence, rate, band } = short;
    return refused("BELOW_NMW", {
      short: poundsOf(shortPence),
      rate,
      band,
      override: problem,
    });
  }

  const totals = linesTotals(lines);
  const recordRate = recordRateOf(emp);
  const normalRates = new Set(
    lines.flatMap(({ kind, rate }) => (kind === "normal" ? (pence(rate) ?? []) : [])),
  );
  const [ratePence] = normalRates.size === 1 ? normalRates : [];
  const isHourly = emp.salaryType === "hourly";
  const usualRate = usualRateOf(entries, query);
  const isNewRate = usualRate !== undefined && usualRate !== recordRate;
  const leftOut = leftOutOf({ ...agg, issues: agg.issues ?? [] });
  const doubts = (agg.issues ?? [])
    .filter((issue) => isDoubt(issue) && !(useFileRates && issue.code === "RATE_DIFFERS"))
    .flatMap((issue) => atRates(issue, useFileRates === true));
  return {
    ok: true,
    row: {
      employeeId: idText(emp._id),
      salaryType: emp.salaryType,
      ...(isHourly && {
        workingHours: totals.hours.normal / 100,
        hourlyPrice: poundsOf(ratePence ?? recordRate ?? 0),
      }),
      ...(isHourly && normalRates.size > 1 && { basicFromLines: true }),
      additions: {
        overtimePay: poundsOf(totals.overtimePayPence),
        holidayPay: poundsOf(totals.holidayPayPence),
        bonus: poundsOf(totals.bonusPence),
        commission: poundsOf(totals.commissionPence),
      },
      hourLines: lines,
      ...(leftOut.length > 0 && { leftOut }),
      ...(doubts.length > 0 && { doubts }),
    },
    rateUpdate:
      isHourly && saveRates && useFileRates && isNewRate
        ? { from: recordRate === null ? null : poundsOf(recordRate), to: poundsOf(usualRate) }
        : null,
    ...(short && { isOverridden: true }),
  };
}

/** One payment of the run as the user edits it. Rows are immutable, so a row's figures can be cached by identity. */
import type { Json } from "@quorvex/contracts/api/route";
import type { PaymentHoliday } from "@quorvex/contracts/holiday";
import type { HourLine } from "@quorvex/contracts/hourLine";
import type { ImportedPayRow, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { SettledAdvice } from "@quorvex/contracts/payroll";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import { KIND_TARGET, linesTotals } from "@quorvex/rules/hours/hourLines";
import { poundsOf, toPenny } from "@quorvex/rules/money/pounds";
import { leavePayAfterLeaving } from "@quorvex/rules/pay/guards/leavePayAfterLeaving";
import { palOnly } from "@quorvex/rules/pay/guards/runEligibility";
import { ADDITIONAL_FIELD_KEYS, type AdditionalFieldKey } from "@quorvex/rules/pay/salaryInputs";
import { usualPayOn } from "@quorvex/rules/pay/payment/usualPayOn";
import { periodSalaryOf } from "@quorvex/rules/pay/usualPay";
import { extraPayrollOf } from "@quorvex/rules/statutory/paidPeriods";
import { shownNameOf } from "./shownNames.ts";

export interface Facts extends Json<PayrollCreateRow> {
  /** See `shownNames.ts`. */
  shownName?: string;
  /** Today's record, if a payment that is made again goes by the pay frequency before it. */
  recordNow?: Facts;
}
export type Earlier = Facts["recentPayrolls"][number];

export interface AdjustmentLine {
  key: number;
  label: string;
  amount: number | null;
}

export interface RowAdjustments {
  nonTaxOrNIC: AdjustmentLine[];
  fromNetPay: AdjustmentLine[];
  payrollGiving: number | null;
}

export const NO_ADJUSTMENTS: RowAdjustments = {
  nonTaxOrNIC: [],
  fromNetPay: [],
  payrollGiving: null,
};

/** Less than 0 is taken off. */
export function withLine(
  adjustments = NO_ADJUSTMENTS,
  { amount, label }: { amount: number; label: string },
): RowAdjustments {
  const list = amount < 0 ? "fromNetPay" : "nonTaxOrNIC";
  const lines = adjustments[list];
  const line = { key: (lines.at(-1)?.key ?? 0) + 1, label, amount: Math.abs(amount) };
  return { ...adjustments, [list]: [...lines, line] };
}

export interface RowHolidayRecord extends Omit<PaymentHoliday, "amount" | "overridden" | "source"> {
  mode: "dates" | "days" | "hours";
  /** An hourly employee's normal hours in a pay period. */
  normalHours?: number;
  dayHoursTyped?: number;
  leaveYearStart: Day | null;
}

export interface WeekHours extends DayRange {
  /** Hundredths of an hour. */
  centi: number;
}

/** Null is an empty box. */
export interface RunRow extends Record<AdditionalFieldKey, number | null> {
  /** The employee's id. */
  id: string;
  name: string;
  salaryType: "fixed" | "hourly";
  /** Beside a leave that replaces the salary, it is for the other days alone, and so are the hours. */
  salary: number | null;
  workingHours: number | null;
  hourlyPrice: number | null;
  /** The record's pay has changed, but the row keeps amounts that were typed before. */
  recordChanged?: boolean;
  /** The user has entered something in this payment. */
  isTyped?: boolean;
  /** The hours behind the typed overtime pay, for the payslip only. */
  overtimeHours?: number | null;
  /** The extra pay items that the row's panel shows. */
  visibleFields: readonly AdditionalFieldKey[];

  /** An extra payment in a period that was already paid. */
  supplementary: boolean;
  /** A payment after leaving. */
  pal: { type: "regular" | "irregular" } | null;
  finalPayment?: boolean;
  /** More than 1 if the payment also covers the missed pay periods. */
  periodsCovered: number;
  irregularDates?: { from?: string; to?: string };
  lateReason?: string;
  /** The net pay before the run was made again, and the payday that it had. */
  netBefore?: { amount: number; payday: Day };
  closedYearArrears?: { amount: number | null } | null;
  adjustments?: RowAdjustments;
  onStrike?: boolean;

  holiday?: RowHolidayRecord | null;
  hoursBeforeReduce?: number | null;
  hoursWarnDismissed?: string;
  /** The user's own split of the hours, and the text of each box that they typed in. */
  hoursByWeek?: WeekHours[] | null;
  hoursByWeekTyped?: Record<number, string> | null;

  /** Only on rows from an hours import. */
  hourLines?: HourLine[];
  timesheetImportId?: string;
  /** The days on which the imported hours were worked. */
  hoursPeriod?: DayRange | undefined;
  basicFromLines?: boolean;
  linesEdited?: boolean;
  /** What the file has for this employee and the payment leaves out. */
  leftOut?: ImportIssue[] | undefined;
  /** What was settled with the buttons beside the warnings. */
  advice?: readonly SettledAdvice[] | undefined;
}

export type RowChange = Partial<RunRow> | ((row: RunRow) => Partial<RunRow>);

export const NO_EXTRAS = {
  bonus: null,
  overtimePay: null,
  commission: null,
  holidayPay: null,
  sickPay: null,
  maternity: null,
};

/** The earlier payrolls without extra payments, which come on top of them. */
export function ordinaryPayrolls({ recentPayrolls }: Facts): Earlier[] {
  return recentPayrolls.filter(({ supplementary }) => !supplementary);
}

/** The last pay period that was paid and ended before a payday. */
export function lastPeriodBefore(
  { recentPayrolls }: Pick<Facts, "recentPayrolls">,
  payday: Day,
): Earlier["period"] {
  const last = recentPayrolls.findLast(
    ({ supplementary, period }) => !supplementary && period && period.end < payday,
  );
  return last?.period ?? null;
}

/** The extra pay items of the last ordinary payment, to offer them again. */
export function lastExtrasOf(facts: Facts, paymentDate: Day): AdditionalFieldKey[] {
  const last = ordinaryPayrolls(facts).findLast((paid) => paid.paymentDate < paymentDate);
  return ADDITIONAL_FIELD_KEYS.filter(
    (key) => key !== "holidayPay" && last?.extrasUsed.includes(key),
  );
}

export function salaryTypeOf({ salaryType }: { salaryType?: string | null }): RunRow["salaryType"] {
  return salaryType === "hourly" ? "hourly" : "fixed";
}

export function hadBasicPay({ typedPay, supplementary, ...paid }: Earlier): boolean {
  const hours = paid.hoursBeforeReduce ?? paid.workingHours;
  const amount = typedPay?.salary ?? typedPay?.workingHours ?? hours;
  // A salary that nobody typed is the usual one, and an extra payment has none.
  return amount === undefined ? !supplementary : amount > 0;
}

/** Pennies that were rounded aren't a missing part of the pay. */
const ROUNDING_PERIODS = 0.001;

export type BasicPayment = Pick<
  Earlier,
  "paymentDate" | "typedPay" | "periodsCovered" | "supplementary"
>;

/** So many payments show that somebody's salary is always typed, as many directors' is. The record's isn't the usual one then. */
const TYPED_PAYMENTS = 3;

function usualSalaryThen(facts: Facts, { paymentDate, typedPay }: BasicPayment): number {
  const { usualSalary = periodSalaryOf(facts) } = typedPay ?? {};
  const before = facts.recentPayrolls.filter((paid) => paid.paymentDate < paymentDate);
  const salaries = before
    .slice(-TYPED_PAYMENTS)
    .map((paid) => (paid.typedPay?.salary ?? Infinity) / paid.periodsCovered);
  return Math.min(usualSalary, Math.max(0, ...salaries) || usualSalary);
}

/** Without usual hours on the record, an extra payment is compared with the most hours of the last paydays. */
function usualHoursThen(facts: Facts, { paymentDate, supplementary }: BasicPayment): number {
  if (facts.hoursTotal || !supplementary) return facts.hoursTotal ?? 0;
  const before = ordinaryPayrolls(facts).filter((paid) => paid.paymentDate <= paymentDate);
  const hours = before
    .slice(-TYPED_PAYMENTS)
    .map((paid) => (paid.hoursBeforeReduce ?? paid.workingHours ?? 0) / paid.periodsCovered);
  return Math.max(0, ...hours);
}

/**
 * How many periods' usual basic pay a payment had. Pay that nobody typed is the usual one, and hours are a little different each
 * time.
 */
export function periodsPaid(facts: Facts, payment: BasicPayment): number {
  const { typedPay: { salary, workingHours } = {}, periodsCovered, supplementary } = payment;
  if (salary !== undefined) {
    const usual = usualSalaryThen(facts, payment);
    return usual ? salary / usual + ROUNDING_PERIODS : salary && periodsCovered;
  }
  if (workingHours === undefined) return supplementary ? 0 : periodsCovered;
  const usualHours = usualHoursThen(facts, payment);
  return usualHours ? Math.round(workingHours / usualHours) : workingHours && periodsCovered;
}

/**
 * The payments of the paydays. An extra payment can have the basic pay of its pay period, after a bonus by itself or after the pay
 * of a missed payday.
 */
export function paydayPayrolls(facts: Facts): Earlier[] {
  return ordinaryPayrolls(facts).flatMap((paid) => {
    const followed = paid.period && extraPayrollOf(paid.period.start, facts.recentPayrolls);
    if (!followed) return paid;
    if (!hadBasicPay(paid)) return followed;
    return periodsPaid(facts, followed) < 1 ? paid : [paid, followed];
  });
}

/** The kind of a payment after leaving. Leave pay goes on at the usual paydays, so its NICs go by the usual period. */
export function afterLeavingOf(facts: Facts, paymentDate: Day): RunRow["pal"] {
  if (!palOnly(facts)) return null;
  const hasLeavePay = leavePayAfterLeaving(facts, paymentDate).length > 0;
  return { type: hasLeavePay ? "regular" : "irregular" };
}

/** The basic pay of somebody who has had it: more of it is paid only if somebody enters it. */
export const NO_BASIC_PAY = { salary: 0, workingHours: null };

export function newRow(facts: Facts, paymentDate: Day, isExtra = false): RunRow {
  const pal = afterLeavingOf(facts, paymentDate);
  return {
    ...NO_EXTRAS,
    id: facts._id,
    name: shownNameOf(facts),
    salaryType: salaryTypeOf(facts),
    ...usualPayOn(facts, paymentDate, 1),
    ...((isExtra || pal?.type === "irregular") && NO_BASIC_PAY),
    visibleFields: lastExtrasOf(facts, paymentDate),
    supplementary: isExtra,
    pal,
    periodsCovered: 1,
  };
}

/** Nobody knows whether an amount that is typed includes what a button had added there, so its advice is open again. */
export function adviceBeside(
  { advice }: Pick<RunRow, "advice">,
  typed: readonly string[],
): RunRow["advice"] {
  return advice?.filter((one) => !Object.keys(one).some((field) => typed.includes(field)));
}

/**
 * Typing the basic pay answers the question whether it should follow the record, and typed hours are no longer those
 * that were reduced for days off. The hours of overtime that was removed don't come back with another amount.
 */
export function changedRow(row: RunRow, change: Partial<RunRow>): RunRow {
  const isPayTyped = "salary" in change || "workingHours" in change || "hourlyPrice" in change;
  const isNewOvertime = Boolean(change.overtimePay) && !row.overtimePay;
  // Hours that are reduced for days off, or restored, still include what another button has added.
  const isReduced = "hoursBeforeReduce" in change;
  return {
    ...row,
    ...(isPayTyped && { recordChanged: false }),
    ...(!isReduced && { advice: adviceBeside(row, Object.keys(change)) }),
    ...("workingHours" in change && { hoursBeforeReduce: null }),
    ...(isNewOvertime && { overtimeHours: null }),
    ...change,
  };
}

function showField({ visibleFields }: RunRow, field: AdditionalFieldKey): Partial<RunRow> {
  return visibleFields.includes(field) ? {} : { visibleFields: [...visibleFields, field] };
}

export function addField(row: RunRow, field: AdditionalFieldKey): Partial<RunRow> {
  return { [field]: null, ...showField(row, field) };
}

/** Sets an extra pay item. An item that pays something is never hidden. */
export function setExtra(
  row: RunRow,
  field: AdditionalFieldKey,
  pounds: number | null,
): Partial<RunRow> {
  return { [field]: pounds, ...(pounds && showField(row, field)) };
}

/** Leaves 0, because holiday pay that nobody has typed can be rolled up. */
export function removeField(row: RunRow, field: AdditionalFieldKey): Partial<RunRow> {
  return {
    [field]: 0,
    visibleFields: row.visibleFields.filter((shown) => shown !== field),
    ...(field === "holidayPay" && { holiday: null }),
  };
}

/** True if the payment has a holiday, from its own panel or from a file. */
export function paysHoliday({ holiday, hourLines }: RunRow): boolean {
  return Boolean(holiday) || hourLines?.some(({ kind }) => kind === "holiday") === true;
}

/** Rolled-up holiday pay doesn't depend on the days that were taken. */
export function removeHoliday(row: RunRow): Partial<RunRow> {
  // A payment that is made again can have it from when the pay was hourly.
  const isRolledUp = row.holiday?.method === "rolledUp" && row.salaryType === "hourly";
  return isRolledUp ? { holiday: null } : removeField(row, "holidayPay");
}

/** The items whose amount is the total of imported lines. The server refuses any other amount. */
export function carriedFields(lines: readonly HourLine[] = []) {
  const targets = lines.map(({ kind }) => KIND_TARGET[kind]);
  return [...new Set(targets)].filter((target) => target !== "basic");
}

/** Puts hours lines on a row, with the hours, the rate and the items that follow from them. */
export function withLines(row: RunRow, hourLines: HourLine[]): RunRow {
  const totals = linesTotals(hourLines);
  const next = { ...row, hourLines };
  // What the lines before them paid goes with them.
  for (const field of carriedFields(row.hourLines)) next[field] = null;
  for (const field of carriedFields(hourLines)) {
    Object.assign(next, setExtra(next, field, poundsOf(totals[`${field}Pence`])));
  }
  if (row.salaryType !== "hourly") return next;
  const rates = [
    ...new Set(hourLines.filter(({ kind }) => kind === "normal").map(({ rate }) => toPenny(rate))),
  ];
  return {
    ...next,
    workingHours: totals.hours.normal / 100,
    basicFromLines: rates.length > 1,
    ...(rates.length === 1 && { hourlyPrice: rates[0] }),
  };
}

/** Whoever edits the lines has answered whether their pay should follow the record. */
export function withLinesEdited(row: RunRow, hourLines: HourLine[]): RunRow {
  const advice = adviceBeside(row, ["workingHours"]);
  return { ...withLines(row, hourLines), linesEdited: true, recordChanged: false, advice };
}

const BESIDE_BASIC_PAY = ["overtimePay", "bonus", "commission"] as const;

export function withImported(
  row: RunRow,
  imported: (ImportedPayRow & Pick<RunRow, "hoursPeriod" | "advice">) | undefined,
): RunRow {
  if (!imported || row.supplementary) return row;
  const {
    salaryType = row.salaryType,
    timesheetImportId,
    hourlyPrice = row.hourlyPrice,
    hoursPeriod,
  } = imported;
  const leftOut = [...(imported.leftOut ?? []), ...(imported.doubts ?? [])];
  // The record has changed since. A salary already pays the imported hours, and lines that were read for a salary have none.
  if (salaryType !== row.salaryType) {
    const next = { ...row, leftOut, hourLines: undefined };
    for (const field of BESIDE_BASIC_PAY) {
      const pounds = imported.additions[field];
      if (pounds) Object.assign(next, setExtra(next, field, pounds));
    }
    return next;
  }
  // They are priced by the record of now.
  const settled = { linesEdited: undefined, recordChanged: undefined };
  const advice = [...(adviceBeside(row, ["workingHours"]) ?? []), ...(imported.advice ?? [])];
  const fresh = {
    ...row,
    timesheetImportId,
    hoursPeriod,
    hourlyPrice,
    leftOut,
    advice,
    ...settled,
  };
  const lined = withLines(fresh, imported.hourLines);
  return imported.basicFromLines ? { ...lined, basicFromLines: true } : lined;
}

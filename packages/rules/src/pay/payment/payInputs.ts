/** Parses and validates a payment's inputs: basic pay, extra pay items, hours lines and holiday. */
import type { PaymentHoliday } from "@quorvex/contracts/holiday";
import type { HourLine } from "@quorvex/contracts/hourLine";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PayrollAdditions, PayrollPayment } from "@quorvex/contracts/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { hoursByWeekProblem, weekCenti } from "../../holiday/hoursByWeek.ts";
import { holidayOfRow } from "../../holiday/holidayOfRow.ts";
import { penceOf, sumPounds, toPenny } from "../../money/pounds.ts";
import { checkBreakdown } from "../../hours/hourLinesCheck.ts";
import { centiHours, plainHoursPence } from "../../hours/hourLinesPence.ts";
import { parseMoneyInput } from "../../money/moneyInput.ts";
import { ADDITIONAL_FIELD_KEYS } from "../salaryInputs.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { refused } from "./refused.ts";

export interface PayInputs {
  isHourly: boolean;
  /** Set for an hourly row. */
  hours: number;
  /** More than `hours` if they were reduced for absences. */
  hoursBeforeReduce: number;
  hourlyPrice: number;
  /** The contractual pay of the payment, before any reduction for absence. */
  basicPence: number;
  /** What buttons of the review have added to the salary. Less than 0 was taken off. */
  advisedPence: number;
  /** Only those that are paid. */
  additions: PayrollAdditions;
  additionsTotal: number;
  hourLines: HourLine[];
  hoursByWeek?: PayrollPayment["hoursByWeek"];
  /** Only shown on the payslip. 0 if none were typed, or if hours lines carry the overtime. */
  overtimeHours: number;
  holiday: PaymentHoliday | null;
  errors: CalculationError[];
}

type Typed = Pick<
  PayInputs,
  | "isHourly"
  | "hours"
  | "hoursBeforeReduce"
  | "hourlyPrice"
  | "basicPence"
  | "additions"
  | "overtimeHours"
>;

/** An invalid amount adds an error for its field and is treated as 0. */
function readTyped(entry: PayRunEntry, errors: CalculationError[]): Typed {
  const amount = (field: string, typed: unknown): number => {
    const read = parseMoneyInput(typed);
    if (read.ok) return read.value;
    errors.push(...refused(field, "SALARY_VALUE_INVALID"));
    return 0;
  };
  const { salaryType, fixedSalary, workingHours, hoursBeforeReduce, hourlyPrice } =
    entry.salaryDetails ?? {};
  const additions: PayrollAdditions = {};
  for (const key of ADDITIONAL_FIELD_KEYS) {
    const pounds = toPenny(amount(key, entry.additionalFields?.[key]));
    // No holiday pay is an answer too: it isn't rolled up if the run is made again.
    const isNoHoliday = key === "holidayPay" && entry.additionalFields?.[key] === 0;
    if (pounds > 0 || isNoHoliday) additions[key] = pounds;
  }
  const overtimeCenti = centiHours(amount("overtimeHours", entry.overtimeHours)) ?? 0;
  const overtimeHours = additions.overtimePay ? overtimeCenti / 100 : 0;
  if (salaryType !== "hourly") {
    const basicPence = penceOf(amount("fixedSalary", fixedSalary));
    const noHours = { isHourly: false, hours: 0, hoursBeforeReduce: 0, hourlyPrice: 0 };
    return { ...noHours, basicPence, additions, overtimeHours };
  }
  const centi = centiHours(amount("workingHours", workingHours)) ?? 0;
  const centiBefore = centiHours(amount("hoursBeforeReduce", hoursBeforeReduce)) ?? 0;
  const price = toPenny(amount("hourlyPrice", hourlyPrice));
  return {
    isHourly: true,
    hours: centi / 100,
    hoursBeforeReduce: Math.max(centi, centiBefore) / 100,
    hourlyPrice: price,
    basicPence: plainHoursPence(centi, penceOf(price)),
    additions,
    overtimeHours,
  };
}

function hasRows(sent: unknown): boolean {
  return sent !== undefined && sent !== null && !(Array.isArray(sent) && sent.length === 0);
}

/** With hours lines, an hourly row's basic pay is their total, each line rounded by itself. */
function readLines(
  entry: PayRunEntry,
  { isHourly, additions, basicPence }: Typed,
  errors: CalculationError[],
): { hourLines: HourLine[]; basicPence: number } {
  if (!hasRows(entry.hourLines)) return { hourLines: [], basicPence };
  const checked = checkBreakdown({
    lines: entry.hourLines,
    salaryType: isHourly ? "hourly" : "fixed",
    workingHours: entry.salaryDetails?.workingHours,
    hourlyPrice: entry.salaryDetails?.hourlyPrice,
    basicFromLines: entry.basicFromLines === true,
    additions,
  });
  if (!checked.ok) {
    errors.push(...refused("hourLines", "HOUR_LINES_INVALID", { reason: checked.reason }));
    return { hourLines: [], basicPence };
  }
  return { hourLines: checked.lines, basicPence: isHourly ? checked.basicPence : basicPence };
}

function readHoliday(
  { holiday: raw }: PayRunEntry,
  { additions }: Typed,
  hourLines: HourLine[],
  errors: CalculationError[],
): PaymentHoliday | null {
  const read = holidayOfRow({ raw, holidayPay: additions.holidayPay, hourLines });
  if (!("error" in read)) return read.value;
  errors.push(...refused("holiday", read.error));
  return null;
}

/** Hours by week are kept only for an hourly payment that covers a single pay period. */
function readHoursByWeek(
  { entry, period: { start, end } }: PaymentSetup,
  { isHourly, hours }: Typed,
  { count }: CoveredPeriods,
  errors: CalculationError[],
): PayInputs["hoursByWeek"] {
  const weeks = entry.hoursByWeek;
  if (!isHourly || count > 1 || !hasRows(weeks)) return undefined;
  const problem = hoursByWeekProblem({ weeks, start, end, hoursCenti: centiHours(hours) ?? 0 });
  if (problem === null) {
    const sound = weeks as NonNullable<PayrollPayment["hoursByWeek"]>;
    return sound.map((week) => ({
      start: week.start,
      end: week.end,
      centi: weekCenti(week.centi),
      ...(week.isSpread === true && { isSpread: week.isSpread }),
    }));
  }
  errors.push(...refused("hoursByWeek", problem));
  return undefined;
}

/** Desktops up to revision 69 don't tell this part from the rest of the salary. */
function advisedPenceOf({ facts, entry }: PaymentSetup): number {
  return facts.rulesOf ? 0 : penceOf(sumPounds((entry.advice ?? []).map(({ salary }) => salary)));
}

export function payInputs(setup: PaymentSetup, periods: CoveredPeriods): PayInputs {
  const { entry } = setup;
  const errors: CalculationError[] = [];
  const typed = readTyped(entry, errors);
  const { hourLines, basicPence } = readLines(entry, typed, errors);
  const { isHourly, hours, hoursBeforeReduce, hourlyPrice, additions, overtimeHours } = typed;
  return {
    isHourly,
    hours,
    // Imported hours are those that were worked.
    hoursBeforeReduce: hourLines.length > 0 ? hours : hoursBeforeReduce,
    hourlyPrice,
    basicPence,
    advisedPence: advisedPenceOf(setup),
    additions,
    additionsTotal: sumPounds(Object.values(additions)),
    hourLines,
    hoursByWeek: readHoursByWeek(setup, typed, periods, errors),
    overtimeHours: hourLines.some(({ kind }) => kind === "overtime") ? 0 : overtimeHours,
    holiday: readHoliday(entry, typed, hourLines, errors),
    errors,
  };
}

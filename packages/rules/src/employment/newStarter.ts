/** Derives a new starter's values for a payment and for the FPS from the stored starter answers. */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollStarter } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { toPenny } from "../money/pounds.ts";
import { poundsTyped } from "../money/typedAmounts.ts";
import { isOffPayroll } from "./offPayroll.ts";
import { secondedProblem, secondedValue } from "./seconded.ts";
import {
  declarationOf,
  isNewStarterSource,
  type StarterSetup,
  starterSetup,
} from "./starterSetup.ts";

export type StarterFields = Pick<
  Employee,
  "starterType" | "previousEmployment" | "dateStarted" | "payrollType"
>;

/** The starter setup for the employee's first payroll, whose payday determines the tax year that applies. */
export function derivedAtFirstPayroll(
  employee: StarterFields,
  payDay: unknown,
  personalAllowance?: number,
): Extract<StarterSetup, { ok: true }> | null {
  const { source, declaration, letter, pensionBasis, seconded } = employee.starterType ?? {};
  if (!isNewStarterSource(source)) return null;
  const setup = starterSetup({
    source,
    declaration: declaration || letter,
    p45: employee.previousEmployment,
    startDate: employee.dateStarted,
    refDate: payDay,
    payFreq: employee.payrollType,
    personalAllowance,
    pensionBasis,
    seconded,
  });
  return setup.ok ? setup : null;
}

export interface PreviousPay {
  pay: number;
  tax: number;
}

function recordedPounds(value: unknown): number {
  const pounds = poundsTyped(value);
  return Number.isFinite(pounds) ? toPenny(pounds) : 0;
}

/**
 * True if the pay and tax of an earlier job of this tax year were entered for an existing employee. With a leaving date they are
 * those of a P45, from before the employee was changed to an existing one, and don't count.
 */
export function hasEarlierJob({
  starterType,
  previousEmployment,
}: Pick<StarterFields, "starterType" | "previousEmployment">): boolean {
  const isEntered = Boolean(previousEmployment && !previousEmployment.leavingDate);
  return starterType?.source === "existing" && isEntered;
}

/**
 * The pay and tax of an earlier job that the cumulative calculation of a payment adds. Later payments keep to the decision
 * of the first one, so that no edit of a date can switch them on or off.
 */
export function previousPayFor(
  employee: StarterFields,
  payDay: unknown,
  { firstPayroll = false }: { firstPayroll?: boolean } = {},
): PreviousPay {
  const previous = employee.previousEmployment;
  const day = toYmd(payDay);
  const none = { pay: 0, tax: 0 };
  if (!previous || day === null) return none;
  const isP45 = employee.starterType?.source === "p45";
  if (!isP45 && !hasEarlierJob(employee)) return none;
  const decision = isP45 && firstPayroll ? derivedAtFirstPayroll(employee, day) : previous;
  const counts =
    decision?.usePreviousPay === true && decision.taxYearStart === taxYearOf(day).startYear;
  return counts
    ? { pay: recordedPounds(previous.payToDate), tax: recordedPounds(previous.taxToDate) }
    : none;
}

export type StarterOnFps = PayrollStarter & { startDate: Day };

type FpsStarterFields = Pick<StarterFields, "starterType" | "dateStarted"> &
  Pick<Employee, "occPension" | "studentLoan" | "pgLoan" | "offPayrollWorker">;

function loanFlags(
  employee: FpsStarterFields,
): Pick<PayrollStarter, "studentLoan" | "postgradLoan"> {
  if (isOffPayroll(employee)) return {};
  return {
    ...(employee.studentLoan === "yes" && { studentLoan: "yes" }),
    ...(employee.pgLoan === true && { postgradLoan: "yes" }),
  };
}

/** The Starter group of the FPS that reports the start; null when none is reported. */
export function starterFpsValues(employee: FpsStarterFields): StarterOnFps | null {
  const { source, letter, seconded } = employee.starterType ?? {};
  const startDate = toYmd(employee.dateStarted);
  if (!isNewStarterSource(source) || startDate === null) return null;
  if (source === "pension") {
    const { amount = 0, bereaved } = employee.occPension ?? {};
    if (!(amount > 0)) return null;
    const occPension = { amount: toPenny(amount), ...(bereaved === true && { bereaved }) };
    return { startDate, occPension };
  }
  if (source === "seconded") {
    const { stay, eea = false } = secondedValue(seconded);
    if (stay === undefined || secondedProblem(seconded) !== null) return null;
    return { startDate, seconded: { stay, eea }, ...loanFlags(employee) };
  }
  const startDec = declarationOf(letter);
  return startDec === null ? null : { startDate, startDec, ...loanFlags(employee) };
}

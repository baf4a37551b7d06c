/**
 * Recognises amounts that are only the total of the hours beside them, as in a file with the columns Hours,
 * Rate and Amount. Paying such an amount would pay the hours twice. An amount whose column says no more than "Amount" is
 * also taken for the total if it is more than the pay for the hours: the file then has another rate.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { EmployeeEntry, ImportIssue, RowEntry } from "@quorvex/contracts/hoursImport";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { isHoursKind } from "../../hours/hourLines.ts";
import { poundsOf } from "../../money/pounds.ts";
import { summedHours } from "../cells/cellValues.ts";
import type { EmployeeSums, SummedEntry } from "../people/employeeSums.ts";
import {
  amountsPence,
  linesPence,
  rateOf,
  recordRateOf,
  salaryPenceOf,
} from "../people/importPay.ts";
import { LOWEST_RATE } from "../words/namedKind.ts";
import { notImported } from "../beside/unreadColumns.ts";
import { isAmountKind } from "../cells/vocabulary.ts";

type PaidEmployee = Pick<Employee, "salaryType" | "hourlyPrice" | "fixedSalary">;

function asPaid({ centi, minutes, ...entry }: RowEntry): EmployeeEntry {
  return { ...entry, centi: centi ?? Math.round(((minutes ?? 0) * 100) / 60) };
}

/**
 * What the hours of a row may come to, each with the difference that a file's own rounding can make: a penny,
 * and a hundredth of an hour, for each entry.
 */
function possiblePays(
  worked: readonly EmployeeEntry[],
  employee: PaidEmployee,
  freq: PayFrequency,
): { pence: number; tolerance: number }[] {
  const recordRate = recordRateOf(employee);
  const atRates = [false, true].map((useFile) => {
    const rates = worked.map((entry) => rateOf(entry, recordRate, useFile) ?? 0);
    return {
      pence: linesPence(worked, recordRate, useFile),
      tolerance: worked.length * (1 + Math.max(...rates) / 100),
    };
  });
  // The file's rate of overtime can include the multiplier.
  const unmultiplied = worked.map((entry) => ({ ...entry, multiplier: 1 }));
  const salary = salaryPenceOf(employee, freq);
  const overtime = worked.filter(({ kind }) => kind === "overtime");
  const salaries = salary > 0 ? [salary, salary + linesPence(overtime, recordRate, true)] : [];
  const ofSalary = salaries.map((pence) => ({ pence, tolerance: worked.length }));
  const whole = {
    pence: linesPence(unmultiplied, recordRate, true),
    tolerance: atRates[1]?.tolerance ?? 0,
  };
  return [...atRates, whole, ...ofSalary].filter(({ pence }) => pence > 0);
}

/** The entries of one row, with the bonuses marked as dropped that are its total, and without a salary that is paid anyway. */
export function markTotals(
  entries: readonly RowEntry[],
  employee: PaidEmployee,
  freq: PayFrequency,
): RowEntry[] {
  const worked = entries.filter(({ kind }) => isHoursKind(kind)).map(asPaid);
  const amounts = entries.filter(({ amountPence }) => amountPence !== null);
  const salary = salaryPenceOf(employee, freq);
  if (worked.length === 0 && salary > 0) return entries.filter(({ isTotal }) => !isTotal);
  if (amounts.length === 0) return [...entries];
  const pays = possiblePays(worked, employee, freq);
  const recordRate = recordRateOf(employee);
  const paid = salary || linesPence(worked, recordRate, false);
  return entries.map((entry) => {
    const { kind, amountPence } = entry;
    const mayBeTotal = kind === "bonus" || kind === "overtimePay";
    if (!mayBeTotal || amountPence === null || entry.isExtra) return entry;
    const others = amountsPence(amounts) - amountPence;
    const isTotal = pays.some(({ pence, tolerance }) =>
      [pence, pence + others].some((total) => Math.abs(total - amountPence) <= tolerance),
    );
    const isMore = entry.isUnnamed === true && paid > 0 && amountPence >= paid;
    return isTotal || isMore ? { ...entry, dropped: true } : entry;
  });
}

/** With a rate, extra hours are paid like overtime, whose rate is the whole one beside a salary. */
export function atOwnRate({ isExtra, ...entry }: SummedEntry): SummedEntry {
  const isPriced = (entry.ratePence ?? 0) >= LOWEST_RATE * 100;
  if (!isExtra) return entry;
  return isPriced ? { ...entry, kind: "overtime", multiplier: 1 } : { ...entry, isExtra };
}

/** True for overtime beside a salary whose price the file doesn't have. */
export function lacksRate({ kind, ratePence, amountPence }: EmployeeEntry): boolean {
  return kind === "overtime" && !ratePence && !amountPence;
}

/** True for the normal and holiday hours of a salaried employee, which the salary already pays. */
export function isInSalary(
  { kind }: Pick<EmployeeEntry, "kind">,
  { salaryType }: Pick<Employee, "salaryType">,
): boolean {
  return salaryType !== "hourly" && (kind === "normal" || kind === "holiday");
}

/** An entry that isn't shown is neither paid nor in the salary. */
export type MarkedEntry = SummedEntry & { isHidden?: boolean };

/**
 * Marks what a salary pays, and what is paid beside it: an amount for hours that is far less than the salary comes on top. Extra
 * hours without a price are named. `isFileOfSalaries` is true if nobody in the file is paid by the hour.
 */
export function besideSalary(
  entries: readonly SummedEntry[],
  { hasNamedTotal, bonusBesideHoursPence }: EmployeeSums,
  employee: PaidEmployee,
  salaryPence: number,
  isFileOfSalaries: boolean,
): { entries: MarkedEntry[]; issues: ImportIssue[] } {
  const extra = entries.filter((entry) => entry.isExtra || lacksRate(entry));
  const isOvertime = entries.some((entry) => entry.kind === "overtime" && !lacksRate(entry));
  const totals = entries.filter(({ kind, dropped }) => dropped && isAmountKind(kind));
  const pence = amountsPence(totals);
  const isOnTop = !isOvertime && pence > 0 && pence * 2 < salaryPence;
  const arePaid = isOnTop && (hasNamedTotal || extra.length > 0);
  // "Amount" alone was chosen by nobody.
  const isUnclear = isOnTop && !arePaid && isFileOfSalaries;
  const havePay = arePaid || bonusBesideHoursPence > 0;
  const hours = havePay ? 0 : summedHours(extra);
  const unpaid = [
    ...(hours > 0 ? [{ header: "overtime", kind: "overtime", hours, isExtra: true }] : []),
    ...(isUnclear ? [{ header: "bonus", kind: "bonus", amount: poundsOf(pence) }] : []),
  ];
  const marked = entries.map((entry): MarkedEntry => {
    const { dropped: _total, ...paid } = entry;
    if (lacksRate(entry)) return { ...paid, dropped: true, isHidden: true };
    if (!isInSalary(entry, employee)) return arePaid ? paid : entry;
    const isHidden = entry.kind === "normal" && (entry.isExtra || havePay || isUnclear);
    return { ...paid, dropped: true, isHidden };
  });
  return { entries: marked, issues: unpaid.map(notImported) };
}

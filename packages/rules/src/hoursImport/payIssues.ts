/** The file's amounts, compared with what is paid: totals, salaries and bonuses. */
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import { penceOf, poundsOf } from "../money/pounds.ts";
import { type CheckedHours, issueIf } from "./checkedHours.ts";
import { linePence, recordRateOf, roundingPence, salaryPenceOf } from "./importPay.ts";
import { paidAgain } from "./paidAgain.ts";

function bonusPence(entries: readonly EmployeeEntry[], isDropped: boolean): number {
  return entries
    .filter(({ kind, dropped = false }) => kind === "bonus" && dropped === isDropped)
    .reduce((sum, { amountPence }) => sum + (amountPence ?? 0), 0);
}

/**
 * Asks about a bonus that may be a total: it equals the pay for the hours of other rows, or it stands beside hours
 * and either is at least half of their pay, or its column is the total of other rows. `dropped` amounts are totals
 * for certain, and what stands below "Bonus" never is.
 */
export function bonusIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period, hasTotalColumn } = checked;
  const recordRate = recordRateOf(employee);
  const bonus = bonusPence(entries, false) - sums.extraBonusPence;
  const payAt = (useFile: boolean) =>
    entries.reduce((sum, entry) => sum + linePence(entry, recordRate, useFile), 0);
  // Allow one penny per row, because each row was rounded.
  const isPay = [false, true].some((useFile) => {
    const pence = payAt(useFile);
    return pence > 0 && Math.abs(pence - bonus) <= sums.rowNos.length;
  });
  const pay =
    employee.salaryType === "hourly" ? payAt(false) : salaryPenceOf(employee, period.freq);
  const besideHours = sums.bonusBesideHoursPence;
  const mayBeTotal = hasTotalColumn || besideHours * 2 >= pay;
  const dropped = bonusPence(entries, true);
  // Exports round each row, so a total can differ by a penny a row.
  const isMore = dropped - pay > sums.rowNos.length;
  const issue = (isFound: boolean, pence: number, more: ImportIssue["params"] = {}) =>
    issueIf(isFound && pence > 0, "BONUS_EQUALS_PAY", "warning", {
      amount: poundsOf(pence),
      ...more,
    });
  return [
    ...issue(isPay, bonus),
    ...issue(mayBeTotal && !isPay, besideHours, { differs: true }),
    ...issue(isMore || sums.hasNamedTotal, dropped, {
      dropped: true,
      ...(isMore && { pay: poundsOf(pay), difference: poundsOf(dropped - pay) }),
    }),
  ];
}

/** The columns that aren't imported, but may change the pay. */
export function unpaidColumns({
  employee,
  entries,
  sums,
  period,
}: CheckedHours): ImportIssue["params"][] {
  const { unreadColumns, unreadNumbers, rowNos } = sums;
  if (unreadColumns.size === 0) return [];
  const paid = entries.filter(({ dropped }) => !dropped);
  const again = paidAgain(unreadNumbers, paid, {
    recordRate: recordRateOf(employee),
    salaryPence: salaryPenceOf(employee, period.freq),
    rows: rowNos.length,
  });
  return [...unreadColumns].filter(([header]) => !again.has(header)).map(([, params]) => params);
}

const SALARY = /\bsalary\b/iu;

/** The file has a salary, but not that of the record: the payment would pass over a rise. */
export function salaryIssues({ employee, sums, period }: CheckedHours): ImportIssue[] {
  const { gross, rowNos } = sums;
  const salary = employee.fixedSalary ?? 0;
  const isCompared = gross && SALARY.test(gross.header) && rowNos.length === 1 && salary > 0;
  if (!isCompared || employee.salaryType === "hourly") return [];
  const pay = salaryPenceOf(employee, period.freq);
  const isKnown = [pay, penceOf(salary)].some((pence) => Math.abs(pence - gross.pence) < 100);
  const params = { header: gross.header, file: poundsOf(gross.pence), pay: poundsOf(pay) };
  return issueIf(!isKnown, "PAY_DIFFERS", "warning", { ...params, isSalary: true });
}

const PAID_APART: readonly EmployeeEntry["kind"][] = ["overtime", "holiday"];

/** The file has another total, for example because its rate is newer than the record's. */
export function grossIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period } = checked;
  const { gross, rowNos } = sums;
  const isHourly = employee.salaryType === "hourly";
  if (!gross || !(isHourly || gross.isOfHours || gross.isChosen)) return [];
  // A column that isn't imported explains the difference.
  const isExplained =
    SALARY.test(gross.header) || unpaidColumns(checked).some(({ areBreaks }) => !areBreaks);
  if (isExplained && !gross.isOfHours) return [];
  const recordRate = recordRateOf(employee);
  const salary = salaryPenceOf(employee, period.freq);
  const paid = entries.filter(({ dropped }) => !dropped);
  const amounts = paid.reduce((sum, { amountPence }) => sum + (amountPence ?? 0), 0);
  const payOf = (lines: readonly EmployeeEntry[], useFile: boolean) =>
    lines.reduce((sum, entry) => sum + linePence(entry, recordRate, useFile), 0);
  const tolerance = roundingPence(rowNos.length, recordRate) + salary / 100;
  const isGross = (pence: number) => Math.abs(pence - gross.pence) <= tolerance;
  const isPaid = (useFile: boolean) => {
    const pay = payOf(paid, useFile) + salary;
    // Many files have an amount only beside overtime and holidays.
    const apart = paid.filter(({ kind }) => kind !== "normal");
    const parts = [apart, ...PAID_APART.map((one) => apart.filter(({ kind }) => kind === one))];
    const ofLines = gross.isOfHours ? parts.map((lines) => payOf(lines, useFile)) : [];
    return [pay, pay + amounts, ...ofLines].some((pence) => pence > 0 && isGross(pence));
  };
  const [pay = 0, payAtFileRates = 0] = [false, true].map((useFile) => {
    return payOf(paid, useFile) + salary + (gross.isOfHours ? 0 : amounts);
  });
  // If the file's rates explain the total, they are named already.
  if (payOf(paid, false) + salary === 0 || isPaid(true)) return [];
  return issueIf(true, "PAY_DIFFERS", "warning", {
    header: gross.header,
    file: poundsOf(gross.pence),
    ...(!isPaid(false) && { pay: poundsOf(pay) }),
    ...(payAtFileRates !== pay && { payAtFileRates: poundsOf(payAtFileRates) }),
    ...(gross.isOfHours && { isOfHours: true }),
    ...(paid.length === 0 && { isSalary: true }),
  });
}

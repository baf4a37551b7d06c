/** The file's amounts, compared with what is paid: totals, salaries and bonuses. */
import type { Employee } from "@quorvex/contracts/employee";
import type { EmployeeEntry, ImportIssue } from "@quorvex/contracts/hoursImport";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { rolledUpHolidayPence } from "../../holiday/rolledUpPay.ts";
import { isHoursKind } from "../../hours/hourLines.ts";
import { poundsOf } from "../../money/pounds.ts";
import { sumOf } from "../cells/cellValues.ts";
import { type CheckedHours, issueIf } from "../people/checkedHours.ts";
import { NEW_SALARY, saysSalary } from "../words/harmlessColumns.ts";
import { normHeader } from "../cells/headers.ts";
import {
  amountsPence,
  linesPence,
  recordRateOf,
  roundingPence,
  salaryPenceOf,
} from "../people/importPay.ts";
import {
  isBasicPay,
  isTotalPay,
  namedKind,
  namesMoney,
  TAKEN_OFF,
  withoutKind,
} from "../words/namedKind.ts";
import { paidAgain } from "../beside/paidAgain.ts";

function bonusPence(entries: readonly EmployeeEntry[], isDropped: boolean): number {
  const bonuses = entries.filter(({ kind, dropped = false }) => {
    return dropped === isDropped && (kind === "bonus" || (dropped && kind === "overtimePay"));
  });
  return amountsPence(bonuses);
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
  // A salary's hours have no pay of their own.
  const paid = entries.filter(({ dropped }) => !dropped);
  const payAt = (useFile: boolean) => linesPence(paid, recordRate, useFile);
  // Allow one penny per row, because each row was rounded.
  const isPay = [false, true].some((useFile) => {
    const pence = payAt(useFile);
    return pence > 0 && Math.abs(pence - bonus) <= sums.rowNos.length;
  });
  const pay =
    employee.salaryType === "hourly" ? payAt(false) : salaryPenceOf(employee, period.freq);
  const isSalaried = employee.salaryType !== "hourly" && pay > 0;
  // A salary needs no hours beside it.
  const paidBeside = sums.bonusBesideHoursPence + (isSalaried ? sums.totalOfHoursPence : 0);
  const besideHours = isSalaried && bonus * 2 >= pay ? bonus : Math.min(bonus, paidBeside);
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

const DAYS_OF_HOLIDAY = /^(?:taken ?)?(?:days ?)?(?:taken)?$/u;
const DAYS_WORKED = /^(?:(?:no|number|total) (?:of )?)?days worked$/u;

/** True for "Days worked" beside the hours of these days, and for "Holidays taken" beside a salary. */
function arePaidDays(
  header: string,
  isSalaried: boolean,
  entries: readonly EmployeeEntry[],
  days = 0,
) {
  const rest = normHeader(withoutKind(header));
  return namedKind(header) === "holiday"
    ? isSalaried && days <= 31 && DAYS_OF_HOLIDAY.test(rest) && !namesMoney(header)
    : DAYS_WORKED.test(rest) && entries.some(({ kind }) => kind === "normal");
}

/** "Holidays taken (days): 3" doesn't change a salary, but the record may count these days. */
export function holidayNotes({ employee, entries, sums }: CheckedHours): Map<string, string> {
  const isSalaried = employee.salaryType !== "hourly";
  const found = Array.from(sums.unreadNumbers, ([header, days]) => ({
    header: String(header),
    days,
  }));
  const ofHoliday = found.filter(
    ({ header, days }) =>
      days > 0 && namedKind(header) === "holiday" && arePaidDays(header, isSalaried, entries, days),
  );
  return new Map(ofHoliday.map(({ header, days }) => [`${header}: ${days}`, header]));
}

/** What rolled-up holiday pay comes to at the file's rates: 0 without hours. */
function rolledUpPence(entries: readonly EmployeeEntry[], recordRate: number | null): number {
  const worked = entries.filter(({ kind }) => kind === "normal" || kind === "overtime");
  return rolledUpHolidayPence(linesPence(worked, recordRate, true));
}

/** The columns that aren't imported, but may change the pay. */
export function unpaidColumns(checked: CheckedHours): ImportIssue["params"][] {
  const { employee, entries, sums, period } = checked;
  const { unreadColumns, payColumns, rowNos } = sums;
  const unreadNumbers = new Map(
    [...sums.unreadNumbers].filter(([header]) => payColumns.has(header)),
  );
  const paid = entries.filter(({ dropped }) => !dropped);
  const recordRate = recordRateOf(employee);
  const again = paidAgain(unreadNumbers, paid, {
    recordRate,
    salaryPence: salaryPenceOf(employee, period.freq),
    rows: rowNos.length,
    takenOff: sumOf([...sums.unreadNumbers], ([header, pounds]) =>
      TAKEN_OFF.test(String(header)) ? Math.abs(pounds) : 0,
    ),
  });
  const isSalaried = employee.salaryType !== "hourly";
  const lacksHours = !paid.some(({ kind }) => kind === "normal");
  const isUnpaid = (header: unknown) => lacksHours && sums.salaries.has(header);
  const holidayPence = rolledUpPence(paid, recordRate);
  const isRolledUp = (header: unknown) =>
    holidayPence > 0 &&
    namedKind(String(header)) === "holiday" &&
    Math.abs((unreadNumbers.get(header) ?? 0) * 100 - holidayPence) <=
      roundingPence(rowNos.length, recordRate);
  const { file = 0, pay = 0, newSalary = 0 } = salaryIssues(checked)[0]?.params ?? {};
  const [rise, year] = [Number(file) - Number(pay), Number(newSalary)];
  // "New monthly", "Increase" and "Increase %" beside the new salary.
  const ofRise = year > 0 ? [year / 12, rise, rise / 12, rise / Number(pay)] : [];
  const isOfRise = (header: unknown) =>
    ofRise.some((one) => Math.abs(one - (sums.unreadNumbers.get(header) ?? 0)) < 0.006);
  const isSettled = (header: unknown) =>
    isOfRise(header) ||
    again.has(header) ||
    (employee.holidayBasis === "rolledUp" && isRolledUp(header)) ||
    arePaidDays(String(header), isSalaried, entries, sums.unreadNumbers.get(header)) ||
    // `salaryIssues` compares it.
    (isSalaried && sums.salaries.has(header));
  return [...unreadColumns]
    .filter(([header]) => !isSettled(header))
    .map(([header, params]) => {
      if (isUnpaid(header)) return { ...params, isBasicPay: true };
      const isHolidayPay = namedKind(String(header)) === "holiday" && namesMoney(String(header));
      return isHolidayPay && !isSalaried ? { ...params, isRolledUp: true } : params;
    });
}

/**
 * What the record has for a salary in a file: that of the period, the month or the year, whichever is nearest. Null if they
 * are the same. `extras` are what the file's sum may have on top.
 */
export function otherSalaryPence(
  pence: number,
  employee: Pick<Employee, "salaryType" | "fixedSalary">,
  freq: PayFrequency,
  extras: readonly number[] = [0],
): number | null {
  const salaries = ([freq, "M1", "MA"] as const).map((one) => salaryPenceOf(employee, one));
  const known = salaries.flatMap((salary) => extras.map((extra) => salary + extra));
  const difference = (one: number) => Math.abs(one - pence);
  const [nearest = 0] = known.toSorted((a, b) => difference(a) - difference(b));
  return difference(nearest) < 100 ? null : nearest;
}

/** What a column has for a salary, and what the record has for it. Each of several rows can have all of it, or a part. */
function comparedSalary(
  { pence, rows }: { pence: number; rows: number },
  other: (pence: number) => number | null,
): { file: number; pay: number } {
  const compare = (file: number) => ({ file, pay: other(file) ?? file });
  const [each, sum] = [compare(Math.round(pence / rows)), compare(pence)];
  return Math.abs(sum.file - sum.pay) < Math.abs(each.file - each.pay) ? sum : each;
}

/** In a year, to the pound where a twelfth of that is the same. */
function yearOf(monthPence: number): number {
  const pounds = Math.round((monthPence * 12) / 100) * 100;
  return Math.round(pounds / 12) === monthPence ? pounds : monthPence * 12;
}

/**
 * A rise that the file leaves no doubt about: it has the salary of a year, or "New salary" for a month. A lower sum can be a part of
 * the month's salary.
 */
function newSalaryOf(
  { employee, sums, otherName }: CheckedHours,
  { header, file, pay }: { header: unknown; file: number; pay: number },
): { newSalary?: number } {
  const isOfYear = pay === salaryPenceOf(employee, "MA");
  const isNew = pay === salaryPenceOf(employee, "M1") && NEW_SALARY.test(String(header));
  const yearPence = sums.yearPence ?? (isOfYear ? file : isNew ? yearOf(file) : 0);
  const isOthers =
    otherName ?? [...sums.notes.values()].some(({ code }) => code === "NAME_DIFFERS");
  const isSure = saysSalary(normHeader(header)) && file > pay && yearPence > 0;
  return isSure && !isOthers ? { newSalary: poundsOf(yearPence) } : {};
}

/** The file has a salary, but not that of the record: the payment would pass over a rise. */
export function salaryIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period } = checked;
  const paid = entries.filter(({ dropped }) => !dropped);
  const extraPay = linesPence(paid, null, true) + amountsPence(paid);
  const salaries = [...sums.salaries];
  // "Mileage" that isn't imported is named by itself.
  const unread = sumOf([...sums.unreadNumbers], ([header, pounds]) =>
    sums.salaries.has(header) || isTotalPay(String(header)) ? 0 : pounds * 100,
  );
  if (employee.salaryType === "hourly") {
    const hasHours = paid.some(({ kind }) => isHoursKind(kind));
    const [unpaid] = salaries.find(([, { pence }]) => !hasHours && extraPay + unread < pence) ?? [];
    const isNamed = sums.unreadColumns.has(unpaid);
    const params = { header: unpaid, isBasicPay: true };
    return issueIf(unpaid !== undefined && !isNamed, "COLUMN_NOT_IMPORTED", "warning", params);
  }
  const differences = salaries.flatMap(([header, figure]) => {
    const extras = isBasicPay(String(header)) ? [0] : [0, extraPay];
    const other = (pence: number) => otherSalaryPence(pence, employee, period.freq, extras);
    const { file, pay } = comparedSalary(figure, other);
    const isNew = NEW_SALARY.test(String(header));
    if (file === pay || (!isNew && other(figure.pence - unread) === null)) return [];
    const newSalary = newSalaryOf(checked, { header, file, pay });
    return { header, file: poundsOf(file), pay: poundsOf(pay), isSalary: true, ...newSalary };
  });
  return issueIf(differences.length > 0, "PAY_DIFFERS", "warning", differences[0]);
}

/** The file has another total, for example because its rate is newer than the record's. */
export function grossIssues(checked: CheckedHours): ImportIssue[] {
  const { employee, entries, sums, period } = checked;
  const { gross, rowNos } = sums;
  const isHourly = employee.salaryType === "hourly";
  if (!gross) return [];
  // Another salary, or a column that isn't imported, explains the difference.
  const isExplained =
    (!isHourly && sums.salaries.has(gross.header)) ||
    salaryIssues(checked).length > 0 ||
    unpaidColumns(checked).some(({ areBreaks }) => !areBreaks);
  if (isExplained && !gross.isOfHours) return [];
  const recordRate = recordRateOf(employee);
  const salary = salaryPenceOf(employee, period.freq);
  const paid = entries.filter(({ dropped }) => !dropped);
  const isRolledUp = isHourly && employee.holidayBasis === "rolledUp";
  const amounts = amountsPence(paid) + (isRolledUp ? rolledUpPence(paid, recordRate) : 0);
  const payOf = (useFile: boolean) => salary + linesPence(paid, recordRate, useFile);
  const tolerance = roundingPence(rowNos.length, recordRate) + salary / 100;
  const isGross = (pence: number) => Math.abs(pence - gross.pence) <= tolerance;
  // Many files have an amount only beside overtime and holidays.
  const apart = [["overtime", "holiday"], ["overtime"], ["holiday"]].map((kinds) =>
    paid.filter(({ kind }) => kinds.includes(kind)),
  );
  const isPaid = (useFile: boolean) =>
    // A list of what comes on top of the salary adds up only that.
    (amounts > 0 && Math.abs(amounts - gross.pence) <= rowNos.length) ||
    isGross(linesPence(paid, recordRate, useFile) + amounts) ||
    isGross(payOf(useFile)) ||
    isGross(payOf(useFile) + amounts) ||
    (gross.isOfHours === true &&
      apart.some((lines) => isGross(linesPence(lines, recordRate, useFile))));
  const [pay = 0, payAtFileRates = 0] = [false, true].map((useFile) => {
    return payOf(useFile) + (gross.isOfHours ? 0 : amounts);
  });
  // If the file's rates explain the total, they are named already.
  if (payOf(false) === 0 || isPaid(true)) return [];
  return issueIf(true, "PAY_DIFFERS", "warning", {
    header: gross.header,
    file: poundsOf(gross.pence),
    ...(!isPaid(false) && { pay: poundsOf(pay) }),
    ...(payAtFileRates !== pay && { payAtFileRates: poundsOf(payAtFileRates) }),
    ...(gross.isOfHours && { isOfHours: true }),
    ...(!paid.some(({ kind }) => isHoursKind(kind)) && { isSalary: true }),
  });
}

/** Finds the columns of salaries by their numbers: most people have their own there, whatever the heading says. */
import type { DayRange, PayFrequency } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "../../calendar/days.ts";
import { isHoursKind } from "../../hours/hourLines.ts";
import type { FoundHours } from "./employeeTotals.ts";
import { normHeader } from "../cells/headers.ts";
import { recordRateOf, salaryPenceOf } from "../people/importPay.ts";
import { isBasicPay, isExtraPay, isGrossPay } from "../words/namedKind.ts";
import { otherSalaryPence } from "./payIssues.ts";
import { mostUsualHours } from "../cells/usualHours.ts";

type Person = Pick<FoundHours, "employee" | "sums">;

/** In pence: each of several rows can have the whole salary, or a part of it. */
function readings({ sums }: Person, header: unknown): number[] {
  const { pence = 0, rows = 1 } = sums.figures.get(header) ?? {};
  return [pence / rows, pence];
}

function areSalaries(people: readonly Person[], header: unknown, freq: PayFrequency): boolean {
  const own = people.filter((person) =>
    readings(person, header).some((sum) => otherSalaryPence(sum, person.employee, freq) === null),
  );
  return own.length * 2 >= people.length && !isExtraPay(String(header));
}

/** "Gross pay" is compared with the salary if nothing else is, whoever else has theirs there. */
function settleGross({ sums }: Person): void {
  const { gross, salaries } = sums;
  const isAlone = gross && salaries.size === 0 && !sums.pays(gross.header);
  if (isAlone && (gross.isChosen || isGrossPay(gross.header))) sums.takeAsPay(gross.header);
  // "January pay" beside the new salary of a year.
  const months = Array.from(salaries.values(), ({ pence }) => pence / 12);
  if (gross && months.some((month) => Math.abs(month - gross.pence) < 1)) sums.settle(gross.header);
}

const OTHER_PERIOD = /\b(?:annual|from|new|weekly|yearly)\b/iu;

/**
 * £1,560.00 below "Basic pay" or "Wages" are 104 hours at £15.00. Other hours than quarters may have another rate, and 150 can be
 * the hours themselves, so they are left to the clerk. Beside a bonus, the file may only work that out, unless it has the gross pay,
 * too.
 */
function settleHourly({ sums, employee }: Person, days: number): void {
  const most = mostUsualHours(days);
  const isNamedBasic = (header: unknown) =>
    isBasicPay(String(header)) && !OTHER_PERIOD.test(String(header));
  // Beside "Basic pay", "Wages" can have the bonus, too.
  const isAlsoTotal = [...sums.salaries.keys()].some(isNamedBasic);
  const isBasic = (header: unknown) =>
    isNamedBasic(header) || (!isAlsoTotal && normHeader(header) === "wages");
  const rate = recordRateOf(employee);
  const basic = [...sums.salaries].find(([header]) => isBasic(header))?.[1];
  const hours = rate && basic?.rows === 1 && basic.pence > most * 100 ? basic.pence / rate : 0;
  const arePlain = hours > 0 && hours <= most && Number.isInteger(hours * 4);
  const hasGross = sums.gross !== undefined && !isBasic(sums.gross.header);
  const entries = sums.entries();
  const isAlone = entries.every(({ kind }) => kind !== "normal" && (hasGross || isHoursKind(kind)));
  if (arePlain && isAlone) sums.addNormalHours(hours);
}

/** What stands in a column of salaries is compared with the pay, and never paid on top of it. */
export function settleSalaries(
  everybody: readonly Person[],
  { freq, start, end }: DayRange & { freq: PayFrequency },
): void {
  const salaryOf = ({ employee }: Person) => salaryPenceOf(employee, freq);
  const salaried = everybody.filter((person) => salaryOf(person) > 0);
  const others = everybody.filter((person) => salaryOf(person) === 0);
  for (const header of new Set(salaried.flatMap(({ sums }) => [...sums.figures.keys()]))) {
    const people = salaried.filter(({ sums }) => sums.figures.has(header));
    const isSalary = areSalaries(people, header, freq);
    for (const person of people) {
      const [each = 0] = readings(person, header);
      // A bonus as large as a salary has a heading that says so.
      const isMore = person.sums.pays(header) && each >= salaryOf(person);
      if (isSalary || isMore) person.sums.takeAsPay(header);
    }
    // Others have there what their hours come to. Without hours, an amount is paid as it stands.
    for (const { sums } of isSalary ? others : []) {
      const hasHours = sums.entries().some(({ kind }) => isHoursKind(kind));
      if (sums.salaries.size === 0 && (hasHours || !sums.pays(header))) sums.takeAsPay(header);
    }
  }
  for (const person of everybody) settleGross(person);
  for (const person of others) settleHourly(person, daysBetween(start, end) + 1);
}

/**
 * What everybody should have got. Of the product's rules the ledger knows only the calendar: each working day of an
 * employment is paid once, what was typed is paid as typed, and tax and National Insurance follow their published
 * formulas. Amounts are pence. They are compared to date, so that a day which two payments look right about is still
 * paid only once.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { periodNumber, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { loanOn, nicsOn, taxOn } from "./deductions.ts";
import type { BasicPay, Event, Group, Item, Person } from "./story.ts";

/** One person's payment in a run. */
export interface Payslip {
  who: number;
  gross: number;
  typed: Readonly<Partial<Record<Item, number>>>;
  sickPay: number;
  leavePay: number;
  tax: number;
  ni: number;
  employerNi: number;
  loan: number;
  /** The names of the warnings that the review had for this payment. */
  warnings: readonly string[];
}

export interface PaidRun {
  group: Group;
  payday: Day;
  payslips: readonly Payslip[];
  /** Who was refused, and the code. */
  refused: ReadonlyMap<number, string>;
}

export interface Fault {
  who: number;
  payday: Day;
  what: string;
  expected: number | string;
  found: number | string;
  warnings: readonly string[];
}

interface Sickness {
  start: Day;
  end: Day | null;
  awe: number;
}

interface Account {
  person: Person;
  pay: BasicPay;
  lastDay: Day | null;
  taxCode: string;
  /** The tax year in which the code has a week 1 or month 1 basis. The next year begins without one (HMRC, P9X). */
  nonCumulativeIn: number | null;
  sickness: Sickness[];
  maternity: { start: Day; end: Day; awe: number } | null;
  typed: { payday: Day; item: Item; pence: number }[];
  /** The basic pay of each period that was due, as the record had it when it was paid. */
  periods: Map<Day, { range: DayRange; pay: BasicPay }>;
  payments: { payday: Day; payslip: Payslip }[];
  /** Differences that a review has explained, or that were reported: the clerk settles them by hand. */
  settled: { basicPay: number; sickPay: number; leavePay: number };
  /** The last day on which the office entered something about this person. */
  touched: Day;
}

const SSP_WEEKLY = 12_325;
const LEAVE_WEEKLY = 19_432;
/** Each payment rounds the share of its absent days once, and hours are rounded to a hundredth before they are paid. */
const ROUNDING = { fixed: 2, hourly: 10 };

/** The next payment makes up for what these leave out. */
const POSTPONED = ["waitingSickDays"];

/** Which warnings explain a difference in which amount. */
const EXPLANATIONS: Readonly<Record<string, readonly string[]>> = {
  "basic pay": [
    "overpay",
    "missed",
    "rejected",
    "sickHoursLeft",
    "endedSickness",
    "paidAfterLeaving",
  ],
  "sick pay": ["endedSickness"],
};

const sum = (amounts: readonly number[]) => amounts.reduce((all, one) => all + one, 0);

function isWorkingDay(day: Day): boolean {
  const weekday = new Date(`${day}T00:00:00Z`).getUTCDay();
  return weekday > 0 && weekday < 6;
}

function workingDays({ start, end }: DayRange): Day[] {
  const days: Day[] = [];
  for (let day = start; day <= end; day = addDays(day, 1)) if (isWorkingDay(day)) days.push(day);
  return days;
}

function isEmployed({ person, lastDay }: Account, day: Day): boolean {
  return day >= person.startedOn && (lastDay === null || day <= lastDay);
}

function sicknessOn({ sickness }: Account, day: Day): Sickness | undefined {
  return sickness.find(({ start, end }) => day >= start && (end === null || day <= end));
}

function isOnLeave({ maternity }: Account, day: Day): boolean {
  return maternity !== null && day >= maternity.start && day <= maternity.end;
}

/** A period's basic pay for this share of its working days. */
function shareOf(pay: BasicPay, group: Group, days: number, all: number): number {
  if (pay.type === "hourly") {
    return Math.round((Math.round((pay.hours * 100 * days) / all) * pay.rate * 100) / 100);
  }
  const whole = Math.round((pay.yearly * 100) / (group === "M1" ? 12 : 52));
  return Math.round((whole * days) / all);
}

/** The basic pay of all periods so far, without the days on which somebody was absent or not employed. */
function basicPayDue(account: Account): number {
  const { person, periods } = account;
  return sum(
    [...periods.values()].map(({ range, pay }) => {
      const all = workingDays(range);
      const worked = all.filter(
        (day) => isEmployed(account, day) && !sicknessOn(account, day) && !isOnLeave(account, day),
      );
      return shareOf(pay, person.group, worked.length, all.length);
    }),
  );
}

/** Statutory sick pay from April 2026 on: every working day, a fifth of the week's rate. */
function sickPayDue(account: Account): number {
  const weeks = new Map<Day, number>();
  for (const { range } of account.periods.values()) {
    for (const day of workingDays(range).filter((one) => isEmployed(account, one))) {
      const sickness = sicknessOn(account, day);
      if (!sickness) continue;
      const sunday = addDays(day, -new Date(`${day}T00:00:00Z`).getUTCDay());
      const rate = Math.min(SSP_WEEKLY, sickness.awe * 0.8);
      weeks.set(sunday, (weeks.get(sunday) ?? 0) + rate / 5);
    }
  }
  return sum([...weeks.values()].map((pence) => Math.ceil(pence - 1e-6)));
}

/** Six weeks at 90% of the earnings, and then at the flat rate if that is less. A day is a seventh of a week. */
function leavePayDue({ maternity, periods }: Account): number {
  const until =
    [...periods.values()]
      .map(({ range }) => range.end)
      .toSorted()
      .at(-1) ?? "";
  let pence = 0;
  if (!maternity) return 0;
  for (let week = 0; week < 39; week += 1) {
    const start = addDays(maternity.start, week * 7);
    const days = Math.min(7, daysBetween(start, until) + 1);
    if (days <= 0) break;
    const high = maternity.awe * 0.9;
    const rate = week < 6 ? high : Math.min(high, LEAVE_WEEKLY);
    pence += Math.ceil((rate * days) / 7 - 1e-6);
  }
  return pence;
}

const basicPayOf = ({ gross, typed, sickPay, leavePay }: Payslip) =>
  gross -
  sickPay -
  leavePay -
  sum([typed.bonus ?? 0, typed.overtimePay ?? 0, typed.commission ?? 0]);

export function openLedger() {
  const accounts = new Map<number, Account>();

  /** Something that the office enters. */
  function enter(event: Event): void {
    if (event.kind === "payday") return;
    if (event.kind === "hired") {
      const { person, who, day } = event;
      accounts.set(who, {
        person,
        pay: person.pay,
        lastDay: null,
        taxCode: person.declaration === "C" ? "BR" : "1257L",
        nonCumulativeIn: person.declaration === "B" ? taxYearOf(day).startYear : null,
        sickness: [],
        maternity: null,
        typed: [],
        periods: new Map(),
        payments: [],
        settled: { basicPay: 0, sickPay: 0, leavePay: 0 },
        touched: day,
      });
      return;
    }
    const account = accounts.get(event.who);
    if (!account) return;
    account.touched = event.day;
    const { sickness } = account;
    switch (event.kind) {
      case "left":
        account.lastDay = event.lastDay;
        break;
      case "newPay":
        account.pay = event.pay;
        break;
      case "newTaxCode":
        account.taxCode = event.code;
        account.nonCumulativeIn = event.isNonCumulative ? taxYearOf(event.day).startYear : null;
        break;
      case "sick":
      case "notSick":
        account.sickness = sickness.filter(({ start }) => start !== event.start);
        if (event.kind === "sick") {
          account.sickness.push({ start: event.start, end: event.end, awe: event.awe });
        }
        break;
      case "maternity":
        account.maternity = {
          start: event.start,
          end: addDays(event.start, 39 * 7 - 1),
          awe: event.awe,
        };
        break;
      case "typed": {
        const { payday, item, pounds } = event;
        account.typed.push({ payday, item, pence: Math.round(pounds * 100) });
        break;
      }
    }
  }

  function judgePayment(account: Account, payslip: Payslip, payday: Day): Fault[] {
    const { person, pay, payments, periods, settled } = account;
    const { group } = person;
    const { who, warnings } = payslip;
    const range = periodRange(payday, group);
    periods.set(range.start, { range, pay });
    payments.push({ payday, payslip });
    const faults: Fault[] = [];
    const compare = (what: string, expected: number, found: number, tolerance = 0) => {
      const explanations = [...(EXPLANATIONS[what] ?? []), ...POSTPONED];
      const isExplained = explanations.some((name) => warnings.includes(name));
      if (Math.abs(expected - found) > tolerance && !isExplained) {
        faults.push({ who, payday, what, expected, found, warnings });
      }
      return warnings.some((name) => POSTPONED.includes(name)) ? 0 : expected - found;
    };

    const all = payments.map(({ payslip: one }) => one);
    const paidBefore = all.slice(0, -1);
    const dueNow = (due: number, paid: number[], settledBefore: number) =>
      due - sum(paid) - settledBefore;
    settled.basicPay += compare(
      "basic pay",
      dueNow(basicPayDue(account), paidBefore.map(basicPayOf), settled.basicPay),
      basicPayOf(payslip),
      ROUNDING[pay.type],
    );
    settled.sickPay += compare(
      "sick pay",
      dueNow(
        sickPayDue(account),
        paidBefore.map(({ sickPay }) => sickPay),
        settled.sickPay,
      ),
      payslip.sickPay,
      ROUNDING.fixed,
    );
    settled.leavePay += compare(
      "leave pay",
      dueNow(
        leavePayDue(account),
        paidBefore.map(({ leavePay }) => leavePay),
        settled.leavePay,
      ),
      payslip.leavePay,
      ROUNDING.fixed,
    );
    for (const item of ["bonus", "overtimePay", "commission", "courtOrder"] as const) {
      const typed = account.typed.filter((one) => one.payday === payday && one.item === item);
      compare(item, sum(typed.map(({ pence }) => pence)), payslip.typed[item] ?? 0);
    }

    const year = taxYearOf(payday).startYear;
    const ofYear = payments.filter((one) => taxYearOf(one.payday).startYear === year);
    const ofPeriod = ofYear.filter((one) => one.payday >= range.start && one.payday <= range.end);
    const total = (some: typeof payments, of: (one: Payslip) => number) =>
      sum(some.map((one) => of(one.payslip)));
    const pays = ({ gross }: Payslip) => gross;

    const periodNo = periodNumber(payday, group);
    const isAlone = account.nonCumulativeIn === year || periodNo > 52;
    const taxed = isAlone ? [payslip] : ofYear.map((one) => one.payslip);
    const taxDue =
      taxOn(sum(taxed.map(pays)), account.taxCode, group, isAlone ? 1 : periodNo) -
      sum(taxed.slice(0, -1).map(({ tax }) => tax));
    // No payment loses more than half to tax (PAYE Regulations 2003, reg. 2 and 23).
    compare("tax", Math.min(taxDue, Math.floor(payslip.gross / 2)), payslip.tax, 1);
    const earnings = person.isDirector ? ofYear : ofPeriod;
    const nics = nicsOn(total(earnings, pays), person.letter, person.isDirector ? "year" : group);
    compare(
      "NI",
      nics.employee,
      total(earnings, ({ ni }) => ni),
      1,
    );
    compare(
      "employer's NI",
      nics.employer,
      total(earnings, ({ employerNi }) => employerNi),
      1,
    );
    const loan = person.loan ? loanOn(total(ofPeriod, pays), person.loan, group) : 0;
    compare(
      "student loan",
      loan,
      total(ofPeriod, (one) => one.loan),
    );
    return faults;
  }

  /** Judges the payments of a run that counts, and who is missing from it. */
  function judge({ group, payday, payslips, refused }: PaidRun): Fault[] {
    const range = periodRange(payday, group);
    return [...accounts].flatMap(([who, account]): Fault[] => {
      const payslip = payslips.find((one) => one.who === who);
      if (payslip) return judgePayment(account, payslip, payday);
      const isDue =
        account.person.group === group &&
        workingDays(range).some((day) => isEmployed(account, day)) &&
        !refused.has(who);
      return isDue
        ? [{ who, payday, what: "payment", expected: "one", found: "none", warnings: [] }]
        : [];
    });
  }

  /** The share of the period's basic pay for the days of the employment, as the clerk types it. */
  function partPay(who: number, payday: Day): { salary: number } | { workingHours: number } | null {
    const account = accounts.get(who);
    if (!account) return null;
    const { pay, person } = account;
    const all = workingDays(periodRange(payday, person.group));
    const days = all.filter((day) => isEmployed(account, day)).length;
    return pay.type === "fixed"
      ? { salary: shareOf(pay, person.group, days, all.length) / 100 }
      : { workingHours: Math.round((pay.hours * 100 * days) / all.length) / 100 };
  }

  return { enter, judge, partPay };
}
export type Ledger = ReturnType<typeof openLedger>;

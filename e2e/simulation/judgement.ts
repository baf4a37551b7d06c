/** Compares one payment with what is due, with everything that was paid before. Amounts are pence. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, daysBetween } from "@quorvex/rules/calendar/days";
import { periodNumber, periodRange } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { WarningName } from "../../apps/desktop/src/features/payRunWizard/warnings/warnings.ts";
import {
  type Account,
  basicPayDue,
  isEmployed,
  isInPlaceOfSalary,
  isPaidElsewhere,
  leavePayDue,
  shareOf,
  sicknessBeforeLeaves,
  sicknessOn,
  sickPayDue,
  sum,
  paidDays,
  payOfHours,
  payOfPeriod,
  usualPayOnLeave,
  workingDays,
} from "./account.ts";
import { loanOn, nicsOn, taxOn } from "./deductions.ts";
import { employeeContribution, employerContribution, taxableOf } from "./pension.ts";
import { type BasicPay, type Item, ITEMS } from "./story.ts";

/** Pay, tax and the employee's NICs of a tax year, as a form has them. */
export interface YearFigures {
  pay: number;
  tax: number;
  ni: number;
}

interface UnusedHours {
  start: Day;
  hours: number;
}

interface Reported {
  pay: number;
  tax: number;
  /** True if the FPS has the day of leaving. */
  hasLeft: boolean;
  isAfterLeaving: boolean;
  toDate: YearFigures;
  /** Statutory pay of leaves, with that of other software. */
  leavePayToDate: number;
}

/** One person's payment in a run. */
export interface Payslip {
  who: number;
  gross: number;
  extras: Readonly<Partial<Record<Item, number>>>;
  holidayPay: number;
  sickPay: number;
  leavePay: number;
  tax: number;
  ni: number;
  employerNi: number;
  loan: number;
  /** The employee's part as it was taken off the pay, and the employer's. */
  pension: number;
  employerPension: number;
  periodsCovered: number;
  earlierSickDays: {
    /** They are left to the next payment. */
    waiting: readonly Day[];
    /** Their sick pay is paid now, and no salary comes off for them. */
    withoutDeduction: readonly Day[];
    /** They are left to the clerk. */
    named: readonly Day[];
    /** They were paid as sick days, and aren't any. */
    removed: readonly Day[];
  };
  /** An extra payment in a period that had one. It has no sick pay. */
  isExtra: boolean;
  /** True if the clerk typed a salary or hours other than the usual ones. */
  hasTypedPay: boolean;
  /** What the run's FPS reports for this payment, and for the year to date. */
  reported: Reported | null;
  /** The salary that the program worked out. Null for hours. */
  usualSalary: number | null;
  /** What the program asked about this payment before the clerk changed anything. */
  questions: readonly string[];
  /** The warnings that the review had for this payment, each with the sum that its text names, or 0. */
  warnings: ReadonlyMap<string, number>;
  /** The hours from the phone that the review names, with the first day of their period. */
  unusedHours: readonly UnusedHours[];
}

export interface Fault {
  who: number;
  payday: Day;
  what: string;
  expected: number | string;
  found: number | string;
  warnings: readonly string[];
}

export interface Paid {
  payday: Day;
  payslip: Payslip;
  /** What was known of sickness by then. */
  sickness: Account["sickness"];
  /** True for a payment between the paydays. */
  isBetween: boolean;
}

export interface Judged extends Account {
  payments: Paid[];
  /** See `lateChange`. */
  late: number;
  /** The sick pay of days after a leaving that the office has entered since. */
  lateSickPay: number;
  /** What a warning may say of sick days that it leaves to the clerk. */
  leftToClerk: Readonly<Record<string, number>>;
  /** What the hours of sick days were more than the payments since have had. It comes off after the sickness. */
  sickHoursLeft: number;
  /** Days that weren't sick days after all, and about which the next payment asks. */
  askedNext: readonly Day[];
  /** The payday that couldn't have this person's basic pay, as its run said. The next payment has it too. */
  unpaidOn: Day | null;
  /** Paydays on which nothing is due. */
  withoutWork: Set<Day>;
  /** Paydays whose run left this person out by mistake. */
  forgotten: Set<Day>;
  /** Paydays without a salary. */
  unpaid: Set<Day>;
  /** The pay of the last payment that had a salary by the record, or whose review named a new one. */
  seenPay: BasicPay | null;
  /** What a court takes off every payday's net pay. */
  standingOrder: { from: Day; pence: number } | null;
  /** When the office last entered something about this person. */
  touched: Day;
  /** Differences that a review has explained, or that were reported: the clerk settles them by hand. */
  settled: Record<"basic pay" | "sick pay" | "leave pay", number>;
}

/** 5.6 weeks of holiday for 46.4 weeks of work (Working Time Regulations 1998, reg. 16A). */
const ROLLED_UP = 0.1207;

/** A payment rounds the share of the absent days of each period once. Late notes can bring those of three. */
const ROUNDING = 3;

/** Hours are rounded to a hundredth before they are paid: those that were worked, or those to take off. */
function roundingOf({ periods }: Account): number {
  const rates = [...periods.values()].map(({ pay }) => (pay.type === "hourly" ? pay.rate : 0));
  return ROUNDING + Math.ceil(2 * Math.max(0, ...rates));
}

/** Questions about the days that a payment is for. Only the clerk knows the answer, so a sum in them is a guess. */
const ABOUT_DAYS = [
  "started",
  "leaver",
  "newFrequency",
  "leaveOnTop",
  "lateLeave",
  "leaveEnded",
  "payBesideLeave",
  "onlyPayment",
  "keptHours",
] satisfies readonly WarningName[];
export const isAboutDays = (name: string) => ABOUT_DAYS.some((one) => one === name);

/**
 * Sick days come off a salary that was entered too, each by its share of the period. What was entered beside a leave is for
 * fewer days, so that a day's part of it is at least that of the usual salary.
 */
function sickPartOfEntered(account: Account): number {
  const period = [...account.periods.values()].at(-1);
  if (!period) return 0;
  const { entered = 0, range, weekdays, pay, group } = period;
  const all = paidDays(range, weekdays);
  const sick = all.filter((day) => isEmployed(account, day) && sicknessOn(account, day));
  const isBesideLeave = account.leaves.some(
    ({ type, start, end }) => isInPlaceOfSalary(type) && start <= range.end && end >= range.start,
  );
  const whole = isBesideLeave ? Math.max(entered, shareOf(pay, group, 1, 1)) : entered;
  return (whole * sick.length) / all.length;
}

/** Whether the last payment had the hours of the days after its payday, only the clerk knows. */
function sickHoursAfterPayday({ periods, payments, ...account }: Judged): number {
  const [before] = [...periods.values()].slice(-2);
  const lastPayday = payments.at(-2)?.payday;
  if (before?.pay.type !== "hourly" || before.entered !== undefined || !lastPayday) return 0;
  const { range, weekdays, pay, group } = before;
  const sick = workingDays({ start: addDays(lastPayday, 1), end: range.end }, weekdays).filter(
    (day) => sicknessOn({ ...account, periods }, day),
  );
  return shareOf(pay, group, sick.length, paidDays(range, weekdays).length);
}

/**
 * The most that the hours of a period can change which the employer entered on the phone and the payment leaves out. What
 * is owed for them is left to the clerk, also for the sick days of that period.
 */
function payOfUnusedHours({ periods, phoneHours }: Account, { start, hours }: UnusedHours): number {
  const { pay, group } = periods.get(start) ?? {};
  if (!pay || !group || phoneHours.get(start) !== hours) return 0;
  const entered = pay.type === "hourly" ? shareOf({ ...pay, hours }, group, 1, 1) : 0;
  return Math.max(entered, shareOf(pay, group, 1, 1));
}

/** True if some of these amounts add up to the difference. A warning can name again what is settled already. */
function isSumOf(difference: number, amounts: readonly number[], tolerance: number): boolean {
  return (
    Math.abs(difference) <= tolerance ||
    amounts.some((one, index) =>
      isSumOf(difference - one, amounts.slice(index + 1), tolerance + ROUNDING),
    )
  );
}

/** The last part has the odd pennies. */
function equalParts(pence: number, count: number): number[] {
  const part = Math.floor(pence / count);
  return Array.from({ length: count }, (_, index) =>
    index === count - 1 ? pence - part * index : part,
  );
}

export const basicPayOf = ({ gross, extras, holidayPay, sickPay, leavePay }: Payslip) =>
  gross -
  holidayPay -
  sickPay -
  leavePay -
  sum([extras.bonus ?? 0, extras.overtimePay ?? 0, extras.commission ?? 0]);

const NOTHING: YearFigures = { pay: 0, tax: 0, ni: 0 };

/** What the payroll software before this one has paid in the tax year. */
function openingOf({ person: { opening } }: Account, year: number): YearFigures {
  if (!opening || year !== taxYearOf(opening.lastPayday).startYear) return NOTHING;
  const [pay, tax, ni] = [opening.pay, opening.tax, opening.ni].map((one) => Math.round(one * 100));
  return { pay: pay ?? 0, tax: tax ?? 0, ni: ni ?? 0 };
}

/** What counts towards the year's tax beside the payments: a P45's figures, if the person left in the same tax year. */
function earlierPayOf(account: Account, year: number): YearFigures {
  const { p45 } = account.person;
  if (!p45 || taxYearOf(p45.lastDay).startYear !== year) return openingOf(account, year);
  return { pay: Math.round(p45.pay * 100), tax: Math.round(p45.tax * 100), ni: 0 };
}

/** What this employer has paid and deducted in the year, with the figures of other software. */
export function yearFigures(account: Judged, year: number): YearFigures {
  const ofYear = account.payments.filter((one) => taxYearOf(one.payday).startYear === year);
  const all = ofYear.map(({ payslip }) => payslip);
  const opening = openingOf(account, year);
  return {
    pay: opening.pay + sum(all.map((one) => taxableOf(one, account.person.pension))),
    tax: opening.tax + sum(all.map(({ tax }) => tax)),
    ni: opening.ni + sum(all.map(({ ni }) => ni)),
  };
}

/** The statutory pay of leaves, with that of other software. */
function leavePayOfYear({ payments, person: { opening } }: Judged, year: number): number {
  const ofYear = payments.filter((one) => taxYearOf(one.payday).startYear === year);
  const isOpened = opening && taxYearOf(opening.lastPayday).startYear === year;
  const elsewhere = isOpened ? (opening.leave?.pounds ?? 0) : 0;
  return Math.round(elsewhere * 100) + sum(ofYear.map(({ payslip }) => payslip.leavePay));
}

/** True if somebody was sick between the last payday elsewhere and the first period here, and this is the first payment. */
function isSickAtMove(account: Judged): boolean {
  const { person, payments, since, weekdays } = account;
  if (!person.opening || payments.length > 1) return false;
  const between = { start: addDays(person.opening.lastPayday, 1), end: addDays(since, -1) };
  return workingDays(between, weekdays).some(
    (day) => isEmployed(account, day) && isPaidElsewhere(account, day),
  );
}

/** Whatever was entered before the last few payments is settled. */
const SETTLING_PAYMENTS = 3;

/** Warnings about the whole run, which people can have without a change of their own. */
const OF_THE_RUN = ["notInFile", "missed", "rejected", "phoneHours"];

/** A review that names everybody names nobody, so an ordinary payment has no warning. */
function needlessWarnings(account: Judged, { warnings }: Payslip): string[] {
  const { touched, leaves, payments } = account;
  // Payments that cover several periods leave the sick days to the next.
  const settling = payments.filter(({ payslip }) => payslip.periodsCovered === 1);
  const settledOn = settling.at(-1 - SETTLING_PAYMENTS)?.payday ?? "";
  const isAbsent = [...sicknessBeforeLeaves(account), ...leaves].some(
    ({ end }) => end === null || end >= settledOn,
  );
  return touched >= settledOn || isAbsent
    ? []
    : [...warnings.keys()].filter((name) => !OF_THE_RUN.includes(name));
}

/**
 * Most employers pay calendar months. They aren't asked about a start, a leaving or a leave at the edge of a month, which
 * changes no payment.
 */
function needlessQuestions(account: Judged, payslip: Payslip): string[] {
  const { questions, warnings, earlierSickDays } = payslip;
  // There is no sick pay for days of a leave, so what was paid for them is in question.
  if (earlierSickDays.removed.length > 0) return [];
  const { employer, group, pay, late, periods, payments } = account;
  // A payday up to the 17th can be for the month before.
  const isLate = Number(payments.at(-1)?.payday.slice(8)) > 17;
  const isCalendarMonth = employer.salaryFor === "this month" && group === "M1" && isLate;
  const [own, ...before] = [...periods.values()].toReversed();
  // Hours can be for other days.
  const isKnown = before
    .slice(0, 2)
    .every((one) => one.entered === undefined && one.pay.type === "fixed");
  if (!own || !isCalendarMonth || pay.type !== "fixed" || late !== 0 || !isKnown) return [];
  const everyDay = { ...account, sickness: [], byHand: new Map(), waitingDays: new Set<Day>() };
  const isWhole =
    payments.length === 1 &&
    before.every((one) => payOfPeriod(everyDay, one) === 0) &&
    payOfPeriod(everyDay, { ...own, entered: undefined }) === shareOf(pay, group, 1, 1);
  // Leave pay alone has nothing to take off, so the first salary after the leave asks once more.
  const asked = payments.filter(({ payslip: { warnings: said } }) => said.has("lateLeave"));
  const isAskedAgain = asked.length === 2 && payslip.leavePay === 0;
  const needless = [...(isAskedAgain ? [] : ["lateLeave"]), ...(isWhole ? ["started"] : [])];
  return [...questions, ...warnings.keys()].filter((name) => needless.includes(name));
}

/** A payment, and those before it in its tax year and its pay period. */
class Judgement {
  readonly faults: Fault[] = [];
  readonly #account: Judged;
  readonly #payslip: Payslip;
  readonly #payday: Day;
  readonly #isBetween: boolean;
  readonly #hadSickHoursLeft: boolean;

  constructor(account: Judged, { payday, payslip, isBetween }: Paid) {
    this.#account = account;
    this.#isBetween = isBetween;
    this.#hadSickHoursLeft = account.sickHoursLeft < 0;
    this.#payslip = payslip;
    this.#payday = payday;
  }

  /** What the review says is still owed, and as a negative amount what was paid too much. */
  #named(): number[] {
    const { warnings, hasTypedPay } = this.#payslip;
    const account = this.#account;
    const amounts = [
      warnings.has("sickDaysOffTypedSalary") ? sickPartOfEntered(account) : 0,
      hasTypedPay || basicPayOf(this.#payslip) === 0 ? -sickHoursAfterPayday(account) : 0,
    ];
    return amounts.filter((pence) => pence !== 0);
  }

  #isExplained(what: string, expected: number, found: number, tolerance: number): boolean {
    const { warnings, unusedHours } = this.#payslip;
    // A column of a file that nobody has mapped is left out as a whole.
    if (what === "overtimePay") return found === 0 && warnings.has("leftOut");
    if (what === "sick pay") {
      // The sick pay that the clerk enters by hand uses up its week's rate too.
      const byHand = warnings.get("sickDaysByHand") ?? 0;
      return Math.abs(found - expected) <= (found > expected ? this.#account.lateSickPay : byHand);
    }
    if (what === "basic pay") {
      // The clerk agrees with the employee how to settle what is more than this payment has.
      if (this.#isLate(expected - found, tolerance)) return true;
      // Nothing can come off a last payment that has nothing left.
      if (expected < 0 && found === 0 && this.#payslip.reported?.hasLeft) return true;
    }
    const leftToClerk = sum(unusedHours.map((one) => payOfUnusedHours(this.#account, one)));
    return (
      what === "basic pay" && isSumOf(expected - found, this.#named(), tolerance + leftToClerk)
    );
  }

  #isLate(difference: number, tolerance: number): boolean {
    const { late, periods } = this.#account;
    const { questions, warnings } = this.#payslip;
    // Nothing tells the program of HMRC's months. The clerk knows what the last payment had too much.
    const hasNothingLeft =
      this.#account.employer.salaryFor === "tax month" && basicPayOf(this.#payslip) === 0;
    // Pay that is typed for a month on leave is for the days before, so the clerk has thought of the leave.
    const own = [...periods.values()].at(-1);
    const isBeforeLeave =
      own?.entered !== undefined &&
      payOfPeriod(this.#account, { ...own, entered: undefined }) === 0;
    const isKnown =
      hasNothingLeft || isBeforeLeave || [...questions, ...warnings.keys()].some(isAboutDays);
    return isKnown && difference * late > 0 && Math.abs(difference) <= Math.abs(late) + tolerance;
  }

  /** Returns the difference. */
  #compare(what: string, expected: number, found: number, tolerance = 0): number {
    const isEqual = Math.abs(expected - found) <= tolerance;
    if (!isEqual && !this.#isExplained(what, expected, found, tolerance)) {
      this.#blame(what, expected, found);
    }
    return expected - found;
  }

  #blame(what: string, expected: number | string, found: number | string): void {
    const { who, warnings } = this.#payslip;
    const named = [...warnings].map(([name, pence]) => (pence ? `${name} (${pence})` : name));
    this.faults.push({ who, payday: this.#payday, what, expected, found, warnings: named });
  }

  /** Returns the difference. */
  #compareToDate(
    what: "basic pay" | "sick pay" | "leave pay",
    due: number,
    amountOf: (one: Payslip) => number,
    tolerance = ROUNDING,
  ): number {
    const { payments, settled } = this.#account;
    const before = payments.slice(0, -1).map(({ payslip }) => amountOf(payslip));
    const dueNow = due - sum(before) - settled[what];
    // A payment that covers several periods leaves their sick days to the next. An extra payment has no statutory pay, and a
    // bonus alone settles nothing.
    const { periodsCovered, isExtra } = this.#payslip;
    const isSick = this.#account.sickness.length > 0;
    const isBonus = isExtra && basicPayOf(this.#payslip) === 0;
    const isLeftOut = isBonus || (isExtra && what !== "basic pay");
    if (isLeftOut || (periodsCovered > 1 && isSick)) return 0;
    // More sick hours than this payment has come off the next ones without sick days, which ask until nothing is left.
    const { pay, late, sickHoursLeft } = this.#account;
    const { questions, warnings, unusedHours } = this.#payslip;
    const isAsked = questions.includes("keptHours");
    const ofSickHours = dueNow - Math.min(0, late);
    const isSickHours =
      (pay.type === "hourly" || isAsked || sickHoursLeft < 0) &&
      ofSickHours < -tolerance &&
      // Those are the clerk's to settle.
      unusedHours.length === 0 &&
      (late === 0 || this.#isLate(late, tolerance));
    if (what === "basic pay" && isSickHours && amountOf(this.#payslip) === 0) {
      this.#account.sickHoursLeft = ofSickHours;
      settled[what] += dueNow - ofSickHours;
      return 0;
    }
    // The sickness can have been deleted since the program asked.
    const isOpen = !isAsked || warnings.has("endedSickness");
    const left = what === "basic pay" && isOpen ? this.#account.sickHoursLeft : 0;
    if (left < 0 && Math.abs(dueNow - left - amountOf(this.#payslip)) <= tolerance) {
      if (this.#payslip.sickPay > 0 || isExtra) return 0;
      // It is a part of the pay that the clerk checks.
      if (warnings.has("endedSickness")) {
        settled[what] += left;
        this.#account.sickHoursLeft = 0;
        return 0;
      }
    }
    if (what === "basic pay") this.#account.sickHoursLeft = 0;
    const difference = this.#compare(what, dueNow, amountOf(this.#payslip), tolerance);
    settled[what] += difference;
    return difference;
  }

  pay(): void {
    const account = this.#account;
    this.#compareToDate("sick pay", sickPayDue(account), ({ sickPay }) => sickPay);
    this.#compareToDate("basic pay", basicPayDue(account), basicPayOf, roundingOf(account));
    this.#compareToDate("leave pay", leavePayDue(account), ({ leavePay }) => leavePay);
    const sameDay = account.payments.slice(0, -1).filter(({ payday }) => payday === this.#payday);
    for (const item of ITEMS) {
      const entered = account.extras.filter(
        (one) => one.payday === this.#payday && one.item === item,
      );
      const standing = item === "courtOrder" ? this.#standingOrder() : 0;
      const pence = sum(entered.map((one) => one.pence)) + standing;
      const before = sum(sameDay.map(({ payslip }) => payslip.extras[item] ?? 0));
      this.#compare(item, pence - before, this.#payslip.extras[item] ?? 0);
    }
  }

  /** A bonus by itself has none, whether it comes before the payday or in an unpaid month. Neither has the pay of a leave. */
  #standingOrder(): number {
    const { from, pence } = this.#account.standingOrder ?? { from: "9", pence: 0 };
    const isPaid = basicPayOf(this.#payslip) + this.#payslip.sickPay > 0;
    return this.#payday >= from && !this.#isBetween && isPaid ? pence : 0;
  }

  /** After the FPS with the day of leaving, each payment is taxed alone on the code 0T (CWG2, 5.8). */
  #isAfterLeaving(): boolean {
    return this.#account.payments.slice(0, -1).some(({ payslip }) => payslip.reported?.hasLeft);
  }

  /** Holiday pay comes with every payment, or when the holiday is taken or owed. */
  holidayPay(): void {
    const { person, pay, holidays, periods } = this.#account;
    const { extras, holidayPay } = this.#payslip;
    const { overtimePay = 0, commission = 0 } = extras;
    const hours = holidays.get(this.#payday)?.hours ?? 0;
    const isHourly = pay.type === "hourly";
    const rolledUp = (basicPayOf(this.#payslip) + overtimePay + commission) * ROLLED_UP;
    // Holiday has the average pay of 52 weeks (Employment Rights Act 1996, s. 224), which lies between the rates of that time.
    const yearBefore = addDays(this.#payday, -52 * 7);
    const paidSince = [...periods.values()].filter(({ payday }) => payday >= yearBefore);
    const rates = [pay, ...paidSince.map((one) => one.pay)].flatMap((one) =>
      one.type === "hourly" ? one.rate : [],
    );
    const [least, most] = [Math.min(...rates), Math.max(...rates)].map((rate) =>
      payOfHours(hours, rate),
    );
    const taken = isHourly ? Math.min(most ?? 0, Math.max(least ?? 0, holidayPay)) : 0;
    const due = isHourly && person.hasRolledUpHoliday ? rolledUp : taken;
    this.#compare("holiday pay", Math.round(due), holidayPay, 1);
  }

  tax(): void {
    const { group, lastDay, nonCumulativeIn, payments, person } = this.#account;
    const isAfterLeaving = this.#isAfterLeaving();
    const taxCode = isAfterLeaving ? "0T" : this.#account.taxCode;
    const { tax, periodsCovered } = this.#payslip;
    const taxable = taxableOf(this.#payslip, person.pension);
    const year = taxYearOf(this.#payday).startYear;
    const firstYear = taxYearOf(payments[0]?.payday ?? this.#payday).startYear;
    const markedYear = nonCumulativeIn === "first with pay" ? firstYear : nonCumulativeIn;
    const periodNo = periodNumber(this.#payday, group);
    const earlier = earlierPayOf(this.#account, year);
    const before = this.#ofYear().slice(0, -1);
    // A week 1 or month 1 basis taxes each period alone, also where one payment covers several (CWG2, 2.7.4).
    // Since 6 April, a new employer can give the allowances to somebody who left before. Starters keep the basis of their
    // statement, and whoever has been paid in this year keeps that payment's.
    const hasLeftBefore =
      lastDay !== null &&
      lastDay < `${year}-04-06` &&
      before.length === 0 &&
      !person.declaration &&
      !person.p45;
    const isAlone = isAfterLeaving || hasLeftBefore || markedYear === year || periodNo > 52;
    const ofPeriod = isAfterLeaving || periodsCovered > 1 ? [] : this.#ofPeriod().slice(0, -1);
    const payBefore = (some: readonly Payslip[]) =>
      sum(some.map((one) => taxableOf(one, person.pension)));
    const taxBefore = (some: readonly Payslip[]) => sum(some.map((one) => one.tax));
    const taxDue = isAlone
      ? sum(
          equalParts(payBefore(ofPeriod) + taxable, periodsCovered).map((pay) =>
            taxOn(pay, taxCode, group, 1),
          ),
        ) - taxBefore(ofPeriod)
      : taxOn(earlier.pay + payBefore(before) + taxable, taxCode, group, periodNo) -
        taxBefore(before) -
        earlier.tax;
    // No payment loses more than half to tax (PAYE Regulations 2003, reg. 2 and 23).
    this.#compare("tax", Math.min(taxDue, Math.floor(taxable / 2)), tax, 1);
  }

  /** NICs and student loans are due on each earnings period alone, and a director's NICs on the year. */
  nicsAndLoans(): void {
    const { person, group, lastDay } = this.#account;
    const { periodsCovered: periods } = this.#payslip;
    const ofPeriod = this.#ofPeriod();
    // Whoever left in an earlier tax year is no director any more.
    const isDirector =
      person.isDirector === true && (!lastDay || lastDay >= taxYearOf(this.#payday).start);
    const earnings = isDirector ? this.#ofYear() : ofPeriod;
    const payOf = (some: readonly Payslip[]) => sum(some.map(({ gross }) => gross)) / periods;
    const nics = nicsOn(payOf(earnings), person.letter, isDirector ? "year" : group);
    const [ni, employers] = [earnings.map((one) => one.ni), earnings.map((one) => one.employerNi)];
    this.#compare("NI", nics.employee * periods, sum(ni), periods);
    this.#compare("employer's NI", nics.employer * periods, sum(employers), periods);
    const loan = person.loan ? loanOn(payOf(ofPeriod), person.loan, group) * periods : 0;
    // One of the covered periods gets the odd pennies, which can make up a whole pound.
    const tolerance = periods > 1 ? 100 : 0;
    this.#compare("student loan", loan, sum(ofPeriod.map((one) => one.loan)), tolerance);
  }

  pension(): void {
    const { person, group, periods: paid } = this.#account;
    const own = [...paid.values()].at(-1);
    const { periodsCovered: periods } = this.#payslip;
    const ofPeriod = this.#ofPeriod();
    const scheme = person.pension ?? { employee: 0, employer: 0, relief: "net_pay" };
    const before = this.#account.payments.findLast(({ payday }) => payday < this.#ownStart());
    // Whoever is paid monthly now can have had weekly pay then.
    const groupThen = [...paid.values()].findLast((one) => one.payday === before?.payday)?.group;
    const unpaidSince = before
      ? addDays(periodRange(before.payday, groupThen ?? group).end, 1)
      : this.#ownStart();
    const earned = sum(ofPeriod.map((one) => basicPayOf(one)));
    const usualPay = own ? usualPayOnLeave(this.#account, own, { earned, unpaidSince }) : 0;
    const due = {
      employee: employeeContribution(scheme, ofPeriod, { group, periods }),
      employer: employerContribution(scheme, ofPeriod, { group, periods, usualPay }),
    };
    const [employees, employers] = [
      sum(ofPeriod.map((one) => one.pension)),
      sum(ofPeriod.map((one) => one.employerPension)),
    ];
    // Each payment is rounded, and each period that it covers.
    const tolerance = Math.max(ofPeriod.length, periods);
    this.#compare("pension", Math.round(due.employee), employees, tolerance);
    // After 39 weeks nobody can tell yet whether work follows. It's in the next salary.
    const isOver = this.#account.leaves.some(
      ({ start, end }) => daysBetween(start, end) === 39 * 7 - 1 && end >= this.#ownStart(),
    );
    const actual = employerContribution(scheme, ofPeriod, { group, periods, usualPay: 0 });
    const isBetween = employers >= Math.floor(actual) && employers <= Math.ceil(due.employer);
    if (isOver && isBetween && basicPayOf(this.#payslip) === 0) return;
    this.#compare("employer's pension", Math.round(due.employer), employers, tolerance);
  }

  reports(): void {
    const { tax, reported } = this.#payslip;
    const taxable = taxableOf(this.#payslip, this.#account.person.pension);
    this.#compare("pay in the FPS", taxable, reported?.pay ?? 0);
    this.#compare("tax in the FPS", tax, reported?.tax ?? 0);
    const [isAfter, isReported] = [this.#isAfterLeaving(), reported?.isAfterLeaving ?? false];
    if (isAfter !== isReported) this.#blame("after leaving", String(isAfter), String(isReported));
    const toDate = yearFigures(this.#account, taxYearOf(this.#payday).startYear);
    const leavePay = leavePayOfYear(this.#account, taxYearOf(this.#payday).startYear);
    this.#compare("leave pay to date in the FPS", leavePay, reported?.leavePayToDate ?? 0);
    for (const figure of ["pay", "tax", "ni"] as const) {
      this.#compare(`${figure} to date in the FPS`, toDate[figure], reported?.toDate[figure] ?? 0);
    }
  }

  /**
   * Beside a leave the program works out a part of the salary. Where that is for the payday's own month, the clerk doesn't type
   * another, and it has to be right.
   */
  salaryBesideLeave(): void {
    const { employer, group, periods, leaves } = this.#account;
    const { usualSalary, isExtra } = this.#payslip;
    const own = [...periods.values()].at(-1);
    const isOwnMonth =
      employer.salaryFor === "this month" && group === "M1" && Number(this.#payday.slice(8)) > 17;
    if (own?.payday !== this.#payday || !isOwnMonth || isExtra || own.count > 1) return;
    const isPart = usualSalary !== null && usualSalary < shareOf(own.pay, group, 1, 1);
    if (!isPart || own.pay.type === "hourly") return;
    const withoutSickness = {
      ...this.#account,
      leaves: leaves.filter(({ type }) => isInPlaceOfSalary(type)),
      sickness: [],
      byHand: new Map(),
      waitingDays: new Set<Day>(),
    };
    const due = payOfPeriod(withoutSickness, { ...own, entered: undefined });
    this.#compare("salary beside a leave", due, usualSalary, 1);
  }

  /**
   * Sickness that was recorded late can take most of a salary, and the review says how much. Whether it speaks at all depends
   * on the real time at which payments were made, which the stories can't move.
   */
  lateSickDays(): void {
    const { pay, group, periods, late, payments } = this.#account;
    const { hasTypedPay, periodsCovered, isExtra, warnings } = this.#payslip;
    const own = [...periods.values()].at(-1);
    const isWaiting = payments.at(-2)?.payslip.earlierSickDays.waiting.length !== 0;
    // On an early payday, the days of the last one come off too.
    const isEarly = Number(this.#payday.slice(8)) <= 17;
    const isOther = hasTypedPay || periodsCovered > 1 || isExtra || late !== 0;
    if (!own || pay.type !== "fixed" || group === "W1" || isWaiting || isEarly || isOther) return;
    const taken = payOfPeriod(this.#account, own) - basicPayOf(this.#payslip);
    const named = warnings.get("lateSickDays");
    if (named !== undefined) this.#compare("late sick days", taken, named, ROUNDING);
  }

  /** A new salary is paid from the record without being typed, so the review has to say so, also after unpaid months. */
  newPay(): void {
    const { pay, seenPay } = this.#account;
    const { isExtra, hasTypedPay, periodsCovered, leavePay, warnings } = this.#payslip;
    const isOrdinary = !isExtra && !this.#isBetween && !hasTypedPay && periodsCovered === 1;
    if (!isOrdinary || leavePay > 0 || basicPayOf(this.#payslip) <= 0) return;
    const isNew =
      pay.type === "fixed" && seenPay?.type === "fixed" && pay.yearly !== seenPay.yearly;
    if (isNew && !warnings.has("newPay")) this.#blame("new salary", "named", "none");
  }

  warnings(): void {
    const { leftToClerk } = this.#account;
    for (const [name, pence] of this.#payslip.warnings) {
      const most = isAboutDays(name) ? 0 : leftToClerk[name];
      if (most !== undefined && pence > most + ROUNDING) this.#blame(`sum of ${name}`, most, pence);
    }
    // Only the clerk knows whether the previous software paid those days as sickness. In these stories it did.
    const [asked, isAsked] = [
      isSickAtMove(this.#account),
      this.#payslip.warnings.has("sickAtMove"),
    ];
    if (asked !== isAsked) this.#blame("question of the move", String(asked), String(isAsked));
    const wasUnpaid = [...this.#account.periods.values()].at(-2)?.entered === 0;
    /** True for a warning that is right here, however long ago the cause was entered. */
    const isRight = (name: string) =>
      (name === "keptHours" && this.#hadSickHoursLeft) ||
      // After a leave, one question takes the place of the other.
      (["payAgain", "leaveEnded"].includes(name) && wasUnpaid) ||
      (name === "newPay" && this.#account.seenPay !== this.#account.pay) ||
      (["tooSoon", "endedDeductions"].includes(name) && this.#isBetween);
    const needless = [
      // Nobody in a story is paid on a payday of others, and only an unpaid period can be forgotten in the next one.
      ...this.#payslip.questions.filter((name) => ["tooSoon", "payAgain"].includes(name)),
      ...needlessQuestions(this.#account, this.#payslip),
      ...needlessWarnings(this.#account, this.#payslip),
    ].filter((name) => !isRight(name));
    for (const name of new Set(needless)) this.#blame("warning", "none", name);
  }

  #ownStart = () => periodRange(this.#payday, this.#account.group).start;

  #ofYear(): Payslip[] {
    const year = taxYearOf(this.#payday).startYear;
    const paid = this.#account.payments.filter((one) => taxYearOf(one.payday).startYear === year);
    return paid.map(({ payslip }) => payslip);
  }

  #ofPeriod(): Payslip[] {
    const { start, end } = periodRange(this.#payday, this.#account.group);
    const paid = this.#account.payments.filter(({ payday }) => payday >= start && payday <= end);
    return paid.map(({ payslip }) => payslip);
  }
}

/** Judges the last payment of an account. */
export function judgePayment(account: Judged): Fault[] {
  const last = account.payments.at(-1);
  if (!last) return [];
  const judgement = new Judgement(account, last);
  judgement.pay();
  judgement.holidayPay();
  judgement.tax();
  judgement.nicsAndLoans();
  judgement.pension();
  judgement.reports();
  judgement.salaryBesideLeave();
  judgement.lateSickDays();
  judgement.newPay();
  judgement.warnings();
  return judgement.faults;
}

/** Warnings about what has changed on the employee's record, and what a payment doesn't have by itself. */
import type { PaymentAdjustments } from "@quorvex/contracts/payroll";
import type { Day } from "@quorvex/contracts/payPeriod";
import { periodShareOfAnnual } from "@quorvex/rules/calendar/payPeriods";
import { poundsOf, sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import {
  effectiveLetter,
  LETTER_FROM_START,
  reachedStatePensionAge,
} from "@quorvex/rules/ni/niLetters";
import { recordInputs } from "@quorvex/rules/pay/payrollSnapshot";
import { payTermsOf } from "@quorvex/rules/pay/payTerms";
import { earlierInSamePeriod } from "@quorvex/rules/pay/samePeriod";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { mustBeEnrolled } from "@quorvex/rules/pensions/enrolmentDuty";
import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { ENROLMENT_TRIGGER } from "@quorvex/rules/pensions/pensionRates";
import { niCategories } from "@quorvex/rules/taxYear/niCategories";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { hasUsualPay, typedPay } from "../payment/followRecord.ts";
import { isOnTopOnly } from "../payment/onTopOnly.ts";
import { isPaydayOpen, type Staff, staffOf } from "../payment/openPayday.ts";
import {
  type Earlier,
  type Facts,
  hadBasicPay,
  ordinaryPayrolls,
  paydayPayrolls,
  paysHoliday,
  periodsPaid,
  salaryTypeOf,
} from "../payment/runRow.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
import { endedLeaveOf } from "./leave.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

/** The record changed while the run was open, or since the run that this one replaces. */
function recordPayWarning({ row, facts, usual }: CalculatedRow, t: T): string | null {
  if (!row.recordChanged) return null;
  const isOfRecord = row.salaryType === salaryTypeOf(facts);
  if (isOfRecord && typedPay({ row, usual }).length === 0)
    return row.holidayPay ? t("warnings.recordHolidayPay") : null;
  const { salary, hourlyPrice, workingHours } = usual;
  const pay =
    facts.salaryType === "hourly"
      ? t("breakdown.hoursAt", { hours: workingHours ?? 0, rate: formatMoney(hourlyPrice) })
      : formatMoney(salary);
  return t("warnings.recordPay", { pay });
}

/** False for the pay of a leave without any salary or hours beside it, also if there was a bonus. */
function hadMoreThanLeavePay({ inPeriod, statutoryPaid, ...paid }: Earlier): boolean {
  if (!inPeriod) return true;
  const leavePence = Object.values(statutoryPaid ?? {}).map(({ pence }) => pence);
  const isMore = inPeriod.pensionEarnings > sumPounds(leavePence.map(poundsOf));
  return isMore && !(statutoryPaid && (paid.basicPay ?? paid.workingHours) === 0);
}

/**
 * The usual pay of a period on an earlier payday. Null if it isn't known: an earlier release had typed or imported pay, or leave pay
 * was all that was paid but for a bonus, or was beside hours.
 */
function usualPayThen(paid: Earlier): number | null {
  const { typedPay: typed, periodsCovered, ...last } = paid;
  if (typed?.usualSalary !== undefined) return typed.usualSalary;
  const { dayPay, hourlyPrice, workingHours = 0, hoursBeforeReduce = workingHours } = last;
  if (!typed || Object.keys(typed).length > 0) return null;
  if (last.statutoryPaid && !(dayPay && hadMoreThanLeavePay(paid))) return null;
  const pounds = dayPay ? poundsOf(dayPay.pence) : hoursBeforeReduce * (hourlyPrice ?? 0);
  return pounds > 0 ? toPenny(pounds / periodsCovered) : null;
}

function usualPayNow(facts: Facts): number {
  const { salary, workingHours, hourlyPrice } = usualPay(facts, 1);
  return facts.salaryType === "hourly" ? toPenny((workingHours ?? 0) * (hourlyPrice ?? 0)) : salary;
}

/** The record's hourly rate on an earlier payday. Undefined if only a typed or imported one is known. */
function usualRateThen({ typedPay: typed, dayPay, hourlyPrice }: Earlier): number | undefined {
  if (!typed || dayPay) return undefined;
  return typed.usualRate ?? (typed.hourlyPrice === undefined ? hourlyPrice : undefined);
}

/** Hours of a week in hand are older than the rise. A file's own rates say what they are paid at. */
function newRateWarning({ row, facts }: CalculatedRow, last: Earlier, t: T): string | null {
  const [before, now] = [toPenny(usualRateThen(last)), toPenny(facts.hourlyPrice)];
  const rates = row.hourLines
    ? row.hourLines.flatMap(({ kind, rate }) => (kind === "normal" ? rate : []))
    : [row.hourlyPrice];
  const isTypedBefore = last.typedPay?.hourlyPrice === now;
  return before && now && before !== now && rates.includes(now) && !isTypedBefore
    ? t("warnings.newRate", { before: formatMoney(before), now: formatMoney(now) })
    : null;
}

/** A new salary or rate is paid in full, also if it began within the time that the payment is for. */
function newPayWarning(worked: CalculatedRow, t: T): string | WarningText | null {
  const { row, facts, basis, usual, summary } = worked;
  const paid = paydayPayrolls(facts).filter(hadBasicPay);
  const last = paid.at(-1);
  if (!last || row.supplementary || row.pal || !summary.basicPay) return null;
  const isTyped = ({ typedPay: typed = {} }: Earlier) => Object.keys(typed).length > 0;
  const isUsual = hasUsualPay({ row, usual });
  // Typed or imported hours are others each time.
  if (row.salaryType === "hourly" && (!isUsual || isTyped(last)))
    return newRateWarning(worked, last, t);
  // A payment that was typed, as for unpaid leave, doesn't show a rise of its month. Neither does the pay of a leave, but the usual
  // part of the salary beside it does.
  const showsUsualPay = (one: Earlier) => !isTyped(one) && usualPayThen(one) !== null;
  const lastUsual = paid.findLastIndex(showsUsualPay);
  const compared = paid[Math.max(0, lastUsual)] ?? last;
  const { freq } = compared.period ?? {};
  const before = usualPayThen(compared);
  if (!isUsual || !freq || before === null) return null;
  // “Not in the pension” was right while the pay was low.
  const wasLow = before <= periodShareOfAnnual(ENROLMENT_TRIGGER, freq);
  const isOut = facts.workplacePension === "opt-out" && wasLow;
  const isDue = isOut && mustBeEnrolled(facts, basis.paymentDate);
  const duty = isDue ? t("warnings.enrolmentDue") : null;
  // Another pay frequency has another usual pay.
  if (freq !== facts.payrollType) return duty;
  const now = usualPayNow(facts);
  const isSame = (pounds: number) => Math.abs(pounds - now) < 0.02;
  const isTypedBefore = paid
    .slice(lastUsual + 1)
    .some(({ typedPay: typed, periodsCovered }) => isSame((typed?.salary ?? 0) / periodsCovered));
  // Whoever typed the new pay first knows of the rise, but not of the duty.
  if (isSame(before) || (isTypedBefore && !duty)) return null;
  const change = { before: formatMoney(before), now: formatMoney(now) };
  return {
    text: duty ? `${t("warnings.newPay", change)} ${duty}` : t("warnings.newPay", change),
    parts: {
      detail: t("warnings.newPayOf", change),
      advice: duty ?? t("warnings.newPayOfMany"),
      ...(!duty && { isBrief: true }),
    },
  };
}

const RATES = ["employeeRate", "employerRate"] as const;

/** A rate of 50% typed for 5% is easily overlooked. Whoever joins or leaves the pension knows it. */
function newPensionWarning({ row, facts, basis }: CalculatedRow, t: T): string | null {
  const before = ordinaryPayrolls(facts).at(-1)?.record?.terms;
  if (!before || row.supplementary || row.pal) return null;
  const now = payTermsOf(facts, basis.paymentDate);
  const changes = RATES.flatMap((rate) => {
    const [old, current] = [before[rate], now[rate]];
    return old && current && old !== current
      ? t(`warnings.newPension.${rate}`, { before: String(old), now: String(current) })
      : [];
  });
  return changes.join(" ") || null;
}

/** Whether a new letter is the one that a birthday since the last payday brings, or the end of a job's first months. */
function isLetterDue(before: string, now: string, facts: Facts, lastPayday: Day, payday: Day) {
  const { dateOfBirth } = facts;
  const letterOn = (payDate: Day) => effectiveLetter({ letter: before, dateOfBirth, payDate });
  const isOfAge = letterOn(lastPayday) === before && letterOn(payday) === now;
  const isPensioner =
    !reachedStatePensionAge(dateOfBirth, lastPayday) && reachedStatePensionAge(dateOfBirth, payday);
  return (
    isOfAge ||
    (isPensioner && niCategories[now]?.employee.PTtoUEL === 0) ||
    LETTER_FROM_START.get(before)?.next === now
  );
}

/** Today's record is worked out for the last payday, so that a birthday since then is no change. */
function newNiWarning({ row, facts, basis }: CalculatedRow, t: T): WarningText | null {
  const last = ordinaryPayrolls(facts).at(-1);
  const { inputs, terms } = last?.record ?? {};
  const { nicCategory: letter, niLiable } = inputs ?? {};
  if (!last || !letter || niLiable === undefined || row.supplementary || row.pal) return null;
  const now = recordInputs(facts, last.paymentDate);
  // No NICs are due on a pension, whatever else the record says.
  const isPension = isPensionPayee(facts);
  const wasPension = terms ? terms.isPension === true : isPension;
  const wasDue = niLiable && !wasPension;
  const isDue = now.niLiable && !isPension;
  const isNewLetter =
    !isPension &&
    letter !== now.nicCategory &&
    !isLetterDue(letter, now.nicCategory, facts, last.paymentDate, basis.paymentDate);
  const changes = [
    ...(isNewLetter ? [t("warnings.newLetter", { before: letter, now: now.nicCategory })] : []),
    ...(wasDue === isDue ? [] : [t(`warnings.${isDue ? "niDueNow" : "niNotDueNow"}`)]),
  ];
  if (changes.length === 0) return null;
  const detail = changes.join(" ");
  const advice = t("warnings.earlierNi");
  return { text: `${detail} ${advice}`, parts: { detail, advice } };
}

/** After a month without pay, as in a sabbatical, the box has the whole salary again. */
function payAgainWarning(worked: CalculatedRow, t: T): string | null {
  const { row, facts, summary } = worked;
  const last = paydayPayrolls(facts).at(-1);
  const isUnpaid =
    last?.typedPay?.salary === 0 && last.extrasUsed.length === 0 && !last.inPeriod?.pensionEarnings;
  // A starter's first payment can have been 0, and `started` asks about the next one.
  if (!isUnpaid || isOnTopOnly(last) || !facts.recentPayrolls.some(hadBasicPay)) return null;
  if (row.supplementary || row.pal || !summary.basicPay || !hasUsualPay(worked)) return null;
  return endedLeaveOf(worked)
    ? null
    : t("warnings.payAgain", { date: formatDate(last.paymentDate) });
}

function deductionsIn(adjustments: Partial<PaymentAdjustments> | undefined, t: T) {
  const { fromNetPay = [], payrollGiving = 0 } = adjustments ?? {};
  const label = t("createPayrollModal.adjustments.payrollGiving");
  return payrollGiving > 0 ? [...fromNetPay, { label, amount: payrollGiving }] : fromNetPay;
}

type Deduction = ReturnType<typeof deductionsIn>[number];

const nameOf = ({ label }: Deduction) => label.trim().toLowerCase();
const firstWordOf = (line: Deduction) => /\p{L}+/u.exec(nameOf(line))?.[0] ?? nameOf(line);

/** How a deduction is known again, the surest way first. “Loan 3 of 10” can become “Loan 4 of 10”, and two orders can have one name. */
const SAME: readonly ((one: Deduction, other: Deduction) => boolean)[] = [
  (one, other) => nameOf(one) === nameOf(other) && one.amount === other.amount,
  (one, other) => nameOf(one) === nameOf(other),
  (one, other) => one.amount === other.amount,
  (one, other) => firstWordOf(one) === firstWordOf(other),
];

/** The deductions that aren't among the later ones. Each of these can be only one of them. */
function endedIn<Line extends Deduction>(before: readonly Line[], later: readonly Deduction[]) {
  const open = [...later];
  return SAME.reduce(
    (ended, isSame) =>
      ended.filter((line) => {
        const found = open.findIndex((other) => isSame(line, other));
        if (found !== -1) open.splice(found, 1);
        return found === -1;
      }),
    [...before],
  );
}

/** “Advance 2 of 2” or “Advance 2/2”, but no date. */
const LAST_INSTALMENT = /(?<![\d/])(\d+) ?(?:of|\/) ?\1(?![\d/])/iu;

/**
 * Whether nothing is left to take off: after the last instalment, or once as much was taken back as was paid here under the same name.
 * What is paid only after a first deduction is a refund, as of a court order, which goes on.
 */
function isPaidBack(line: Deduction, { recentPayrolls }: Facts): boolean {
  if (LAST_INSTALMENT.test(line.label)) return true;
  const name = nameOf(line);
  const isPaid = (one: Deduction) => name.startsWith(nameOf(one)) || nameOf(one).startsWith(name);
  const isTaken = (one: Deduction) => firstWordOf(one) === firstWordOf(line);
  const amounts = recentPayrolls.flatMap(({ adjustments }) => [
    ...(adjustments?.nonTaxOrNIC ?? []).filter(isPaid).map(({ amount }) => amount),
    ...(adjustments?.fromNetPay ?? []).filter(isTaken).map(({ amount }) => -amount),
  ]);
  return (amounts[0] ?? 0) > 0 && sumPounds(amounts) <= 0;
}

/**
 * The payments of the last pay period that had more than a bonus or the like. A court order takes nothing off the pay of a
 * leave, so a salary is also compared with the last period that had a salary. What came before the payday counts with this
 * payment.
 */
function lastPaidPeriods({ facts, basis, summary }: CalculatedRow, staff: Staff) {
  const { paymentDate } = basis;
  const inPeriod = earlierInSamePeriod(facts.recentPayrolls, paymentDate, facts.payrollType);
  const sameSalary = inPeriod.filter((paid) => periodsPaid(facts, paid) < 1);
  const others = facts.recentPayrolls.filter(
    (paid) => paid.paymentDate < paymentDate && !sameSalary.includes(paid),
  );
  const paid = others.filter((one) => !isOnTopOnly(one) && one.inPeriod?.pensionEarnings !== 0);
  // A deduction is easily left out of money that was owed.
  const hadSalary = (one: Earlier) =>
    hadMoreThanLeavePay(one) && !isPaydayOpen(facts, one.paymentDate, staff, one.period?.end);
  const last = [paid.at(-1), summary.basicPay > 0 ? paid.findLast(hadSalary) : undefined];
  const starts = last.map((one) => one?.period?.start);
  return {
    sameSalary,
    before: others.filter(({ period }) => period && starts.includes(period.start)),
  };
}

/** A court order often runs for months, but a deduction belongs to one payment. */
function endedDeductionsWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { row, facts, summary, payment, basis } = worked;
  const staff = staffOf(basis.factsById, basis.paymentDate);
  const isSalary =
    !row.supplementary || (summary.basicPay > 0 && isPaydayOpen(facts, basis.paymentDate, staff));
  // Nothing can come off an unpaid month, or off expenses.
  if (row.pal || !isSalary || summary.grossSalaryForTax <= 0) return null;
  const { before, sameSalary } = lastPaidPeriods(worked, staff);
  // One deduction can be taken off several payments of a period.
  const earlier = before.reduce<(Deduction & { date: string })[]>((lines, paid) => {
    const own = deductionsIn(paid.adjustments, t);
    return [...endedIn(lines, own), ...own.map((line) => ({ ...line, date: paid.paymentDate }))];
  }, []);
  const now = [...sameSalary, payment.payroll.payment].flatMap(({ adjustments }) =>
    deductionsIn(adjustments, t),
  );
  // Money that was settled once, after a run had been made again.
  const isSettled = ({ amount }: Deduction) =>
    facts.recentPayrolls.some(({ netChange = 0 }) => toPenny(-netChange) === amount);
  const ended = endedIn(earlier, now).filter(
    (line) => !isSettled(line) && !isPaidBack(line, facts),
  );
  if (ended.length === 0) return null;
  const pounds = sumPounds(ended.map(({ amount }) => amount));
  return {
    text: t("warnings.endedDeductions", {
      date: formatDate(ended.at(-1)?.date),
      amount: formatMoney(pounds),
      names: ended.map(({ label }) => label).join(", "),
    }),
    pence: Math.round(pounds * 100),
  };
}

/** An earlier run planned a holiday for this period, and nobody has added it to the payment. */
function plannedHolidayWarning({ row, plannedHoliday }: CalculatedRow, t: T): string | null {
  if (!plannedHoliday?.inPeriod || paysHoliday(row) || row.supplementary) return null;
  const { from, to } = plannedHoliday.inPeriod;
  return t("createPayrollModal.holiday.notAdded", { range: shortRange(from, to, " – ") });
}

export const recordWarnings = {
  payAgain: { steps: EVERYWHERE, textOf: payAgainWarning },
  recordPay: { steps: EVERYWHERE, textOf: recordPayWarning },
  // Step 2 shows the new pay in everybody's row.
  newPay: { steps: ["review"], textOf: newPayWarning },
  newPension: { steps: ["review"], textOf: newPensionWarning },
  newNi: { steps: ["review"], textOf: newNiWarning },
  endedDeductions: { steps: EVERYWHERE, textOf: endedDeductionsWarning },
  // Step 2 offers to add the holiday instead.
  plannedHoliday: { steps: ["review"], textOf: plannedHolidayWarning },
} satisfies Warnings;

/** Warnings about what has changed on the employee's record, and what a payment doesn't have by itself. */
import type { PaymentAdjustments } from "@quorvex/contracts/payroll";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { poundsOf, sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { usualPay } from "@quorvex/rules/pay/usualPay";
import { formatMoney } from "../../../shared/formats/money.ts";
import { hasUsualPay, typedPay } from "../payment/followRecord.ts";
import {
  type Earlier,
  type Facts,
  ordinaryPayrolls,
  paysHoliday,
  salaryTypeOf,
} from "../payment/runRow.ts";
import { shortRange } from "../payment/shortRange.ts";
import type { T } from "../texts.ts";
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

/** The usual pay of a period that an earlier payment paid. Null if it was typed or imported, or had leave pay beside it. */
function usualPayThen({ typedPay: typed, periodsCovered, ...last }: Earlier): number | null {
  const { dayPay, hourlyPrice, workingHours = 0, hoursBeforeReduce = workingHours } = last;
  if (!typed || Object.keys(typed).length > 0 || last.statutoryPaid) return null;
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
  const isPaid = row.hourLines?.some(({ kind, rate }) => kind === "normal" && rate === now);
  return before && now && before !== now && isPaid
    ? t("warnings.newRate", { before: formatMoney(before), now: formatMoney(now) })
    : null;
}

/** A new salary or rate is paid in full, also if it began within the time that the payment is for. */
function newPayWarning(worked: CalculatedRow, t: T): string | WarningText | null {
  const { row, facts, usual, summary } = worked;
  const last = ordinaryPayrolls(facts).at(-1);
  if (!last || row.supplementary || row.pal || !summary.basicPay) return null;
  if (row.salaryType === "hourly" && row.hourLines) return newRateWarning(worked, last, t);
  // Another pay frequency has another usual pay.
  if (!hasUsualPay({ row, usual }) || last.period?.freq !== facts.payrollType) return null;
  const [before, now] = [usualPayThen(last), usualPayNow(facts)];
  if (before === null || Math.abs(before - now) < 0.02) return null;
  const change = { before: formatMoney(before), now: formatMoney(now) };
  return {
    text: t("warnings.newPay", change),
    parts: {
      detail: t("warnings.newPayOf", change),
      advice: t("warnings.newPayOfMany"),
      isBrief: true,
    },
  };
}

/** From 6 January, HMRC sends the codes of the new tax year (P9), and the record has only one code, used at once. */
const FIRST_MONTH_OF_NOTICES = 10;

function earlyCodeWarning({ row, facts, payment, basis }: CalculatedRow, t: T): string | null {
  const { taxCode: now } = payment.payroll.payment;
  const { taxCode: before, paymentDate: lastPayday = "" } = ordinaryPayrolls(facts).at(-1) ?? {};
  if (!now || !before || now === before || row.supplementary || row.pal) return null;
  if (lastPayday < taxYearOf(basis.paymentDate).start) return null;
  return taxMonth(basis.paymentDate) < FIRST_MONTH_OF_NOTICES
    ? null
    : t("warnings.earlyCode", { now, before });
}

function deductionsIn(adjustments: Partial<PaymentAdjustments> | undefined, t: T) {
  const { fromNetPay = [], payrollGiving = 0 } = adjustments ?? {};
  const label = t("createPayrollModal.adjustments.payrollGiving");
  return payrollGiving > 0 ? [...fromNetPay, { label, amount: payrollGiving }] : fromNetPay;
}

const nameOf = ({ label }: { label: string }) => label.trim().toLowerCase();

/** A court order often runs for months, but a deduction belongs to one payment. */
function endedDeductionsWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { row, facts, payment, basis } = worked;
  if (row.supplementary || row.pal) return null;
  const last = ordinaryPayrolls(facts).findLast(
    ({ paymentDate }) => paymentDate < basis.paymentDate,
  );
  const before = deductionsIn(last?.adjustments, t);
  const now = deductionsIn(payment.payroll.payment.adjustments, t);
  // As many as before may be the same ones by other names.
  if (now.length >= before.length) return null;
  const names = new Set(now.map(nameOf));
  const ended = before.filter((line) => !names.has(nameOf(line)));
  const pounds = sumPounds(ended.map(({ amount }) => amount));
  return {
    text: t("warnings.endedDeductions", {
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
  recordPay: { steps: EVERYWHERE, textOf: recordPayWarning },
  // Step 2 shows the new pay in everybody's row.
  newPay: { steps: ["review"], textOf: newPayWarning },
  earlyCode: { steps: EVERYWHERE, textOf: earlyCodeWarning },
  endedDeductions: { steps: EVERYWHERE, textOf: endedDeductionsWarning },
  // Step 2 offers to add the holiday instead.
  plannedHoliday: { steps: ["review"], textOf: plannedHolidayWarning },
} satisfies Warnings;

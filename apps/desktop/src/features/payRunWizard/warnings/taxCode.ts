/** Warnings about a new tax code, and about the pay and tax of an earlier job, which HMRC's notice or a P45 has. */
import type { RecordInputs } from "@quorvex/contracts/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import {
  hasAllowance,
  settlesEarlierMonths,
  startedInYearOf,
} from "@quorvex/rules/employment/codingNotice";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import { palTaxCode } from "@quorvex/rules/employment/paymentAfterLeaving";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { recordInputs } from "@quorvex/rules/pay/payrollSnapshot";
import { parseTaxCode } from "@quorvex/rules/paye/taxCode";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { calculatePayrollSummary } from "../payment/rowSummary.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import { openingTaxOf, taxDueOn } from "./openingFigures.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

type Code = Pick<RecordInputs, "taxCode" | "basisNonCumulative">;

interface NewCode {
  before: Code;
  now: Code;
}

/** From 6 January, HMRC sends the codes of the new tax year (P9), and the record has only one code, used at once. */
const FIRST_MONTH_OF_NOTICES = 10;
/** A mistyped code can take half of the pay, or give back the year's tax. Notices change less. */
const LARGE_PART_OF_PAY = 0.25;
/** In pounds. In a job's first month there is nothing to give back. */
const LEAST_REFUND = 10;

/** 125L for 1257L, or 12570L. Early in the year it changes the tax no more than a notice does. */
function hasDigitSlip({ before, now }: NewCode): boolean {
  const [short = "", long = ""] = [before, now]
    .map(({ taxCode }) => String(parseTaxCode(taxCode)?.number ?? ""))
    .toSorted((a, b) => a.length - b.length);
  return Array.from(long, (_digit, at) => long.slice(0, at) + long.slice(at + 1)).includes(short);
}

/**
 * Of a regular payment: the record's code on the last payday of this tax year, and today's. Null if only W1/M1 is new, or nothing.
 * In April, when all codes can be new, only a slip counts.
 */
function newCodeOf({ row, facts, basis }: CalculatedRow): NewCode | null {
  const last = ordinaryPayrolls(facts).at(-1);
  if (!last?.taxCode || row.supplementary || row.pal) return null;
  const now = recordInputs(facts, basis.paymentDate);
  if (last.paymentDate < taxYearOf(basis.paymentDate).start) {
    const codes = { before: { ...now, taxCode: last.taxCode }, now };
    return hasDigitSlip(codes) ? codes : null;
  }
  // Payrolls of earlier releases don't tell the record's basis.
  const { taxCode, basisNonCumulative } = last.record?.inputs ?? { ...now, taxCode: last.taxCode };
  // An earlier tax year's mark stays on the record, without effect.
  const isOnMonth1 = basisNonCumulative === true && last.basisNonCumulative === true;
  const before = { taxCode, basisNonCumulative: isOnMonth1 };
  const endsMonth1 = isOnMonth1 && !now.basisNonCumulative;
  return before.taxCode === now.taxCode && !endsMonth1 ? null : { before, now };
}

function namesOf({ before, now }: NewCode) {
  const isNewBasis = before.basisNonCumulative !== now.basisNonCumulative;
  const nameOf = ({ taxCode = "", basisNonCumulative }: Code) =>
    isNewBasis && basisNonCumulative ? `${taxCode} W1/M1` : taxCode;
  return { before: nameOf(before), now: nameOf(now) };
}

/** What the payment's tax would be with another code. */
function taxWith(code: Code, { facts, request, basis }: CalculatedRow): number | null {
  const entry = { ...request, paymentDate: basis.paymentDate } as PayRunEntry;
  const result = calculatePayment({ ...facts, ...code }, entry, basis.rates);
  return result.ok ? calculatePayrollSummary(result.payroll).incomeTax : null;
}

function newCodeText(codes: NewCode, taxBefore: number, { summary }: CalculatedRow, t: T): string {
  return t("warnings.newCode", {
    ...namesOf(codes),
    taxBefore: formatMoney(taxBefore),
    tax: formatMoney(summary.incomeTax),
  });
}

/** The notice can be next year's. */
function earlyCodeText(worked: CalculatedRow, t: T): string | null {
  const { paymentDate } = worked.basis;
  const codes = taxMonth(paymentDate) < FIRST_MONTH_OF_NOTICES ? null : newCodeOf(worked);
  const taxYear = formatTaxYear(taxYearOf(paymentDate).startYear);
  return codes && t("warnings.earlyCode", { ...namesOf(codes), taxYear });
}

function withAdvice(detail: string, advice: string): WarningText {
  return { text: `${detail} ${advice}`, parts: { detail, advice } };
}

/** The new code settles the whole year's tax at once. Without the pay of the year's other job it gives back too much. */
function previousPayWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { facts, payment, summary, basis } = worked;
  const { basisNonCumulative, previousPayUsed } = payment.payroll.payment;
  const { source = "" } = facts.starterType ?? {};
  if (basisNonCumulative || previousPayUsed || ["pension", "seconded"].includes(source))
    return null;
  const codes = newCodeOf(worked);
  const startedOn = toYmd(facts.dateStarted);
  if (!codes || !settlesEarlierMonths(startedOn, codes.before, codes.now, basis.paymentDate))
    return null;
  const taxBefore = taxWith(codes.before, worked);
  if (taxBefore === null || taxBefore - summary.incomeTax < LEAST_REFUND) return null;
  // A P45 is refused for those who have opening figures, or who joined before this tax year.
  const isMoved = source === "existing" || openingForTaxYear(facts, basis.paymentDate) !== null;
  const place = isMoved || !startedInYearOf(basis.paymentDate, startedOn) ? "existing" : "p45";
  const detail = earlyCodeText(worked, t) ?? newCodeText(codes, taxBefore, worked, t);
  return withAdvice(detail, t(`warnings.previousPay.${place}`));
}

function earlyCodeWarning(worked: CalculatedRow, t: T): string | null {
  const text = earlyCodeText(worked, t);
  // Only a notice for this year has the pay and tax of an earlier job.
  const isAnswered =
    worked.payment.payroll.payment.previousPayUsed && newCodeOf(worked)?.before.basisNonCumulative;
  return isAnswered || previousPayWarning(worked, t) ? null : text;
}

function newCodeWarning(worked: CalculatedRow, t: T): string | null {
  const codes = newCodeOf(worked);
  if (!codes || previousPayWarning(worked, t)) return null;
  const taxBefore = taxWith(codes.before, worked);
  const onNewBasis = taxWith({ ...codes.now, taxCode: codes.before.taxCode }, worked);
  if (taxBefore === null || onNewBasis === null) return null;
  const { taxablePay = 0 } = worked.payment.payroll.payment;
  const { incomeTax } = worked.summary;
  const most = taxablePay * LARGE_PART_OF_PAY;
  // A W1/M1 that ends, and a first allowance, can rightly give back months of tax.
  const isRefund =
    Math.min(taxBefore, onNewBasis) - incomeTax > most &&
    hasAllowance(codes.before.taxCode) !== false;
  return isRefund || incomeTax - taxBefore > most || hasDigitSlip(codes)
    ? newCodeText(codes, taxBefore, worked, t)
    : null;
}

/** The previous software took the tax with the pay of this year's earlier job, as on a P45. The opening figures don't have that pay. */
function earlierJobWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { facts, basis } = worked;
  const isThisYears = startedInYearOf(basis.paymentDate, toYmd(facts.dateStarted));
  const { excess = 0 } = (isThisYears && openingTaxOf(worked)) || {};
  return excess < LEAST_REFUND
    ? null
    : withAdvice(
        t("warnings.openingTax", { tax: formatMoney(excess) }),
        t("warnings.previousPay.earlierJob"),
      );
}

/** More than is due without an allowance, or on a K code: a slip, which gives most of it back. */
function isImpossibleTax(worked: CalculatedRow, { pay, tax }: { pay: number; tax: number }) {
  const { facts, basis, payment } = worked;
  const { taxCode = "" } = payment.payroll.payment;
  const day = toYmd(facts.previousEmployment?.leavingDate) ?? basis.paymentDate;
  const noAllowance = palTaxCode(taxCode);
  // In Scotland, BR takes more of low pay than 0T.
  const codes = [taxCode, noAllowance, noAllowance.replace("0T", "BR")];
  const due = codes.map((code) => taxDueOn(worked, { pay, code, day }));
  return tax - Math.max(...due) >= LEAST_REFUND;
}

/** On the first payday here. A slip in the figures can take half of the pay, and without any the year's allowance counts twice. */
function earlierJobTaxWarning(worked: CalculatedRow, t: T): string | null {
  const { facts, payment, summary } = worked;
  const { previousPayUsed, taxCode, taxablePay = 0 } = payment.payroll.payment;
  const isOfThisYear = previousPayUsed || payment.effects.starterDecision?.usePreviousPay;
  if (!isOfThisYear || facts.recentPayrolls.length > 0) return null;
  const usual = taxWith({ taxCode, basisNonCumulative: true }, worked) ?? summary.incomeTax;
  const more = summary.incomeTax - usual;
  // The right figures can give tax back.
  const isRefundOdd = !previousPayUsed || isImpossibleTax(worked, previousPayUsed);
  const isOdd = more > taxablePay * LARGE_PART_OF_PAY || (isRefundOdd && more <= -LEAST_REFUND);
  if (!isOdd) return null;
  return t("warnings.earlierJobTax", {
    pay: formatMoney(previousPayUsed?.pay ?? 0),
    paidTax: formatMoney(previousPayUsed?.tax ?? 0),
    tax: formatMoney(summary.incomeTax),
    usual: formatMoney(usual),
  });
}

export const taxCodeWarnings = {
  earlyCode: { steps: EVERYWHERE, textOf: earlyCodeWarning },
  newCode: { steps: ["review"], textOf: newCodeWarning },
  previousPay: { steps: ["review"], isAboutStarter: true, textOf: previousPayWarning },
  earlierJob: { steps: ["review"], isAboutStarter: true, textOf: earlierJobWarning },
  earlierJobTax: { steps: ["review"], isAboutStarter: true, textOf: earlierJobTaxWarning },
} satisfies Warnings;

/** Warnings about a new tax code, and about the pay and tax of an earlier job, which HMRC's notice or a P45 has. */
import type { RecordInputs } from "@quorvex/contracts/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxMonth, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { settlesEarlierMonths } from "@quorvex/rules/employment/codingNotice";
import { calculatePayment } from "@quorvex/rules/pay/calculatePayment";
import { recordInputs } from "@quorvex/rules/pay/payrollSnapshot";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { calculatePayrollSummary } from "../payment/rowSummary.ts";
import { ordinaryPayrolls } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import { openingTaxOf } from "./openingFigures.ts";
import { type CalculatedRow, EVERYWHERE, type Warnings, type WarningText } from "./warning.ts";

type Code = Pick<RecordInputs, "taxCode" | "basisNonCumulative">;

/** From 6 January, HMRC sends the codes of the new tax year (P9), and the record has only one code, used at once. */
const FIRST_MONTH_OF_NOTICES = 10;
/** A mistyped code can take half of the pay, or give back the year's tax. Smaller changes are what notices are for. */
const LARGE_PART_OF_PAY = 0.25;
/** In pounds. In a job's first month there is nothing to give back. */
const LEAST_REFUND = 10;

/** Of a regular payment: the record's code on the last payday of this tax year, and today's. Null if it is the same. */
function newCodeOf({ row, facts, basis }: CalculatedRow): { before: Code; now: Code } | null {
  const last = ordinaryPayrolls(facts).at(-1);
  const before = last?.record?.inputs;
  if (!last || !before?.taxCode || row.supplementary || row.pal) return null;
  if (last.paymentDate < taxYearOf(basis.paymentDate).start) return null;
  const now = recordInputs(facts, basis.paymentDate);
  const isSame =
    before.taxCode === now.taxCode && before.basisNonCumulative === now.basisNonCumulative;
  return isSame ? null : { before, now };
}

function namesOf({ before, now }: { before: Code; now: Code }) {
  const isNewBasis = before.basisNonCumulative !== now.basisNonCumulative;
  const nameOf = ({ taxCode = "", basisNonCumulative }: Code) =>
    isNewBasis && basisNonCumulative ? `${taxCode} W1/M1` : taxCode;
  return { before: nameOf(before), now: nameOf(now) };
}

/** The notice can be next year's. */
function earlyCodeText(worked: CalculatedRow, t: T): string | null {
  const { paymentDate } = worked.basis;
  const codes = taxMonth(paymentDate) < FIRST_MONTH_OF_NOTICES ? null : newCodeOf(worked);
  const taxYear = formatTaxYear(taxYearOf(paymentDate).startYear);
  return codes && t("warnings.earlyCode", { ...namesOf(codes), taxYear });
}

/** What the payment's tax would be with another code. */
function taxWith(code: Code, { facts, request, basis }: CalculatedRow): number | null {
  const entry = { ...request, paymentDate: basis.paymentDate } as PayRunEntry;
  const result = calculatePayment({ ...facts, ...code }, entry, basis.rates);
  return result.ok ? calculatePayrollSummary(result.payroll).incomeTax : null;
}

function withAdvice(detail: string, advice: string): WarningText {
  return { text: `${detail} ${advice}`, parts: { detail, advice } };
}

function startedThisYear({ facts, basis }: CalculatedRow): boolean {
  return (toYmd(facts.dateStarted) ?? "") >= taxYearOf(basis.paymentDate).start;
}

/** What the tax of the new code is, and what the old one's would be. Null without a new code. */
function newCodeTax(worked: CalculatedRow, t: T) {
  const { facts, summary, basis } = worked;
  const codes = newCodeOf(worked);
  const before = codes && taxWith(codes.before, worked);
  if (!codes || before === null) return null;
  const startedOn = toYmd(facts.dateStarted);
  return {
    fall: before - summary.incomeTax,
    settlesEarlier: settlesEarlierMonths(startedOn, codes.before, codes.now, basis.paymentDate),
    text: t("warnings.newCode", {
      ...namesOf(codes),
      taxBefore: formatMoney(before),
      tax: formatMoney(summary.incomeTax),
    }),
  };
}

function newCodeWarning(worked: CalculatedRow, t: T): string | null {
  const { taxablePay = 0 } = worked.payment.payroll.payment;
  const tax = newCodeTax(worked, t);
  if (!tax || tax.settlesEarlier || earlyCodeText(worked, t)) return null;
  return Math.abs(tax.fall) > taxablePay * LARGE_PART_OF_PAY ? tax.text : null;
}

/** The new code settles the whole year's tax at once. Without the pay of the year's other job it gives back too much. */
function previousPayWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { source = "" } = worked.facts.starterType ?? {};
  if (worked.payment.payroll.payment.previousPayUsed) return null;
  if (source === "pension" || source === "seconded") return null;
  const tax = newCodeTax(worked, t);
  if (!tax?.settlesEarlier || tax.fall < LEAST_REFUND) return null;
  const place = source !== "existing" && startedThisYear(worked) ? "p45" : "existing";
  return withAdvice(earlyCodeText(worked, t) ?? tax.text, t(`warnings.previousPay.${place}`));
}

function earlyCodeWarning(worked: CalculatedRow, t: T): string | null {
  return previousPayWarning(worked, t) ? null : earlyCodeText(worked, t);
}

/** The previous software took the tax with the pay of this year's earlier job, as on a P45. The opening figures don't have that pay. */
function earlierJobWarning(worked: CalculatedRow, t: T): WarningText | null {
  const { excess = 0 } = (startedThisYear(worked) && openingTaxOf(worked)) || {};
  return excess < LEAST_REFUND
    ? null
    : withAdvice(
        t("warnings.openingTax", { tax: formatMoney(excess) }),
        t("warnings.previousPay.earlierJob"),
      );
}

export const taxCodeWarnings = {
  earlyCode: { steps: EVERYWHERE, textOf: earlyCodeWarning },
  newCode: { steps: ["review"], textOf: newCodeWarning },
  /** The answers of these two belong to the starter information, as `isAboutStarter` says. */
  previousPay: { steps: ["review"], textOf: previousPayWarning },
  earlierJob: { steps: ["review"], textOf: earlierJobWarning },
} satisfies Warnings;

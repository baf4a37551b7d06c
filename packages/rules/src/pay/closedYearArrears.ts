/**
 * Arrears of pay that belong to the tax year before: taxed for that year as if they had been paid in its
 * week 53 (CWG2 §1.19.2). NICs and loans take them as this year's pay.
 */
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import type { Day, TaxYearLabel } from "@quorvex/contracts/payPeriod";
import type { TaxBands } from "@quorvex/contracts/taxYearConfig";
import { requiredDay, toYmd } from "../calendar/days.ts";
import { type PaidPeriod, pickPriorPayroll } from "../calendar/priorPayroll.ts";
import { taxYearFromStart, taxYearOf } from "../calendar/taxCalendar.ts";
import { appIncomeTax } from "../paye/incomeTax.ts";
import { period1Allowance } from "../paye/payeTax.ts";
import { parseTaxCode } from "../paye/taxCode.ts";
import { toU } from "../paye/units.ts";
import type { ArrearsErrorCode } from "./arrearsRefusals.ts";
import { toPenny } from "../money/pounds.ts";

/** In pounds. */
export const MAX_ARREARS = 1_000_000;

/** An earlier payroll as the payroll history lists it. */
export interface ArrearsHistoryItem extends PaidPeriod {
  payrollId?: string | null;
  _id?: { toString(): string } | null;
  submissionStatus?: string | null;
  taxCode?: string | null;
  basisNonCumulative?: boolean | null;
  figuresToDate: { taxablePay: number; totalTax: number };
}

/** The closed year's last payroll. */
export interface ArrearsBasis {
  ok: true;
  taxYearStart: number;
  label: TaxYearLabel;
  payrollId: string;
  paymentDate: Day;
  code: string;
  basisNonCumulative: boolean;
  payToDate: number;
  taxToDate: number;
}

export type NoArrearsBasis = { ok: false; reason: "NO_YEAR" | "YEAR_OPEN" | "NO_CODE" };

export interface ArrearsError {
  error: ArrearsErrorCode;
  /** The other item in the row that can't be combined with arrears. */
  with?: string;
  /** The year without rates. */
  taxYear?: TaxYearLabel;
}

/** Parses an entered amount. Null and undefined give 0. */
function amountOf(value: unknown): number {
  if (value === undefined || value === null) return 0;
  return typeof value === "number" || typeof value === "string" ? Number(value) : Number.NaN;
}

export function arrearsAmountProblem(value: unknown): "" | "BAD_AMOUNT" {
  const amount = amountOf(value);
  const isUsable = amount > 0 && amount <= MAX_ARREARS && toPenny(amount) === amount;
  return isUsable ? "" : "BAD_AMOUNT";
}

function isPaidIn(item: ArrearsHistoryItem, startYear: number): boolean {
  const paidOn = toYmd(item.paymentDate);
  if (paidOn === null) return false;
  return (item.period?.taxYearStart ?? taxYearOf(paidOn).startYear) === startYear;
}

/**
 * The closed year's figures for taxing arrears. Requires that HMRC has accepted all of that year's payrolls.
 */
export function arrearsBasis(
  recent: readonly ArrearsHistoryItem[] | null | undefined,
  payDay: unknown,
): ArrearsBasis | NoArrearsBasis {
  const day = toYmd(payDay);
  if (day === null) return { ok: false, reason: "NO_YEAR" };
  const closedYear = taxYearFromStart(taxYearOf(day).startYear - 1);
  const payrolls = (recent ?? []).filter((item) => isPaidIn(item, closedYear.startYear));
  const last = pickPriorPayroll(payrolls, closedYear.end);
  if (!last) return { ok: false, reason: "NO_YEAR" };
  if (payrolls.some((item) => item.submissionStatus !== "accepted")) {
    return { ok: false, reason: "YEAR_OPEN" };
  }
  const code = last.taxCode?.toUpperCase() ?? "";
  if (!parseTaxCode(code)) return { ok: false, reason: "NO_CODE" };
  return {
    ok: true,
    taxYearStart: closedYear.startYear,
    label: closedYear.label,
    payrollId: String(last.payrollId ?? last._id ?? ""),
    paymentDate: requiredDay(last.paymentDate),
    code,
    basisNonCumulative: last.basisNonCumulative === true,
    payToDate: toPenny(last.figuresToDate.taxablePay),
    taxToDate: toPenny(last.figuresToDate.totalTax),
  };
}

export interface ArrearsTaxInput {
  amount: number;
  code: string;
  basisNonCumulative: boolean;
  /** The closed year's taxable pay before the arrears. */
  payToDate: number;
  /** The closed year's tax bands. */
  taxBands: TaxBands;
}

/**
 * No tax is due on week 53 pay if the year's free pay covers the year's pay. Otherwise the pay is taxed on
 * its own, on the week 1 table (CWG2 §1.13.1, PAYE70015).
 */
export function arrearsTax(input: ArrearsTaxInput): number {
  const amount = toPenny(input.amount);
  const code = parseTaxCode(input.code);
  if (!code || !(amount > 0)) return 0;
  const yearsFreePay = 52 * period1Allowance(code.number, 52);
  const isCovered = yearsFreePay >= toU(input.payToDate) + toU(amount);
  if (code.kind === "suffix" && !input.basisNonCumulative && isCovered) return 0;
  return appIncomeTax({
    salary: amount,
    freq: "W1",
    code: input.code,
    basisNonCumulative: true,
    taxBands: input.taxBands,
  });
}

export interface ArrearsRequest {
  requested: { amount?: unknown } | null | undefined;
  recent: readonly ArrearsHistoryItem[] | null | undefined;
  payDay: unknown;
  taxBandsOf?: (label: TaxYearLabel) => TaxBands | null | undefined;
  /** Another item in the row that can't be combined with arrears. Empty if there is none. */
  combination?: string;
}

/** The arrears of one payroll row: null when none are asked for. */
export function arrearsForPayroll({
  requested,
  recent,
  payDay,
  taxBandsOf,
  combination = "",
}: ArrearsRequest): ClosedYearArrears | ArrearsError | null {
  const amount = amountOf(requested?.amount);
  if (amount === 0) return null;
  if (arrearsAmountProblem(amount)) return { error: "ARREARS_BAD_AMOUNT" };
  if (combination) return { error: "ARREARS_COMBINATION", with: combination };
  const basis = arrearsBasis(recent, payDay);
  if (!basis.ok) return { error: `ARREARS_${basis.reason}` };
  const taxBands = taxBandsOf?.(basis.label);
  if (!taxBands) return { error: "ARREARS_NO_CONFIG", taxYear: basis.label };

  const { taxYearStart, label, code, basisNonCumulative, payToDate, taxToDate } = basis;
  const tax = arrearsTax({ amount, code, basisNonCumulative, payToDate, taxBands });
  return {
    amount,
    tax,
    taxYearStart,
    label,
    basisPayrollId: basis.payrollId,
    basisPaymentDate: basis.paymentDate,
    code,
    basisNonCumulative,
    newPayToDate: toPenny(payToDate + amount),
    newTaxToDate: toPenny(taxToDate + tax),
  };
}

/** The income tax of one payment, as HMRC's PAYE tax table routines (PAYErout v24) work it out. */
import type { PeriodBasis } from "@quorvex/contracts/payPeriod";
import type { TaxBands } from "@quorvex/contracts/taxYearConfig";
import { bandTable, type BandTable } from "./bandTable.ts";
import { parseTaxCode, type ParsedTaxCode } from "./taxCode.ts";
import { BP, ceilTo, floorTo, fromU, P, toU, U } from "./units.ts";

/** Weekly tables have 52 periods, monthly ones 12. */
export type TablePeriods = 52 | 12;

export interface PayeTaxInput {
  /** This payment's taxable pay, payrolled benefits included. */
  pay: number;
  /** The payrolled benefits in it. */
  pbik: number;
  priorPayToDate: number;
  priorTaxToDate: number;
  code: string;
  basis: PeriodBasis;
  /** The table: week 1 to 52 or month 1 to 12. */
  n: number;
  nonCumulative: boolean;
  taxBands: TaxBands;
}

/** On the Week1/Month1 basis "to date" is this payment alone. */
export interface PayeTaxResult {
  /** Negative for a refund. */
  tax: number;
  /** The tax deducted to date, this payment's included. */
  taxDueToDate: number;
  taxablePayToDate: number;
  /** Negative for a K code, which adds to the pay. */
  freePayToDate: number;
  /** The tax was cut to the regulatory limit. */
  limited: boolean;
}

/** No more than this part of a payment may go to tax (PAYE Regulations 2003, reg. 23). */
export const REGULATORY_LIMIT = 0.5;

/** An annual amount pro rata to period `n` of `N`, rounded down to a whole unit. */
function toDate(annualU: number, n: number, N: TablePeriods): number {
  return Math.floor((annualU * n) / N);
}

function onePeriodOf(annualPounds: number, N: TablePeriods): number {
  return ceilTo(toDate(annualPounds * U, 1, N), P);
}

/** One period's free pay of a code number, or additional pay of a K code, in units (PAYErout §4.3.1). */
export function period1Allowance(codeNumber: number, N: TablePeriods): number {
  if (codeNumber === 0) return 0;
  const fiveHundreds = Math.floor((codeNumber - 1) / 500);
  const rest = codeNumber - 500 * fiveHundreds;
  return fiveHundreds * onePeriodOf(5_000, N) + onePeriodOf(rest * 10 + 9, N);
}

function annualTaxBelow(band: number, { rates, cum }: BandTable): number {
  let tax = 0;
  for (let below = 0; below < band; below += 1) {
    tax += ((cum[below] ?? 0) - (cum[below - 1] ?? 0)) * (rates[below] ?? 0);
  }
  return tax;
}

/**
 * Tax due to date on free-pay and K codes, in units (PAYErout §4.4). To choose the band, its lower limit is
 * rounded up to the pound; to calculate the tax, the limit is rounded down to the unit. The tax is kept as an
 * integer (units times basis points) until it is rounded down to the penny, which is exact for pay up to 187
 * million pounds.
 */
export function taxDueToDate(
  taxableU: number,
  table: BandTable,
  n: number,
  N: TablePeriods,
): number {
  if (taxableU <= 0) return 0;
  const isPassed = (limit: number) => taxableU > ceilTo(toDate(limit * U, n, N), U);
  const band = table.cum.findLastIndex(isPassed) + 1;
  const bandStart = toDate((table.cum[band - 1] ?? 0) * U, n, N);
  const taxBelow = toDate(annualTaxBelow(band, table), n, N);
  const taxInBand = (floorTo(taxableU, U) - bandStart) * (table.rates[band] ?? 0);
  return Math.floor((taxBelow * BP + taxInBand) / (P * BP)) * P;
}

/** Tax due to date on a BR or D code: one rate on whole pounds, without free pay (PAYErout §5, §6). */
function flatTaxDue(payToDateU: number, rate: number): number {
  return floorTo(Math.max(0, Math.floor(payToDateU / U)) * rate, P);
}

function flatRate({ kind, dIndex = 0 }: ParsedTaxCode, table: BandTable): number | undefined {
  return table.rates[kind === "BR" ? table.basicIndex : table.basicIndex + 1 + dIndex];
}

function taxDue(input: PayeTaxInput, code: ParsedTaxCode, taxableU: number, n: number): number {
  if (code.kind === "NT") return 0;
  const table = bandTable(input.taxBands, code.region);
  if (code.kind === "suffix" || code.kind === "K") {
    return taxDueToDate(taxableU, table, n, tablePeriods(input.basis));
  }
  const rate = flatRate(code, table);
  if (rate === undefined) throw new RangeError(`payeCore: no rate for tax code "${input.code}"`);
  return flatTaxDue(taxableU, rate);
}

function tablePeriods(basis: PeriodBasis): TablePeriods {
  return basis === "month" ? 12 : 52;
}

function regulatoryLimit({ pay, pbik }: PayeTaxInput): number {
  return floorTo(Math.max(0, toU(pay) - toU(pbik)) * REGULATORY_LIMIT, P);
}

export function payeTax(input: PayeTaxInput): PayeTaxResult {
  const code = parseTaxCode(input.code);
  if (!code) throw new RangeError(`payeCore: unsupported tax code "${input.code}"`);
  const n = Math.max(1, input.n);
  const priorPay = input.nonCumulative ? 0 : toU(input.priorPayToDate);
  const priorTax = input.nonCumulative ? 0 : toU(input.priorTaxToDate);

  const allowance = n * period1Allowance(code.number, tablePeriods(input.basis));
  const freePay = code.kind === "K" ? -allowance : allowance;
  const taxable = code.kind === "NT" ? 0 : priorPay + toU(input.pay) - freePay;
  const difference = taxDue(input, code, taxable, n) - priorTax;

  // The non-cumulative basis never gives a refund.
  const tax = input.nonCumulative ? Math.max(0, difference) : difference;
  const limit = code.kind === "NT" ? tax : regulatoryLimit(input);
  const limited = tax > 0 && tax > limit;
  const deducted = limited ? limit : tax;
  return {
    tax: fromU(deducted),
    taxDueToDate: fromU(priorTax + deducted),
    taxablePayToDate: fromU(taxable),
    freePayToDate: fromU(freePay),
    limited,
  };
}

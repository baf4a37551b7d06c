/** One payment from gross to net on the rates of its tax year, without benefits, loans or statutory pay. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { NicConfig, TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { nicForPeriods } from "../ni/class1Nic.ts";
import { periodThresholds } from "../ni/niThresholds.ts";
import { appIncomeTax, type IncomeTaxInput } from "../paye/incomeTax.ts";
import { toPenny } from "../money/pounds.ts";
import { calculatePension } from "../pensions/pensionContributions.ts";

/** The thresholds of one pay period by the names that HMRC's guidance gives them. */
export interface NamedNicThresholds {
  PT: number;
  UEL: number;
  /** Under-21s, apprentices and veterans: the same figure as the UEL. */
  UST: number;
  AUST: number;
  VUST: number;
  ST: number;
  LEL: number;
  /** Freeports and Investment Zones. */
  FUST_IZUST: number;
}

export function getNicThresholds(freq: PayFrequency, nic: NicConfig): NamedNicThresholds {
  const { PT, UEL, ST, LEL, FUST } = periodThresholds(nic, freq);
  return { PT, UEL, UST: UEL, AUST: UEL, VUST: UEL, ST, LEL, FUST_IZUST: FUST };
}

export interface TaxedPayment extends Omit<IncomeTaxInput, "code" | "taxBands"> {
  taxCode?: string;
}

/** The tax of one payment; on the Week1/Month1 basis unless the cumulative one is asked for. */
export function calculateIncomeTax(payment: TaxedPayment, config: TaxYearConfig): number {
  const { taxCode = "1257L", freq = "MA", basisNonCumulative = true, ...rest } = payment;
  return appIncomeTax({
    ...rest,
    freq,
    code: taxCode,
    basisNonCumulative,
    taxBands: config.taxBands,
  });
}

export interface NicPayment {
  salary: number;
  freq?: PayFrequency;
  categoryLetter?: string;
  periodsCovered?: number;
  /** Of an irregular or one-off payment. */
  earningsPeriod?: EarningsPeriod | null;
}

function class1Nic(payment: NicPayment, config: TaxYearConfig) {
  return nicForPeriods({
    gross: payment.salary,
    freq: payment.freq ?? "MA",
    category: payment.categoryLetter ?? "A",
    periods: payment.periodsCovered ?? 1,
    earningsPeriod: payment.earningsPeriod ?? null,
    nic: config.nic,
  });
}

export interface SalaryInput {
  grossSalary: number;
  freq?: PayFrequency;
  /** Fractions of qualifying earnings. */
  employeePensionRate?: number;
  employerPensionRate?: number;
  /** Defaults to true (no pension). */
  optOut?: boolean;
  taxCode?: string;
  categoryLetter?: string;
  basisNonCumulative?: boolean;
  /** Taxable pay and tax of the year before this payment, and this payment's tax week or month. */
  grossPayYTD?: number | null;
  taxPaidYTD?: number | null;
  periodNumber?: number | null;
}

export interface CompleteSalary {
  grossSalary: number;
  /** Not rounded. Neither is `employerPension`. */
  employeePension: number;
  employerPension: number;
  employeeNIC: number;
  employerNIC: number;
  /** Negative for a refund. */
  incomeTax: number;
  netSalary: number;
  totalEmployerCost: number;
  /** Income tax and employee NICs in percent of the gross. */
  taxToGrossRatio: number;
}

/** Tax, NICs and pension are each calculated on the full gross pay. */
export function calculateCompleteSalary(input: SalaryInput, config: TaxYearConfig): CompleteSalary {
  const { grossSalary, optOut = true } = input;
  const payment = { ...input, salary: grossSalary };
  const { employeePension, employerPension } = calculatePension(
    {
      ...payment,
      employeeRate: input.employeePensionRate,
      employerRate: input.employerPensionRate,
      optOut,
    },
    config.pensionLimits,
  );
  const nic = class1Nic(payment, config);
  const incomeTax = calculateIncomeTax(payment, config);
  return {
    grossSalary: toPenny(grossSalary),
    employeePension,
    employerPension,
    employeeNIC: nic.employee,
    employerNIC: nic.employer,
    incomeTax,
    netSalary: toPenny(grossSalary - (employeePension + nic.employee + incomeTax)),
    totalEmployerCost: grossSalary + nic.employer + employerPension,
    taxToGrossRatio: grossSalary > 0 ? ((incomeTax + nic.employee) / grossSalary) * 100 : 0,
  };
}

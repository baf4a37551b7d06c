/** A published payslip, as employees and employers see it. Amounts are pounds. */
import type { PayrollAdditions } from "../../payroll.ts";

export interface PayslipPeriod {
  label: string;
  /** An instant. */
  paymentDate: string | null;
  taxYear: string;
}

export interface PubSummary {
  pubId: string;
  period: PayslipPeriod;
  net: number | null;
  gross: number | null;
  version: number;
  corrected: boolean;
  hasOpenQuery: boolean;
}

export interface PayslipFigures {
  gross?: number;
  taxablePay?: number;
  tax?: number;
  eeNI?: number;
  pensionEe?: number;
  studentLoan?: number;
  pgLoan?: number;
  otherDeductions?: number;
  net?: number;
  taxCode?: string;
  niLetter?: string;
  ytd?: { gross?: number; tax?: number; eeNI?: number };
}

export interface EarningsLine {
  key: "salary" | keyof PayrollAdditions;
  amount: number;
  /** Absent where the hours behind the amount aren't known. */
  hours?: number;
}

export interface IssuedLine {
  name: { en: string; tr: string };
  /** For example "37.5 h × £12.00". */
  detail?: string;
  amount: number;
}

/** What the issued payslip says. Only its lines without an amount are left out. */
export interface IssuedPayslip {
  /** With its basis, such as "1257L M1". */
  taxCode: string;
  /** Empty without pay that is liable to National Insurance. */
  niLetter: string;
  payments: IssuedLine[];
  deductions: IssuedLine[];
  totalDeductions: number;
  /** They lead from the gross pay less the deductions to the net pay. */
  adjustments: IssuedLine[];
  yearToDate: IssuedLine[];
}

export interface PayslipDetail extends PubSummary {
  summary: PayslipFigures;
  /** Absent if the payroll can't be read, or has changed since this version was published. */
  issued?: IssuedPayslip;
  /** For apps that don't know `issued`. Absent when the payroll can't be read. */
  earnings?: EarningsLine[];
  /** Highest first. */
  versions: { version: number; publishedAt: string }[];
  openQueryId?: string;
}

/** What the calculation of one payment gives: every figure and the payroll to store, or why it can't be paid. */
import type { RecordId, StarterDeclaration } from "./employee.ts";
import type { PeriodCoverage } from "./payment.ts";
import type { Payroll, PayrollDeductions } from "./payroll.ts";

/** Pounds. */
export type DeductionFigures = Required<Omit<PayrollDeductions, "priorYearTax">> & {
  /** On arrears of the closed tax year, in payments that have some. */
  arrearsTax?: number;
};

/** Pounds. */
export interface PaymentValues {
  /** Everything that the payment is worth to the employee, payrolled benefits included. */
  grossSalary: number;
  netSalary: number;
  employerNIC: number;
  employerPension: number;
  totalEmployerCost: number;
  totalAdditions: number;
  totalDeductions: number;

  sspPeriod: number;
  smpPeriod: number;
  sapPeriod: number;
  sppPeriod: number;
  shPPPeriod: number;
  spbpPeriod: number;
  sncpPeriod: number;

  /** Private medical cover, in the years in which it must go through the payroll. */
  bikMedicalPeriod: number;
  itemsSubjectToClass1NIC: number;
  nonTaxOrNICPmt: number;
  dednsFromNetPay: number;
  payAfterStatDedns: number;
}

/** As the desktop shows them and sends them with the entry, and the server compares them. */
export interface PaymentFigures {
  deductionDetails: DeductionFigures;
  calculatedValues: PaymentValues;
  /** Of the payrolled benefit records: all of them, those paid out in cash, and those that bear Class 1 NICs. */
  benefitsTotalForTaxAndNIC: number;
  benefitsTotalForNetSalary: number;
  benefitsTotalForClass1NIC: number;
}

type OfItsPayRun =
  | "employee"
  | "company"
  | "batchId"
  | "multiPayrollId"
  | "isMultiPayroll"
  | "createdBy"
  | "status"
  | "notes"
  | "hmrc"
  | "payslipHtml"
  | "publishHold"
  | "publishedAt"
  | "undo"
  | "createdAt"
  | "updatedAt";

/** A payroll without what its pay run adds when it is stored. */
export type CalculatedPayroll = Omit<Payroll, OfItsPayRun>;

/** What else changes once the payroll is stored. */
export interface PaymentEffects {
  /** The payment reports the leaving, so that the employee becomes inactive. */
  isFinal: boolean;
  /** The one-off benefits that it took. */
  oneTimeBenefitIds: string[];
  /** The pension lump sums and the flexible payment that it paid. */
  pensionPaymentIds: RecordId[];
  /** What a starter's first payroll decides: the declaration to HMRC, and whether a P45's pay and tax count. */
  starterDecision: {
    startDec: StarterDeclaration | null;
    usePreviousPay: boolean;
    taxYearStart: number;
  } | null;
  /** The payrolls at linked companies that its NICs rest on; they are stored as one-way keys only. */
  linkedPayrollIds: string[];
}

/** A rule that refuses the payment, or a figure on which the desktop and the server disagree. */
export interface CalculationError {
  /** The figure, the input, or the area of the rule. */
  field: string;
  code?: string;
  reason?: string;

  /** The desktop's figure as it was sent, the server's, and the pounds between them. */
  frontend?: unknown;
  backend?: number;
  difference?: number;

  /** The benefit record at fault, and the field of it. */
  id?: string;
  category?: string;
  recordField?: string;
  /** The company car or van at fault, or how many cars there are. */
  car?: string;
  count?: number;
  /** Why the calculation broke off. */
  message?: string;
}

export interface CalculatedPayment {
  ok: true;
  figures: PaymentFigures;
  payroll: CalculatedPayroll;
  effects: PaymentEffects;
}

export interface RefusedPayment {
  ok: false;
  errors: CalculationError[];
  /** The periods that could have been paid, where others were asked for. */
  coverage?: PeriodCoverage;
}

export type PaymentResult = CalculatedPayment | RefusedPayment;

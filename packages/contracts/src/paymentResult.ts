/** The result of calculating one payment: every figure and the payroll to store, or the reasons for refusing it. */
import type { RecordId, StarterDeclaration } from "./employee.ts";
import type { PeriodCoverage } from "./payment.ts";
import type { Payroll, PayrollDeductions } from "./payroll.ts";

/** Pounds. */
export type DeductionFigures = Required<Omit<PayrollDeductions, "priorYearTax">> & {
  /** The tax on arrears of a closed tax year, if the payment has any. */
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

/** The figures that the desktop shows and sends with the entry, and that the server compares. */
export interface PaymentFigures {
  deductionDetails: DeductionFigures;
  calculatedValues: PaymentValues;
  /** Totals of the payrolled benefit records: all of them, those paid in cash, and those subject to Class 1 NICs. */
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

/** A payroll without the fields that are added when its pay run is stored. */
export type CalculatedPayroll = Omit<Payroll, OfItsPayRun>;

/** What the payment means for other records. */
export interface PaymentEffects {
  /** The payment reports the leaving, so that the employee becomes inactive. */
  isFinal: boolean;
  /** The one-off benefits that this payment taxed. */
  oneTimeBenefitIds: string[];
  /** The pension lump sums and the flexible payment that it paid. */
  pensionPaymentIds: RecordId[];
  /** What a starter's first payroll decides: the declaration to HMRC, and whether a P45's pay and tax count. */
  starterDecision: {
    startDec: StarterDeclaration | null;
    usePreviousPay: boolean;
    taxYearStart: number;
  } | null;
  /** The payrolls at linked companies that the NICs depend on. Only hashes of these ids are stored. */
  linkedPayrollIds: string[];
  /** Set if the NICs were worked out without the pay of the person's other record at this company. */
  isOtherRecordLeftOut?: true;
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

  /** A payment smaller than its own deductions: the employee's NICs, and the pounds by which it is too small. */
  nic?: number;
  shortfall?: number;

  /** The benefit record at fault, and the field of it. */
  id?: string;
  category?: string;
  recordField?: string;
  /** The company car or van at fault, or how many cars there are. */
  car?: string;
  count?: number;
  /** The error message, if the calculation threw. */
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
  /** The periods that could have been paid, if the request asked for others. */
  coverage?: PeriodCoverage;
}

export type PaymentResult = CalculatedPayment | RefusedPayment;

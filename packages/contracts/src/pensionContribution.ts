/** Workplace pension contributions: the tax relief of one payment, and what the employer owes the provider for it. */
import type { RecordId, StoredDate } from "./employee.ts";
import type { PayFrequency } from "./payPeriod.ts";
import type { RecordPagination } from "./recordPage.ts";

export type ReliefMethod = "net_pay" | "relief_at_source";

/** The employee's contribution for one payment in pounds: before tax relief, and as deducted from pay. */
export interface PensionRelief {
  method: ReliefMethod;
  gross: number;
  deducted: number;
}

export type ContributionPaymentStatus = "pending" | "paid" | "partial" | "failed" | "cancelled";
export type ContributionPaymentMethod =
  | "bank_transfer"
  | "direct_debit"
  | "cheque"
  | "other"
  | "auto_paid";

/** The contribution of one payroll, and how far it is paid over to the pension provider. Amounts are pounds. */
export interface PensionContribution<Id = RecordId, Instant = StoredDate> {
  _id: Id;
  employee: Id;
  company: Id;
  payroll: Id;
  /** The calendar year of the payday. */
  year: number;
  /** The start year of the payday's tax year. For older records without it, the payday decides. */
  taxYearStart?: number;
  month?: number;
  week?: number;
  payrollType: PayFrequency;
  payrollDate: Instant;
  employeeContribution: number;
  employerContribution: number;
  /** What the employer owes the provider. */
  totalContribution: number;
  paymentStatus: ContributionPaymentStatus;
  paymentDetails: {
    /** All payments so far. */
    paidAmount: number;
    paidDate: Instant | null;
    paidBy: Id | null;
    paymentMethod?: ContributionPaymentMethod | null;
    paymentReference: string | null;
    notes: string | null;
  };
  pensionScheme: {
    schemeName: string | null;
    schemeReference: string | null;
    schemeType: "workplace" | "occupational" | "personal" | "sipp" | "other";
  };
  contributionType: "salary_sacrifice" | "gross_pay" | ReliefMethod;
  /** The FPS amounts of this one payment. */
  fpsData: {
    empeePenContribnsPaid?: number;
    empeePenContribnsNotPaid?: number;
    reportedInFPS: boolean;
    fpsSubmissionDate: Instant | null;
  };
  /** Only active records count. */
  status: "active" | "cancelled" | "adjusted";
  adjustment: {
    isAdjusted: boolean;
    adjustedFrom: Id | null;
    adjustmentReason: string | null;
    adjustedBy: Id | null;
    adjustedAt: Instant | null;
  };
  createdBy: Id;
  createdAt: Instant;
  updatedBy: Id | null;
  updatedAt: Instant;
}

/** An employee's contributions of a tax year, as the FPS tells them apart. */
export interface PensionYtdValues {
  empeePenContribnsPaidYTD: number;
  empeePenContribnsNotPaidYTD: number;
}

/** One contribution in the list of an employee. */
export interface ContributionRow {
  id: string;
  payrollDate: StoredDate;
  payrollType: PayFrequency;
  totalContribution: number;
  paidAmount: number;
  unpaidAmount: number;
  paymentStatus: ContributionPaymentStatus;
  paymentPercentage: number;
}

/** The totals cover all contributions of the period; the rows are one page of one status. */
export interface ContributionSummary {
  summary: {
    total: number;
    paid: number;
    unpaid: number;
    /** How many are paid in part. */
    partial: number;
  };
  contributions: ContributionRow[];
  pagination: RecordPagination;
}

export interface ContributionDashboard {
  statusBreakdown: {
    _id: ContributionPaymentStatus;
    count: number;
    totalAmount: number;
    paidAmount: number;
  }[];
  totals: {
    /** Only where there are contributions. */
    _id?: null;
    totalContributions: number;
    totalPaid: number;
    totalUnpaid: number;
    /** The employees' ids: its length is their number. */
    employeeCount: RecordId[];
  };
}

export interface BatchPaymentResult {
  total: number;
  successful: number;
  failed: number;
  results: { contributionId: string; success: boolean }[];
}

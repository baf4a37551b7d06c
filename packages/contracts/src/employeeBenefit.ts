/** A benefit or cash allowance of one employee. Company cars and vans are stored on the employee instead. */
import type { RecordId, StoredDate } from "./employee.ts";

export type BenefitCategory =
  | "childcare_payment"
  | "tool_allowances"
  | "mileage_excess"
  | "suggestion_scheme"
  | "director_income_tax"
  | "accommodation_refund"
  | "mobile_phone"
  | "vouchers"
  | "medical_insurance"
  | "life_insurance"
  | "gym_membership"
  | "club_membership"
  | "other_taxable";

export type BenefitFrequency = "one-time" | "weekly" | "monthly" | "annual";
export type BenefitRecurrence = "ongoing" | "fixed_term" | "one_time";

export interface EmployeeBenefit<Id = RecordId, Instant = StoredDate> {
  _id: Id;
  employee: Id;
  company: Id;
  category: BenefitCategory;
  /** Pounds: once, or for each week, month or year. */
  amount: number;
  paymentFrequency: BenefitFrequency;
  effectiveDate: Instant;
  /** The last day; only a fixed-term benefit has one. */
  endDate: Instant | null;
  /** The start year of the tax year in which the benefit begins. The calculation uses the dates, not this field. */
  taxYear: number;
  description: string;
  /** False once it is deleted. */
  isActive: boolean;
  recurrenceType: BenefitRecurrence;
  /** True if the benefit is taxed through the payroll. Set to false once a payroll has taxed a one-off benefit. */
  includeInPayroll: boolean;
  /** True for cash that is paid with the net pay, as opposed to a benefit in kind. */
  paidToEmployee: boolean;
  /** Legacy fields; nothing reads or writes them. */
  totalPeriod?: number | null;
  periodPay?: number | null;
  payrolledToDate?: number | null;
  payrolledAsOf?: string | null;
  createdBy: Id;
  updatedBy?: Id | null;
  createdAt: Instant;
  updatedAt: Instant;
}

/** The number of records and the sum of their amounts in pounds, as entered, regardless of frequency. */
export interface BenefitTotal {
  count: number;
  total: number;
}

export type BenefitsByCategory = Partial<Record<BenefitCategory, BenefitTotal>>;

/** The benefits of one employee that begin in a tax year. */
export interface EmployeeBenefitSummary {
  summary: BenefitTotal & {
    /** What the payrolls of the year have taxed so far. */
    ytd: number;
    byCategory: BenefitsByCategory;
  };
  benefits: EmployeeBenefit[];
}

/** The benefits of all of a company's employees that begin in a tax year. */
export interface CompanyBenefitSummary {
  companyTotal: number;
  totalCount: number;
  byCategory: BenefitsByCategory;
  byEmployee: (BenefitTotal & {
    employee: { _id: RecordId; firstName?: string; lastName?: string };
  })[];
}

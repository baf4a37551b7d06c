/** Pension contributions, and their payment to the provider. Only pay runs create them. */
import type { Employee, RecordId } from "../employee.ts";
import type { Day } from "../payPeriod.ts";
import type {
  BatchPaymentResult,
  ContributionDashboard,
  ContributionPaymentMethod,
  ContributionPaymentStatus,
  ContributionSummary,
  PensionContribution,
  PensionYtdValues,
} from "../pensionContribution.ts";
import type { RecordPageQuery } from "../recordPage.ts";
import { route, type Success } from "./route.ts";

/** `taxYear` (a start year) wins over `year` (a calendar year, by default the current one). */
export interface ContributionPeriod {
  year?: number;
  taxYear?: number;
}

/** The first and the last payday, both included. */
export interface PaydayRange {
  startDate?: Day;
  asOfDate?: Day;
}

export interface ProviderPayment {
  /** A bank transfer by default. */
  paymentMethod?: ContributionPaymentMethod;
  paymentReference?: string;
  notes?: string;
  /** Now by default. */
  paymentDate?: string;
}

export interface ContributionSummaryQuery extends ContributionPeriod, RecordPageQuery {
  /** Days or instants. */
  startDate?: string;
  endDate?: string;
  status?: ContributionPaymentStatus | "all";
}

export interface PendingContribution extends Omit<PensionContribution, "employee"> {
  employee: ({ _id: RecordId } & Pick<Employee, "firstName" | "lastName" | "payrollId">) | null;
}

const BASE = "/api/pension-contributions";

export const pensionContributionsApi = {
  yearToDate: route("GET", `${BASE}/ytd/:employeeId`).typed<{
    /** Here `year` is the start year of a tax year. */
    query: { year?: number };
    response: Success<PensionYtdValues>;
  }>(),
  markPaid: route("POST", `${BASE}/:contributionId/mark-paid`).typed<{
    body: ProviderPayment & { paidAmount: number };
    response: Success<PensionContribution> & { message: string };
  }>(),
  batchPayment: route("POST", `${BASE}/batch-payment/:companyId`, {
    maxValues: 25_000,
    longLists: ["contributionIds"],
  }).typed<{
    /** Without `contributionIds`, everything outstanding in the period is paid. */
    body: ProviderPayment & ContributionPeriod & PaydayRange & { contributionIds?: string[] };
    response: Success<BatchPaymentResult> & { message: string };
  }>(),
  employeeSummary: route("GET", `${BASE}/summary/:employeeId`).typed<{
    query: ContributionSummaryQuery;
    response: Success<ContributionSummary>;
  }>(),
  dashboard: route("GET", `${BASE}/dashboard/:companyId`).typed<{
    query: ContributionPeriod;
    response: Success<ContributionDashboard>;
  }>(),
  pending: route("GET", `${BASE}/pending/:companyId`).typed<{
    query: ContributionPeriod & PaydayRange;
    response: Success<PendingContribution[]> & { count: number };
  }>(),
};

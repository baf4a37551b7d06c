/** What a previous agent may still read of a company that moved away. Account owners only. */
import type { EpsSubmission } from "../eps.ts";
import type { Day } from "../payPeriod.ts";
import type { PayrollBatch } from "../payRun.ts";
import type { ListedPayroll } from "../payRunViews.ts";
import { route, type Success } from "./route.ts";

/** The company as it was when it left. Missing values are empty. */
export type CompanySnapshot = Record<
  | "name"
  | "companyType"
  | "payeReference1"
  | "payeReference2"
  | "accountOfficeReference"
  | "utrNumber"
  | "companyNo",
  string
>;

export interface ArchivedMove {
  ref: string;
  toOffice: string;
  transferredAt: string;
  /** The last day of access. */
  until: Day;
}

export interface ArchiveEntry extends ArchivedMove {
  id: string;
  companyId: string;
  companyName: string;
}

export interface ArchiveSummary extends ArchivedMove {
  company: (CompanySnapshot & { id: string }) | null;
}

/** An employee whom the new agent has edited shows no details: they are the new agent's now. */
export type ArchivedEmployee =
  | { id: string; changedAfterMove: true }
  | {
      id: string;
      changedAfterMove?: undefined;
      name: string;
      payrollId: string;
      dateStarted: string | null;
      leavingDate: string | null;
      status: string;
      payrollType: string;
    };

export type ArchivedPayee =
  | { _id: string; changedAfterMove: true }
  | {
      _id: string;
      changedAfterMove?: undefined;
      firstName: string;
      lastName: string;
      payrollId: string;
    };

export type ArchivedPayroll = Omit<ListedPayroll, "employee" | "createdBy"> & {
  employee: ArchivedPayee;
};

type Run = PayrollBatch;
type Eps = EpsSubmission<string, string>;

export type ArchivedRun = Pick<
  Run,
  | "batchId"
  | "payDate"
  | "submissionStatus"
  | "finalSubmissionChoice"
  | "totalEmployees"
  | "totalGrossAmount"
  | "totalNetAmount"
  | "createdAt"
> & {
  _id: string;
  hmrc?: Pick<NonNullable<Run["hmrc"]>, "correlationId" | "submittedAt" | "respondedAt">;
};

export type ArchivedEps = Pick<
  Eps,
  "taxYear" | "taxYearStart" | "taxMonth" | "submissionStatus" | "createdAt"
> & {
  _id: string;
  hmrc?: Pick<NonNullable<Eps["hmrc"]>, "correlationId" | "submittedAt">;
};

export const ARCHIVE_PAYROLLS_PER_PAGE = 200;

export const companyArchiveApi = {
  list: route("GET", "/company-archive").typed<{ response: Success<{ items: ArchiveEntry[] }> }>(),
  summary: route("GET", "/company-archive/:companyId").typed<{
    response: Success<ArchiveSummary>;
  }>(),
  employees: route("GET", "/company-archive/:companyId/employees").typed<{
    response: Success<{ total: number; items: ArchivedEmployee[] }>;
  }>(),
  payrolls: route("GET", "/company-archive/:companyId/payrolls").typed<{
    /** `taxYear` as "26-27". */
    query: { taxYear?: string; page?: number };
    response: Success<{ total: number; items: ArchivedPayroll[] }>;
  }>(),
  submissions: route("GET", "/company-archive/:companyId/submissions").typed<{
    response: Success<{ batches: ArchivedRun[]; eps: ArchivedEps[]; truncated: boolean }>;
  }>(),
};

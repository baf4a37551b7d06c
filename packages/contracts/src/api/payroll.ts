/** Pay runs, from their creation to HMRC's answer, and the payrolls in them. `:batchId` is a run's `_id`. */
import type { HoursWait } from "../company.ts";
import type { RecordId } from "../employee.ts";
import type { FinalChoice } from "../finalSubmission.ts";
import type { FpsValidation } from "../fpsValidation.ts";
import type { KeptPayRun, KeptPayRunSummary } from "../keptPayRun.ts";
import type { Day } from "../payPeriod.ts";
import type { SettledHours, WorkingStatus } from "../payroll.ts";
import type { PayrollReference } from "../payrollReference.ts";
import type { HmrcError, HmrcExchange, SubmissionStatus } from "../payRun.ts";
import type { SentPayRunEntry } from "../payRunEntry.ts";
import type {
  EmployeePayroll,
  ListedPayroll,
  ListedPayRun,
  PayrollCompany,
  PayrollEmployee,
  PayrollView,
  PayRunDetail,
  PayRunTotals,
  PayRunView,
  PayslipEmployee,
  PublishResult,
  PublishState,
  RunRevert,
  PayrollSubmission,
} from "../payRunViews.ts";
import { type PagePosition, type PageQuery, route, type Success, wholePage } from "./route.ts";

interface ListQuery extends PageQuery {
  status?: WorkingStatus;
  /** The calendar year and month of the payday. */
  year?: number;
  month?: number;
  /** Part of a run's key, or of a payroll's gross or net pay. */
  search?: string;
}

export type PayrollListQuery = ListQuery & {
  isMultiPayroll?: boolean;
  /** The key of one run. */
  run?: string;
};
export type PayRunListQuery = ListQuery & { multi?: boolean };

export type PayrollPagination<Total extends string> = Record<Total, number> & PagePosition;

type Paged<Data, Total extends string> = Success<Data> & { pagination: PayrollPagination<Total> };

export interface NewPayRun {
  /** A row without a `paymentDate` is paid on the run's. */
  employees: (Omit<SentPayRunEntry, "paymentDate"> & {
    paymentDate?: Day;
    /** Only used in refusals. */
    employeeName?: string;
  })[];
  /** Defaults to the first row's. */
  paymentDate?: Day;
  notes?: string | null;
  multi?: boolean;
  finalSubmission?: FinalChoice;
  /** The discarded run that this one replaces. Its kept amounts are then removed. */
  madeAgainFrom?: string;
  /** Stored with the company. Has only the frequencies of which the run tells something new. */
  hoursWait?: HoursWait;
}

export interface CreatedPayRun {
  batch: PayRunView;
  payrolls: PayrollView[];
  validationSummary: { checked: number; valid: number };
}

export interface CheckedPayRun {
  batch: PayRunView;
  fpsValidation: FpsValidation;
  submissionStatus: SubmissionStatus;
}

export interface PayRunStatus {
  /** False for a rejected run, although the HTTP status is 200. */
  success: boolean;
  state: SubmissionStatus;
  data: Pick<HmrcExchange, "lastErrorCode" | "detail"> & {
    submissionStatus: SubmissionStatus;
    lastError: string | null;
    correlationId: string | null;
    /** Only for a rejected run. */
    errors?: Pick<HmrcError, "number" | "text" | "employeeName">[];
  };
}

/** One person's hours from the phone that came after the run was made. */
export interface HoursLeftOut extends SettledHours {
  employeeId: RecordId;
}

/** What to do with a submission whose outcome is unknown. */
export interface StuckResolution {
  action: "resend" | "abandon" | "received";
  confirmNotReceived?: boolean;
}

export type QueuedSubmission = Success<{ queued: true; submissionStatus: "ready" }>;

const COMPANY = "/payroll/company/:companyId";
const EMPLOYEE = `${COMPANY}/employee/:employeeId` as const;
const RUN = `${COMPANY}/batch/:batchId` as const;

export const payrollApi = {
  /** The response has no envelope. */
  fields: route("GET", "/payroll/payrollfields").typed<{ response: PayrollReference[] }>(),

  companyPayrolls: route("GET", COMPANY).typed<{
    query: PayrollListQuery;
    response: Paged<
      {
        company: PayrollCompany;
        payrolls: {
          employee: PayslipEmployee | null;
          /** Set if the name isn't enough: others in the list, on any page, have the same one. */
          listedName?: string;
          payrolls: (ListedPayroll & PayrollSubmission)[];
        }[];
      },
      "totalPayrolls"
    >;
  }>(),
  employeePayrolls: route("GET", EMPLOYEE).typed<{
    query: PayrollListQuery;
    response: Paged<
      { company: PayrollCompany; employee: PayrollEmployee; payrolls: EmployeePayroll[] },
      "totalPayrolls"
    >;
  }>(),
  getPayroll: route("GET", `${EMPLOYEE}/:payrollId`).typed<{
    response: Success<{ company: PayrollCompany; employee: PayrollEmployee; payroll: PayrollView }>;
  }>(),
  updatePayroll: route("PUT", `${EMPLOYEE}/:payrollId`).typed<{
    /** Only the notes can change. A `paymentDate` other than the stored one is refused. */
    body: { notes?: string | null; payment?: { paymentDate: Day } };
    response: Success<{ payroll: PayrollView }>;
  }>(),
  /** Creates a run that reports a leaving date without a payment. */
  createLeaverFps: route("POST", `${EMPLOYEE}/leaver-fps`).typed<{
    response: Success<{
      payrollId: string;
      batchId: string;
      mode: "sameYear" | "nextYear";
      submissionStatus?: SubmissionStatus;
    }>;
  }>(),

  /** A run can have 2,000 people, and each of them a hundred figures and more. */
  createRun: route("POST", `${COMPANY}/multi`, { maxMb: 16, maxValues: 400_000 }).typed<{
    body: NewPayRun;
    response: Success<CreatedPayRun>;
  }>(),
  listRuns: route("GET", `${COMPANY}/batch`).typed<{
    query: PayRunListQuery;
    response: Paged<{ company: PayrollCompany; batches: ListedPayRun[] }, "totalBatches">;
  }>(),
  /** Every run of a tax year (given by its start year), newest first, and the years that have runs. */
  runsOfYear: route("GET", `${COMPANY}/runs`).typed<{
    query: { taxYear: number };
    response: Success<{ runs: PayRunTotals[]; taxYears: number[] }>;
  }>(),
  getRun: route("GET", RUN).typed<{ response: Success<PayRunDetail> }>(),
  discardRun: route("DELETE", RUN).typed<{
    response: Success<{ deletedPayrolls: number; revert: RunRevert }>;
  }>(),
  /** Discards a run, and keeps what was entered in it until it has been made again. */
  makeAgain: route("POST", `${RUN}/make-again`).typed<{
    response: Success<{ deletedPayrolls: number; revert: RunRevert }>;
  }>(),
  keptRuns: route("GET", `${COMPANY}/kept-runs`).typed<{
    response: Success<{ runs: KeptPayRunSummary[] }>;
  }>(),
  keptRun: route("GET", `${COMPANY}/kept-runs/:keptId`).typed<{
    response: Success<KeptPayRun>;
  }>(),
  forgetKeptRun: route("DELETE", `${COMPANY}/kept-runs/:keptId`).typed<{
    response: { success: true };
  }>(),
  revalidateRun: route("POST", `${RUN}/revalidate`).typed<{
    response: Success<CheckedPayRun> & { message: string };
  }>(),
  setLateReasons: route("PUT", `${RUN}/late-reasons`, { maxValues: 5_000 }).typed<{
    /** A null or empty reason removes the stored one. */
    body: { reasons: { payrollId: string; lateReason: string | null }[] };
    response: Success<{ updated: number }>;
  }>(),
  setFinalSubmission: route("PUT", `${RUN}/final-submission`).typed<{
    body: { finalSubmission: FinalChoice };
    response: Success<CheckedPayRun>;
  }>(),
  setPayslipHtml: route("PUT", `${RUN}/payslip-html`, {
    ...wholePage("html"),
    maxValues: 5_000,
  }).typed<{
    body: { items: { payrollId: string; html: string }[] };
    response: Success<{ written: number }>;
  }>(),
  completeRun: route("POST", `${RUN}/complete`).typed<{
    response: Success<PayRunView> & { message: string };
  }>(),

  submitRun: route("POST", `${RUN}/submit`, { maxValues: 10_000 }).typed<{
    body: { withoutHours?: HoursLeftOut[] };
    response: QueuedSubmission;
  }>(),
  pollStatus: route("GET", `${RUN}/poll-status`).typed<{ response: PayRunStatus }>(),
  resolveStuck: route("POST", `${RUN}/resolve-stuck`).typed<{
    body: StuckResolution;
    response: Success<{ submissionStatus: "ready" | "draft" | "accepted" }> & { message: string };
  }>(),

  publishState: route("GET", `${RUN}/publish`).typed<{ response: Success<PublishState> }>(),
  publish: route("PUT", `${RUN}/publish`).typed<{
    body: { action: PublishResult["action"] };
    response: Success<PublishResult>;
  }>(),
  /** Stores the run's summary page, so that it can be shared. */
  saveShareDoc: route("POST", `${RUN}/share-doc`, wholePage("html")).reading<{
    body: { html: string };
    response: { success: true; id: string; title: string };
  }>(),
  createShareLink: route(
    "POST",
    "/payroll/:payrollId/share-link",
    wholePage("payslipHtml"),
  ).reading<{
    body: { payslipHtml: string; channel?: "whatsapp" | "copyLink" | "email" };
    response: { success: true; url: string; factor: "employee" };
  }>(),
  revokeShareLink: route("DELETE", "/payroll/:payrollId/share-link").typed<{
    body: { reason?: string };
    response: { success: true; revoked: number };
  }>(),
};

/** `/employees`: lists, the profile, creating and editing, leaving and removal, pay frequency. */
import type { Company } from "../company.ts";
import type {
  DeletionRequest,
  Employee,
  EmployeeStatus,
  LeavingDetails,
  LeavingReason,
  PayFrequencyChange,
  StatutoryLeaveType,
} from "../employee.ts";
import type { EmployeeFields, NewEmployeeFields } from "../employeeInput.ts";
import type { LeaverInfo } from "../leaverInfo.ts";
import type { NinoElsewhere } from "../niAggregation.ts";
import type { PayFrequencyPlan, PayFrequencyWarning } from "../payFrequencyPlan.ts";
import type { Day, PayFrequency } from "../payPeriod.ts";
import type { Payroll } from "../payroll.ts";
import type { PayrollCreateRow } from "../payrollCreateRow.ts";
import type { NumberingSettings } from "../payrollIds.ts";
import type { PayrollSubmission } from "../payRunViews.ts";
import type { StatutoryPaidSpan } from "../statutoryPay.ts";
import type { LogRow } from "./logs.ts";
import {
  type PagePosition,
  type PageQuery,
  route,
  type Success,
  type SuccessMessage,
} from "./route.ts";

/** An employee's record without its hashes and its lock. */
export interface EmployeeView extends Omit<Employee, "password" | "ninoHmac" | "runLock"> {
  _id: string;
}

/** Why "Remove employee" isn't offered. */
export type RemoveBlock = "EMPLOYEE_DELETE_HMRC_KNOWN" | "EMPLOYEE_HAS_PAYROLLS";

type CompanyName = Pick<Company, "_id" | "companyName" | "companyNo">;

/** Here the company's number is called `companyNumber`. */
export interface CompanyHeading extends Pick<Company, "_id" | "companyName"> {
  companyNumber?: string;
}

/** A row of the list over all companies. The `LeaverInfo` fields are present for leavers. */
export interface AccountEmployeeRow extends Omit<EmployeeView, "companyId">, Partial<LeaverInfo> {
  companyId?: CompanyName;
}

export interface CompanyEmployeeRow extends EmployeeView, Partial<LeaverInfo> {
  /** The tax week or month of the latest payroll; 0 if there is none. */
  lastPeriod: number;
  removeBlock: RemoveBlock | null;
}

export type EmployeePagination = PagePosition & { totalEmployees: number };

export interface EmployeeListQuery extends PageQuery {
  /** Matches first name, last name, e-mail address or NI number. */
  search?: string;
  status?: EmployeeStatus;
}

/** The last day that payrolls have paid, for each kind of leave. */
export type StatutoryPaidTo = Partial<
  Record<
    StatutoryLeaveType,
    Pick<StatutoryPaidSpan, "leaveStart" | "to"> & Partial<Pick<StatutoryPaidSpan, "childKey">>
  >
>;

export interface ProfileEmployee extends EmployeeView, Partial<LeaverInfo> {
  statutoryPaidTo: StatutoryPaidTo;
  removeBlock: RemoveBlock | null;
  /** The person also works at a company in association. */
  niLinkedActive: boolean;
  niAggregationCanEdit: boolean;
  niElsewhere?: NinoElsewhere;
}

export interface ProfilePayroll
  extends Omit<Payroll, "company" | "payslipHtml">, PayrollSubmission {
  _id: string;
  company: CompanyName;
}

export interface EmployeeProfile {
  employee: ProfileEmployee;
  company: CompanyHeading & Pick<Company, "companyType" | "status" | "owner">;
  /** Newest first. */
  payrolls: ProfilePayroll[];
  /** The latest 50. */
  logs: LogRow[];
  summary: {
    totalPayrolls: number;
    totalLogs: number;
    lastPayrollDate: string | null;
    lastLogDate: string | null;
  };
}

/** An automatic payroll ID, and whether it differs from the one that the form showed. */
export interface AssignedPayrollId {
  id: string;
  previewed: string;
  changed: boolean;
}

export interface EmployeeImport {
  companyId: string;
  /** At most 500. Each result repeats its row's `key`. */
  rows: {
    key: string | number;
    payload: NewEmployeeFields;
    /**
     * How many employees with this birthday and a similar name the user knows of. The row is refused if there are more by
     * now: a colleague may have imported the same file.
     */
    others?: number;
  }[];
  /** The numbering of rows that have no payroll ID. */
  missingSettings?: Partial<NumberingSettings> | null;
  saveAsCompanySetting?: boolean;
}

export type ImportRowResult = { key?: string | number } & (
  | ({
      status: "created";
      payrollId: string;
      /** What stops or spoils the first pay run with the new record, by the data check. */
      errors: ImportProblem[];
    } & Partial<Omit<AssignedPayrollId, "id">>)
  | ({ status: "failed" } & ImportProblem)
);

export interface ImportProblem {
  code: string;
  /** The column at fault. */
  field?: string;
  /** "Türkçe / English". */
  message: string;
}

/** What the import would do with a row. */
export interface ImportRowPreview {
  key?: string | number;
  /** Empty for a row that would be created. */
  refusals: ImportProblem[];
  warnings: ImportProblem[];
  /** How many employees of the company have this birthday and a similar name, and no NI number that tells them apart. */
  others?: number;
  /** One of the `others` who has the same name too, and so is most likely the same person. */
  here?: { name: string; payrollId: string };
}

/** An owner's removal has only the message. A team member gets 202 with the pending request. */
export interface RemovalResult extends SuccessMessage {
  code?: string;
  data?: { deletionRequest: DeletionRequest };
}

export interface PayFrequencyInput {
  to: PayFrequency;
  /** The `rev` of the plan that the user saw. */
  expectedRev: number;
  acknowledged?: PayFrequencyWarning["code"][];
  reason?: string;
}

export interface PayFrequencyChanged {
  success: true;
  plan: PayFrequencyPlan;
  entry: PayFrequencyChange;
  /** Always empty: each payroll spreads what is left of a benefit, so nothing is stored again. */
  benefits: never[];
  benefitsError: null;
  employee: Pick<EmployeeView, "_id" | "payrollType" | "payrollRev" | "payrollTypeHistory">;
}

type LeavingResult = Success<{ leavingDetails: LeavingDetails }> & SuccessMessage;

export const employeesApi = {
  list: route("GET", "/employees").typed<{
    query: EmployeeListQuery & { companyId?: string; role?: Employee["role"] };
    response: Success<AccountEmployeeRow[]> & { pagination: EmployeePagination };
  }>(),
  ofCompany: route("GET", "/employees/company/:companyId").typed<{
    query: EmployeeListQuery;
    response: Success<CompanyEmployeeRow[]> & {
      company: CompanyHeading;
      pagination: EmployeePagination;
    };
  }>(),
  /** Everything that the pay-run wizard calculates from. */
  forPayRun: route("GET", "/employees/company/:companyId/payroll-create").typed<{
    response: Success<PayrollCreateRow[]>;
  }>(),
  get: route("GET", "/employees/:id").typed<{ response: Success<EmployeeProfile> }>(),
  create: route("POST", "/employees").typed<{
    /** `others` is the preview's number: see `ImportRowPreview`. */
    body: NewEmployeeFields & { companyId: string; others?: number };
    response: Success<EmployeeView> & { payrollIdAssigned?: AssignedPayrollId };
  }>(),
  bulkImport: route("POST", "/employees/bulk-import", { maxMb: 16, maxValues: 60_000 }).typed<{
    body: EmployeeImport;
    response: Success<{ results: ImportRowResult[] }>;
  }>(),
  /**
   * At most 5,000 rows, and nothing is stored. A path of its own: an older server answers 404 instead of
   * importing the rows.
   */
  previewImport: route("POST", "/employees/bulk-import/preview", {
    maxMb: 16,
    maxValues: 500_000,
  }).reading<{
    body: Omit<EmployeeImport, "saveAsCompanySetting">;
    response: Success<{ results: ImportRowPreview[] }>;
  }>(),
  update: route("PUT", "/employees/:id").typed<{
    body: EmployeeFields;
    response: Success<EmployeeView> & { changedFields: string[]; ignoredKeys: string[] };
  }>(),
  remove: route("DELETE", "/employees/:id").typed<{
    body: { reason?: string; confirmHmrcKnown?: boolean };
    response: RemovalResult;
  }>(),
  approveRemoval: route("POST", "/employees/:id/delete-request/approve").typed<{
    body: { confirmHmrcKnown?: boolean };
    response: SuccessMessage & { code: string };
  }>(),
  rejectRemoval: route("POST", "/employees/:id/delete-request/reject").typed<{
    response: SuccessMessage & { code: string };
  }>(),
  restore: route("POST", "/employees/:id/restore").typed<{
    response: Success<Pick<EmployeeView, "_id" | "payrollId">>;
  }>(),
  /** `reason` is free text for the audit log. */
  markLeaver: route("PUT", "/employees/:id/mark-leaver").typed<{
    body: { dateOfLeaving: Day; reasonForLeaving?: LeavingReason; reason?: string };
    response: LeavingResult;
  }>(),
  cancelLeaver: route("PUT", "/employees/:id/cancel-leaver").typed<{
    body: { reason?: string };
    response: LeavingResult;
  }>(),
  planPayFrequency: route("GET", "/employees/:id/pay-frequency/plan").typed<{
    query: { to: PayFrequency };
    response: { success: true; plan: PayFrequencyPlan };
  }>(),
  changePayFrequency: route("PUT", "/employees/:id/pay-frequency").typed<{
    body: PayFrequencyInput;
    response: PayFrequencyChanged;
  }>(),
  /** `notPracticable: true` needs a reason of 10 to 500 characters. */
  setNiAggregation: route("PUT", "/employees/:id/ni-aggregation").typed<{
    body: { notPracticable: boolean; reason?: string };
    response: Success<{ niAggregationOff: { reason: string } | null }>;
  }>(),
};

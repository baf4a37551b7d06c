/** Pay runs and payrolls as the API shows them to a client. */
import type { Company } from "./company.ts";
import type { Employee, RecordId, StoredDate } from "./employee.ts";
import type { Day, TaxYearLabel } from "./payPeriod.ts";
import type { Payroll } from "./payroll.ts";
import type { PayrollBatch, RunOverview, SubmissionStatus } from "./payRun.ts";

export type PayrollView = Omit<Payroll, "undo"> & { _id: RecordId };

/** Lists also leave out `payment.hoursByDate` and `payment.hoursByWeek`. */
export type ListedPayroll = Omit<PayrollView, "payslipHtml">;

export type PayRunView = Omit<PayrollBatch, "unfinished"> & { _id: RecordId };

export interface CreatorName {
  _id: RecordId;
  firstName?: string;
  lastName?: string;
  email: string;
}

/** `createdBy` names the company's owner. A previous agent is only an id, and a team member is null. */
export type WithCreator<T> = Omit<T, "createdBy"> & { createdBy: CreatorName | RecordId | null };

/** The payments of a rejected run that other runs have made again. Amounts are pounds. */
export interface ReplacedPart {
  count: number;
  gross: number;
  cost: number;
  hmrc: number;
}

/** `names` has only the first ones, and `count` is the number of all. */
export interface FirstPeople {
  names: string[];
  count: number;
}

export type ListedPayRun = WithCreator<
  Omit<PayRunView, "fpsJSON" | "requestXML" | "responseXML">
> & {
  replaced?: ReplacedPart;
  /** An unsent run can't be sent after a value that it was calculated from has changed. */
  recordsChanged?: boolean;
  /** Then set if somebody has another tax code or basis. */
  newTaxCode?: true;
  /** Then set if it is the figures of this tax year that have changed. */
  changedYear?: TaxYearLabel;
  /**
   * People whose pay, deductions or leave on the record have changed since an unsent run was calculated. It can still be sent:
   * the change may be meant for the next payday.
   */
  oldPay?: FirstPeople;
  /** In place of `oldPay`, if HMRC has a later run that includes this one: its pay can't change any more. */
  fixedPay?: FirstPeople;
  /** People who may be due on the payday of an unsent run, and were added after it was made. */
  addedSince?: FirstPeople;
};

/** A run in the list of a tax year. Amounts are pounds, over all of its payrolls. */
export interface PayRunTotals extends Omit<RunOverview, "employeeIds"> {
  _id: string;
  batchId: string;
  payDate: Day;
  status: SubmissionStatus;
  count: number;
  gross: number;
  net: number;
  cost: number;
  replaced?: ReplacedPart;
  /** Of the first few employees; `count` says how many there are. */
  names: string[];
  /** Of a leaver's own report that HMRC hasn't accepted: the leaving date in it. */
  leftOn?: Day;
}

/** What a payslip shows of the company. Every answer from which a payslip is drawn has these fields. */
export const PAYSLIP_COMPANY_FIELDS = ["companyName"] as const satisfies readonly (keyof Company)[];

export type PayslipCompany = Pick<Company, (typeof PAYSLIP_COMPANY_FIELDS)[number]>;

export type PayrollCompany = Pick<Company, "_id" | "companyType" | "status"> & PayslipCompany;

export type NamedEmployee = { _id: RecordId } & Pick<
  Employee,
  "firstName" | "lastName" | "email" | "jobTitle" | "payrollId"
>;

export type PayrollEmployee = NamedEmployee &
  Pick<Employee, "payrollType" | "salaryType" | "fixedSalary" | "status"> & {
    hourlyRate?: Employee["hourlyPrice"];
  };

/** What a payslip shows of the employee. */
export const PAYSLIP_PERSON_FIELDS = [
  "firstName",
  "lastName",
  "payrollId",
  "jobTitle",
  "nicNumber",
  "nicCategory",
  "taxCode",
] as const satisfies readonly (keyof Employee)[];

/** With the card beside the payslip. */
export const PAYSLIP_EMPLOYEE_FIELDS = [
  ...PAYSLIP_PERSON_FIELDS,
  "email",
  "phone",
  "mobilePhone",
  "city",
  "postcode",
  "fullAddress",
  "payrollType",
  "salaryType",
  "fixedSalary",
  "hourlyPrice",
  "dateStarted",
  "leavingDetails",
  "status",
] as const satisfies readonly (keyof Employee)[];

export type PayslipEmployee = { _id: RecordId } & Pick<
  Employee,
  (typeof PAYSLIP_EMPLOYEE_FIELDS)[number]
>;

export type BatchInfo = Pick<
  PayrollBatch,
  | "batchId"
  | "status"
  | "totalEmployees"
  | "totalGrossAmount"
  | "totalNetAmount"
  | "completedAt"
  | "createdAt"
>;

export interface PayrollSubmission {
  /** The status of the payroll's run; missing if the run is. */
  submissionStatus?: SubmissionStatus;
}

/** A payroll in one employee's list; `batchInfo` holds the totals of its run. */
export type EmployeePayroll = WithCreator<
  ListedPayroll & PayrollSubmission & { batchInfo?: BatchInfo }
>;

/** `employee` is null if the employee has been deleted. */
export type RunPayroll = WithCreator<
  Omit<ListedPayroll, "employee"> & { employee: NamedEmployee | null }
>;

export interface PayRunDetail {
  company: PayrollCompany & {
    /** "123/AB456". */
    payeRef: string;
    companyEmail: string;
    companyTelephone: string;
  };
  batch: WithCreator<PayRunView>;
  payrolls: RunPayroll[];
}

/** What discarding a run has undone. */
export interface RunRevert {
  pensionCancelled: number;
  benefitsRestored: number;
  employeesRestored: number;
  /** Ids of employees whose records were left alone because they have a later payroll. */
  employeesSkipped: string[];
}

export interface PayslipPublishRow {
  payrollId: string;
  employeeId: string | null;
  published: boolean;
  publishedAt: StoredDate | null;
  held: boolean;
  seen: boolean;
  viewedAt: StoredDate | null;
  version: number | null;
}

/** Which of a run's payslips are in the employees' phone app. */
export interface PublishState {
  /** The company has switched the employee app on. */
  employeeApp: boolean;
  mode: "auto" | "manual";
  submissionStatus?: SubmissionStatus;
  canPublish: boolean;
  state: "none" | "published" | "held" | "not_published";
  payDate: Day | null;
  counts: { total: number; published: number; held: number; seen: number };
  rows: PayslipPublishRow[];
}

export type PublishResult =
  | { action: "publish"; published: number; skipped: number; corrected: number }
  | { action: "hold" | "release"; count: number };

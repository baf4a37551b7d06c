/**
 * Hours that reach a pay run from a file or from the employer's phone: how the file is read, what was found in it for
 * each employee, and the rows that a pay run is given. Hours are hundredths of an hour and money is whole pence, until
 * the pay run's own rows, which hold hours and pounds.
 */
import type { RecordId, StoredDate } from "./employee.ts";
import type { HourLine } from "./hourLine.ts";
import type { Day, PayFrequency } from "./payPeriod.ts";

/** A cell without a value is null, never an empty text. */
export type ImportCell = string | number | boolean | null;
export type ImportCells = readonly ImportCell[];

/** One row a shift or day, one a pay line with its pay code, or one an employee for the whole period. */
export type ImportLayout = "shift" | "lines" | "summary";
export type ImportKind =
  | "normal"
  | "overtime"
  | "holiday"
  | "sick"
  | "bonus"
  | "commission"
  | "ignore";
export type ImportTarget =
  | "payrollId"
  | "nino"
  | "displayName"
  | "date"
  | "periodStart"
  | "periodEnd"
  | "start"
  | "end"
  | "breakMinutes"
  | "hours"
  | "payCode"
  | "rate"
  | "multiplier"
  | "amount"
  | "flag"
  | "ignore";
/** Whether a payment is taxed, bears National Insurance and counts towards the minimum wage. */
export type ImportFlag = "taxable" | "nicable" | "nmw";
export type ImportDateFormat = "DD/MM/YYYY" | "YYYY-MM-DD" | "MM/DD/YYYY";
export type ImportHoursFormat = "decimal" | "hhmm" | "minutes";
export type ImportDecimal = "dot" | "comma";

/** A number or a fraction ("4/3"), kept as the source gave it. */
export type ImportMultiplier = number | string;

export interface MappedColumn {
  /** The header exactly as the file has it. */
  source: string;
  target: ImportTarget;
  kind?: ImportKind;
  multiplier?: ImportMultiplier;
  /** Ties together the columns of one payment in a wide file. */
  slot?: string;
  flag?: ImportFlag;
}

export interface MappedPayCode {
  source: string;
  kind: ImportKind;
  multiplier?: ImportMultiplier | null;
}

/** What each column of a file means. */
export interface ColumnMapping {
  /** The key of the template that it began as. */
  template: string | null;
  layout: ImportLayout;
  format: {
    dateFormat: ImportDateFormat;
    hoursFormat: ImportHoursFormat;
    decimal?: ImportDecimal;
    /** The first row of the file is 1. */
    headerRow?: number;
  };
  columns: MappedColumn[];
  payCodes: MappedPayCode[];
  /** Of hours without a pay code. */
  defaultKind: ImportKind;
  /** The payment whose rate is taken by those that have none of their own. */
  slotRateFallback?: { slot: string };
}

/** A pay code of a file, and how many rows have it. */
export interface PayCodeFound {
  source: string;
  rows: number;
}

export interface ImportIssue {
  /** Upper snake case; clients have a text for each. */
  code: string;
  /** An error keeps the row, or the employee, out of the pay run. */
  level: "error" | "warning" | "info";
  params: Record<string, unknown>;
}

/** Hours, as hundredths or as minutes, whichever the cell held, or an amount. */
export interface RowEntry {
  kind: Exclude<ImportKind, "ignore">;
  /** The pay code or description that it came under. */
  code: string | null;
  centi?: number;
  minutes?: number;
  ratePence: number | null;
  multiplier: ImportMultiplier | null;
  amountPence: number | null;
  nmwExcluded?: true;
}

/** What one row of a file says. */
export interface ImportedRow {
  /** The first row of the file is 1. */
  rowNo: number;
  payrollId: string | null;
  nino: string | null;
  /** Only to show: a name identifies nobody. */
  displayName: string | null;
  date: Day | null;
  /** Minutes after midnight. */
  start: number | null;
  end: number | null;
  periodStart: Day | null;
  periodEnd: Day | null;
  entries: RowEntry[];
  issues: ImportIssue[];
}

export type ImportMatch = "payrollId" | "nino";

/** "raw" rows are not mapped yet, or empty; "header" are those up to the header row. */
export type ImportRowStatus = "raw" | "header" | "matched" | "unmatched" | "error";

export interface MatchedRow extends ImportedRow {
  status: "matched" | "unmatched" | "error";
  employeeId: RecordId | null;
  matchedBy: ImportMatch | null;
}

/** What the rows of one employee add up to. */
export interface EmployeeEntry {
  kind: RowEntry["kind"];
  code?: string | null;
  centi?: number | null;
  ratePence?: number | null;
  multiplier?: ImportMultiplier | null;
  amountPence?: number | null;
  nmwExcluded?: boolean;
  /** Shown, and counted for the minimum wage, but not paid from the file: the salary holds it. */
  dropped?: boolean;
  /** The rows of the file that it sums. */
  rows?: number[];
}

/** The 52-week holiday rate of an employee paid weekly, to choose in place of the usual one. */
export interface ImportHolidayRate {
  ratePence: number | null;
  weeksUsed: number;
  complete: boolean;
  includeExtras: boolean;
  basicHourlyPence: number | null;
  extrasWeeklyPence: number | null;
}

export interface EmployeeTotals {
  employeeId: RecordId;
  name: string;
  payrollId?: string;
  /** Absent where the hours were entered on the phone. */
  matchedBy?: ImportMatch;
  rowNos: number[];
  entries: EmployeeEntry[];
  sickDays?: Day[];
  holidayDays?: Day[];
  /** The normal hours worked on each day. */
  normalDays?: { date: Day; centi: number }[];
  issues: ImportIssue[];
  /** Can go into the pay run as it stands. */
  applicable: boolean;
  holidayRate?: ImportHolidayRate;
}

export interface ImportSummary {
  rows: number;
  matched: number;
  unmatched: number;
  /** Rows and employees with an error, and with a warning. */
  errors: number;
  warnings: number;
  employees: number;
  applicable: number;
}

/** With the limit of a pay run: the employees above it take a further one. */
export interface ImportPreview extends ImportSummary {
  maxEmployees: number;
  tooManyEmployees: boolean;
}

export type ImportFrequency = Exclude<PayFrequency, "IR" | "IO">;

/** How the work period came about: the tax period, the one before it, the file's dates, or the user's own. */
export type ImportPeriodSource = "tax" | "taxPrevious" | "file" | "user";

export interface ImportPeriod {
  /** Absent where the hours were entered on the phone. */
  payDate?: Day;
  freq: ImportFrequency;
  start?: Day;
  end?: Day;
  /** 1 when the hours are paid one period later. */
  arrears: 0 | 1;
  source?: ImportPeriodSource;
}

export type ImportStatus =
  | "parsed"
  | "previewed"
  | "awaiting_review"
  | "applied"
  | "replaced"
  | "discarded"
  | "failed";

export interface ImportFile {
  name: string;
  /** Of the bytes as they were sent, which are not kept. */
  sha256?: string;
  bytes?: number;
  format?: "csv" | "json" | "xlsx";
  encoding?: string;
  delimiter?: string;
  sheet?: string;
  sheets?: string[];
}

/** One file for one payday, or one period's hours from the phone. */
export interface TimesheetImport {
  companyId: RecordId;
  agentId?: RecordId | null;
  /** Of a phone entry, the account of the phone app. */
  uploadedBy: RecordId;
  source: "file" | "deputy" | "rotacloud" | "planday" | "mobile";
  trigger: "upload" | "manual" | "auto";
  file?: ImportFile;
  headers: string[];
  headerSignature: string;
  mappingId?: RecordId | null;
  template?: string | null;
  mapping?: ColumnMapping | null;
  period?: ImportPeriod;
  status: ImportStatus;
  summary?: Partial<ImportSummary>;
  useFileRates: boolean;
  saveRates: boolean;
  appliedBatchId?: RecordId | null;
  appliedAt?: StoredDate | null;
  expiresAt?: StoredDate | null;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

/** A company's mapping under a name, found again by the headers of a later file. */
export interface TimesheetMapping extends Omit<ColumnMapping, "template"> {
  companyId: RecordId;
  name: string;
  template?: string | null;
  headerSignature: string;
  arrears: 0 | 1;
  createdBy?: RecordId;
  updatedBy?: RecordId;
  lastUsedAt?: StoredDate | null;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

export type NmwOverrideReason = "ACCOMMODATION_OFFSET" | "FAMILY_WORKER" | "OTHER";

/** What one employee of an import puts into a row of a pay run. */
export interface ImportedPayRow {
  employeeId: string;
  salaryType?: "fixed" | "hourly";
  /** Only of employees paid by the hour. */
  workingHours?: number;
  hourlyPrice?: number;
  /** The normal hours have several rates, so that the basic pay is their lines' total. */
  basicFromLines?: true;
  additions: { overtimePay: number; holidayPay: number; bonus: number; commission: number };
  hourLines: HourLine[];
  timesheetImportId: string;
}

export interface ImportApplied {
  rows: ImportedPayRow[];
  skipped: { employeeId: string; name: string; code: string; params: Record<string, unknown> }[];
  /** Rates in pounds that the employees' records now have from the file. */
  rateUpdates: { employeeId: string; from: number | null; to: number }[];
  overrides: { employeeId: string; reason: NmwOverrideReason }[];
}

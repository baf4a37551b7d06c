/**
 * Hours imported into a pay run from a file or from the employer's phone: the column mapping, the result for
 * each employee, and the rows handed to the run. Hours are in hundredths and money is in pence, except in the
 * pay run's rows, which use hours and pounds.
 */
import type { RecordId, StoredDate } from "./employee.ts";
import type { HourLine } from "./hourLine.ts";
import type { Day, DayRange, PayFrequency } from "./payPeriod.ts";

/** A cell without a value is null, never an empty text. */
export type ImportCell = string | number | boolean | null;
export type ImportCells = readonly ImportCell[];
/** Several rows share the value. Whether each of them means all of it depends on what the column is. */
export interface MergedCell {
  merged: ImportCell;
}
/** Stands after the cells of a row, if the spreadsheet shows more of it than their values. */
export interface RowMarks {
  isHidden?: true;
  isCrossedOut?: true;
  /** The notes on its cells. */
  notes?: string[];
}
export type FileCell = ImportCell | MergedCell | RowMarks;
export type FileCells = readonly FileCell[];

/** What a row holds: one shift or day, one pay line with its pay code, or one employee's whole period. */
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
  /** Groups the columns that belong to one payment in a wide file. */
  slot?: string;
  flag?: ImportFlag;
  /** Whether a column of normal hours has these hours, too, as "Total hours" may. Without an answer, the headings decide. */
  isIncluded?: boolean;
}

export interface MappedPayCode {
  source: string;
  kind: ImportKind;
  multiplier?: ImportMultiplier | null;
}

/** Whose hours stand beside a name of the file. */
export interface MappedPerson {
  name: string;
  /** Null for nobody of the company. */
  employeeId: string | null;
}

/** What each column of a file means. */
export interface ColumnMapping {
  /** The key of the template that the mapping started from. */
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
  /** The kind given to hours that have no pay code. */
  defaultKind: ImportKind;
  /** Payments without a rate of their own use the rate of this slot. */
  slotRateFallback?: { slot: string };
  /** Only for a file with neither payroll IDs nor NI numbers: what the clerk has said of its names. */
  people?: MappedPerson[];
}

/** A pay code of a file, and how many rows have it. */
export interface PayCodeFound {
  source: string;
  rows: number;
  /** Its rates are those of other codes times a usual multiplier of overtime, so nobody has to enter one. */
  areRatesMultiplied?: true;
}

export interface ImportIssue {
  /** Upper snake case; clients have a text for each. */
  code: string;
  /** An error keeps the row, or the employee, out of the pay run. */
  level: "error" | "warning" | "info";
  params: Record<string, unknown>;
}

/** Either hours (in hundredths or in minutes, whichever the cell held) or an amount. */
export interface RowEntry {
  /** "overtimePay" is a sum without its hours. */
  kind: Exclude<ImportKind, "ignore"> | "overtimePay";
  /** The pay code or description that the file gave the entry. */
  code: string | null;
  centi?: number;
  minutes?: number;
  ratePence: number | null;
  multiplier: ImportMultiplier | null;
  amountPence: number | null;
  nmwExcluded?: true;
  /** The amount is only the total of the hours beside it, so it isn't paid. */
  dropped?: true;
  /** The rate is that of nights or other special hours, and not what somebody usually has. */
  isOwnRate?: true;
  /** The amount's column is called Amount, Value or Pay amount, and nobody has said what it pays. */
  isUnnamed?: true;
  /** The heading of an amount, such as "Tips". The payslip has it beside "Bonus". */
  paidFor?: string;
  /** The heading of an amount that may be a salary. */
  column?: string;
  /** The column is called "Bonus" or the like, so it can't be the pay for the hours, or "Extra hours". */
  isExtra?: true;
  /** The amount stands below "Gross pay", beside columns of hours that are empty: a salary is paid already. */
  isTotal?: true;
  /** The hours are the time between start and end, because the row's cell for them is empty. */
  isFromClock?: true;
}

/** What one row of a file says. */
export interface ImportedRow {
  /** The first row of the file is 1. */
  rowNo: number;
  payrollId: string | null;
  nino: string | null;
  /** Names are never matched: in a file without payroll IDs, the clerk says whose they are (`MappedPerson`). */
  displayName: string | null;
  date: Day | null;
  /** Minutes after midnight. */
  start: number | null;
  end: number | null;
  periodStart: Day | null;
  periodEnd: Day | null;
  entries: RowEntry[];
  issues: ImportIssue[];
  /** What the file says that the row pays, altogether or for its hours alone. It only serves to check the pay. */
  gross?: { header: string; pence: number; isOfHours?: true; isChosen?: true };
  /** The salary that the file has beside what the row pays. */
  salary?: {
    header: string;
    pence: number;
    /** What it is in a year, if another column has a twelfth of that. 0 if the columns don't agree, or for a rise of another month. */
    yearPence?: number;
  };
  /** Somebody was ill on that day. Hours beside it are work only if they were worked all the same. */
  isSick?: true;
  /**
   * Names "Sick" in place of a client. Rotas have a row for each visit, so only all rows of the day show whether its hours were
   * worked.
   */
  saysSick?: ImportIssue;
  /** From "Sick from" to "Sick to". */
  sickness?: DayRange;
  /** The hours of a total that stands in the next row. */
  hoursBelow?: number;
  /** The spreadsheet hides the row. */
  isHidden?: true;
  /** The row has some of its cells crossed out. */
  isCrossedOut?: true;
  /** What a row says that has nothing but words, such as "Sick" above other rows. */
  words?: string;
  /** A note says "Salary as usual". */
  asksForSalary?: true;
  /** Nothing is beside the name. */
  isListedAlone?: true;
  /** Nothing in the row says whose hours they are, or where they were worked: it may be a total. */
  hasOnlyNumbers?: true;
  /** The site or the job that the hours are for, or what an amount is for. */
  place?: string;
  /** "Ann Lowe Total" stands beside a payroll ID: the row may have her other hours again. */
  saysTotal?: true;
}

export type ImportMatch = "payrollId" | "nino";

/** "raw" rows are not mapped yet, or empty; "header" are those up to the header row. */
export type ImportRowStatus = "raw" | "header" | "matched" | "unmatched" | "error";

export interface MatchedRow extends ImportedRow {
  status: "matched" | "unmatched" | "error";
  employeeId: RecordId | null;
  matchedBy: ImportMatch | null;
  /** Whose row it is, although an error keeps it out. */
  refusedFor?: RecordId;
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
  isOwnRate?: boolean;
  /** Shown, but not paid from the file: the salary covers these hours, or the amount is the total of other entries. */
  dropped?: boolean;
  /** The file has minutes, such as 7:20, that are no whole hundredths of an hour. */
  isRounded?: boolean;
  /** The numbers of the file's rows that were summed. */
  rows?: number[];
}

/** A weekly-paid employee's 52-week holiday rate, which the user may choose instead of the usual rate. */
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
  /** True if the employee can be added to the pay run without changes. */
  applicable: boolean;
  /** What the numbers of each column add up to that isn't imported. The review names them. */
  unreadNumbers?: { header: string; number: number }[];
  /**
   * Given if the file has nothing to pay beside the employee's salary. True if it has the salary itself, or hours that it pays.
   */
  hasOnlySalary?: boolean;
  holidayRate?: ImportHolidayRate;
}

/** Ids of employees. */
export interface ImportedSalaries {
  /** Those for whom the file has only their salary. */
  people: string[];
  /** Those who have hours or amounts to pay in the same file. */
  colleagues: string[];
  /** People with a salary for whom the file has nothing. Missing if there are none. */
  others?: string[];
}

export interface ImportSummary {
  rows: number;
  matched: number;
  unmatched: number;
  /** The number of rows and employees with an error, and with a warning. A matched row's warnings count with its employee. */
  errors: number;
  warnings: number;
  employees: number;
  applicable: number;
  /** How many can be paid if the rates of the file are. Not stored. */
  applicableAtFileRates?: number;
  /** Not stored. */
  salaries?: ImportedSalaries;
}

/** The summary with the pay-run size limit. Employees beyond the limit need another run. */
export interface ImportPreview extends ImportSummary {
  maxEmployees: number;
  tooManyEmployees: boolean;
  /** Whether the file has a rate that isn't the record's. */
  hasOtherRates?: boolean;
  /** Whether the file has a salary that isn't the record's, and that can be paid and saved like a rate. */
  hasNewSalaries?: true;
  /** Whether somebody's holiday would be paid more at the 52-week rate. */
  hasHolidayRates?: boolean;
}

export type ImportFrequency = Exclude<PayFrequency, "IR" | "IO">;

/**
 * The source of the work period: the tax period, the previous one, the file's dates, or dates that the user
 * entered.
 */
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
  /** The hash of the uploaded file. The file itself is not stored. */
  sha256?: string;
  bytes?: number;
  format?: "csv" | "json" | "xlsx";
  encoding?: string;
  delimiter?: string;
  sheet?: string;
  sheets?: string[];
  /** The sheets that weren't read and have hours too. */
  otherSheets?: string[];
}

/** One file for one payday, or one period's hours from the phone. */
export interface TimesheetImport {
  companyId: RecordId;
  agentId?: RecordId | null;
  /** For hours entered on the phone, this is the phone account. */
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

/** A company's saved, named mapping. A later file with the same headers finds it automatically. */
export interface TimesheetMapping extends Omit<ColumnMapping, "template"> {
  companyId: RecordId;
  name: string;
  template?: string | null;
  headerSignature: string;
  arrears: 0 | 1;
  /** When `people` were last compared with the company's employees. */
  peopleAt?: StoredDate;
  createdBy?: RecordId;
  updatedBy?: RecordId;
  lastUsedAt?: StoredDate | null;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

export type NmwOverrideReason = "ACCOMMODATION_OFFSET" | "FAMILY_WORKER" | "OTHER";

/** The values that an import puts into one employee's pay-run row. */
export interface ImportedPayRow {
  employeeId: string;
  salaryType?: "fixed" | "hourly";
  /** Only for employees paid by the hour. */
  workingHours?: number;
  hourlyPrice?: number;
  /** True if the normal hours have several rates; the basic pay is then the total of their lines. */
  basicFromLines?: true;
  additions: { overtimePay: number; holidayPay: number; bonus: number; commission: number };
  hourLines: HourLine[];
  timesheetImportId: string;
  /** What the file has for the employee and the payment leaves out. The review repeats it. */
  leftOut?: ImportIssue[];
  /** What the payment may have from the file by mistake, such as hidden rows. Earlier clients have no texts for it. */
  doubts?: ImportIssue[];
}

/** What the file says of a person in a column of notes and that needs no answer, in quotation marks. */
export interface FileNotes {
  employeeId: string;
  notes: string[];
}

export interface ImportApplied {
  rows: ImportedPayRow[];
  skipped: { employeeId: string; name: string; code: string; params: Record<string, unknown> }[];
  /** People without a row, although the file may have pay for them. The review names them, like those in `skipped`. */
  leftOut?: ImportApplied["skipped"];
  /** For older desktops: people without a row, because their salary pays all the hours that the file has for them. */
  inSalary?: { employeeId: string; name: string; hours: number }[];
  /** Names, or payroll IDs, of people in the file who have no employee's record. Missing if there are none. */
  withoutRecord?: string[];
  /** Missing if there are none. */
  notes?: FileNotes[];
  /** What is paid in place of the records' salaries, in pounds a year. Missing if there are none. */
  newSalaries?: { employeeId: string; salary: number }[];
  /** The hourly rates, and the salaries of a year, in pounds, that were copied from the file to the employees' records. */
  rateUpdates: { employeeId: string; from: number | null; to: number }[];
  overrides: { employeeId: string; reason: NmwOverrideReason }[];
}

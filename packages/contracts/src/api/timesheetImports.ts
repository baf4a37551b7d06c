/** Hours from a file or from the employer's phone: upload, column mapping, preview, and the rows for a pay run. */
import type { RecordId, StoredDate } from "../employee.ts";
import type { NoWeeklyRate, RateKind } from "../holiday.ts";
import type {
  ColumnMapping,
  EmployeeTotals,
  ImportApplied,
  ImportCells,
  ImportDateFormat,
  ImportFrequency,
  ImportHoursFormat,
  ImportLayout,
  ImportPeriod,
  ImportPreview,
  MappedPerson,
  MatchedRow,
  NmwOverrideReason,
  PayCodeFound,
  TimesheetImport,
  TimesheetMapping,
} from "../hoursImport.ts";
import type { Day } from "../payPeriod.ts";
import { type FileResponse, type PageQuery, route, type Success } from "./route.ts";

export type ImportView = TimesheetImport & { _id: RecordId };
export type MappingView = TimesheetMapping & { _id: RecordId };

export interface TemplateInfo {
  key: string;
  layout: ImportLayout;
  dateFormat: ImportDateFormat;
  hoursFormat: ImportHoursFormat;
  headers: string[];
  beta: boolean;
  hasSample: boolean;
}

/** The fields of the multipart form, besides the part named `file`. */
export interface UploadFields {
  payDate: Day;
  freq: ImportFrequency;
  /** "1" if nobody has chosen `freq`: that of everybody in the file then counts. */
  isFreqGuessed?: "1";
  arrears?: "0" | "1";
  /** The worksheet of an XLSX file. */
  sheet?: string;
}

/** The names of a file that has neither payroll IDs nor NI numbers. */
export interface PeopleInFile {
  /** Each with the employee whom the saved mapping or the last paid files have for it, or who is the only one with that name. */
  names: MappedPerson[];
  /** Whose hours they can be. */
  employees: { employeeId: string; name: string; payrollId: string; hasLeft?: true }[];
}

export interface UploadResult {
  import: ImportView;
  /** The first rows below the header. */
  sample: ImportCells[];
  rows: number;
  suggestion: {
    template: string | null;
    beta: boolean;
    mappingId: RecordId | null;
    mappingName: string | null;
    mapping: ColumnMapping;
    /** The last paid file with the same headings was paid at its own rates. */
    useFileRates?: true;
  };
  codes: PayCodeFound[];
  /** The first values of each column, also where its first rows are empty. */
  firstValues: string[][];
  /** The headings of columns without any figure but 0. */
  emptyColumns: string[];
  /** Nobody in the company is paid by the hour. */
  areSalaried?: true;
  /** What stands above or below the table about rates, such as "Sundays are time and a half". Only earlier desktops read it. */
  remarks?: string[];
  people?: PeopleInFile;
  /** Null unless a saved mapping could be applied at once. */
  preview: ImportPreview | null;
}

export interface MapInput {
  mapping: ColumnMapping;
  /** The work period. */
  start: Day;
  end: Day;
  freq: ImportFrequency;
  /** Saves the mapping under this name. */
  saveAs?: string | null;
}

export interface MapResult {
  import: ImportView;
  summary: ImportPreview;
  mappingId: RecordId | null;
  codes: PayCodeFound[];
  people?: PeopleInFile;
}

export interface ApplyInput {
  useFileRates?: boolean;
  saveRates?: boolean;
  /** New salaries are paid and saved like the rates. Earlier desktops can't pay them. */
  paysSalaries?: true;
  useHolidayRates?: boolean;
  nmwOverrides?: { employeeId: string; reason: NmwOverrideReason; note?: string }[];
  /** Ids of the employees to pay although the hours are for another pay frequency than theirs. */
  otherFrequency?: string[];
}

export interface ImportPage<Item> {
  total: number;
  page: number;
  limit: number;
  items: Item[];
}

export type ImportEmployeeRow = Omit<EmployeeTotals, "holidayDays" | "normalDays"> & {
  /** What the import would add to the payment at the chosen rates. Null while something has no price. */
  paidPence: number | null;
  /** The payment also has a salary, which isn't part of `paidPence`. */
  hasSalary?: true;
};

export interface MobileHours {
  importId: RecordId;
  period: Pick<ImportPeriod, "start" | "end" | "freq">;
  summary: ImportPreview;
  /** Hourly employees whose hours no pay run has dealt with since they were entered. */
  people: { employeeId: RecordId; name: string; hours: number; enteredAt: StoredDate }[];
}

export interface MobileHoursAnswer {
  payDate: Day;
  /** Hours of the payday's own pay period. */
  items: MobileHours[];
  /** Hours of periods before it, as of employers who pay in arrears. */
  earlier: MobileHours[];
  /**
   * People for whom there is nothing to import, but whose pay can be wrong: the employer entered 0 hours, other hours were
   * paid for the same days, they have a salary by now, a run for the hours was sent without them, or a rejected run of this
   * payday has taken them.
   */
  notWorked: Omit<MobileHours, "summary">[];
}

/** The 52-week holiday rate of an employee paid weekly, in pounds. */
export type WeeklyRateView =
  | { eligible: false; reason: NoWeeklyRate }
  | {
      eligible: true;
      kind: RateKind;
      includeExtras: boolean;
      weeksUsed: number;
      complete: boolean;
      /** Weeks left out, by reason. */
      skipped: Record<string, number>;
      holidayHourly: number | null;
      basicHourly: number | null;
      extrasWeekly: number | null;
      averageWeek: number | null;
    };

const COMPANY = "/timesheet-imports/company/:companyId";
const IMPORT = `${COMPANY}/:importId` as const;

export const timesheetImportsApi = {
  templates: route("GET", "/timesheet-imports/templates").typed<{
    response: Success<TemplateInfo[]>;
  }>(),
  sample: route("GET", "/timesheet-imports/templates/:key/sample.csv").typed<{
    response: FileResponse;
  }>(),
  upload: route("POST", COMPANY).reading<{ body: UploadFields; response: Success<UploadResult> }>(),

  mappings: route("GET", `${COMPANY}/mappings`).typed<{ response: Success<MappingView[]> }>(),
  renameMapping: route("PUT", `${COMPANY}/mappings/:mappingId`).typed<{
    body: { name: string };
    response: Success<MappingView>;
  }>(),
  deleteMapping: route("DELETE", `${COMPANY}/mappings/:mappingId`).typed<{
    response: { success: true };
  }>(),
  holidayRates: route("GET", `${COMPANY}/holiday-rates`).typed<{
    /** `employeeIds` is a comma-separated list. */
    query: { payDate: Day; employeeIds: string };
    response: Success<{ calcDate: Day; rates: Record<string, WeeklyRateView> }>;
  }>(),
  mobileHours: route("GET", `${COMPANY}/mobile/pending`).typed<{
    /** `hoursWait` is what the clerk has said and no run has stored yet: a `HoursWait` as JSON. */
    query: { payDate: Day; hoursWait?: string };
    response: Success<MobileHoursAnswer>;
  }>(),

  get: route("GET", IMPORT).typed<{ response: Success<ImportView> }>(),
  discard: route("DELETE", IMPORT).typed<{ response: { success: true } }>(),
  map: route("POST", `${IMPORT}/map`, { maxValues: 10_000 }).reading<{
    body: MapInput;
    response: Success<MapResult>;
  }>(),
  apply: route("POST", `${IMPORT}/apply`, { maxValues: 10_000 }).typed<{
    body: ApplyInput;
    response: Success<ImportApplied>;
  }>(),
  rows: route("GET", `${IMPORT}/rows`).typed<{
    /** `code` keeps only the rows that have that issue. */
    query: PageQuery & { status?: MatchedRow["status"]; code?: string };
    response: Success<ImportPage<MatchedRow>>;
  }>(),
  employees: route("GET", `${IMPORT}/employees`).typed<{
    /** The last two are the choices of `ApplyInput`, for `paidPence`. */
    query: PageQuery & { applicable?: boolean; useFileRates?: boolean; useHolidayRates?: boolean };
    response: Success<ImportPage<ImportEmployeeRow>>;
  }>(),
  report: route("GET", `${IMPORT}/report.csv`).typed<{ response: FileResponse }>(),
};

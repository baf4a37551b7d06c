/** Holiday: the part of a payment, the stored record, and the facts needed to price a new holiday. */
import type { RecordId, StoredDate } from "./employee.ts";
import type { Day, DayRange, PayFrequency } from "./payPeriod.ts";

/** How the pay of a holiday is worked out. */
export type HolidayMethod =
  /** Hours at the 52-week rate of a worker paid weekly. */
  | "weekly52"
  /** Hours at the 52-week rate of a worker paid monthly or every two or four weeks. */
  | "monthly52"
  /** Hours at the employee's own rate, used until there is a paid week to average. */
  | "recordRate"
  | "salaryContinues"
  /** The salary continues, and the average weekly commission and overtime is added. */
  | "fixedAddOn"
  /** Holiday pay is included in every period, so nothing is paid for the holiday itself. */
  | "rolledUp"
  /** An amount that the user typed. */
  | "manual"
  /** Holiday hours from an imported hours file. */
  | "import";

/** The floor that raised the rate: the minimum wage, or the employee's own rate. */
export type HolidayFloor = "nmw" | "record";

export type HolidaySource = "manual" | "import";

/** The holiday that one payment pays. Amounts are pounds, and every number has two decimals. */
export interface PaymentHoliday {
  from?: Day;
  to?: Day;
  /** The last day of a holiday that reaches past the pay period. */
  plannedTo?: Day;
  days: number | null;
  hours: number | null;
  amount: number;
  /** The amount that the system suggested. */
  calculated: number | null;
  /** True if the amount paid differs from the suggested one. */
  overridden: boolean;
  method: HolidayMethod;
  hourly?: number | null;
  floor?: HolidayFloor | null;
  weeksUsed?: number | null;
  /** The part of a fixed salary that falls on the holiday. */
  salaryShare?: number;
  source: HolidaySource;
}

/** The holiday paid by one payroll. It is counted only while that payroll's run is counted. */
export interface HolidayRecord {
  _id: RecordId;
  companyId: RecordId;
  employeeId: RecordId;
  payrollId: RecordId;
  /** Decides the leave year: the first day of the holiday, or of the pay period when it has no dates. */
  day: Day;
  from?: Day;
  to?: Day;
  /** The working days after `to`, up to this day, will be paid by later runs. */
  plannedTo?: Day | null;
  /** None when only hours were given. */
  days?: number | null;
  hours?: number | null;
  amountPence: number;
  calculatedPence?: number | null;
  salarySharePence?: number;
  overridden: boolean;
  method?: HolidayMethod;
  hourlyPence?: number;
  floor?: HolidayFloor | null;
  weeksUsed?: number;
  /** A snapshot from when the holiday was saved; no calculation uses it. */
  leaveYearStart?: Day;
  source: HolidaySource;
  createdBy?: RecordId;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

/** Why a day or a week is excluded from an average. */
export type AbsenceMark = "sick" | "statutory";

/** One week, starting on Sunday, that the previous payroll software paid. */
export interface HolidayHistory {
  companyId: RecordId;
  employeeId: RecordId;
  weekStart: Day;
  /** Hundredths of an hour. */
  hoursCenti: number;
  /** For the hours worked. */
  payPence: number;
  /** Commission and regular overtime. */
  extrasPence: number;
  excluded?: AbsenceMark | null;
  source: string;
  importedBy?: RecordId;
  fileSha256?: string;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

/** The leave year that contains a day, and the basis of its start date (WTR 1998 reg. 13(3)). */
export type LeaveYear =
  | ({ basis: "company" | "october1998" | "startDate" } & DayRange)
  | { basis: "unknown"; start?: undefined; end?: undefined };

export interface HolidayTaken {
  days: number;
  hours: number;
  records: number;
}

/** The facts needed to price a new holiday for one employee. Rates and amounts are pounds. */
export interface HolidayFacts {
  method: HolidayMethod;
  freq: PayFrequency;
  /** Paid by the hour. */
  hourly: boolean;
  /** Commission and regular overtime count in the employee's holiday pay. */
  includeExtras: boolean;
  /** The 52-week hourly rate, with and without commission and overtime. */
  holidayHourly: number | null;
  basicHourly: number | null;
  recordHourly: number | null;
  /** The minimum wage; null when none applies. */
  nmwHourly: number | null;
  extrasWeekly: number | null;
  annualSalary: number | null;
  weeksUsed: number;
  complete: boolean;
  /** Weeks left out of the average, by reason. */
  skipped: Readonly<Record<string, number>>;
  avgWeekHours: number | null;
  /** Weekdays worked, 0 for Sunday. */
  pattern: readonly number[];
  daysPerWeek: number;
  dayHours: number | null;
  normalPeriodHours: number | null;
  leaveYear: LeaveYear;
  entitlementDays: number;
  statutoryDays: number;
  /** The holiday taken in `leaveYear`. */
  taken: HolidayTaken;
  /** The holiday of all leave years, for recounting when a new holiday falls in a different leave year. */
  takenEver: readonly { day: Day; days: number | null; hours: number }[];
  /** The last payday in `leaveYear` with holiday pay but no days, which `taken` can't count. Never while it is rolled up. */
  paidWithoutDays?: Day;
}

/** Days of an earlier, longer holiday that remain to be paid in a run. */
export interface PlannedHoliday {
  /** The employee's pay period that holds the payday. */
  period: DayRange;
  inPeriod: { from: Day; to: Day; days: number } | null;
  /** Planned days after the period. */
  later: number;
  plans: { recordId: RecordId; from: Day; to: Day; days: number }[];
}

export interface HolidaySummaryRecord {
  /** Only of a holiday with dates: its planned days can be changed. */
  planId?: RecordId;
  day: Day;
  from: Day | null;
  to: Day | null;
  plannedTo: Day | null;
  days: number;
  hours: number;
  amount: number;
  method: HolidayMethod | null;
  salaryShare: number | null;
  leaveYearStart: Day | null;
  inLeaveYear: boolean;
  payrollId: RecordId;
  batchId: string | null;
  payDate: Day | null;
}

/** An employee's holiday in the leave year of a day. */
export interface HolidaySummary {
  leaveYear: LeaveYear;
  entitlementDays: number;
  statutoryDays: number;
  daysPerWeek: number;
  /** The statutory days accrued in the first year of employment, and the last day of that year. */
  accruedFirstYear: number | null;
  firstYearEnd: Day | null;
  taken: { days: number; hours: number };
  planned: { days: number };
  remaining: number;
  /** Newest first. */
  records: HolidaySummaryRecord[];
}

/** The month and day on which a company's holiday year starts. */
export interface YearStart {
  month: number;
  day: number;
}

/** "fixedAddOn": the salary continues, and only the average commission and overtime is added. */
export type RateKind = "hourly" | "fixedAddOn";

/** Why an employee has no 52-week rate of weekly pay. */
export type NoWeeklyRate = "NO_FREQUENCY" | "NOT_WEEKLY" | "ROLLED_UP" | "FIXED_NO_EXTRAS";

/** What is wrong with a row in a file of earlier pay; the client has the texts. */
export type HistoryRowCode =
  | "HOLIDAY_HISTORY_ID_AMBIGUOUS"
  | "HOLIDAY_HISTORY_NINO_AMBIGUOUS"
  | "HOLIDAY_HISTORY_ID_NINO"
  | "HOLIDAY_HISTORY_NO_EMPLOYEE"
  | "HOLIDAY_HISTORY_NO_KEY"
  | "HOLIDAY_HISTORY_DATE"
  | "HOLIDAY_HISTORY_NOT_SUNDAY"
  | "HOLIDAY_HISTORY_DATE_RANGE"
  | "HOLIDAY_HISTORY_NUMBER"
  | "HOLIDAY_HISTORY_NO_HOURS"
  | "HOLIDAY_HISTORY_EXCLUDED"
  | "HOLIDAY_HISTORY_DUPLICATE";

export interface HistoryCheck {
  /** Rows that aren't blank. */
  rows: number;
  employees: number;
  weeks: number;
  /** Only the first errors, in the order of the file. */
  errors: { line: number; code: HistoryRowCode }[];
  errorCount: number;
}

export interface HistoryImport extends HistoryCheck {
  /** Weeks stored. */
  saved: number;
  /** Of the text that was saved. */
  sha256?: string;
}

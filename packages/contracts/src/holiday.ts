/** Holiday: as a payment carries it, as it is recorded, and the facts that a new one is priced from. */
import type { RecordId, StoredDate } from "./employee.ts";
import type { Day, DayRange, PayFrequency } from "./payPeriod.ts";

/** How the pay of a holiday is worked out. */
export type HolidayMethod =
  /** Hours at the 52-week rate of a worker paid weekly. */
  | "weekly52"
  /** Hours at the 52-week rate of a worker paid monthly or every two or four weeks. */
  | "monthly52"
  /** Hours at the employee's own rate, before any week was paid. */
  | "recordRate"
  | "salaryContinues"
  /** The salary continues, and the average weekly commission and overtime is added. */
  | "fixedAddOn"
  /** Paid with every period, so nothing on the holiday itself. */
  | "rolledUp"
  /** An amount that the user typed. */
  | "manual"
  /** Holiday hours of an hours file. */
  | "import";

/** What raised the rate: the minimum wage, or the employee's own rate. */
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
  /** What the system suggested. */
  calculated: number | null;
  /** Another amount than the suggested one was paid. */
  overridden: boolean;
  method: HolidayMethod;
  hourly?: number | null;
  floor?: HolidayFloor | null;
  weeksUsed?: number | null;
  /** The part of a fixed salary that falls on the holiday. */
  salaryShare?: number;
  source: HolidaySource;
}

/** One holiday of one payroll. It counts only while the payroll's run does. */
export interface HolidayRecord {
  _id: RecordId;
  companyId: RecordId;
  employeeId: RecordId;
  payrollId: RecordId;
  /** Decides the leave year: the first day of the holiday, or of the pay period when it has no dates. */
  day: Day;
  from?: Day;
  to?: Day;
  /** The working days after `to` up to this one are left for later runs. */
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
  /** As it was when the holiday was saved; nothing counts by it. */
  leaveYearStart?: Day;
  source: HolidaySource;
  createdBy?: RecordId;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

/** Why a day or a week takes no part in an average. */
export type AbsenceMark = "sick" | "statutory";

/** One week, from Sunday, that the payroll software before this one paid. */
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

/** The leave year that a day falls into, and what it begins with (WTR 1998 reg. 13(3)). */
export type LeaveYear =
  | ({ basis: "company" | "october1998" | "startDate" } & DayRange)
  | { basis: "unknown"; start?: undefined; end?: undefined };

export interface HolidayTaken {
  days: number;
  hours: number;
  records: number;
}

/** What a new holiday of one employee is priced from. Rates and amounts are pounds. */
export interface HolidayFacts {
  method: HolidayMethod;
  freq: PayFrequency;
  /** Paid by the hour. */
  hourly: boolean;
  /** Commission and regular overtime count in the employee's holiday pay. */
  includeExtras: boolean;
  /** The 52-week rate an hour, with them and without. */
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
  /** In `leaveYear`. */
  taken: HolidayTaken;
  /** Of every leave year, to count again by the one that a new holiday falls into. */
  takenEver: readonly { day: Day; days: number | null; hours: number }[];
}

/** The days of earlier long holidays that are left for a run. */
export interface PlannedHoliday {
  /** The employee's pay period that holds the payday. */
  period: DayRange;
  inPeriod: { from: Day; to: Day; days: number } | null;
  /** Planned days after the period. */
  later: number;
  plans: { recordId: RecordId; from: Day; to: Day; days: number }[];
}

export interface HolidaySummaryRecord {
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
  /** The statutory days built up in the first year of employment, and its last day. */
  accruedFirstYear: number | null;
  firstYearEnd: Day | null;
  taken: { days: number; hours: number };
  planned: { days: number };
  remaining: number;
  /** Newest first. */
  records: HolidaySummaryRecord[];
}

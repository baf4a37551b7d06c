/** Payroll IDs: how new ones are numbered, and which changes are allowed once HMRC knows an ID. */
import type { EmployeeStatus, PayrollIdAtHmrc, PayrollIdSending, StoredDate } from "./employee.ts";
import type { Day, PayFrequency } from "./payPeriod.ts";
import type { SubmissionStatus } from "./payRun.ts";

/**
 * "detected" continues the company's existing series, or starts one from its name; "numbers" has no prefix;
 * "initials" uses letters of the company's name; "custom" uses a prefix that the user types.
 */
export type NumberingFormat = "detected" | "numbers" | "initials" | "custom";

export interface NumberingSettings {
  /** New employees are offered a number. */
  auto: boolean;
  format: NumberingFormat;
  /** How many letters a prefix from the company's name has. */
  letters: 2 | 3;
  /** The least number of digits, 1 to 4. */
  digits: number;
  separator: string;
  prefix: string;
}

export interface StoredNumbering extends NumberingSettings {
  updatedAt?: StoredDate;
  updatedBy?: string;
  /** Copied from the account's defaults when the company got its first employee. */
  adoptedFromAgent?: true;
}

/** "free" can be edited. "locked" can be changed only with a reason. The other states allow no change. */
export type PayrollIdLock = "leaver" | "inFlight" | "maybeSent" | "locked" | "free";

export interface PayrollIdState {
  employeeId: string;
  name: string;
  status: EmployeeStatus;
  /** True if the employee was removed without being marked as a leaver. */
  deleted: boolean;
  payrollId: string;
  /** The ID that HMRC holds, and the evidence for that. */
  hmrcId: string | null;
  hmrcSource: PayrollIdAtHmrc["source"] | null;
  /** True if HMRC holds an ID that this system doesn't know. */
  unknownOld: boolean;
  previousSoftware: boolean;
  inFlight: { id: string; status: SubmissionStatus; batchId: string }[];
  maybeSent: PayrollIdSending[];
  /** The leaving date has reached HMRC, or is on its way there. */
  leaverReported: boolean;
  leaverOpen: boolean;
  state: PayrollIdLock;
  /** The change would be reported in tax month 1, on this payday or, without one, today. */
  firstMonth: boolean;
  firstMonthBasis: "payment" | "today";
  firstMonthDate: Day;
}

/** The text around the number of an ID. */
export interface SeriesText {
  prefix: string;
  /** What stands between the prefix and the number. */
  sep: string;
  suffix: string;
}

export interface PayrollIdPattern extends SeriesText {
  /** The least number of digits. */
  width: number;
  key: string;
}

export interface PayrollIdSeries extends PayrollIdPattern {
  /** How many IDs belong to it, and the highest number among them. */
  count: number;
  max: number;
}

export type PayIdReason = "empty" | "tooLong" | "charset";

export interface FpsPayId {
  /** Empty when the FPS carries none. */
  payId: string;
  oldPayId: string | null;
  /** The ID has changed since HMRC last heard it. */
  indicator: boolean;
  /** A closed-year correction, which carries that year's ID and never a change. */
  correction: boolean;
}

export interface NumberingPreview {
  pattern: PayrollIdPattern;
  ambiguous: boolean;
  /** The company's own series, the one with the most IDs first. */
  candidates: PayrollIdSeries[];
  /** The next free IDs. */
  next: string[];
  highestNumber: number;
  highestUsed: string | null;
  tooLong: boolean;
  /** The series that most of the company's IDs follow, whatever the settings are. */
  detected: {
    prefix: string;
    sep: string;
    width: number;
    count: number;
    total: number;
    example: string;
  } | null;
  totalIds: number;
  prefixFromName: { 2: string; 3: string };
}

export interface ShownOwner {
  name: string;
  status: EmployeeStatus;
  left: boolean;
  payrollId: string;
}

export type IdCheck =
  | { id: string; ok: true }
  | { id: string; ok: false; reason: PayIdReason; bad: string }
  | { id: string; ok: false; reason: "taken"; owner: ShownOwner | null };

/** What a record says that somebody is paid. */
export interface RecordedPay {
  isHourly: boolean;
  /** The rate of an hour, or the salary of a year. */
  pounds: number;
  /** The usual hours of a pay period. */
  hours?: number;
}

export interface BulkCheck {
  ids: IdCheck[];
  /** By NI number as it was sent. */
  existingNi: Record<string, { name: string; payrollId: string; pay?: RecordedPay }>;
  /** How often everybody at the company is paid, if it's the same for all. */
  payFrequency?: PayFrequency;
}

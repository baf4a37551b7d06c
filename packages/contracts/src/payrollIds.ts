/** Payroll IDs between server and clients: how new ones are numbered, and what HMRC's knowledge of one allows. */
import type { EmployeeStatus, PayrollIdAtHmrc, PayrollIdSending, StoredDate } from "./employee.ts";
import type { Day } from "./payPeriod.ts";
import type { SubmissionStatus } from "./payRun.ts";

/**
 * detected: goes on with the company's own series, or one of its name; numbers: without a prefix; initials: letters
 * of the company's name; custom: a prefix that the user types.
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

/** "free" can be edited, "locked" only changed with a reason; the others can't change now, or ever. */
export type PayrollIdLock = "leaver" | "inFlight" | "maybeSent" | "locked" | "free";

export interface PayrollIdState {
  employeeId: string;
  name: string;
  status: EmployeeStatus;
  /** Removed without having left. */
  deleted: boolean;
  payrollId: string;
  /** What HMRC holds, and how that is known. */
  hmrcId: string | null;
  hmrcSource: PayrollIdAtHmrc["source"] | null;
  /** HMRC holds an ID that nobody here knows. */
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

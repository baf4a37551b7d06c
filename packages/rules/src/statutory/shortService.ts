/**
 * Leave pay needs 26 weeks of continuous employment, of which the last is the qualifying week (SSCBA 1992, ss. 164(2)(a),
 * 171ZA(2)(b) and 171ZL(2)(b); bereavement, neonatal care and shared parental pay have the same rule).
 */
import type {
  Employee,
  StatutoryLeaveRecord,
  StatutoryLeaveType,
} from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays, toYmd } from "../calendar/days.ts";
import { appropriateDate } from "./appropriateDate.ts";
import { type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";

/** From the Saturday of the first of the 26 weeks to the Sunday after the last: a week counts if the job began on any day of it. */
const DAYS_SINCE_LATEST_START = 26 * 7 - 6;

type ServiceRecord = Pick<
  StatutoryLeaveRecord,
  "relevantDate" | "basis" | "sameAs" | "northernIreland"
>;

export interface ShortService {
  started: Day;
  /** The last day on which the job could have begun. */
  latest: Day;
}

/**
 * Null if the service is long enough, or if the record can't tell. It never refuses a leave: the start date on record can be
 * that of a later contract, and work for an employer who was taken over counts too.
 */
export function shortService(
  type: StatutoryLeaveType,
  record: ServiceRecord,
  employee: LeaveRecords & Pick<Employee, "dateStarted">,
): ShortService | null {
  if (type === "sncp" && record.sameAs) {
    const other = employee[STAT_TYPES[record.sameAs].record];
    return other ? shortService(record.sameAs, other, employee) : null;
  }
  // In Northern Ireland, bereavement pay has needed no service since 6 April 2026.
  if (type === "spbp" && record.northernIreland) return null;
  // After an early birth, the weeks until the qualifying week count as if the employee had worked on.
  const date = appropriateDate(type, { ...record, birthDate: null }, employee);
  const started = toYmd(employee.dateStarted);
  if (date === null || started === null) return null;
  const latest = addDays(date, -DAYS_SINCE_LATEST_START);
  return started > latest ? { started, latest } : null;
}

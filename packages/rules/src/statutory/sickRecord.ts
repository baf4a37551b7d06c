/** Writing a sick record: every absence gets its average weekly earnings, or the record is refused. */
import type {
  AbsenceEarnings,
  Employee,
  SicknessAbsence,
  SickPayRecord,
} from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { penceOf } from "../money/pounds.ts";
import { aweFromPayments, statedEarnings } from "./averageEarnings.ts";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { sickActiveOn } from "./sickAbsences.ts";
import { cleanPattern, readAbsences } from "./sickInput.ts";
import { criticalDatesFor } from "./sickPeriods.ts";
import { type SickRefusal, sickRefusal } from "./sickRefusals.ts";

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];

export interface SickRecordWrite {
  employee: Pick<Employee, "statutorySickPay" | "payrollType" | "fixedSalary" | "dateStarted">;
  /** As the client sent it; without qualifying days the stored ones stay. */
  input: { qualifyingDays?: unknown; absences?: unknown };
  payments: readonly PaymentInHistory[];
  /** The timestamp stored as `computedAt`. */
  now: Date;
}

export type PreparedSickRecord = Required<Pick<SickPayRecord, "qualifyingDays" | "absences">>;

export type SickRecordResult =
  | { ok: true; record: PreparedSickRecord }
  | { ok: false; refusal: SickRefusal };

function storedQualifyingDays(record: SickPayRecord | null | undefined): number[] {
  return record?.qualifyingDays?.length ? [...record.qualifyingDays] : [...MONDAY_TO_FRIDAY];
}

function qualifyingDaysOf({ employee, input }: SickRecordWrite): number[] | null {
  if (input.qualifyingDays !== undefined) {
    const sent = cleanPattern(input.qualifyingDays);
    return sent?.length ? sent : null;
  }
  return storedQualifyingDays(employee.statutorySickPay);
}

/** The annual salary divided by 52, for an employee who hasn't been paid yet. */
function contractualWeeklyPence(annualPounds: number | undefined): number {
  return Math.round(Math.max(0, penceOf(annualPounds)) / 52);
}

/** The earnings at the first day of the linked series, so that linked absences keep the rate of the first. */
function earningsAt(
  criticalDate: Day,
  manualAwe: number | null,
  { employee, payments, now }: SickRecordWrite,
): AbsenceEarnings | null {
  const figure =
    manualAwe === null
      ? aweFromPayments({
          payments,
          freq: employee.payrollType,
          criticalDate,
          employmentStart: employee.dateStarted,
          contractualWeeklyPence: contractualWeeklyPence(employee.fixedSalary),
        })
      : statedEarnings(penceOf(manualAwe), "manual");
  return figure && { ...figure, criticalDate, computedAt: now };
}

export function prepareSickRecord(write: SickRecordWrite): SickRecordResult {
  const qualifyingDays = qualifyingDaysOf(write);
  if (qualifyingDays === null) return { ok: false, refusal: sickRefusal("SSP_BAD_PATTERN") };
  const read = readAbsences(write.input.absences);
  if (!read.ok) return read;
  const criticalDates = criticalDatesFor(read.absences.map(({ absence }) => absence));
  const absences: SicknessAbsence[] = [];
  for (const [index, { absence, manualAwe }] of read.absences.entries()) {
    const awe = earningsAt(criticalDates[index] ?? absence.start, manualAwe, write);
    if (awe === null) {
      return { ok: false, refusal: sickRefusal("SSP_AWE_NEEDED", index, absence.start) };
    }
    absences.push({ ...absence, awe });
  }
  return { ok: true, record: { qualifyingDays, absences } };
}

/** The complete record to store. The status flags that clients show are derived from the absences. */
export function completeSickRecord(record: PreparedSickRecord, today: Day): SickPayRecord {
  const { absences } = record;
  const isSickToday = sickActiveOn(record, today);
  const isUsed = absences.length > 0;
  return {
    ...record,
    status: isSickToday,
    formStatus: isSickToday,
    fpsStatus: isUsed,
    indicator: isUsed ? "yes" : "no",
    startDate: absences.at(0)?.start ?? null,
    endDate: absences.at(-1)?.end ?? null,
  };
}

/** Ending a record clears its absences and keeps the qualifying days. */
export function closedSickRecord(
  record: SickPayRecord | null | undefined,
  today: Day,
): SickPayRecord {
  return completeSickRecord({ qualifyingDays: storedQualifyingDays(record), absences: [] }, today);
}

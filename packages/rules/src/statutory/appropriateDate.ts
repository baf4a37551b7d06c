/**
 * A leave's appropriate date: the Sunday after HMRC's qualifying week. The relevant period ends before it.
 */
import type { StatutoryLeaveRecord, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { type LeaveRecords, STAT_TYPES } from "./leaveTypes.ts";
import { weekSunday } from "../calendar/weeks.ts";

/** The qualifying week is the 15th before the expected week of childbirth; the date is the day after it. */
const DAYS_BEFORE_BIRTH = 98;

/** A child born in or before the qualifying week moves the date to the week of the birth. */
function byBirth({ relevantDate, birthDate }: StatutoryLeaveRecord): Day | null {
  const expectedWeek = weekSunday(relevantDate);
  if (expectedWeek === null) return null;
  const date = addDays(expectedWeek, -DAYS_BEFORE_BIRTH);
  const birthWeek = weekSunday(birthDate);
  return birthWeek !== null && birthWeek < date ? birthWeek : date;
}

/** The day after the week in which the adopter was matched. */
function byMatching({ relevantDate }: StatutoryLeaveRecord): Day | null {
  const matchingWeek = weekSunday(relevantDate);
  return matchingWeek === null ? null : addDays(matchingWeek, 7);
}

/** Null while the record lacks its HMRC date; neonatal care can take the date of another of the employee's leaves. */
export function appropriateDate(
  type: StatutoryLeaveType,
  record: StatutoryLeaveRecord | null | undefined,
  employee: LeaveRecords,
): Day | null {
  if (!record) return null;
  switch (type) {
    case "smp":
      return byBirth(record);
    case "sap":
      return byMatching(record);
    case "spp":
    case "shpp":
      return record.basis === "adoption" ? byMatching(record) : byBirth(record);
    case "spbp":
      return weekSunday(record.relevantDate);
    case "sncp":
      return record.sameAs
        ? appropriateDate(record.sameAs, employee[STAT_TYPES[record.sameAs].record], employee)
        : weekSunday(record.relevantDate);
  }
}

/** Identifies the child or event that a stored leave is for, by its date. */
export function childKey(record: StatutoryLeaveRecord | null | undefined): Day | null {
  return record?.awe?.appropriateDate || record?.relevantDate || null;
}

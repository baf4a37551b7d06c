/** Splits a fixed salary, which continues during holiday, into the holiday share and the worked share. */
import { hundredths, pence } from "../hours/hourLinesPence.ts";
import { roundHolidayPay } from "./roundHolidayPay.ts";

const WEEKS_A_YEAR = 52;
/** Tolerance for floating-point error. */
const BINARY_ERROR = 1e-9;

export interface SalariedHoliday {
  /** Pounds, as the salary of the period. */
  annualSalary: number | null;
  daysPerWeek: number;
  holidayDays: number;
  periodSalary: number | null;
  periodWorkingDays?: number | null;
}

export interface SalaryHolidayShare {
  /** A day's pay, not rounded. */
  dayPence: number;
  holidayPence: number;
  workedPence: number;
  /** Null when the period's working days aren't known. */
  workedDays: number | null;
  /** The whole salary falls on the holiday. */
  whole: boolean;
}

export function salaryHolidayShare(holiday: SalariedHoliday): SalaryHolidayShare | null {
  const { daysPerWeek, holidayDays, periodWorkingDays = null } = holiday;
  const annualPence = pence(holiday.annualSalary) ?? 0;
  const salaryPence = pence(holiday.periodSalary) ?? 0;
  const isKnown = annualPence > 0 && daysPerWeek > 0 && holidayDays >= 0 && salaryPence > 0;
  if (!isKnown) return null;
  // A week's pay is the year's ÷ 52: the contract pays for weeks, not for calendar days (ERA 1996 s. 221(2)).
  const dayPence = annualPence / WEEKS_A_YEAR / daysPerWeek;
  const coversPeriod =
    periodWorkingDays !== null &&
    holidayDays > 0 &&
    holidayDays >= periodWorkingDays - BINARY_ERROR;
  const holidayPence = coversPeriod
    ? salaryPence
    : Math.min(salaryPence, roundHolidayPay(dayPence * holidayDays));
  const workedDays =
    periodWorkingDays === null ? null : hundredths(Math.max(0, periodWorkingDays - holidayDays));
  return {
    dayPence,
    holidayPence,
    workedPence: salaryPence - holidayPence,
    workedDays: workedDays === null ? null : workedDays / 100,
    whole: holidayPence === salaryPence,
  };
}

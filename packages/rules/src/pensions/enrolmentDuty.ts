/** Whom an employer has to put in a workplace pension (Pensions Act 2008 s. 3). */
import type { Day } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, PERIODS_PER_YEAR } from "../calendar/payPeriods.ts";
import { type NmwEmployee, nmwExcludedReason } from "../hours/minimumWage.ts";
import { numberIn } from "../money/typedAmounts.ts";
import { ageOn, reachedStatePensionAge } from "../ni/niLetters.ts";
import { type HoursFields, hoursBandFor, weeklyHoursOf } from "../rti/hoursBand.ts";
import { ENROLMENT_TRIGGER } from "./pensionRates.ts";

const LOWEST_AGE = 22;
/** The fewest hours a week of each band, for hourly staff without usual hours. */
const LEAST_HOURS = { A: 0, B: 16, C: 24, D: 30, E: 0 } as const;

type Worker = NmwEmployee &
  HoursFields & { [Field in "dateOfBirth" | "fixedSalary" | "hourlyPrice"]?: unknown } & {
    /** In pounds, what the payment that is being made comes to. */
    grossNow?: number | undefined;
  };

function usualYearlyPay(worker: Worker): number {
  if (worker.salaryType !== "hourly") return numberIn(worker.fixedSalary);
  const weeklyHours = weeklyHoursOf(worker) ?? LEAST_HOURS[hoursBandFor(worker)?.band ?? "E"];
  return numberIn(worker.hourlyPrice) * weeklyHours * 52;
}

/** Each pay period counts for itself, so somebody with few hours in this one isn't due yet. */
function isPaidLittleNow({ grossNow, payrollType }: Worker): boolean {
  const freq = normaliseFreq(payrollType);
  const periods = freq === null ? undefined : PERIODS_PER_YEAR[freq];
  if (grossNow === undefined || periods === undefined) return false;
  return grossNow * periods <= ENROLMENT_TRIGGER;
}

/** True if age and pay are those of somebody who must be enrolled. False without a date of birth. */
export function mustBeEnrolled(worker: Worker, today: Day): boolean {
  const age = ageOn(worker.dateOfBirth, today);
  return (
    age !== null &&
    age >= LOWEST_AGE &&
    !reachedStatePensionAge(worker.dateOfBirth, today) &&
    usualYearlyPay(worker) > ENROLMENT_TRIGGER &&
    !isPaidLittleNow(worker) &&
    nmwExcludedReason(worker) === null
  );
}

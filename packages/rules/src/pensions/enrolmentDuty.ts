/** Whom an employer has to put in a workplace pension (Pensions Act 2008 s. 3). */
import type { Day } from "@quorvex/contracts/payPeriod";
import { type NmwEmployee, nmwExcludedReason } from "../hours/minimumWage.ts";
import { numberIn } from "../money/typedAmounts.ts";
import { ageOn, reachedStatePensionAge } from "../ni/niLetters.ts";
import { type HoursFields, hoursBandFor, weeklyHoursOf } from "../rti/hoursBand.ts";
import { ENROLMENT_TRIGGER } from "./pensionRates.ts";

const LOWEST_AGE = 22;
/** The fewest hours a week of each band, for hourly staff without usual hours. */
const LEAST_HOURS = { A: 0, B: 16, C: 24, D: 30, E: 0 } as const;

type Worker = NmwEmployee &
  HoursFields & { [Field in "dateOfBirth" | "fixedSalary" | "hourlyPrice"]?: unknown };

function usualYearlyPay(worker: Worker): number {
  if (worker.salaryType !== "hourly") return numberIn(worker.fixedSalary);
  const weeklyHours = weeklyHoursOf(worker) ?? LEAST_HOURS[hoursBandFor(worker)?.band ?? "E"];
  return numberIn(worker.hourlyPrice) * weeklyHours * 52;
}

/** True if age and usual pay are those of somebody who must be enrolled. False without a date of birth. */
export function mustBeEnrolled(worker: Worker, today: Day): boolean {
  const age = ageOn(worker.dateOfBirth, today);
  return (
    age !== null &&
    age >= LOWEST_AGE &&
    !reachedStatePensionAge(worker.dateOfBirth, today) &&
    usualYearlyPay(worker) > ENROLMENT_TRIGGER &&
    nmwExcludedReason(worker) === null
  );
}

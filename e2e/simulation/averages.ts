/**
 * Average weekly earnings for leave pay, from the payslips of 8 weeks or more before the leave (SMP (General) Regulations
 * 1986, reg. 21; GOV.UK, Manually work out statutory pay). A month without a payslip is a month. Pence.
 */
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "@quorvex/rules/calendar/days";
import { sum } from "./account.ts";
import { monthlyPaydays, weekdayOf } from "./employer.ts";
import type { Judged } from "./judgement.ts";
import { relevantDateOf } from "./records.ts";
import type { Leave } from "./story.ts";

const sundayOf = (day: Day) => addDays(day, -weekdayOf(day));

/** The Saturday before which the last payday counts. */
function lastSaturdayOf(type: Leave, start: Day): Day {
  const sunday = sundayOf(relevantDateOf(type, start));
  // The 15th week before the birth, the week of the match, or the week before the death or the care.
  const weeks = { smp: -15, spp: -15, shpp: -15, sap: 0, spbp: -1, sncp: -1 }[type];
  return addDays(sunday, weeks * 7 + 6);
}

export function averageEarnings(account: Judged, type: Leave, start: Day): number {
  const { employer, group, payments } = account;
  const isMonthly = group === "M1";
  const paydays = isMonthly ? monthlyPaydays(employer) : payments.map(({ payday }) => payday);
  const until = lastSaturdayOf(type, start);
  const last = paydays.findLast((day) => day <= until) ?? until;
  const before = paydays.findLast((day) => day <= addDays(last, -56)) ?? "";
  const isBetween = (day: Day) => day > before && day <= last;
  const earnings = sum(
    payments.map(({ payday, payslip }) => (isBetween(payday) ? payslip.gross : 0)),
  );
  const count = paydays.filter(isBetween).length;
  return isMonthly ? (earnings * 12) / 52 / count : earnings / count;
}

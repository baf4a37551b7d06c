/** Who is due on the payday and could be paid, but isn't ticked: a name is easily missed in a list. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { type Facts, newRow, paydayPayrolls } from "../payment/runRow.ts";
import { type WorkedRow, workRow } from "../payment/workRow.ts";
import type { Candidate } from "../run/selection.ts";
import type { T } from "../texts.ts";
import { leaveWarnings } from "../warnings/leave.ts";
import { isCalculated } from "../warnings/warning.ts";
import { isDue, type PaidRun } from "./notPayable.ts";

/** So many paydays show who is usually paid together. */
const RECENT = 3;

interface Paid {
  freq: PayFrequency | null;
  /** The last ones. */
  paydays: readonly Day[];
}

function paidLately(facts: Facts): Paid {
  const paydays = paydayPayrolls(facts).map(({ paymentDate }) => paymentDate);
  return { freq: normaliseFreq(facts.payrollType), paydays: paydays.slice(-RECENT) };
}

/**
 * Whether somebody is usually paid together with the people in the run. Hours can well be none, so whoever is paid by the hour has
 * to have been paid each time.
 */
function isUsuallyAmong(colleagues: readonly Paid[], facts: Facts): boolean {
  const own = paidLately(facts);
  if (own.paydays.length === 0) return true;
  const startedOn = toYmd(facts.dateStarted) ?? "";
  const wasPaidOn = (day: Day) => own.paydays.includes(day);
  return colleagues.some(({ freq, paydays }) => {
    const since = paydays.filter((day) => day >= startedOn);
    const isEachTime = facts.salaryType !== "hourly" || since.every(wasPaidOn);
    return freq === own.freq && since.some(wasPaidOn) && isEachTime;
  });
}

/** Statutory pay can end before the leave does: then only the employer knows whether somebody is back. */
function isOwedPay(worked: WorkedRow, t: T): boolean {
  return (
    isCalculated(worked) &&
    worked.summary.netSalary > 0 &&
    (worked.summary.statutoryLines.length > 0 ||
      leaveWarnings.leaveEnded.textOf(worked, t) === null)
  );
}

/** Their names, by what to do about it. */
export function notTicked(
  candidates: readonly Candidate[],
  worked: readonly WorkedRow[],
  run: PaidRun,
  t: T,
): ReadonlyMap<string, string[]> {
  const basis = worked[0]?.basis;
  if (!basis) return new Map();
  const paid = worked.flatMap(({ facts }) => (facts ? paidLately(facts) : []));
  const colleagues = [...new Map(paid.map((one) => [JSON.stringify(one), one])).values()];
  // A file or the phone says who has worked, unless the file has nothing but extras.
  const hasNormalHours = worked.some(({ row }) =>
    row.hourLines?.some(({ kind }) => kind === "normal"),
  );
  const areHoursGiven =
    (Boolean(basis.context?.hoursFile) && hasNormalHours) || (basis.entered?.size ?? 0) > 0;
  const isForgotten = ({ facts, flags }: Candidate) =>
    !flags.hasOpenPayrollThisPeriod &&
    !(areHoursGiven && facts.salaryType === "hourly") &&
    isDue(facts, run) &&
    isUsuallyAmong(colleagues, facts) &&
    isOwedPay(workRow(newRow(facts, run.paymentDate), basis), t);
  const names = candidates.filter(isForgotten).map(({ name }) => name);
  return new Map(names.length > 0 ? [[t("leftOut.notTicked"), names]] : []);
}

/** Warnings about sickness that is paid, or was paid, without knowing its last day. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { absencesFromRecord } from "@quorvex/rules/statutory/sickAbsences";
import { sickDaysPaidTooMany } from "@quorvex/rules/statutory/earlierSickDays";
import { sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import type { Facts } from "../payment/runRow.ts";
import { daysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function stillSickWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const sick = payment?.payroll.payment.sickPay;
  if (!sick) return null;
  const found = sickWarningsOn(basis.today, sick, facts?.statutorySickPay);
  return found.includes("SSP_OPEN_ABSENCE_ASSUMED")
    ? t("sickness.assumed", { date: formatDate(sick.period.end) })
    : null;
}

/** What earlier payrolls took off the salary for these days, less the SSP that they paid for them. */
function owedPence({ recentPayrolls }: Facts, days: readonly Day[]): number {
  const settled = recentPayrolls.flatMap(({ sickDays = [] }) => sickDays);
  return settled
    .filter(({ day, outcome }) => outcome === "paid" && days.includes(day))
    .reduce(
      (sum, { takenPence, sspPence = 0 }) => sum + (takenPence ? takenPence - sspPence : 0),
      0,
    );
}

/**
 * Without any absence the amount isn't known: whoever ends sick pay on the record also removes days that were real.
 */
function endedSicknessWarning({ row, facts }: WorkedRow, t: T): string | null {
  if (!facts || row.supplementary) return null;
  const wrong = sickDaysPaidTooMany(facts.statutorySickPay, facts.recentPayrolls);
  if (wrong.length === 0) return null;
  const days = daysText(wrong);
  const hasAbsence = absencesFromRecord(facts.statutorySickPay).length > 0;
  const pence = hasAbsence ? owedPence(facts, wrong) : 0;
  return pence > 0
    ? t("sickness.endedBefore", { days, amount: formatPence(pence) })
    : t("sickness.noneThen", { days });
}

export const openSicknessWarnings = {
  // Step 2 says so on the card of the sick pay.
  stillSick: { steps: ["review"], textOf: stillSickWarning },
  endedSickness: { steps: EVERYWHERE, textOf: endedSicknessWarning },
} satisfies Warnings;

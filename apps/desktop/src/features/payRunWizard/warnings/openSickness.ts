/** Warnings about sickness that is paid, or was paid, without knowing its last day. */
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { absencesFromRecord } from "@quorvex/rules/statutory/sickAbsences";
import { sickWarningsOn } from "@quorvex/rules/statutory/sickWarnings";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatPence } from "../../../shared/formats/money.ts";
import { daysText } from "../payment/shortRange.ts";
import type { WorkedRow } from "../payment/workRow.ts";
import type { T } from "../texts.ts";
import { EVERYWHERE, type Warnings } from "./warning.ts";

function stillSickWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const sick = payment?.payroll.payment.sickPay;
  if (!sick) return null;
  const found = sickWarningsOn(basis.today, sick, facts?.statutorySickPay);
  if (!found.includes("SSP_OPEN_ABSENCE_ASSUMED")) return null;
  const [leavingDay, { end }] = [leavingDayOf(facts), sick.period];
  return t("sickness.assumed", {
    date: formatDate(leavingDay && leavingDay < end ? leavingDay : end),
  });
}

/**
 * Without any absence the salary isn't known: whoever ends sick pay on the record also removes days that were real.
 */
function endedSicknessWarning({ facts, payment, basis }: WorkedRow, t: T): string | null {
  const { sickDays = [] } = payment?.payroll.payment ?? {};
  const removed = sickDays.filter(({ outcome }) => outcome === "removed");
  if (removed.length === 0) return null;
  const days = daysText(
    removed.map(({ day }) => day),
    basis.paymentDate,
  );
  const hasAbsence = absencesFromRecord(facts?.statutorySickPay).length > 0;
  const owed = removed.reduce((sum, { owedPence = 0 }) => sum + owedPence, 0);
  if (hasAbsence && owed > 0) return t("sickness.endedBefore", { days, amount: formatPence(owed) });
  const ssp = (facts?.recentPayrolls ?? [])
    .flatMap((payroll) => payroll.sickDays ?? [])
    .filter(({ day, outcome }) => outcome === "paid" && removed.some((one) => one.day === day))
    .reduce((sum, { sspPence = 0 }) => sum + sspPence, 0);
  // Payrolls of earlier releases don't tell the amount.
  return ssp > 0
    ? t("sickness.noneThenSsp", { days, ssp: formatPence(ssp) })
    : t("sickness.noneThen", { days });
}

export const openSicknessWarnings = {
  // Step 2 says so on the card of the sick pay.
  stillSick: { steps: ["review"], textOf: stillSickWarning },
  endedSickness: { steps: EVERYWHERE, textOf: endedSicknessWarning },
} satisfies Warnings;

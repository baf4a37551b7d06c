/** What only the employer knows of casual work: which days a payment is for, and whether it was paid already. */
import type { EarningsPeriod } from "@quorvex/contracts/earningsPeriod";
import type { Day } from "@quorvex/contracts/payPeriod";
import { toYmd } from "@quorvex/rules/calendar/days";
import { IRREGULAR } from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { openingForTaxYear } from "@quorvex/rules/employment/openingYtd";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import type { Facts } from "../payment/runRow.ts";
import type { T } from "../texts.ts";
import {
  type CalculatedRow,
  EVERYWHERE,
  OUTSIDE_PANEL,
  type Warnings,
  type WarningText,
} from "./warning.ts";

function isIrregular({ payment }: CalculatedRow): boolean {
  return IRREGULAR.includes(payment.payroll.payment.payFreq);
}

/** Shorter work counts as a week. */
const SHORTEST_DAYS = 7;

/** Older records don't say where somebody came from. */
function isFromBefore({ starterType, dateStarted }: Facts, payday: Day): boolean {
  if (starterType?.source) return starterType.source === "existing";
  return (toYmd(dateStarted) ?? "") < taxYearOf(payday).start;
}

/** The earnings period, if the days of the work are only assumed to begin with the employment. */
function assumedPeriod(worked: CalculatedRow): EarningsPeriod | null {
  const { row, facts, payment, basis } = worked;
  const { earningsPeriod, payFreq, niLiable, directorYtd, inPeriod } = payment.payroll.payment;
  const { from, to } = row.irregularDates ?? {};
  // A director's NI is worked out on the year, and a payment after leaving on a week.
  const isByDays = isIrregular(worked) && niLiable && !directorYtd?.method && !row.pal;
  if (!isByDays || from || to || !inPeriod?.nicEarnings) return null;
  const hasOpening = openingForTaxYear(facts, basis.paymentDate) !== null;
  const wasPaid = facts.recentPayrolls.length > 0 || hasOpening;
  const workedBefore = isFromBefore(facts, basis.paymentDate) && !wasPaid;
  const isAssumed = workedBefore || (payFreq === "IO" && wasPaid);
  return isAssumed && earningsPeriod && earningsPeriod.days > SHORTEST_DAYS ? earningsPeriod : null;
}

function irregularDaysWarning(worked: CalculatedRow, t: T): WarningText | null {
  const period = assumedPeriod(worked);
  if (!period?.from || !period.to) return null;
  const days = { days: period.days, from: formatDate(period.from), to: formatDate(period.to) };
  return {
    text: t("warnings.irregularDays", days),
    parts: {
      detail: t("warnings.irregularDaysOf", days),
      advice: t("warnings.irregularDaysOfMany"),
    },
  };
}

/** Only casual pay and extra payments can be paid twice on a date: by two colleagues, for example. */
function paidSameDayWarning({ row, facts, basis }: CalculatedRow, t: T): string | null {
  const earlier = facts.recentPayrolls.filter(
    ({ paymentDate, supplementary }) =>
      paymentDate === basis.paymentDate && supplementary === row.supplementary,
  );
  const pounds = sumPounds(earlier.map(({ inPeriod }) => inPeriod?.pensionEarnings));
  return pounds > 0 ? t("warnings.paidSameDay", { amount: formatMoney(pounds) }) : null;
}

export const irregularPayWarnings = {
  paidSameDay: { steps: EVERYWHERE, textOf: paidSameDayWarning },
  irregularDays: { steps: OUTSIDE_PANEL, textOf: irregularDaysWarning },
} satisfies Warnings;

/** What the user should check in a payment before it is sent. Steps 2 and 3 show the same warnings. */
import { overlaps } from "@quorvex/rules/calendar/payPeriods";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { overpayWarning, paidTooSoonAfter } from "../details/overpayWarning.ts";
import { shortRange } from "../details/shortRange.ts";
import { hoursNoticeOf, hoursNoticeText } from "../holiday/hoursNotice.ts";
import { coverageOfRow } from "../run/coverage.ts";
import { typedPay } from "../run/followRecord.ts";
import type { EnteredHours } from "../run/phoneHours.ts";
import { usualPay } from "../run/runRow.ts";
import type { WorkedRow } from "../run/workRow.ts";
import { statutoryWarnings } from "../statutory/statutoryWarnings.ts";
import type { T } from "../texts.ts";

function recordWarning({ row, facts }: WorkedRow, t: T): string | null {
  if (!row.recordChanged || !facts) return null;
  if (typedPay(row, facts).length === 0)
    return row.holidayPay ? t("warnings.recordHolidayPay") : null;
  const { salary, hourlyPrice, workingHours } = usualPay(facts, row.periodsCovered);
  const pay =
    facts.salaryType === "hourly"
      ? t("breakdown.hoursAt", { hours: workingHours ?? 0, rate: formatMoney(hourlyPrice) })
      : formatMoney(salary);
  return t("warnings.recordPay", { pay });
}

/** A rejected payment counts as unpaid, although the person may have the money. */
function rejectedWarning({ facts, payment }: WorkedRow, t: T): string | null {
  const { paymentDate = "", period } = payment?.payroll.payment ?? {};
  const earlier = facts?.rejectedPayments?.filter(({ paymentDate: day }) => day < paymentDate);
  const ofOtherPeriod = earlier?.find(({ range }) => !overlaps(range, period));
  if (ofOtherPeriod) return t("warnings.rejected", { date: formatDate(ofOtherPeriod.paymentDate) });
  const [replaced] = earlier ?? [];
  return replaced
    ? t("warnings.rejectedThisPeriod", { date: formatDate(replaced.paymentDate) })
    : null;
}

/** Somebody on a salary is seldom unpaid for a whole period. The hours of others can well be none. */
function missedWarning({ row, facts, payment }: WorkedRow, t: T): string | null {
  if (!facts || !payment || row.salaryType !== "fixed" || row.periodsCovered > 1) return null;
  const coverage = coverageOfRow(row, facts, payment.payroll.payment.paymentDate);
  const [first, last] = [coverage?.missed[0], coverage?.missed.at(-1)];
  if (!coverage || facts.rejectedPayments) return null;
  if (first && last) return t("warnings.missed", { range: shortRange(first.start, last.end) });
  const count = coverage.priorYearMissed;
  return count > 0 ? `${t("createPayrollModal.coverage.priorYearShort", { count })}.` : null;
}

export function phoneHoursText({ hours, start, end }: EnteredHours, t: T): string {
  return t("phoneHours.unused", { hours, range: shortRange(start, end) });
}

/** Leave pay hides which salary was typed in a run that is made again. */
function earlierPayWarning({ row, summary }: WorkedRow, t: T): string | null {
  const { earlierBasicPay: before } = row;
  if (before === undefined || !summary || summary.basicPay === before) return null;
  return t("warnings.earlierPay", {
    before: formatMoney(before),
    now: formatMoney(summary.basicPay),
  });
}

export function rowWarnings(worked: WorkedRow, t: T): string[] {
  if (worked.refusal) return [];
  const notice = hoursNoticeOf(worked);
  const lastPayday = paidTooSoonAfter(worked);
  return [
    rejectedWarning(worked, t),
    missedWarning(worked, t),
    recordWarning(worked, t),
    earlierPayWarning(worked, t),
    lastPayday && t("overpay.tooSoon", { date: formatDate(lastPayday) }),
    overpayWarning(worked, t),
    ...statutoryWarnings(worked, t),
    notice && hoursNoticeText(notice, t),
    ...worked.unusedHours.map((entered) => phoneHoursText(entered, t)),
  ].filter((text) => text !== null);
}

/** The people of each warning. A whole group of employees often has the same one. */
export function peopleByWarning(
  rows: readonly { name: string; warnings?: readonly string[] }[],
): Map<string, string[]> {
  const people = new Map<string, string[]>();
  for (const { name, warnings = [] } of rows)
    for (const text of warnings) people.set(text, [...(people.get(text) ?? []), name]);
  return people;
}

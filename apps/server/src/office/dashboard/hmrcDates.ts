/** The coming HMRC deadlines. The card lists dates, not open work: a row stays when its work is done. */
import type { HmrcDate, HmrcDateKey } from "@quorvex/contracts/api/dashboard";
import type { Day } from "@quorvex/contracts/payPeriod";
import { daysBetween } from "@quorvex/rules/calendar/days";
import { TAX_MONTHS } from "@quorvex/rules/notifications/companyFacts";
import { epsDueDate, payeDueDate, taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { paysQuarterly } from "@quorvex/rules/rti/paymentState";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import { IN_FLIGHT } from "../../records/payRuns/payrollBatches.ts";
import { type CompanyData, isPaydayUnknown } from "./companyData.ts";

/** More than a monthly cycle, so the monthly rows are always there. */
const HORIZON_DAYS = 45;
const QUARTER_ENDS = [3, 6, 9, 12];

export interface ScopeFacts {
  /** The first payday to come whose FPS HMRC doesn't have. What is late stands on the card of pay runs. */
  payday?: Day;
  /** Every active company pays PAYE quarterly. */
  quarterly?: boolean;
}

/** Early in a tax year the next deadline is still that of last year's month 12. */
function firstDueFrom(today: Day, dueDate: typeof epsDueDate, months: readonly number[]) {
  const year = taxYearStartOf(today);
  return [year - 1, year]
    .flatMap((one) => months.map((month) => dueDate(one, month)))
    .find((day) => day >= today);
}

function nextAnnual(today: Day, monthAndDate: string): Day {
  const year = Number(today.slice(0, 4));
  return `${today.slice(5) <= monthAndDate ? year : year + 1}-${monthAndDate}`;
}

/** Earliest first; rows of one day keep the order in which they are listed here. */
export function hmrcDatesOn(today: Day, { payday, quarterly }: ScopeFacts): HmrcDate[] {
  const payeMonths = quarterly ? QUARTER_ENDS : TAX_MONTHS;
  const rows: [HmrcDateKey, title: string, date: Day | undefined][] = [
    ["fps", "FPS", payday],
    ["payePayment", "PAYE payment", firstDueFrom(today, payeDueDate, payeMonths)],
    ["eps", "EPS", firstDueFrom(today, epsDueDate, TAX_MONTHS)],
    ["newTaxYear", "New tax year", nextAnnual(today, "04-06")],
    ["p60", "P60", nextAnnual(today, "05-31")],
    ["p11d", "P11D", nextAnnual(today, "07-06")],
    ["class1a", "Class 1A NIC", nextAnnual(today, "07-22")],
  ];
  return rows
    .flatMap(([key, title, date]) =>
      date ? [{ key, title, date, daysLeft: daysBetween(today, date) }] : [],
    )
    .filter(({ daysLeft }) => daysLeft <= HORIZON_DAYS)
    .toSorted((a, b) => a.daysLeft - b.daysLeft);
}

async function scopeFacts(data: CompanyData, today: Day): Promise<ScopeFacts> {
  const companies = await data.companies();
  const quarterly =
    companies.length > 0 && companies.every(({ rtiSettings }) => paysQuarterly(rtiSettings, today));
  const groups = await data.payGroups();
  const due = groups.flatMap((group) => (isPaydayUnknown(group) ? [] : group.dueDate));
  // What HMRC hasn't answered was sent, so its deadline is met.
  const unsent = (await data.unsentRuns()).flatMap(({ payDate, submissionStatus }) =>
    IN_FLIGHT.includes(submissionStatus) ? [] : payDate,
  );
  const isShown = (day: Day) => day >= today && daysBetween(today, day) <= HORIZON_DAYS;
  const firstOf = (days: readonly Day[]) => days.filter(isShown).toSorted()[0];
  // The period's last day of a company without paydays, such as a bureau's own firm, must not hide the next real payday.
  const payday = firstOf([...due, ...unsent]) ?? firstOf(groups.map(({ dueDate }) => dueDate));
  return { payday, quarterly };
}

/** When the companies can't be read, the calendar's rows are still returned. */
export async function hmrcDates(data: CompanyData, today = clock.today()) {
  const facts = await scopeFacts(data, today).catch((error: unknown) => {
    logFor("dashboard.hmrcDates").error("pay day", error);
    return {};
  });
  return { items: hmrcDatesOn(today, facts) };
}

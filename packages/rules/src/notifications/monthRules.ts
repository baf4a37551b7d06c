/** Deadlines that follow each tax month: its EPS and its PAYE payment. */
import type { NotificationReason } from "@quorvex/contracts/notificationCodes";
import type { Day } from "@quorvex/contracts/payPeriod";
import { addDays } from "../calendar/days.ts";
import { taxMonthEnd, taxMonthStart } from "../calendar/taxCalendar.ts";
import { epsDueDate, taxYearStartOf, yearLabel } from "../rti/epsCalendar.ts";
import {
  type CompanyFacts,
  type Finding,
  hasCeasedBefore,
  isInFirstQuarter,
  TAX_MONTHS,
  yearOf,
} from "./companyFacts.ts";
import { CRITICAL, INFO, WARNING } from "./ruleItem.ts";

const EPS_WARNING_DAYS = 3;

interface TaxMonth {
  year: number;
  month: number;
}

export interface EpsMonth extends TaxMonth {
  /** Nobody was paid, and no EPS has said so. */
  isUnpaid: boolean;
  /** Empty when no EPS is needed. */
  reasons: NotificationReason[];
}

export function monthKey({ year, month }: TaxMonth): string {
  return `${year}-${month}`;
}

function monthParams({ year, month }: TaxMonth) {
  return { taxYear: yearLabel(year), taxMonth: month };
}

/** A company that joined during a year gets no reminders for the months before its first run. */
function endedMonths(facts: CompanyFacts, year: number): TaxMonth[] {
  const { hadAcceptedFps: wasHereBefore } = yearOf(facts, year - 1);
  const first = wasHereBefore ? 1 : (yearOf(facts, year).firstMonth ?? Infinity);
  return TAX_MONTHS.filter(
    (month) =>
      month >= first &&
      taxMonthEnd(year, month) < facts.today &&
      !hasCeasedBefore(facts, taxMonthStart(year, month), taxMonthEnd(year, month)),
  ).map((month) => ({ year, month }));
}

function withReasons(facts: CompanyFacts, { year, month }: TaxMonth): EpsMonth {
  const { anyFpsMonths, epsCover, levyLiable, levySentUpTo, recoveryDue, finalSent } = yearOf(
    facts,
    year,
  );
  const { annualPayMonth, infrequentPay } = facts.company;
  const isPayMonth = !annualPayMonth || annualPayMonth === month;
  const isUnpaid = isPayMonth && !anyFpsMonths.includes(month) && !epsCover.includes(month);
  const reasons: NotificationReason[] = [];
  if (isUnpaid) reasons.push(infrequentPay ? "noPaymentInfrequent" : "noPayment");
  if (levyLiable && levySentUpTo < month) reasons.push("levy");
  if (recoveryDue[month]) reasons.push("recovery");
  if (month === 12 && !finalSent && reasons.length > 0) reasons.push("final");
  return { year, month, isUnpaid, reasons };
}

/** The ended tax months that are still looked at, oldest first. */
export function epsMonthsOf(facts: CompanyFacts): EpsMonth[] {
  const year = taxYearStartOf(facts.today);
  const years = isInFirstQuarter(facts.today, year) ? [year - 1, year] : [year];
  return years.flatMap((one) => endedMonths(facts, one)).map((month) => withReasons(facts, month));
}

function epsStep(today: Day, due: Day, reasons: readonly NotificationReason[]) {
  if (today <= due) {
    const urgency = today < addDays(due, -EPS_WARNING_DAYS) ? INFO : WARNING;
    return { code: "epsMonthDue", urgency } as const;
  }
  // Recovery can still be claimed on a later EPS. The stage doesn't rise, so nobody is alerted again.
  return reasons.every((reason) => reason === "recovery")
    ? ({ code: "epsMonthRecoveryLate", urgency: { ...WARNING, severity: "info" } } as const)
    : ({ code: "epsMonthOverdue", urgency: CRITICAL } as const);
}

export function epsMonthsDue(today: Day, months: readonly EpsMonth[]): Finding[] {
  return months.flatMap((month): Finding[] => {
    const { reasons } = month;
    if (reasons.length === 0) return [];
    const due = epsDueDate(month.year, month.month);
    const params = { ...monthParams(month), reasons, due };
    const step = epsStep(today, due, reasons);
    return [{ family: "eps.month", rest: monthKey(month), ...step, params, dueDate: due }];
  });
}

/** One hint for each stretch of two or more months without pay, keyed on its first month. */
export function inactivityHints(months: readonly EpsMonth[]): Finding[] {
  return months
    .filter(({ isUnpaid }, i) => isUnpaid && months[i + 1]?.isUnpaid && !months[i - 1]?.isUnpaid)
    .map((first) => ({
      family: "eps.inactivity",
      rest: monthKey(first),
      urgency: INFO,
      code: "epsInactivityHint",
      params: monthParams(first),
    }));
}

/** Payments are not visible to the system, so the item ends on the due day and is never overdue. */
export function payePaymentDue(facts: CompanyFacts): Finding[] {
  const { today } = facts;
  const date = Number(today.slice(8));
  if (date < 12 || date > 22) return [];
  const calendarMonth = today.slice(0, 8);
  const year = taxYearStartOf(`${calendarMonth}05`);
  const month = TAX_MONTHS.find((one) => taxMonthEnd(year, one).startsWith(calendarMonth)) ?? 0;
  const { payeQuarterly } = facts.company;
  if (payeQuarterly && month % 3 !== 0) return [];
  const covered = payeQuarterly ? [month - 2, month - 1, month] : [month];
  if (!yearOf(facts, year).acceptedFpsMonths.some((one) => covered.includes(one))) return [];
  // Not moved off a weekend: whoever shows the item says by when a bank pays.
  const due = `${calendarMonth}22`;
  return [
    {
      family: "paye.pay",
      rest: monthKey({ year, month }),
      // A cheque must reach HMRC by the 19th.
      urgency: date < 17 ? INFO : WARNING,
      code: payeQuarterly ? "payePaymentDueQuarter" : "payePaymentDue",
      params: { ...monthParams({ year, month }), due },
      dueDate: due,
    },
  ];
}

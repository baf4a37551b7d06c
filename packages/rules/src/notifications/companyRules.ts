/** The deadlines and year-end tasks that one company's accountant is reminded of on one day. */
import { taxYearStartOf } from "../rti/epsCalendar.ts";
import {
  completeFacts,
  type CompanyFacts,
  type Finding,
  type GivenFacts,
  wasPaidIn,
} from "./companyFacts.ts";
import { epsMonthsDue, epsMonthsOf, inactivityHints, payePaymentDue } from "./monthRules.ts";
import { annualRunDue, finalPrompts, runsDue, runsNotSent } from "./payRunRules.ts";
import type { CompanyFamily, NotificationRuleItem } from "./ruleItem.ts";
import {
  ceasedFinalMissing,
  extraPaydays,
  lastYearsFinalMissing,
  newYearTasks,
  yearEndReturns,
} from "./yearRules.ts";

/** Each family's channel, and the company's screen where the work is done. */
const DELIVERY = {
  "eps.month": { channel: "deadline.eps", screen: "eps" },
  "eps.inactivity": { channel: "deadline.eps", screen: "eps" },
  "paye.pay": { channel: "deadline.paye", screen: "company-details" },
  "fps.late": { channel: "deadline.fps", screen: "payroll" },
  "payroll.due": { channel: "deadline.payroll", screen: "payroll" },
  "final.prompt": { channel: "deadline.final", screen: "payroll" },
  "final.missing": { channel: "deadline.final", screen: "eps" },
  "newyear.codes": { channel: "deadline.newyear", screen: "employees" },
  "ea.claim": { channel: "deadline.newyear", screen: "eps" },
  "settings.newyear": { channel: "deadline.newyear", screen: "eps" },
  p60: { channel: "deadline.yearend", screen: "employees" },
  p11d: { channel: "deadline.yearend", screen: "employees" },
  class1a: { channel: "deadline.yearend", screen: "employees" },
  "year.week53": { channel: "deadline.newyear", screen: "payroll" },
} as const satisfies Record<CompanyFamily, { channel: `deadline.${string}`; screen: string }>;

/**
 * The order of the spreads is the order of the items returned, and tests compare it. The EPS
 * months are worked out once and shared by three rules, so these judge the same months.
 */
function findingsOf(facts: CompanyFacts): Finding[] {
  const months = epsMonthsOf(facts);
  return [
    ...epsMonthsDue(facts.today, months),
    ...inactivityHints(months),
    ...payePaymentDue(facts),
    ...runsNotSent(facts),
    ...runsDue(facts),
    ...annualRunDue(facts),
    ...finalPrompts(facts),
    ...lastYearsFinalMissing(facts, months),
    ...ceasedFinalMissing(facts),
    ...newYearTasks(facts),
    ...yearEndReturns(facts),
    ...extraPaydays(facts),
  ];
}

/**
 * Fills the gaps in the facts, chooses which rules run, and turns their findings into inbox items.
 */
export function companyRules(given: GivenFacts): NotificationRuleItem[] {
  const facts = completeFacts(given);
  const { today, company } = facts;
  // The start year of the tax year: 5 April 2027 still gives 2026, 6 April gives 2027.
  const year = taxYearStartOf(today);
  // Last year counts too. In April the new year has no run yet, and without this the final
  // submission and P60 reminders would vanish just when they fall due.
  const wasPaidLately = wasPaidIn(facts, year) || wasPaidIn(facts, year - 1);
  // A company without pay in either year gets no reminders except for its annual run, which may be
  // its first. `findingsOf` already includes that rule, so it must not be added on top.
  const findings = wasPaidLately ? findingsOf(facts) : annualRunDue(facts);
  // The key joins family, company and rest, as in `eps.month:C:2026-7`, so two findings of a
  // family need different rests. `urgency` is spread into severity and stage, and a finding
  // without a due date gets null.
  return findings.map(({ family, rest, urgency, code, params, dueDate = null }) => ({
    family,
    key: `${family}:${company._id}:${rest}`,
    channel: DELIVERY[family].channel,
    ...urgency,
    code,
    params: { company: company.name, ...params },
    link: `/${DELIVERY[family].screen}/${company._id}`,
    dueDate,
  }));
}

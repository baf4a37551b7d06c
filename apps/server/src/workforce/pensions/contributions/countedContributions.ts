/** Filters for selecting contribution records. */
import { nextDay, toYmd } from "@quorvex/rules/calendar/days";
import { isBlank } from "@quorvex/rules/employment/starterAnswers";
import { contributionPeriod } from "@quorvex/rules/pensions/contributionPeriod";
import type { QueryFilter } from "mongoose";
import { rejectedPayrollIds } from "../../payrollHistory/rejectedPayrolls.ts";
import { rejectedPayments } from "../../payrollHistory/replacedPayrolls.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { PensionContribution } from "../../../records/workforce/pensionContributions.ts";

export type ContributionFilter = QueryFilter<PensionContribution>;

/** Unvalidated request values. `taxYear` takes precedence over the calendar `year`. */
export interface AskedPeriod {
  year?: unknown;
  taxYear?: unknown;
}

export function periodMatch(asked: AskedPeriod = {}): ContributionFilter {
  const period = contributionPeriod(asked);
  switch (period.kind) {
    case "all":
      return {};
    case "none":
      return { _id: { $in: [] } };
    case "calendarYear":
      return { year: period.year };
    case "taxYear": {
      const paid = { $gte: new Date(period.start), $lt: new Date(nextDay(period.end)) };
      return {
        $or: [{ taxYearStart: period.startYear }, { taxYearStart: null, payrollDate: paid }],
      };
    }
  }
}

/** The payrolls of rejected runs that other runs have paid again. */
export async function replacedPayrollIds(companyId: AnyId): Promise<AnyId[]> {
  const payments = await rejectedPayments(companyId);
  return payments.flatMap(({ payroll, isReplaced }) => (isReplaced ? payroll._id : []));
}

/**
 * A filter for what is owed to the provider: it excludes the records of discarded and of replaced payrolls. A rejected run's
 * people have been paid, so their contributions are owed until another run replaces it.
 */
export async function countedIn(companyId: AnyId): Promise<ContributionFilter> {
  return { status: "active", payroll: { $nin: await replacedPayrollIds(companyId) } };
}

/** A filter for HMRC's totals, which have nothing of a rejected run. */
export async function countedByHmrc(companyId: AnyId): Promise<ContributionFilter> {
  return { status: "active", payroll: { $nin: await rejectedPayrollIds(companyId) } };
}

export interface PaydayBounds {
  /** The first and the last payday; the time of day doesn't matter. */
  startDate?: unknown;
  asOfDate?: unknown;
}

/**
 * A filter on the payday. An invalid date is passed on for the database to refuse: dropping the bound would
 * make a batch pay more than was requested.
 */
export function paidWithin(bounds: {
  $gte?: unknown;
  $lte?: unknown;
  $lt?: unknown;
}): ContributionFilter {
  const given = Object.entries(bounds).filter(([, bound]) => !isBlank(bound));
  return given.length > 0 ? { payrollDate: Object.fromEntries(given) } : {};
}

function startOf(date: unknown): unknown {
  const day = toYmd(date);
  return day === null ? date : new Date(day);
}

/** The start of the next day. An invalid date is returned unchanged. */
export function endOf(date: unknown): unknown {
  const day = toYmd(date);
  return day === null ? date : new Date(nextDay(day));
}

/** A company's contributions that are not paid in full. */
export async function stillToPay(
  companyId: AnyId,
  asked: AskedPeriod & PaydayBounds,
): Promise<ContributionFilter> {
  return {
    company: companyId,
    paymentStatus: { $in: ["pending", "partial"] },
    ...(await countedIn(companyId)),
    ...periodMatch(asked),
    ...paidWithin({ $gte: startOf(asked.startDate), $lt: endOf(asked.asOfDate) }),
  };
}

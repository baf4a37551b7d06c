/** Whether a company has statutory pay that it may recover and hasn't claimed on an EPS. */
import type { StatutoryAmounts, StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { isInFirstQuarter } from "@quorvex/rules/notifications/companyFacts";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import type { Types } from "mongoose";
import { figuresOf, readEpsSources } from "../../../hmrc/eps/figures/epsFigures.ts";
import { YTD_FIELD } from "../../../hmrc/eps/figures/payrollYear.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { CompanyRecords } from "./companyRecords.ts";
import type { ScannedCompany } from "./ruleScan.ts";

const MAX_CACHED = 2_000;
const MAX_CACHED_PAYDAYS = 20_000;
const HALF_PENNY = 0.005;

export interface RecoveryMonth {
  year: number;
  month: number;
}

/** The recoverable amounts by company, year and day: reading them costs a year of the company's payrolls. */
const cache = new Map<string, StatutoryAmounts>();

/** The first and the last payday with statutory pay in its year to date; neither if there is none. */
export interface StatutoryPaydays {
  first?: Day;
  last?: Day;
}

/** By company and day. No index finds statutory pay, so the hourly scans of a day read a company's payrolls once. */
const paydaysCache = new Map<string, StatutoryPaydays>();

const HAS_STATUTORY_PAY = Object.values(YTD_FIELD).flatMap((field) => [
  { [`figuresToDate.${field}`]: { $gt: 0 } },
  { [`payment.${field}`]: { $gt: 0 } },
]);

/** The latest ended month of each year that is still looked at. Earlier months were chased in their time. */
export function recoveryMonths(today: Day): RecoveryMonth[] {
  const year = taxYearStartOf(today);
  return [
    { year: year - 1, month: isInFirstQuarter(today, year) ? 12 : 0 },
    { year, month: taxMonth(today) - 1 },
  ].filter(({ month }) => month >= 1);
}

/** For the tax years of `recoveryMonths`. Returns the lookup of one company. */
export async function readStatutoryPaydays(
  companyIds: readonly Types.ObjectId[],
  today: Day,
): Promise<(companyId: AnyId) => StatutoryPaydays> {
  const keyOf = (companyId: AnyId) => `${String(companyId)}:${today}`;
  const known = new Map(companyIds.map((id) => [keyOf(id), paydaysCache.get(keyOf(id))]));
  const unread = companyIds.filter((id) => !known.get(keyOf(id)));
  const [first] = recoveryMonths(today);
  if (first && unread.length > 0) {
    const payday = "$payment.paymentDate";
    const found = await Payrolls.aggregate<Required<StatutoryPaydays> & { _id: Types.ObjectId }>([
      {
        $match: {
          company: { $in: unread },
          "payment.paymentDate": { $gte: taxYearFromStart(first.year).start },
          $or: HAS_STATUTORY_PAY,
        },
      },
      { $group: { _id: "$company", first: { $min: payday }, last: { $max: payday } } },
    ]);
    if (paydaysCache.size > MAX_CACHED_PAYDAYS) paydaysCache.clear();
    const foundOf = new Map(found.map(({ _id, ...paydays }) => [keyOf(_id), paydays]));
    for (const key of unread.map(keyOf)) {
      const paydays = foundOf.get(key) ?? {};
      known.set(key, paydays);
      paydaysCache.set(key, paydays);
    }
  }
  return (companyId) => known.get(keyOf(companyId)) ?? {};
}

function hasStatutoryPay(
  { rtiSettings }: ScannedCompany,
  { first, last }: StatutoryPaydays,
  year: number,
): boolean {
  const { start, end } = taxYearFromStart(year);
  const broughtForward = Object.values(rtiSettings?.epsBroughtForward?.[year]?.paid ?? {});
  const paidHere = first !== undefined && last !== undefined && first <= end && last >= start;
  return paidHere || broughtForward.some(Boolean);
}

async function recoverable(company: ScannedCompany, { year, month }: RecoveryMonth, today: Day) {
  const key = `${String(company._id)}:${year}:${today}`;
  const cached = cache.get(key);
  if (cached) return cached;
  const { recovered } = figuresOf(await readEpsSources(company, year), month).recoverable;
  if (cache.size > MAX_CACHED) cache.clear();
  cache.set(key, recovered);
  return recovered;
}

export interface RecoveryFacts extends Pick<CompanyRecords, "epss"> {
  paydays: StatutoryPaydays;
}

export async function isRecoveryDue(
  company: ScannedCompany,
  { epss, paydays }: RecoveryFacts,
  period: RecoveryMonth,
  today: Day,
): Promise<boolean> {
  if (!hasStatutoryPay(company, paydays, period.year)) return false;
  const claims = epss
    .filter(({ taxYearStart }) => taxYearStart === period.year)
    .map(({ content }) => content.recoverable?.recovered);
  const claimed = (type: StatutoryType) =>
    Math.max(0, ...claims.map((claim) => claim?.[type] ?? 0));
  return Object.entries(await recoverable(company, period, today)).some(
    ([type, amount]) => amount - claimed(type as StatutoryType) > HALF_PENNY,
  );
}

/** For when a company's accepted figures have changed. */
export function forgetRecovery(companyId: AnyId): void {
  for (const known of [cache, paydaysCache]) {
    for (const key of known.keys()) {
      if (key.startsWith(`${String(companyId)}:`)) known.delete(key);
    }
  }
}

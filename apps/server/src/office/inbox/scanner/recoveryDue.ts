/** Whether a company has statutory pay that it may recover and hasn't claimed on an EPS. */
import type { StatutoryAmounts, StatutoryType } from "@quorvex/contracts/eps";
import type { Day } from "@quorvex/contracts/payPeriod";
import { taxMonth, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { isInFirstQuarter } from "@quorvex/rules/notifications/companyFacts";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { figuresOf, readEpsSources } from "../../../hmrc/eps/figures/epsFigures.ts";
import type { AnyId } from "../../../platform/recordId.ts";
import type { CompanyRecords } from "./companyRecords.ts";
import type { ScannedCompany } from "./ruleScan.ts";

const MAX_CACHED = 2_000;
const HALF_PENNY = 0.005;

export interface RecoveryMonth {
  year: number;
  month: number;
}

/** The recoverable amounts by company, year and day: reading them costs a year of the company's payrolls. */
const cache = new Map<string, StatutoryAmounts>();

/** The latest ended month of each year that is still looked at. Earlier months were chased in their time. */
export function recoveryMonths(today: Day): RecoveryMonth[] {
  const year = taxYearStartOf(today);
  return [
    { year: year - 1, month: isInFirstQuarter(today, year) ? 12 : 0 },
    { year, month: taxMonth(today) - 1 },
  ].filter(({ month }) => month >= 1);
}

function hasStatutoryPay(company: ScannedCompany, records: CompanyRecords, year: number): boolean {
  const { start, end } = taxYearFromStart(year);
  const paydays = records.statutoryPaydays;
  const broughtForward = Object.values(company.rtiSettings?.epsBroughtForward?.[year]?.paid ?? {});
  return (paydays && paydays.first <= end && paydays.last >= start) || broughtForward.some(Boolean);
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

export async function isRecoveryDue(
  company: ScannedCompany,
  records: CompanyRecords,
  period: RecoveryMonth,
  today: Day,
): Promise<boolean> {
  if (!hasStatutoryPay(company, records, period.year)) return false;
  const claims = records.epss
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
  for (const key of cache.keys()) {
    if (key.startsWith(`${String(companyId)}:`)) cache.delete(key);
  }
}

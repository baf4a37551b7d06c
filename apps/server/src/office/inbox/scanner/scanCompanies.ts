/** The company deadline scan. */
import type { Day } from "@quorvex/contracts/payPeriod";
import { companyRules } from "@quorvex/rules/notifications/companyRules";
import { monthKey } from "@quorvex/rules/notifications/monthRules";
import { FAMILIES } from "@quorvex/rules/notifications/ruleItem";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { companyFacts } from "./companyFacts.ts";
import { type CompanyRecords, readCompanyRecords } from "./companyRecords.ts";
import { withoutNeedlessReminder } from "./paymentReminder.ts";
import {
  isRecoveryDue,
  readStatutoryPaydays,
  type RecoveryMonth,
  recoveryMonths,
  type StatutoryPaydays,
} from "./recoveryDue.ts";
import { log, runScan, type ScannedCompany, type ScanResult, type Verdict } from "./ruleScan.ts";

/**
 * A failed recovery check doesn't fail the company: it costs only the certainty about that month,
 * and the other rules are still applied.
 */
async function judge(
  company: ScannedCompany,
  records: CompanyRecords,
  paydays: StatutoryPaydays,
  today: Day,
): Promise<Verdict> {
  const id = String(company._id);
  // By tax year, then month. `recoveryMonths` gives at most one month per year, so the assignment
  // below never overwrites another month.
  const recovery: Record<number, Record<number, true>> = {};
  const undecidedKeys: string[] = [];
  const facts = { epss: records.epss, paydays };
  for (const period of recoveryMonths(today)) {
    try {
      if (await isRecoveryDue(company, facts, period, today)) {
        recovery[period.year] = { [period.month]: true };
      }
    } catch (error) {
      log.error(`recovery ${id}`, error);
      // `applyVerdict` counts this key as live, so an item that is already open under it is not
      // resolved on a failed read.
      undecidedKeys.push(`eps.month:${id}:${monthKey(period)}`);
    }
  }
  const items = companyRules(companyFacts(company, records, today, recovery));
  // One failed check makes this false for both periods, so the reminder to pay stays whenever a
  // recovery may be outstanding.
  const isClaimed = ({ year, month }: RecoveryMonth) =>
    undecidedKeys.length === 0 && !recovery[year]?.[month];
  return {
    items: await withoutNeedlessReminder(items, company, records, isClaimed),
    undecidedKeys,
  };
}

export interface CompanyScanOptions {
  /** Only these companies; nothing of the others is resolved. */
  only?: readonly AnyId[];
  /**
   * One day for the whole scan: the reads, the recovery cache keys and the rules must agree on it,
   * even when the scan runs past midnight.
   */
  today?: Day;
}

export function scanCompanies({
  only,
  today = clock.today(),
}: CompanyScanOptions = {}): Promise<ScanResult> {
  return runScan(
    {
      name: "companies",
      families: FAMILIES,
      // Runs once per chunk; the judge then looks each company up in what was read here.
      async prepare(companyIds) {
        const [recordsOf, paydaysOf] = await Promise.all([
          readCompanyRecords(companyIds, today),
          readStatutoryPaydays(companyIds, today),
        ]);
        return (company) => judge(company, recordsOf(company._id), paydaysOf(company._id), today);
      },
    },
    only,
  );
}

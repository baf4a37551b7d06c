/** Reads a company's unfinished payroll work. The rules decide what blocks its move. */
import type { OpenItem, OpenWork } from "@quorvex/contracts/companyTransfer";
import type { Day } from "@quorvex/contracts/payPeriod";
import { normalizeRefs } from "@quorvex/rules/rti/employerRefs";
import { type EpsFacts, openItem, openItems, yearEndOf } from "@quorvex/rules/transfers/openItems";
import { refsOf } from "@quorvex/rules/transfers/references";
import { notTransferable } from "@quorvex/rules/transfers/transferRules";
import type { Types } from "mongoose";
import { getAgentQuotaBytes, getAgentUsage } from "../../documents/files/storage.ts";
import { clock } from "../../platform/clock.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { Users } from "../../records/accounts/users.ts";
import { EpsSubmissions } from "../../records/hmrc/epsSubmissions.ts";
import { PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import type { CompanyTransfer } from "../../records/transfers/companyTransfers.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { notLockedFilter } from "../../workforce/employees/employeeRunLock.ts";
import { type MovingCompany, readCompany } from "../shared/companies.ts";
import { selectionBytes } from "./fileSelection.ts";

/**
 * One caller can leave everything out: `preflight` passes no options, so it gets the company's own
 * open work and nothing about a target. `claimMatchedAfter` adds only `toAgentId`, and
 * `openWorkOf` passes the values stored on the transfer.
 */
export interface GatherOptions {
  /** Without the new agent, nothing about it is checked. */
  toAgentId?: Types.ObjectId;
  yearEndHandedOver?: boolean;
  today?: Day;
  /**
   * Has an effect only together with `toAgentId`, because storage is measured against that agent.
   */
  copyFileIds?: readonly Types.ObjectId[];
}

async function epsOf(company: Types.ObjectId): Promise<EpsFacts[]> {
  const records = await EpsSubmissions.find({
    company,
    submissionStatus: { $in: ["ready", "submitting", "pending", "accepted"] },
  })
    .select("submissionStatus taxYearStart taxMonth content.final")
    .lean();
  // A record without `content` counts as not final. The rules see these reduced facts, not the
  // stored records.
  return records.map(({ _id, submissionStatus, taxYearStart, taxMonth, content }) => ({
    _id,
    submissionStatus,
    taxYear: taxYearStart,
    taxMonth,
    isFinal: Boolean(content?.final),
  }));
}

/**
 * References are normalised on both sides and compared in memory, so differences in how they were
 * typed don't hide a duplicate. The cost grows with the number of active companies the agent has.
 */
async function isDuplicateAt(agentId: Types.ObjectId, company: MovingCompany): Promise<boolean> {
  const key = refsOf(normalizeRefs(company));
  // Without a key there is nothing to compare, and two companies that both lack references must
  // not count as duplicates of each other.
  if (!key) return false;
  const others = await Companies.find({ agentId, status: "active", _id: { $ne: company._id } })
    .select("payeReference1 payeReference2 accountOfficeReference")
    .lean();
  return others.some((other) => refsOf(normalizeRefs(other)) === key);
}

async function targetFacts(company: MovingCompany, agentId: Types.ObjectId | undefined) {
  // With no agent chosen, the placeholder keeps the code from looking absent. An agent who is
  // found without a code gives undefined instead, so the rules can tell the two cases apart.
  if (!agentId) return { targetAgentIdCode: "n/a" };
  const [agent, targetDuplicate] = await Promise.all([
    Users.findById(agentId).select("payeAgentIdCode").lean(),
    isDuplicateAt(agentId, company),
  ]);
  return { targetDuplicate, targetAgentIdCode: agent?.payeAgentIdCode };
}

/** One blocker if the chosen files don't fit the new agent's storage, else none. */
export async function storageBlockers(options: GatherOptions): Promise<OpenItem[]> {
  const { toAgentId: agentId, copyFileIds = [] } = options;
  // Leaves before the three reads below when there is no target or nothing to copy.
  if (!agentId || copyFileIds.length === 0) return [];
  const [neededBytes, usedBytes, quotaBytes] = await Promise.all([
    selectionBytes(copyFileIds, agentId),
    getAgentUsage(agentId),
    getAgentQuotaBytes(agentId),
  ]);
  // Filling the quota exactly is allowed: with 900 used and a quota of 1000, 100 more bytes fit
  // and 101 give a blocker. If the agent already holds copies of all the chosen files,
  // `neededBytes` is 0 and nothing blocks, even when the agent is over quota.
  return neededBytes > 0 && usedBytes + neededBytes > quotaBytes
    ? [openItem("TARGET_STORAGE", String(neededBytes))]
    : [];
}

export async function gatherOpenItems(
  company: MovingCompany,
  options: GatherOptions = {},
): Promise<OpenWork> {
  // The day is fixed once here, so the year-end check and the item rules can't disagree when
  // midnight passes during the reads.
  const { toAgentId, yearEndHandedOver = false, today = clock.today() } = options;
  // None of these reads needs another's result. `$nor` turns the filter for unlocked employees
  // round, so `locks` counts the locked ones.
  const [batches, eps, locks, target, storage] = await Promise.all([
    PayrollBatches.find({ company: company._id })
      .select("submissionStatus payDate finalSubmissionChoice")
      .lean(),
    epsOf(company._id),
    Employees.countDocuments({ companyId: company._id, $nor: [notLockedFilter()] }),
    targetFacts(company, toAgentId),
    storageBlockers(options),
  ]);
  // Must come before `openItems`, which takes the year-end result as one of its inputs.
  const yearEnd = yearEndOf({ today, batches, eps }, yearEndHandedOver);
  const { blockers, warnings } = openItems({ today, batches, eps, locks, yearEnd, ...target });
  return { blockers: [...blockers, ...storage], warnings };
}

export const COMPANY_CHANGED = openItem("COMPANY_CHANGED");

/** The open work of an existing transfer, including changes to the company since it was requested. */
export async function openWorkOf(
  t: CompanyTransfer,
  yearEndHandedOver = t.options.yearEndHandedOver,
): Promise<OpenWork> {
  const company = await readCompany(t.companyId);
  // The company is read again because it may have been deleted or moved to another agent since the
  // request. Its other open work then no longer matters, so this is the single blocker returned.
  if (!company || !isSameId(company.agentId, t.fromAgentId)) {
    return { blockers: [COMPANY_CHANGED], warnings: [] };
  }
  const reason = notTransferable(company);
  if (reason) return { blockers: [openItem("NOT_TRANSFERABLE", reason)], warnings: [] };
  return gatherOpenItems(company, {
    toAgentId: t.toAgentId,
    yearEndHandedOver,
    copyFileIds: t.options.copyFileIds,
  });
}

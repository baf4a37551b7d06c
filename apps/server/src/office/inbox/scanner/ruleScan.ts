/** The frame of the company scan and the employee scan: companies in chunks, and only changes are written. */
import { setImmediate as yieldToOtherWork } from "node:timers/promises";
import type { NotificationRuleItem } from "@quorvex/rules/notifications/ruleItem";
import { moveOffWeekend } from "@quorvex/rules/rti/epsCalendar";
import type { Types } from "mongoose";
import {
  raise,
  resolveForFormerOwners,
  resolveMissingMany,
  resolveOutOfScope,
} from "../../../core/notifications/notify.ts";
import { cleanParams } from "../../../core/notifications/params.ts";
import { type Picked, pick } from "../../../platform/database/pick.ts";
import { chunksOf } from "../../../platform/chunks.ts";
import { groupBy } from "../../../platform/groupBy.ts";
import { logFor } from "../../../platform/log.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { type Notification, Notifications } from "../../../records/core/notifications.ts";
import { Companies, type Company } from "../../../records/workforce/companies.ts";
import { notifyEmployers } from "../../../core/notifications/notifyLinks.ts";

export const log = logFor("notif-scan");

/** Small enough that a chunk's facts fit beside a submission in the worker's 300 MB. */
const CHUNK_SIZE = 50;

const COMPANY_FIELDS = [
  "agentId",
  "companyName",
  "schemeCeased",
  "rtiSettings.hmrcPaymentFrequency",
  "rtiSettings.payePaymentFrequency",
  "rtiSettings.frequencyChanges",
  "rtiSettings.annualScheme",
  "rtiSettings.levy",
  "rtiSettings.serByYear",
  "rtiSettings.epsBroughtForward",
] as const;
export type ScannedCompany = Picked<Company, (typeof COMPANY_FIELDS)[number]>;

export interface Verdict {
  items: NotificationRuleItem[];
  /** Keys that could be neither confirmed nor ruled out: their items stay as they are. */
  undecidedKeys?: string[];
}

/** Null for a company that the scan doesn't cover. */
export type Judge = (company: ScannedCompany) => Promise<Verdict | null> | Verdict | null;

export interface RuleScan {
  name: string;
  families: readonly string[];
  /** Reads the facts of a chunk of companies, in a fixed number of reads. */
  prepare(companyIds: Types.ObjectId[]): Promise<Judge>;
}

export interface ScanResult {
  companies: number;
  raised: number;
  resolved: number;
  failed: number;
}

async function openItemsOf(companyIds: readonly Types.ObjectId[]) {
  const items = await Notifications.find({
    companyId: { $in: companyIds },
    audience: "company",
    resolvedAt: null,
  })
    .select("agentId companyId dedupeKey stage severity code params dueDate link")
    .lean();
  return groupBy(items, ({ companyId }) => String(companyId));
}

function isUnchanged(stored: Notification | undefined, item: NotificationRuleItem): boolean {
  return (
    stored?.stage === item.stage &&
    stored.severity === item.severity &&
    stored.code === item.code &&
    (stored.dueDate ?? null) === item.dueDate &&
    stored.link === item.link &&
    JSON.stringify(stored.params) === JSON.stringify(cleanParams(item.params))
  );
}

/** Returns the number of items that are new to their readers. */
async function writeItems(
  { _id, agentId }: ScannedCompany,
  items: readonly NotificationRuleItem[],
  open: readonly Notification[],
): Promise<number> {
  const stored = new Map(open.map((item) => [item.dedupeKey, item]));
  let raised = 0;
  for (const item of items) {
    if (isUnchanged(stored.get(item.key), item)) continue;
    const result = await raise({ ...item, dedupeKey: item.key, companyId: _id, agentId });
    if (result.ok && result.state !== "unchanged") raised += 1;
    if (item.family === "paye.pay")
      await notifyEmployers(_id, {
        type: "hmrc_due_soon",
        dedupeKey: item.key,
        params: { due: moveOffWeekend(String(item.params["due"])) },
      });
  }
  return raised;
}

/** The owner is read again, in case the company has moved since the scan read it. */
async function resolveAfterMove(companyId: AnyId): Promise<number> {
  const company = await Companies.findById(companyId).select("agentId").lean();
  return company ? resolveForFormerOwners(companyId, company.agentId) : 0;
}

async function applyVerdict(
  { families }: RuleScan,
  company: ScannedCompany,
  { items, undecidedKeys = [] }: Verdict,
  open: readonly Notification[],
): Promise<Pick<ScanResult, "raised" | "resolved">> {
  const own = open.filter(({ agentId }) => isSameId(agentId, company.agentId));
  const raised = await writeItems(company, items, own);
  const liveKeys = new Set([...items.map(({ key }) => key), ...undecidedKeys]);
  const isGone = ({ dedupeKey }: Notification) =>
    !liveKeys.has(dedupeKey) && families.some((family) => dedupeKey.startsWith(`${family}:`));
  let resolved = 0;
  if (own.length < open.length) resolved += await resolveAfterMove(company._id);
  if (own.some(isGone)) resolved += await resolveMissingMany(company._id, families, [...liveKeys]);
  return { raised, resolved };
}

/** Scans every active company, or only those given. A company that fails keeps its items as they are. */
export async function runScan(scan: RuleScan, only?: readonly AnyId[]): Promise<ScanResult> {
  const active = await Companies.distinct("_id", {
    status: "active",
    ...(only && { _id: { $in: only } }),
  });
  const covered = new Set(active.map(String));
  const counts = { raised: 0, resolved: 0, failed: 0 };
  for (const ids of chunksOf(active, CHUNK_SIZE)) {
    const [companies, judge, open] = await Promise.all([
      pick(Companies, COMPANY_FIELDS).find({ _id: { $in: ids } }),
      scan.prepare(ids),
      openItemsOf(ids),
    ]);
    for (const company of companies) {
      const id = String(company._id);
      try {
        const verdict = await judge(company);
        const written = verdict && (await applyVerdict(scan, company, verdict, open.get(id) ?? []));
        if (!written) covered.delete(id);
        counts.raised += written?.raised ?? 0;
        counts.resolved += written?.resolved ?? 0;
      } catch (error) {
        counts.failed += 1;
        log.error(`${scan.name} ${id}`, error);
      }
      await yieldToOtherWork();
    }
  }
  if (!only) counts.resolved += await resolveOutOfScope(scan.families, [...covered]);
  return { companies: covered.size, ...counts };
}

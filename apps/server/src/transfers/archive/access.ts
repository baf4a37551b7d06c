/** Which companies a previous agent may still read, and for which periods. */
import type {
  ArchiveEntry,
  ArchiveSummary,
  CompanySnapshot,
} from "@quorvex/contracts/api/companyArchive";
import type { Request } from "express";
import { ACTIONS, auditLog } from "../../core/audit/auditLog.ts";
import { officeName } from "../../core/transferLock/officeName.ts";
import { clock } from "../../platform/clock.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import {
  type ArchiveAccess,
  CompanyArchiveAccess,
} from "../../records/transfers/companyArchiveAccess.ts";
import { CompanyTransfers } from "../../records/transfers/companyTransfers.ts";
import { type Actor, isOwner } from "../shared/actors.ts";
import { readCompany } from "../shared/companies.ts";
import { snapshotOf } from "./snapshot.ts";

const REFUSALS = {
  ARCHIVE_NOT_FOUND: [404, "Arşiv bulunamadı ya da süresi doldu / Archive not found or expired"],
  ARCHIVE_FORBIDDEN: [
    403,
    "Arşivi yalnız hesap sahibi görür / Only the account owner sees the archive",
  ],
} as const;

export class ArchiveError extends Error {
  readonly status: number;
  readonly code: keyof typeof REFUSALS;
  readonly publicText: string;

  constructor(code: keyof typeof REFUSALS) {
    super(code);
    this.code = code;
    [this.status, this.publicText] = REFUSALS[code];
  }
}

/** The agent's live records of one company, newest first. It may have held the company more than once. */
export type Windows = readonly [ArchiveAccess, ...ArchiveAccess[]];

/** Neither revoked nor past its last day. It may be paused. */
export function notEnded() {
  return { revokedAt: null, until: { $gte: clock.today() } };
}

function liveRecords(actor: Actor, of: { companyId?: string } = {}): Promise<ArchiveAccess[]> {
  return CompanyArchiveAccess.find({ agentId: actor.id, ...of, ...notEnded(), pausedAt: null })
    .sort({ upTo: -1 })
    .lean();
}

const MAX_REMEMBERED_READS = 20_000;
const auditedReads = new Set<string>();

/** Once a day for each agent and company, in each process. */
async function auditRead(
  { _id, agentId, companyId, until, snapshot }: ArchiveAccess,
  req: Request,
): Promise<void> {
  const key = [agentId, companyId, clock.today()].join(":");
  if (auditedReads.has(key)) return;
  if (auditedReads.size > MAX_REMEMBERED_READS) auditedReads.clear();
  auditedReads.add(key);
  await auditLog({
    req,
    action: ACTIONS.COMPANY_ARCHIVE_READ,
    category: "Company",
    companyId,
    // Not the company's current name: the agent reads its own log, and must not learn of a rename.
    entity: { type: "Company", id: companyId, name: snapshot?.name },
    meta: { archiveId: _id.toHexString(), until },
  });
}

/** An access that has ended or is paused is refused like one that never existed. */
export async function accessFor(actor: Actor, companyId: unknown, req: Request): Promise<Windows> {
  if (!isOwner(actor)) throw new ArchiveError("ARCHIVE_FORBIDDEN");
  const [newest, ...earlier] = isRecordId(companyId) ? await liveRecords(actor, { companyId }) : [];
  if (!newest) throw new ArchiveError("ARCHIVE_NOT_FOUND");
  await auditRead(newest, req);
  return [newest, ...earlier];
}

async function companyOf({ snapshot, companyId }: ArchiveAccess): Promise<CompanySnapshot | null> {
  if (snapshot) return snapshot;
  const company = await readCompany(companyId);
  return company && snapshotOf(company);
}

export async function summaryOf(windows: Windows): Promise<ArchiveSummary> {
  const [newest] = windows;
  const [company, move] = await Promise.all([
    companyOf(newest),
    CompanyTransfers.findById(newest.transferId).select("ref toAgentId").lean(),
  ]);
  return {
    company: company && { id: newest.companyId.toHexString(), ...company },
    ref: move?.ref ?? "",
    toOffice: await officeName(move?.toAgentId),
    transferredAt: newest.upTo.toISOString(),
    until: windows.reduce((latest, { until }) => (until > latest ? until : latest), newest.until),
  };
}

async function entryOf(windows: Windows): Promise<ArchiveEntry> {
  const [{ _id, companyId }] = windows;
  const { company, ...move } = await summaryOf(windows);
  return {
    id: _id.toHexString(),
    companyId: companyId.toHexString(),
    companyName: company?.name ?? "",
    ...move,
  };
}

/** One entry for each company, the latest move first. */
export async function list(actor: Actor): Promise<{ items: ArchiveEntry[] }> {
  if (!isOwner(actor)) throw new ArchiveError("ARCHIVE_FORBIDDEN");
  const byCompany = new Map<string, Windows>();
  for (const record of await liveRecords(actor)) {
    const key = record.companyId.toHexString();
    const later = byCompany.get(key);
    byCompany.set(key, later ? [...later, record] : [record]);
  }
  return { items: await Promise.all([...byCompany.values()].map(entryOf)) };
}

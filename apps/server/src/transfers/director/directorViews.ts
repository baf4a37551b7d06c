/** What a director reads in the phone app. */
import type { AgentByCode } from "@quorvex/contracts/api/companyTransfers";
import type { DirectorArchive, DirectorTransfer } from "@quorvex/contracts/api/mobile/transfers";
import type { Types } from "mongoose";
import { officeName } from "../../core/transferLock/officeName.ts";
import { isSameId } from "../../platform/database/recordId.ts";
import { isoOrNull } from "../../platform/isoTime.ts";
import { CompanyArchiveAccess } from "../../records/transfers/companyArchiveAccess.ts";
import {
  type CompanyTransfer,
  CompanyTransfers,
} from "../../records/transfers/companyTransfers.ts";
import { TransferCodes } from "../../records/transfers/transferCodes.ts";
import { lookUpFor } from "../agentCodes.ts";
import { notEnded } from "../archive/access.ts";
import { readCompany } from "../shared/companies.ts";
import { awaitsDirector } from "../shared/directors.ts";
import { namesOf } from "../shared/notices.ts";
import { SENT } from "../shared/state.ts";
import { type DirectorIdentity, directorLoad, directorOf } from "./directorAccess.ts";

/**
 * Limits the transfers only, newest first. The previous agents in the same answer aren't capped.
 */
const MAX_LISTED = 50;

/**
 * Used both for the `canCancel` flag in the view and for the check in `directorCancel`, so the app
 * offers what the step accepts. The status needs its own test because a transfer can be
 * `completing` while it is still `open`.
 */
export function directorMayCancel({ flow, open, status }: CompanyTransfer): boolean {
  return flow === "director" && open && status !== "completing";
}

/**
 * The shared output of the list, the single read and the steps that return a transfer. It reads
 * the names for each transfer, so the record must be the latest one when a step calls it.
 */
export async function directorView(t: CompanyTransfer): Promise<DirectorTransfer> {
  const { fromAgent, toAgent, director } = t.approvals;
  // Gives three possible actions: "approve" while the director's answer is due, "wait" while the
  // transfer is open for other reasons, and "none" once it is closed.
  const otherwise = t.open ? "wait" : "none";
  return {
    id: t._id.toHexString(),
    ref: t.ref,
    flow: t.flow,
    status: t.status,
    ...(await namesOf(t)),
    createdAt: t.createdAt.toISOString(),
    expiresAt: isoOrNull(t.deadlines.expiresAt),
    completedAt: isoOrNull(t.completedAt),
    approvals: { fromAgent: fromAgent.state, toAgent: toAgent.state, director: director.state },
    nextAction: awaitsDirector(t) ? "approve" : otherwise,
    canCancel: directorMayCancel(t),
  };
}

/** One entry for each agent that may still read, however often it has had the company. */
async function previousAgents(companyId: Types.ObjectId): Promise<DirectorArchive[]> {
  // The accesses of the agent that has the company now are paused.
  const live = await CompanyArchiveAccess.find({ companyId, ...notEnded(), pausedAt: null })
    .sort({ until: -1, upTo: -1 })
    .lean();
  // Keeps the first access of each agent, which relies on the descending sort above. If agent A
  // has accesses until 2032 and 2030 and agent B one until 2031, the result is A with 2032 and B
  // with 2031.
  const longest = live.filter(
    ({ agentId }, index) => live.findIndex((one) => isSameId(one.agentId, agentId)) === index,
  );
  return Promise.all(
    longest.map(async ({ _id, agentId, until }) => ({
      id: _id.toHexString(),
      office: await officeName(agentId),
      until,
      paused: false,
    })),
  );
}

/**
 * Reading needs the Owner link but no step-up. The three queries don't depend on each other, so
 * they run together once the company is known.
 */
export async function directorList(dir: DirectorIdentity) {
  const { companyId } = await directorOf(dir);
  const [transfers, archives, code] = await Promise.all([
    CompanyTransfers.find({ companyId, ...SENT })
      .sort({ createdAt: -1 })
      .limit(MAX_LISTED)
      .lean(),
    previousAgents(companyId),
    TransferCodes.findOne({ companyId, usedAt: null, expiresAt: { $gt: new Date() } })
      .select("expiresAt")
      .lean(),
  ]);
  // Only the expiry of an unused, unexpired code is given, never the code itself. Without such a
  // code the field is null.
  return {
    items: await Promise.all(transfers.map(directorView)),
    archives,
    codeExpiresAt: isoOrNull(code?.expiresAt),
  };
}

/**
 * `directorLoad` limits the search to the director's own company, so no further check is needed
 * here.
 */
export async function directorGet(dir: DirectorIdentity, id: unknown): Promise<DirectorTransfer> {
  return directorView(await directorLoad(await directorOf(dir), id));
}

/** The hourly limit is counted for each phone account. */
export async function directorLookupAgent(
  dir: DirectorIdentity,
  code: unknown,
): Promise<AgentByCode> {
  // The account comes from the verified link and not from the raw input, so the count can't be
  // moved to another account. If the company can't be read, the lookup goes on with a null agent.
  const { accountId, companyId } = await directorOf(dir);
  const company = await readCompany(companyId);
  return lookUpFor({ id: accountId, agentId: company?.agentId ?? null }, code);
}

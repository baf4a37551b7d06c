/**
 * Adapts the phone app's data when a company moves to another agent, and when the move is reverted. Links and
 * payslips belong to the company and stay; chats, requests and invitation letters belong to an agent. Both functions are idempotent
 * and never throw.
 */
import { CLIENT_CHAT_KINDS } from "@quorvex/contracts/chat";
import { CLOSED_STATUSES, OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { notifyLinks } from "../../core/notifications/notifyLinks.ts";
import { uncountInFolder } from "../../documents/files/filing.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { Files } from "../../records/documents/files.ts";
import { ChatConversations } from "../../records/office/chatConversations.ts";
import { MobileInviteGroups } from "../../records/phone/mobileInviteGroups.ts";
import { MobileInvites } from "../../records/phone/mobileInvites.ts";
import { ServiceRequests } from "../../records/phone/serviceRequests.ts";

/** A revert names the agents as the transfer did: the company goes back from `toAgentId` to `fromAgentId`. */
export interface CompanyMove {
  companyId: AnyId;
  fromAgentId: AnyId;
  toAgentId: AnyId;
}

export type HookResult<Counts> =
  | ({ ok: true } & Counts)
  | { ok: false; skipped?: "missing_args"; error?: string };

/** The inbox is ordered and paged by `updatedAt`. */
const KEEP_UPDATED_AT = { timestamps: false } as const;

function chatsOf(companyId: AnyId, tenantId: AnyId) {
  return { companyId, tenantId, kind: { $in: CLIENT_CHAT_KINDS } };
}

async function archiveChats(companyId: AnyId, tenantId: AnyId): Promise<number> {
  const { modifiedCount } = await ChatConversations.updateMany(
    { ...chatsOf(companyId, tenantId), archivedAt: null },
    { $set: { archivedAt: new Date(), archivedReason: "transfer" } },
  );
  return modifiedCount;
}

async function restoreChats(companyId: AnyId, tenantId: AnyId): Promise<number> {
  const { modifiedCount } = await ChatConversations.updateMany(
    { ...chatsOf(companyId, tenantId), archivedReason: "transfer", archivedAt: { $ne: null } },
    { $set: { archivedAt: null }, $unset: { archivedReason: 1 } },
  );
  return modifiedCount;
}

/**
 * What the client uploaded goes with the client, and a request's attachments with the request. Otherwise the office that
 * has lost them could still delete them. They leave that office's folders and its members' shares. A pending upload goes
 * along, too: the phone completes it later.
 */
async function handOverFiles({ companyId, fromAgentId, toAgentId }: CompanyMove): Promise<void> {
  const requests = await ServiceRequests.find({ companyId, agentId: fromAgentId })
    .select("attachments.fileId thread.attachments.fileId")
    .lean();
  const attached = requests
    .flatMap((request) => [request, ...request.thread])
    .flatMap(({ attachments = [] }) => attachments);
  const uploaded = await Files.distinct("_id", {
    company: companyId,
    ownerType: "client",
    deletedAt: null,
    // Earlier releases left them with the office of the time, which may not be this one.
    agentId: { $ne: toAgentId },
  });
  const moving: [AnyId, object][] = [
    ...attached.map(({ fileId }): [AnyId, object] => [fileId, { agentId: fromAgentId }]),
    ...uploaded.map((_id): [AnyId, object] => [_id, { agentId: { $ne: toAgentId } }]),
  ];
  for (const [_id, owner] of moving) {
    const before = await Files.findOneAndUpdate(
      { _id, ...owner },
      { $set: { agentId: toAgentId, folderId: null, sharedWith: [] } },
      KEEP_UPDATED_AT,
    ).lean();
    if (before) await uncountInFolder(before);
  }
}

/**
 * A letter's code, birth date and NI number would open the payslips of the new office. A letter to people of several
 * companies goes on inviting for the others. Mailed invitations stay: they went to the person's own address.
 */
async function revokeLetters({ companyId, fromAgentId }: CompanyMove): Promise<void> {
  const groupIds = await MobileInvites.distinct("groupId", { companyId, usedAt: null });
  const letterIds = await MobileInviteGroups.distinct("_id", {
    _id: { $in: groupIds },
    // A repeated call must leave the new office's letters alone.
    agentId: fromAgentId,
    codeHash: { $exists: true },
  });
  const openRows = { groupId: { $in: letterIds }, usedAt: null, revokedAt: null };
  const revoked = { $set: { revokedAt: new Date() } };
  await MobileInvites.updateMany({ ...openRows, companyId }, revoked);
  const keptIds = await MobileInvites.distinct("groupId", openRows);
  const emptied = { _id: { $in: letterIds, $nin: keptIds }, revokedAt: null };
  await MobileInviteGroups.updateMany(emptied, revoked);
}

const FROM_PREVIOUS_TEAM = { "thread.$[reply].prevTeam": true };
const STAFF_REPLIES = { arrayFilters: [{ "reply.authorKind": "staff" }] };

/** Open requests lose their assignee: the new team assigns them afresh. */
async function handOverRequests({
  companyId,
  fromAgentId,
  toAgentId,
}: CompanyMove): Promise<number> {
  const leaving = { companyId, agentId: fromAgentId };
  const $set = { agentId: toAgentId, ...FROM_PREVIOUS_TEAM };
  const options = { ...KEEP_UPDATED_AT, ...STAFF_REPLIES };
  const open = await ServiceRequests.updateMany(
    { ...leaving, status: { $in: OPEN_STATUSES } },
    { $set, $unset: { assignedTo: 1, assignedType: 1 } },
    options,
  );
  const closed = await ServiceRequests.updateMany(
    { ...leaving, status: { $in: CLOSED_STATUSES } },
    { $set },
    options,
  );
  return open.modifiedCount + closed.modifiedCount;
}

async function tellOwners(companyId: AnyId, transferId: AnyId | undefined): Promise<number> {
  const id = String(transferId);
  if (!isRecordId(id)) return 0;
  return notifyLinks(
    { companyId, kind: "employer", role: "owner" },
    { type: "transfer_update", refKind: "transfer", refId: id, dedupeKey: `transfer:${id}` },
    logFor("onCompanyTransfer"),
    "push failed:",
  );
}

async function runHook<Counts>(
  name: string,
  { companyId, fromAgentId, toAgentId }: CompanyMove,
  work: () => Promise<Counts>,
): Promise<HookResult<Counts>> {
  if (!companyId || !fromAgentId || !toAgentId) return { ok: false, skipped: "missing_args" };
  try {
    return { ok: true, ...(await work()) };
  } catch (error) {
    logFor(name).error("failed:", error instanceof Error ? error.stack : error);
    return { ok: false, error: codeOf(error) };
  }
}

export function onCompanyTransfer(move: CompanyMove & { transferId?: AnyId }) {
  const { companyId, fromAgentId, toAgentId, transferId } = move;
  return runHook("onCompanyTransfer", move, async () => {
    const chatsArchived = await archiveChats(companyId, fromAgentId);
    // A company that returns to an earlier agent continues its chats with that agent.
    await restoreChats(companyId, toAgentId);
    // Before the requests, by which a repeated call finds them.
    await handOverFiles(move);
    await revokeLetters(move);
    const requestsMoved = await handOverRequests(move);
    return { chatsArchived, requestsMoved, ownersPushed: await tellOwners(companyId, transferId) };
  });
}

export function onCompanyTransferReverted(move: CompanyMove) {
  const { companyId, fromAgentId, toAgentId } = move;
  return runHook("onCompanyTransferReverted", move, async () => {
    await archiveChats(companyId, toAgentId);
    const chatsRestored = await restoreChats(companyId, fromAgentId);
    const back = { companyId, fromAgentId: toAgentId, toAgentId: fromAgentId };
    await handOverFiles(back);
    await revokeLetters(back);
    const { modifiedCount } = await ServiceRequests.updateMany(
      { companyId, agentId: toAgentId },
      { $set: { agentId: fromAgentId, ...FROM_PREVIOUS_TEAM } },
      { ...KEEP_UPDATED_AT, ...STAFF_REPLIES },
    );
    return { chatsRestored, requestsMoved: modifiedCount };
  });
}

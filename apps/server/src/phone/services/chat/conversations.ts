/** A phone account's conversations with its payroll teams: opening, listing, read marks and typing. */
import type { PhoneConversation, PhoneConversationItem } from "@quorvex/contracts/phoneChat";
import { toAccounts } from "../../../core/realtime/mobileEmit.ts";
import { toRooms } from "../../../core/realtime/toRooms.ts";
import { seqOf } from "../../../office/chat/chatInput.ts";
import { officesWithChat } from "../../../office/chat/chatPeople.ts";
import {
  findOrCreateConversation,
  raiseReadPosition,
  readPositions,
} from "../../../office/chat/chatStore.ts";
import { isoOrNull } from "../../../platform/isoTime.ts";
import { type AnyId, isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { NOT_FOUND, PERMISSION_DENIED, PhoneError } from "../phoneError.ts";
import {
  accountLinkForConv,
  belongsToLink,
  chatPermitted,
  clientAccountsOf,
  type ClientConversation,
  desktopRooms,
  findClientConversation,
  noteOfficeRead,
} from "./participants.ts";
import { CHAT_OFF } from "./refusals.ts";

export { accountLinkForConv, chatPermitted };

type Refusal = { ok: false; code?: "BAD_REQUEST" | "CHAT_NOT_FOUND" };

/** The agent's id completes the key, so a company that moves gets a fresh conversation with its new agent. */
function keyPrefixOf({ kind, employeeId, companyId }: MobileLink): string {
  // The colon after the id closes it, so one id can't match as the start of a longer one.
  // openConversation appends the agent's id: employee E1 with agent A2 gets "client-emp:E1:A2".
  // listForAccount searches by the bare prefix, so both depend on this format.
  return kind === "employee"
    ? `client-emp:${String(employeeId)}:`
    : `client-co:${String(companyId)}:`;
}

export function convView({
  _id,
  kind,
  archivedAt,
  lastSeq,
  lastMessageAt,
}: ClientConversation): PhoneConversation {
  return {
    id: String(_id),
    kind,
    archived: Boolean(archivedAt),
    lastSeq,
    lastMessageAt: isoOrNull(lastMessageAt),
  };
}

/** Finds the office that reads a company's chats. Undefined if the chat is switched off, or if nobody could open it. */
async function findChatTenants(
  companyIds: readonly AnyId[],
): Promise<(link: MobileLink) => AnyId | undefined> {
  // With `$ne: false` a company that has never stored the chat setting counts as switched on; only
  // an explicit false turns it off.
  const companies = await companyReadModel()
    .find({
      _id: { $in: companyIds },
      status: { $ne: "inactive" },
      "mobileSettings.chat": { $ne: false },
    })
    .select("agentId")
    .lean();
  // A company without an agent adds nothing to this list.
  const offices = await officesWithChat(companies.flatMap(({ agentId }) => agentId ?? []));
  // The lookup works on the rows already loaded, so listForAccount can call it for each link
  // without a further query.
  return ({ companyId }) => {
    const agentId = companies.find(({ _id }) => isSameId(_id, companyId))?.agentId;
    return offices.find((office) => isSameId(office, agentId));
  };
}

export async function findChatTenant(link: MobileLink): Promise<AnyId | undefined> {
  return (await findChatTenants([link.companyId]))(link);
}

/** The link's conversation with the company's current agent, created on first use. */
export async function openConversation({
  link,
}: {
  link: MobileLink | null | undefined;
}): Promise<ClientConversation> {
  // The order decides which refusal is seen: with the chat switched off, a link that also lacks
  // the permission gets CHAT_OFF, not PERMISSION_DENIED.
  if (!link?.companyId) throw new PhoneError(NOT_FOUND);
  const tenantId = await findChatTenant(link);
  if (!tenantId) throw new PhoneError(CHAT_OFF);
  if (!chatPermitted(link)) throw new PhoneError(PERMISSION_DENIED);
  const { companyId, employeeId } = link;
  const kind = link.kind === "employee" ? "client_employee" : "client_employer";
  const key = `${keyPrefixOf(link)}${String(tenantId)}`;
  const conversation = await findOrCreateConversation({
    key,
    kind,
    tenantId,
    companyId,
    ...(employeeId && { employeeId }),
  });
  return { ...conversation, kind };
}

/** For each link its conversation with the current agent, if it has a chat, then its archived ones with earlier agents. */
export async function listForAccount({
  accountId,
}: {
  accountId: AnyId;
}): Promise<{ items: PhoneConversationItem[] }> {
  const links = (await MobileLinks.find({ accountId, status: "active" }).lean()).filter(
    chatPermitted,
  );
  // MongoDB rejects an empty `$or`, so the query below needs at least one link.
  if (links.length === 0) return { items: [] };
  const tenantOf = await findChatTenants(links.map(({ companyId }) => companyId));
  // One query fetches the conversations of all links, mixed together. Descending order puts the
  // latest archived first and those without `archivedAt` last.
  const conversations = await ChatConversations.find({
    $or: links.map((link) => ({ key: { $regex: `^${keyPrefixOf(link)}` } })),
  })
    .sort({ archivedAt: -1 })
    .lean<ClientConversation[]>();
  // Messages from the client side are filtered out, so the unread number concerns what the office
  // wrote.
  const positionIn = await readPositions(conversations, accountId, {
    senderKind: { $ne: "client" },
  });

  function itemOf(linkId: string, conversation?: ClientConversation): PhoneConversationItem {
    if (!conversation) return { id: null, linkId, archived: false, lastMessageAt: null, unread: 0 };
    const { id, archived, lastMessageAt } = convView(conversation);
    return { id, linkId, archived, lastMessageAt, unread: positionIn(conversation).unread };
  }
  // Suppose the agent is now A2 and the chat with A1 is archived. The link yields [A2, A1]; before
  // A2's chat is first opened, an item with a null id and then A1; with the chat switched off, A1
  // alone. An unarchived conversation with an earlier agent is left out.
  const items = links.flatMap((link) => {
    const tenantId = tenantOf(link);
    const own = conversations.filter((conversation) => belongsToLink(conversation, link));
    const current = own.find((conversation) => isSameId(conversation.tenantId, tenantId));
    const earlier = own.filter(
      (conversation) => conversation !== current && conversation.archivedAt,
    );
    return [...(tenantId ? [current] : []), ...earlier].map((conversation) =>
      itemOf(String(link._id), conversation),
    );
  });
  return { items };
}

/**
 * Access is looked up afresh on each call, through an active link. Once the link ends or loses the
 * permission, read marks and typing are refused.
 */
async function mayChatIn(conversation: ClientConversation, accountId: AnyId): Promise<boolean> {
  const link = await accountLinkForConv(accountId, conversation);
  return link !== null && chatPermitted(link);
}

interface ReadMark {
  conversationId: unknown;
  /**
   * Typed unknown because it arrives unchecked; seqOf reads it in markRead.
   */
  seq: unknown;
  /** The reader: a phone account, or else a desktop user whose access the caller has checked. */
  accountId?: AnyId;
  userId?: AnyId;
}

/** Returns the position asked for, capped at the last message. The stored position never falls. */
export async function markRead({
  conversationId,
  accountId,
  userId,
  ...mark
}: ReadMark): Promise<{ ok: true; seq: number } | Refusal> {
  // If both ids are given, the account wins and its access is checked.
  const readerId = accountId ?? userId;
  if (!isRecordId(conversationId) || !readerId) return { ok: false, code: "BAD_REQUEST" };
  const conversation = await findClientConversation(conversationId);
  // A missing conversation and one closed to this account give the same code, so the caller can't
  // tell them apart.
  if (!conversation || (accountId && !(await mayChatIn(conversation, accountId))))
    return { ok: false, code: "CHAT_NOT_FOUND" };
  // With lastSeq 12, a request for 20 gives 12 and one for 7 gives 7; a value that seqOf can't
  // read counts as 0. Without the cap, messages not yet written would already count as read.
  const seq = Math.min(seqOf(mark.seq) ?? 0, conversation.lastSeq);
  await raiseReadPosition(conversation._id, readerId, seq);
  // Only an office reader can end the wait for the office. This call may also send "chat:read" to
  // the desktop rooms, which the code below does only for a phone reader.
  if (!accountId) await noteOfficeRead(conversation, seq);
  const payload = { conversationId: String(conversation._id), seq };
  // The event goes to the other side: a phone's mark to the desktop rooms, a desktop user's mark
  // to the accounts whose links may chat.
  if (accountId) await toRooms(await desktopRooms(conversation), "chat:read", payload);
  else
    toAccounts(
      (await clientAccountsOf(conversation)).map((link) => link.accountId),
      "chat:read",
      payload,
    );
  return { ok: true, seq };
}

/** The caller limits how often a socket may send this. */
export async function relayTyping({
  conversationId,
  accountId,
}: Pick<ReadMark, "conversationId" | "accountId">): Promise<{ ok: true } | Refusal> {
  // A malformed id gives null here as well, so it needs no check of its own. Nothing is stored;
  // the event only passes through to the desktop rooms.
  const conversation = await findClientConversation(conversationId);
  if (!conversation || !accountId) return { ok: false };
  if (!(await mayChatIn(conversation, accountId))) return { ok: false, code: "CHAT_NOT_FOUND" };
  await toRooms(await desktopRooms(conversation), "chat:typing", {
    conversationId: String(conversation._id),
  });
  return { ok: true };
}

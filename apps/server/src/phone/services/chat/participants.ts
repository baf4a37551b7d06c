/** Who takes part in a client chat: one conversation an employment, and one a company for its employer links. */
import { CLIENT_CHAT_KINDS, type ClientChatKind } from "@quorvex/contracts/chat";
import { hasPermission } from "@quorvex/rules/phone/mobilePermissions";
import type { QueryFilter } from "mongoose";
import { companyPeopleRooms } from "../../../core/realtime/rooms.ts";
import { toRooms } from "../../../core/realtime/toRooms.ts";
import { type AnyId, isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import {
  type ChatConversation,
  ChatConversations,
} from "../../../records/office/chatConversations.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";

export type ClientConversation = ChatConversation<ClientChatKind>;

export function chatPermitted(link: MobileLink): boolean {
  return link.kind === "employee" || hasPermission(link, "act.chat");
}

/** Null for a malformed id and for a team chat. */
export async function findClientConversation(
  conversationId: unknown,
): Promise<ClientConversation | null> {
  if (!isRecordId(conversationId)) return null;
  return ChatConversations.findOne({
    _id: conversationId,
    kind: { $in: CLIENT_CHAT_KINDS },
  }).lean<ClientConversation>();
}

/** The agent isn't compared: a conversation with an earlier agent stays readable. */
export function belongsToLink(
  { kind, companyId, employeeId }: ClientConversation,
  link: MobileLink,
): boolean {
  if (!isSameId(companyId, link.companyId)) return false;
  return kind === "client_employee"
    ? link.kind === "employee" && isSameId(employeeId, link.employeeId)
    : link.kind === "employer";
}

export async function conversationForLink(
  link: MobileLink,
  conversationId: unknown,
): Promise<ClientConversation | null> {
  const conversation = await findClientConversation(conversationId);
  return conversation && belongsToLink(conversation, link) ? conversation : null;
}

/** The filter for the conversation's active links, whether they may chat or not. */
function linksOf({ kind, companyId, employeeId }: ClientConversation): QueryFilter<MobileLink> {
  return kind === "client_employee"
    ? { kind: "employee", employeeId, status: "active" }
    : { kind: "employer", companyId, status: "active" };
}

export function accountLinkForConv(
  accountId: AnyId,
  conversation: ClientConversation,
): Promise<MobileLink | null> {
  return MobileLinks.findOne({ ...linksOf(conversation), accountId }).lean();
}

/** The links that receive the agent's messages. */
export async function clientAccountsOf(conversation: ClientConversation): Promise<MobileLink[]> {
  return (await MobileLinks.find(linksOf(conversation)).lean()).filter(chatPermitted);
}

/** The rooms of the company's agent and of its assigned team member; none when the company can't be read. */
export async function desktopRooms({ companyId }: ClientConversation): Promise<string[]> {
  return companyPeopleRooms(
    await companyReadModel()
      .findById(companyId)
      .select("agentId teamID")
      .lean()
      .catch(logged("clientChat", "company not read:", null)),
  );
}

/** Somebody in the office has read up to `seq`. If that was the last message, the chat waits for no colleague either. */
export async function noteOfficeRead(conversation: ClientConversation, seq: number): Promise<void> {
  const { modifiedCount } = await ChatConversations.updateOne(
    { _id: conversation._id, awaitsOffice: true, lastSeq: { $lte: seq } },
    { $unset: { awaitsOffice: true } },
  );
  if (modifiedCount === 0) return;
  const read = { conversationId: String(conversation._id), seq };
  await toRooms(await desktopRooms(conversation), "chat:read", read);
}

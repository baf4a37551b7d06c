/** The team conversation and the direct ones: whose they are, and what is unread in them. */
import { TEAM_CHAT_KINDS } from "@quorvex/contracts/chat";
import { R } from "../../core/realtime/rooms.ts";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import {
  type ChatConversation,
  ChatConversations,
} from "../../records/office/chatConversations.ts";
import type { ChatIdentity } from "./chatPeople.ts";
import { findOrCreateConversation, type ReadPosition, readPositions } from "./chatStore.ts";

const teamKey = (tenantId: string) => `team:${tenantId}`;

/** The same whichever of the two opens the conversation. */
const dmKey = (...ids: [string, string]) =>
  `dm:${ids
    .map((id) => id.toLowerCase())
    .toSorted()
    .join(":")}`;

function teamConversation(tenantId: string): Promise<ChatConversation> {
  return findOrCreateConversation({ key: teamKey(tenantId), tenantId, kind: "team" });
}

export function directConversation({ tenantId, userId }: ChatIdentity, peerId: string) {
  const key = dmKey(userId, peerId);
  return findOrCreateConversation({ key, tenantId, kind: "direct", members: [userId, peerId] });
}

/** Null unless the person is in this team or direct conversation. A client chat is never found here. */
export async function conversationFor(
  me: ChatIdentity,
  id: unknown,
): Promise<ChatConversation | null> {
  if (!me.canChat || !isRecordId(id)) return null;
  const conversation = await ChatConversations.findOne({
    _id: id,
    tenantId: me.tenantId,
    kind: { $in: TEAM_CHAT_KINDS },
  }).lean();
  if (conversation?.kind !== "direct") return conversation;
  return conversation.members.some((member) => isSameId(member, me.userId)) ? conversation : null;
}

/** The team conversation, then the person's direct ones, most recently used first. */
export async function conversationsOf(me: ChatIdentity): Promise<ChatConversation[]> {
  const [team, direct] = await Promise.all([
    teamConversation(me.tenantId),
    ChatConversations.find({ tenantId: me.tenantId, members: me.userId, kind: "direct" })
      .sort({ lastMessageAt: -1 })
      .lean(),
  ]);
  return [team, ...direct];
}

/** The other person of a direct conversation; null for the team conversation. */
export function peerOf({ kind, members }: ChatConversation, me: ChatIdentity): string | null {
  return kind === "direct" ? (members.map(String).find((id) => id !== me.userId) ?? "") : null;
}

export function audienceRooms({ kind, tenantId, members }: ChatConversation): string[] {
  return kind === "team" ? [R.agent(tenantId)] : members.map((member) => R.user(member));
}

export interface ReadState extends ReadPosition {
  conversation: ChatConversation;
}

export async function readStates(
  me: ChatIdentity,
  conversations: readonly ChatConversation[],
): Promise<ReadState[]> {
  const others = { senderId: { $ne: me.userId } };
  const positionIn = await readPositions(conversations, me.userId, others);
  return conversations.map((conversation) => ({ conversation, ...positionIn(conversation) }));
}

export function sumUnread(states: readonly ReadState[]): number {
  return states.reduce((sum, { unread }) => sum + unread, 0);
}

export async function totalUnread(me: ChatIdentity): Promise<number> {
  return sumUnread(await readStates(me, await conversationsOf(me)));
}

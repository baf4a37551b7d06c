/** Reading and storing a client chat's messages: the steps that the phone's side and the agent's side share. */
import {
  type ClientMessageView,
  CHAT_LIMITS,
  MESSAGE_PAGE,
  type SenderKind,
} from "@quorvex/contracts/chat";
import { cleanText } from "../../../office/chat/chatInput.ts";
import { sendIdOf } from "../../../office/shared/sentOnce.ts";
import {
  appendMessage,
  findSent,
  messagesBefore,
  raiseReadPosition,
} from "../../../office/chat/chatStore.ts";
import { numberOf } from "../../../office/shared/input.ts";
import { isoOrNull } from "../../../platform/isoTime.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import type { ChatMessage } from "../../../records/office/chatMessages.ts";
import { ChatReads } from "../../../records/office/chatReads.ts";
import { PhoneError } from "../phoneError.ts";
import type { ClientConversation } from "./participants.ts";
import { AGENT_TEXT, CLIENT_TEXT } from "./refusals.ts";

/** A phone account on the "client" side, or a desktop user on the "agent" side. */
export interface Person {
  side: SenderKind;
  id: AnyId;
}

export interface PageQuery {
  before?: unknown;
  limit?: unknown;
}

export function messageView(
  message: ChatMessage,
  side: SenderKind,
  viewerId?: AnyId,
): ClientMessageView {
  const { _id, seq, senderId, senderKind = "agent", deletedAt } = message;
  const mine = senderKind === side && (!viewerId || isSameId(senderId, viewerId));
  return {
    id: String(_id),
    seq,
    senderKind,
    mine,
    text: deletedAt ? "" : message.text,
    editedAt: isoOrNull(message.editedAt),
    deletedAt: isoOrNull(deletedAt),
    createdAt: message.createdAt.toISOString(),
    ...(mine && message.clientId && { clientId: message.clientId }),
  };
}

/** A limit outside its range is clamped, and a `before` that is no whole number is ignored. */
export async function readPage({ _id }: ClientConversation, viewer: Person, query: PageQuery) {
  const limit = Math.min(
    Math.max(Math.trunc(numberOf(query.limit) || MESSAGE_PAGE.default), 1),
    MESSAGE_PAGE.max,
  );
  const before = numberOf(query.before);
  const [messages, furthestOther] = await Promise.all([
    messagesBefore(_id, Number.isInteger(before) ? before : undefined, limit),
    ChatReads.findOne({ conversationId: _id, userId: { $ne: viewer.id } })
      .sort({ seq: -1 })
      .lean(),
  ]);
  return {
    messages: messages.map((message) => messageView(message, viewer.side, viewer.id)),
    readSeqOther: furthestOther?.seq ?? 0,
  };
}

/** The cleaned text; throws when it is empty or too long. */
export function checkedText(value: unknown, side: SenderKind): string {
  const text = cleanText(value);
  const { required, tooLong } = side === "client" ? CLIENT_TEXT : AGENT_TEXT;
  if (!text) throw new PhoneError(required);
  if (text.length > CHAT_LIMITS.text) throw new PhoneError(tooLong);
  return text;
}

/** A send whose `clientId` is stored already returns the first message, with `deduped`. */
export async function storeMessage(
  { _id }: ClientConversation,
  sender: Person,
  send: { text: unknown; clientId?: unknown },
): Promise<{ message: ChatMessage; deduped: boolean }> {
  const text = checkedText(send.text, sender.side);
  const clientId = sendIdOf(send.clientId);
  const repeated = await findSent(sender.id, clientId);
  if (repeated) return { message: repeated, deduped: true };
  const stored = await appendMessage(_id, {
    senderId: sender.id,
    senderKind: sender.side,
    text,
    clientId,
  });
  if (!stored.deduped) await raiseReadPosition(_id, sender.id, stored.message.seq);
  return stored;
}

/** What both sides' "chat:message" events say. */
export function messageEvent({ _id, conversationId, seq }: ChatMessage) {
  return { conversationId: String(conversationId), messageId: String(_id), seq };
}

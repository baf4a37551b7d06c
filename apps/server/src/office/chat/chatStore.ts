/**
 * The reads and writes that the team chat and the client chats share. The phone's processes load this
 * module too, so it touches only the four chat collections. Every race is decided by the database.
 */
import { type ChatRef, EDIT_WINDOW_MS, MAX_UNREAD, type SenderKind } from "@quorvex/contracts/chat";
import type { QueryFilter } from "mongoose";
import { isDuplicateKey, retryDuplicate } from "../../platform/database/connection.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import {
  type ChatConversation,
  ChatConversations,
} from "../../records/office/chatConversations.ts";
import { ChatMessageLogs } from "../../records/office/chatMessageLogs.ts";
import { type ChatMessage, ChatMessages } from "../../records/office/chatMessages.ts";
import { ChatReads } from "../../records/office/chatReads.ts";

interface NewConversation extends Pick<ChatConversation, "key" | "kind"> {
  tenantId: AnyId;
  members?: AnyId[];
  companyId?: AnyId;
  employeeId?: AnyId;
}

/** The conversation with this key, created on first use. */
export function findOrCreateConversation({
  key,
  ...fields
}: NewConversation): Promise<ChatConversation> {
  const upsert = () =>
    ChatConversations.findOneAndUpdate(
      { key },
      { $setOnInsert: fields },
      { upsert: true, returnDocument: "after" },
    )
      .orFail()
      .lean();
  return retryDuplicate(async () => (await ChatConversations.findOne({ key }).lean()) ?? upsert());
}

/** The sender's message with this send id, in whichever conversation it is. */
export async function findSent(senderId: AnyId, clientId?: string): Promise<ChatMessage | null> {
  if (!clientId) return null;
  // `$type` repeats the condition of the partial index, so that the planner may use it.
  return ChatMessages.findOne({ senderId, clientId: { $eq: clientId, $type: "string" } }).lean();
}

export interface Draft {
  senderId: AnyId;
  senderKind?: SenderKind;
  text: string;
  refs?: ChatRef[];
  clientId?: string;
}

/**
 * Takes the conversation's next number and stores the message. When the same send was stored
 * meanwhile, returns that message with `deduped`; the number taken here stays unused.
 */
export async function appendMessage(
  conversationId: AnyId,
  draft: Draft,
): Promise<{ message: ChatMessage; deduped: boolean }> {
  const createdAt = new Date();
  const { tenantId, lastSeq: seq } = await ChatConversations.findByIdAndUpdate(
    conversationId,
    {
      $inc: { lastSeq: 1 },
      $set: {
        lastMessageAt: createdAt,
        ...(draft.senderKind === "client" && { awaitsOffice: true }),
      },
    },
    { returnDocument: "after" },
  )
    .orFail()
    .lean();
  try {
    const record = await ChatMessages.create({
      ...draft,
      conversationId,
      tenantId,
      seq,
      createdAt,
    });
    return { message: record.toObject(), deduped: false };
  } catch (error) {
    const first = isDuplicateKey(error) && (await findSent(draft.senderId, draft.clientId));
    if (!first) throw error;
    return { message: first, deduped: true };
  }
}

/** The newest `limit` messages, below `before` if it is given; oldest first. */
export async function messagesBefore(
  conversationId: AnyId,
  before: number | undefined,
  limit: number,
): Promise<ChatMessage[]> {
  const filter = { conversationId, ...(before !== undefined && { seq: { $lt: before } }) };
  return (await ChatMessages.find(filter).sort({ seq: -1 }).limit(limit).lean()).toReversed();
}

/** A read position never falls. Returns the position before, or null for a first read mark. */
export async function raiseReadPosition(
  conversationId: AnyId,
  userId: AnyId,
  seq: number,
): Promise<number | null> {
  const before = await retryDuplicate(() =>
    ChatReads.findOneAndUpdate(
      { conversationId, userId },
      { $max: { seq }, $set: { at: new Date() } },
      { upsert: true, returnDocument: "before" },
    ).lean(),
  );
  return before?.seq ?? null;
}

/** The last message of each conversation that has one, by conversation id. */
export async function lastMessages(
  conversations: readonly ChatConversation[],
): Promise<Map<string, ChatMessage>> {
  const used = conversations.filter(({ lastSeq }) => lastSeq > 0);
  if (used.length === 0) return new Map();
  const newest = used.map(({ _id, lastSeq }) => ({ conversationId: _id, seq: lastSeq }));
  const found: ChatMessage[] = await ChatMessages.find({ $or: newest }).lean();
  const byId = new Map(found.map((message) => [String(message.conversationId), message]));
  // A conversation's last number is unused if a message was sent twice or has expired.
  const others = used.filter(({ _id }) => !byId.has(String(_id)));
  const earlier = await Promise.all(others.map(({ _id }) => messagesBefore(_id, undefined, 1)));
  for (const message of earlier.flat()) byId.set(String(message.conversationId), message);
  return byId;
}

/** A conversation with more new numbers than this gets a query of its own, which stops at `MAX_UNREAD`. */
const MANY_NEW = 200;

export interface ReadPosition {
  /** 0 before the first read mark. */
  readSeq: number;
  /** The messages of `senders` after `readSeq`, at most `MAX_UNREAD`. */
  unread: number;
}

/**
 * A person's position in each conversation. Numbers have gaps and deleted messages don't count, so the unread
 * messages can't be derived from `lastSeq`.
 */
export async function readPositions(
  conversations: readonly ChatConversation[],
  userId: AnyId,
  senders: QueryFilter<ChatMessage>,
): Promise<(conversation: Pick<ChatConversation, "_id">) => ReadPosition> {
  const conversationId = { $in: conversations.map(({ _id }) => _id) };
  const reads = await ChatReads.find({ conversationId, userId }).lean();
  const seqs = new Map(reads.map((read) => [String(read.conversationId), read.seq]));
  const readSeqOf = ({ _id }: Pick<ChatConversation, "_id">) => seqs.get(String(_id)) ?? 0;
  const newIn = (conversation: ChatConversation) => conversation.lastSeq - readSeqOf(conversation);
  const unreadIn = (conversation: ChatConversation) => ({
    ...senders,
    conversationId: conversation._id,
    seq: { $gt: readSeqOf(conversation) },
    deletedAt: null,
  });
  const few = conversations.filter((one) => newIn(one) > 0 && newIn(one) <= MANY_NEW);
  const many = conversations.filter((one) => newIn(one) > MANY_NEW);
  const [found, counts] = await Promise.all([
    few.length > 0
      ? ChatMessages.find({ $or: few.map(unreadIn) })
          .select("conversationId")
          .lean()
      : [],
    Promise.all(
      many.map((one) => ChatMessages.countDocuments(unreadIn(one), { limit: MAX_UNREAD })),
    ),
  ]);
  const unread = new Map(many.map(({ _id }, index) => [String(_id), counts[index] ?? 0]));
  for (const message of found) {
    const id = String(message.conversationId);
    unread.set(id, Math.min((unread.get(id) ?? 0) + 1, MAX_UNREAD));
  }
  return (conversation) => ({
    readSeq: readSeqOf(conversation),
    unread: unread.get(String(conversation._id)) ?? 0,
  });
}

/** Why this person may not edit or delete the message; null when they may. */
export function editRefusal(
  message: Pick<ChatMessage, "senderId" | "deletedAt" | "createdAt"> | null,
  userId: AnyId,
  now = new Date(),
) {
  if (!message) return "CHAT_MESSAGE_NOT_FOUND";
  if (!isSameId(message.senderId, userId)) return "CHAT_NOT_OWN";
  if (message.deletedAt) return "CHAT_MESSAGE_DELETED";
  const ageMs = now.getTime() - message.createdAt.getTime();
  return ageMs > EDIT_WINDOW_MS ? "CHAT_EDIT_WINDOW_PASSED" : null;
}

export type MessageChange = { action: "edit"; text: string } | { action: "delete" };

export interface ChangedMessage {
  before: ChatMessage;
  after: ChatMessage;
}

/** Edits or deletes a message. Null when, at the moment of writing, `editRefusal` would refuse it. */
export async function changeMessage(
  messageId: AnyId,
  senderId: AnyId,
  change: MessageChange,
): Promise<ChangedMessage | null> {
  const now = new Date();
  const createdAt = { $gte: new Date(now.getTime() - EDIT_WINDOW_MS) };
  const fields =
    change.action === "edit"
      ? { text: change.text, editedAt: now }
      : { text: "", refs: [], deletedAt: now };
  const before = await ChatMessages.findOneAndUpdate(
    { _id: messageId, senderId, deletedAt: null, createdAt },
    { $set: fields },
    { returnDocument: "before" },
  ).lean();
  return before && { before, after: { ...before, ...fields } };
}

/** Keeps the text that an edit or a deletion replaced. */
export async function logChange({ before, after }: ChangedMessage): Promise<void> {
  await ChatMessageLogs.create({
    messageId: before._id,
    conversationId: before.conversationId,
    tenantId: before.tenantId,
    actorId: before.senderId,
    action: after.deletedAt ? "delete" : "edit",
    before: before.text,
    after: after.text,
  });
}

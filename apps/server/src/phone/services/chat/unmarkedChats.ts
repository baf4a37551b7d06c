import { CLIENT_CHAT_KINDS } from "@quorvex/contracts/chat";
import { messagesBefore } from "../../../office/chat/chatStore.ts";
import { ChatConversations } from "../../../records/office/chatConversations.ts";
import { ChatReads } from "../../../records/office/chatReads.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import type { ClientConversation } from "./participants.ts";

/** Longer than any holiday of an office. What nobody has opened for longer is mostly a "Thank you!". */
const RECENT_MS = 30 * 24 * 60 * 60 * 1000;

async function isUnread({ _id }: ClientConversation): Promise<boolean> {
  const [last] = await messagesBefore(_id, undefined, 1);
  if (last?.senderKind !== "client" || last.deletedAt) return false;
  const readers = await ChatReads.distinct("userId", {
    conversationId: _id,
    seq: { $gte: last.seq },
  });
  return (await MobileAccounts.countDocuments({ _id: { $in: readers } })) === readers.length;
}

/**
 * Earlier releases don't set `awaitsOffice`. What a client wrote in the weeks before the upgrade, or while such a
 * release was back in use, waits for the office all the same.
 */
export async function markUnmarkedChats(now = new Date()): Promise<void> {
  const chats = ChatConversations.find({
    kind: { $in: CLIENT_CHAT_KINDS },
    archivedAt: null,
    awaitsOffice: null,
    lastMessageAt: { $gte: new Date(now.getTime() - RECENT_MS) },
  })
    .lean<ClientConversation[]>()
    .cursor();
  for await (const chat of chats) {
    if (!(await isUnread(chat))) continue;
    // A later message has its own mark.
    await ChatConversations.updateOne(
      { _id: chat._id, lastSeq: chat.lastSeq },
      { $set: { awaitsOffice: true } },
    );
  }
}

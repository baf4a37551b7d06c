/** Listing, opening, paging and reading conversations; the search and the reference picker. */
import type { chatApi } from "@quorvex/contracts/api/chat";
import { type ChatConversationRow, REF_KINDS, SEARCH_TERM_LENGTH } from "@quorvex/contracts/chat";
import mongoose from "mongoose";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { isRecordId, isSameId } from "../../platform/database/recordId.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { ChatMessages } from "../../records/office/chatMessages.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { chatHandler, identityHandler } from "./chatHandler.ts";
import { seqOf } from "./chatInput.ts";
import { type ChatIdentity, isActiveMember, people } from "./chatPeople.ts";
import { chatRefusal } from "./chatRefusals.ts";
import { lastMessages, raiseReadPosition } from "./chatStore.ts";
import {
  audienceRooms,
  conversationFor,
  conversationsOf,
  directConversation,
  peerOf,
  type ReadState,
  readStates,
  sumUnread,
  totalUnread,
} from "./conversations.ts";
import { messagePage, parsePageQuery } from "./messagePages.ts";
import { messageView, previewOf } from "./messageViews.ts";
import { refOptions } from "./references.ts";
import { trimmed } from "../../platform/requests/texts.ts";

/**
 * `timeoutMs` bounds the query's time in the database, because a text pattern may have to look
 * through many messages.
 */
const SEARCH = { results: 50, timeoutMs: 5_000 };
/** MongoDB's error code MaxTimeMSExpired. */
const QUERY_TIMED_OUT = 50;

/**
 * `peerActive` and `lastMessage` are only defaults here: `list` replaces both, while `direct`
 * keeps them, having just checked that the peer is active.
 */
function rowOf(me: ChatIdentity, state: ReadState): ChatConversationRow {
  const { conversation, readSeq, unread } = state;
  return {
    id: String(conversation._id),
    kind: conversation.kind === "team" ? "team" : "direct",
    peerId: peerOf(conversation, me),
    peerActive: true,
    lastSeq: conversation.lastSeq,
    readSeq,
    unread,
    lastMessage: null,
  };
}

/**
 * Uses `identityHandler`, so a person who may not chat gets an empty list with `canChat: false`
 * instead of a 403.
 */
export const list = identityHandler<typeof chatApi.conversations>(async (me) => {
  if (!me.canChat) {
    return { canChat: false, me: me.userId, contacts: [], conversations: [], totalUnread: 0 };
  }
  const [everybody, conversations] = await Promise.all([people(me.tenantId), conversationsOf(me)]);
  const [states, messagesById] = await Promise.all([
    readStates(me, conversations),
    lastMessages(conversations),
  ]);
  // A conversation stays in the list when its peer may no longer chat; only `peerActive` turns
  // false. A null `peerId` has nobody to look up and counts as active.
  const rows = states.map((state) => {
    const row = rowOf(me, state);
    const peerActive = row.peerId === null || everybody.some(({ id }) => id === row.peerId);
    const last = messagesById.get(row.id);
    return { ...row, peerActive, lastMessage: last ? previewOf(last) : null };
  });
  return {
    canChat: true,
    me: me.userId,
    contacts: everybody.filter(({ id }) => id !== me.userId),
    conversations: rows,
    totalUnread: sumUnread(states),
  };
});

export const direct = chatHandler<typeof chatApi.openDirect>(async (me, { body }) => {
  // Lowered because `me.userId` is compared as a string below; an upper-case form of the caller's
  // own id would otherwise pass as another person. A malformed id gives `false`.
  const peerId = isRecordId(body.userId) && body.userId.toLowerCase();
  if (!peerId || peerId === me.userId || !(await isActiveMember(me.tenantId, peerId))) {
    return chatRefusal("CHAT_PEER_NOT_FOUND");
  }
  const conversation = await directConversation(me, peerId);
  // `findOrCreateConversation` looks up by key alone, so the tenant is compared before anything is
  // shown. For another tenant's conversation `state` stays undefined and the answer is
  // `CHAT_NOT_FOUND`.
  const isOurs = isSameId(conversation.tenantId, me.tenantId);
  const [state] = isOurs ? await readStates(me, [conversation]) : [];
  return state ? rowOf(me, state) : chatRefusal("CHAT_NOT_FOUND");
});

export const messages = chatHandler<typeof chatApi.messages>(async (me, { params, query }) => {
  const conversation = await conversationFor(me, params.id);
  if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
  const request = parsePageQuery(query);
  return request ? messagePage(me, conversation, request) : chatRefusal("CHAT_BAD_QUERY");
});

export const read = chatHandler<typeof chatApi.markRead>(async (me, { params, body }) => {
  const conversation = await conversationFor(me, params.id);
  if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
  const seq = seqOf(body.seq);
  if (seq === undefined) return chatRefusal("CHAT_BAD_SEQ");
  const conversationId = String(conversation._id);
  // A read position never falls, so one beyond the last message would hide later messages from the
  // unread count. With `lastSeq` 12, a sent 99 is stored as 12.
  const upTo = Math.min(seq, conversation.lastSeq);
  const before = await raiseReadPosition(conversationId, me.userId, upTo);
  // Tells the audience only when the position is new or has risen: from 8 to 12 is sent, a
  // repeated 12 is not.
  if (before === null || before < upTo) {
    const payload = { conversationId, userId: me.userId, seq: upTo };
    await toRooms(audienceRooms(conversation), "chat:read", payload);
  }
  // The position now stored. A late request for 12 after 15 was stored answers 15.
  const readSeq = Math.max(upTo, before ?? 0);
  return { conversationId, readSeq, totalUnread: await totalUnread(me) };
});

export const search = chatHandler<typeof chatApi.search>(async (me, { query }) => {
  const term = trimmed(query.q) ?? "";
  if (term.length < SEARCH_TERM_LENGTH.min || term.length > SEARCH_TERM_LENGTH.max) {
    return chatRefusal("CHAT_SEARCH_TERM");
  }
  // Both branches start from what the caller may see, so the search can't reach other
  // conversations by id.
  const searched = query.conversationId
    ? [await conversationFor(me, query.conversationId)]
    : await conversationsOf(me);
  // A conversation that wasn't found drops out here. The empty `$in` then matches nothing, so the
  // answer is an empty result, not a 404.
  const ids = searched.flatMap((conversation) => conversation?._id ?? []);
  try {
    const found = await ChatMessages.find({
      conversationId: { $in: ids },
      deletedAt: null,
      text: containing(term),
    })
      .sort({ createdAt: -1 })
      .limit(SEARCH.results)
      .maxTimeMS(SEARCH.timeoutMs)
      .lean();
    return { results: found.map((message) => ({ ...messageView(message), refs: [] })) };
  } catch (error) {
    // Only the time limit becomes a refusal that the person can act on; any other error goes on to
    // the common error answer.
    if (error instanceof mongoose.mongo.MongoServerError && error.code === QUERY_TIMED_OUT) {
      return chatRefusal("CHAT_SEARCH_SLOW");
    }
    throw error;
  }
});

/**
 * An unknown `kind` is refused before any options are looked up, while a missing `q` is allowed.
 */
export const listRefOptions = chatHandler<typeof chatApi.refOptions>(async (me, { query }) => {
  const kind = oneOf(REF_KINDS, query.kind);
  if (!kind) return chatRefusal("CHAT_BAD_QUERY");
  return { options: await refOptions(me, kind, trimmed(query.q) ?? "") };
});

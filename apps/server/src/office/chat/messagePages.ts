/** Paging through a conversation by message number. */
import type { chatApi } from "@quorvex/contracts/api/chat";
import type { QueryOf } from "@quorvex/contracts/api/route";
import { type ChatMessagePage, MESSAGE_PAGE } from "@quorvex/contracts/chat";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { ChatConversation } from "../../records/office/chatConversations.ts";
import { type ChatMessage, ChatMessages } from "../../records/office/chatMessages.ts";
import { ChatReads } from "../../records/office/chatReads.ts";
import { seqOf } from "./chatInput.ts";
import { type ChatIdentity, people } from "./chatPeople.ts";
import { messagesBefore } from "./chatStore.ts";
import { viewsFor } from "./messageViews.ts";

type PageQuery = QueryOf<typeof chatApi.messages>;
/**
 * A parsed request has a limit in every case and at most one of the three anchors.
 */
type PageRequest = PageQuery & { limit: number };

const ANCHORS = ["before", "after", "around"] as const;

/** Null when the query is malformed. An empty anchor counts as absent; an empty limit doesn't. */
export function parsePageQuery(query: Untrusted<PageQuery>): PageRequest | null {
  const limit = query.limit === undefined ? MESSAGE_PAGE.default : seqOf(query.limit);
  // This refuses a limit of 0 as well as one that seqOf couldn't read.
  if (!limit || limit > MESSAGE_PAGE.max) return null;
  // A second anchor ends up in `more` and makes the query malformed: before=5 with after=9 gives
  // "before" and ["after"], so the result is null.
  const [anchor, ...more] = ANCHORS.filter((name) => (query[name] ?? "") !== "");
  if (!anchor) return { limit };
  const seq = seqOf(query[anchor]);
  // The comparison is with undefined because 0 is a valid anchor: after=0 reads from the start.
  return seq === undefined || more.length > 0 ? null : { limit, [anchor]: seq };
}

async function messagesAfter(conversationId: AnyId, after: number, limit: number) {
  // To the database, a limit of 0 means no limit.
  if (limit === 0) return [];
  // Ascending order makes the limit keep the messages nearest to the anchor, not the newest ones.
  return ChatMessages.find({ conversationId, seq: { $gt: after } })
    .sort({ seq: 1 })
    .limit(limit)
    .lean();
}

async function findMessages(conversationId: AnyId, request: PageRequest): Promise<ChatMessage[]> {
  const { before, after, around, limit } = request;
  if (after !== undefined) return messagesAfter(conversationId, after, limit);
  if (around === undefined) return messagesBefore(conversationId, before, limit);
  // The older half gets the odd message: a limit of 25 gives 13 up to and including the anchor and
  // 12 after it. A limit of 1 gives 1 and 0, so the anchor itself still comes back.
  const half = Math.ceil(limit / 2);
  // The `+ 1` puts the anchor message in the first half, while the second starts strictly after
  // it, so it appears once. The older half must stay first, because messagePage takes the first
  // element as the start of the page.
  const halves = await Promise.all([
    messagesBefore(conversationId, around + 1, half),
    messagesAfter(conversationId, around, limit - half),
  ]);
  return halves.flat();
}

/** The read positions of the people who are still in the team. */
async function readsOf({ _id, tenantId }: ChatConversation) {
  const readerIds = (await people(tenantId)).map(({ id }) => id);
  const reads = await ChatReads.find({ conversationId: _id, userId: { $in: readerIds } }).lean();
  return reads.map(({ userId, seq }) => ({ userId: String(userId), seq }));
}

export async function messagePage(
  me: ChatIdentity,
  conversation: ChatConversation,
  request: PageRequest,
): Promise<ChatMessagePage> {
  const { _id: conversationId, lastSeq } = conversation;
  const found = await findMessages(conversationId, request);
  // An empty page still needs a point to look back from. With after=40 and a lastSeq of 40 nothing
  // is found, so the search for earlier messages starts at 41 and can still find message 40.
  const first = found[0]?.seq ?? request.before ?? lastSeq + 1;
  // Asking for a single message before the page is enough to know whether there are more.
  const [messages, earlier, reads] = await Promise.all([
    viewsFor(me, found),
    messagesBefore(conversationId, first, 1),
    readsOf(conversation),
  ]);
  const hasMoreBefore = earlier.length > 0;
  return { conversationId: String(conversationId), lastSeq, messages, hasMoreBefore, reads };
}

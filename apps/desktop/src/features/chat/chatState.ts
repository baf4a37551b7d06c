/** The chat store's snapshot, and the pure changes of its threads and rows. */
import type {
  ChatConversationRow,
  ChatMessagePage,
  ChatMessagePreview,
  ChatMessageView,
  ChatPerson,
} from "@quorvex/contracts/chat";

export const PAGE = { newest: 40, around: 50, older: 40, newer: 50 } as const;
export const PREVIEW_LENGTH = 140;

/** A local message has `seq` 0 and the three send fields. */
export interface Message extends ChatMessageView {
  pending?: boolean;
  failed?: string | null;
}

export interface Thread {
  /** Ascending by `seq`, then the local messages in sending order. */
  messages: Message[];
  lastSeq: number;
  hasMoreBefore: boolean;
  /** The newest messages are held, so live ones may be appended. */
  atEnd: boolean;
  reads: Record<string, number>;
  loading: boolean;
  loadingNewer: boolean;
  error: string | null;
  focusSeq: number | null;
}

/** Whom the panel shows chats with. */
export type ChatSide = "team" | "clients";

export interface ChatSnapshot {
  canChat: boolean;
  me: string;
  contacts: Partial<Record<string, ChatPerson>>;
  loaded: boolean;
  /** The last read of the conversation list failed. */
  listFailed: boolean;
  conversations: ChatConversationRow[];
  threads: Partial<Record<string, Thread>>;
  /** Conversation id to person id to the time (ms) until which the person is shown as typing. */
  typing: Partial<Record<string, Record<string, number>>>;
  ui: { bubbleOpen: boolean; bubbleConv: string | null; side: ChatSide; nonce: number };
  totalUnread: number;
}

export const EMPTY_SNAPSHOT: ChatSnapshot = {
  canChat: false,
  me: "",
  contacts: {},
  loaded: false,
  listFailed: false,
  conversations: [],
  threads: {},
  typing: {},
  ui: { bubbleOpen: false, bubbleConv: null, side: "team", nonce: 0 },
  totalUnread: 0,
};

export const EMPTY_THREAD: Thread = {
  messages: [],
  lastSeq: 0,
  hasMoreBefore: false,
  atEnd: false,
  reads: {},
  loading: false,
  loadingNewer: false,
  error: null,
  focusSeq: null,
};

/** A stored message takes the place of the local one that was sent with its `clientId`. */
export function merge(held: readonly Message[], added: readonly Message[]): Message[] {
  const byId = new Map([...held, ...added].map((message) => [message.id, message]));
  const messages = [...byId.values()];
  const arrived = new Set(messages.map(({ seq, clientId }) => (seq > 0 ? clientId : undefined)));
  const position = ({ seq }: Message) => seq || Number.MAX_SAFE_INTEGER;
  return messages
    .filter(({ seq, clientId }) => seq > 0 || !arrived.has(clientId))
    .toSorted((a, b) => position(a) - position(b));
}

export function confirmedLast({ messages }: Pick<Thread, "messages">): number {
  return messages.findLast(({ seq }) => seq > 0)?.seq ?? 0;
}

/**
 * A page read from `seq` on joins the thread only while that message is held: another first page may have come meanwhile.
 * 0 is the beginning of the conversation.
 */
export function holds({ messages, hasMoreBefore }: Thread, seq: number): boolean {
  return seq === 0 ? !hasMoreBefore : messages.some((message) => message.seq === seq);
}

export function readsOf({ reads }: ChatMessagePage): Thread["reads"] {
  return Object.fromEntries(reads.map(({ userId, seq }) => [userId, seq]));
}

export function previewOf({
  id,
  senderId,
  text,
  refs,
  deleted,
  createdAt,
}: Message): ChatMessagePreview {
  return {
    id,
    senderId,
    text: deleted ? "" : text.slice(0, PREVIEW_LENGTH),
    refs: refs.length,
    deleted,
    createdAt,
  };
}

/** Keeps the local messages and, at the end, the live ones that came during the read. */
export function withFirstPage(
  thread: Thread,
  page: ChatMessagePage,
  around?: number,
): Partial<Thread> {
  const last = confirmedLast(page);
  const atEnd =
    around === undefined ||
    page.messages.filter(({ seq }) => seq > around).length < PAGE.around / 2;
  const kept = thread.messages.filter(({ seq }) => seq === 0 || (atEnd && seq > last));
  const { lastSeq, hasMoreBefore } = page;
  return {
    messages: merge(page.messages, kept),
    lastSeq,
    hasMoreBefore,
    atEnd,
    reads: readsOf(page),
    loading: false,
    error: null,
    focusSeq: around ?? null,
  };
}

/** A message at or below `lastSeq` has been counted already, by the server or by an earlier event. */
export function rowAfter(
  row: ChatConversationRow,
  message: Message,
  isMine: boolean,
): ChatConversationRow {
  const { seq } = message;
  const isUnread = !isMine && seq > Math.max(row.lastSeq, row.readSeq);
  return {
    ...row,
    lastSeq: Math.max(row.lastSeq, seq),
    readSeq: isMine ? Math.max(row.readSeq, seq) : row.readSeq,
    unread: row.unread + (isUnread ? 1 : 0),
    lastMessage: seq >= row.lastSeq ? previewOf(message) : row.lastMessage,
  };
}

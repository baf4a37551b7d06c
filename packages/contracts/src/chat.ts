/** Team chat and client chats: limits, records, views and live events. Lengths are UTF-16 code units. */
import type { PersonType } from "./account.ts";

/** Characters, after cleaning. */
export const CHAT_LIMITS = { text: 4_000 } as const;
/** The most references to companies and employees in one message. */
export const MAX_REFS = 10;
/** A send id: a UUID, or up to 64 letters and digits. The server ignores an id that doesn't match. */
export const CLIENT_ID = /^[\w-]{1,64}$/u;
/** How long after sending a message may be edited or deleted. */
export const EDIT_WINDOW_MS = 900_000;
/** The minimum time between two typing signals of one socket. */
export const TYPING_GAP_MS = 2_500;
/** Counting a conversation's unread messages stops here. Clients show "99+". */
export const MAX_UNREAD = 100;
export const MESSAGE_PAGE = { default: 30, max: 50 } as const;
export const SEARCH_TERM_LENGTH = { min: 2, max: 100 } as const;

export const TEAM_CHAT_KINDS = ["team", "direct"] as const;
export const CLIENT_CHAT_KINDS = ["client_employee", "client_employer"] as const;
export const REF_KINDS = ["company", "employee"] as const;

export type TeamChatKind = (typeof TEAM_CHAT_KINDS)[number];
export type ClientChatKind = (typeof CLIENT_CHAT_KINDS)[number];
export type RefKind = (typeof REF_KINDS)[number];
export type SenderKind = "agent" | "client";
/** "transfer": the company moved to another agent. "left": 30 days after the employment ended. */
export type ChatArchiveReason = "transfer" | "left";

export interface ChatRef<Id = string> {
  kind: RefKind;
  id: Id;
}

/** `label` is the name; `sub` is an employee's company. */
export interface NamedRef extends ChatRef {
  label: string;
  sub?: string;
}

/** The viewer may not see the company. `moved`: the viewer transferred it to another agent. */
export interface LockedRef extends ChatRef {
  locked: true;
  moved?: true;
}

export interface MissingRef extends ChatRef {
  missing: true;
}

export type ResolvedRef = NamedRef | LockedRef | MissingRef;

/** A team or direct message. REST responses resolve its references; live events don't. */
export interface ChatMessageView<Ref extends ChatRef = ResolvedRef> {
  id: string;
  conversationId: string;
  /** Rises within a conversation, with gaps. */
  seq: number;
  senderId: string;
  text: string;
  refs: Ref[];
  createdAt: string;
  editedAt: string | null;
  deleted: boolean;
  /** The send id, by which the sender's client knows that its message has arrived. */
  clientId?: string;
}

export interface ChatPerson {
  id: string;
  role: Exclude<PersonType, "employer">;
  name: string;
}

export interface ChatMessagePreview {
  id: string;
  senderId: string;
  /** The first 140 characters. */
  text: string;
  /** The number of references. */
  refs: number;
  deleted: boolean;
  createdAt: string;
}

export interface ChatConversationRow {
  id: string;
  kind: TeamChatKind;
  /** Null for the team conversation. */
  peerId: string | null;
  /** False once the other person has left the team. */
  peerActive: boolean;
  lastSeq: number;
  readSeq: number;
  unread: number;
  lastMessage: ChatMessagePreview | null;
}

export interface ChatOverview {
  canChat: boolean;
  me: string;
  contacts: ChatPerson[];
  conversations: ChatConversationRow[];
  totalUnread: number;
}

export interface ChatMessagePage {
  conversationId: string;
  lastSeq: number;
  /** Oldest first. */
  messages: ChatMessageView[];
  hasMoreBefore: boolean;
  reads: { userId: string; seq: number }[];
}

export interface ClientConversationRow {
  id: string;
  kind: ClientChatKind;
  companyId: string;
  employeeId: string | null;
  /** Null if nobody of the company has that id any more. */
  employeeName: string | null;
  archived: boolean;
  archivedReason: ChatArchiveReason | null;
  lastSeq: number;
  lastMessageAt: string | null;
  unread: number;
}

/** A client chat with a message that nobody in the office has read. */
export interface WaitingChat {
  conversationId: string;
  companyId: string;
}

/** A client chat's message, on the desktop and on the phone. */
export interface ClientMessageView {
  id: string;
  seq: number;
  senderKind: SenderKind;
  mine: boolean;
  text: string;
  editedAt: string | null;
  deletedAt: string | null;
  createdAt: string;
  /** The send id of one's own message, by which the client knows that it has arrived. */
  clientId?: string;
}

export interface ClientMessagePage {
  conversationId: string;
  companyId: string;
  kind: ClientChatKind;
  archived: boolean;
  lastSeq: number;
  /** The highest read position of anyone but the caller. */
  readSeqOther: number;
  messages: ClientMessageView[];
}

/** The team chat's live events and their payloads. */
export type TeamChatEvents = {
  "chat:message": { message: ChatMessageView<ChatRef> };
  "chat:update": { message: ChatMessageView<ChatRef> };
  "chat:read": { conversationId: string; userId: string; seq: number };
  "chat:typing": { conversationId: string; userId: string };
};

/** What the desktop receives of a client chat, under the same event names: ids and numbers only. */
export type ClientChatEvents = {
  "chat:message": { conversationId: string; messageId: string; seq: number; kind: "client" };
  "chat:update": { conversationId: string; messageId: string };
  "chat:read": { conversationId: string; seq: number };
  "chat:typing": { conversationId: string };
};

/** The acknowledgement of a `chat:typing` signal that a desktop sends. */
export type TypingAck =
  | { ok: true }
  | { ok: false; code: "BAD_REQUEST" | "RATE_LIMITED" | "CHAT_NOT_FOUND" | "UNAVAILABLE" };

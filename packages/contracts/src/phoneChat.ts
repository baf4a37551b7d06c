/** A client chat as the phone sees it. */
import type { ClientChatKind, ClientMessageView } from "./chat.ts";

export interface PhoneConversationItem {
  /** Null while the link has no conversation with the company's current agent. */
  id: string | null;
  linkId: string;
  archived: boolean;
  lastMessageAt: string | null;
  unread: number;
}

export interface PhoneConversation {
  id: string;
  kind: ClientChatKind;
  archived: boolean;
  lastSeq: number;
  lastMessageAt: string | null;
}

export interface PhoneMessagePage {
  /** Here `archived` is true whenever the phone can't write, also 30 days after somebody has left. */
  conversation: PhoneConversation;
  /** Oldest first. */
  items: ClientMessageView[];
  /** The highest read position of anyone but the caller. */
  readSeqOther: number;
}

/** The desktop's chats: with the team, and with the clients who use the phone app. */
import type {
  ChatConversationRow,
  ChatMessagePage,
  ChatMessageView,
  ChatOverview,
  ChatRef,
  ClientConversationRow,
  ClientMessagePage,
  ClientMessageView,
  NamedRef,
  RefKind,
  WaitingChat,
} from "../chat.ts";
import { route, type Success } from "./route.ts";

type OneMessage = Success<{ message: ChatMessageView }>;

export const chatApi = {
  conversations: route("GET", "/chat/conversations").typed<{ response: Success<ChatOverview> }>(),
  openDirect: route("POST", "/chat/direct").typed<{
    body: { userId: string };
    response: Success<ChatConversationRow>;
  }>(),
  /** At most one of `before`, `after` and `around`; each is a message's `seq`. */
  messages: route("GET", "/chat/conversations/:id/messages").typed<{
    query: { before?: number; after?: number; around?: number; limit?: number };
    response: Success<ChatMessagePage>;
  }>(),
  /** A retry with the same `clientId` returns the stored message, with status 200 instead of 201. */
  send: route("POST", "/chat/conversations/:id/messages").typed<{
    body: { text?: string; refs?: ChatRef[]; clientId?: string };
    response: OneMessage;
  }>(),
  markRead: route("POST", "/chat/conversations/:id/read").typed<{
    body: { seq: number };
    response: Success<{ conversationId: string; readSeq: number; totalUnread: number }>;
  }>(),
  message: route("GET", "/chat/messages/:id").typed<{ response: OneMessage }>(),
  edit: route("PATCH", "/chat/messages/:id").typed<{
    body: { text: string };
    response: OneMessage;
  }>(),
  remove: route("DELETE", "/chat/messages/:id").typed<{ response: OneMessage }>(),
  /** The results carry no references. */
  search: route("GET", "/chat/search").typed<{
    query: { q: string; conversationId?: string };
    response: Success<{ results: ChatMessageView[] }>;
  }>(),
  refOptions: route("GET", "/chat/ref-options").typed<{
    query: { kind: RefKind; q?: string };
    response: Success<{ options: NamedRef[] }>;
  }>(),
};

export const clientChatApi = {
  /** The chats of active companies with a message that nobody in the office has read; the latest is last. */
  waiting: route("GET", "/chat/clients/waiting").typed<{
    response: Success<{ chats: WaitingChat[] }>;
  }>(),
  conversations: route("GET", "/chat/clients").typed<{
    query: { companyId: string; archived?: boolean };
    response: Success<{ conversations: ClientConversationRow[] }>;
  }>(),
  messages: route("GET", "/chat/clients/:id/messages").typed<{
    query: { before?: number; limit?: number };
    response: Success<ClientMessagePage>;
  }>(),
  send: route("POST", "/chat/clients/:id/messages").typed<{
    body: { text: string; clientId?: string };
    response: Success<{ message: ClientMessageView }>;
  }>(),
  markRead: route("POST", "/chat/clients/:id/read").typed<{
    body: { seq: number };
    response: Success<{ conversationId: string; readSeq: number }>;
  }>(),
};

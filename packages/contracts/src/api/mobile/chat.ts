/** The phone's side of the chat with the payroll team. */
import type { ClientMessageView } from "../../chat.ts";
import type {
  PhoneConversation,
  PhoneConversationItem,
  PhoneMessagePage,
} from "../../phoneChat.ts";
import { route, type Success } from "../route.ts";
import type { Done, Items, OnLink } from "./shared.ts";

/**
 * Declares the calls with which the phone lists, opens, reads and writes conversations. Listing or
 * opening comes first, since the conversation's id goes into the paths that read messages, send
 * one and mark them as read. Editing and deleting take the message's own id instead and don't name
 * the conversation. The type arguments are erased when compiled, so they can't check a body at run
 * time.
 */
export const mobileChatApi = {
  listConversations: route("GET", "/v1/conversations").typed<{
    query: { linkId?: string };
    response: Items<PhoneConversationItem>;
  }>(),
  openConversation: route("POST", "/v1/conversations/open").typed<{
    body: OnLink;
    response: Success<{ conversation: PhoneConversation }>;
  }>(),
  getMessages: route("GET", "/v1/conversations/:id/messages").typed<{
    /**
     * A query travels as text in the URL, so both numbers reach the server as strings and have to
     * be converted there.
     */
    query: { before?: number; limit?: number };
    response: Success<PhoneMessagePage>;
  }>(),
  /** Sending the same `clientId` again returns the first message. */
  sendMessage: route("POST", "/v1/conversations/:id/messages").typed<{
    /**
     * Without a `clientId` the server can't tell a retry from a second message: "ok" sent twice
     * may be either.
     */
    body: { text: string; clientId?: string };
    response: Success<{ message: ClientMessageView; conversationId: string }>;
  }>(),
  markRead: route("POST", "/v1/conversations/:id/read").typed<{
    /**
     * A number, not a message id such as the edit and delete paths take.
     */
    body: { seq: number };
    response: Success<{ seq: number }>;
  }>(),
  editMessage: route("PATCH", "/v1/messages/:id").typed<{
    body: { text: string };
    response: Success<{ message: ClientMessageView }>;
  }>(),
  deleteMessage: route("DELETE", "/v1/messages/:id").typed<{ response: Done }>(),
};

/** Sending, reading, editing and deleting one message. No handler logs a message's text. */
import type { chatApi } from "@quorvex/contracts/api/chat";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { Refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import type { ChatConversation } from "../../records/office/chatConversations.ts";
import { type ChatMessage, ChatMessages } from "../../records/office/chatMessages.ts";
import { chatHandler } from "./chatHandler.ts";
import { cleanText } from "./chatInput.ts";
import { editAllowed } from "./chatLimits.ts";
import type { ChatIdentity } from "./chatPeople.ts";
import { CHANGING_TOO_FAST, chatRefusal } from "./chatRefusals.ts";
import { changeMessage, editRefusal, logChange, type MessageChange } from "./chatStore.ts";
import { audienceRooms, conversationFor } from "./conversations.ts";
import { messageView, viewFor } from "./messageViews.ts";
import { sendMessage, textRefusal } from "./sendMessage.ts";

interface Found {
  message: ChatMessage;
  conversation: ChatConversation;
}

/**
 * The message is loaded by id alone, and conversationFor is then the access check. An absent
 * message and one in a conversation closed to the caller get the same refusal, so the answer
 * doesn't reveal that the id exists.
 */
async function findMessage(me: ChatIdentity, id: string): Promise<Found | Refused> {
  if (!isRecordId(id)) return chatRefusal("CHAT_NOT_FOUND");
  const message = await ChatMessages.findById(id).lean();
  const conversation = message && (await conversationFor(me, String(message.conversationId)));
  return message && conversation
    ? { message, conversation }
    : chatRefusal("CHAT_MESSAGE_NOT_FOUND");
}

/**
 * Access is settled before editRefusal is asked, so a person outside the conversation never gets a
 * code that describes the message.
 */
async function findChangeable(me: ChatIdentity, id: string): Promise<Found | Refused> {
  const found = await findMessage(me, id);
  if (found instanceof Refused) return found;
  const code = editRefusal(found.message, me.userId);
  return code ? chatRefusal(code) : found;
}

/**
 * The shared second half of editing and deleting. Callers must pass what findChangeable returned,
 * because nothing here checks again that the person is in the conversation.
 */
async function applyChange(me: ChatIdentity, found: Found, change: MessageChange) {
  if (!editAllowed(me.userId)) return CHANGING_TOO_FAST;
  const changed = await changeMessage(found.message._id, me.userId, change);
  // The earlier check ran on a separate read, so the message may no longer be changeable at the
  // write. The refusal is then chosen from the action alone.
  if (!changed) {
    return chatRefusal(
      change.action === "edit" ? "CHAT_EDIT_WINDOW_PASSED" : "CHAT_MESSAGE_DELETED",
    );
  }
  await logChange(changed);
  const { after } = changed;
  // The event goes out only after the change is stored and logged.
  await toRooms(audienceRooms(found.conversation), "chat:update", { message: messageView(after) });
  return { message: await viewFor(me, after) };
}

export const send = chatHandler<typeof chatApi.send>(async (me, { params, body }, res) => {
  const conversation = await conversationFor(me, params.id);
  if (!conversation) return chatRefusal("CHAT_NOT_FOUND");
  const sent = await sendMessage(me, conversation, body);
  if (sent instanceof Refused) return sent;
  // A retry answers 200 with the message stored earlier; a new message answers 201.
  res.status(sent.deduped ? 200 : 201);
  return { message: await viewFor(me, sent.message) };
});

export const getOne = chatHandler<typeof chatApi.message>(async (me, { params }) => {
  const found = await findMessage(me, params.id);
  return found instanceof Refused ? found : { message: await viewFor(me, found.message) };
});

export const edit = chatHandler<typeof chatApi.edit>(async (me, { params, body }) => {
  const found = await findChangeable(me, params.id);
  if (found instanceof Refused) return found;
  // The body is judged after the message is found changeable, so a bad text on another
  // conversation's message still gets the refusal for access.
  if (typeof body.text !== "string") return chatRefusal("CHAT_TEXT_INVALID");
  const text = cleanText(body.text);
  // An edit can't change references, so the stored ones count here: a message with a reference may
  // be edited down to no text, one without may not.
  const refusal = textRefusal(text, found.message.refs);
  if (refusal) return refusal;
  // An unchanged text ends here, before the limit check, with no log entry and no event.
  if (text === found.message.text) return { message: await viewFor(me, found.message) };
  return applyChange(me, found, { action: "edit", text });
});

/**
 * Deleting passes the same editRefusal check and editAllowed limit as editing, but has no body to
 * validate.
 */
export const remove = chatHandler<typeof chatApi.remove>(async (me, { params }) => {
  const found = await findChangeable(me, params.id);
  return found instanceof Refused ? found : applyChange(me, found, { action: "delete" });
});

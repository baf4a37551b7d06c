/** The phone's side of a client chat: reading, sending, editing and deleting. `link` is the caller's active link. */
import type { ClientChatEvents, ClientMessageView } from "@quorvex/contracts/chat";
import type { PhoneMessagePage } from "@quorvex/contracts/phoneChat";
import { LEAVER_CHAT_MS } from "@quorvex/rules/phone/mobilePolicy";
import { publish } from "../../../core/realtime/desktopBridge.ts";
import { toAccount } from "../../../core/realtime/mobileEmit.ts";
import { toRooms } from "../../../core/realtime/toRooms.ts";
import {
  changeMessage,
  editRefusal,
  logChange,
  type MessageChange,
} from "../../../office/chat/chatStore.ts";
import { type AnyId, isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { logged } from "../../../platform/log.ts";
import { type ChatMessage, ChatMessages } from "../../../records/office/chatMessages.ts";
import type { MobileLink } from "../../../records/phone/mobileLinks.ts";
import { onMobileProcess } from "../../../records/readModels.ts";
import { hasLeftLongerAgoThan } from "../leavers.ts";
import { NOT_FOUND, PERMISSION_DENIED, PhoneError, type PhoneRefusal } from "../phoneError.ts";
import { convView, findChatTenant, openConversation } from "./conversations.ts";
import {
  checkedText,
  messageEvent,
  messageView,
  type PageQuery,
  readPage,
  storeMessage,
} from "./messages.ts";
import {
  chatPermitted,
  type ClientConversation,
  conversationForLink,
  desktopRooms,
} from "./participants.ts";
import { CHAT_OFF, DELETED, EDIT_WINDOW, NOT_OWN, READ_ONLY } from "./refusals.ts";

interface Caller {
  link: MobileLink;
  /** The link's own account by default. */
  accountId?: AnyId;
}

interface OwnMessage extends Caller {
  messageId: unknown;
}

function assertPermitted(link: MobileLink): void {
  if (!chatPermitted(link)) throw new PhoneError(PERMISSION_DENIED);
}

/**
 * Turns the lookup's null into a refusal, so the phone gets the same answer whatever the reason
 * its link has no such conversation.
 */
async function ownConversation(
  link: MobileLink,
  conversationId: unknown,
): Promise<ClientConversation> {
  const conversation = await conversationForLink(link, conversationId);
  if (!conversation) throw new PhoneError(NOT_FOUND);
  return conversation;
}

/**
 * Looks only at archiving and at how long ago the employee left. Editing and deleting depend on
 * this alone, so they still work when the chat is switched off or the agent has changed;
 * `writeRefusal` adds those two cases for new messages.
 */
export async function conversationReadOnly(
  { archivedAt }: ClientConversation,
  link: MobileLink,
): Promise<boolean> {
  return Boolean(archivedAt) || hasLeftLongerAgoThan(LEAVER_CHAT_MS, link);
}

/** Why the phone can't write in the conversation; null if it can. */
async function writeRefusal(
  conversation: ClientConversation,
  link: MobileLink,
): Promise<PhoneRefusal | null> {
  // Asked first, since without a current agent there is nothing to compare the conversation with.
  const tenantId = await findChatTenant(link);
  if (!tenantId) return CHAT_OFF;
  // An earlier agent can't read it, even if the chat hasn't been archived yet.
  const isWithEarlierAgent = !isSameId(conversation.tenantId, tenantId);
  return isWithEarlierAgent || (await conversationReadOnly(conversation, link)) ? READ_ONLY : null;
}

/**
 * The mobile process hands the event to the bridge with just the company's id. Any other process
 * works out the rooms and emits to them itself.
 */
async function tellDesktop<Event extends "chat:message" | "chat:update">(
  conversation: ClientConversation,
  event: Event,
  payload: ClientChatEvents[Event],
): Promise<void> {
  if (onMobileProcess())
    publish({ type: "chat", companyId: String(conversation.companyId), event, payload });
  else
    await toRooms<"chat:message" | "chat:update">(await desktopRooms(conversation), event, payload);
}

export async function messagesForLink({
  link,
  conversationId,
  ...query
}: Caller & PageQuery & { conversationId: unknown }): Promise<PhoneMessagePage> {
  assertPermitted(link);
  const conversation = await ownConversation(link, conversationId);
  const { messages, readSeqOther } = await readPage(
    conversation,
    { side: "client", id: link.accountId },
    query,
  );
  // Any refusal, including a switched-off chat, is shown to the phone as archived. Reading goes on
  // regardless, and the value replaces whatever `convView` has set under that name.
  const archived = (await writeRefusal(conversation, link)) !== null;
  return { conversation: { ...convView(conversation), archived }, items: messages, readSeqOther };
}

/** Without a `conversationId` it writes to the link's conversation with the current agent. */
export async function postMessage({
  link,
  accountId = link.accountId,
  conversationId,
  ...send
}: Caller & { conversationId?: unknown; text: unknown; clientId?: unknown }): Promise<{
  message: ClientMessageView;
  conversationId: string;
  deduped?: true;
}> {
  assertPermitted(link);
  // An empty id counts as none, and opens the current conversation.
  const conversation = await (conversationId
    ? ownConversation(link, conversationId)
    : openConversation({ link }));
  // Has to follow the lookup, because the refusal depends on which agent the conversation belongs
  // to. Nothing is stored before it.
  const refusal = await writeRefusal(conversation, link);
  if (refusal) throw new PhoneError(refusal);
  const { message, deduped } = await storeMessage(
    conversation,
    { side: "client", id: accountId },
    send,
  );
  // Built for a repeated send as well, since the answer takes its conversation id from it.
  const event = messageEvent(message);
  // The sender's own account is told too, so its other open phones show the message. A repeat was
  // announced the first time.
  if (!deduped) {
    toAccount(accountId, "chat:message", event);
    await tellDesktop(conversation, "chat:message", { ...event, kind: "client" });
  }
  return {
    message: messageView(message, "client", accountId),
    conversationId: event.conversationId,
    ...(deduped && { deduped }),
  };
}

/** The checks that an edit and a deletion share. */
async function findOwnMessage({ link, accountId = link.accountId, messageId }: OwnMessage) {
  // The id comes unchecked from the phone. A malformed one never reaches the query, where it would
  // raise a cast error, and is answered like an unknown one.
  const message = isRecordId(messageId) && (await ChatMessages.findById(messageId).lean());
  if (!message) throw new PhoneError(NOT_FOUND);
  // Comes before the sender check, so a message from a conversation outside the link is reported
  // as not found rather than as someone else's.
  const conversation = await ownConversation(link, String(message.conversationId));
  assertPermitted(link);
  if (await conversationReadOnly(conversation, link)) throw new PhoneError(READ_ONLY);
  // Both parts count: the message must come from the client side and from this very account.
  if (message.senderKind !== "client" || !isSameId(message.senderId, accountId))
    throw new PhoneError(NOT_OWN);
  return { conversation, message };
}

/** Null when the message was deleted or became too old before the write. */
async function applyChange(
  conversation: ClientConversation,
  { _id, senderId }: ChatMessage,
  change: MessageChange,
): Promise<ChatMessage | null> {
  // The limits are applied again as part of the write, so the earlier checks can't be outdated by
  // a change in between.
  const changed = await changeMessage(_id, senderId, change);
  if (!changed) return null;
  // The change is already made, so failing to note it stops neither the events nor the answer.
  await logChange(changed).catch(logged("clientChat", "change not noted:"));
  // Carries ids only; whoever receives it has to fetch the new state.
  const event = { conversationId: String(conversation._id), messageId: String(_id) };
  toAccount(senderId, "chat:update", event);
  await tellDesktop(conversation, "chat:update", event);
  return changed.after;
}

export async function editMessage(
  edit: OwnMessage & { text: unknown },
): Promise<{ message: ClientMessageView }> {
  const { conversation, message } = await findOwnMessage(edit);
  // Tested before the time window, so that a deleted message gets its own refusal however old it
  // is.
  if (message.deletedAt) throw new PhoneError(DELETED);
  if (editRefusal(message, message.senderId)) throw new PhoneError(EDIT_WINDOW);
  const edited = await applyChange(conversation, message, {
    action: "edit",
    text: checkedText(edit.text, "client"),
  });
  // The message passed the check above, but was deleted or ran out of time before the write.
  if (!edited) throw new PhoneError(EDIT_WINDOW);
  return { message: messageView(edited, "client", message.senderId) };
}

/** Idempotent. The record stays, so that the conversation shows the message as deleted. */
export async function deleteMessage(deletion: OwnMessage): Promise<{ ok: true }> {
  const { conversation, message } = await findOwnMessage(deletion);
  // The second lookup runs only when nothing was changed. Deleting twice gives null first, then
  // finds the deleted record and still answers ok. If the record isn't marked as deleted, the
  // message was too old, and the refusal below follows.
  const isDeleted =
    (await applyChange(conversation, message, { action: "delete" })) ??
    (await ChatMessages.exists({ _id: message._id, deletedAt: { $ne: null } }));
  if (!isDeleted) throw new PhoneError(EDIT_WINDOW);
  return { ok: true };
}

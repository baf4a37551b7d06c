/** The payroll team's message in a client chat. */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import { notifyLinks } from "../../../core/notifications/notifyLinks.ts";
import { toAccounts } from "../../../core/realtime/mobileEmit.ts";
import { codeOf, logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import type { ChatMessage } from "../../../records/office/chatMessages.ts";
import { PhoneError } from "../phoneError.ts";
import { messageEvent, messageView, storeMessage } from "./messages.ts";
import { clientAccountsOf, type ClientConversation, noteOfficeRead } from "./participants.ts";
import { AGENT_NOT_FOUND, AGENT_READ_ONLY } from "./refusals.ts";

const log = logFor("clientChat");

interface AgentMessage {
  /** The caller has checked that the sender may see it. */
  conversation: ClientConversation | null;
  senderId: AnyId;
  text: unknown;
  clientId?: unknown;
}

/**
 * Reaches the clients in two ways: a live event for the accounts, then a notification for their
 * links. All messages of a conversation share the `refId`, by which chat pushes are collapsed,
 * while the dedupe key is unique to the message.
 */
async function tellClients(conversation: ClientConversation, message: ChatMessage): Promise<void> {
  const links = await clientAccountsOf(conversation);
  toAccounts(
    links.map(({ accountId }) => accountId),
    "chat:message",
    messageEvent(message),
  );
  await notifyLinks(
    { _id: { $in: links.map(({ _id }) => _id) } },
    {
      type: "chat_message",
      refKind: "conversation",
      refId: conversation._id,
      dedupeKey: `chat:${String(message._id)}`,
    },
    log,
  );
}

/** Only archiving stops the agent: not the company's chat switch, nor the employee's having left. */
export async function agentPost({
  conversation,
  senderId,
  ...send
}: AgentMessage): Promise<{ message: ClientMessageView; seq: number; deduped?: true }> {
  // The caller passes on a failed lookup as null, and it is refused here.
  if (!conversation) throw new PhoneError(AGENT_NOT_FOUND);
  if (conversation.archivedAt) throw new PhoneError(AGENT_READ_ONLY);
  const { message, deduped } = await storeMessage(
    conversation,
    { side: "agent", id: senderId },
    send,
  );
  // A repeated send gets the stored message back, without a second notification or read mark.
  if (!deduped) {
    await noteOfficeRead(conversation, message.seq);
    // The message is stored by now, so a failure to notify is logged and the agent still gets a
    // normal answer. Rejecting would make a delivered message look unsent.
    await tellClients(conversation, message).catch((error: unknown) =>
      log.error(`notify failed: ${codeOf(error)}`),
    );
  }
  // `deduped` is left out entirely unless the message was a repeat.
  return {
    message: messageView(message, "agent", senderId),
    seq: message.seq,
    ...(deduped && { deduped }),
  };
}

/** Sending a team or direct message. A retry with the same send id is stored once. */
import type { chatApi } from "@quorvex/contracts/api/chat";
import type { BodyOf } from "@quorvex/contracts/api/route";
import { type ChatRef, CHAT_LIMITS } from "@quorvex/contracts/chat";
import { toRooms } from "../../core/realtime/toRooms.ts";
import { Refused } from "../../platform/requests/refused.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { ChatConversation } from "../../records/office/chatConversations.ts";
import { type ChatMessage, ChatMessages } from "../../records/office/chatMessages.ts";
import { sendIdOf } from "../shared/sentOnce.ts";
import { cleanText, parseRefs } from "./chatInput.ts";
import { sendAllowed } from "./chatLimits.ts";
import { type ChatIdentity, isActiveMember } from "./chatPeople.ts";
import { chatRefusal, SENDING_TOO_FAST } from "./chatRefusals.ts";
import { appendMessage, findSent, raiseReadPosition } from "./chatStore.ts";
import { audienceRooms, peerOf } from "./conversations.ts";
import { messageView } from "./messageViews.ts";
import { resolveRefs } from "./references.ts";

type SendBody = Untrusted<BodyOf<typeof chatApi.send>>;

interface Sent {
  message: ChatMessage;
  /**
   * True when the message was already stored under this send id, so nothing new was added.
   */
  deduped: boolean;
}

/** A message needs text or references. */
export function textRefusal(text: string, refs: readonly unknown[]): Refused | null {
  if (!text && refs.length === 0) return chatRefusal("CHAT_TEXT_REQUIRED");
  // Exactly the limit is still allowed. The length counts UTF-16 units, so many emoji count as
  // two.
  return text.length > CHAT_LIMITS.text ? chatRefusal("CHAT_TEXT_TOO_LONG") : null;
}

function parseDraft(body: SendBody) {
  // A null or absent text counts as empty and may pass if there are references; a number or an
  // object is refused.
  if (typeof (body.text ?? "") !== "string") return chatRefusal("CHAT_TEXT_INVALID");
  const text = cleanText(body.text);
  const refs = parseRefs(body.refs);
  if (!refs) return chatRefusal("CHAT_REFS_INVALID");
  // The draft is built only when textRefusal returns null, so a draft always has text or a
  // reference.
  return textRefusal(text, refs) ?? { text, refs, clientId: sendIdOf(body.clientId) };
}

function retryOf(message: ChatMessage, conversation: ChatConversation): Sent | Refused {
  // A send id belongs to one conversation. Used again in another, it is refused, since returning
  // the earlier message would suggest that this one had been sent here.
  return message.conversationId.equals(conversation._id)
    ? { message, deduped: true }
    : chatRefusal("CHAT_CLIENT_ID_USED");
}

async function sendRefusal(
  me: ChatIdentity,
  conversation: ChatConversation,
  refs: readonly ChatRef[],
): Promise<Refused | null> {
  const peerId = peerOf(conversation, me);
  // The team conversation has no peer and skips this check. A direct one stays readable after the
  // other person leaves, but takes no new messages.
  if (peerId !== null && !(await isActiveMember(me.tenantId, peerId))) {
    return chatRefusal("CHAT_PEER_INACTIVE");
  }
  const resolved = [...(await resolveRefs(me, refs)).values()];
  // Only a reference that the sender may see has a label, so one locked or missing reference
  // refuses the whole message. With no references this passes.
  if (!resolved.every((ref) => "label" in ref)) return chatRefusal("CHAT_REF_FORBIDDEN");
  // The limit is asked last, after the refusals that depend on the peer and the references.
  return (await sendAllowed(me.userId, new Date())) ? null : SENDING_TOO_FAST;
}

export async function sendMessage(
  me: ChatIdentity,
  conversation: ChatConversation,
  body: SendBody,
): Promise<Sent | Refused> {
  const draft = parseDraft(body);
  if (draft instanceof Refused) return draft;
  // The retry lookup comes before the other checks, so a client that lost the first answer gets
  // its message back even if the peer has since left or the limit is reached.
  const earlier = await findSent(me.userId, draft.clientId);
  if (earlier) return retryOf(earlier, conversation);
  const refusal = await sendRefusal(me, conversation, draft.refs);
  if (refusal) return refusal;

  const sent = await appendMessage(conversation._id, { ...draft, senderId: me.userId });
  const { message } = sent;
  // Two requests with the same send id can both miss the lookup above; the one that finds the
  // message already stored is answered as a retry and sends no second event.
  if (sent.deduped) return retryOf(message, conversation);
  // Several sends can pass the first limit check before any of them is stored, so the limit is
  // asked again with this message in place. One that exceeds it is deleted before any event
  // announces it.
  if (!(await sendAllowed(me.userId, new Date(), message._id))) {
    await ChatMessages.deleteOne({ _id: message._id });
    return SENDING_TOO_FAST;
  }
  // The sender has read their own message, so their position moves up to its number before the
  // event goes out.
  await raiseReadPosition(conversation._id, me.userId, message.seq);
  await toRooms(audienceRooms(conversation), "chat:message", { message: messageView(message) });
  return sent;
}

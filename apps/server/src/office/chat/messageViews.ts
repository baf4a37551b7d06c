/** The forms in which a team or direct message leaves the server. */
import type {
  ChatMessagePreview,
  ChatMessageView,
  ChatRef,
  ResolvedRef,
} from "@quorvex/contracts/chat";
import type { ChatMessage } from "../../records/office/chatMessages.ts";
import { refKey } from "./chatInput.ts";
import type { ChatIdentity } from "./chatPeople.ts";
import { resolveRefs } from "./references.ts";

const PREVIEW_LENGTH = 140;

/** With unresolved references. Live events use this form, because one event has many viewers. */
export function messageView(message: ChatMessage): ChatMessageView<ChatRef> {
  // The stored text and references of a deleted message are withheld here, so each form built on
  // this one leaves them out too. The number, sender and times stay, which lets a client keep the
  // message's place.
  const deleted = Boolean(message.deletedAt);
  return {
    id: String(message._id),
    conversationId: String(message.conversationId),
    seq: message.seq,
    senderId: String(message.senderId),
    text: deleted ? "" : message.text,
    refs: deleted ? [] : message.refs.map(({ kind, id }) => ({ kind, id: String(id) })),
    createdAt: message.createdAt.toISOString(),
    editedAt: message.editedAt?.toISOString() ?? null,
    deleted,
    clientId: message.clientId,
  };
}

/**
 * A reference absent from the map is shown as missing, so each reference of the view gets some
 * resolved form and their order is kept.
 */
function withRefs(
  view: ChatMessageView<ChatRef>,
  resolved: ReadonlyMap<string, ResolvedRef>,
): ChatMessageView {
  const refs = view.refs.map(
    (ref): ResolvedRef => resolved.get(refKey(ref)) ?? { ...ref, missing: true },
  );
  return { ...view, refs };
}

export async function viewsFor(me: ChatIdentity, messages: readonly ChatMessage[]) {
  const views = messages.map(messageView);
  // The references of all the messages go into one call, so a page of 50 messages costs no more
  // resolving queries than a page of one.
  const resolved = await resolveRefs(
    me,
    views.flatMap(({ refs }) => refs),
  );
  return views.map((view) => withRefs(view, resolved));
}

export async function viewFor(me: ChatIdentity, message: ChatMessage): Promise<ChatMessageView> {
  const view = messageView(message);
  return withRefs(view, await resolveRefs(me, view.refs));
}

export function previewOf(message: ChatMessage): ChatMessagePreview {
  // Building on messageView gives a deleted message an empty preview with a count of 0 references.
  const { id, senderId, text, refs, deleted, createdAt } = messageView(message);
  return {
    id,
    senderId,
    text: text.slice(0, PREVIEW_LENGTH),
    refs: refs.length,
    deleted,
    createdAt,
  };
}

/** The four live events. Their client-chat forms carry ids only and are ignored here. */
import type { ChatMessageView, ChatRef } from "@quorvex/contracts/chat";
import type { LiveEvents } from "@quorvex/contracts/live";
import { chatAPI } from "../../shared/api/services/office.ts";
import {
  changeRow,
  changeThread,
  loadNewer,
  publish,
  refresh,
  rowOf,
  run,
  scheduleRead,
  snapshot,
  threadOf,
} from "./chatData.ts";
import { confirmedLast, merge, type Message, previewOf, rowAfter } from "./chatState.ts";

/**
 * Each typing event counts for this long, and a further one moves the end on.
 */
export const TYPING_SHOW_MS = 4_000;

/** Only the server knows which records this viewer may see. If it can't be asked, they are shown locked. */
async function withRefs(message: ChatMessageView<ChatRef>): Promise<Message> {
  // A message without references needs no request, so it passes through unchanged.
  const answer =
    message.refs.length > 0 ? await chatAPI.message(message.id).catch(() => null) : null;
  const refs =
    answer?.data.message.refs ??
    message.refs.map(({ kind, id }) => ({ kind, id, locked: true as const }));
  return { ...message, refs };
}

/**
 * Builds new objects instead of changing the held ones. A conversation in which nobody types any
 * more loses its entry, so no empty records pile up.
 */
export function setTyping(conversationId: string, userId: string, isOn: boolean): void {
  const { [conversationId]: held = {}, ...typing } = snapshot.get().typing;
  const { [userId]: _until, ...others } = held;
  const people = isOn ? { ...others, [userId]: Date.now() + TYPING_SHOW_MS } : others;
  publish({
    typing: Object.keys(people).length > 0 ? { ...typing, [conversationId]: people } : typing,
  });
}

/**
 * Puts a live message into a held thread without leaving a gap. With 7 as the last stored `seq` at
 * the end of a thread, 8 is merged, but 10 makes `loadNewer` fetch 8 and 9 as well. A thread open
 * in the middle only notes the new `lastSeq`. During a first-page read a message may still be
 * merged, and `withFirstPage` then decides whether it stays.
 */
function addToThread(message: Message, isMine: boolean): void {
  const { conversationId: id, seq } = message;
  const thread = threadOf(id);
  if (!thread) return;
  const last = confirmedLast(thread);
  const lastSeq = Math.max(thread.lastSeq, seq);
  // Sending moves the sender's read position too, and no read event says so.
  if (!isMine) onRead({ conversationId: id, userId: message.senderId, seq });
  if (!thread.atEnd && !thread.loading) changeThread(id, () => ({ lastSeq }));
  else if (last > 0 && seq > last + 1) void loadNewer(id);
  else
    changeThread(id, ({ messages }) => ({
      messages: merge(messages, [message]),
      lastSeq,
    }));
}

/**
 * Takes a new message through row, thread and notice, in that order. An unknown conversation is
 * fetched first. That list may include this message already, and `rowAfter` then doesn't count it
 * twice.
 */
export async function onMessage(payload: LiveEvents["chat:message"]): Promise<void> {
  if (!("message" in payload) || !run.started) return;
  const { gen } = run;
  const { conversationId: id, senderId } = payload.message;
  if (!rowOf(id)) await refresh();
  // The wait may have outlasted a stop or a new start, and the fresh list may still lack the
  // conversation.
  if (gen !== run.gen || !rowOf(id)) return;
  const isMine = senderId === snapshot.get().me;
  setTyping(id, senderId, false);
  // The row is counted before the wait for references, during which a later message may overtake.
  changeRow(id, (row) =>
    rowAfter(
      row,
      { ...payload.message, refs: payload.message.refs.map((ref) => ({ ...ref, locked: true })) },
      isMine,
    ),
  );
  const message = await withRefs(payload.message);
  // The row is read again because it may have changed or gone during the wait.
  const row = rowOf(id);
  if (gen !== run.gen || !row) return;
  addToThread(message, isMine);
  if (isMine) return;
  // A message the person is looking at raises no notice; it is marked as read after a short delay
  // instead.
  if (run.visible.has(id) && document.hasFocus()) return scheduleRead();
  // An error in the notifier must not make the handler fail, as the message is already in the
  // store.
  try {
    run.notifier?.(message, row);
  } catch (error) {
    console.warn("[chat] the notice failed:", error);
  }
}

/** Shows an edit or a deletion. */
export function applyChange(message: Message): void {
  const id = message.conversationId;
  changeThread(id, ({ messages }) => ({
    messages: messages.map((held) => (held.id === message.id ? message : held)),
  }));
  // Only an unread message of someone else lowers the count. With `readSeq` 4 and 2 unread,
  // deleting 5 leaves 1, while deleting 4 leaves 2.
  const isOthersDeletion = message.deleted && message.senderId !== snapshot.get().me;
  changeRow(id, ({ lastMessage, readSeq, unread }) => ({
    lastMessage: lastMessage?.id === message.id ? previewOf(message) : lastMessage,
    unread: isOthersDeletion && message.seq > readSeq ? Math.max(0, unread - 1) : unread,
  }));
}

export async function onUpdate(payload: LiveEvents["chat:update"]): Promise<void> {
  if (!("message" in payload)) return;
  const { gen } = run;
  const message = await withRefs(payload.message);
  if (gen === run.gen) applyChange(message);
}

/**
 * Positions only move forward, so an event that comes late can't undo a newer one. For the
 * viewer's own mark, with `readSeq` 3 and `lastSeq` 9, a mark at 9 clears the count here, and one
 * at 6 asks for the list.
 */
export function onRead(payload: LiveEvents["chat:read"]): void {
  if (!("userId" in payload)) return;
  const { conversationId: id, userId, seq } = payload;
  if (userId !== snapshot.get().me) {
    return changeThread(id, ({ reads }) => ({
      reads: { ...reads, [userId]: Math.max(reads[userId] ?? 0, seq) },
    }));
  }
  const row = rowOf(id);
  if (!row || seq <= row.readSeq) return;
  // Only the server can count what is left after a partial read.
  if (seq < row.lastSeq) void refresh();
  else changeRow(id, () => ({ readSeq: seq, unread: 0 }));
}

export function onTyping(payload: LiveEvents["chat:typing"]): void {
  if (!("userId" in payload) || payload.userId === snapshot.get().me) return;
  const { conversationId, userId } = payload;
  setTyping(conversationId, userId, true);
  // The timer runs 50 ms past the end and checks it again. After events at 0 and 3000 ms the end
  // is 7000, so the timer at 4050 leaves the entry and the one at 7050 removes it.
  setTimeout(() => {
    const until = snapshot.get().typing[conversationId]?.[userId];
    if (until !== undefined && until <= Date.now()) setTyping(conversationId, userId, false);
  }, TYPING_SHOW_MS + 50);
}

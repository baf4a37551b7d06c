/** The client's one copy of the team chat. Screens read it with `useChat` and change it through `chat`. */
import type { NamedRef, RefKind } from "@quorvex/contracts/chat";
import { isUnanswered, toFailure } from "../../shared/api/failure.ts";
import { chatAPI } from "../../shared/api/services/office.ts";
import { combine, listen, type Unsubscribe, useObservable } from "../../shared/observable.ts";
import { realtime } from "../../shared/realtime/realtime.ts";
import {
  changeRow,
  changeThread,
  codeOf,
  loadNewer,
  loadOlder,
  loadThread,
  markVisibleRead,
  MAYBE_SENT,
  type Notifier,
  publish,
  refresh,
  rowOf,
  run,
  scheduleRead,
  snapshot,
  threadOf,
} from "./chatData.ts";
import { applyChange, onMessage, onRead, onTyping, onUpdate } from "./chatEvents.ts";
import { type ChatSide, EMPTY_SNAPSHOT, merge, type Message, rowAfter } from "./chatState.ts";

/**
 * A failed send is a value and not a rejection, so a caller reads `code` and needs no catch. The
 * same code is kept on the message as `failed`.
 */
type SendResult = { ok: true } | { ok: false; code: string };

let unsubscribe: Unsubscribe | undefined;

/**
 * Raising `gen` makes requests still under way outdated: `deliver` and `openDirect` compare it
 * after their await and then leave the snapshot alone. `start` comes through here first, so a
 * second start doesn't leave two sets of listeners.
 */
function stop(): void {
  Object.assign(run, { started: false, gen: run.gen + 1, refreshing: null });
  clearTimeout(run.readTimer);
  run.drafts.clear();
  run.clientSends.clear();
  unsubscribe?.();
  snapshot.set(EMPTY_SNAPSHOT);
}

function start(): void {
  stop();
  run.started = true;
  // A read that is in flight may have begun before the connection, and so have missed events.
  const catchUp = () =>
    void Promise.resolve(run.refreshing).then(() => (run.started ? refresh() : undefined));
  unsubscribe = combine(
    realtime.on("chat:message", (payload) => void onMessage(payload)),
    realtime.on("chat:update", (payload) => void onUpdate(payload)),
    realtime.on("chat:read", onRead),
    realtime.on("chat:typing", onTyping),
    realtime.onConnected(catchUp),
    realtime.onNotification((item) => item === null && catchUp()),
    listen(window, "focus", scheduleRead),
  );
  // The listeners are in place before this first read, so an event that comes during it still
  // reaches its handler.
  void refresh();
}

async function deliver(local: Message): Promise<SendResult> {
  // Taken before the first await, to tell later whether the chat was stopped or started again
  // meanwhile.
  const { gen } = run;
  const { conversationId: id, text, clientId } = local;
  // The message shows as pending before the request goes out. The thread gets a copy with `failed`
  // reset, while `local` keeps the outcome of the attempt before, which the catch below reads.
  changeThread(id, ({ messages }) => ({
    messages: merge(messages, [{ ...local, pending: true, failed: null }]),
  }));
  try {
    // The server gets only kind and id; the names stay with the local copy.
    const refs = local.refs.map((ref) => ({ kind: ref.kind, id: ref.id }));
    const { message } = (await chatAPI.send(id, { text, refs, clientId })).data;
    // The message was stored, so the caller hears success, but the snapshot now belongs to another
    // run.
    if (gen !== run.gen) return { ok: true };
    changeThread(id, ({ messages }) => ({ messages: merge(messages, [{ ...message, clientId }]) }));
    changeRow(id, (row) => rowAfter(row, message, true));
    return { ok: true };
  } catch (error) {
    // Without a network, a retry says nothing about the first send.
    const isOpen = local.failed === MAYBE_SENT && isUnanswered(toFailure(error));
    // Say the first send ended as `MAYBE_SENT`. A retry that gets no answer keeps that code,
    // whereas one that the server refuses takes the code of the refusal.
    const code = isOpen ? MAYBE_SENT : codeOf(error);
    if (gen === run.gen)
      changeThread(id, ({ messages }) => ({
        messages: merge(messages, [{ ...local, pending: false, failed: code }]),
      }));
    return { ok: false, code };
  }
}

function send(conversationId: string, text: string, refs: NamedRef[] = []): Promise<SendResult> {
  const clientId = crypto.randomUUID();
  const createdAt = new Date().toISOString();
  return deliver({
    id: `local-${clientId}`,
    clientId,
    conversationId,
    seq: 0,
    senderId: snapshot.get().me,
    text,
    refs,
    createdAt,
    editedAt: null,
    deleted: false,
  });
}

/** The `clientId` stays, so a send whose answer was lost is stored once. */
async function retry(id: string, localId: string): Promise<SendResult | undefined> {
  // A message that has left the thread gives undefined, and nothing is sent.
  const local = threadOf(id)?.messages.find((message) => message.id === localId);
  return local && deliver(local);
}

async function openDirect(userId: string): Promise<string | null> {
  const { gen } = run;
  // A conversation already in the list is opened without a request.
  const known = snapshot.get().conversations.find(({ peerId }) => peerId === userId);
  const row = known ?? (await chatAPI.openDirect({ userId }).catch(() => null))?.data;
  if (!row || gen !== run.gen) return null;
  // Looked up again because the list may have gained this row during the await; adding it blindly
  // could list it twice.
  if (!rowOf(row.id)) publish({ conversations: [...snapshot.get().conversations, row] });
  return row.id;
}

export const chat = {
  get: snapshot.get,
  start,
  stop,
  refresh,
  loadThread,
  loadOlder,
  loadNewer,
  send,
  retry,
  openDirect,
  markVisibleRead,
  // Unlike `send`, edit and remove show nothing beforehand and reject when the request fails, so
  // the caller has to handle the error.
  edit: async (messageId: string, text: string) =>
    applyChange((await chatAPI.edit(messageId, { text })).data.message),
  remove: async (messageId: string) => applyChange((await chatAPI.remove(messageId)).data.message),
  refOptions: async (kind: RefKind, q: string) =>
    (await chatAPI.refOptions({ kind, q })).data.options,
  /** Marks a conversation as on screen until the returned function is called. */
  show(id: string): Unsubscribe {
    run.visible.add(id);
    return () => void run.visible.delete(id);
  },
  setNotifier(notifier: Notifier): Unsubscribe {
    run.notifier = notifier;
    // Clears only its own notifier. If A is set, then B, the late cleanup of A leaves B in place.
    return () => {
      if (run.notifier === notifier) run.notifier = null;
    };
  },
  /** Without an id the panel opens on the list of conversations. */
  openBubble(conversationId: string | null = null, side: ChatSide = "team"): void {
    // Counts up at each opening, so opening the same conversation twice still gives a different
    // `ui`.
    const nonce = snapshot.get().ui.nonce + 1;
    publish({ ui: { bubbleOpen: true, bubbleConv: conversationId, side, nonce } });
  },
  closeBubble: () => publish({ ui: { ...snapshot.get().ui, bubbleOpen: false } }),
};

export const useChat = () => useObservable(snapshot);

/** Holds the snapshot and the run state, and reads the conversation list and the threads. */
import type { ChatConversationRow } from "@quorvex/contracts/chat";
import { toFailure } from "../../shared/api/failure.ts";
import { chatAPI } from "../../shared/api/services/office.ts";
import { createObservable } from "../../shared/observable.ts";
import {
  type ChatSnapshot,
  confirmedLast,
  EMPTY_SNAPSHOT,
  EMPTY_THREAD,
  holds,
  merge,
  type Message,
  PAGE,
  readsOf,
  type Thread,
  withFirstPage,
} from "./chatState.ts";

const READ_DELAY_MS = 250;

export type Notifier = (message: Message, row: ChatConversationRow) => void;

export const snapshot = createObservable(EMPTY_SNAPSHOT);

export const run = {
  started: false,
  /** Moves on at every start and stop. An answer to an earlier generation is dropped. */
  gen: 0,
  refreshing: null as Promise<void> | null,
  visible: new Set<string>(),
  notifier: null as Notifier | null,
  readTimer: undefined as ReturnType<typeof setTimeout> | undefined,
  /** What was typed and not sent yet, by conversation. */
  drafts: new Map<string, string>(),
  /** The send id of a client chat's text that may have arrived. It lasts until the text is touched. */
  clientSends: new Map<string, string>(),
};

/** The code of a send that may have arrived although it failed. */
export const MAYBE_SENT = "MAYBE_SENT";

export function codeOf(error: unknown): string {
  const { code = "CHAT_FAILED", unconfirmed } = toFailure(error);
  return unconfirmed ? MAYBE_SENT : code;
}
export const rowOf = (id: string) => snapshot.get().conversations.find((row) => row.id === id);
export const threadOf = (id: string) => snapshot.get().threads[id];

export function publish(change: Partial<ChatSnapshot>): void {
  const next = { ...snapshot.get(), ...change };
  snapshot.set({
    ...next,
    totalUnread: next.conversations.reduce((sum, { unread }) => sum + unread, 0),
  });
}

export function changeRow(
  id: string,
  change: (row: ChatConversationRow) => Partial<ChatConversationRow>,
): void {
  publish({
    conversations: snapshot
      .get()
      .conversations.map((row) => (row.id === id ? { ...row, ...change(row) } : row)),
  });
}

function setThread(id: string, thread: Thread): void {
  publish({ threads: { ...snapshot.get().threads, [id]: thread } });
}

/** Does nothing if the thread isn't held. */
export function changeThread(id: string, change: (thread: Thread) => Partial<Thread>): void {
  const thread = threadOf(id);
  if (thread) setThread(id, { ...thread, ...change(thread) });
}

async function readList(): Promise<void> {
  const { gen } = run;
  const answer = await chatAPI.conversations().catch(() => null);
  if (gen !== run.gen) return;
  run.refreshing = null;
  if (!run.started) return;
  if (!answer) {
    publish({ listFailed: true });
    return;
  }
  const { canChat, me, contacts, conversations } = answer.data;
  publish({
    canChat,
    me,
    conversations,
    loaded: true,
    listFailed: false,
    contacts: Object.fromEntries(contacts.map((person) => [person.id, person])),
  });
  for (const id of run.visible) void loadNewer(id);
  scheduleRead();
}

export function refresh(): Promise<void> {
  run.refreshing ??= readList();
  return run.refreshing;
}

const firstPageReads = new Map<string, symbol>();

export async function loadThread(id: string, { around }: { around?: number } = {}): Promise<void> {
  const { gen } = run;
  const read = Symbol(id);
  firstPageReads.set(id, read);
  const isCurrent = () => gen === run.gen && firstPageReads.get(id) === read;
  const previous = threadOf(id) ?? EMPTY_THREAD;
  setThread(id, { ...previous, loading: true, error: null });
  try {
    const { data } = await chatAPI.messages(id, {
      around,
      limit: around ? PAGE.around : PAGE.newest,
    });
    if (!isCurrent()) return;
    changeThread(id, (thread) => withFirstPage(thread, data, around));
    scheduleRead();
  } catch (error) {
    if (!isCurrent()) return;
    // Live messages that came during the read may follow a gap. What the person has sent must stay.
    changeThread(id, ({ messages }) => ({
      messages: [
        ...previous.messages.filter(({ seq }) => seq > 0),
        ...messages.filter(({ seq }) => seq === 0),
      ],
      loading: false,
      error: codeOf(error),
    }));
  }
}

export async function loadOlder(id: string): Promise<void> {
  const { gen } = run;
  const thread = threadOf(id);
  const before = thread?.messages[0]?.seq;
  if (!thread?.hasMoreBefore || thread.loading || !before) return;
  changeThread(id, () => ({ loading: true }));
  const page = (await chatAPI.messages(id, { before, limit: PAGE.older }).catch(() => null))?.data;
  if (gen !== run.gen) return;
  changeThread(id, (current) => ({
    loading: false,
    ...(page &&
      holds(current, before) && {
        messages: merge(current.messages, page.messages),
        hasMoreBefore: page.hasMoreBefore,
      }),
  }));
}

export async function loadNewer(id: string): Promise<void> {
  const { gen } = run;
  const thread = threadOf(id);
  // Until the first page has come there is no position to read from.
  if (!thread || thread.loadingNewer || (!thread.atEnd && confirmedLast(thread) === 0)) return;
  changeThread(id, () => ({ loadingNewer: true }));
  const after = confirmedLast(thread);
  const page = (await chatAPI.messages(id, { after, limit: PAGE.newer }).catch(() => null))?.data;
  if (gen !== run.gen) return;
  const current = threadOf(id);
  if (page && current && !holds(current, after)) {
    changeThread(id, () => ({ loadingNewer: false }));
    await loadNewer(id);
    return;
  }
  changeThread(id, ({ messages, reads }) => ({
    loadingNewer: false,
    ...(page && {
      messages: merge(messages, page.messages),
      lastSeq: page.lastSeq,
      atEnd: page.messages.length < PAGE.newer,
      reads: { ...reads, ...readsOf(page) },
    }),
  }));
  if (!page) return;
  scheduleRead();
  // A live message that came during the read found it running and started no other.
  const hasMissedOne =
    page.messages.length > 0 &&
    page.messages.length < PAGE.newer &&
    (rowOf(id)?.lastSeq ?? 0) > page.lastSeq;
  if (hasMissedOne) await loadNewer(id);
}

export function scheduleRead(): void {
  clearTimeout(run.readTimer);
  run.readTimer = setTimeout(() => void markVisibleRead(), READ_DELAY_MS);
}

async function markRead(id: string): Promise<void> {
  const [row, thread] = [rowOf(id), threadOf(id)];
  const seq = thread?.atEnd ? confirmedLast(thread) : 0;
  if (!row || seq === 0 || (seq <= row.readSeq && row.unread === 0)) return;
  changeRow(id, () => ({ readSeq: seq, unread: 0 }));
  const answer = await chatAPI.markRead(id, { seq }).catch(() => null);
  if (answer && run.started && answer.data.totalUnread !== snapshot.get().totalUnread)
    await refresh();
}

export async function markVisibleRead(): Promise<void> {
  if (!document.hasFocus()) return;
  // Each answer is compared with the total after that mark.
  for (const id of run.visible) await markRead(id);
}

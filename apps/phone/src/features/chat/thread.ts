/** A conversation's messages as the screen knows them: every message seen so far, and the sends that haven't settled. */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import type { PhoneMessagePage } from "@quorvex/contracts/phoneChat";

export const PAGE_SIZE = 30;

export interface Outgoing {
  clientId: string;
  text: string;
  createdAt: string;
  failed: boolean;
  /** The newest message when it was written; absent if that wasn't known. Only a later one can be this entry's. */
  afterSeq?: number;
}

export interface Thread {
  /** In `seq` order. The numbers may have gaps. */
  messages: ClientMessageView[];
  outbox: Outgoing[];
  /** The newest message of the last read, with nothing missing below it. Null before the first read. */
  syncedSeq: number | null;
  hasOlder: boolean;
  readSeqOther: number;
}

export const EMPTY_THREAD: Thread = {
  messages: [],
  outbox: [],
  syncedSeq: null,
  hasOlder: false,
  readSeqOther: 0,
};

export function withMessages(thread: Thread, messages: readonly ClientMessageView[]): Thread {
  const merged = [
    ...new Map([...thread.messages, ...messages].map((one) => [one.id, one])).values(),
  ];
  // Hermes has no toSorted, and `merged` is a copy.
  merged.sort((a, b) => a.seq - b.seq);
  return { ...thread, messages: merged };
}

export const withoutOutgoing = (thread: Thread, clientId: string): Thread => ({
  ...thread,
  outbox: thread.outbox.filter((entry) => entry.clientId !== clientId),
});

/** A retried entry moves to the end, where the server will store it. */
export function withOutgoing(thread: Thread, entry: Outgoing): Thread {
  const earlier = thread.outbox.find(({ clientId }) => clientId === entry.clientId);
  const newestSeq = thread.syncedSeq === null ? undefined : (thread.messages.at(-1)?.seq ?? 0);
  const afterSeq = earlier ? earlier.afterSeq : newestSeq;
  const { outbox } = withoutOutgoing(thread, entry.clientId);
  return { ...thread, outbox: [...outbox, { ...entry, afterSeq }] };
}

export const withFailure = (thread: Thread, clientId: string): Thread => ({
  ...thread,
  outbox: thread.outbox.map((entry) =>
    entry.clientId === clientId ? { ...entry, failed: true } : entry,
  ),
});

export const withReadMark = (thread: Thread, seq: number): Thread => ({
  ...thread,
  readSeqOther: Math.max(thread.readSeqOther, seq),
});

export const withOlderPage = (thread: Thread, items: readonly ClientMessageView[]): Thread => ({
  ...withMessages(thread, items),
  hasOlder: items.length >= PAGE_SIZE,
});

/**
 * A sent message can be read before its send is answered, or although the answer was lost. Stored messages
 * carry no client id, so a new own message settles the latest outgoing entry with its text.
 */
export function withNewestPage(thread: Thread, { items, readSeqOther }: PhoneMessagePage): Thread {
  const known = new Set(thread.messages.map(({ id }) => id));
  let next = withReadMark(withMessages(thread, items), readSeqOther);
  for (const { id, mine, text, seq } of items) {
    const isNew = mine && !known.has(id);
    const entry =
      isNew &&
      next.outbox.findLast(
        ({ text: sent, afterSeq = Number.POSITIVE_INFINITY }) => sent === text && seq > afterSeq,
      );
    if (entry) next = withoutOutgoing(next, entry.clientId);
  }
  return {
    ...next,
    syncedSeq: items.at(-1)?.seq ?? 0,
    hasOlder: thread.syncedSeq === null ? items.length >= PAGE_SIZE : thread.hasOlder,
  };
}

/** The newest page, extended backwards until it meets `syncedSeq`: more than a page can arrive between two reads. */
export async function readSince(
  syncedSeq: number | null,
  readPage: (before?: number) => Promise<PhoneMessagePage>,
): Promise<PhoneMessagePage> {
  const newest = await readPage();
  if (syncedSeq === null) return newest;
  let page = newest.items;
  let items = page;
  while (page.length >= PAGE_SIZE && (page[0]?.seq ?? 0) > syncedSeq) {
    // Each page gives the next one's cursor.
    page = (await readPage(page[0]?.seq)).items;
    items = [...page, ...items];
  }
  return { ...newest, items };
}

const randomDigits = (): string => Math.random().toString(36).slice(2);

export const newClientId = (): string => `c${randomDigits()}${randomDigits().slice(0, 4)}`;

/** A conversation's messages as the screen knows them: every message seen so far, and the sends that haven't settled. */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import type { PhoneMessagePage } from "@quorvex/contracts/phoneChat";

export const PAGE_SIZE = 30;

export interface Outgoing {
  clientId: string;
  text: string;
  createdAt: string;
  /** Absent while it is being sent. "maybeSent": some send of it got no answer, and no later read has told. */
  failed?: "notSent" | "maybeSent";
  /** When its last send ended. */
  failedAt?: number;
}

/** What the newest messages were when the read began. */
export type NewestPage = PhoneMessagePage & { readAt: number };

export interface Thread {
  /** In `seq` order. The numbers may have gaps. */
  messages: ClientMessageView[];
  outbox: Outgoing[];
  /** The newest message of the last read, with nothing missing below it. Null before the first read. */
  syncedSeq: number | null;
  hasOlder: boolean;
  readSeqOther: number;
  /** When the last read began. */
  readAt: number;
}

export const EMPTY_THREAD: Thread = {
  messages: [],
  outbox: [],
  syncedSeq: null,
  hasOlder: false,
  readSeqOther: 0,
  readAt: 0,
};

/** A message can be read before its send is answered, or although the answer was lost. Then its outgoing entry goes. */
export function withMessages(thread: Thread, messages: readonly ClientMessageView[]): Thread {
  const merged = [
    ...new Map([...thread.messages, ...messages].map((one) => [one.id, one])).values(),
  ];
  // Hermes has no toSorted, and `merged` is a copy.
  merged.sort((a, b) => a.seq - b.seq);
  const arrived = new Set(messages.map(({ clientId }) => clientId));
  const outbox = thread.outbox.filter(({ clientId }) => !arrived.has(clientId));
  return { ...thread, messages: merged, outbox };
}

export const withoutOutgoing = (thread: Thread, clientId: string): Thread => ({
  ...thread,
  outbox: thread.outbox.filter((entry) => entry.clientId !== clientId),
});

/** A retried entry moves to the end, where the server will store it. */
export const withOutgoing = (thread: Thread, entry: Outgoing): Thread => ({
  ...thread,
  outbox: [...withoutOutgoing(thread, entry.clientId).outbox, entry],
});

/** In a read-only conversation: what was typed and can't be sent stays on the screen, so that it can be copied. */
export const withUnsent = (thread: Thread, texts: readonly string[]): Thread => ({
  ...thread,
  outbox: [
    ...thread.outbox,
    ...texts
      .filter((text) => text.trim() !== "")
      .map(
        (text, index) =>
          ({ clientId: `typed:${index}`, text, createdAt: "", failed: "notSent" }) as const,
      ),
  ],
});

/** A message that a later read came without wasn't sent, if the read went back far enough. */
function withProof(thread: Thread): Thread {
  const { messages, hasOlder, readAt } = thread;
  const isMissing = ({ createdAt, failedAt = Number.POSITIVE_INFINITY }: Outgoing): boolean =>
    failedAt <= readAt && (!hasOlder || (messages[0]?.createdAt ?? createdAt) < createdAt);
  return {
    ...thread,
    outbox: thread.outbox.map((entry) =>
      entry.failed === "maybeSent" && isMissing(entry) ? { ...entry, failed: "notSent" } : entry,
    ),
  };
}

/** The read that tells has usually ended before the failure is known here. */
export const withFailure = (
  thread: Thread,
  clientId: string,
  failure: Pick<Outgoing, "failed" | "failedAt">,
): Thread =>
  withProof({
    ...thread,
    outbox: thread.outbox.map((entry) =>
      entry.clientId === clientId ? { ...entry, ...failure } : entry,
    ),
  });

const LONGEST_SEND_MS = 60_000;

/** The unsent messages of a screen that was left. What was still being sent then may be so now. */
export const reopened = (unsent: readonly Outgoing[]): Outgoing[] =>
  unsent.map((entry) =>
    entry.failed
      ? entry
      : {
          ...entry,
          failed: "maybeSent",
          failedAt: Date.parse(entry.createdAt) + LONGEST_SEND_MS,
        },
  );

export const withReadMark = (thread: Thread, seq: number): Thread => ({
  ...thread,
  readSeqOther: Math.max(thread.readSeqOther, seq),
});

export const withOlderPage = (thread: Thread, items: readonly ClientMessageView[]): Thread => ({
  ...withMessages(thread, items),
  hasOlder: items.length >= PAGE_SIZE,
});

export const withNewestPage = (
  thread: Thread,
  { items, readSeqOther, readAt }: NewestPage,
): Thread =>
  withProof({
    ...withReadMark(withMessages(thread, items), readSeqOther),
    syncedSeq: items.at(-1)?.seq ?? 0,
    hasOlder: thread.syncedSeq === null ? items.length >= PAGE_SIZE : thread.hasOlder,
    readAt,
  });

/** The newest page, extended backwards until it meets `syncedSeq`: more than a page can arrive between two reads. */
export async function readSince(
  syncedSeq: number | null,
  readPage: (before?: number) => Promise<PhoneMessagePage>,
): Promise<NewestPage> {
  const readAt = Date.now();
  const newest = { ...(await readPage()), readAt };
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

/*
 * Tests the thread functions and the day separators without a server. An array plays the stored
 * history, and pages are cut from it by `seq` as a cursor would. The functions return new threads,
 * so the tests chain them to replay orders of events: a read, a send, a failure, another read.
 */
import type { ClientMessageView } from "@quorvex/contracts/chat";
import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import {
  EMPTY_THREAD,
  type NewestPage,
  PAGE_SIZE,
  readSince,
  type Thread,
  withFailure,
  withMessages,
  withNewestPage,
  withOlderPage,
} from "./thread";
import { dayLabel, threadRows } from "./threadRows";

const message = (seq: number, more?: Partial<ClientMessageView>): ClientMessageView => ({
  id: `m${seq}`,
  seq,
  senderKind: "agent",
  mine: false,
  text: `text ${seq}`,
  editedAt: null,
  deletedAt: null,
  createdAt: "2026-07-01T10:00:00.000Z",
  ...more,
});

/** Only even numbers, because `seq` may have gaps. */
const history = (count: number) =>
  Array.from({ length: count }, (_, index) => message(2 * (index + 1)));
/**
 * The cast covers the page's other fields, which these tests don't need. `readSince` replaces
 * `readAt` with its own start time, so the 0 counts only where a page is passed on directly.
 */
const pageOf = (items: ClientMessageView[]) =>
  ({ items, readSeqOther: 0, readAt: 0 }) as unknown as NewestPage;

async function reread(thread: Thread, stored: ClientMessageView[]): Promise<Thread> {
  // The first call has no cursor, and infinity then keeps the whole history, of which the newest
  // 30 are returned.
  const page = await readSince(thread.syncedSeq, (before = Number.POSITIVE_INFINITY) =>
    Promise.resolve(pageOf(stored.filter(({ seq }) => seq < before).slice(-PAGE_SIZE))),
  );
  return withNewestPage(thread, page);
}

test.each([
  [30, 1],
  [30, 30],
  [30, 95],
  [0, 70],
])(
  "a thread of %i messages loses none when %i more arrive between two reads",
  async (seen, added) => {
    const all = history(seen + added);
    // The answer to an own send is known before the messages below it.
    const thread = withMessages(await reread(EMPTY_THREAD, history(seen)), all.slice(-1));
    // The early answer must not move `syncedSeq`, or the gap below it would never be read. In the
    // case of 30 and 95 it stays at 60, and pages starting at 192, 132, 72 and 12 are read before
    // one reaches it. Messages that were already known come again and are merged by id.
    expect((await reread(thread, all)).messages).toEqual(all);
  },
);

test("older pages are asked for until one comes back short", async () => {
  const thread = await reread(EMPTY_THREAD, history(100));
  // A full page of 30 can't tell whether it was the last, so one more is asked for; 29 settles it.
  expect(
    [thread, withOlderPage(thread, history(30)), withOlderPage(thread, history(29))].map(
      ({ hasOlder }) => hasOlder,
    ),
  ).toEqual([true, true, false]);
});

test("an outgoing entry goes once its message is read, and not for another one with the same text", () => {
  const entry = { text: "OK", createdAt: "2026-07-01T10:00:00Z", failed: "maybeSent" } as const;
  const outbox = ["c1", "c2"].map((clientId) => ({ ...entry, clientId }));
  const stored = message(1, { mine: true, text: "OK", clientId: "c1" });
  // Neither message has a `clientId`, and one is even an own message with the same text. Matching
  // by text would wrongly remove `c2`.
  const others = [message(2, { text: "OK" }), message(3, { mine: true, text: "OK" })];
  const thread = withNewestPage({ ...EMPTY_THREAD, outbox }, pageOf([stored, ...others]));
  expect(thread.outbox.map(({ clientId }) => clientId)).toEqual(["c2"]);
});

test.each([
  ["a read that was under way when the line broke proves nothing", { readAt: 9 }, "maybeSent"],
  ["a read that began afterwards came without it", { readAt: 10 }, "notSent"],
  [
    "the read didn't go back far enough",
    { readAt: 10, items: history(PAGE_SIZE), createdAt: "2026-07-01T09:00:00Z" },
    "maybeSent",
  ],
])("a message without an answer: %s", (_why, read, failed) => {
  const {
    items = [],
    createdAt = "2026-07-01T11:00:00Z",
    readAt,
  } = read as {
    items?: ClientMessageView[];
    createdAt?: string;
    readAt: number;
  };
  // The send fails at 10. A read that began at 9 proves nothing, while one at 10 does, since the
  // limit is inclusive. In the last case the full page reaches back to 10:00 and older ones exist,
  // so a message from 09:00 may lie below it.
  const sending = { ...EMPTY_THREAD, outbox: [{ clientId: "c1", text: "OK", createdAt }] };
  const page = { ...pageOf(items), readAt };
  const lost = { failed: "maybeSent", failedAt: 10 } as const;
  // The read can end before the failure is known on the screen, or after it.
  const known = withFailure(withNewestPage(sending, page), "c1", lost);
  // Here the failure is recorded first, with `readAt` still 0, and the later page brings the
  // proof. Both orders must end alike.
  const knownBefore = withNewestPage(withFailure(sending, "c1", lost), page);
  expect([known, knownBefore].map(({ outbox }) => outbox[0]?.failed)).toEqual([failed, failed]);
});

test("separators follow UTC days, also in British Summer Time", () => {
  // In British Summer Time the second message falls at 00:30 on 2 July, yet it belongs under 1
  // July. `now` is already 3 July there, and 2 July must still read as today.
  const times = ["2026-07-01T22:30:00Z", "2026-07-01T23:30:00Z", "2026-07-02T00:10:00Z"];
  const messages = times.map((createdAt, index) => message(index + 1, { createdAt }));
  const now = Date.parse("2026-07-02T23:30:00Z");
  const rows = threadRows({ messages, outbox: [] });
  expect(
    rows.map((row) => (row.kind === "day" ? dayLabel(row.day, TRANSLATORS.en, now) : row.key)),
  ).toEqual(["Yesterday", "m1", "m2", "Today", "m3"]);
  // With the Turkish texts, too, an older day is written in this form.
  expect(dayLabel("2026-07-01", TRANSLATORS.tr)).toBe("1 Jul 2026");
});

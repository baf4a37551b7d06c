/*
 * Runs the chat store against a mocked `chatAPI` and checks what it holds when answers, failures
 * and live events overlap. `deferred` lets a test choose the moment of each answer, and
 * `openConversation` brings the store to one empty, loaded conversation "c". The store is shared
 * by all tests here, so each one ends with `stop`.
 */
import type { ChatMessageView } from "@quorvex/contracts/chat";
import { afterEach, beforeEach, expect, test, vi } from "vitest";
import { installPageGlobals } from "../../../test/pageGlobals.ts";
import { ApiError } from "../../shared/api/failure.ts";
import { chatAPI } from "../../shared/api/services/office.ts";
import { onMessage } from "./chatEvents.ts";
import { chat } from "./chatStore.ts";

type ListAnswer = Awaited<ReturnType<typeof chatAPI.conversations>>;
type SendAnswer = Awaited<ReturnType<typeof chatAPI.send>>;

const listOf = (me: string): ListAnswer => ({
  success: true,
  data: {
    canChat: true,
    me,
    contacts: [],
    totalUnread: 0,
    conversations: [
      {
        id: "c",
        kind: "team",
        peerId: null,
        peerActive: true,
        lastSeq: 0,
        readSeq: 0,
        unread: 0,
        lastMessage: null,
      },
    ],
  },
});

/**
 * The sender "ann" is also the viewer in `openConversation`, so these live messages count as the
 * viewer's own.
 */
const messageAt = (seq: number): ChatMessageView => ({
  id: `m${seq}`,
  conversationId: "c",
  seq,
  senderId: "ann",
  text: "ok",
  refs: [],
  createdAt: "2026-10-26T09:00:00Z",
  editedAt: null,
  deleted: false,
});

/**
 * A promise runs its executor at once, so both functions are set before they are returned.
 */
function deferred<Value>() {
  let resolve!: (value: Value) => void;
  let reject!: (error: Error) => void;
  const promise = new Promise<Value>((onValue, onError) => {
    resolve = onValue;
    reject = onError;
  });
  return { promise, resolve, reject };
}

/**
 * The mocks come first so that no read reaches the real API. An empty newest page leaves the
 * thread at its end, which lets live messages be merged into it.
 */
async function openConversation(): Promise<void> {
  vi.spyOn(chatAPI, "conversations").mockResolvedValue(listOf("ann"));
  vi.spyOn(chatAPI, "messages").mockResolvedValue({
    success: true,
    data: { conversationId: "c", lastSeq: 0, messages: [], hasMoreBefore: false, reads: [] },
  });
  chat.start();
  await chat.refresh();
  await chat.loadThread("c");
}

beforeEach(() => void installPageGlobals());
afterEach(() => {
  chat.stop();
  vi.restoreAllMocks();
});

test("a new start reads its own list, and the previous person's late answer is dropped", async () => {
  // The first list request hangs until after the restart; later ones answer for "bob". When "ann"
  // finally arrives, her read belongs to an earlier generation and must publish nothing.
  const late = deferred<ListAnswer>();
  vi.spyOn(chatAPI, "conversations")
    .mockReturnValueOnce(late.promise)
    .mockResolvedValue(listOf("bob"));
  chat.start();
  const firstRead = chat.refresh();
  chat.stop();
  chat.start();
  const secondRead = chat.refresh();
  late.resolve(listOf("ann"));
  await Promise.all([firstRead, secondRead]);
  expect(chat.get()).toMatchObject({ loaded: true, me: "bob" });
});

test("a failed send shows, also if an equal text has arrived", async () => {
  const first = deferred<SendAnswer>();
  const second = deferred<SendAnswer>();
  vi.spyOn(chatAPI, "send").mockReturnValueOnce(first.promise).mockReturnValueOnce(second.promise);
  await openConversation();

  // Both sends are under way with the same text, and the live copy carries no send id. Only the
  // answer to the second send tells which of them became `m1`.
  const sends = [chat.send("c", "ok"), chat.send("c", "ok")];
  const message = messageAt(1);
  await onMessage({ message });
  second.resolve({ success: true, data: { message } });
  first.reject(new ApiError({ statusCode: 429, code: "CHAT_RATE_LIMITED", message: "" }));
  await Promise.all(sends);

  // The first send must remain as a failed local message, behind the stored one.
  expect(chat.get().threads["c"]?.messages).toMatchObject([
    { id: "m1" },
    { seq: 0, text: "ok", failed: "CHAT_RATE_LIMITED" },
  ]);
});

test("a message that may have arrived isn't called unsent when its retry finds no network", async () => {
  // The first failure leaves open whether the message arrived. The second carries no such mark,
  // yet the result must stay `MAYBE_SENT`, as the first attempt may still have got through. The
  // third is a definite refusal, and its own code shows.
  const lost = { statusCode: 0, code: "NETWORK_ERROR", message: "" };
  vi.spyOn(chatAPI, "send")
    .mockRejectedValueOnce(new ApiError({ ...lost, unconfirmed: "repeatable" }))
    .mockRejectedValueOnce(new ApiError(lost))
    .mockRejectedValueOnce(new ApiError({ ...lost, statusCode: 409, code: "CHAT_PEER_INACTIVE" }));
  await openConversation();
  await chat.send("c", "ok");
  // The thread was empty, so the local message is the first one. Both retries use its id.
  const id = chat.get().threads["c"]?.messages[0]?.id ?? "";
  expect(await chat.retry("c", id)).toMatchObject({ code: "MAYBE_SENT" });
  expect(await chat.retry("c", id)).toMatchObject({ code: "CHAT_PEER_INACTIVE" });
});

test("the first messages of a chat aren't lost if another one arrives while they are read", async () => {
  await openConversation();
  const page = deferred<Awaited<ReturnType<typeof chatAPI.messages>>>();
  // The mock respects `after`, so a read that started behind message 3 would come back without 1
  // and 2.
  vi.mocked(chatAPI.messages).mockImplementation(async (_id, { after = 0 } = {}) => {
    const { data, ...answer } = await page.promise;
    return {
      ...answer,
      data: { ...data, messages: data.messages.filter(({ seq }) => seq > after) },
    };
  });
  // This read asks from 0 before message 3 arrives. The live message is then merged into the empty
  // thread, and the page must still fill in 1 and 2 before it.
  const reading = chat.loadNewer("c");
  await onMessage({ message: messageAt(3) });
  const messages = [1, 2, 3].map(messageAt);
  const data = { conversationId: "c", lastSeq: 3, messages, hasMoreBefore: false, reads: [] };
  page.resolve({ success: true, data });
  await reading;
  expect(chat.get().threads["c"]?.messages.map(({ seq }) => seq)).toEqual([1, 2, 3]);
});

test.each([
  ["newest", "newer"],
  ["newer", "newest"],
  ["newest", "older"],
  ["older", "newest"],
] as const)(
  "212 messages, open in the middle, have no gap if the %s page comes before the %s one",
  async (...order) => {
    const stored = Array.from({ length: 212 }, (_, index) => messageAt(index + 1));
    const answers = new Map<string, () => void>();
    await openConversation();
    vi.mocked(chatAPI.messages).mockImplementation(async (_id, query = {}) => {
      const { before = Number.MAX_SAFE_INTEGER, after, around, limit = 0 } = query;
      // The query tells the pages apart: `after` means newer, `before` means older, and neither
      // means newest.
      const kind = after === undefined ? (query.before ? "older" : "newest") : "newer";
      // Only the first request of each kind waits for the test. Repeats are answered at once, so
      // that `loadNewer` can start over from a new position and finish.
      if (!around && !answers.has(kind)) {
        const answer = deferred<undefined>();
        answers.set(kind, () => answer.resolve(undefined));
        await answer.promise;
      }
      // Message n sits at index n - 1, so a slice from `after` begins with the next message.
      // Around 80 with limit 50 it starts at index 55 and gives 56 to 105. That is 25 messages
      // after 80, just enough for the thread not to count as at its end.
      const from = after ?? (around && around - limit / 2);
      const messages =
        from === undefined
          ? stored.filter(({ seq }) => seq < before).slice(-limit)
          : stored.slice(from, from + limit);
      const hasMoreBefore = messages[0] !== stored[0];
      const page = { conversationId: "c", lastSeq: 212, messages, hasMoreBefore, reads: [] };
      return { success: true, data: page };
    });
    await chat.loadThread("c", { around: 80 });
    // The order of the calls matters: `loadThread` sets `loading`, and `loadOlder` would return at
    // once if it came later.
    const reads = [chat.loadNewer("c"), chat.loadOlder("c"), chat.loadThread("c")];
    for (const kind of order) {
      answers.get(kind)?.();
      // Lets the store finish with one answer before the next is released.
      await new Promise(setImmediate);
    }
    // Releases the third kind as well. Resolving the other two again has no effect.
    for (const answer of answers.values()) answer();
    await Promise.all(reads);
    const seqs = chat.get().threads["c"]?.messages.map(({ seq }) => seq) ?? [];
    // The held messages must be an unbroken run up to 212, however many there are: 40 of them must
    // be 173 to 212. An empty thread fails too, because `slice(-0)` returns the whole list.
    expect(seqs).toEqual(stored.map(({ seq }) => seq).slice(-seqs.length));
    expect(chat.get().threads["c"]).toMatchObject({ atEnd: true, loadingNewer: false });
  },
);

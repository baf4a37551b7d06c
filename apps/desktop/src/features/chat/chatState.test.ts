/*
 * Checks the pure thread and row functions on messages built by hand, without a store or an API.
 */
import type { ChatConversationRow } from "@quorvex/contracts/chat";
import { expect, test } from "vitest";
import { EMPTY_THREAD, merge, type Message, rowAfter, withFirstPage } from "./chatState.ts";

const stored = (seq: number): Message => ({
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

test("a stored message replaces the local one with its send id, also after that has failed", () => {
  const local = (clientId: string, more: Partial<Message>): Message => ({
    ...stored(0),
    id: `local-${clientId}`,
    clientId,
    ...more,
  });
  const waiting = [local("a", { failed: "MAYBE_SENT" }), local("b", { pending: true })];
  const arrived = { ...stored(1), clientId: "a" };
  // `m1` carries send id "a" and so removes `local-a`. `local-b` has no stored copy and stays
  // last, because `seq` 0 sorts behind all stored messages.
  expect(merge(waiting, [arrived]).map(({ id }) => id)).toEqual(["m1", "local-b"]);
  // The failure can become known after the live copy.
  expect(merge([arrived], waiting).map(({ id }) => id)).toEqual(["m1", "local-b"]);
});

test("a message that the list has counted already isn't counted again", () => {
  const row: ChatConversationRow = {
    id: "c",
    kind: "direct",
    peerId: "ann",
    peerActive: true,
    lastSeq: 1,
    readSeq: 0,
    unread: 1,
    lastMessage: null,
  };
  // Both calls start from the same row with `lastSeq` 1: message 1 leaves the count at 1, and
  // message 2 raises it to 2.
  expect([1, 2].map((seq) => rowAfter(row, stored(seq), false).unread)).toEqual([1, 2]);
});

// Half of `PAGE.around` is 25. Fewer messages than that after the sought one mean that the page
// has reached the end.
test.each([
  [24, true],
  [25, false],
])("a page with %i messages after the sought one: at the end is %s", (count, atEnd) => {
  // The extra message is the sought one itself, at `seq` 100, which isn't counted among the later
  // ones.
  const messages = Array.from({ length: count + 1 }, (_, index) => stored(100 + index));
  const page = { conversationId: "c", lastSeq: 140, messages, hasMoreBefore: true, reads: [] };
  expect(withFirstPage(EMPTY_THREAD, page, 100).atEnd).toBe(atEnd);
});

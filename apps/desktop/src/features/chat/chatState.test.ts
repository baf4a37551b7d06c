import type { ChatConversationRow } from "@quorvex/contracts/chat";
import { expect, test } from "vitest";
import {
  EMPTY_THREAD,
  type Message,
  rowAfter,
  withFirstPage,
  withLiveMessage,
} from "./chatState.ts";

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
const local = (id: string): Message => ({ ...stored(0), id, pending: true });
const idsOf = (messages: Message[]) => messages.map(({ id }) => id);

test("the live copy of an own message replaces the oldest pending one, and only once", () => {
  const once = withLiveMessage([local("first"), local("second")], stored(1), true);
  expect(idsOf(once)).toEqual(["m1", "second"]);
  expect(idsOf(withLiveMessage(once, stored(1), true))).toEqual(["m1", "second"]);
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
  expect([1, 2].map((seq) => rowAfter(row, stored(seq), false).unread)).toEqual([1, 2]);
});

test.each([
  [24, true],
  [25, false],
])("a page with %i messages after the sought one: at the end is %s", (count, atEnd) => {
  const messages = Array.from({ length: count + 1 }, (_, index) => stored(100 + index));
  const page = { conversationId: "c", lastSeq: 140, messages, hasMoreBefore: true, reads: [] };
  expect(withFirstPage(EMPTY_THREAD, page, 100).atEnd).toBe(atEnd);
});

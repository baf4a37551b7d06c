/*
 * Checks the chat's rules that need no database: cleaning text, send ids, references, the edit
 * window and the edit limit. Times are passed in as arguments, so the limits are tested at their
 * exact edges without waiting.
 */
import { MAX_REFS } from "@quorvex/contracts/chat";
import { Types } from "mongoose";
import { expect, test } from "vitest";
import { sendIdOf } from "../shared/sentOnce.ts";
import { cleanText, parseRefs } from "./chatInput.ts";
import { EDIT_LIMIT, editAllowed } from "./chatLimits.ts";
import { editRefusal } from "./chatStore.ts";

/**
 * Contains letters, so that its upper-case form differs and shows that `parseRefs` lowers ids.
 */
const ID = "abcdef0123456789abcdef01";
const COMPANY = { kind: "company", id: ID };

test("cleaning keeps lines, tabs, markup and joined emoji, and drops control characters", () => {
  // The emoji's joiner is a format character, not a control character, so it stays.
  expect(cleanText(" \0a\r\n\tb\r<i>\u001B👩‍💻 \n")).toBe("a\n\tb\n<i>👩‍💻");
});

test.each([
  ["0b9f6a3e-5c1d-4e7a-9f20-3d8c7b6a5e41", true],
  ["k3".repeat(32), true],
  ["k".repeat(65), false],
  ["two words", false],
  [["k3"], false],
])("the send id %j counts: %s", (value, counts) => {
  expect(sendIdOf(value)).toBe(counts ? value : undefined);
});

// In the second case the first and third entries share one key after lowering, so two references
// remain, without the extra `label`.
test.each([
  [null, []],
  [
    [{ kind: "company", id: ID.toUpperCase(), label: "x" }, { kind: "employee", id: ID }, COMPANY],
    [COMPANY, { kind: "employee", id: ID }],
  ],
  [Array.from({ length: MAX_REFS + 1 }, () => COMPANY), null],
  [[COMPANY, { kind: "payslip", id: ID }], null],
  [[{ kind: "company", id: "abc" }], null],
  [[null], null],
  [COMPANY, null],
])("references, case %#", (value, parsed) => {
  expect(parseRefs(value)).toEqual(parsed);
});

test("a message may change until it is exactly 15 minutes old", () => {
  const message = { senderId: new Types.ObjectId(ID), deletedAt: null, createdAt: new Date(0) };
  expect(editRefusal(message, ID, new Date(900_000))).toBeNull();
  expect(editRefusal(message, ID, new Date(900_001))).toBe("CHAT_EDIT_WINDOW_PASSED");
});

test("the edit limit counts for each person and starts again after its window", () => {
  const allowed = Array.from({ length: EDIT_LIMIT.changes + 1 }, () => editAllowed("ann", 0));
  expect(allowed.indexOf(false)).toBe(EDIT_LIMIT.changes);
  expect(editAllowed("ben", 1)).toBe(true);
  expect(editAllowed("ann", EDIT_LIMIT.windowMs - 1)).toBe(false);
  // Ann's window began at 0 and ends at 60,000, which already belongs to the next window.
  expect(editAllowed("ann", EDIT_LIMIT.windowMs)).toBe(true);
});

/*
 * Checks when typed text opens the list of people and when a name counts as tagged.
 */
import type { AssignablePerson } from "@quorvex/contracts/task";
import { expect, test } from "vitest";
import { assigneeMention, commentMention, hasTag } from "./mentions.ts";

/**
 * "Ann" is also the start of "Ann Lee", which is the hard case for `hasTag`.
 */
const PEOPLE = ["Ann", "Ann Lee", "Tom Ray"].map((userName): AssignablePerson => ({
  userName,
  userId: userName,
  userType: "team",
  email: "",
}));

// The caret is put at the end of the text. An undefined query means that no mention is open.
test.each([
  ["@", ""],
  ["ask @To", "To"],
  ["@Tom R", "Tom R"],
  ["ann@example", undefined],
  ["@Tom Ray ", undefined],
  ["@Tom\nR", undefined],
  ["@Tom said", undefined],
])("the comment %j searches for %j", (text, query) => {
  expect(commentMention(text, text.length, PEOPLE)?.query).toBe(query);
});

// Unlike in a comment, a space ends the search here.
test.each([
  ["@To", "To"],
  ["@Tom ", undefined],
  ["Tom", undefined],
])("the assignee text %j searches for %j", (text, query) => {
  expect(assigneeMention(text)?.query).toBe(query);
});

test.each([
  ["@Ann, please", "Ann", true],
  ["@Anna", "Ann", false],
  ["@Ann Lee", "Ann", false],
  ["@Ann Lee and @Ann", "Ann", true],
  ["@Ann Lee", "Ann Lee", true],
])("%j tags %s: %s", (text, name, isTagged) => {
  expect(hasTag(text, name, PEOPLE)).toBe(isTagged);
});

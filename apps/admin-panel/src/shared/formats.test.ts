/*
 * Checks `ageOf` and `ago` together against a fixed clock, mostly one second inside a unit's
 * limit.
 */
import { expect, test } from "vitest";
import { ageOf, ago, formatDate } from "./formats.ts";

const NOW = Date.parse("2026-10-26T12:00:00Z");

// The first instant is five minutes ahead: its negative age still gives "1 min".
test.each([
  ["2026-10-26T12:05:00Z", "1 min", "just now"],
  ["2026-10-26T11:00:01Z", "59 min", "59 min ago"],
  ["2026-10-25T12:00:01Z", "23 h", "23 h ago"],
  ["2026-10-19T12:00:01Z", "6 d", "6 d ago"],
  ["2026-10-19T12:00:00Z", "7 d", formatDate("2026-10-19T12:00:00Z")],
])("%s is %s old", (instant, age, relative) => {
  expect([ageOf(instant, NOW), ago(instant, NOW)]).toEqual([age, relative]);
});

/*
 * Pins the wording of formatRelative against a fixed clock: a date slightly in the future, then
 * minutes, hours, days, weeks and months. A missing or unreadable date must give an empty string.
 */
import { expect, test } from "vitest";
import { texts } from "../texts.ts";
import { formatRelative } from "./formatRelative.ts";

const NOW_MS = Date.parse("2026-10-26T12:00:00Z");
const DAY_MINUTES = 1440;

test.each([
  [-5, "just now"],
  [59 / 60, "just now"],
  [59, "59 min ago"],
  [90, "1 h ago"],
  [DAY_MINUTES, "1 day ago"],
  [7 * DAY_MINUTES - 60, "6 days ago"],
  [29 * DAY_MINUTES, "4 weeks ago"],
  [30 * DAY_MINUTES, "1 month ago"],
  [400 * DAY_MINUTES, "13 months ago"],
])("%d minutes ago reads %s", (minutes, text) => {
  // Positive minutes lie in the past, so -5 gives a date five minutes after NOW_MS.
  const date = new Date(NOW_MS - minutes * 60_000).toISOString();
  expect(formatRelative(date, NOW_MS, texts.en)).toBe(text);
});

test.each([undefined, "soon"])("the date %s gives no text", (date) => {
  expect(formatRelative(date, NOW_MS, texts.en)).toBe("");
});

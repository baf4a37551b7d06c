/*
 * Pins the edge cases of the chart model and of the relative times, with a fixed clock passed in
 * so that no result depends on when the tests run.
 */
import type { HistoryRange } from "@quorvex/contracts/api/admin/live";
import { expect, test } from "vitest";
import { chartOf } from "./chartModel.ts";
import { ago } from "./wording.ts";

const NOW = Date.parse("2026-10-26T12:00:00Z");
const before = (minutes: number) => new Date(NOW - minutes * 60_000).toISOString();
/**
 * `sockets` is high so that it would show in `top` if the chart counted it.
 */
const counts = (minutesAgo: number, managers = 0) => ({
  at: before(minutesAgo),
  agents: 0,
  employers: 0,
  managers,
  sockets: 99,
});

// With 5-minute steps the limit is 12.5 minutes: 60 to 47.5 is just bridged, 47.5 to 34 splits.
// With 30-minute buckets it is 75.
test.each<[HistoryRange, number[], number[]]>([
  ["24h", [60, 55, 45], [3]],
  ["24h", [60, 47.5, 34], [2, 1]],
  ["7d", [300, 225, 120, 90], [2, 2]],
])("%s: samples %j minutes ago make segments of %j points", (range, minutes, lengths) => {
  const { segments } = chartOf(
    { range, points: minutes.map((one) => counts(one)) },
    undefined,
    NOW,
  );
  expect(segments.map(({ length }) => length)).toEqual(lengths);
});

test("the live point follows the samples, never lies after now, and counts for the top", () => {
  const history = { range: "24h" as const, points: [counts(5)] };
  expect(chartOf(history, counts(5, 7), NOW)).toMatchObject({ points: [{ managers: 0 }], top: 1 });
  // Minus 3 minutes ago lies in the future, so the point is moved back to `NOW`.
  expect(chartOf(history, counts(-3, 7), NOW)).toMatchObject({
    startMs: NOW - 86_400_000,
    points: [{ managers: 0 }, { timeMs: NOW, isLive: true }],
    top: 7,
  });
});

test("relative times are rounded, not cut", () => {
  expect([0.4, 0.5, 59.5, 90, 1439.5, 2160].map((minutes) => ago(before(minutes), NOW))).toEqual([
    "just now",
    "1 min ago",
    "1 h ago",
    "2 h ago",
    "1 d ago",
    "2 d ago",
  ]);
});

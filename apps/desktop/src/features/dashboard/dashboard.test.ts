import type { ActivityItem } from "@quorvex/contracts/api/dashboard";
import { expect, test } from "vitest";
import { texts as activityTexts } from "../activity/texts.ts";
import { mergeActivity, partsOf, propsOf } from "./parts.ts";
import { texts } from "./texts.ts";
import { avatarOf, changeBadges, formatRelative, paydayText, timeLeftOf } from "./wording.ts";

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;
const rows = (...minutes: number[]) =>
  minutes.map(
    (minute) =>
      ({
        id: String(minute),
        createdAt: new Date(minute * MINUTE_MS).toISOString(),
      }) as ActivityItem,
  );

test("only the card of a failed part is left to fetch for itself", () => {
  const { pending, side } = propsOf(partsOf({ failedParts: ["news"] }));
  expect(pending.items).toEqual([]);
  expect(side).toEqual({ news: undefined, poll: null, hmrcDates: [] });
});

test.each([
  ["an overlapping page joins the rows", rows(4, 3), 9, rows(4, 3, 2), "1_old"],
  ["a page after a gap replaces them", rows(6, 5), 9, rows(6, 5), "2_new"],
  ["an empty page changes nothing", [], 9, rows(3, 2), "1_old"],
  ["a cut offers no older page", rows(4, 3), 2, rows(4, 3), null],
])("%s", (_, page, max, items, cursor) => {
  expect(
    mergeActivity(rows(3, 2), { items: page, nextCursor: "2_new" }, { cursor: "1_old", max }),
  ).toEqual({ items, cursor });
});

test("ages and time left change unit at their boundaries", () => {
  const ago = (ms: number) => formatRelative(new Date(0).toISOString(), texts.en, ms);
  expect([59_000, 60 * MINUTE_MS, 29 * DAY_MS, 30 * DAY_MS].map(ago)).toEqual([
    "Just now",
    "1 hour ago",
    "4 weeks ago",
    "1 month ago",
  ]);
  expect([30_000, 0, DAY_MS].map((ms) => timeLeftOf(new Date(ms).toISOString(), 0))).toEqual([
    { key: "timeLeftMinutes", count: 1 },
    { key: "ended" },
    { key: "timeLeftDays", count: 1 },
  ]);
});

test.each([
  ["a working day", "2026-12-24", "2026-12-22", "24 Dec", 2],
  ["a bank holiday", "2026-12-28", "2026-12-22", "28 Dec (pay by 24 Dec)", 2],
  ["a bank holiday, after the last working day", "2026-12-28", "2026-12-26", "28 Dec", 2],
  ["a missed Saturday", "2026-11-28", "2026-11-30", "28 Nov", -2],
])(
  "the days left until %s count to the day on which people are paid",
  (_, payday, today, text, daysLeft) => {
    expect(paydayText(payday, today, texts.en)).toEqual({ text, daysLeft });
  },
);

test("a change has a badge only if its field has a name in the user's language", () => {
  const changes = [
    { field: "leavingDetails", kind: "changed" },
    { field: "fixedSalary", kind: "changed" },
    { field: "status", kind: "changed", from: "active", to: "inactive" },
  ] as const;
  expect(changeBadges(changes, activityTexts.en)).toEqual(["Salary", "Status: Active → Inactive"]);
  expect(changeBadges(changes, activityTexts.tr)).toEqual(["Maaş", "Durum: Aktif → Pasif"]);
});

test("no name goes to an avatar service unless one is configured", () => {
  expect(avatarOf("Ann Lee")).toBeNull();
  expect(avatarOf("Ann Lee", "https://avatars.example")).toContain("/api/?name=Ann%20Lee&");
});

/*
 * Checks the documents feature's plain functions without a page or a server: the wording of ages,
 * the filter with its paging, and the difference sent for shares. The first two use tables of
 * cases.
 */
import { expect, test } from "vitest";
import { formatRelative, pageOf } from "./documentList.ts";
import { shareChanges } from "./teamShares.ts";
import { texts } from "./texts.ts";

/**
 * In minutes, like the first column of the table below.
 */
const DAY = 24 * 60;

// Most rows sit at a change of unit. A date five minutes ahead counts as now, an hour short of a
// week is still 6 days, and 29 days are 4 whole weeks.
test.each([
  [-5, "Just now"],
  [59, "59 min ago"],
  [60, "1 hour ago"],
  [7 * DAY - 60, "6 days ago"],
  [7 * DAY, "1 week ago"],
  [29 * DAY, "4 weeks ago"],
  [30 * DAY, "1 month ago"],
])("%i minutes are '%s'", (minutes, text) => {
  const date = "2026-01-01T00:00:00Z";
  expect(formatRelative(date, texts.en, Date.parse(date) + minutes * 60_000)).toBe(text);
});

test("an invalid date has no age", () => {
  expect(formatRelative("soon", texts.en, 0)).toBe("");
});

// The page size is 2. " FEES" matches all three titles whatever the blanks and case, so page 2
// holds the third, and page 9 shows the same.
test.each([
  [{ search: "  ", type: "offer", page: 1 }, ["Fees", "More fees"], 1],
  [{ search: " FEES", type: "all", page: 2 }, ["More fees"], 2],
  [{ search: "", type: "all", page: 9 }, ["More fees"], 2],
  [{ search: "nothing", type: "all", page: 2 }, [], 1],
] as const)("the view %j shows %j on page %i", (view, titles, page) => {
  const documents = [
    { title: "Fees", type: "offer" },
    { title: "May fees", type: "invoice" },
    { title: "More fees", type: "offer" },
  ] as const;
  const shown = pageOf(documents, { ...view, pageSize: 2 });
  expect([shown.rows.map(({ title }) => title), shown.page]).toEqual([titles, page]);
});

test("only the difference is sent, and a share with another agent is left alone", () => {
  const member = (userId: string) => ({ userId, userType: "team", userName: userId }) as const;
  const shares = [member("b"), { ...member("agent"), userType: "agent" } as const, member("a")];
  const team = ["a", "b", "c"].map(member);
  expect(shareChanges(shares, ["a", "b"], team)).toEqual({ targets: [], removedIds: [] });
  // "gone" is selected but is no member, so it gives no target. The removals follow the order of
  // the shares, b before a.
  expect(shareChanges(shares, ["c", "gone"], team)).toEqual({
    targets: [member("c")],
    removedIds: ["b", "a"],
  });
});

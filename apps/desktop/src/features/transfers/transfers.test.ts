/*
 * Checks the rules that turn a server's transfer into what a screen shows: who may cancel, what
 * remains to be done, the next step and the texts for open work. The helpers are called with plain
 * objects holding just the fields they read, so no window or server is needed.
 */
import { expect, test } from "vitest";
import { texts } from "./texts.ts";
import { canCancel, nextStep, openItemTexts, todoRows } from "./transfers.ts";

// Role `to` matches flow `to_agent`, while role `from` would need `from_agent`. The third row
// matches but is already completing, and a director's flow matches neither role.
test.each([
  ["to_agent", "to", "requested", true],
  ["to_agent", "from", "requested", false],
  ["from_agent", "from", "completing", false],
  ["director", "from", "requested", false],
] as const)(
  "a %s transfer, for side %s while %s, can be cancelled: %s",
  (flow, myRole, status, expected) => {
    expect(canCancel({ flow, myRole, status })).toBe(expected);
  },
);

test("the new agent's to-do list follows the warnings and the closed links", () => {
  const view: Parameters<typeof todoRows>[0] = {
    status: "completed",
    myRole: "to",
    openItems: { blockers: [], warnings: [{ code: "YEAR_END_UNSENT", ref: null }] },
    carry: { files: 0, documents: 0, linksMoving: 0, linksClosing: 2 },
  };
  // The first two entries depend on no warning, `closed_links` comes from the two closing links
  // and `year_end` from the warning. A reverted transfer has no list at all.
  expect(todoRows(view)).toEqual(["hmrc_auth", "pension_provider", "closed_links", "year_end"]);
  expect(todoRows({ ...view, status: "reverted" })).toEqual([]);
});

test("only the agent that hasn't asked for a reversal is to answer it, while that is possible", () => {
  const step = (byMe: boolean, canRevert: boolean) =>
    nextStep({
      status: "completed",
      nextAction: "none",
      openItems: { blockers: [], warnings: [] },
      canRevert,
      revertRequest: { byMe, at: null },
    });
  expect([step(false, true), step(true, true), step(false, false)]).toEqual([
    "answerReversal",
    "none",
    "none",
  ]);
});

test("an approved transfer that can't complete asks both agents to look, and lists each kind of work once", () => {
  // Two overdue items with different refs share one code, so three blockers give two texts.
  const overdue = ["1", "2"].map((ref) => ({ code: "FPS_OVERDUE_UNSENT" as const, ref }));
  const blockers = [...overdue, { code: "YEAR_END_UNSENT" as const, ref: null }];
  const openItems = { blockers, warnings: [] };
  const view = { nextAction: "wait", openItems, canRevert: false, revertRequest: null } as const;
  expect(nextStep({ ...view, status: "approved" })).toBe("seeOpen");
  expect(nextStep({ ...view, status: "accepted" })).toBe("wait");
  expect(openItemTexts(blockers, "blockers", texts.en)).toEqual([
    expect.stringContaining("pay run"),
    expect.stringContaining("The current agent can send it"),
  ]);
  // Only the year-end item is left after the slice; as a warning it names the new agent instead of
  // the current one.
  expect(openItemTexts(blockers.slice(2), "warnings", texts.en)).toEqual([
    expect.stringContaining("The new agent sends"),
  ]);
});

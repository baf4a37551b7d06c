import { expect, test } from "vitest";
import { canCancel, todoRows } from "./transfers.ts";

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
  expect(todoRows(view)).toEqual(["hmrc_auth", "pension_provider", "closed_links", "year_end"]);
  expect(todoRows({ ...view, status: "reverted" })).toEqual([]);
});

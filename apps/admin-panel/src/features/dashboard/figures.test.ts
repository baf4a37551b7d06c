/*
 * Checks the online figure in its waiting, working and unavailable states, and that drafts don't
 * count as active tax years.
 */
import { expect, test } from "vitest";
import { onlineFigure, taxYearFigures } from "./figures.ts";

const LIVE = { configured: true, ok: true, agents: 1, employers: 2, managers: 4 };

// The working case adds 1 agent, 2 employers and 4 managers to get 7.
test.each([
  [undefined, "…"],
  [LIVE, 7],
  [{ ...LIVE, configured: false }, "—"],
  [{ ...LIVE, ok: false }, "—"],
])("online with %j", (live, value) => {
  expect(onlineFigure(live).value).toBe(value);
});

test("a newer draft is not the latest active year", () => {
  // The draft goes first, as the newest year would in the real list.
  const draft = { taxYear: "28-29", status: "draft" } as const;
  const active = { taxYear: "27-28", status: "active" } as const;
  expect(taxYearFigures([draft, active])).toEqual({ total: 2, active: 1, latest: "27-28" });
  expect(taxYearFigures([draft]).latest).toBe("—");
});

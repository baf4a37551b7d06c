/*
 * Runs one continuous scenario against module-level state, so each assertion depends on the calls
 * before it. The mocked token starts as null, which stands for a session that has ended.
 */
import { expect, test, vi } from "vitest";
import { keepUnfinished, noteSignIn, noteSignOut, unfinishedWork } from "./unfinishedWork.ts";

const storedToken = vi.hoisted(() => vi.fn<() => string | null>(() => null));
vi.mock("./storedSession.ts", () => ({ storedToken }));

test("unfinished work goes back to the same account only, and never after a sign-out", () => {
  const work = { userId: "ann", path: "/payroll/1/new", state: { rows: [] } };
  keepUnfinished(work);
  expect(unfinishedWork("ben")).toBeNull();
  noteSignIn("ann");
  expect(unfinishedWork("ann")).toEqual(work);
  // Ben's sign-in already drops Ann's work, so her return finds nothing.
  noteSignIn("ben");
  noteSignIn("ann");
  expect(unfinishedWork("ann")).toBeNull();

  noteSignOut();
  keepUnfinished(work);
  expect(unfinishedWork("ann")).toBeNull();
  noteSignIn("ann");
  storedToken.mockReturnValue("a.b.c");
  keepUnfinished(work);
  expect(unfinishedWork("ann")).toBeNull();
});

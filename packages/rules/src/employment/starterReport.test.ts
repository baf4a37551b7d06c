import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { expect, test } from "vitest";
import {
  decideStarters,
  type StarterEmployee,
  type StarterHistoryRow,
  startingPayrolls,
  type StarterPayroll,
} from "./starterReport.ts";

const ada: StarterEmployee = {
  _id: "ada",
  firstName: "Ada",
  lastName: "Low",
  starterType: { source: "checklist", letter: "B" },
  dateStarted: "2026-10-01",
};
const starter = { startDate: "2026-10-01", startDec: "B" } as const;
const payroll = (day: string, change: Partial<StarterPayroll> = {}): StarterPayroll => ({
  _id: day,
  employee: "ada",
  createdAt: `${day}T09:00:00Z`,
  payment: { paymentDate: day },
  starter,
  ...change,
});
const october = payroll("2026-10-28");
const november = payroll("2026-11-27");
const inRun = (other: StarterPayroll, submissionStatus?: SubmissionStatus): StarterHistoryRow => ({
  payroll: other,
  batch: { submissionStatus },
});

/** Each list that isn't empty, as "list: entries". */
function outcome(
  asked: StarterPayroll[],
  history: StarterHistoryRow[],
  change: Partial<StarterEmployee> = {},
): string {
  const decisions = decideStarters(asked, [{ ...ada, ...change }], history);
  const lists = Object.entries(decisions).map(([name, items]) => [name, [...items]] as const);
  return lists.flatMap(([name, items]) => (items[0] ? `${name}: ${items.join()}` : [])).join("; ");
}

const sameDay = payroll("2026-11-27", { _id: "later", createdAt: "2026-11-27T10:00:00Z" });
test.each<[string, StarterPayroll, StarterHistoryRow[], string]>([
  ["the first payroll", october, [inRun(october), inRun(november, "draft")], "emit: 2026-10-28"],
  ["an earlier draft", november, [inRun(october)], "earlierUnsent: Ada Low (2026-10-28)"],
  [
    "an earlier one rejected",
    november,
    [inRun(october, "rejected")],
    "earlierUnsent: Ada Low (2026-10-28)",
  ],
  [
    "an earlier one at HMRC",
    november,
    [inRun(october, "pending")],
    "inFlight: Ada Low (2026-10-28)",
  ],
  [
    "a later one at HMRC",
    october,
    [inRun(november, "submitting")],
    "inFlight: Ada Low (2026-11-27)",
  ],
  ["any one accepted", november, [inRun(october, "accepted")], ""],
  ["one made earlier that day", sameDay, [inRun(november)], "earlierUnsent: Ada Low (2026-11-27)"],
  ["one made later that day", november, [inRun(sameDay)], "emit: 2026-11-27"],
  [
    "somebody else's",
    october,
    [inRun(payroll("2026-10-01", { employee: "bob" }))],
    "emit: 2026-10-28",
  ],
])("beside %s", (_name, asked, history, expected) => {
  expect(outcome([asked], history)).toBe(expected);
});

test("starter values that changed since the payroll was created block the submission", () => {
  const changed = "changed: Ada Low (2026-10-28)";
  expect(outcome([october], [], { dateStarted: "2026-10-02" })).toBe(changed);
  expect(outcome([october], [], { studentLoan: "yes" })).toBe(changed);
  expect(outcome([october], [], { starterType: { source: "existing" } })).toBe(changed);
  // Made while she counted as brought over from other software.
  expect(outcome([payroll("2026-10-28", { starter: {} })], [])).toBe(changed);
});

test("an employee with no start to report is skipped without reading the history", () => {
  const old = { starterType: { source: "", letter: "B" } } as const;
  const bare = payroll("2026-10-28", { starter: undefined });
  expect(startingPayrolls([bare], [{ ...ada, ...old }])).toEqual([]);
  expect(outcome([october], [], { starterType: { ...ada.starterType, isSended: true } })).toBe("");
  expect(decideStarters([october], [], []).emit.size).toBe(0);
});

test("of two payrolls on one FPS the first carries the start", () => {
  const extra = payroll("2026-10-28", { _id: "extra", createdAt: "2026-10-28T10:00:00Z" });
  const own = [inRun(extra, "submitting"), inRun(october, "submitting")];
  expect(outcome([extra, october], own)).toBe("emit: 2026-10-28");
});

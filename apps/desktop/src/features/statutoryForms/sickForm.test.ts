import { expect, test } from "vitest";
import { absenceDraft, sickBreakdown, type SickForm } from "./sickForm.ts";

const MONDAY_TO_FRIDAY = [1, 2, 3, 4, 5];
const SEPTEMBER = { start: "2026-09-06", end: "2026-10-05" };
const PAYROLLS = [{ payment: { period: SEPTEMBER, weekdays: MONDAY_TO_FRIDAY } }];

test.each([
  ["by the working days of that time", {}, PAYROLLS, 3 / 5],
  ["by its own working days, if it has any", { pattern: [1, 2, 3, 4] }, PAYROLLS, 3 / 4],
  ["by today's, if no pay run has paid for that time", {}, [], 3 / 3],
])("the sick pay of an absence is shown %s", (_how, own, payrolls, shareOfWeek) => {
  const absence = { start: "2026-09-07", end: "2026-09-09", ...own };
  const breakdown = sickBreakdown({
    drafts: [{ ...absenceDraft(0, absence), manual: true, manualAwe: 600 }],
    pattern: [1, 2, 3],
    payrolls: payrolls as unknown as SickForm["payrolls"],
    today: "2026-10-20",
  });
  const [figures] = breakdown?.absences ?? [];
  const weeklyPence = (figures?.weeklyPounds ?? 0) * 100;
  expect(weeklyPence).toBeGreaterThan(0);
  expect(figures?.amountPence).toBe(Math.ceil(weeklyPence * shareOfWeek));
});

test("average earnings are only missing if the user wants to enter them", () => {
  const warningsFor = (manual: boolean) => {
    const draft = { ...absenceDraft(0, { start: "2026-09-07", end: "2026-09-09" }), manual };
    const form = { drafts: [draft], pattern: MONDAY_TO_FRIDAY, payrolls: [], today: "2026-10-20" };
    return sickBreakdown(form)?.warnings;
  };
  expect(warningsFor(false)).toEqual([]);
  expect(warningsFor(true)).toEqual(["SSP_AWE_MISSING"]);
});

test.each([
  ["without earnings", { start: "2027-01-12", end: "2027-01-12" }, null, false],
  ["to come, without a last day", { start: "2027-01-12", end: null }, 600, false],
  ["to come", { start: "2027-01-12", end: "2027-01-12" }, 600, true],
  ["without a last day", { start: "2026-12-28", end: null }, 600, true],
])(
  "a sickness %s: no sum is shown that the pay run wouldn't pay",
  (_which, days, pounds, isKnown) => {
    const awe = pounds && { num: pounds * 100, den: 1, pounds };
    const drafts = [{ ...absenceDraft(0, days), awe: awe as SickForm["drafts"][0]["awe"] }];
    const form = { drafts, pattern: MONDAY_TO_FRIDAY, payrolls: [], today: "2026-12-31" };
    const [figures] = sickBreakdown(form)?.absences ?? [];
    expect(figures?.isKnown).toBe(isKnown);
    expect((figures?.amountPence ?? 0) > 0).toBe(isKnown);
  },
);

/*
 * Checks how a sick record is prepared for storing, completed with its status flags and closed
 * again. The cases send raw input through one helper, which fills in a monthly paid employee, a
 * shared pay history and a fixed clock, so each case states just what differs. Accepted input is
 * compared with the record it yields, and refused input with its code and, where given, the
 * position of the absence. The last test feeds a prepared record into the completing step, since
 * the flags are derived there.
 */
import { expect, test } from "vitest";
import type { Employee } from "@quorvex/contracts/employee";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { closedSickRecord, completeSickRecord, prepareSickRecord } from "./sickRecord.ts";

const now = new Date("2026-08-26T09:00:00Z");
const PAID: [string, number][] = [
  ["2026-03-31", 2000],
  ["2026-04-30", 2000],
  ["2026-05-31", 2100],
  ["2026-06-30", 2200],
];
/**
 * Pounds become pence here: 2100 is stored as 210,000.
 */
const payments = PAID.map(([payday, pounds]): PaymentInHistory => {
  return { payday, niablePence: pounds * 100, extra: false, freq: "M1" };
});

/**
 * `payments` can only be an empty list, which `??` keeps because it isn't nullish; leaving it out
 * gives the shared history.
 */
function prepare(
  absences: unknown,
  more: { qualifyingDays?: unknown; employee?: Partial<Employee>; payments?: [] } = {},
) {
  const { employee, qualifyingDays } = more;
  return prepareSickRecord({
    employee: { payrollType: "M1", ...employee },
    input: { absences, qualifyingDays },
    payments: more.payments ?? payments,
    now,
  });
}

test("every absence gets the earnings at the start of its linked series", () => {
  // Sent latest first, to show that the result is sorted by start. The 40 clear days from 15 July
  // to 23 August are within the 56 that still link two absences, so both take their earnings at 13
  // July.
  const result = prepare([
    { start: "2026-08-24", end: "2026-08-26", payMode: "company", note: "x".repeat(600) },
    { start: "2026-07-13", end: "2026-07-14", ineligibleReason: "y".repeat(300), pattern: [] },
  ]);
  // The paydays of 31 May and 30 June count: 2100 + 2200 = 4300 pounds, and 4300 / 2 × 12 / 52 =
  // 496.15 a week.
  const earnings = {
    method: "monthly",
    criticalDate: "2026-07-13",
    relevantStart: "2026-05-01",
    earningsPence: 430_000,
    pounds: 496.15,
    computedAt: now,
  };
  expect(result).toEqual({
    ok: true,
    record: {
      qualifyingDays: [1, 2, 3, 4, 5],
      absences: [
        {
          start: "2026-07-13",
          end: "2026-07-14",
          payMode: "deduct",
          note: "",
          ineligibleReason: "y".repeat(200),
          awe: expect.objectContaining(earnings),
        },
        {
          start: "2026-08-24",
          end: "2026-08-26",
          payMode: "company",
          note: "x".repeat(500),
          ineligibleReason: null,
          awe: expect.objectContaining(earnings),
        },
      ],
    },
  });
});

// A stated figure is in pounds, so "312.5" gives 31,250 pence. A salary of 26,000 pounds gives
// 2,600,000 / 52 = 50,000 pence. With neither figure nor payments the record is refused.
test("manually entered earnings are kept, and the salary is used if there are no payments", () => {
  const july = { start: "2026-07-13", end: "" };
  expect(prepare([{ ...july, manualAwe: "312.5" }], { payments: [] })).toMatchObject({
    record: { absences: [{ end: null, awe: { num: 31_250, den: 1, method: "manual" } }] },
  });
  const employee = { fixedSalary: 26_000 };
  expect(prepare([july], { payments: [], employee })).toMatchObject({
    record: { absences: [{ awe: { num: 50_000, den: 1, method: "contractual" } }] },
  });
  expect(prepare([july], { payments: [] })).toMatchObject({
    refusal: { code: "SSP_AWE_NEEDED", index: 0, start: "2026-07-13" },
  });
});

const week = { start: "2026-07-13", end: "2026-07-20" };
// For an overlap the index counts in order of start: the week from 13 July moves to the front, so
// the absence of 18 July is number 1. The 101 equal weeks overlap too, but the refusal for their
// number comes first.
test.each<[string, unknown, object]>([
  [
    "an end before the start",
    [{ ...week, end: "2026-07-12" }],
    { code: "SSP_BAD_DATES", index: 0 },
  ],
  ["an end that is no date", [week, { ...week, end: "soon" }], { code: "SSP_BAD_DATES", index: 1 }],
  ["no start", [null], { code: "SSP_BAD_DATES" }],
  ["a weekday 9", [{ ...week, pattern: [1, 9] }], { code: "SSP_BAD_PATTERN", index: 0 }],
  ["a negative figure", [{ ...week, manualAwe: -1 }], { code: "SSP_BAD_AWE", index: 0 }],
  ["an overlap", [{ start: "2026-07-18" }, week], { code: "SSP_OVERLAP", index: 1 }],
  ["one shared day", [week, { start: "2026-07-20" }], { code: "SSP_OVERLAP" }],
  [
    "an open absence first",
    [{ start: "2026-07-13" }, { start: "2026-08-13" }],
    { code: "SSP_OVERLAP" },
  ],
  ["101 absences", Array.from({ length: 101 }, () => week), { code: "SSP_TOO_MANY" }],
])("refused: %s", (_what, absences, refusal) => {
  expect(prepare(absences)).toMatchObject({ ok: false, refusal });
});

// The week ends on 20 July, so a start on 21 July shares no day with it.
test("absences may follow each other day by day", () => {
  expect(prepare([week, { start: "2026-07-21", manualAwe: 100_000 }]).ok).toBe(true);
});

// A null on the right means a refusal. Only undefined keeps the stored days; null or an empty list
// counts as sent and is refused. Accepted days are sorted, without duplicates, and "1" becomes 1.
test.each([
  [[1, 9], null],
  [[], null],
  [null, null],
  ["1", null],
  [
    [5, 1, "1"],
    [1, 5],
  ],
  [undefined, [1, 3]],
])("the qualifying days %j are stored as %j", (qualifyingDays, stored) => {
  const employee = { statutorySickPay: { qualifyingDays: [1, 3] } };
  const result = prepare([], { qualifyingDays, employee });
  expect(result).toMatchObject(
    stored ? { record: { qualifyingDays: stored } } : { refusal: { code: "SSP_BAD_PATTERN" } },
  );
});

test("the status flags of the stored record are derived from its absences", () => {
  const result = prepare([week]);
  // The fallback only narrows the type: after a refusal its empty absences would fail the checks
  // on the marks below.
  const prepared = result.ok ? result.record : { qualifyingDays: [], absences: [] };
  const marks = { fpsStatus: true, indicator: "yes", startDate: week.start, endDate: week.end };
  expect(completeSickRecord(prepared, "2026-07-20")).toMatchObject({ status: true, ...marks });
  // The day after the last one ends the sickness, but `fpsStatus`, the indicator and the dates
  // stay, as they depend on there being absences, not on today.
  expect(completeSickRecord(prepared, "2026-07-21")).toMatchObject({ formStatus: false, ...marks });
  expect(closedSickRecord({ qualifyingDays: [1, 2, 3] }, "2026-07-20")).toEqual({
    qualifyingDays: [1, 2, 3],
    absences: [],
    status: false,
    formStatus: false,
    fpsStatus: false,
    indicator: "no",
    startDate: null,
    endDate: null,
  });
});

import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { LinkedPayment, NiRefundDue } from "@quorvex/contracts/niAggregation";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { describe, expect, test } from "vitest";
import { paidBefore, payFacts } from "../../../test/payFacts.ts";
import { extraPaymentInfo, openRunFlags } from "./runEligibility.ts";

const PAYDAY = "2026-10-26";
const LEFT = {
  leavingDate: "2026-08-31",
  finalPayDate: "2026-08-28",
  finalAccepted: true,
  leavingDateReported: true,
  leaverFpsAvailable: false,
};

/** A linked company has paid the same person. */
const linkedWith = (letter: string) => ({
  records: [{}],
  rows: [
    {
      rec: 0,
      paymentDate: "2026-10-12",
      period: { freq: "M1" as const },
      submissionStatus: "accepted",
      inPeriod: { nicEarnings: 1000, eeNIC: 0, erNIC: 87.45, letter },
    },
  ],
});
const LINKED = linkedWith("A");

const LEAVE = { status: true, startDate: "2026-10-26", finishDate: "2026-12-31" };

function paidOn(
  day: string,
  change: Partial<RecentPayroll> = {},
  payrollType: "M1" | "W1" | "IR" = "M1",
) {
  const { recentPayrolls } = paidBefore(payFacts({ payrollType }), [day, 2000]);
  return payFacts({
    recentPayrolls: recentPayrolls.map((payroll) => ({
      ...payroll,
      submissionStatus: "accepted",
      ...change,
    })),
  });
}

test.each<[string, PayrollCreateRow, boolean, object]>([
  ["a sound record", payFacts(), false, {}],
  ["no frequency", payFacts({ payrollType: undefined }), true, { payFrequencyMissing: true }],
  ["no tax code", payFacts({ taxCode: " " }), true, { taxCodeMissing: true }],
  ["a reported leaver without a tax code", payFacts({ taxCode: "", palInfo: LEFT }), false, {}],
  [
    "letter B, born a day too late",
    payFacts({ nicCategory: "B", gender: "female", dateOfBirth: "1961-04-06" }),
    true,
    { niLetterNotAllowed: "B" },
  ],
  [
    "a weekly payment inside the month",
    paidOn("2026-10-16", {}, "W1"),
    true,
    { openPayrollBatch: { submissionStatus: "accepted" } },
  ],
  ["only an extra payment in the period", paidOn("2026-10-16", { supplementary: true }), false, {}],
  [
    "a later payment in the tax year",
    paidOn("2026-11-27"),
    true,
    { laterPaymentDate: "2026-11-27" },
  ],
])("eligibility with %s", (_case, facts, hasOpenPayrollThisPeriod, flags) => {
  expect(openRunFlags(facts, PAYDAY)).toMatchObject({ hasOpenPayrollThisPeriod, ...flags });
});

test("a director whose own letter has changed is refused beside pay at a linked company", () => {
  const director = { jobTitle: "Director", director: { code: "AN" } } as const;
  const blockWith = (letter: string) => {
    const now = { ...director, nicCategory: letter, niLinked: linkedWith(letter) };
    return openRunFlags({ ...paidOn("2026-09-28"), ...now }, PAYDAY).aggBlock;
  };
  expect(blockWith("A")).toBeNull();
  expect(blockWith("C")).toBe("AGG_DIRECTOR_LETTERS");
});

test.each<[string, PayrollCreateRow]>([
  ["ok", paidOn("2026-10-16")],
  ["notNeeded", paidOn("2026-09-28")],
  ["laterPayroll", paidOn("2026-10-30")],
  ["openRun", paidOn("2026-10-16", { submissionStatus: "pending" })],
  ["changeBack", paidOn("2026-10-16", {}, "W1")],
  ["changeBack", paidOn("2026-10-16", {}, "IR")],
  ["changeBack", { ...paidOn("2026-10-16"), payrollType: "W1" }],
  ["multiPeriod", paidOn("2026-10-16", { periodsCovered: 2 })],
  ["noBasis", paidOn("2026-10-16", { inPeriod: undefined })],
  ["noBasis", paidOn("2026-10-16", { taxDeducted: undefined })],
  ["statutory", { ...paidOn("2026-10-16"), statutoryMaternityPay: LEAVE }],
  ["director", { ...paidOn("2026-10-16"), jobTitle: "Director", director: { code: "AN" } }],
  ["basisChanged", paidOn("2026-10-16", { basisNonCumulative: false })],
  ["letters", { ...paidOn("2026-10-16"), nicCategory: "F" }],
  ["ok", { ...paidOn("2026-10-16"), niLinked: LINKED }],
  ["ok", { ...paidOn("2026-10-16"), nicCategory: "C" }],
  ["linkedLetter", { ...paidOn("2026-10-16"), nicCategory: "C", niLinked: LINKED }],
])("an extra payment: %s", (reason, facts) => {
  expect(extraPaymentInfo(facts, PAYDAY)).toEqual({ ok: reason === "ok", reason });
});

describe("an NI refund that is owed", () => {
  const owed = (employee: number, from: Day, to: Day): NiRefundDue => ({
    employee,
    employer: 0,
    from,
    to,
  });
  const OCTOBER = owed(106.84, "2026-10-26", "2026-11-01");
  const rowOn = (paymentDate: Day, refundDue?: NiRefundDue): LinkedPayment => ({
    rec: 0,
    paymentDate,
    period: { freq: "W1" },
    submissionStatus: "accepted",
    inPeriod: { nicEarnings: 100, eeNIC: 0, erNIC: 0, studentLoan: 0, pgLoan: 0, letter: "A" },
    ...(refundDue && { refundDue }),
  });
  const refundOn = (payDay: Day, facts: PayrollCreateRow, ...rows: LinkedPayment[]) =>
    openRunFlags({ ...facts, niLinked: { records: [{}], rows } }, payDay).niRefundDue ?? null;

  test("is named in every run until a salary is dated after its period", () => {
    const paid = paidOn("2026-10-28");
    const row = rowOn("2026-10-30", OCTOBER);
    const days = { ...OCTOBER, from: "2026-10-28" };
    for (const payDay of ["2026-10-30", "2026-11-27", "2027-03-26"])
      expect(refundOn(payDay, paid, row)).toEqual(days);
    expect(refundOn("2027-04-30", paid, row)).toBeNull();
    const week = owed(126.84, "2026-11-02", "2026-11-08");
    const untilMonthEnd = { ...week, from: "2026-11-03", to: "2026-11-05" };
    expect(refundOn("2026-11-27", paidOn("2026-11-03"), rowOn("2026-11-04", week))).toEqual(
      untilMonthEnd,
    );
    const later = paidBefore(paid, ["2026-11-27", 2000]);
    expect(refundOn("2026-12-18", later, row)).toBeNull();
  });

  test("is the first of several, as its last payment says", () => {
    const weekly = paidOn("2026-10-14", {}, "W1");
    const facts = { ...weekly, payrollType: "W1" as const };
    const rows = [
      rowOn("2026-10-15", owed(30, "2026-10-12", "2026-10-18")),
      rowOn("2026-10-16", owed(20, "2026-10-12", "2026-10-18")),
      rowOn("2026-10-23", owed(5, "2026-10-19", "2026-10-25")),
    ];
    expect(refundOn("2026-10-21", facts, ...rows)).toEqual(owed(20, "2026-10-14", "2026-10-18"));
    const settled = rowOn("2026-10-16", owed(0, "2026-10-12", "2026-10-18"));
    expect(refundOn("2026-10-21", facts, ...rows.slice(0, 1), settled)).toBeNull();
  });

  test.each<[string, PayrollCreateRow]>([
    ["has left", { ...paidOn("2026-10-28"), palInfo: LEFT }],
    ["is on leave", { ...paidOn("2026-10-28"), statutoryMaternityPay: LEAVE }],
    ["has another letter now", { ...paidOn("2026-10-28"), nicCategory: "C" }],
    ["waits for HMRC", paidOn("2026-10-28", { submissionStatus: "pending" })],
    ["is worked out alone", { ...paidOn("2026-10-28"), niAggregationOff: { reason: "Two sites" } }],
  ])("isn't named if the person %s, because no extra payment can refund it", (_, facts) => {
    expect(refundOn("2026-11-27", facts, rowOn("2026-10-30", OCTOBER))).toBeNull();
  });
});

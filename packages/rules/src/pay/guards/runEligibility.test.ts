import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { expect, test } from "vitest";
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

const LEAVE = { status: true, startDate: "2026-10-26", finishDate: "2026-12-31" };

function paidOn(day: string, change: Partial<RecentPayroll> = {}, payrollType: "M1" | "W1" = "M1") {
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

test.each<[string, PayrollCreateRow]>([
  ["ok", paidOn("2026-10-16")],
  ["notNeeded", paidOn("2026-09-28")],
  ["laterPayroll", paidOn("2026-10-30")],
  ["openRun", paidOn("2026-10-16", { submissionStatus: "pending" })],
  ["freqChanged", paidOn("2026-10-16", {}, "W1")],
  ["multiPeriod", paidOn("2026-10-16", { periodsCovered: 2 })],
  ["noBasis", paidOn("2026-10-16", { inPeriod: undefined })],
  ["noBasis", paidOn("2026-10-16", { taxDeducted: undefined })],
  ["statutory", { ...paidOn("2026-10-16"), statutoryMaternityPay: LEAVE }],
  ["director", { ...paidOn("2026-10-16"), jobTitle: "Director", director: { code: "AN" } }],
  ["basisChanged", paidOn("2026-10-16", { basisNonCumulative: false })],
  ["letters", { ...paidOn("2026-10-16"), nicCategory: "F" }],
])("an extra payment: %s", (reason, facts) => {
  expect(extraPaymentInfo(facts, PAYDAY)).toEqual({ ok: reason === "ok", reason });
});

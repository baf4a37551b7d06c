import { describe, expect, test } from "vitest";
import type { Payroll } from "@quorvex/contracts/payroll";
import { leaverFpsState, leaverInfoOf, type LeaverRow, leaverRowOf } from "./leaverFps.ts";

const row = (paymentDate: string, change: Partial<LeaverRow> = {}): LeaverRow => ({
  payrollId: paymentDate,
  paymentDate,
  createdAt: `${paymentDate}T09:00:00Z`,
  pmtAfterLeaving: false,
  leaverOnly: false,
  leavingDateReported: false,
  submissionStatus: "accepted",
  oneOff: false,
  ...change,
});
const leftOn = (day: string) => ({
  leavingDetails: { status: true, dateOfLeaving: new Date(`${day}T00:00:00Z`) },
});
const reported = { leavingDateReported: true };
const rejected = { submissionStatus: "rejected" } as const;
const march = row("2027-03-26");

describe("a leaver-only FPS", () => {
  test.each<[string, LeaverRow[], string, string]>([
    ["2027-04-10", [march], "2027-03-10", "LEAVER_FPS_TOO_EARLY"],
    ["2027-04-10", [march], "2027-03-11", "nextYear 2027-03-26"],
    ["2027-03-31", [row("2027-02-26"), march], "2027-04-01", "sameYear 2027-03-26"],
    [
      "2027-03-31",
      [march, row("2027-03-26", { createdAt: "2027-03-27" })],
      "2027-04-01",
      "sameYear 2027-03-26",
    ],
    ["2027-03-31", [row("2027-03-26", reported)], "2027-04-01", "LEAVER_FPS_NOT_NEEDED"],
    [
      "2027-03-31",
      [row("2027-03-26", { ...reported, ...rejected })],
      "2027-04-01",
      "LEAVER_FPS_PREV_NOT_ACCEPTED",
    ],
    [
      "2027-03-31",
      [row("2027-02-26"), row("2027-03-26", { submissionStatus: "ready" })],
      "2027-04-01",
      "LEAVER_FPS_PREV_NOT_ACCEPTED",
    ],
    [
      "2027-03-31",
      [row("2027-02-26"), row("2027-03-26", rejected)],
      "2027-04-01",
      "LEAVER_FPS_PREV_NOT_ACCEPTED",
    ],
    ["2027-05-31", [row("2027-03-26", rejected)], "2027-04-01", "LEAVER_FPS_TOO_EARLY"],
    [
      "2027-03-31",
      [row("2027-04-02", { pmtAfterLeaving: true })],
      "2027-04-03",
      "LEAVER_FPS_NO_PAYROLL",
    ],
  ])("left on %s, paid %j, asked on %s: %s", (day, rows, today, answer) => {
    const state = leaverFpsState({ employee: leftOn(day), rows, today });
    expect(state.code ?? `${state.mode} ${state.last.paymentDate}`).toBe(answer);
  });

  test("is refused for an employee who isn't marked as a leaver", () => {
    const facts = {
      employee: { leavingDetails: { status: false } },
      rows: [march],
      today: "2027-04-01",
    };
    expect(leaverFpsState(facts)).toEqual({ code: "LEAVER_NOT_MARKED" });
    expect(leaverInfoOf(facts)).toBeNull();
  });

  test("lists show which payroll reported the leaving, or that one can", () => {
    const employee = leftOn("2027-03-31");
    const today = "2027-04-20";
    const final = row("2027-03-26", { ...reported, submissionStatus: "pending" });
    const after = row("2027-04-10", { ...reported, pmtAfterLeaving: true });
    expect(leaverInfoOf({ employee, rows: [final, after], today })).toEqual({
      leavingDateReported: true,
      leaverFpsAvailable: false,
      palInfo: {
        leavingDate: "2027-03-31",
        finalPayDate: "2027-03-26",
        finalAccepted: false,
        leavingDateReported: true,
        leaverFpsAvailable: false,
      },
    });
    expect(leaverInfoOf({ employee, rows: [march], today })).toMatchObject({
      leavingDateReported: false,
      leaverFpsAvailable: true,
      palInfo: { finalPayDate: null },
    });
  });

  test("a payroll reports the leaving unless the date is deferred or the payment is a one-off", () => {
    const payroll = (payFreq: "M1" | "IO", leavingDateDeferred?: boolean) => ({
      _id: { toHexString: () => "a1" },
      payment: { paymentDate: "2027-03-26", payFreq } satisfies Payroll["payment"],
      leavingDetails: { dateOfLeaving: "2027-04-10", leavingDateDeferred },
      createdAt: "2027-03-26T09:00:00Z",
    });
    expect(leaverRowOf(payroll("M1"), {})).toEqual({
      ...march,
      payrollId: "a1",
      leavingDateReported: true,
      submissionStatus: null,
    });
    expect(leaverRowOf(payroll("M1", true), {}).leavingDateReported).toBe(false);
    expect(leaverRowOf(payroll("IO"), {})).toMatchObject({
      leavingDateReported: false,
      oneOff: true,
    });
  });
});

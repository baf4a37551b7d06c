import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { paidBefore, payEntry, payFacts } from "../../../test/payFacts.ts";
import { rowRefusal } from "./rowGuards.ts";
import { takenBy, takenPeriodRefusal } from "./takenPeriod.ts";

const today = "2026-10-20";

describe("rows refused before calculation", () => {
  const refusalOf = (change: Partial<PayrollCreateRow>, entry: Partial<PayRunEntry> = {}) =>
    rowRefusal(payFacts(change), { ...payEntry("2026-10-28", 3_000), ...entry }, today);
  const frequency = { to: "M1", effectiveFrom: "2026-11-06" } as const;
  const change = { ...frequency, from: "W1", gapDays: 0, changedAt: "2026-10-01" } as const;
  const additionalFields = { bonus: 1, studentLoan: 100 };

  test.each<[string, number, Partial<PayrollCreateRow>, Partial<PayRunEntry>, object]>([
    ["ADDITIONAL_FIELD_UNKNOWN", 400, {}, { additionalFields }, { field: "studentLoan" }],
    ["PAY_FREQUENCY_MISSING", 409, { payrollType: undefined }, {}, {}],
    [
      "TAX_CODE_REQUIRED",
      409,
      { taxCode: " " },
      {},
      { messageEn: expect.stringContaining("Ada Low:") },
    ],
    ["NI_LETTER_NOT_ALLOWED", 400, { nicCategory: "B" }, {}, {}],
    ["GENDER_REQUIRED", 409, { gender: undefined }, {}, {}],
    [
      "FIRST_PERIOD_NOT_REACHED",
      409,
      { payrollTypeHistory: [change] },
      {},
      { data: { employeeId: "ada", effectiveFrom: "2026-11-06" } },
    ],
  ])("%s", (code, status, facts, entry, told) => {
    expect(refusalOf(facts, entry)).toMatchObject({
      status,
      body: { success: false, code, details: { employee: "Ada Low", employeeId: "ada" }, ...told },
    });
  });

  test("before a new frequency starts, an extra payment can be added to a period that was paid at the same one", () => {
    const extra = { paymentDate: "2026-10-30", supplementary: true };
    const weekly = paidBefore(payFacts({ payrollType: "W1" }), ["2026-10-28", 700]);
    const { recentPayrolls } = paidBefore(payFacts(), ["2026-10-28", 3_000]);
    const toMonthly = { payrollTypeHistory: [change] };
    expect(refusalOf({ ...toMonthly, recentPayrolls }, extra)).toBeNull();
    const refused = { body: { code: "FIRST_PERIOD_NOT_REACHED" } };
    for (const paid of [weekly.recentPayrolls, []])
      expect(refusalOf({ ...toMonthly, recentPayrolls: paid }, extra)).toMatchObject(refused);
  });

  test("an ordinary row is accepted; a payday before a later payroll of its tax year is refused", () => {
    expect(refusalOf({})).toBeNull();
    const now = paidBefore(payFacts(), ["2026-10-28", 3_000]);
    const before = rowRefusal(now, payEntry("2026-09-30", 3_000), today);
    expect(before).toMatchObject({ status: 409, body: { code: "LATER_PAYROLL_EXISTS" } });
    expect(rowRefusal(now, payEntry("2026-10-28", 3_000), today)).toBeNull();
    expect(rowRefusal(now, payEntry("2026-03-31", 3_000), today)).toBeNull();
  });
});

describe("leavers", () => {
  const leavingDetails = { status: true, dateOfLeaving: "2026-11-20" };
  const palInfo = {
    leavingDate: "2026-11-20",
    finalPayDate: "2026-10-23",
    finalAccepted: true,
    leavingDateReported: true,
    leaverFpsAvailable: false,
  };
  const unreported = { ...palInfo, leavingDateReported: false };
  const pal = { paymentAfterLeaving: { type: "regular" } };

  test.each<[string, string, object, object, string | null]>([
    ["an ordinary row once the leaving was reported", "2026-11-13", palInfo, {}, "PAL_REQUIRED"],
    ["the same as a payment after leaving", "2026-11-13", palInfo, pal, null],
    ["one in the period of the final payment", "2026-10-30", palInfo, pal, "PAL_SAME_PERIOD"],
    [
      "one that HMRC is still asked about",
      "2026-11-13",
      { ...palInfo, finalAccepted: false },
      pal,
      "PAL_FINAL_NOT_ACCEPTED",
    ],
    ["one without a reported leaving", "2026-11-13", unreported, pal, "PAL_NO_FINAL"],
    ["an ordinary row before the leaving was reported", "2026-11-13", unreported, {}, null],
    [
      "a final payment too long before the leaving date",
      "2026-11-13",
      unreported,
      { finalPayment: true },
      "FINAL_PAYMENT_LEAVING_TOO_FAR",
    ],
  ])("%s", (_name, payDay, info, entry, code) => {
    const now = paidBefore(payFacts(), ["2026-10-23", 3_000]);
    const facts = { ...now, leavingDetails, palInfo: { ...palInfo, ...info } };
    const refusal = rowRefusal(facts, payEntry(payDay, 100, entry), today);
    expect(refusal?.body.code ?? null).toBe(code);
  });
});

describe("a pay period that was paid already", () => {
  const weekly = paidBefore(payFacts({ payrollType: "W1" }), ["2026-10-23", 700]);

  test("is taken at every frequency, except for payments without a schedule", () => {
    expect(takenBy({ ...weekly, payrollType: "M1" }, "2026-10-30")?._id).toBe("paid-2026-10-23");
    expect(takenBy({ ...weekly, payrollType: "M1" }, "2026-11-06")).toBeNull();
    expect(takenBy({ ...weekly, payrollType: "IR" }, "2026-10-23")).toBeNull();
  });

  test("is also taken by a payment for missed periods, but never by an extra payment", () => {
    const [payroll] = weekly.recentPayrolls;
    if (!payroll) throw new Error("nothing was paid");
    const coveredRange = { start: "2026-10-05", end: "2026-10-25" };
    const covering = { ...payroll, payment: { ...payroll.payment, coveredRange } };
    expect(takenBy({ ...weekly, recentPayrolls: [covering] }, "2026-10-09")).toBe(covering);
    const extra = { ...payroll, supplementary: true };
    expect(takenBy({ ...weekly, recentPayrolls: [extra] }, "2026-10-23")).toBeNull();
  });

  test("the refusal lists each employee with the dates already paid", () => {
    const run = { batchObjectId: "1", batchId: "PR-1", period: "2026-10-06..2026-11-05" };
    const { en } = takenPeriodRefusal([
      { ...run, employeeId: "ada", employeeName: "Ada Low" },
      { ...run, employeeId: "bo", employeeName: "Bo / Hill" },
    ]);
    expect(en).toContain("Ada Low (2026-10-06..2026-11-05), Bo/Hill (");
  });
});

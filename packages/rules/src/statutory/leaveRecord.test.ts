/*
 * Checks which leave records are stored or refused when a client changes them, and which earnings
 * a pay run later fills in. Most tests start from one valid maternity request, replace a few of
 * its fields through `write`, and compare either the stored record or the refusal code. The later
 * groups add payrolls that already paid days of the leave, since these lock the start date and
 * freeze the earnings. The pay run tests call `leavesToFinalise` to select leaves and
 * `finalisePending` to get only the earnings that changed. Dates are fixed, so the results don't
 * depend on the clock.
 */
import { describe, expect, test } from "vitest";
import type { Employee, LeaveEarnings, StatutoryLeaveRecord } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { config } from "../taxYear/taxYearConfig.ts";
import { northernIrelandProblem } from "./bereavementDetails.ts";
import { applyStatutoryInput, closedLeaveRecord, type LeaveWrite } from "./leaveRecord.ts";
import type { PaymentInHistory } from "./paymentHistory.ts";
import { finalisePending, leavesToFinalise } from "./pendingEarnings.ts";
import { ratesFromConfigs } from "./statutoryRates.ts";

/**
 * The rates come from the real tax year configuration, so the limit of 12,900 pence expected below
 * has to match it.
 */
const rates = ratesFromConfigs(config);
const now = new Date("2026-10-28T09:00:00Z");

function monthly(pounds: number, ...paydays: Day[]): PaymentInHistory[] {
  return paydays.map((payday) => {
    return { payday, niablePence: Math.round(pounds * 100), extra: false, freq: "M1" };
  });
}

/**
 * For a relevant date of 10 January 2027 only the August and September paydays fall in the
 * relevant period. The earlier two are needed to find where that period begins.
 */
const PAYMENTS = monthly(2500, "2026-06-26", "2026-07-28", "2026-08-28", "2026-09-28");

/**
 * The merge is shallow: a test that passes `input` replaces all of it and has to repeat
 * `relevantDate` if the case needs one. The row without an HMRC date relies on this.
 */
function write(change: Partial<LeaveWrite>) {
  return applyStatutoryInput({
    type: "smp",
    employee: { payrollType: "M1" },
    record: { status: true, startDate: "2026-11-02" },
    input: { relevantDate: "2027-01-10" },
    recentPayrolls: [],
    payments: PAYMENTS,
    rates,
    today: "2026-10-28",
    now,
    ...change,
  });
}

/**
 * Gives successes and refusals one string form, so that a single table can list both.
 */
function codeOf(result: ReturnType<typeof write>) {
  return result.ok ? "stored" : result.refusal.code;
}

describe("the earnings that a leave is stored with", () => {
  test("are worked out once the appropriate date has come", () => {
    // 4 October is 14 weeks before 10 January 2027, and the first day on which the earnings can be
    // final. The period runs from the day after the July payday to the September payday: 2 ×
    // £2,500 = £5,000, and £5,000 × 6 / 52 = £576.92 a week.
    const stored = write({ today: "2026-10-04" });
    expect(stored).toMatchObject({ ok: true, pending: false });
    expect(stored.ok && stored.record.awe).toMatchObject({
      pounds: 576.92,
      method: "monthly",
      appropriateDate: "2026-10-04",
      relevantStart: "2026-07-29",
      relevantEnd: "2026-09-28",
      earningsPence: 500_000,
      lelWeeklyPence: 12_900,
      eligible: true,
      warnings: [],
      computedAt: now,
    });
    // One day earlier another payday could still fall in the period, so the leave is stored
    // without earnings and marked as pending.
    const pending = write({ today: "2026-10-03" });
    expect(pending).toMatchObject({ pending: true, record: { awe: null, awePending: true } });
    // A figure that the user enters needs no relevant period, so it is stored even before the
    // appropriate date. The text "312.50" becomes 31,250 pence.
    const manual = write({
      today: "2026-10-03",
      input: { relevantDate: "2027-01-10", manualAwe: "312.50" },
    });
    expect(manual).toMatchObject({ record: { awe: { num: 31_250, den: 1, method: "manual" } } });
  });

  // The limit itself is enough: 2 × 55,900 × 6 / 52 is exactly 12,900 pence a week, while 2 ×
  // 55,895 gives about 12,898.8 and is refused. The last two rows have no payments and are still
  // stored, because a leave that is switched off returns before any earnings are computed.
  test.each<[string, Partial<LeaveWrite>, string]>([
    ["no HMRC date", { input: { manualAwe: 500 } }, "STATUTORY_RELEVANT_DATE_REQUIRED"],
    ["no earlier pay", { payments: [] }, "STATUTORY_AWE_NEEDED"],
    ["a penny too little", { payments: PAYMENTS.map(lower(55_895)) }, "STATUTORY_BELOW_LEL"],
    ["exactly the limit", { payments: PAYMENTS.map(lower(55_900)) }, "stored"],
    ["a leave that is off", { record: { status: false }, payments: [] }, "stored"],
    ["no record before", { record: null, payments: [] }, "stored"],
  ])("%s: %s", (_what, change, code) => {
    expect(codeOf(write(change))).toBe(code);
  });

  test("an estimate from the first pay here can't refuse a leave, and a figure from GOV.UK can", () => {
    const employee = { payrollType: "M1", dateStarted: "2019-05-01" } as const;
    // One payment of £300 is about £69.23 a week, below the limit. The employee started in 2019,
    // so this short history may not show the real earnings, and the user is asked for a figure
    // instead of being told that there is no entitlement.
    const payments = monthly(300, "2026-09-28");
    expect(codeOf(write({ employee, payments }))).toBe("STATUTORY_AWE_NEEDED");
    const typed = (manualAwe: number) =>
      codeOf(write({ employee, payments, input: { relevantDate: "2027-01-10", manualAwe } }));
    expect([typed(242.31), typed(90)]).toEqual(["stored", "STATUTORY_BELOW_LEL"]);
  });

  test("the refusal below the limit names both figures", () => {
    // The unrounded average is compared with the limit, and the refusal carries the rounded pounds
    // for display.
    expect(write({ payments: PAYMENTS.map(lower(55_895)) })).toMatchObject({
      awe: { pounds: 128.99, lelWeeklyPence: 12_900 },
    });
  });
});

/**
 * Keeps the paydays and replaces only the amounts, so the relevant period stays the same and just
 * the average moves.
 */
function lower(niablePence: number) {
  return (payment: PaymentInHistory) => ({ ...payment, niablePence });
}

// A null in the last column means that the input is refused. The rows fix these rules: an empty
// basis means birth, a basis or `sameAs` is accepted only for certain types, manual earnings run
// up to 100,000 inclusive, and a date has to exist in the calendar. "1.005" has to round to 1.01,
// although 1.005 × 100 is slightly less than 100.5 in floating point.
test.each<[LeaveWrite["type"], LeaveWrite["input"], StatutoryLeaveRecord | null]>([
  ["spp", { basis: "" }, { basis: "birth" }],
  ["spp", { basis: "adoption" }, { basis: "adoption" }],
  ["spp", { basis: "other" }, null],
  ["smp", { basis: "birth" }, null],
  ["sncp", { sameAs: null }, { sameAs: "" }],
  ["sncp", { sameAs: "shpp" }, null],
  ["smp", { sameAs: "smp" }, null],
  ["smp", { manualAwe: -1 }, null],
  ["smp", { manualAwe: 100_000.01 }, null],
  ["smp", { manualAwe: 100_000 }, { manualAwe: 100_000 }],
  ["smp", { manualAwe: "1.005" }, { manualAwe: 1.01 }],
  ["smp", { manualAwe: "" }, { manualAwe: null }],
  ["smp", { relevantDate: "soon" }, null],
  ["smp", { relevantDate: "2026-02-30" }, null],
  ["smp", { relevantDate: "2027-01-10T00:00:00.000Z" }, { relevantDate: "2027-01-10" }],
  ["smp", { paidBefore: "" }, { relevantDate: "2026-12-01", paidBefore: null }],
])("%s with %j is stored as %j", (type, input, stored) => {
  // The leave is off, so no earnings are computed and a refusal can only come from reading the
  // input. The two stored dates let the last row show that an empty field clears its own value and
  // leaves the other one alone.
  const record = { status: false, relevantDate: "2026-12-01", paidBefore: "2026-11-30" };
  const result = write({ type, input, record });
  const refusal = { code: "STATUTORY_INPUT_INVALID" };
  expect(result).toMatchObject(stored ? { ok: true, record: stored } : { ok: false, refusal });
});

describe("once days of a leave are paid", () => {
  // The child is recognised by the appropriate date, not by the date entered: a match on Wednesday
  // 9 September gives the key 13 September. The second date leads to another key and so to another
  // child.
  const first = { relevantDate: "2026-09-09", childKey: "2026-09-13" };
  const second = { relevantDate: "2026-10-14" };
  // This payroll has no payment date, so it can't count as paid ahead of the leave, and for the
  // same child any other start is locked.
  const recentPayrolls = [
    {
      statutoryPaid: {
        spp: {
          leaveStart: "2026-09-14",
          from: "2026-09-14",
          to: "2026-09-20",
          pence: 19_432,
          childKey: first.childKey,
        },
      },
    },
  ];

  // For another child the last paid day is still taken: 20 September is refused, 19 October is
  // not. Switching the leave off doesn't get round the lock, because the lock is checked before
  // the status.
  test.each([
    ["the same start", "2026-09-14", first, true, "stored"],
    ["another start for the same child", "2026-10-19", first, true, "STATUTORY_START_LOCKED"],
    ["the same, switched off", "2026-10-19", first, false, "STATUTORY_START_LOCKED"],
    ["a start within the paid days", "2026-09-20", second, true, "STATUTORY_START_LOCKED"],
    ["a later start for another child", "2026-10-19", second, true, "stored"],
  ])("%s", (_what, startDate, { relevantDate }, status, code) => {
    const record = { status, startDate, basis: "adoption" } as const;
    const change = { type: "spp", record, input: { relevantDate }, recentPayrolls } as const;
    expect(codeOf(write(change))).toBe(code);
    // The stored record may have been reset since: the payroll tells which child it was.
    const employee = { payrollType: "M1", statutoryPaternityPay: closedLeaveRecord("spp", record) };
    expect(codeOf(write({ ...change, employee: employee as Employee }))).toBe(code);
  });

  test("the stored earnings don't change, unless the user enters a figure", () => {
    // £400 differs from the £576.92 that the payments would give, so the result shows whether the
    // earnings were kept or computed again.
    const awe = { num: 40_000, den: 1, method: "monthly", eligible: true } as const;
    const record = { status: true, startDate: "2026-09-14", basis: "adoption", awe } as never;
    const change = { type: "spp", record, recentPayrolls } as const;
    const input = { relevantDate: first.relevantDate };
    expect(write({ ...change, input })).toMatchObject({ record: { awe } });
    const manual = write({ ...change, input: { ...input, manualAwe: 450 } });
    expect(manual).toMatchObject({ record: { awe: { num: 45_000, method: "manual" } } });
    // Without the payroll nothing is paid, so the same request replaces the stored £400 by the
    // computed figure.
    const unpaid = write({ ...change, input, recentPayrolls: [] });
    expect(unpaid).toMatchObject({ record: { awe: { pounds: 576.92 } } });
  });
});

describe("a leave that a payday before its first day has paid", () => {
  const child = "2026-09-13";
  const paid = (paymentDate: Day, leaveStart: Day, to: Day) => ({
    paymentDate,
    statutoryPaid: { smp: { leaveStart, from: leaveStart, to, pence: 100, childKey: child } },
  });
  // The payday of 30 November lies before the first day and already pays up to 5 December. Such a
  // payment can't show that the leave has begun, so the start may still move later.
  const ahead = paid("2026-11-30", "2026-12-01", "2026-12-05");
  const awe = { num: 40_000, den: 1, method: "monthly", eligible: true, appropriateDate: child };
  const move = (startDate: Day, recentPayrolls: LeaveWrite["recentPayrolls"]) =>
    write({
      record: { status: true, startDate, awe } as StatutoryLeaveRecord,
      // Its appropriate date is 13 September.
      input: { relevantDate: "2026-12-20" },
      recentPayrolls,
      today: "2026-12-09",
    });

  // The limits are strict: a payday on the first day itself locks the start. In the last row only
  // payrolls with the latest paid start, 8 December, are looked at, and the one of 31 December is
  // not before it. The second move is allowed because its start is compared with the payroll, not
  // with the stored record.
  test.each<[string, Day, LeaveWrite["recentPayrolls"], string]>([
    ["after the paid days", "2026-12-08", [ahead], "stored"],
    ["within the paid days", "2026-12-03", [ahead], "stored"],
    ["to an earlier day", "2026-11-28", [ahead], "STATUTORY_START_LOCKED"],
    [
      "after a payday on the first day",
      "2026-12-08",
      [paid("2026-12-01", "2026-12-01", "2026-12-05")],
      "STATUTORY_START_LOCKED",
    ],
    ["a second time", "2026-12-10", [ahead], "stored"],
    [
      "once the new first day was paid",
      "2026-12-10",
      [ahead, paid("2026-12-31", "2026-12-08", "2027-01-05")],
      "STATUTORY_START_LOCKED",
    ],
  ])("can move its start: %s", (_when, startDate, recentPayrolls, code) => {
    const result = move(startDate, recentPayrolls);
    expect(codeOf(result)).toBe(code);
  });

  // The new start lies after the paid days, so the payroll is matched by its child key and the
  // earnings' appropriate date, both 13 September.
  test("and keeps the earnings by which it was paid", () => {
    expect(move("2026-12-08", [ahead])).toMatchObject({ record: { awe } });
  });
});

describe("before a pay run", () => {
  const input = { payments: PAYMENTS, rates, today: "2026-10-28", now };
  const record = {
    status: true,
    startDate: "2026-11-02",
    relevantDate: "2027-01-10",
    awe: null,
    awePending: true,
  };

  // Uses the same boundary as a client's write: the leave is left alone on 3 October and selected
  // on 4 October.
  test("only leaves whose relevant period is over are worked out", () => {
    const employee = { statutoryMaternityPay: record };
    expect(leavesToFinalise(employee, [], "2026-10-03")).toEqual([]);
    expect(leavesToFinalise(employee, [], "2026-10-04")).toEqual(["smp"]);
    expect(leavesToFinalise({}, [], "2026-10-04")).toEqual([]);
  });

  test("an unpaid leave's earnings are recalculated to include a payday entered since", () => {
    const employee = { statutoryMaternityPay: record };
    const { statutoryMaternityPay: awe } = finalisePending(["smp"], { ...input, employee });
    expect(awe).toMatchObject({ pounds: 576.92, eligible: true });
    const known = { statutoryMaternityPay: { ...record, awe: awe! } };
    // An unpaid leave is selected again even though it has earnings. The next call returns an
    // empty object because nothing changed, so a caller has nothing to store.
    expect(leavesToFinalise(known, [], "2026-10-28")).toEqual(["smp"]);
    expect(finalisePending(["smp"], { ...input, employee: known })).toEqual({});
    // A payday on 2 October still lies before the appropriate date of 4 October, so it becomes the
    // new end of the period.
    const more = [...PAYMENTS, ...monthly(900, "2026-10-02")];
    const changed = finalisePending(["smp"], { ...input, employee: known, payments: more });
    expect(changed.statutoryMaternityPay).toMatchObject({ relevantEnd: "2026-10-02" });
    // Once a payroll has paid days from this start, the leave is no longer selected and its
    // earnings stay as they are.
    const paid = { leaveStart: "2026-11-02", from: "2026-11-02", to: "2026-11-05" };
    const recent = [{ statutoryPaid: { smp: { ...paid, pence: 1, childKey: null } } }];
    expect(leavesToFinalise(known, recent, "2026-10-28")).toEqual([]);
  });

  // A client's write would refuse both cases. Here low earnings are stored with `eligible: false`,
  // and without payments no entry is returned.
  test("earnings below the limit are stored, unknown ones leave the record as it is", () => {
    const employee = { statutoryMaternityPay: record };
    const low = finalisePending(["smp"], {
      ...input,
      employee,
      payments: PAYMENTS.map(lower(100)),
    });
    expect(low.statutoryMaternityPay).toMatchObject({ eligible: false });
    expect(finalisePending(["smp"], { ...input, employee, payments: [] })).toEqual({});
  });

  test("an estimate that was stored as too low is asked for again, and another one stays", () => {
    const finalised = (payments: typeof PAYMENTS, eligible: boolean) => {
      const awe = { num: 6923, den: 1, method: "history-short", eligible } as LeaveEarnings;
      const statutoryMaternityPay = { ...record, awe, awePending: false };
      const employee = { dateStarted: "2019-05-01", statutoryMaternityPay };
      return finalisePending(["smp"], { ...input, employee, payments });
    };
    // Null is a result of its own: it tells the caller to clear the stored estimate, whereas a
    // missing key leaves the record untouched.
    expect(finalised(monthly(300, "2026-09-28"), false)).toEqual({ statutoryMaternityPay: null });
    // The first pay run here is being made again.
    expect(finalised([], true)).toEqual({});
  });
});

// The miscarriage answer may be false but not absent, and only leaves in Northern Ireland need it.
// Closing the record switches the leave off and keeps these details, whether or not they are
// complete.
test.each([
  [{ northernIreland: false }, undefined],
  [{ northernIreland: true, miscarriage: false }, "SPBP_NI_DETAILS_REQUIRED"],
  [{ northernIreland: true, workplacePostcodeNI: "BT1 5GS" }, "SPBP_NI_DETAILS_REQUIRED"],
  [
    { northernIreland: true, miscarriage: false, workplacePostcodeNI: "SW1A 1AA" },
    "WORKPLACE_POSTCODE_NI_INVALID",
  ],
  [{ northernIreland: true, miscarriage: false, workplacePostcodeNI: "BT1 5GS" }, undefined],
])("bereavement pay with %j: %s", (record, code) => {
  expect(northernIrelandProblem(record)?.code).toBe(code);
  expect(closedLeaveRecord("spbp", record)).toMatchObject({ status: false, ...record });
});

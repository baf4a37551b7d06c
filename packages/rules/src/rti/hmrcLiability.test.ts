/*
 * Checks what an employer owes HMRC for each tax month, when it is due and under which reference.
 * The snapshots hold totals for the year to date, so a month's own amount is the difference from
 * the snapshot before it, or from `before`, the last one of other software. A negative difference
 * becomes a credit that lowers other months. The later tests cover when a figure counts as final,
 * how a change of payment frequency is stored and read back, and the due dates.
 */
import type { HmrcFrequency, RtiSettings } from "@quorvex/contracts/company";
import type { LiabilityMonth } from "@quorvex/contracts/hmrcLiability";
import type { Day } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { SUPPORTED_YEARS } from "../calendar/taxCalendar.ts";
import { toPenny } from "../money/pounds.ts";
import {
  computeLiability,
  type GivenSnapshot,
  type LiabilityInput,
  paymentReference,
  pensionDueDate,
} from "./hmrcLiability.ts";
import { changesWith, frequencyOn, paysQuarterly, stateOn } from "./paymentState.ts";

function monthsOf(months: GivenSnapshot[], input: Partial<LiabilityInput> = {}) {
  return computeLiability({ taxYear: 2026, months, ...input }).months;
}

// The snapshots are out of order on purpose. Month 5 is 60 to date after 120.20, so 60.20 is
// carried; month 6 adds 60.10 and leaves 0.10, which month 7 takes off its 60.
test("each month pays what the year to date adds; a credit is used up by the months after it", () => {
  const months = monthsOf([
    { month: 6, tax: 120.1, final: true },
    { month: 4, tax: 100, eeNI: 20.2, final: true },
    { month: 5, tax: 60 },
    { month: 7, tax: 180.1 },
  ]);
  expect(
    months.map(({ month, state, amount, carried }) => [month, state, amount, carried]),
  ).toEqual([
    [4, "final", 120.2, 0],
    [5, "estimate", 0, -60.2],
    [6, "final", 0, -0.1],
    [7, "estimate", 59.9, 0],
  ]);
  expect(months[1]?.breakdown).toMatchObject({ tax: -40, eeNI: -20.2 });
});

describe("what is due, with a credit below 0", () => {
  /** Each month's own amounts, from a first month on. */
  interface Year {
    from: number;
    tax: number[];
    erNI?: number[];
    smp?: number[];
    cis?: number[];
    allowanceClaimed?: boolean[];
  }
  // Turns a month's own amounts into the running totals that a snapshot holds. A list that isn't
  // given counts as 0.
  const toDate = (amounts: number[] = [], index: number) =>
    amounts.slice(0, index + 1).reduce((sum, amount) => sum + amount, 0);
  function dueIn({ from, tax, erNI, smp, cis, allowanceClaimed }: Year, frequency: HmrcFrequency) {
    const months = tax.map((_, index) => ({
      month: from + index,
      tax: toDate(tax, index),
      erNI: toDate(erNI, index),
      statutoryPaidYtd: { smp: toDate(smp, index) },
      cisSufferedYtd: toDate(cis, index),
      allowanceClaimed: allowanceClaimed?.[index],
    }));
    return monthsOf(months, { frequency });
  }
  // One figure for a payment: the sum of its rows or, if that is 0, the credit that its last row
  // carries on, as a negative number.
  const signed = (rows: LiabilityMonth[]) =>
    toPenny(rows.reduce((sum, { amount }) => sum + amount, 0) || rows.at(-1)?.carried);

  // 92 % of 1,500 is recovered, which is 1,380. The quarter is 1,300 less 1,380, so -80; by the
  // month, the second one is 600 less 1,380, so -780.
  const LEAVE: Year = { from: 7, tax: [700, 600], smp: [0, 1_500] };
  const WHOLE_LEAVE: Year = { from: 7, tax: [700, 600, 500, 500], smp: [0, 1_500, 0, 0] };
  // A month is 2,080 without the allowance and 1,230 with it. Claiming with month 7 also covers
  // months 5 and 6: 2,080 less 3 × 850 is -470. Taking it back adds their 1,700 to 2,080, which
  // gives 3,780.
  const NICS: Year = {
    from: 5,
    tax: [1_230, 1_230, 1_230, 1_230],
    erNI: [850, 850, 850, 850],
  };
  const CIS: Year = { from: 7, tax: [3_000, 3_000, 3_000], cis: [0, 5_000, 0] };

  test.each<[name: string, year: Year, HmrcFrequency, due: number[]]>([
    ["a quarter", { from: 7, tax: [1_000, 1_200, 900] }, "quarterly", [3_100]],
    ["leave in the second month", LEAVE, "quarterly", [-80]],
    ["leave, and the months after it", WHOLE_LEAVE, "quarterly", [420, 500]],
    ["the same", WHOLE_LEAVE, "monthly", [700, -780, -280, 220]],
    [
      "an allowance claimed with month 7",
      { ...NICS, allowanceClaimed: [false, false, true, true] },
      "monthly",
      [2_080, 2_080, -470, 760],
    ],
    [
      "an allowance that is taken back with month 7",
      { ...NICS, allowanceClaimed: [true, true, false, false] },
      "monthly",
      [1_230, 1_230, 3_780, 2_080],
    ],
    ["CIS suffered", CIS, "monthly", [3_000, -2_000, 1_000]],
    ["CIS suffered", CIS, "quarterly", [4_000]],
  ])("%s: %o, %s", (_name, year, frequency, due) => {
    const rows = dueIn(year, frequency);
    // Rows with the same due date are one payment, so a quarter's months are judged together.
    const payments = [...new Set(rows.map(({ dueDate }) => dueDate))].map((dueDate) =>
      rows.filter((row) => row.dueDate === dueDate),
    );
    expect(payments.map(signed)).toEqual(due);
    // `credit` is positive in a row that gives its surplus away and negative in one that uses it,
    // so the lines and the credit must add up to the amount.
    for (const { amount, credit, breakdown } of rows) {
      const { tax, erNI, statutoryRecovered, employmentAllowance, cis } = breakdown;
      const lines = tax + erNI - statutoryRecovered - employmentAllowance - cis;
      expect(toPenny(lines + credit)).toBe(amount);
    }
  });

  // 920 is recovered in month 9 against 100 of tax, which leaves 820: month 8 takes 600 of it and
  // month 7 the other 220.
  test("a quarter's credit comes off its earlier months, the latest first", () => {
    const year: Year = { from: 7, tax: [700, 600, 100], smp: [0, 0, 1_000] };
    expect(dueIn(year, "quarterly")).toMatchObject([
      { amount: 480, credit: -220 },
      { amount: 0, credit: -600 },
      { amount: 0, credit: 820, carried: 0 },
    ]);
  });
});

// The 9,000 of employer's NI reported before counts against the year's 10,500. The remaining 1,500
// is more than month 7's own 800, because it also covers month 6.
test("an allowance claimed here leaves what the previous software reported as it was", () => {
  const before: GivenSnapshot = { month: 5, tax: 500, erNI: 9_000 };
  const months = [
    { month: 6, tax: 700, erNI: 9_800, allowanceClaimed: false },
    { month: 7, tax: 900, erNI: 10_600, allowanceClaimed: true },
  ];
  // 200 and 800 in each month; of the year's allowance 1,500 is left.
  expect(monthsOf(months, { before })).toMatchObject([
    { amount: 1_000 },
    { amount: 0, carried: -500, breakdown: { employmentAllowance: 1_500 } },
  ]);
});

describe("what the previous software left at HMRC", () => {
  const tax = (amounts: number[]) => amounts.map((pounds, index) => [index + 6, pounds] as const);
  type Before = Omit<GivenSnapshot, "month">;
  // The 750 of CIS that is left exceeds month 6's 500, so 250 of it passes to month 7.
  const CIS: Before = { tax: 7_000, cisSufferedYtd: 4_500 };
  const LEAVE: Before = { tax: 2_000, statutoryPaidYtd: { smp: 4_000 } };
  test.each<[name: string, before: Before, year: number[], due: number[], credit?: number]>([
    // Of 5,250 of CIS, 4,500 came off the 7,000 that were due by then.
    ["CIS that it hadn't set off", CIS, [500, 500], [0, 250]],
    // 2,000 of tax, less 92 % of 4,000 of maternity pay.
    ["a credit", LEAVE, [500, 500, 800], [0, 0, 120], 1_680],
  ])("%s lowers the payments here", (_name, before, year, due, credit) => {
    let toDate = before.tax ?? 0;
    const months = tax(year).map(([month, pounds]) => {
      toDate += pounds;
      // Stays undefined where `before` has no CIS, and the spread below then adds no field.
      const cisSufferedYtd = before.cisSufferedYtd && 5_250;
      return { ...before, month, tax: toDate, ...(cisSufferedYtd && { cisSufferedYtd }) };
    });
    const view = computeLiability({ taxYear: 2026, months, before: { ...before, month: 5 } });
    expect(view.months.map(({ amount }) => amount)).toEqual(due);
    expect(view.creditBefore).toBe(credit);
  });
});

// With `ser`, 109 % of 1,109.50 is 1,209.355, rounded to 1,209.36. The levy is 0.5 % of 4,000,000,
// which is 20,000, less three months' allowance of 1,250 each.
test("recovery, allowance, CIS and levy, to the penny", () => {
  const snapshot: GivenSnapshot = {
    month: 3,
    tax: 10_000.05,
    erNI: 12_000,
    studentLoan: 0.1,
    pgLoan: 0.2,
    class1A: 7.35,
    statutoryPaidYtd: { smp: 1009.5, spbpNI: 100 },
    cisSufferedYtd: 19.99,
    payBillYtd: 4_000_000,
  };
  const claimed = { employmentAllowance: { claimed: true } };
  const levy = { liable: true, annualAllowance: 15_000 };
  const [month] = monthsOf([snapshot], { ser: true, ...claimed, levy });
  expect(month?.breakdown).toEqual({
    tax: 10_000.05,
    eeNI: 0,
    erNI: 12_000,
    studentLoan: 0.1,
    pgLoan: 0.2,
    class1A: 7.35,
    statutoryRecovered: 1209.36,
    employmentAllowance: 10_500,
    cis: 19.99,
    levy: 16_250,
  });
  expect(month?.amount).toBe(26_528.35);
  // The allowance stops at the employer's NI of 3,000 and doesn't create a credit.
  const [below] = monthsOf([{ month: 3, erNI: 3_000 }], claimed);
  expect(below).toMatchObject({ amount: 0, breakdown: { employmentAllowance: 3_000 } });
});

// Up to month 6 the levy is 18,250 less 6 × 1,250, so 1,000 below month 5's total. That credit
// comes off the 1,750 that month 7 adds.
test("the levy goes on from what other software reported, with the allowance of one more month", () => {
  const before: GivenSnapshot = { month: 5, payBillYtd: 3_600_000 };
  const months = [
    { month: 6, payBillYtd: 3_650_000 },
    { month: 7, payBillYtd: 4_250_000 },
  ];
  // Up to each month 11,750, 10,750 and 12,500 are due.
  expect(
    monthsOf(months, { levy: { liable: true, annualAllowance: 15_000 }, before }),
  ).toMatchObject([{ amount: 0, carried: -1_000 }, { amount: 750 }]);
});

// For 2031 the rates of the last supported year stand in, and `recoveryRatesOf` names that year.
// Month 2 turns into an estimate although its snapshot is final; month 1 recovers nothing and
// stays final.
test("in a year whose recovery rates aren't known, months with recovered pay are estimates", () => {
  const months: GivenSnapshot[] = [
    { month: 1, tax: 500, final: true },
    { month: 2, tax: 1_000, final: true, statutoryPaidYtd: { smp: 100 } },
  ];
  const view = (taxYear: number, given = months) => {
    const { recoveryRatesOf, months: shown } = computeLiability({ taxYear, months: given });
    return [recoveryRatesOf, ...shown.map(({ state, amount }) => `${state} ${amount}`)];
  };
  expect(view(2027)).toEqual([undefined, "final 500", "final 408"]);
  expect(view(2031)).toEqual([SUPPORTED_YEARS.at(-1), "final 500", "estimate 408"]);
  expect(view(2031, months.slice(0, 1))).toEqual([undefined, "final 500"]);
});

// A final figure is shown as final from the day after its period ends: 5 November for month 7, or
// 5 January for its quarter. An estimate stays one on either day.
test.each([
  ["monthly", "2026-11-05", "estimate"],
  ["monthly", "2026-11-06", "final"],
  ["quarterly", "2027-01-05", "estimate"],
  ["quarterly", "2027-01-06", "final"],
] as const)("month 7 of a %s payer is shown on %s as %s", (frequency, today, state) => {
  const payment = { taxYear: 2026, month: 7, frequency };
  expect(stateOn(today, { ...payment, state: "final" })).toBe(state);
  expect(stateOn(today, { ...payment, state: "estimate" })).toBe("estimate");
});

test("“quarterly” holds from the next quarter and “monthly” from this one's start, and a slip that is corrected changes nothing", () => {
  const [MONTHLY, QUARTERLY] = ["monthly", "quarterly"] as const;
  // Each row starts from the settings that the row before it left, so the order matters. Every
  // date in a list switches the frequency, beginning from monthly, and two equal dates cancel out.
  // A switch that hasn't begun is dropped when it is undone, as on 14 September; one that has
  // begun gets a second entry, as on 20 November.
  const chosenOn: [Day, HmrcFrequency, Day[]][] = [
    ["2026-05-01", MONTHLY, []],
    ["2026-09-14", QUARTERLY, ["2026-10-06"]],
    ["2026-09-14", MONTHLY, []],
    ["2026-10-05", QUARTERLY, ["2026-10-06"]],
    ["2026-11-20", MONTHLY, ["2026-10-06", "2026-10-06"]],
    ["2027-01-05", QUARTERLY, ["2026-10-06"]],
    ["2027-01-05", MONTHLY, ["2026-10-06", "2026-10-06"]],
    ["2027-02-21", QUARTERLY, ["2026-10-06", "2026-10-06", "2027-04-06"]],
    ["2027-07-06", MONTHLY, ["2026-10-06", "2026-10-06", "2027-04-06", "2027-07-06"]],
    ["2027-07-07", QUARTERLY, ["2026-10-06", "2026-10-06", "2027-04-06"]],
    ["2027-09-30", MONTHLY, ["2026-10-06", "2026-10-06", "2027-04-06", "2027-07-06"]],
  ];
  let settings: RtiSettings = {};
  for (const [day, frequency, changes] of chosenOn) {
    const frequencyChanges = changesWith(frequency, settings, day);
    expect([day, frequency, frequencyChanges]).toEqual([day, frequency, changes]);
    settings = { hmrcPaymentFrequency: frequency, frequencyChanges };
  }
  // The two entries of 6 October 2026 cancel out, so it is monthly until the switch of 6 April
  // 2027.
  const days = ["2027-04-05", "2027-04-06", "2027-07-05", "2027-07-06"];
  expect(days.map((day) => frequencyOn(day, settings))).toEqual([
    MONTHLY,
    QUARTERLY,
    QUARTERLY,
    MONTHLY,
  ]);
  // Settings without a list of changes fall back on the frequency they hold.
  expect(frequencyOn("2026-10-06", { payePaymentFrequency: QUARTERLY })).toBe(QUARTERLY);
  // On 22 July, the quarter that ended on the 5th is still to be paid.
  expect(["2027-07-22", "2027-07-23"].map((day) => paysQuarterly(settings, day))).toEqual([
    true,
    false,
  ]);
});

describe("payment dates and references", () => {
  const AO = "123PA00012345";

  test("monthly, and with the quarter's last month", () => {
    const months = [4, 5, 6, 12].map((month) => ({ month, tax: month }));
    // The spaces around the reference must be trimmed, or they would be left beside the period
    // after AO is removed.
    const of = (frequency: "monthly" | "quarterly") =>
      monthsOf(months, { frequency, accountsOfficeReference: ` ${AO} ` }).map(
        ({ dueDate, reference }) => [dueDate, reference.replace(AO, "")],
      );
    // "2704" is the year in which the tax year ends, then the tax month. 22 August 2026 is a
    // Saturday, so that payment is due on the Friday before.
    expect(of("monthly")).toEqual([
      ["2026-08-21", "2704"],
      ["2026-09-22", "2705"],
      ["2026-10-22", "2706"],
      ["2027-04-22", "2712"],
    ]);
    expect(new Set(of("quarterly").map(String))).toEqual(
      new Set(["2026-10-22,2706", "2027-04-22,2712"]),
    );
    // Month 7 takes the number of its quarter's last month, 9. Without an Accounts Office
    // reference, just the period is returned.
    expect(paymentReference({ taxYear: 2026, periodIndex: 7, frequency: "quarterly" })).toBe(
      "2709",
    );
  });

  test("pension contributions are due on the 22nd of the month after the payday", () => {
    // 22 November 2026 is a Sunday, so the date moves back to Friday the 20th.
    expect(["2026-10-31", "2026-12-31"].map(pensionDueDate)).toEqual(["2026-11-20", "2027-01-22"]);
    expect(() => pensionDueDate("2026-02-30")).toThrow("YYYY-MM-DD");
  });
});

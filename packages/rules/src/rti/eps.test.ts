/*
 * Pins down the tax calendar, the statutory pay recovery, the levy and the EPS checks with fixed
 * dates and worked amounts. The calendar, recovery and levy functions are called directly, and
 * "today" is passed in as text, so results don't depend on the clock. The EPS checks go through
 * one helper that lays a row's changes over a month 7 EPS and a neutral set of facts, so a row
 * shows only what matters to it. Separate tables then cover what passes, what blocks, what merely
 * warns, and the exact details a finding carries.
 */
import type { EpsFinding } from "@quorvex/contracts/eps";
import { describe, expect, test } from "vitest";
import { SUPPORTED_TAX_YEARS } from "../calendar/taxCalendar.ts";
import { levyDue } from "./apprenticeshipLevy.ts";
import {
  epsDueDate,
  monthDueNext,
  moveOffWeekend,
  payeDueDate,
  taxMonthOf,
  taxMonthRange,
  yearPaidNext,
  yearReportedNext,
} from "./epsCalendar.ts";
import type { EpsToCheck } from "./epsMonths.ts";
import { checkEps, type EpsContext } from "./epsRules.ts";
import { computeRecoverable } from "./statutoryRecovery.ts";

test("tax months, and the days by which they are reported and paid", () => {
  // A tax month turns over between the 5th and the 6th. Text that isn't a date gives null instead
  // of throwing.
  expect(["2026-11-05", "2026-11-06", "?"].map(taxMonthOf)).toEqual([7, 8, null]);
  expect(taxMonthRange(2026, 9)).toEqual({ start: "2026-12-06", end: "2027-01-05" });
  // The due date falls in the calendar month in which the tax month ends, so month 12 of 2026 is
  // due in April 2027.
  expect([epsDueDate(2026, 5), epsDueDate(2026, 12)]).toEqual(["2026-09-19", "2027-04-19"]);
  // Month 7 ends on 5 November, which makes 22 November the due day. That is a Sunday in 2026, so
  // payment moves back two days to the Friday.
  expect(payeDueDate(2026, 7)).toBe("2026-11-20");
  expect(["2026-11-21", "2026-11-22", "2026-11-23"].map(moveOffWeekend)).toEqual([
    "2026-11-20",
    "2026-11-20",
    "2026-11-23",
  ]);
});

test("the month that is due next", () => {
  const days = ["2026-10-19", "2026-10-20", "2026-04-10", "2027-04-19", "2027-04-20"];
  // Each day is moved back 14 days before its tax month is read: 19 October becomes 5 October,
  // still month 6, and 20 October becomes 6 October, month 7. 10 April 2026 lands in the year
  // before and is held at month 1; 20 April 2027 lands in the year after and is held at month 12.
  expect(days.map((day) => monthDueNext(2026, day))).toEqual([6, 7, 1, 12, 12]);
  expect(monthDueNext(2025, "2026-10-20")).toBe(12);
});

// Reporting looks back 14 days and payment 17, so the two years differ from 20 to 22 April. On the
// 22nd, 14 days back is 8 April, in the new year, but 17 days back is 5 April, still in the old
// one.
test.each([
  ["2027-04-05", 2026, 2026],
  ["2027-04-19", 2026, 2026],
  ["2027-04-20", 2027, 2026],
  ["2027-04-22", 2027, 2026],
  ["2027-04-23", 2027, 2027],
])("on %s the EPS of %d and the payment of %d are due next", (today, reported, paid) => {
  expect([yearReportedNext(today), yearPaidNext(today)]).toEqual([reported, paid]);
});

describe("recovered statutory pay", () => {
  test("small employers get all of it and compensation, each to the penny", () => {
    const paidYTD = { smp: 1009.5, spbp: 200, spbpNI: 100 };
    // Compensation here is 9 % of each type, rounded by itself: 1,009.50 gives 90.855, which
    // becomes 90.86.
    expect(computeRecoverable({ y: 2026, ser: true, paidYTD })).toEqual({
      recovered: { smp: 1009.5, spbp: 200, spbpNI: 100 },
      compensation: { smp: 90.86, spbp: 18, spbpNI: 9 },
      included: ["smp", "spbp", "spbpNI"],
    });
    // The rate for 2025 is 8.5 %, so 1,009.50 gives 85.8075, rounded to 85.81. Northern Ireland's
    // type gets no entry at all that year, not an entry of 0.
    expect(computeRecoverable({ y: 2025, ser: true, paidYTD }).compensation).toEqual({
      smp: 85.81,
      spbp: 17,
    });
  });

  test("others get 92 %, and a type once reported stays", () => {
    const paidYTD = { spbpNI: 100, smp: Number.NaN };
    // The unreadable SMP amount is left out entirely, while SPP stays with 0 although nothing was
    // paid, because the caller lists it as one to keep.
    expect(computeRecoverable({ y: 2026, ser: false, paidYTD, alwaysInclude: ["spp"] })).toEqual({
      recovered: { spp: 0, spbpNI: 92 },
      compensation: {},
      included: ["spp", "spbpNI"],
    });
  });

  test("a year newer than this release takes the last known rates, an earlier one none", () => {
    const paidYTD = { smp: 100 };
    // Returns the whole result, so the comparison below covers compensation and the included types
    // as well as the recovered amounts.
    const recovered = (y: number) => computeRecoverable({ y, ser: true, paidYTD });
    expect(recovered(2031)).toEqual(recovered(SUPPORTED_TAX_YEARS.at(-1) ?? 0));
    expect(() => recovered(2024)).toThrow("2024");
  });
});

// The last row has no allowance and shows the bare rate, 0.5 %. In the first, 20,000 less 5,000
// leaves 15,000 of allowance, so the 99,999 entered is capped. The second comes to just under
// 5,002 and drops the pence. In the third, seven twelfths of the allowance is 8,750, more than the
// 5,000 due, and the levy stops at 0.
test.each([
  [4_000_000, 99_999, 12, 5_000],
  [4_000_399.99, 15_000, 12, 5_001],
  [1_000_000, 15_000, 7, 0],
  [100_000, 0, 1, 500],
])(
  "the levy on %d with the allowance %d in month %i",
  (payBillYTD, annualAllowance, taxMonth, levy) => {
    expect(levyDue({ payBillYTD, annualAllowance, taxMonth })).toBe(levy);
  },
);

// The default day lies in month 7, which runs from 6 October to 5 November. The default UTR passes
// its check digit: the weighted sum is 264, a multiple of 11, which leaves 11 and so the digit 2.
// Changing its last digit to 1 makes the sum 266 and breaks it, as a row below relies on.
describe("checks of an EPS", () => {
  /** Tax month 7 of 2026-27. */
  const context: EpsContext = {
    today: "2026-10-30",
    limitedCompany: true,
    cotaxRef: "2234567890",
    payrollMonths: [],
    payrollMonthsNextYear: [],
    statutoryMonths: [],
    unsentPayrollMonths: [],
    unsentPayrollMonthsYear: [],
    eaClaimed: false,
    eaSingleDirector: false,
    finalFpsSent: false,
    ceasedFpsSent: false,
    finalEpsSent: false,
    ceasedEpsSent: false,
    spbpNorthernIreland: false,
    serEarlierCase: false,
  };
  const claim = { y: 2026, taxMonth: 7, empAllce: "yes" } as const;
  const levy = { levyDueYTD: 500, annualAllowance: 15_000 };
  const account = { holder: "Mill Ltd", accountNo: "12345678", sortCode: "010203" };
  // The literal type on the entry keeps the list from widening to plain strings, which the EPS
  // type wouldn't take.
  const recoverable = { recovered: { spbp: 92 }, compensation: {}, included: ["spbp" as const] };
  const forYear = { forYear: true, schemeCeased: false };
  // Ceases on the default day itself, the latest date accepted; a row below moves it one day on
  // and is refused.
  const ceased = { forYear: false, schemeCeased: true, dateCeased: "2026-10-30" };
  // Needs a later "today" than the default, since month 12 begins only on 6 March 2027.
  const lastMonth = { y: 2026, taxMonth: 12, final: forYear };
  // The row's values are spread last so that they win. The merge is shallow: a nested object such
  // as the account replaces the default whole, which is why rows spread it themselves.
  const check = (eps: Partial<EpsToCheck>, facts: Partial<EpsContext> = {}) =>
    checkEps({ y: 2026, taxMonth: 7, ...eps }, { ...context, ...facts });
  const codesOf = (findings: { code: string }[]) => findings.map(({ code }) => code);

  // Many rows sit on a boundary: 6 March 2027 is the first day on which an EPS for 2027 may be
  // made, and 19 November the last for month 7's CIS. Month 12 has no closing date, so a past year
  // can still be corrected. The 7 pence matter because 0.07 * 100 isn't exactly 7 in floating
  // point.
  test.each<[string, Partial<EpsToCheck>, Partial<EpsContext>]>([
    ["an allowance for a coming month", { ...claim, taxMonth: 9 }, {}],
    [
      "an allowance for the next year from 6 March",
      { ...claim, y: 2027, taxMonth: 1 },
      { today: "2027-03-06" },
    ],
    ["the levy of the current month", { levy }, {}],
    ["CIS of 0 without a reference", { cisSuffered: 0 }, { cotaxRef: "" }],
    ["CIS with spaces around it", { cisSuffered: " 100.5 " }, {}],
    ["CIS of 7 pence", { cisSuffered: 0.07 }, {}],
    [
      "an account",
      { account: { ...account, holder: "Şükrü Öztürk & Sons", buildingSocRef: "A/1" } },
      {},
    ],
    ["the year's final one from 6 March", lastMonth, { today: "2027-03-06" }],
    ["a correction of a past year", { taxMonth: 12, recoverable }, { today: "2028-01-10" }],
    ["CIS on the month's last day", { cisSuffered: 5 }, { today: "2026-11-19" }],
    ["a late levy", { taxMonth: 2, levy }, {}],
    [
      "an allowance and a no-payment period of a past year",
      { ...claim, noPayment: { fromMonth: 3, toMonth: 3 } },
      { today: "2027-09-01" },
    ],
    [
      "an allowance of 2025-26 with its sectors",
      { ...claim, y: 2025, deMinimis: { Agri: true, Indust: true } },
      {},
    ],
    ["a scheme that ceased today", { final: ceased }, {}],
    [
      "months without payment up to the current one",
      { noPayment: { fromMonth: 6, toMonth: 7 } },
      { payrollMonths: [5] },
    ],
  ])("%s passes", (_, eps, facts) => {
    // Warnings aren't compared, so the late levy belongs here although it also raises EPS_LATE.
    expect(check(eps, facts)).toMatchObject({ ok: true, errors: [] });
  });

  // Some rows could break two rules and show which one is reported: a levy for a coming month
  // gives FUTURE even with recoverable amounts beside it. Inactivity counts from the month after
  // today's, so three months cover 8 to 10 and the payroll of month 7 doesn't matter. Six months
  // reach month 13, which is month 1 of the next year.
  test.each<[string, Partial<EpsToCheck>, Partial<EpsContext>]>([
    [
      "EPS_TAXYEAR_UNSUPPORTED",
      { ...claim, y: Number.NaN, noPayment: { fromMonth: 1, toMonth: 1 } },
      {},
    ],
    ["EPS_TAXYEAR_NOT_OPEN", { ...claim, y: 2027, taxMonth: 1 }, { today: "2027-03-05" }],
    ["EPS_TAXMONTH", { ...claim, taxMonth: 7.5 }, {}],
    ["EPS_TAXMONTH", { ...claim, taxMonth: Number.NaN }, {}],
    ["EPS_TAXMONTH_FUTURE", { taxMonth: 12, levy, recoverable }, {}],
    ["EPS_TAXMONTH_FUTURE", { y: 2027, taxMonth: 1, levy }, { today: "2027-03-10" }],
    ["EPS_TAXMONTH_CLOSED", { taxMonth: 8, recoverable }, {}],
    ["EPS_TAXMONTH_CLOSED", { taxMonth: 11, recoverable }, { today: "2027-03-20" }],
    ["EPS_TAXMONTH_CLOSED", { taxMonth: 5, levy, cisSuffered: 0 }, {}],
    ["EPS_EMPTY", { cisSuffered: "   ", final: { forYear: false, schemeCeased: false } }, {}],
    ["EPS_NOPAY_RANGE", { noPayment: { fromMonth: 2.5, toMonth: 4 } }, {}],
    ["EPS_NOPAY_RANGE", { noPayment: { fromMonth: 5, toMonth: 4 } }, {}],
    ["EPS_NOPAY_RANGE", { noPayment: { fromMonth: 7, toMonth: 8 } }, {}],
    ["EPS_NOPAY_RANGE", { noPayment: { fromMonth: 5, toMonth: 7 } }, { payrollMonths: [6] }],
    ["EPS_INACT_LENGTH", { inactivity: { months: 2.5 } }, {}],
    ["EPS_INACT_LENGTH", { inactivity: { months: 13 } }, {}],
    ["EPS_INACT_HAS_PAYROLL", { inactivity: { months: 3 } }, { payrollMonths: [7, 10] }],
    ["EPS_INACT_HAS_PAYROLL", { inactivity: { months: 6 } }, { payrollMonthsNextYear: [1] }],
    ["EPS_EA_ALREADY", claim, { eaClaimed: true }],
    ["EPS_STATE_AID_MISSING", { ...claim, y: 2025, deMinimis: {} }, {}],
    ["EPS_STATE_AID_NOT_ALONE", { ...claim, y: 2025, deMinimis: { Agri: true, NA: true } }, {}],
    ["EPS_CIS_NOT_LIMITED", { cisSuffered: 0 }, { limitedCompany: false }],
    ["EPS_CIS_NO_COTAXREF", { cisSuffered: 1 }, { cotaxRef: "2234567891" }],
    ["EPS_ACCOUNT_NO", { account: { ...account, accountNo: "1234567" } }, {}],
    ["EPS_ACCOUNT_SORTCODE", { account: { ...account, sortCode: "01-02-03" } }, {}],
    ["EPS_ACCOUNT_HOLDER", { account: { ...account, holder: "ß".repeat(15) } }, {}],
    ["EPS_ACCOUNT_BUILDING_SOC", { account: { ...account, buildingSocRef: "1".repeat(19) } }, {}],
    ["EPS_ACCOUNT_BUILDING_SOC", { account: { ...account, buildingSocRef: "AB_12#34" } }, {}],
    ["EPS_FINAL_NOT_MONTH12", { taxMonth: 11, final: forYear }, { today: "2027-03-06" }],
    ["EPS_FINAL_TOO_EARLY", lastMonth, { today: "2027-03-05" }],
    ["EPS_FINAL_UNSENT_FPS", lastMonth, { today: "2027-03-06", unsentPayrollMonths: [12] }],
    ["EPS_FINAL_UNSENT_FPS", lastMonth, { today: "2027-03-06", unsentPayrollMonthsYear: [3] }],
    ["EPS_FINAL_FPS_ALREADY", { final: ceased }, { finalFpsSent: true }],
    ["EPS_FINAL_EPS_ALREADY", lastMonth, { today: "2027-03-06", ceasedEpsSent: true }],
    ["EPS_FINAL_CEASED_FUTURE", { final: { ...ceased, dateCeased: "2026-10-31" } }, {}],
    ["EPS_FINAL_CEASED_YEAR", { final: { ...ceased, dateCeased: "2026-04-05" } }, {}],
    ["EPS_FINAL_CEASED_YEAR", { y: 2025, final: ceased }, {}],
  ])("%s for %j", (code, eps, facts) => {
    const { ok, errors } = check(eps, facts);
    expect(ok).toBe(false);
    // Compares the whole list, so a second error caused by the same input fails the test too.
    expect(codesOf(errors)).toEqual([code]);
  });

  test("a CIS amount is taken as typed or refused", () => {
    // Number() would read "0x10" as 16 and "1e3" as 1000, so converting the text isn't a
    // sufficient check.
    const typed = [-1, 1.234, "0x10", "1e3", "-0", "12,50", Number.NaN, "?"];
    for (const cisSuffered of typed) {
      expect(codesOf(check({ cisSuffered }).errors)).toContain("EPS_CIS_AMOUNT");
    }
  });

  // Month 7's figures are late from 20 November, but an allowance claim has no due date and stays
  // silent in January. For inactivity, statutory pay in month 6 is one month back and warns; month
  // 2 is five back, beyond the limit of two.
  test.each<[string[], Partial<EpsToCheck>, Partial<EpsContext>]>([
    [["EPS_LATE"], { levy }, { today: "2026-11-20" }],
    [[], { levy }, { today: "2026-11-19" }],
    [["EPS_LATE"], { taxMonth: 12, recoverable }, { today: "2027-04-20" }],
    [[], claim, { today: "2027-01-20" }],
    [["EPS_INACT_STATUTORY"], { inactivity: { months: 1 } }, { statutoryMonths: [6] }],
    [[], { inactivity: { months: 1 } }, { statutoryMonths: [2] }],
    [["EPS_EA_SINGLE_DIRECTOR"], claim, { eaSingleDirector: true }],
    [["EPS_SER_EARLIER_CASE"], { recoverable }, { serEarlierCase: true }],
    [["EPS_SPBP_NI"], { recoverable }, { spbpNorthernIreland: true }],
    [
      ["EPS_SPBP_NI_2025"],
      { y: 2025, taxMonth: 12, recoverable },
      { today: "2026-04-06", spbpNorthernIreland: true },
    ],
    [["EPS_PAYROLLS_NOT_ACCEPTED"], claim, { unsentPayrollMonths: [7] }],
  ])("warnings %j for %j", (codes, eps, facts) => {
    const { ok, warnings } = check(eps, facts);
    // A warning must leave the EPS sendable.
    expect(ok).toBe(true);
    expect(codesOf(warnings)).toEqual(codes);
  });

  test("findings include their message parameters, and months are resolved to dates", () => {
    const noPayment = { fromMonth: 5, toMonth: 6 };
    // The no-payment period begins in month 5, earlier than the EPS's own month 7, so the warning
    // names month 5. Inactivity starts from today's month, not the reported one: month 8 begins on
    // 6 November and month 10 ends on 5 February.
    expect(check({ noPayment, inactivity: { months: 3 } })).toEqual({
      ok: true,
      errors: [],
      warnings: [{ code: "EPS_LATE", month: 5, due: "2026-09-19" }],
      resolved: {
        noPayment: { from: "2026-08-06", to: "2026-10-05" },
        inactivity: { from: "2026-11-06", to: "2027-02-05" },
      },
    });
  });

  // A refused month comes with the days on which it is open and the month to use instead. On 20
  // January, 14 days back is 6 January, hence month 10. The levy row has no window, as a levy is
  // only refused for being early. The last row names no other month because its year hasn't begun.
  test.each<[string, Partial<EpsToCheck>, EpsFinding]>([
    [
      "2027-01-20",
      { taxMonth: 9 },
      {
        code: "EPS_TAXMONTH_CLOSED",
        window: { from: "2026-12-06", to: "2027-01-19" },
        openMonth: 10,
      },
    ],
    [
      "2027-04-20",
      { taxMonth: 11 },
      {
        code: "EPS_TAXMONTH_CLOSED",
        window: { from: "2027-02-06", to: "2027-03-19" },
        openMonth: 12,
      },
    ],
    ["2026-10-30", { taxMonth: 9, levy }, { code: "EPS_TAXMONTH_FUTURE", openMonth: 7 }],
    [
      "2027-03-10",
      { y: 2027, taxMonth: 1 },
      { code: "EPS_TAXMONTH_CLOSED", window: { from: "2027-04-06", to: "2027-05-19" } },
    ],
  ])("on %s, %j leads to the month that takes its figures", (today, eps, finding) => {
    // Statutory pay is added to each row because a month closes only for recoverable amounts.
    expect(check({ recoverable, ...eps }, { today }).errors).toEqual([finding]);
  });
});

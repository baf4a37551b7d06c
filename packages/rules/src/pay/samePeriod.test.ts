/*
 * Checks how a second payment in an already paid period is found, totalled and charged. The tests
 * follow the order a payment run needs: pick the earlier payments, add up their stored figures,
 * take what was already deducted from the amount due on the total, then settle the tax basis. One
 * monthly salary of 3,000 is the shared fixture, and the cases copy it with a field changed or
 * removed. NI and income tax come from the real calculators on the 26-27 configuration, so the
 * expected pounds move if those rates do.
 */
import { describe, expect, test } from "vitest";
import type { InPeriodFigures } from "@quorvex/contracts/payment";
import { buildPeriodIdentity } from "../calendar/payPeriods.ts";
import { nicForPeriods } from "../ni/class1Nic.ts";
import { appIncomeTax } from "../paye/incomeTax.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import {
  dueNow,
  earlierInSamePeriod,
  type ExtraPaymentFacts,
  extraTaxBasis,
  type PeriodPayment,
  sumInPeriod,
} from "./samePeriod.ts";

const { nic, taxBands } = getConfig("26-27", config);

/**
 * The taxable 3,100 differs from the 3,000 of NI earnings on purpose, so a test can tell which of
 * the two was read. The pension figures differ too: 99.20 is what was deducted and 124 the gross
 * contribution.
 */
const salary: InPeriodFigures = {
  nicEarnings: 3_000,
  loanEarnings: 3_000,
  pensionEarnings: 3_000,
  eeNIC: 156.16,
  erNIC: 387.45,
  studentLoan: 49,
  pgLoan: 0,
  eePension: 99.2,
  erPension: 74.4,
  eePensionGross: 124,
  pbik: 0,
  taxEarnings: 3_100,
};

test("the earlier payments of a period are those made up to the payday in it", () => {
  const payments = ["2026-11-04", "2026-11-27"].map((paymentDate) => ({
    paymentDate,
    period: buildPeriodIdentity(paymentDate, "M1"),
  }));
  // Returns just the dates, so each expectation shows which of the two payments was picked for a
  // payday and frequency.
  const found = (payDay: string, freq: string) =>
    earlierInSamePeriod(payments, payDay, freq).map((payment) => payment.paymentDate);
  // The pay month here is the tax month from 6 November to 5 December. 4 November belongs to the
  // month before, so only the 27th is found.
  expect(found("2026-12-03", "M1")).toEqual(["2026-11-27"]);
  // A payment made on the payday itself counts as earlier, because the comparison is `paidOn <=
  // day`.
  expect(found("2026-11-27", "M1")).toEqual(["2026-11-27"]);
  // The 27th is in the same month but after this payday, and the 4th is in the month before.
  expect(found("2026-11-20", "M1")).toEqual([]);
  // 6 December opens the next tax month, so nothing has been paid in it yet.
  expect(found("2026-12-06", "M1")).toEqual([]);
  // A week of a month that was paid already is paid too.
  expect(found("2026-12-03", "W1")).toEqual(["2026-11-27"]);
  // An irregular payment is a period of its own, so it never has earlier payments to share with.
  expect(found("2026-12-03", "IR")).toEqual([]);
  expect(earlierInSamePeriod(null, "2026-12-03", "M1")).toEqual([]);
});

test("payments are summed only if all of them have stored figures", () => {
  // The rest pattern drops `eePensionGross`, which makes a record that lacks it. It isn't in
  // `INPERIOD_FIELDS`, so the payment still counts as complete and its `eePension` stands in: 124
  // + 99.20 = 223.20.
  const { eePensionGross: _whole, ...older } = { ...salary, nicEarnings: 500, eeNIC: 10 };
  expect(sumInPeriod([{ inPeriod: salary }, { inPeriod: older }])).toMatchObject({
    nicEarnings: 3_500,
    eeNIC: 166.16,
    // An older payroll deducted the gross contribution.
    eePensionGross: 223.2,
  });
  // One payment without figures makes the whole sum null. A partial total would look too low, and
  // the extra payment would then be charged too little or too much.
  expect(sumInPeriod([{ inPeriod: salary }, {}])).toBeNull();
  expect(sumInPeriod([{ inPeriod: salary }, { inPeriod: { nicEarnings: 500 } }])).toBeNull();
  // No payments gives null as well, not a set of zero totals.
  expect(sumInPeriod([])).toBeNull();
});

test("a bonus after the salary pays NICs on the period's total, less those taken", () => {
  // The 4,000 is the salary's 3,000 and a bonus of 1,000. The employee owes 236.16 on it, less
  // 156.16 taken, which leaves 80, or 8% of the bonus. Calculated alone, the bonus would get the
  // month's threshold a second time.
  const total = nicForPeriods({ gross: 4_000, freq: "M1", category: "A", nic });
  expect(dueNow(total.employee, salary.eeNIC)).toBe(80);
  expect(dueNow(total.employer, salary.erNIC)).toBe(150);
  // More was taken than is due, and the result stops at 0 instead of turning into a refund.
  expect(dueNow(100, 120)).toBe(0);
});

describe("the tax of an extra payment", () => {
  const month1: PeriodPayment = {
    createdAt: "2026-10-28T09:00:00Z",
    basisNonCumulative: true,
    taxDeducted: 390.2,
    inPeriod: { ...salary, taxEarnings: 3_000 },
  };
  // Differs from `month1` in its basis alone, so a changed result can be put down to that.
  const cumulative: PeriodPayment = { ...month1, basisNonCumulative: false };
  const facts: ExtraPaymentFacts = {
    basisNonCumulative: true,
    payDay: "2026-10-30",
    freq: "M1",
    flag: true,
  };
  const notFlagged = { ...facts, basisNonCumulative: false, flag: false };

  test("on a Month1 code gives the month's free pay once", () => {
    const basis = extraTaxBasis([month1], facts);
    expect(basis).toEqual({
      error: null,
      basis: true,
      extraNonCum: true,
      earlierTax: 390.2,
      earlierPbik: 0,
      earlierTaxable: 3_000,
    });
    // Tax is worked out on 3,000 + 1,000 with the free pay given once. Less the 390.20 already
    // taken, 200 is left, which is 20% of the whole bonus.
    const taxOfTotal = appIncomeTax({
      salary: basis.earlierTaxable + 1_000,
      freq: "M1",
      code: "1257L",
      basisNonCumulative: true,
      taxBands,
    });
    expect(dueNow(taxOfTotal, basis.earlierTax)).toBe(200);
  });

  test("reads the taxable pay of older payrolls from their NI earnings", () => {
    const { taxEarnings: _taxable, ...older } = { ...salary, nicEarnings: 800 };
    const payments = [
      { ...month1, inPeriod: salary },
      { ...month1, inPeriod: older },
    ];
    // The first payment gives its own 3,100 and the second, which has no `taxEarnings`, falls back
    // to its 800 of NI earnings: 3,900 in all.
    expect(extraTaxBasis(payments, facts).earlierTaxable).toBe(3_900);
  });

  // The fixtures were created on 28 October at 09:00, so a flag set on the 29th came after them
  // and one set on the 27th before. The date matters only where the bases differ and the flag is
  // off: mixed bases are refused first, and a flag that is on counts as a change by itself. With
  // two payments, one that is older than the flag is enough to refuse.
  test.each<
    [string, PeriodPayment[], ExtraPaymentFacts, Partial<ReturnType<typeof extraTaxBasis>>]
  >([
    ["cumulative as ever", [cumulative], notFlagged, { error: null, extraNonCum: false }],
    [
      "on the total in week 53, whatever the code",
      [cumulative],
      { ...notFlagged, payDay: "2027-04-05", freq: "W1" },
      { error: null, basis: false, extraNonCum: true },
    ],
    [
      "on the first payment's basis when only the starter rules differ",
      [month1],
      notFlagged,
      { error: null, basis: true, extraNonCum: true },
    ],
    [
      "refused when the flag came after the first payment",
      [cumulative],
      { ...facts, flagSetAt: "2026-10-29T09:00:00Z" },
      { error: "basisChanged" },
    ],
    [
      "refused when the flag came between two payments",
      [cumulative, { ...cumulative, createdAt: "2026-10-29T12:00:00Z" }],
      { ...facts, flag: false, flagSetAt: "2026-10-29T09:00:00Z" },
      { error: "basisChanged" },
    ],
    [
      "refused when the flag was taken away after it",
      [month1],
      { ...notFlagged, flagSetAt: new Date("2026-10-29T09:00:00Z") },
      { error: "basisChanged" },
    ],
    [
      "not refused for a flag set before it",
      [month1],
      { ...notFlagged, flagSetAt: "2026-10-27T09:00:00Z" },
      { error: null },
    ],
    [
      "refused when nobody knows which came first",
      [{ ...month1, createdAt: null }],
      { ...notFlagged, flagSetAt: "2026-10-27T09:00:00Z" },
      { error: "basisChanged" },
    ],
    ["refused on a flag that the period hasn't", [cumulative], facts, { error: "basisChanged" }],
    ["refused on mixed bases", [month1, cumulative], facts, { error: "basisChanged" }],
    ["refused without earlier payments", [], facts, { error: "noBasis" }],
    ["refused without their tax", [{ ...month1, taxDeducted: null }], facts, { error: "noBasis" }],
    [
      "refused without their benefits",
      [{ ...month1, inPeriod: { ...salary, pbik: undefined } }],
      facts,
      { error: "noBasis" },
    ],
  ])("is %s", (_name, payments, payment, basis) => {
    // Each row names only the fields it is about, so the match is partial.
    expect(extraTaxBasis(payments, payment)).toMatchObject(basis);
  });
});

/*
 * Checks how National Insurance is worked out when linked employments are paid in the same
 * earnings period. The builders below make payments, peers and an input, and `aggregateNic`
 * charges NICs on the combined pay less what the earlier payments bore. It has three outcomes,
 * which the tests keep apart: figures, a refusal with an error code, or null when nothing is
 * aggregated. Later groups cover refunds, directors, refusals, records at the same company and
 * what can be told before the payment is made. The expected amounts depend on the 26-27
 * configuration.
 */
import type {
  AggregationPayment,
  LinkedEmployment,
  LinkedPayment,
  NiPeers,
} from "@quorvex/contracts/niAggregation";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { config } from "../taxYear/taxYearConfig.ts";
import { loanBasisDirector } from "./aggregatedLoan.ts";
import {
  type AggregatedNic,
  aggregateNic,
  type AggregationRefused,
  countedPeers,
} from "./aggregateNic.ts";
import type { AggregationInput } from "./aggregationInput.ts";
import { aggregationRefusal } from "./aggregationRefusals.ts";
import { aggregationState, linkedActive } from "./aggregationState.ts";
import { nicForPeriod } from "./class1Nic.ts";
import { blocksOf } from "./letterBlocks.ts";
import { capToOwnYtd } from "./refundCap.ts";

const nic = config["26-27"]!.nic;

interface PaymentFacts {
  on: Day;
  gross: number;
  freq?: PayFrequency;
  letter?: string;
  /** Employee and employer NICs charged on the payment. Defaults to those of an ordinary payment. */
  bore?: readonly [number, number];
}

/**
 * Builds an accepted payment. Unless `bore` is given, its NICs are those of the payment taken
 * alone, so a payment that was itself aggregated needs `bore`. The id is made of pay and date,
 * such as "1000 on 2026-10-25", which lets the tests see which payments were counted.
 */
function paid({ on, gross, freq = "M1", letter = "A", bore }: PaymentFacts): AggregationPayment {
  const ordinary = nicForPeriod({ gross, freq, category: letter, nic });
  const [eeNIC, erNIC] = bore ?? [ordinary.employee, ordinary.employer];
  return {
    payrollId: `${gross} on ${on}`,
    paymentDate: on,
    period: { freq },
    submissionStatus: "accepted",
    inPeriod: { nicEarnings: gross, eeNIC, erNIC, studentLoan: 0, pgLoan: 0, letter },
  };
}

/**
 * `rec` is the index of the payment's employment in the records of the peers: 0 is the single
 * record that `peers` makes, and -1 stands for a removed one. The changes come last, so they can
 * override anything that `paid` has set.
 */
function linked(facts: PaymentFacts, changes: Partial<LinkedPayment> = {}): LinkedPayment {
  return { rec: 0, ...paid(facts), ...changes };
}

function peers(rows: LinkedPayment[], record: LinkedEmployment = {}): NiPeers {
  return { rows, records: [record] };
}

/** A monthly payment of 2,000 on letter A on 30 October 2026 unless said otherwise. */
function input(rows: LinkedPayment[], changes: Partial<AggregationInput> = {}): AggregationInput {
  const usual = { employee: {}, payDay: "2026-10-30", freq: "M1", gross: 2000 } as const;
  // The changes are spread last, so a `peers` among them replaces the rows given as the first
  // argument. Tests that need their own record therefore pass an empty list of rows.
  return { ...usual, nic, own: [], peers: peers(rows), ...changes };
}

/**
 * Narrows the result to figures. A refusal or null throws with its code, so a test fails with the
 * reason instead of a mismatch of fields.
 */
function borne(rows: LinkedPayment[], changes?: Partial<AggregationInput>): AggregatedNic {
  const result = aggregateNic(input(rows, changes));
  if (result === null || result.error) throw new Error(result?.error ?? "not aggregated");
  return result;
}

/**
 * Falls in the same tax month as the usual payday, 6 October to 5 November, but not in its tax
 * week, which is 26 October to 1 November.
 */
const october1000 = linked({ on: "2026-10-25", gross: 1000 });
const weekly300 = linked({ on: "2026-10-29", gross: 300, freq: "W1" });

describe("pay of one earnings period", () => {
  // The numbers are employee, employer and the three slices. For 1,000 and then 2,000, the total
  // of 3,000 has 1,952 above 1,048, and 8% of that is 156.16; the first payment bore nothing. The
  // employer owes 15% of the added 2,000. The first 1,000 has used the lower band up to 48, so the
  // slices of this payment are 0, 48 and 1,952.
  test.each<[string, LinkedPayment, Partial<AggregationInput>, number[]]>([
    ["1000, then 2000", october1000, {}, [156.16, 300, 0, 48, 1952]],
    [
      "3000, then 3000",
      linked({ on: "2026-10-25", gross: 3000 }),
      { gross: 3000 },
      [131.34, 450, 0, 0, 1189],
    ],
    [
      "400, then 400",
      linked({ on: "2026-10-25", gross: 400 }),
      { gross: 400 },
      [0, 57.45, 559, 241, 0],
    ],
    [
      "4000, then 2500",
      linked({ on: "2026-10-25", gross: 4000 }),
      { gross: 2500 },
      [61.34, 375, 0, 0, 189],
    ],
    ["weekly 300 in the week of the payday", weekly300, {}, [80.02, 300, 0, 0, 667]],
    [
      "a weekly payment after a monthly one in its week",
      linked({ on: "2026-10-29", gross: 2000, bore: [78.66, 285.6] }),
      { gross: 300, freq: "W1" },
      [6, 45, 0, 0, 0],
    ],
    [
      "fortnightly 600",
      linked({ on: "2026-10-20", gross: 600, freq: "W2" }),
      {},
      [120.04, 300, 0, 0, 1334],
    ],
    [
      "a payment of a removed employment",
      { ...october1000, rec: -1 },
      {},
      [156.16, 300, 0, 48, 1952],
    ],
  ])("%s", (_, row, changes, [employee, employer, atLEL, lelToPT, ptToUEL]) => {
    // The slices hold just what this payment adds. After 400 and 400 it reports the whole 559,
    // because the first payment alone didn't reach that level.
    const slices = { atLEL, lelToPT, ptToUEL };
    expect(borne([row], changes)).toMatchObject({ employee, employer, slices });
  });

  // On the total of 4,500 the employee owes 257.50. The second payment already bore 116.16 of it,
  // so the third is charged 141.34.
  test("three companies: the last payment is charged the NICs not yet paid by the other two", () => {
    const first = linked({ on: "2026-10-10", gross: 1000 });
    const { employee, employer } = borne([first], { gross: 1500 });
    expect([employee, employer]).toEqual([116.16, 225]);
    // The second payment was aggregated with the first, so it has to carry the NICs it really bore
    // and not those of 1,500 taken alone.
    const second = linked({ on: "2026-10-25", gross: 1500, bore: [employee, employer] });
    expect(borne([first, second])).toMatchObject({
      employee: 141.34,
      employer: 300,
      basis: {
        payrollIds: ["1000 on 2026-10-10", "1500 on 2026-10-25"],
        nicEarnings: 2500,
        eeNIC: 116.16,
        erNIC: 312.45,
      },
      range: { start: "2026-10-06", end: "2026-11-05" },
    });
  });

  // The fortnight of the payday runs from 19 October to 1 November. The fortnightly payment of 20
  // October is inside and sets the period, while the weekly one of 13 October is outside and
  // neither counts nor makes the period weekly.
  test("only jobs that are paid around the payday shorten the period", () => {
    const weekly = linked({ on: "2026-10-13", gross: 200, freq: "W1" });
    const fortnightly = linked({ on: "2026-10-20", gross: 1000, freq: "W2" });
    expect(borne([weekly, fortnightly], { gross: 3000 })).toMatchObject({
      freq: "W2",
      employee: 116.04,
      employer: 450,
      basis: { payrollIds: ["1000 on 2026-10-20"] },
    });
    // A weekly job last paid in May leaves the period monthly.
    const endedInMay = linked({ on: "2026-05-13", gross: 200, freq: "W1" });
    const monthly = linked({ on: "2026-10-30", gross: 3000 });
    expect(borne([endedInMay, monthly], { gross: 3000 })).toMatchObject({
      freq: "M1",
      employee: 131.34,
    });
  });

  test("a weekly payment joins the monthly one of its week, and so does its loan", () => {
    const monthly = linked({ on: "2026-10-30", gross: 2000 });
    // The week of the monthly payment is 26 October to 1 November, so of the three paydays tried
    // below only 31 October falls in it.
    const weeklyOn = (payDay: Day) => input([monthly], { payDay, freq: "W1", gross: 300 });
    expect(aggregateNic(weeklyOn("2026-10-22"))).toBeNull();
    expect(aggregateNic(weeklyOn("2026-11-05"))).toBeNull();
    // The weekly charge on 2,300 is 84.66, and the monthly payment bore 76.16 on its own period,
    // which leaves 8.50. The loan basis carries the other job's 2,000.
    expect(aggregateNic(weeklyOn("2026-10-31"))).toMatchObject({
      employee: 8.5,
      employer: 93.15,
      loan: { freq: "W1", earnings: 2000, studentLoan: 0, pgLoan: 0 },
    });
  });

  // With different letters the pay fills the bands in an order of letters, not of payment. H comes
  // before A, so both sequences of H 1,000 and A 2,000 cost the employer 300 in total: 0 and 300,
  // or 237.45 and 62.55. J also comes before A, which moves the 4,189 on A above the upper limit
  // and makes the employee's amount negative. F beside F needs no order.
  test.each<[string, number, string, number, number, number]>([
    ["H", 1000, "A", 2000, 156.16, 300],
    ["A", 2000, "H", 1000, 80, 62.55],
    ["Z", 2000, "A", 1500, 120, 225],
    ["A", 1500, "Z", 2000, 102.88, 62.55],
    ["A", 1000, "B", 2000, 97.61, 300],
    ["A", 1000, "M", 5000, 287.5, 184.2],
    ["A", 4189, "J", 4189, -104.68, 628.35],
    ["F", 1000, "F", 2000, 156.16, 137.55],
  ])("%s %i, then %s %i", (letter, before, category, gross, employee, employer) => {
    const row = linked({ on: "2026-10-25", gross: before, letter });
    expect(borne([row], { category, gross })).toMatchObject({ employee, employer });
  });

  // These give null and not a refusal, so the payment is calculated on its own. The payment of 2
  // October belongs to the tax month that ends on 5 October.
  test.each<[string, Partial<AggregationInput>]>([
    ["paid in another month", { peers: peers([linked({ on: "2026-10-02", gross: 1000 })]) }],
    ["an irregular job without a payment", { peers: peers([], { payrollType: "IR" }) }],
    ["not practicable here", { employee: { niAggregationOff: {} } }],
    ["not practicable there", { peers: peers([october1000], { notPracticable: true }) }],
    ["a director without a method, refused elsewhere", { employee: { jobTitle: "Director" } }],
  ])("%s: not aggregated", (_, changes) => {
    expect(aggregateNic(input([october1000], changes))).toBeNull();
  });
});

describe("an extra payment in a paid period", () => {
  // `ownEarlier` holds the totals that this employment was already paid and charged in the period;
  // the 500 comes on top.
  const extra = { gross: 500, ownEarlierLetter: "A" };

  // The total is 1,000 + 1,500 + 500 = 3,000, on which the employee owes 156.16. The 36.16 already
  // charged here comes off, leaving 120.
  test("is calculated on the whole period's pay", () => {
    const ownEarlier = { nicEarnings: 1500, eeNIC: 36.16, erNIC: 162.45 };
    const result = borne([october1000], { ...extra, ownEarlier });
    expect(result).toMatchObject({ employee: 120, employer: 137.55 });
  });

  // Pay of 8 October lies outside the week of 30 October, so 500 is added to 300 alone: 44.64 less
  // 4.64 is 40. Pay of 28 October is inside, so the total is 2,800 and the 76.16 it bore comes off
  // too.
  test.each<[Day, number, number]>([
    ["2026-10-08", 40, 75],
    ["2026-10-28", 13.86, 137.55],
  ])("with a weekly job only its week counts: earlier pay of %s", (on, employee, employer) => {
    const own = [paid({ on, gross: 2000 })];
    const ownEarlier = own[0]?.inPeriod;
    expect(borne([weekly300], { ...extra, own, ownEarlier })).toMatchObject({ employee, employer });
  });

  // The stored payment is on letter M while the period's earlier letter is given as A.
  test("has to keep the period's letter", () => {
    const own = [paid({ on: "2026-10-08", gross: 2000, letter: "M" })];
    const changes = { ...extra, own, ownEarlier: own[0]?.inPeriod };
    const refused = { aggregated: true, error: "AGG_SUPPLEMENTARY_PERIOD" };
    expect(aggregateNic(input([october1000], changes))).toEqual(refused);
  });
});

describe("a refund", () => {
  const monthly5000 = linked({ on: "2026-10-29", gross: 5000 });
  // The monthly 5,000 bore 267.50. Put into one week with 100 more, the total of 5,100 owes
  // 140.66, so the employee gets 126.84 back, while the employer still owes 63.15. The cases below
  // share this result.
  const refund = borne([monthly5000], { freq: "W1", gross: 100 });
  const blocks = (empeeContribnsYTD: number) =>
    blocksOf({ NIlettersAndValues: { niLetter: "A", empeeContribnsYTD } });

  test("is due when NICs on the period's total are less than those already paid", () => {
    expect(refund).toMatchObject({ freq: "W1", employee: -126.84, employer: 63.15 });
  });

  // The columns are the employee's NICs to date, the refund made here and what is left over. With
  // 20 paid to date, 20 is refunded and 106.84 remains.
  test.each([
    [20, -20, 106.84],
    [0, 0, 126.84],
    [200, -126.84, 0],
  ])("with %i paid to date this employment refunds %f", (toDate, employee, left) => {
    const range = { from: "2026-10-26", to: "2026-11-01" };
    // The remainder is null, not zero amounts, when the whole refund fits. The employer's 63.15 is
    // a charge, so the cap leaves it alone.
    expect(capToOwnYtd(refund, blocks(toDate), "A")).toEqual({
      employee,
      employer: 63.15,
      remainder: left === 0 ? null : { employee: left, employer: 0, ...range },
    });
  });

  // From pension age on, only the employer pays.
  test.each([
    [-20, -10, 10],
    [0, 0, 0],
  ])(
    "an employer's refund is left too, beside one of %f to the employee",
    (due, employee, left) => {
      const own = { niLetter: "A", empeeContribnsYTD: 10, totalEmpNICYTD: 30 };
      // The employer is due 50 back but has paid 30 to date, so 30 is refunded and 20 left,
      // whatever happens on the employee's side.
      const carried = { ...refund, employee: due, employer: -50 };
      expect(capToOwnYtd(carried, blocksOf({ NIlettersAndValues: own }), "A")).toMatchObject({
        employee,
        employer: -30,
        remainder: { employee: left, employer: 20 },
      });
    },
  );
});

describe("with a director", () => {
  const director: LinkedEmployment = { jobTitle: "Director", director: { code: "AN" } };
  const appointed = (appointedOn: Day) => ({
    ...director,
    director: { code: "AN", appointedOn } as const,
  });
  // Makes payments on the 28th of the first `count` months of the tax year. January and February
  // sort before "04" and so get the year 2027.
  const monthlyUpTo = (count: number, facts: Omit<PaymentFacts, "on">) =>
    ["04", "05", "06", "07", "08", "09", "10", "11", "12", "01", "02"]
      .slice(0, count)
      .map((month) => ({ ...facts, on: `${month < "04" ? 2027 : 2026}-${month}-28` }));

  test("the annual period governs the pay of both companies", () => {
    const april = [linked({ on: "2026-04-20", gross: 1000, bore: [0, 0] })];
    // 4,000 so far is below the annual thresholds, so no NICs are due yet. The loan stays on the
    // monthly pay and counts the other job's 1,000.
    const first = { payDay: "2026-04-28", gross: 3000, peers: peers(april, director) };
    expect(borne([], first)).toMatchObject({
      mode: "director",
      weeks: 52,
      start: "2026-04-06",
      employee: 0,
      employer: 0,
      slices: { atLEL: 0, lelToPT: 0, ptToUEL: 0 },
      loan: { freq: "M1", earnings: 1000 },
    });
    // The loan is due on the week of a job that is paid weekly.
    const weekly = ["2026-04-20", "2026-04-27"].map((on) =>
      linked({ on, gross: 500, freq: "W1", bore: [0, 0] }),
    );
    // Of the two weekly payments, 27 April alone shares the tax week of 28 April, so the loan
    // basis is 500 and not 1,000.
    expect(borne([], { ...first, peers: peers(weekly, director) })).toMatchObject({
      loan: { freq: "W1", earnings: 500 },
    });

    // The year's pay is 11 x 1,000 + 10 x 3,000 + 3,000 = 44,000. The employee owes 2,514.40 on
    // that, less ten times 200 already paid, which is 514.40; the employer owes 5,850 less 4,000.
    const rows = monthlyUpTo(11, { gross: 1000, bore: [0, 0] }).map((facts) => linked(facts));
    const own = monthlyUpTo(10, { gross: 3000, bore: [200, 400] }).map(paid);
    const last = { payDay: "2027-02-28", gross: 3000, own, peers: peers(rows, director) };
    expect(borne([], last)).toMatchObject({ employee: 514.4, employer: 1850 });
  });

  // The other company's appointment of 10 June is earlier than this one's of 28 October, so 43
  // weeks apply to both. On the total of 13,000, the 2,605 in the main band at 8% gives 208.40.
  test("the longest director period is taken, and pay before it stays outside", () => {
    const july = [linked({ on: "2026-07-28", gross: 10_000, bore: [0, 879.75] })];
    const longer = peers(july, appointed("2026-06-10"));
    expect(
      borne([], { gross: 3000, employee: appointed("2026-10-28"), peers: longer }),
    ).toMatchObject({
      weeks: 43,
      start: "2026-06-10",
      employee: 208.4,
      employer: 450,
      slices: { atLEL: 0, lelToPT: 395, ptToUEL: 2605 },
    });

    // The 3,000 of May was paid before the director period that starts on 6 October. Counted in,
    // it would raise the employer's 75.
    const own = [paid({ on: "2026-05-28", gross: 3000 })];
    const october = [linked({ on: "2026-10-20", gross: 1000, bore: [0, 150] })];
    const shorter = peers(october, appointed("2026-10-06"));
    expect(borne([], { gross: 3000, own, peers: shorter })).toMatchObject({
      weeks: 26,
      employee: 0,
      employer: 75,
    });
  });

  // An appointment that ended before this tax year no longer brings the annual period.
  test.each<[string, LinkedEmployment]>([
    ["ceased", { ...director, director: { code: "AL", ceasedOn: "2026-03-31" } }],
    ["left", { ...director, leavingDetails: { status: true, dateOfLeaving: "2026-03-31" } }],
  ])("who %s in an earlier year, the ordinary earnings period applies", (_, record) => {
    expect(borne([], { peers: peers([october1000], record) }).mode).toBe("period");
  });

  // The payment of 25 September is in an earlier tax month, so 1,000 is counted and not 1,900,
  // even though NICs would look at the whole year.
  test("loans stay on the pay period, which irregular pay doesn't have", () => {
    const rows = [october1000, linked({ on: "2026-09-25", gross: 900 })];
    const basis = { freq: "M1", earnings: 1000, studentLoan: 0, pgLoan: 0 };
    expect(loanBasisDirector(rows, "2026-10-30", "M1")).toEqual(basis);
    expect(loanBasisDirector(rows, "2026-10-30", "IR")).toBeNull();
    expect(loanBasisDirector(rows, "2026-10-30", null)).toBeNull();
  });

  const may = (changes: Partial<LinkedPayment> = {}, letter = "A") =>
    linked({ on: "2026-05-28", gross: 1000, letter }, changes);
  // An opening balance blocks the calculation for its own tax year alone: 2026 is refused and 2025
  // isn't.
  test.each<[string | null, string, LinkedPayment, LinkedEmployment]>([
    ["AGG_DIRECTOR_AL", "on AL", may(), { ...director, director: { code: "AL" } }],
    ["AGG_LINKED_DIRECTOR_METHOD", "without a method", may(), { jobTitle: "Director" }],
    ["AGG_OPENING_YTD", "brought forward", may(), { ...director, openingYtdYear: 2026 }],
    [null, "brought forward last year", may(), { ...director, openingYtdYear: 2025 }],
    ["AGG_DIRECTOR_LETTERS", "another letter in May", may({}, "C"), director],
    ["AGG_OTHER_OPEN_RUN", "a draft of May", may({ submissionStatus: "draft" }), director],
  ])("%s: %s", (error, _, row, record) => {
    // A draft dated after the payday. It is present in all the cases, and the one expecting no
    // error shows that it doesn't block the payment, while a draft of May does.
    const later = linked({ on: "2026-11-28", gross: 1000 }, { submissionStatus: "draft" });
    const state = aggregationState({
      employee: {},
      payDay: "2026-10-30",
      freq: "M1",
      peers: peers([row, later], record),
    });
    expect(state).toEqual({ aggregated: true, error });
  });
});

describe("refusals", () => {
  const irregular = linked({ on: "2026-10-29", gross: 300, freq: "IR" });
  // Irregular pay is refused on either side, whether the other job's or this one's. F is refused
  // here because it has no order relative to A, although F beside F was calculated above.
  test.each<[string, LinkedPayment, Partial<AggregationInput>]>([
    ["AGG_PERIODS_COVERED", october1000, { periods: 2 }],
    ["AGG_OTHER_MULTI_PERIOD", { ...october1000, periodsCovered: 2 }, {}],
    ["AGG_NO_BASIS", { ...october1000, inPeriod: null }, {}],
    ["AGG_IRREGULAR", irregular, {}],
    ["AGG_IRREGULAR", weekly300, { freq: "IR" }],
    ["AGG_LETTER_ORDER", october1000, { category: "F" }],
    ["AGG_OTHER_OPEN_RUN", { ...weekly300, submissionStatus: "ready" }, {}],
  ])("%s", (error, row, changes) => {
    expect(aggregateNic(input([row], changes))).toEqual({ aggregated: true, error });
  });

  // Drafts and ready payments can still be sent, while pending and submitting ones await an
  // answer. When both kinds are present, the unsent one decides the text.
  test("another payment that isn't accepted yet has to be sent first, or HMRC's answer awaited", () => {
    const textWith = (...statuses: string[]) => {
      const rows = statuses.map((submissionStatus) => ({ ...october1000, submissionStatus }));
      const { error, reason } = aggregateNic(input(rows)) as AggregationRefused;
      expect(error).toBe("AGG_OTHER_OPEN_RUN");
      return aggregationRefusal(error, reason).en;
    };
    expect(textWith("ready")).toMatch(/send that one first\. If you can't see it, ask/u);
    expect(textWith("pending", "draft")).toMatch(/send that one first\./u);
    expect(textWith("accepted", "pending")).toMatch(/wait for the answer\.$/u);
    expect(textWith("submitting")).toMatch(/wait for the answer\.$/u);
  });

  // In an ordinary month the choice can be taken back as soon as this payment is accepted. With a
  // director it has to last until the tax year ends.
  test("“Not practicable” is advised only with the time to take it back", () => {
    const adviceWith = (row: Partial<LinkedPayment>, record?: LinkedEmployment) => {
      const rows = [{ ...october1000, ...row }];
      const found = aggregateNic(input(rows, { peers: peers(rows, record) })) as AggregationRefused;
      return aggregationRefusal(found.error, found.reason).en;
    };
    const director: LinkedEmployment = { jobTitle: "Director", director: { code: "AN" } };
    for (const row of [{ inPeriod: null }, { periodsCovered: 2 }]) {
      expect(adviceWith(row)).toMatch(/Once HMRC has accepted this payment, choose “Add together/u);
      // The whole tax year counts together, so that payment would refuse the next one, too.
      expect(adviceWith(row, director)).toMatch(/From 6 April, choose “Add together again”\.$/u);
    }
  });

  test("a payment of this employment without stored figures isn't treated as zero", () => {
    const own = [{ ...paid({ on: "2026-10-28", gross: 2000 }), inPeriod: null }];
    expect(aggregateNic(input([weekly300], { own }))).toMatchObject({ error: "AGG_NO_BASIS" });
    // A payment with stored NI earnings of zero has nothing to add, so the result equals the one
    // without it, even though its period figures are missing.
    const correction = { ...own[0]!, NIlettersAndValues: { grossEarningsForNICsInPd: 0 } };
    const without = aggregateNic(input([weekly300]));
    expect(aggregateNic(input([weekly300], { own: [correction] }))).toEqual(without);
  });
});

describe("another record at the same company", () => {
  const here = { ...october1000, isSameCompany: true };
  const irregular = linked({ on: "2026-10-29", gross: 300, freq: "IR" }, { isSameCompany: true });
  const director = { jobTitle: "Director", director: { code: "AL" } } as const;

  // These other records at the same company stay in the calculation. The result may be figures or
  // a refusal, so the test asks just that it isn't null.
  test.each<[string, LinkedPayment[], Partial<AggregationInput>]>([
    ["pay that counts together", [here], {}],
    ["a draft", [{ ...here, submissionStatus: "draft" }], {}],
    [
      "a draft beside a payment without figures",
      [
        { ...here, inPeriod: null },
        { ...here, submissionStatus: "ready" },
      ],
      {},
    ],
    ["a director on the alternative method", [here], { employee: director }],
  ])("counts: %s", (_, rows, changes) => {
    expect(countedPeers(input(rows, changes)).isOtherRecordLeftOut).toBe(false);
    expect(aggregateNic(input(rows, changes))).not.toBeNull();
  });

  // The same problems that refuse a payment when the other job is at an associated company leave
  // the record out here, so the payment goes ahead alone.
  test.each<[string, LinkedPayment, Partial<AggregationInput>]>([
    ["irregular pay", irregular, {}],
    ["pay of a removed record", { ...irregular, rec: -1 }, {}],
    ["pay without figures", { ...here, inPeriod: null }, {}],
    ["a payment for several periods", here, { periods: 2 }],
    ["a letter without an order", here, { category: "F" }],
  ])("is left out, with its indicator on the FPS: %s", (_, row, changes) => {
    const records = [{ isSameCompany: true }];
    const facts = input([], { ...changes, peers: { records, rows: [row] } });
    expect(aggregateNic(facts)).toBeNull();
    const { peers: counted, isOtherRecordLeftOut } = countedPeers(facts);
    expect(isOtherRecordLeftOut).toBe(true);
    // The counted peers have to be passed on, not the original ones, for the indicator to agree
    // with the calculation.
    expect(linkedActive({ ...facts, peers: counted })).toBe(false);
  });

  test("leaves the pay at an associated company in", () => {
    const there = { ...october1000, rec: 1 };
    // Record 0 is at the same company and record 1 at an associated one. Leaving out the irregular
    // row must not drop the 1,000 of the other.
    const both = { records: [{ isSameCompany: true }, {}], rows: [irregular, there] };
    expect(borne([], { peers: both })).toMatchObject({
      employee: 156.16,
      basis: { payrollIds: ["1000 on 2026-10-25"] },
    });
    // The same irregular pay at the associated company does refuse the payment, even beside a row
    // that would be left out.
    const irregularThere = { ...irregular, rec: 1, isSameCompany: false };
    const refused = { ...both, rows: [irregular, irregularThere] };
    expect(aggregateNic(input([], { peers: refused }))).toMatchObject({ error: "AGG_IRREGULAR" });
  });
});

describe("what is known before the payment", () => {
  const facts = { employee: {}, payDay: "2026-10-30", freq: "M1" } as const;

  // The result has three forms: null for no aggregation, a null error when the payment can go
  // ahead, and otherwise the code. Missing peers and an unreadable payday both give null.
  test("the state tells whether it will be aggregated", () => {
    const stateWith = (rows: LinkedPayment[]) => aggregationState({ ...facts, peers: peers(rows) });
    expect(stateWith([october1000])).toEqual({ aggregated: true, error: null });
    expect(stateWith([{ ...october1000, submissionStatus: null }])?.error).toBeNull();
    expect(stateWith([])).toBeNull();
    expect(aggregationState(facts)).toBeNull();
    expect(aggregationState({ ...facts, payDay: "?", peers: peers([october1000]) })).toBeNull();
  });

  // A linked job counts before it has paid anything, as long as it overlaps the tax month of 6
  // October to 5 November. Leaving on the 6th still overlaps, leaving on the 5th doesn't, and
  // neither does starting on 6 November. Irregular pay looks at its own week, which the payment of
  // 25 October misses by a day.
  test.each<[boolean, string, Partial<AggregationInput>]>([
    [true, "a job that will still pay", { peers: peers([]) }],
    [
      true,
      "one left on the period's first day",
      { peers: peers([], { leavingDate: "2026-10-06" }) },
    ],
    [false, "one left before", { peers: peers([], { leavingDate: "2026-10-05" }) }],
    [false, "one that starts after", { peers: peers([], { dateStarted: "2026-11-06" }) }],
    [false, "a pension", { peers: peers([], { pensionPayee: true }) }],
    [true, "a payment of a removed job", { peers: { records: [], rows: [october1000] } }],
    [
      false,
      "irregular pay of another week",
      { freq: "IR", peers: { records: [], rows: [october1000] } },
    ],
    [false, "not practicable", { employee: { niAggregationOff: {} }, peers: peers([october1000]) }],
    [false, "no other job", {}],
  ])("the FPS says aggregated, %s: %s", (active, _, changes) => {
    expect(linkedActive({ ...facts, ...changes })).toBe(active);
  });
});

/*
 * Runs payrolled benefits through payments as a payroll would: earlier payrolls are summed per
 * record, the next payment takes its share from what is left, and its lines become history for the
 * payment after it. The helpers carry that loop, so tests can follow a record over several months.
 * Totals, one-offs, irregular pay, refusals and the replacement of a rejected run are checked on
 * top of it.
 */
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { describe, expect, test } from "vitest";
import { addDays } from "../calendar/days.ts";
import { periodNumber } from "../calendar/payPeriods.ts";
import { taxMonthStart } from "../calendar/taxCalendar.ts";
import { addPounds } from "../money/pounds.ts";
import {
  type BenefitPayment,
  type BenefitRecord,
  benefitsBesideVehicles,
  benefitsForPayroll,
  type PaymentBenefits,
} from "./benefitsForPayroll.ts";
import { oneOffsTaken, withRejectedOneOffs } from "./oneOffs.ts";
import { benefitRefusal, bikRefusal } from "./paymentRefusals.ts";
import { payrolledByRecord, type PayrollWithLines } from "./payrolledByRecord.ts";

const gym: BenefitRecord = {
  _id: "gym",
  category: "gym_membership",
  amount: 50,
  paymentFrequency: "monthly",
  effectiveDate: "2026-04-06",
  endDate: null,
  includeInPayroll: true,
  paidToEmployee: false,
  isActive: true,
};
const medical = { ...gym, _id: "medical", category: "medical_insurance", amount: 100 } as const;
const vouchers = { ...gym, _id: "vouchers", category: "vouchers" } as const;
const tools = {
  ...gym,
  _id: "tools",
  category: "tool_allowances",
  amount: 20,
  paidToEmployee: true,
} as const;

const payDayOf = (month: number): string => addDays(taxMonthStart(2026, month), 21);

/**
 * Sums the earlier payrolls up to this payday first, since the share depends on what was already
 * taxed. `payment` is spread last, so a test can override any of the derived fields.
 */
function payOn(payDay: string, payment: Partial<BenefitPayment>, paid: PayrollWithLines[] = []) {
  const { byId, lastPayDay } = payrolledByRecord(paid, 2026, payDay);
  const freq: PayFrequency = payment.freq ?? "M1";
  return benefitsForPayroll({
    payDay,
    freq,
    periodNumber: periodNumber(payDay, freq),
    payrolledById: byId,
    lastPayDay,
    ...payment,
  });
}

function benefitsOn(...payment: Parameters<typeof payOn>): PaymentBenefits {
  const benefits = payOn(...payment);
  // An error result has no lines or totals. Throwing narrows the type for the callers and shows
  // the refusal in the test output, so tests that expect a refusal call `payOn` instead.
  if ("error" in benefits) throw new Error(JSON.stringify(benefits));
  return benefits;
}

/** Makes monthly payments from April on and returns their payrolls. */
function payMonths(payments: readonly Partial<BenefitPayment>[]): PayrollWithLines[] {
  const payrolls: PayrollWithLines[] = [];
  for (const payment of payments) {
    // The number of payrolls so far sets the month: the first payment falls in tax month 1, the
    // seventh in month 7. Each payment also receives the payrolls before it, so the order of the
    // list matters.
    const paymentDate = payDayOf(payrolls.length + 1);
    const { lines } = benefitsOn(paymentDate, payment, payrolls);
    payrolls.push({ payment: { paymentDate, benefitLines: lines } });
  }
  return payrolls;
}

describe("the totals of a payment", () => {
  // In the first row, 100 + 50 + 20 is 170. Class 1 takes the vouchers and the cash allowance, 70,
  // but not the insurance premium. The same insurance paid out as money does count for Class 1. A
  // yearly 1,200 adds 100 in the first month.
  test.each<[string, BenefitRecord[], object]>([
    [
      "cash, benefits in kind and vouchers",
      [medical, vouchers, tools],
      { all: 170, cash: 20, nonCash: 150, class1: 70 },
    ],
    [
      "a premium that bears no Class 1 NIC",
      [{ ...medical, amount: 1_200, paymentFrequency: "annual" }],
      { all: 100, cash: 0, nonCash: 100, class1: 0 },
    ],
    [
      "insurance that is paid to the employee",
      [gym, { ...medical, amount: 30, paidToEmployee: true }],
      { all: 80, cash: 30, nonCash: 50, class1: 30 },
    ],
    [
      "records that aren't payrolled",
      [
        { ...gym, includeInPayroll: false },
        { ...gym, isActive: false },
      ],
      { all: 0, cash: 0, nonCash: 0, class1: 0 },
    ],
  ])("%s", (_name, records, period) => {
    expect(benefitsOn(payDayOf(1), { records }).period).toEqual(period);
  });

  test("vouchers are totalled separately from benefits liable to Class 1A", () => {
    const { period } = benefitsOn(payDayOf(1), { records: [gym, vouchers, tools] });
    // Class 1 earnings of 70 less the cash of 20 leave 50 of vouchers, and taking those from the
    // 100 in kind leaves 50 for the gym.
    expect(benefitsBesideVehicles(period)).toEqual({ otherPeriod: 50, voucherPeriod: 50 });
  });

  test("a payment after leaving and an extra payment include no benefits", () => {
    for (const flag of [{ pal: true }, { extraRow: true }]) {
      expect(benefitsOn(payDayOf(1), { records: [gym], ...flag }).period.all).toBe(0);
    }
  });

  test("medical cover is excluded in years in which it is payrolled with cars", () => {
    // The empty start date would make the medical record invalid. It causes no refusal because
    // excluded records are skipped before they are validated; swapping those two steps would block
    // the payment.
    const records = [{ ...medical, effectiveDate: "" }, tools];
    const { lines } = benefitsOn(payDayOf(1), { records, excludeMedical: true });
    expect(lines).toEqual([
      { id: "tools", category: "tool_allowances", annual: 240, done: 0, period: 20, cash: true },
    ]);
  });
});

describe("a record's share", () => {
  const oneOff = { ...gym, _id: "once", amount: 500, paymentFrequency: "one-time" } as const;

  test("late wages include a one-off once and recurring benefits for each period", () => {
    const records: BenefitRecord[] = [
      { ...oneOff, effectiveDate: "2026-11-10" },
      { ...gym, amount: 1_200, paymentFrequency: "annual", effectiveDate: "2026-11-06" },
    ];
    // The one-off adds its whole 500 whatever the number of periods. The remaining 514.26 is three
    // shares of 171.42, which is 1,200 / 7 rounded down to the penny.
    expect(benefitsOn("2026-11-28", { records, periodsCovered: 3 }).period.all).toBe(1_014.26);
  });

  test("a one-off counts to the end of the pay period, everything else to the payday", () => {
    const later = { effectiveDate: "2026-05-03" };
    const records = [
      { ...oneOff, ...later },
      { ...gym, ...later },
    ];
    // Both records start on 3 May, after the payday but before the end of the pay period. That end
    // extends the limit for one-offs alone, and without it the payday is the limit for both.
    const { lines } = benefitsOn("2026-04-28", { records, periodEnd: "2026-05-05" });
    expect(lines.map(({ id }) => id)).toEqual(["once"]);
    expect(benefitsOn("2026-04-28", { records }).lines).toEqual([]);
  });

  test("a benefit that is payrolled late catches up", () => {
    // Nothing was taxed before month 7, so the year's 600 is spread over the six months that are
    // left, 100 each, instead of 50.
    expect(benefitsOn(payDayOf(7), { records: [gym] }).period.all).toBe(100);
    const fromOctober = { ...gym, amount: 600, paymentFrequency: "annual" } as const;
    const records = [{ ...fromOctober, effectiveDate: "2026-10-06" }];
    expect(benefitsOn(payDayOf(7), { records }).period.all).toBe(100);
  });

  test("a leaver's final payroll takes the rest", () => {
    // Six payments of 50 come to 300. The leaving date cuts the year's value to 317.26, so the
    // final payment takes 17.26 and not another 50.
    const last = { records: [gym], final: true, leavingDay: "2026-10-15" };
    const payrolls = payMonths([...Array.from({ length: 6 }, () => ({ records: [gym] })), last]);
    expect(payrolledByRecord(payrolls, 2026).byId).toEqual({ gym: 317.26 });
  });

  test("irregular payments take the days since the last one, at the yearly rate", () => {
    const records = [{ ...gym, amount: 2_000, paymentFrequency: "annual" } as const];
    const paid = [{ paymentDate: "2026-06-30" }];
    // 1 July to 25 August is 56 days, and 2,000 × 56 / 365 rounds down to 306.84. The earlier
    // payment needs no benefit lines here, because its date alone sets where the days start.
    expect(benefitsOn("2026-08-25", { records, freq: "IR" }, paid).period.all).toBe(306.84);
    // The 31 days from 1 May, and not more than the 61 days that the benefit lasts.
    const short = [{ ...gym, effectiveDate: "2026-05-01", endDate: "2026-06-30" }];
    expect(benefitsOn("2026-05-31", { records: short, freq: "IR" }).period.all).toBe(50.95);
    // The 123 days from 1 May would be worth 202.19, but a share can't exceed the record's value
    // for the year: 600 × 61 / 365 = 100.27.
    expect(benefitsOn("2026-08-31", { records: short, freq: "IR" }).period.all).toBe(100.27);
  });
});

test("amounts already payrolled are summed per record, up to the payday and within the tax year", () => {
  const line = { id: "vouchers", period: 10.1 };
  // The entries mix the accepted shapes: the date at the top or inside `payment`, as text or as a
  // `Date`, and lines under either name. The first belongs to the previous tax year and is left
  // out. Up to and including 28 May, 10.1 + 0.2 makes 10.3; without a payday limit, June counts
  // too.
  const payrolls: PayrollWithLines[] = [
    { paymentDate: "2026-04-05", benefitLines: [line] },
    { paymentDate: new Date("2026-04-06"), class1Lines: [line] },
    { payment: { paymentDate: "2026-05-28", benefitLines: [{ id: "vouchers", period: 0.2 }] } },
    { payment: { paymentDate: "2026-06-28", benefitLines: [line] } },
  ];
  expect(payrolledByRecord(payrolls, 2026, "2026-05-28")).toEqual({
    byId: { vouchers: 10.3 },
    lastPayDay: "2026-05-28",
  });
  expect(payrolledByRecord(payrolls, 2026).byId).toEqual({ vouchers: addPounds(10.3, 10.1) });
});

describe("refusals", () => {
  test("an invalid record is refused and named in the message", () => {
    // One invalid record refuses the whole payment, even though the gym record before it is valid.
    // No partial lines come back.
    const problem = payOn(payDayOf(1), { records: [gym, { ...vouchers, effectiveDate: "" }] });
    expect(problem).toEqual({
      error: "BENEFIT_RECORD_INVALID",
      id: "vouchers",
      category: "vouchers",
      reason: "missing",
      field: "effectiveDate",
    });
    // Narrows the union for TypeScript, since `field` exists on just one of the results. It can't
    // skip the check below unnoticed, because the comparison above would have failed already.
    if (!("field" in problem)) return;
    expect(benefitRefusal("Ada / Lovelace", problem).en).toBe(
      "Ada/Lovelace: the benefit record (vouchers) is not valid: start date missing.",
    );
  });

  test("a total from previous software is refused without an estimate, if any benefit would be taxed", () => {
    const total = { openingBenefits: 600 };
    expect(payOn(payDayOf(3), { records: [gym], ...total })).toEqual({
      error: "BENEFIT_OPENING_UNKNOWN",
      id: "",
      category: "",
      reason: "opening",
    });
    // Without a record to tax, the opening total doesn't matter and no refusal is given. An
    // explicit null for `opening` differs from leaving it out: it counts as an answer, so the
    // total of 600 no longer blocks the payment.
    expect(benefitsOn(payDayOf(3), { records: [], ...total }).lines).toEqual([]);
    expect(benefitsOn(payDayOf(3), { records: [gym], opening: null, ...total }).lines).toHaveLength(
      1,
    );
  });

  test("a car's refusal names the car", () => {
    const incomplete = { error: "BIK_CAR_INCOMPLETE", reason: "price", car: "CAR01" } as const;
    expect(bikRefusal("Ada Lovelace", incomplete)).toEqual({
      code: "BIK_CAR_INCOMPLETE",
      tr: "Ada Lovelace: şirket aracının (CAR01) kaydında eksik ya da geçersiz: liste fiyatı.",
      en: "Ada Lovelace: missing or not valid in the record of the company car (CAR01): list price.",
    });
  });
});

test("one-offs of a rejected run are included again in the run that replaces it", () => {
  const award = { ...gym, _id: "award", amount: 500, paymentFrequency: "one-time" } as const;
  const first = benefitsOn(payDayOf(1), { records: [award, gym] });
  const taken = oneOffsTaken([award, gym], first.lines);
  expect(taken).toEqual(["award"]);

  // Stands for the award after its first payroll, when it is no longer marked for payroll. The ids
  // kept in `undo` of the rejected run are what bring it back, so the replacing run totals 500 +
  // 50.
  const switchedOff = { ...award, includeInPayroll: false };
  const rejected = [{ _id: "2", undo: { oneTimeBenefitIds: taken } }];
  const records = withRejectedOneOffs([switchedOff, gym], rejected);
  const replacing = benefitsOn(payDayOf(1), { records });
  expect(replacing.period.all).toBe(550);
  const paid = [{ paymentDate: payDayOf(1), benefitLines: replacing.lines }];
  // The award is still among the records, but its 500 is already taxed, which leaves a share of 0
  // and therefore no line.
  expect(benefitsOn(payDayOf(2), { records }, paid).lines.map(({ id }) => id)).toEqual(["gym"]);
  const madeAgain = [{ _id: "3", benefitLines: replacing.lines }];
  // Run 3 came after the rejected run 2 and paid the award again, so it stays switched off. Run 1
  // came before it, so its line doesn't stop the award from being restored.
  expect(withRejectedOneOffs([switchedOff], rejected, madeAgain)).toEqual([switchedOff]);
  // The rejected run had corrected what an earlier one had paid.
  const corrected = [{ _id: "1", benefitLines: replacing.lines }];
  expect(withRejectedOneOffs([switchedOff], rejected, corrected)).toEqual([award]);
});

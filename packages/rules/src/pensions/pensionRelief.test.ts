import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { ReliefMethod } from "@quorvex/contracts/pensionContribution";
import { describe, expect, test } from "vitest";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { contributionsOf } from "./paymentContributions.ts";
import {
  contributionPence,
  isValidChoice,
  pensionDeduction,
  pensionYtd,
  reliefMethodFor,
} from "./pensionRelief.ts";
import { ratesFor, type RatesChange } from "./pensionRates.ts";

const { pensionLimits } = getConfig("26-27", config);

test("an employee's own method wins over the company's, and there is no default", () => {
  const company = { pensionScheme: { reliefMethod: "net_pay" } };
  const own = { pensionReliefMethod: "relief_at_source" } as const;
  expect(reliefMethodFor(own, company)).toBe("relief_at_source");
  expect(reliefMethodFor({ pensionReliefMethod: "" }, company)).toBe("net_pay");
  expect(reliefMethodFor({}, {})).toBeNull();
  expect(["", null, undefined, "net_pay", "ras"].map(isValidChoice)).toEqual([
    true,
    true,
    true,
    true,
    false,
  ]);
});

test.each([
  [1.005, 101],
  [2.675, 268],
  [80.3 * 0.05, 402],
  [19.9615, 1_996],
  [11.9769, 1_198],
  [0.004_999, 0],
  [Number.NaN, 0],
  [undefined, 0],
])("a contribution of %s is %i pence", (pounds, pence) => {
  expect(contributionPence(pounds)).toBe(pence);
});

const rates = { employeeRate: 5, employerRate: 3 };
test.each<[PayFrequency, number, number, ReliefMethod, number, number, number]>([
  ["M1", 2_500, 1, "net_pay", 99, 99, 59.4],
  ["M1", 2_500, 1, "relief_at_source", 99, 79.2, 59.4],
  ["M1", 3_020, 1, "relief_at_source", 125, 100, 75],
  ["M1", 5_000, 2, "net_pay", 198, 198, 118.8],
  ["M1", 500, 1, "net_pay", 0, 0, 0],
  ["W1", 519.23, 1, "relief_at_source", 19.96, 15.97, 11.98],
])("%s pay of %d for %i periods under %s", (freq, pay, periodsCovered, method, ...figures) => {
  const payment = { pay, freq, periodsCovered, ...rates };
  const { employee, employer } = contributionsOf(payment, pensionLimits);
  const deduction = pensionDeduction({ grossContribution: employee, method });
  expect([deduction?.gross, deduction?.deducted, employer]).toEqual(figures);
});

test("each method fills its own FPS item", () => {
  expect(pensionDeduction({ grossContribution: 99, method: "net_pay" })).toEqual({
    method: "net_pay",
    gross: 99,
    deducted: 99,
    paid: 99,
    notPaid: 0,
    taxRelief: 99,
  });
  const atSource = (grossContribution: number) =>
    pensionDeduction({ grossContribution, method: "relief_at_source" });
  expect(atSource(99)).toMatchObject({ paid: 0, notPaid: 79.2, taxRelief: 0 });
  expect([1.01, 0.01, 10.05, 124.37, -5].map((gross) => atSource(gross)?.deducted)).toEqual([
    0.81, 0.01, 8.04, 99.5, 0,
  ]);
  expect(pensionDeduction({ grossContribution: 99, method: "" })).toBeNull();
});

describe("the year to date", () => {
  test("keeps an item once it was reported, and never starts one at zero", () => {
    expect(pensionYtd({})).toEqual({});
    expect(pensionYtd({ prior: { figuresToDate: {} }, paid: 99 })).toEqual({ paidYTD: 99 });
    const figuresToDate = { empeePenContribnsPaidYTD: 297 };
    expect(pensionYtd({ prior: { figuresToDate } })).toEqual({ paidYTD: 297 });
    expect(pensionYtd({ prior: { figuresToDate }, notPaid: 79.2 })).toEqual({
      paidYTD: 297,
      notPaidYTD: 79.2,
    });
    const none = { figuresToDate: { empeePenContribnsNotPaidYTD: 0 } };
    expect(pensionYtd({ prior: none })).toEqual({ notPaidYTD: 0 });
  });
});

const optedOut = { workplacePension: "opt-out", employeeRate: 0, employerRate: 0 };
const free = { ...optedOut, workplacePension: "opt-in" };
const member = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 };
test.each<[string, RatesChange, object]>([
  [
    "a member without rates takes the minimum",
    { status: "opt-in", ee: "", er: null },
    { employeeRate: 5, employerRate: 3 },
  ],
  ["the employer may pay all", { status: "opt-in", ee: 0 }, { employeeRate: 0, employerRate: 3 }],
  ["the highest rate", { status: "opt-in", ee: 100, cur: member }, { employeeRate: 100 }],
  ["text is read", { status: "opt-in", ee: "4.5", cur: member }, { employeeRate: 4.5 }],
  ["a blank keeps the stored rate", { status: "opt-in", ee: " ", cur: member }, {}],
  [
    "a stored rate out of range is none",
    {
      status: "opt-in",
      cur: { ...member, employeeRate: 150 },
    },
    { employeeRate: 5 },
  ],
  ["leaving writes only what is sent", { status: "opt-out", er: 4, cur: {} }, { employerRate: 4 }],
  [
    "nobody joins without contributing",
    { status: "opt-in", cur: optedOut },
    {
      error: "PENSION_RATES_REQUIRED",
    },
  ],
  [
    "nobody changes to nothing",
    { status: "opt-in", ee: 0, er: 0, cur: member },
    {
      error: "PENSION_RATES_REQUIRED",
    },
  ],
  ...(["ee", "er"] as const).map((rate): [string, RatesChange, object] => [
    `nobody changes the last rate, ${rate}, to nothing`,
    {
      status: "opt-in",
      [rate]: 0,
      cur: { ...member, [rate === "ee" ? "employerRate" : "employeeRate"]: 0 },
    },
    { error: "PENSION_RATES_REQUIRED" },
  ]),
  [
    "a member stored with nothing can be edited",
    { status: "opt-in", ee: 0, er: 0, cur: free },
    { employeeRate: 0, employerRate: 0 },
  ],
  ...[150, -1, "abc", "4%", "4,5", true].map((ee): [string, RatesChange, object] => [
    `${ee} is no rate`,
    { status: "opt-out", ee },
    { error: "PENSION_RATE_INVALID" },
  ]),
])("%s", (_name, change, written) => {
  expect(ratesFor(change)).toEqual(written);
});

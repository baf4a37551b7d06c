import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day } from "@quorvex/contracts/payPeriod";
import { payBenefit, payCar, payFacts } from "@quorvex/rules/test/payFacts";
import { expect, test } from "vitest";
import { afterPayday, workedPayment } from "../../../../test/wizardPayments.ts";
import { texts } from "../texts.ts";
import { benefitWarnings } from "./benefits.ts";
import { warningsOf } from "./warnings.ts";

const allowance = payBenefit({
  category: "other_taxable",
  description: "Car allowance",
  amount: 400,
  paidToEmployee: true,
});
const medical = payBenefit({ _id: "medical", category: "medical_insurance", amount: 100 });

const YEAR = "from 06/04/2026 to 05/04/2027";
const spread = (paid: string, entered: string, range = YEAR, name = "Car allowance") =>
  `${name}: ${paid}, not ${entered}. Its total ${range}, less what was paid here, is spread over the paydays left.`;
const ELSEWHERE = " If earlier months were paid elsewhere, change its first day.";

const reviewOf = (facts: PayrollCreateRow, payDay: Day) =>
  warningsOf(workedPayment(facts, payDay), "review", texts.en)
    .filter(({ name }) => name in benefitWarnings)
    .map(({ text }) => text);

/** A payday, what its review says, and what has changed on the record before. */
type Payday = [payDay: Day, warnings: string[], change?: Partial<PayrollCreateRow>];

const ended = { ...allowance, recurrenceType: "fixed_term", endDate: "2026-11-05" } as const;
const dearer = { ...allowance, _id: "dearer", amount: 500, effectiveDate: "2026-11-06" } as const;
const LEFT = {
  leavingDetails: { status: true, dateOfLeaving: "2026-10-15", reasonForLeaving: "RES" },
} as const;
const FROM_APRIL: Payday[] = [
  "2026-04-30",
  "2026-05-29",
  "2026-06-30",
  "2026-07-31",
  "2026-08-28",
  "2026-09-30",
  "2026-10-30",
].map((day) => [day, []]);

test.each<[string, Partial<PayrollCreateRow>, Payday[]]>([
  [
    "the first run is in October",
    { benefits: [allowance] },
    [
      ["2026-10-30", [spread("£800.00", "£400.00") + ELSEWHERE]],
      ["2026-11-30", []],
      ["2026-12-31", []],
      ["2027-01-29", []],
      ["2027-02-26", []],
      ["2027-03-31", []],
      ["2027-04-30", []],
    ],
  ],
  [
    "the first day is that of the first period here",
    { benefits: [{ ...allowance, effectiveDate: "2026-10-06" }] },
    [
      ["2026-10-30", [spread("£398.90", "£400.00", "from 06/10/2026 to 05/04/2027")]],
      ["2026-11-30", []],
    ],
  ],
  [
    "a new amount in December",
    { benefits: [allowance] },
    [
      ...FROM_APRIL,
      ["2026-11-30", []],
      ["2026-12-31", [spread("£700.00", "£500.00")], { benefits: [{ ...allowance, amount: 500 }] }],
      ["2027-01-29", []],
    ],
  ],
  [
    "one record ends, and another follows",
    { benefits: [allowance] },
    [
      ...FROM_APRIL,
      [
        "2026-11-30",
        [
          spread("£2.84", "£0.00", "from 06/04/2026 to 05/11/2026"),
          spread("£496.43", "£500.00", "from 06/11/2026 to 05/04/2027"),
        ],
        { benefits: [ended, dearer] },
      ],
      ["2026-12-31", []],
    ],
  ],
  [
    "somebody leaves",
    { benefits: [allowance] },
    [
      ...FROM_APRIL.slice(0, 6),
      ["2026-10-30", [spread("£138.08", "£400.00", "from 06/04/2026 to 15/10/2026")], LEFT],
    ],
  ],
  [
    "weekly",
    {
      payrollType: "W1",
      benefits: [{ ...allowance, description: " ", amount: 20, paymentFrequency: "weekly" }],
    },
    [
      ["2026-10-30", [spread("£45.21", "£20.00", YEAR, "Other taxable benefit") + ELSEWHERE]],
      ["2026-11-06", []],
    ],
  ],
  [
    "a yearly one, a benefit in kind, and one that begins later",
    {
      benefits: [
        { ...allowance, paymentFrequency: "annual" },
        medical,
        { ...allowance, _id: "later", effectiveDate: "2026-11-06" },
      ],
    },
    [["2026-10-30", []]],
  ],
])("an allowance that pays another sum than expected is explained once: %s", (...row) => {
  const [, start, paydays] = row;
  let facts = payFacts(start);
  for (const [payDay, warnings, change] of paydays) {
    facts = { ...facts, ...change };
    expect([payDay, reviewOf(facts, payDay)]).toEqual([payDay, warnings]);
    facts = afterPayday(facts, payDay);
  }
});

const UNTICKED =
  "From 6 April 2027 medical cover goes through the payroll: tick “Include in the payroll”.";

test.each<[string, Partial<EmployeeBenefit>, Day, string[]]>([
  ["from that day on", {}, "2027-04-30", [UNTICKED]],
  ["not before", {}, "2027-03-31", []],
  ["not after its last day", { endDate: "2027-04-20" }, "2027-04-30", []],
  ["not before its first day", { effectiveDate: "2027-05-06" }, "2027-04-30", []],
  ["not for last year's one-off", { paymentFrequency: "one-time" }, "2027-04-30", []],
])("medical cover outside the payroll is named: %s", (_name, change, payDay, expected) => {
  const unpayrolledMedical = [{ ...medical, includeInPayroll: false, ...change }];
  expect(reviewOf(payFacts({ unpayrolledMedical }), payDay)).toEqual(expected);
});

const PENSION =
  "With a pension, company cars, vans and medical cover aren't taxed here. Ask HMRC how to report them.";
const van = { status: true, vanID: "VAN 1", availFrom: "2020-01-06" };

test.each<[string, Partial<PayrollCreateRow>, string[]]>([
  ["a car", { companyCars: [payCar()] }, [PENSION]],
  ["a van", { companyVans: [van] }, [PENSION]],
  ["cover that is ticked", { benefits: [medical] }, [PENSION]],
  [
    "cover that isn't",
    { unpayrolledMedical: [{ ...medical, includeInPayroll: false }] },
    [PENSION],
  ],
  ["nothing", {}, []],
  [
    "what was given back long ago",
    {
      companyCars: [payCar({ status: false, carAvailFrom: "2020-01-06" })],
      companyVans: [{ ...van, availTo: "2026-12-31" }],
      benefits: [{ ...medical, endDate: "2026-12-31", recurrenceType: "fixed_term" }],
    },
    [],
  ],
])("a pensioner's first payment of a tax year says that %s isn't taxed", (_name, has, expected) => {
  const facts = payFacts({ ...has, pensionPayee: true });
  expect(reviewOf({ ...facts, benefits: [] }, "2027-03-31")).toEqual([]);
  expect(reviewOf(facts, "2027-04-30")).toEqual(expected);
  expect(reviewOf(afterPayday(facts, "2027-04-30"), "2027-05-28")).toEqual([]);
});

test("so does the first one of somebody who was taxed on it before", () => {
  const april = afterPayday(payFacts({ companyCars: [payCar()] }), "2027-04-30");
  const pensioner = { ...april, pensionPayee: true };
  expect(reviewOf(pensioner, "2027-05-28")).toEqual([PENSION]);
  expect(reviewOf(afterPayday(pensioner, "2027-05-28"), "2027-06-30")).toEqual([]);
});

test("a one-off that is ticked again is due less what was paid before, and says so", () => {
  const award = payBenefit({
    category: "suggestion_scheme",
    amount: 500,
    paymentFrequency: "one-time",
    recurrenceType: "one_time",
    effectiveDate: "2026-07-10",
    paidToEmployee: true,
  });
  const july = payFacts({ benefits: [award] });
  expect(reviewOf(july, "2026-07-31")).toEqual([]);
  const paid = afterPayday(july, "2026-07-31");
  const inOctober = (benefit: Partial<EmployeeBenefit>) =>
    reviewOf({ ...paid, benefits: [{ ...award, ...benefit }] }, "2026-10-30");
  expect(inOctober({ includeInPayroll: false })).toEqual([]);
  const [less, none] = [inOctober({ amount: 300 }), inOctober({})];
  const because = "because £500.00 was in an earlier payment.";
  expect(less).toEqual([`Suggestion scheme award: −£200.00, not £300.00, ${because}`]);
  expect(none).toEqual([`Suggestion scheme award: £0.00, not £500.00, ${because}`]);
});

/** The tax year 2026-27 from its first payday to its last. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { InPeriodFigures } from "@quorvex/contracts/payment";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { addDays } from "../calendar/days.ts";
import { WEEKS_IN_PERIOD } from "../calendar/payPeriods.ts";
import { taxMonthStart } from "../calendar/taxCalendar.ts";
import { sumPounds, toPenny } from "../money/pounds.ts";
import { nicForPeriod } from "../ni/class1Nic.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { brokenInvariants } from "../../test/brokenInvariants.ts";
import { numbersFrom } from "../../test/numbersFrom.ts";
import {
  paid,
  paidBefore,
  payBenefit,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "../../test/payFacts.ts";
import { calculatePayment } from "./calculatePayment.ts";

/** The last payday of weekly, fortnightly and four-weekly pay is 5 April: week 53, 54 or 56. */
function paydaysOf(freq: PayFrequency): string[] {
  const weeks = WEEKS_IN_PERIOD[freq];
  return weeks === undefined
    ? Array.from({ length: 12 }, (_, month) => addDays(taxMonthStart(2026, month + 1), 21))
    : Array.from({ length: 52 / weeks + 1 }, (_, k) => addDays("2026-04-06", 7 * weeks * k));
}

interface Payday {
  salary: number;
  /** Changes made to the employee record since the previous payday. */
  change?: Partial<PayrollCreateRow>;
}

/** Returns all payrolls of the year, and asserts that each net pay equals the pay minus its deductions. */
function paidAllYear(facts: PayrollCreateRow, paydayOf: (payDay: string) => Payday) {
  let now = facts;
  for (const payDay of paydaysOf(facts.payrollType ?? "M1")) {
    const { salary, change } = paydayOf(payDay);
    now = { ...now, ...change };
    const payment = paid(now, payEntry(payDay, salary));
    const { deductionDetails, calculatedValues: values } = payment.figures;
    const deductions = Object.values(deductionDetails).map((amount) => -amount);
    expect(values.netSalary).toBe(sumPounds([salary, ...deductions]));
    now = { ...now, recentPayrolls: [...now.recentPayrolls, recentPayrollOf(payment)] };
  }
  return now.recentPayrolls;
}

const cumulative = {
  taxCode: "1257L",
  basisNonCumulative: false,
  starterType: { source: "existing" },
} as const;

describe("the same pay on every payday", () => {
  test.each<[freq: PayFrequency, salary: number, tax: number, ni: number, employerNi: number]>([
    // 36,000 − 12 × 1,048.26 at 20 %.
    ["M1", 3_000, 4_684, 1_873.92, 4_649.4],
    // 26,000 − 52 × 241.92, and the extra payday alone with the free pay of its own length.
    ["W1", 500, 2_684 + 51.6, 1_093.92, 3_211.8],
    ["W2", 1_000, 2_684 + 103.2, 1_114.56, 3_268.35],
    ["W4", 2_000, 2_684 + 206.4, 1_156.96, 3_391.5],
  ])("%s", (payrollType, salary, totalTax, empeeContribnsYTD, totalEmpNICYTD) => {
    const payrolls = paidAllYear(payFacts({ ...cumulative, payrollType }), () => ({ salary }));
    expect(payrolls.at(-1)).toMatchObject({
      figuresToDate: { taxablePay: salary * payrolls.length, totalTax },
      NIlettersAndValues: { empeeContribnsYTD, totalEmpNICYTD },
    });
  });
});

test.each<[freq: PayFrequency, salary: number, tax: number]>([
  // On the table of the payment's own length: 725 pounds a week at 20 %, 33 at 40 %.
  ["W1", 1_000, 158.2],
  ["W2", 2_000, 316.4],
  ["W4", 4_000, 632.8],
])("%s: 5 April is taxed non-cumulatively, despite unused free pay", (payrollType, salary, tax) => {
  const payrolls = paidAllYear(payFacts({ ...cumulative, payrollType }), (payDay) => ({
    salary: payDay === "2027-04-05" ? salary : 0,
  }));
  expect(payrolls.at(-1)?.taxDeducted).toBe(tax);
});

function choices(seed: number) {
  const next = numbersFrom(seed);
  const pick = <T>(items: readonly [T, ...T[]]): T =>
    items[Math.floor(next() * items.length)] ?? items[0];
  return { next, pick };
}

describe("pay, code and letter that change", () => {
  const { next, pick } = choices(53);
  const somebody = (payrollType: PayFrequency): PayrollCreateRow =>
    payFacts({
      ...cumulative,
      payrollType,
      basisNonCumulative: next() < 0.3,
      workplacePension: pick(["opt-in", "opt-out"]),
      pensionReliefEffective: pick(["net_pay", "relief_at_source"]),
      employeeRate: 5,
      employerRate: 3,
      studentLoan: pick(["yes", "no"]),
      studentLoanPlan: pick(["01", "02", "04", "05"]),
      pgLoan: next() < 0.3,
    });
  const payday = (): Payday => ({
    salary: toPenny(6_000 * next() ** 3),
    ...(next() < 0.1 && {
      change: {
        taxCode: pick(["1257L", "S1257L", "C1100L", "K475", "BR", "SD1", "0T", "NT"]),
        nicCategory: pick(["A", "J", "C"]),
      },
    }),
  });

  test.each<PayFrequency>(["M1", "W1", "W2", "W4"])(
    "%s: the year to date is the sum of its payments",
    (payrollType) => {
      for (let person = 0; person < 10; person += 1) {
        const payrolls = paidAllYear(somebody(payrollType), payday);
        const sumOf = (field: Exclude<keyof InPeriodFigures, "letter">) =>
          sumPounds(payrolls.map(({ inPeriod }) => inPeriod?.[field]));
        const { figuresToDate, NIlettersAndValues } = payrolls.at(-1) ?? {};
        expect({ studentLoansTD: 0, postgradLoansTD: 0, ...figuresToDate }).toMatchObject({
          taxablePay: sumOf("taxEarnings"),
          totalTax: sumPounds(payrolls.map(({ taxDeducted }) => taxDeducted)),
          studentLoansTD: sumOf("studentLoan"),
          postgradLoansTD: sumOf("pgLoan"),
        });
        expect(NIlettersAndValues).toMatchObject({
          grossEarningsForNICsYTD: sumOf("nicEarnings"),
          empeeContribnsYTD: sumOf("eeNIC"),
          totalEmpNICYTD: sumOf("erNIC"),
        });
      }
    },
  );
});

describe("payments of every kind", () => {
  const { next, pick } = choices(71);
  const happens = (chance: number) => next() < chance;
  const pounds = (most: number) => toPenny(most * next() ** 3);

  const benefit = (change: Partial<EmployeeBenefit>) =>
    payBenefit({ _id: `benefit-${next()}`, ...change });

  /** A second job at a linked company, paid each month. */
  const linkedJob = (): PayrollCreateRow["niLinked"] => ({
    records: [{ payrollType: "M1" }],
    rows: paydaysOf("M1").map((payDay) => {
      const nicEarnings = pounds(5_000);
      const { employee: eeNIC, employer: erNIC } = nicForPeriod({
        gross: nicEarnings,
        freq: "M1",
        nic: getConfig("26-27", config).nic,
      });
      return {
        payrollId: `there-${payDay}`,
        rec: 0,
        paymentDate: addDays(payDay, -3),
        submissionStatus: "accepted",
        period: { freq: "M1" },
        inPeriod: { nicEarnings, eeNIC, erNIC, studentLoan: 0, pgLoan: 0, letter: "A" },
      };
    }),
  });

  const somebody = (payrollType: PayFrequency): PayrollCreateRow => {
    const facts = payFacts({
      ...cumulative,
      payrollType,
      basisNonCumulative: happens(0.3),
      workplacePension: pick(["opt-in", "opt-out"]),
      pensionReliefEffective: pick(["net_pay", "relief_at_source"]),
      employeeRate: 5,
      employerRate: 3,
      studentLoan: pick(["yes", "no"]),
      studentLoanPlan: pick(["01", "02", "04"]),
      pgLoan: happens(0.3),
      director: pick([
        undefined,
        undefined,
        { code: "AN" },
        { code: "AL" },
        { code: "AN", appointedOn: "2026-08-12" },
        { code: "AL", ceasedOn: "2026-12-20" },
      ]),
      benefits: pick([
        [],
        [benefit({}), benefit({ amount: 100, paidToEmployee: true })],
        [benefit({ category: "vouchers", includeInPayroll: false })],
      ]),
      ...(happens(0.3) && { niLinked: linkedJob() }),
    });
    return happens(0.5) ? paidBefore(facts, ["2026-03-27", pounds(4_000)]) : facts;
  };

  const changedRecord = (): Partial<PayrollCreateRow> => ({
    ...(happens(0.1) && { taxCode: pick(["1257L", "S1257L", "K475", "BR", "0T", "NT"]) }),
    ...(happens(0.1) && { nicCategory: pick(["A", "J", "C"]) }),
    niLiable: !happens(0.05),
  });

  const item = (label: string) => [{ label, amount: 0.01 + pounds(200) }];
  const entryOf = (payDay: string): PayRunEntry =>
    payEntry(payDay, pounds(9_000), {
      additionalFields: { bonus: happens(0.2) ? pounds(2_000) : 0 },
      adjustments: {
        nonTaxOrNIC: happens(0.2) ? item("Season ticket loan") : [],
        fromNetPay: happens(0.2) ? item("Union subscription") : [],
        payrollGiving: happens(0.2) ? pounds(50) : 0,
      },
      ...(happens(0.1) && { closedYearArrears: { amount: pounds(2_000) } }),
    });

  /** The kinds of payment with rules of their own. */
  function kindsOf({ payroll: { payment } }: CalculatedPayment): string[] {
    const kinds = {
      [`director ${payment.directorYtd?.method}`]: Boolean(payment.directorYtd?.method),
      extra: payment.supplementary === true,
      arrears: payment.closedYearArrears !== undefined,
      linked: payment.niAggregation !== undefined && payment.niLiable === true,
      refund: (payment.taxDeducted ?? 0) < 0,
      "not liable": payment.niLiable === false,
    };
    return Object.entries(kinds).flatMap(([kind, isSo]) => (isSo ? [kind] : []));
  }

  test("net pay, NI letters and the year to date follow from each payment", () => {
    const seen = new Set<string>();
    for (let person = 0; person < 40; person += 1) {
      const payrollType = pick<PayFrequency>(["M1", "M1", "W1", "W2", "W4"]);
      let now = somebody(payrollType);
      const pay = (entry: PayRunEntry) => {
        const payment = calculatePayment(now, entry, config);
        // Some of these can't be paid, such as a deduction above the pay.
        if (!payment.ok) return;
        expect(brokenInvariants(now, payment)).toEqual([]);
        for (const kind of kindsOf(payment)) seen.add(kind);
        now = { ...now, recentPayrolls: [...now.recentPayrolls, recentPayrollOf(payment)] };
      };
      for (const payDay of paydaysOf(payrollType)) {
        now = { ...now, ...changedRecord() };
        pay(entryOf(payDay));
        if (happens(0.15)) pay({ ...entryOf(addDays(payDay, 1)), supplementary: true });
      }
    }
    expect([...seen].toSorted()).toEqual([
      "arrears",
      "director AL",
      "director AN",
      "extra",
      "linked",
      "not liable",
      "refund",
    ]);
  });
});

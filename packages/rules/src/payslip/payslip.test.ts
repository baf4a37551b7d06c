/*
 * Checks a payslip from its figures to its HTML. Most tests build a small payroll from the shared
 * samples, pass it to `payslipFigures` and compare labels, amounts or details; the others search
 * the text of `generatePayslipHtmlString`. The amounts are chosen so that payments, deductions and
 * adjustments lead to the stored gross and net pay. A change to a shared sample therefore moves
 * the expected sums of several tests.
 */
import type { NiLetterBlock } from "@quorvex/contracts/niFigures";
import { describe, expect, test } from "vitest";
import { sumPounds } from "../money/pounds.ts";
import { payslipFigures } from "./payslipFigures.ts";
import { hoursText, signedPounds } from "./payslipFormats.ts";
import { generatePayslipHtmlString } from "./payslipHtml.ts";
import type { PayslipLine, PayslipPayroll } from "./payslipSource.ts";

/**
 * Leaves out `detail` and `hours`, which have a test of their own below.
 */
const pairs = (lines: PayslipLine[]) => lines.map(({ label, amount }) => [label, amount]);
/**
 * There is no `salary` here on purpose: an hourly payroll that has one is read as pay reduced by
 * leave. The basic pay is 37.5 × 12 = 450.
 */
const HOURLY = { salaryType: "hourly", workingHours: 37.5, hourlyPrice: 12 } as const;
/**
 * 2 hours × 12 × 1.5 = 36, the same amount that some rows also give as `additions.overtimePay`, so
 * that a double count would show.
 */
const OVERTIME = { kind: "overtime", hours: 2, rate: 12, multiplier: 1.5, amount: 36 } as const;
/**
 * An absence that is deducted in full: 7000 − 30,000 + 23,000 = 0 pence, so no sick pay is taken
 * out of the salary. With a salary of 2000 the gross pay is 2000 − 300 + 70 = 1770.
 */
const SICK = {
  period: { start: "2026-10-06", end: "2026-11-05" },
  segments: [],
  salaryShownPence: null,
  paidDays: [],
  warnings: [],
  sspPence: 7000,
  deductionPence: 30_000,
  grossAdjustPence: -23_000,
};

describe("payments", () => {
  // Where a row has a gross pay, its lines must add up to it, or an "otherPay" line appears. Sick
  // pay inside full pay is moved out of the salary: 2000 − 70 = 1930. With one absence deducted
  // and one not, 7000 − 30,000 + 25,000 = 2000 pence move, which leaves 1980, and 1980 − 300 + 70
  // = 1750. Hourly pay isn't reduced this way, so 450 + 70 = 520. Without a salary, the basic pay
  // is what the extras leave of the gross: 2100 − 100 = 2000.
  test.for<[string, PayslipPayroll, (string | number)[][]]>([
    ["hours at a rate", { ...HOURLY, grossSalary: 450 }, [["basicPay", 450]]],
    [
      "a bonus without hours shows once",
      { ...HOURLY, workingHours: 0, additions: { bonus: 200 }, grossSalary: 200 },
      [["bonus", 200]],
    ],
    [
      "the pay that a leave left wins over the hours",
      { ...HOURLY, salary: 180, payment: { smpPeriod: 194.32 }, grossSalary: 374.32 },
      [
        ["basicPay", 180],
        ["smpPeriod", 194.32],
      ],
    ],
    [
      "hour lines replace the basic pay and the addition that they carry",
      {
        ...HOURLY,
        additions: { overtimePay: 36 },
        payment: { hourLines: [{ kind: "normal", amount: 450 }, OVERTIME] },
        grossSalary: 486,
      },
      [
        ["normal", 450],
        ["overtime", 36],
      ],
    ],
    [
      "a salary stays beside hour lines",
      {
        salary: 2000,
        additions: { overtimePay: 36 },
        payment: { hourLines: [OVERTIME] },
        grossSalary: 2036,
      },
      [
        ["basicPay", 2000],
        ["overtime", 36],
      ],
    ],
    [
      "sickness",
      { salary: 2000, payment: { sickPay: SICK }, grossSalary: 1770 },
      [
        ["basicPay", 2000],
        ["sickAbsence", -300],
        ["sspPeriod", 70],
      ],
    ],
    [
      "sick pay inside full pay",
      {
        salary: 2000,
        payment: { sickPay: { ...SICK, deductionPence: 0, grossAdjustPence: 0 } },
        grossSalary: 2000,
      },
      [
        ["basicPay", 1930],
        ["sspPeriod", 70],
      ],
    ],
    [
      "one absence that is deducted, one inside full pay",
      {
        salary: 2000,
        // Of the sick pay, 50 belongs to the deducted days.
        payment: { sickPay: { ...SICK, grossAdjustPence: -25_000 } },
        grossSalary: 1750,
      },
      [
        ["basicPay", 1980],
        ["sickAbsence", -300],
        ["sspPeriod", 70],
      ],
    ],
    [
      "sick pay on top of hours",
      {
        ...HOURLY,
        payment: { sickPay: { ...SICK, deductionPence: 0, grossAdjustPence: 7000 } },
        grossSalary: 520,
      },
      [
        ["basicPay", 450],
        ["sspPeriod", 70],
      ],
    ],
    [
      "skipped sick pay",
      { salary: 2000, payment: { sickPay: { ...SICK, skipped: true } }, grossSalary: 2000 },
      [["basicPay", 2000]],
    ],
    [
      "an old payroll without a salary",
      { additions: { bonus: 100 }, grossSalary: 2100 },
      [
        ["basicPay", 2000],
        ["bonus", 100],
      ],
    ],
    [
      "pay that no field explains",
      { salary: 2000, grossSalary: 2050 },
      [
        ["basicPay", 2000],
        ["otherPay", 50],
      ],
    ],
  ])("%s", ([, payroll, expected]) => {
    // The order of the lines counts as well: basic pay, hour lines and additions, statutory pay,
    // then the unexplained rest.
    expect(pairs(payslipFigures({ payroll }).payments)).toEqual(expected);
  });
});

// 180 / 12 gives exactly 15 hours, so the rate is shown. 720 / 11.5 rounds to 62.61 hours, which
// would give 720.015, so the rate is left out. A salary of 0 keeps its line but has no detail. The
// overtime at 14.28 and 14.29 is a penny apart and becomes one line of 7 hours; that line has no
// rate, so the one at 14.30 isn't joined to it.
test.for<[string, PayslipPayroll, (string | undefined)[]]>([
  ["hours at a rate", { ...HOURLY, workingHours: 37.25 }, ["37.25 h × £12.00"]],
  ["the part of the hours that leave left", { ...HOURLY, salary: 180 }, ["15 h × £12.00"]],
  [
    "no rate where rounded hours don't give the amount",
    { ...HOURLY, hourlyPrice: 11.5, salary: 720 },
    ["62.61 h"],
  ],
  ["leave for the whole period", { ...HOURLY, salary: 0 }, [undefined]],
  [
    "time and a third, which a file writes as 1.333",
    {
      salary: 2000,
      payment: {
        hourLines: [
          { ...OVERTIME, hours: 36, multiplier: 1.333, amount: 576 },
          { ...OVERTIME, multiplier: 1.25, amount: 30 },
        ],
      },
    },
    [undefined, "36 h × £12.00 × 4/3", "2 h × £12.00 × 1.25"],
  ],
  [
    "overtime whose pay a file has",
    {
      salary: 2000,
      grossSalary: 2328.78,
      payment: {
        hourLines: [
          { ...OVERTIME, hours: 3, rate: 14.28, multiplier: 1, amount: 42.84 },
          { ...OVERTIME, hours: 4, rate: 14.29, multiplier: 1, amount: 57.16 },
          { ...OVERTIME, hours: 2, rate: 14.3, multiplier: 1, amount: 28.6 },
          { ...OVERTIME, hours: 10.5, rate: 12.21, multiplier: "20018/12821", amount: 200.18 },
        ],
      },
    },
    [undefined, "7 h", "2 h × £14.30", "10.5 h × £12.21 × 1.5613"],
  ],
  [
    "typed overtime",
    { salary: 2000, additions: { overtimePay: 90 }, payment: { overtimeHours: 7.5 } },
    [undefined, "7.5 h"],
  ],
  [
    "overtime without hours",
    { salary: 2000, additions: { overtimePay: 90 } },
    [undefined, undefined],
  ],
])("the payments name their hours: %s", ([, payroll, details]) => {
  expect(payslipFigures({ payroll }).payments.map(({ detail }) => detail)).toEqual(details);
});

// September is listed in both cases, and only its hours differ. With 0 the heading still names
// October; with 25 it would be wrong for part of the hours, so it is gone.
test("hours of another period than the pay period name it, unless some are for other days", () => {
  const hoursPeriod = { start: "2026-10-01", end: "2026-10-31" };
  const htmlWith = (late: number) => {
    const september = { start: "2026-09-01", end: "2026-09-30", hours: late };
    const paidHours = [{ ...hoursPeriod, hours: 24 }, september];
    return generatePayslipHtmlString({
      payroll: { ...HOURLY, payment: { hoursPeriod, paidHours } },
    });
  };
  expect(htmlWith(0)).toContain("Hours worked 01/10/2026 – 31/10/2026");
  expect(htmlWith(25)).not.toContain("Hours worked");
});

test("sick pay names its dates when some belong to an earlier period", () => {
  const detailOf = (paidDays: string[]) => {
    const payroll = { salary: 2000, payment: { sickPay: { ...SICK, paidDays } } };
    return payslipFigures({ payroll }).payments.find(({ label }) => label === "sspPeriod")?.detail;
  };
  expect(detailOf(["2026-10-08"])).toBeUndefined();
  // The sick pay's period begins on 6 October, so the first three days are earlier and the dates
  // appear. The first range runs on over 3 and 4 October, a weekend that isn't in the list.
  expect(detailOf(["2026-10-01", "2026-10-02", "2026-10-05", "2026-10-20"])).toBe(
    "01/10/2026 – 05/10/2026, 20/10/2026",
  );
});

test("benefits, arrears and adjustments lead from the gross pay to the net pay", () => {
  const benefit = { id: "1", category: "other", annual: 0, done: 0 };
  const figures = payslipFigures({
    payroll: {
      salary: 2000,
      grossSalary: 2130,
      netSalary: 1847,
      deductions: { incomeTax: 200, nino: 80, priorYearTax: 20 },
      payment: {
        benefitLines: [
          { ...benefit, period: 100, cash: false },
          { ...benefit, period: 30, cash: true },
        ],
        closedYearArrears: { amount: 100 },
        adjustments: {
          nonTaxOrNIC: [{ label: "Mileage", amount: 45 }],
          fromNetPay: [{ label: "Loan", amount: 18 }],
          payrollGiving: 10,
        },
      },
    },
  });
  expect(pairs(figures.payments)).toEqual([
    ["basicPay", 2000],
    ["cashBenefits", 30],
    ["benefitsInKind", 100],
  ]);
  // The benefit in kind is in the gross pay but isn't paid out, so it is taken off again here; the
  // cash benefit isn't. 100 − 100 + 45 − 18 − 10 = 17.
  expect(pairs(figures.adjustments)).toEqual([
    ["arrears", 100],
    ["benefitsNotPaid", -100],
    ["adjustments", 45],
    ["adjustments", -18],
    ["payrollGiving", -10],
  ]);
  expect(figures.totalAdjustments).toBe(17);
  // The deductions include the tax of the earlier year: 200 + 80 + 20 = 300, and 2130 − 300 + 17 =
  // 1847.
  expect(sumPounds([figures.gross, -(figures.totalDeductions ?? 0), 17])).toBe(figures.net);
});

test("the totals at the foot of a payslip lead to the net pay", () => {
  const payroll: PayslipPayroll = {
    grossSalary: 2116.67,
    netSalary: 1749.88,
    deductions: { incomeTax: 213.6, nino: 83.49 },
    payment: {
      adjustments: {
        nonTaxOrNIC: [],
        fromNetPay: [{ label: "Court order", amount: 69.7 }],
        payrollGiving: 0,
      },
    },
  };
  // Reads the amounts that follow the first "Gross pay" in the HTML, with a minus sign before the
  // pound.
  const totalsOf = (shown: PayslipPayroll) =>
    generatePayslipHtmlString({ payroll: shown })
      .split("Gross pay")[1]
      ?.match(/-?£[\d,.]+/gu);
  // 2116.67 − 297.09 − 69.70 = 1749.88. Without adjustments the net pay is 1819.58 and their total
  // isn't shown, which leaves three amounts.
  expect(totalsOf(payroll)).toEqual(["£2,116.67", "£297.09", "-£69.70", "£1,749.88"]);
  expect(totalsOf({ ...payroll, netSalary: 1819.58, payment: {} })).toHaveLength(3);
  // An old payroll whose lines are lost.
  const { adjustments } = payslipFigures({ payroll: { ...payroll, payment: {} } });
  // The net pay is still 1749.88 here, so the difference of 69.70 gets a line of its own.
  expect(pairs(adjustments)).toEqual([["otherAdjustments", -69.7]]);
});

test("tax that is paid back is called a refund, but not the year's tax", () => {
  const payroll = {
    deductions: { incomeTax: -1067.6 },
    figuresToDate: { taxablePay: 0, totalTax: -5 },
  };
  const { deductions, yearToDate } = payslipFigures({ payroll });
  expect(deductions[0]).toEqual({ label: "taxRefund", amount: -1067.6 });
  expect(yearToDate[1]).toEqual({ label: "incomeTax", amount: -5 });
  expect(generatePayslipHtmlString({ payroll })).toContain("Income tax refund");
});

// The month or week number decides between M1 and W1. In the last row the code itself has the
// marker, and it must not appear twice.
test.for<[string, PayslipPayroll["payment"]]>([
  ["1257L", { taxCode: "1257L", basisNonCumulative: false, monthNo: 3 }],
  ["1257L M1", { taxCode: "1257L", basisNonCumulative: true, monthNo: 3 }],
  ["S1257L W1", { taxCode: "S1257L", basisNonCumulative: true, weekNo: 12 }],
  ["0T M1", { taxCode: "0T M1" }],
])("the tax code %s names its basis", ([shown, payment]) => {
  const { details } = payslipFigures({ payroll: { payment } });
  expect(details.find(({ label }) => label === "taxCode")?.text).toBe(shown);
});

// 100.004 + 0.003 = 100.007 gives 100.01, whereas rounding each line first would give 100.00. For
// the pensioner the 5 of NI is left out of the total.
test.for<[string, PayslipPayroll, number]>([
  ["lines are summed before rounding", { deductions: { incomeTax: 100.004, nino: 0.003 } }, 100.01],
  [
    "a refund alone shows the stored total",
    { deductions: { incomeTax: -40 }, totalDeductions: -40 },
    -40,
  ],
  [
    "a pensioner pays no NI",
    { deductions: { incomeTax: 10, nino: 5 }, payment: { occPenInd: true } },
    10,
  ],
])("total deductions: %s", ([, payroll, total]) => {
  expect(payslipFigures({ payroll }).totalDeductions).toBe(total);
});

test.for<[string, PayslipPayroll, (string | number)[]]>([
  ["liable", { payment: { niLiable: true } }, ["A", 900]],
  ["never liable in the tax year", { payment: { niLiable: false } }, []],
  [
    "liable earlier in the tax year",
    { payment: { niLiable: false }, niLetterBlocks: [{ niLetter: "A" } as NiLetterBlock] },
    ["A", 900],
  ],
])("the NI letter and the earnings for NI of somebody %s", ([, payroll, shown]) => {
  // The letter and earnings are given in every row, so an empty result means that they were held
  // back, not that they were missing.
  const NIlettersAndValues = { niLetter: "A", grossEarningsForNICsYTD: 900 };
  const figures = payslipFigures({ payroll: { ...payroll, NIlettersAndValues } });
  const letter = figures.details.find(({ label }) => label === "niLetter")?.text;
  const earnings = figures.yearToDate.find(({ label }) => label === "niEarnings")?.amount;
  expect([letter, earnings].filter((one) => one !== undefined)).toEqual(shown);
});

test("hours have up to two decimals, and the sign stands before the pound", () => {
  expect([8, 7.5, 7.25].map(hoursText)).toEqual(["8", "7.5", "7.25"]);
  expect([-12.5, 1234.5, Number.NaN].map(signedPounds)).toEqual(["-£12.50", "£1,234.50", "£0.00"]);
});

// The breaks fall after ten characters, and the escaped ampersand counts as one of them. The first
// name stays whole although it has 17 letters.
test("a word that is longer than its column can break, and an entity can't", () => {
  const html = generatePayslipHtmlString({
    employee: { firstName: "Featherstonehaugh", jobTitle: "Telecommunications clerk" },
    payroll: { payment: { hourLines: [{ ...OVERTIME, code: "Research&Development" }] } },
  });
  expect(html).toContain(">Featherstonehaugh<");
  expect(html).toContain(">Telecommun<wbr>ications clerk<");
  expect(html).toContain(">Research&amp;D<wbr>evelopment · ");
});

test("no typed text becomes markup", () => {
  const hostile = `<img src=x onerror="alert(1)">`;
  const html = generatePayslipHtmlString({
    company: { companyName: hostile },
    employee: { firstName: hostile, jobTitle: hostile, taxCode: hostile },
    payroll: {
      payment: {
        hourLines: [{ ...OVERTIME, code: hostile }],
        adjustments: {
          nonTaxOrNIC: [{ label: hostile, amount: 1 }],
          fromNetPay: [],
          payrollGiving: 0,
        },
      },
    },
  });
  expect(html).not.toContain("<img");
  // Six typed fields hold the text: company name, first name, job title, tax code, hour line code
  // and adjustment label. The count shows that each is still printed, only escaped; a new typed
  // field in this sample raises it.
  expect(html.match(/&lt;img/gu)).toHaveLength(6);
});

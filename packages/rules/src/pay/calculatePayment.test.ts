/*
 * Runs whole payments through the calculation and compares tax, NICs, pension, loans and net pay
 * with figures worked out by hand. Most tests build an employee with payFacts and an entry with
 * payEntry, then read the result through paid or summary. Where a year to date matters, paidBefore
 * first pays the earlier paydays, and the next payment continues from the records it leaves in
 * recentPayrolls. Those paydays must therefore be listed in date order. The figures depend on the
 * tax year of the payday, so a changed date can change every amount.
 */
import type { Employee } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { applyStarterInput } from "../employment/starterInput.ts";
import { config } from "../taxYear/taxYearConfig.ts";
import { calculatePayment } from "./calculatePayment.ts";
import { validatePayrollCalculations } from "./check/validatePayrollCalculations.ts";
import { validationFailure } from "./check/validationFailure.ts";
import { paid, paidBefore, payEntry, payFacts } from "../../test/payFacts.ts";

/** A payment's deductions, employer contributions and net pay. */
function summary(facts: PayrollCreateRow, entry: PayRunEntry) {
  // Pension and loans appear only when something was deducted. An expectation without them
  // therefore also proves that nothing was taken.
  const { deductionDetails: off, calculatedValues: values } = paid(facts, entry).figures;
  return {
    tax: off.incomeTax,
    ni: off.nino,
    employerNi: values.employerNIC,
    ...(off.pension > 0 && { pension: off.pension, employerPension: values.employerPension }),
    ...(off.studentLoan + off.pgLoan > 0 && { loans: [off.studentLoan, off.pgLoan] }),
    net: values.netSalary,
  };
}

const april = payEntry("2026-04-30", 3_000);
/** On letter A: (3,000 − 1,048) × 8 % and (3,000 − 417) × 15 %. */
const ni = { ni: 156.16, employerNi: 387.45 };

// NICs don't depend on the tax code, so one pair of NIC figures serves all the rows. On 1257L the
// net pay is 3,000 − 390.20 − 156.16 = 2,453.64.
describe("3,000 in April", () => {
  // Month 1 free pay of 1257L is 1,048.26, so that 1,951 whole pounds are taxed.
  const taxes: [code: string, basisNonCumulative: boolean, tax: number, net: number][] = [
    ["BR", true, 600, 2_243.84],
    ["1257L", true, 390.2, 2_453.64],
    ["1257L", false, 390.2, 2_453.64],
    ["C1257L", true, 390.2, 2_453.64],
    // (3,967 × 19 % + 12,989 × 20 %) ÷ 12 = 279.29, and 538 pounds at 21 %.
    ["S1257L", true, 392.27, 2_451.57],
    // 396.59 are added to the pay: 3,141.66 at 20 % and 254.33 at 40 %.
    ["K475", true, 730.06, 2_113.78],
    ["D0", true, 1_200, 1_643.84],
    ["SD1", true, 1_260, 1_583.84],
    ["NT", false, 0, 2_843.84],
  ];
  test.each(taxes)("on %s, Month 1 %s", (taxCode, basisNonCumulative, tax, net) => {
    // With an existing job and a payday in month 1, the cumulative and the Month 1 basis both give
    // one month of free pay, which is why the two 1257L rows agree.
    const starterType = { source: "existing" } as const;
    const facts = payFacts({ taxCode, basisNonCumulative, starterType });
    expect(summary(facts, april)).toEqual({ tax, ...ni, net });
  });

  // The employee's and the employer's NICs for each letter. Where a change is given, the letter
  // alone doesn't decide: age, workplace or liability does too. On J the employee pays 2 % of
  // 1,952, which is 39.04.
  const letters: [letter: string, change: Partial<PayrollCreateRow>, ni: number, er: number][] = [
    ["J", {}, 39.04, 387.45],
    ["C", {}, 0, 387.45],
    // 1.85 %.
    ["B", { dateOfBirth: "1960-06-01" }, 36.11, 387.45],
    ["M", { dateOfBirth: "2006-06-01" }, 156.16, 0],
    // Turned 21 on 1 April, so letter M no longer applies.
    ["M", { dateOfBirth: "2005-04-01" }, 156.16, 387.45],
    // The employer pays from 2,083 on.
    ["F", { workplacePostcode: "dn31 3sw" }, 156.16, 137.55],
    ["A", { dateOfBirth: "2011-01-01" }, 0, 0],
    ["A", { niLiable: false }, 0, 0],
  ];
  test.each(letters)("on letter %s, %o", (nicCategory, change, employee, employer) => {
    const facts = payFacts({ nicCategory, ...change });
    // 3,000 less tax of 600; the employer's NICs never lower the net pay.
    const net = 2_400 - employee;
    expect(summary(facts, april)).toEqual({ tax: 600, ni: employee, employerNi: employer, net });
  });

  // 9 % above 2,241.66, 2,448.75, 2,816.25 and 2,083.33, and 6 % above 1,750, in whole pounds.
  const loans: [plan: string, pgLoan: boolean, amounts: [number, number]][] = [
    ["01", false, [68, 0]],
    ["02", true, [49, 75]],
    ["04", false, [16, 0]],
    ["05", false, [82, 0]],
    // Until a notice names the plan.
    ["00", false, [82, 0]],
  ];
  // Repayments are rounded down to whole pounds, each loan by itself: on plan 02, 9 % of 551.25 is
  // 49.61 and becomes 49, and the postgraduate loan takes 6 % of 1,250, which is 75.
  test.each(loans)("with a loan on plan %s, postgraduate %s", (studentLoanPlan, pgLoan, repaid) => {
    const facts = payFacts({ studentLoan: "yes", studentLoanPlan, pgLoan });
    const net = 2_243.84 - repaid[0] - repaid[1];
    expect(summary(facts, april)).toEqual({ tax: 600, ...ni, loans: repaid, net });
    // An off-payroll worker repays no loan through the payment, so the net pay is the one without
    // loans.
    expect(summary({ ...facts, offPayrollWorker: true }, april).net).toBe(2_243.84);
  });

  test("before Plan 5 began, a loan without a known plan was on Plan 1", () => {
    const facts = payFacts({ studentLoan: "yes", studentLoanPlan: "00" });
    // 9 % above 2,172.08.
    expect(summary(facts, payEntry("2026-03-31", 3_000)).loans).toEqual([74, 0]);
  });
});

describe("workplace pension", () => {
  // The tests set the relief method themselves, because it decides whether the contribution lowers
  // the taxable pay or comes off the net pay.
  const member = payFacts({
    taxCode: "1257L",
    workplacePension: "opt-in",
    employeeRate: 5,
    employerRate: 3,
  });
  const entry = payEntry("2026-04-30", 2_500);
  // 5 % and 3 % of 2,500 − 520; NICs on 2,500.
  const common = { ni: 116.16, employerNi: 312.45, employerPension: 59.4 };

  test("under a net pay arrangement it lowers the taxable pay", () => {
    const facts = { ...member, pensionReliefEffective: "net_pay" as const };
    // 2,401 − 1,048.26 are taxed.
    const net = 2_014.44;
    // 2,500 − 270.40 − 99 − 116.16 = 2,014.44. NICs stay on the full 2,500 although tax is charged
    // on 2,401.
    expect(summary(facts, entry)).toEqual({ tax: 270.4, pension: 99, ...common, net });
    expect(paid(facts, entry).payroll).toMatchObject({
      payment: {
        taxablePay: 2_401,
        empeePenContribnsPaid: 99,
        pensionRelief: { method: "net_pay", gross: 99, deducted: 99 },
      },
      figuresToDate: { empeePenContribnsPaidYTD: 99 },
    });
  });

  // Rates rounded to two decimals would miss the scheme's amount: 8.95 % of 2,480 is 221.96, while
  // 8.9516 % is 222.00 after rounding.
  test("rates of four decimals give a scheme that counts the whole pay its exact pence", () => {
    // 7.4 % and 28.68 % of 3,000, as rates of 3,000 − 520.
    const rates = { employeeRate: 8.9516, employerRate: 34.6935 };
    const teacher = { ...member, ...rates, pensionReliefEffective: "net_pay" as const };
    expect(summary(teacher, payEntry("2026-04-30", 3_000))).toMatchObject({
      pension: 222,
      employerPension: 860.4,
    });
  });

  // Each change alone must stop both contributions, the employer's too, although the employee is
  // still opted in apart from the first case. The leaver died on 10 April, before the payday.
  test.each<Partial<PayrollCreateRow>>([
    { workplacePension: "opt-out" },
    { offPayrollWorker: true },
    { pensionPayee: true },
    { leavingDetails: { status: true, dateOfLeaving: "2026-04-10", reasonForLeaving: "DTH" } },
  ])("takes nothing with %j", (change) => {
    const { deductionDetails, calculatedValues } = paid(
      { ...member, pensionReliefEffective: "net_pay", ...change },
      entry,
    ).figures;
    expect([deductionDetails.pension, calculatedValues.employerPension]).toEqual([0, 0]);
  });

  test("with relief at source four fifths are deducted", () => {
    const facts = { ...member, pensionReliefEffective: "relief_at_source" as const };
    const net = 2_014.44;
    // Tax is charged on the whole 2,500: 1,451 × 20 % = 290.20. Only 79.20 of the 99 is deducted.
    // The tax is 19.80 higher than under net pay and the deduction 19.80 lower, so the net pay is
    // the same.
    expect(summary(facts, entry)).toEqual({ tax: 290.2, pension: 79.2, ...common, net });
    const { payment } = paid(facts, entry).payroll;
    expect(payment).toMatchObject({ empeePenContribnsNotPaid: 79.2, dednsFromNetPay: 79.2 });
    // The two pension fields exclude each other. A zero in the field of the other method would
    // still fail here.
    expect(payment).not.toHaveProperty("empeePenContribnsPaid");
  });
});

// The employee pays 5 % of what is actually paid above 520, the employer 3 % of the usual 2,500
// above 520. For a whole month of leave pay that is (860.57 − 520) × 5 % = 17.03 against 1,980 × 3
// % = 59.40.
describe("while a leave is paid, the employer contributes on the usual pay", () => {
  // totalWeeks may be a fraction, so that a leave can end within a week: 11 + 1/7 weeks are 78
  // days, and from 3 August the last one is 19 October. paidUpTo marks how far earlier payments
  // have covered the leave. The average earnings are in pence, 57,700 for 577 a week.
  const mother = (startDate: Day, totalWeeks: number, paidUpTo: Day, change = {}) =>
    payFacts({
      fixedSalary: 30_000,
      workplacePension: "opt-in",
      employeeRate: 5,
      employerRate: 3,
      pensionReliefEffective: "net_pay",
      statutoryMaternityPay: {
        status: true,
        startDate,
        totalWeeks,
        paidBefore: paidUpTo,
        awe: { num: 57_700, den: 1, eligible: true },
      },
      ...change,
    } as Partial<PayrollCreateRow>);
  const inOctober = mother("2026-08-03", 39, "2026-10-05");
  const hourly = { salaryType: "hourly", hourlyPrice: 15 } as const;
  // The maternity record is reused with a new start. The undefined maternity entry matters: spread
  // over inOctober, it removes the first leave, which would otherwise be paid beside this one.
  const father = {
    statutoryPaternityPay: { ...inOctober.statutoryMaternityPay, startDate: "2026-10-12" },
    statutoryMaternityPay: undefined,
  };

  // The last two numbers are the employer's and the employee's contribution, and the one before
  // the entry is the part of the salary still paid. The usual pay is only a floor: with 2,500 of
  // salary beside 860.57 of leave pay, the employer pays 3 % of 2,840.57, which is 85.22. With
  // partial months it shrinks by days: 27 of 30 days make 2,250, so 1,730 × 3 % = 51.90.
  test.each<[string, PayrollCreateRow, Day, number, Partial<PayRunEntry>, number, number]>([
    // A month of SMP is 860.57.
    ["all month", inOctober, "2026-10-30", 0, {}, 59.4, 17.03],
    [
      "with a bonus",
      inOctober,
      "2026-10-30",
      0,
      { additionalFields: { bonus: 1_000 } },
      89.4,
      67.03,
    ],
    [
      "back at work on 20 October",
      mother("2026-08-03", 11 + 1 / 7, "2026-10-05"),
      "2026-10-30",
      1_022.73,
      {},
      59.4,
      44.57,
    ],
    [
      "27 of 30 days, and unpaid leave after them",
      mother("2026-01-03", 39, "2026-09-05"),
      "2026-09-30",
      0,
      {},
      51.9,
      11.48,
    ],
    // 1,176.45, of which 8 days are at the higher rate.
    [
      "back at work on 5 October, which the next payment pays",
      mother("2026-08-03", 9, "2026-09-05"),
      "2026-09-30",
      0,
      {},
      59.4,
      32.82,
    ],
    ["more than the usual pay", inOctober, "2026-10-30", 2_500, {}, 85.22, 142.03],
    [
      "paternity pay in place of a part of the salary",
      { ...inOctober, ...father },
      "2026-10-30",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 1_363.64 } },
      59.4,
      61.61,
    ],
    // The sick days take 1,086.96 off the salary, and 246.50 is paid for them.
    [
      "sick before a paternity leave",
      {
        ...inOctober,
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, startDate: "2026-10-26" },
        statutorySickPay: {
          status: true,
          qualifyingDays: [1, 2, 3, 4, 5],
          absences: [{ start: "2026-10-12", end: "2026-10-23", awe: { num: 57_700, den: 1 } }],
        },
      } as PayrollCreateRow,
      "2026-10-30",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 2_500 } },
      59.4,
      72.25,
    ],
    // The pay of 1 to 9 October, and the share of the 14 days with leave pay.
    [
      "left during two weeks of paternity leave",
      {
        ...inOctober,
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, totalWeeks: 2 },
        leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
      },
      "2026-10-30",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 795.45 } },
      42.13,
      33.2,
    ],
    [
      "left three days after a paternity leave, and the next payment pays for them",
      {
        ...inOctober,
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, totalWeeks: 2 },
        leavingDetails: { status: true, dateOfLeaving: "2026-10-28", reasonForLeaving: "RES" },
      },
      "2026-10-30",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 0 } },
      59.4,
      0,
    ],
    // 14 of 30 days. That payday had no payment.
    [
      "left during a paternity leave, whose pay comes a month late",
      {
        ...inOctober,
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, totalWeeks: 2 },
        leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
      },
      "2026-11-30",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 0 } },
      19.4,
      0,
    ],
    // The payment of 9 October was for September, so 1 to 9 October are paid now, and the 14 days count too.
    [
      "left during a paternity leave, paid a month behind",
      {
        ...paidBefore({ ...inOctober, statutoryMaternityPay: undefined }, ["2026-10-09", 2_500]),
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, totalWeeks: 2 },
        leavingDetails: { status: true, dateOfLeaving: "2026-10-16", reasonForLeaving: "RES" },
      },
      "2026-11-10",
      0,
      { salaryDetails: { salaryType: "fixed", fixedSalary: 795.45 } },
      43.26,
      33.2,
    ],
    ["usual hours", { ...inOctober, ...hourly, hoursTotal: 160 }, "2026-10-30", 0, {}, 56.4, 17.03],
    // 31 days at the average of 577 a week.
    ["no usual hours", { ...inOctober, ...hourly }, "2026-10-30", 0, {}, 61.06, 17.03],
    [
      "no usual hours, and two weeks of paternity leave beside 80 hours",
      {
        ...inOctober,
        ...hourly,
        ...father,
        statutoryPaternityPay: { ...father.statutoryPaternityPay, totalWeeks: 2 },
      },
      "2026-10-30",
      0,
      { salaryDetails: { salaryType: "hourly", workingHours: 80, hourlyPrice: 15 } },
      55.02,
      53.43,
    ],
  ])("%s", (_what, facts, payDay, salaryPart, entry, employer, employee) => {
    const salaryDetails = { salaryType: "fixed", fixedSalary: 2_500, salaryPart };
    // An entry's own salaryDetails replace the whole default object, salaryPart included, which is
    // why the rows that have them pass 0.
    const { figures } = paid(facts, payEntry(payDay, 0, { salaryDetails, ...entry }));
    expect(figures.calculatedValues.employerPension).toBe(employer);
    expect(figures.deductionDetails.pension).toBe(employee);
  });
});

// April took 390.20 and a loan repayment of 49. May's 1,000 is below the NIC and loan thresholds,
// so only tax moves, and the refund of 9.60 raises the net pay above the gross.
test("a cumulative code continues the year to date from the previous payroll", () => {
  const facts = payFacts({
    taxCode: "1257L",
    basisNonCumulative: false,
    starterType: { source: "existing" },
    studentLoan: "yes",
    studentLoanPlan: "02",
  });
  const now = paidBefore(facts, ["2026-04-30", 3_000]);
  // Month 2: free pay is 2 × 1,048.26 of 4,000, so tax on 1,903 is 380.60; 390.20 was already paid.
  const { figures, payroll } = paid(now, payEntry("2026-05-29", 1_000));
  expect(figures.deductionDetails).toMatchObject({ incomeTax: -9.6, nino: 0, studentLoan: 0 });
  expect(figures.calculatedValues.netSalary).toBe(1_009.6);
  // The totals contain both payments. The loan's 49 is carried on although May adds nothing to it,
  // and the link to the earlier payroll shows where the year to date came from.
  expect(payroll).toMatchObject({
    payment: { monthNo: 2, taxDeducted: -9.6, priorPayrollId: "paid-2026-04-30" },
    figuresToDate: { taxablePay: 4_000, totalTax: 380.6, studentLoansTD: 49 },
    NIlettersAndValues: { grossEarningsForNICsInPd: 1_000, grossEarningsForNICsYTD: 4_000 },
    niLetterBlocks: [{ niLetter: "A", empeeContribnsYTD: 156.16, atLELYTD: 1_118 }],
  });
  // A mark in the code of an older record.
  const marked = paid({ ...now, taxCode: "1257LX" }, payEntry("2026-05-29", 1_000)).payroll;
  // The X at the end puts the code on Month 1 although the flag says cumulative. It is removed
  // from the stored code, and 1,000 is below one month's free pay, so no tax is refunded either.
  expect(marked.payment).toMatchObject({
    taxCode: "1257L",
    basisNonCumulative: true,
    taxDeducted: 0,
  });
});

// September and October took 290.20 each on Month 1. In month 8 the free pay is 8,386.08, more
// than the 7,500 paid here, so all 580.40 comes back. With the earlier job the year's pay is
// 20,000: 11,613 × 20 % = 2,322.60, less 1,451.60 and 580.40, leaves 290.60.
test.each([
  ["the new code alone", {}, -580.4],
  [
    "previous pay too",
    {
      starterType: { source: "p45" },
      previousEmployment: {
        leavingDate: "2026-08-31",
        payToDate: 12_500,
        taxToDate: 1_451.6,
        usePreviousPay: true,
        taxYearStart: 2026,
      },
    },
    290.6,
  ],
])(
  "after HMRC's notice to a starter in September, November's tax with %s",
  (_what, entered, tax) => {
    const starter = payFacts({
      fixedSalary: 30_000,
      dateStarted: "2026-09-01",
      taxCode: "1257L",
      starterType: { source: "checklist", declaration: "B" },
    });
    const now = paidBefore(starter, ["2026-09-30", 2_500], ["2026-10-30", 2_500]);
    // The flag changes only after the two payments, which keeps them on the basis they were paid
    // on.
    const facts = { ...now, basisNonCumulative: false, ...entered } as PayrollCreateRow;
    expect(summary(facts, payEntry("2026-11-30", 2_500)).tax).toBe(tax);
  },
);

test("a second job becomes the only one: HMRC's notice has £5,000 and £480 of the other", () => {
  // The first day here stands for the last day there, also if that is the first of the tax year.
  const starter = payFacts({
    dateStarted: "2026-04-06",
    taxCode: "BR",
    basisNonCumulative: false,
    starterType: { source: "checklist", declaration: "C" },
  });
  const now = paidBefore(starter, ["2026-06-30", 2_500], ["2026-07-31", 2_500]);
  const august = payEntry("2026-08-28", 2_500);
  // Without the other job's figures, BR took 1,000 on 5,000. In month 5 the tax on 7,500 less
  // 5,241.30 is 451.60, so 548.40 comes back.
  expect(summary({ ...now, taxCode: "1257L" }, august).tax).toBe(-548.4);
  const p45 = { leavingDate: "2026-04-06", taxCode: "1257L", payToDate: 5_000, taxToDate: 480 };
  const facts = { stored: now as Partial<Employee>, today: "2026-08-20", paidTaxYears: [2026] };
  const address = { fullAddress: "9 Mill Lane", city: "Leeds", postcode: "LS1 1AA" };
  // The figures go in through the same input step that saves a starter's details, which proves
  // that it accepts them although payrolls of 2026 were already paid.
  const saved = applyStarterInput({ ...address, starter: { source: "p45", p45 } }, facts);
  if (!saved.ok) throw new Error(saved.refusal.en);
  // The other job's 5,000 raises the year's tax to 1,451.60, of which 1,000 was paid here and 480
  // there. Without the notice's figures the refund would be 520 too high.
  expect(summary({ ...now, ...saved.changes, taxCode: "1257L" }, august).tax).toBe(-28.4);
});

describe("first paid here after the year's first period", () => {
  const casual = payFacts({
    taxCode: "1257L",
    basisNonCumulative: false,
    starterType: { source: "existing" },
  });
  // Tax years, by the year they start in, in which nobody paid this job before its first payroll
  // here. Only with the payment's own year listed do the empty months bring their free pay.
  const known = { noEarlierPayIn: [2026] };
  const summer = ["2026-06-30", "2026-07-31", "2026-08-28"] as const;
  // Pays three summer months of 1,950 and reads the tax to date from the last payroll, so it shows
  // the basis of all three payments together.
  const taxOfSummer = (facts: PayrollCreateRow): number => {
    const now = paidBefore(facts, ...summer.map((day) => [day, 1_950] as [Day, number]));
    return now.recentPayrolls.at(-1)?.figuresToDate.totalTax ?? 0;
  };

  test("five months' free pay counts if nobody else paid the job, and three of Month 1 if somebody may have", () => {
    // 5,850 less 5 × 1,048.26, against three times 1,950 less 1,048.26.
    expect(taxOfSummer({ ...casual, ...known })).toBe(121.6);
    // Month 1 in each payment: 901 × 20 % = 180.20, three times.
    expect(taxOfSummer(casual)).toBe(540.6);
    // The year must match: 2025 in the list says nothing about payments made in 2026.
    expect(taxOfSummer({ ...casual, noEarlierPayIn: [2025] })).toBe(540.6);
    // A code set to Month 1 keeps that basis even when the earlier months are known to be empty.
    expect(taxOfSummer({ ...casual, ...known, basisNonCumulative: true })).toBe(540.6);
    // A new employer may have given the allowance since.
    const leavingDetails = { status: true, dateOfLeaving: "2026-03-31" };
    const june = payEntry("2026-06-30", 1_950);
    // One payment after leaving takes 180.20 on Month 1. With three months of free pay it would
    // take nothing, because 3,144.78 is more than 1,950.
    expect(summary({ ...casual, ...known, leavingDetails }, june).tax).toBe(180.2);
  });

  test("what Month 1 took comes back with the next payment once it's known", () => {
    const now = paidBefore(casual, ["2026-06-30", 1_950], ["2026-07-31", 1_950]);
    const august = payEntry("2026-08-28", 1_950);
    // Two Month 1 payments took 360.40, but the year's tax up to August is 121.60. The difference
    // comes back at once and not spread over later payments.
    expect(summary({ ...now, ...known }, august).tax).toBe(-238.8);
  });

  test("a director who takes the Personal Allowance once, in March, pays no tax", () => {
    const march = payEntry("2027-03-25", 12_570);
    // In month 12 the free pay is twelve times 1,048.26, or 12,579.12, which covers the 12,570. On
    // Month 1 a single month is free and the rest climbs through the monthly bands up to 45 %.
    expect(summary({ ...casual, ...known }, march).tax).toBe(0);
    expect(summary(casual, march).tax).toBe(4_034.7);
  });
});

// The record was created in the 2025 tax year, so its flag holds for March 2026 but not for May.
// April alone couldn't show this: in month 1 both bases take 390.20.
test("a Month 1 flag set when the record was created expires at the end of that tax year", () => {
  const hired = { dateStarted: "2025-12-01", createdAt: "2025-12-01T09:00:00.000Z" };
  const marked = payFacts({ ...hired, taxCode: "1257L", starterType: { source: "checklist" } });
  const now = paidBefore(marked, ["2026-03-27", 3_000], ["2026-04-30", 3_000]);
  // Cumulative: 2 × 1,048.26 free of 4,000, so that April's 390.20 were 9.60 too much.
  const { payment } = paid(now, payEntry("2026-05-29", 1_000)).payroll;
  expect(payment).toMatchObject({ basisNonCumulative: false, taxDeducted: -9.6 });
});

test("opening figures from previous software are used as the previous payroll", () => {
  // Five months of 3,000 on letter A. The three bands add up to the 15,000, and 9,760 × 8 % gives
  // the 780.80, so the figures agree with what five payrolls here would have left.
  const nic = {
    letter: "A",
    grossEarnings: 15_000,
    atLEL: 2_795,
    lelToPT: 2_445,
    ptToUEL: 9_760,
    employeeNIC: 780.8,
    employerNIC: 1_937.25,
  };
  const none = { smp: 0, spp: 0, sap: 0, shpp: 0, spbp: 0, spbpNIRE: 0, sncp: 0, ssp: 0 };
  const openingYtd = {
    taxYearStart: 2026,
    lastPayDate: "2026-08-31",
    taxablePay: 15_000,
    tax: 1_951.6,
    studentLoan: 0,
    postgradLoan: 0,
    pensionPaid: 0,
    pensionNotPaid: 0,
    benefits: 0,
    ...none,
    nic,
  };
  const facts = payFacts({
    taxCode: "1257L",
    basisNonCumulative: false,
    starterType: { source: "existing" },
    openingYtd,
  });
  // Month 6: tax on 18,000 less 6,289.56 is 2,342.00, of which 1,951.60 was already paid.
  const { figures, payroll } = paid(facts, payEntry("2026-09-30", 3_000));
  expect(figures.deductionDetails.incomeTax).toBe(390.4);
  // The opening figures aren't a payroll, so there is no earlier one to link to, yet tax and NICs
  // go on from them: 780.80 + 156.16 = 936.96.
  expect(payroll).toMatchObject({
    payment: { priorPayrollId: null },
    figuresToDate: { taxablePay: 18_000, totalTax: 2_342 },
    niLetterBlocks: [{ niLetter: "A", grossEarningsForNICsYTD: 18_000, empeeContribnsYTD: 936.96 }],
  });
  // Month 7: tax on 18,500 less 7,337.82 is 2,232.40, so that some of September's comes back.
  const now = paidBefore(facts, ["2026-09-30", 3_000]);
  // October must continue from September's payroll, which already contains the opening figures.
  // Adding them again would count the first 15,000 twice.
  expect(summary(now, payEntry("2026-10-30", 500)).tax).toBe(-109.6);
});

describe("directors", () => {
  test("the annual method charges the year so far on the year's thresholds", () => {
    const facts = payFacts({ jobTitle: "Director", director: { code: "AN" } });
    // (20,000 − 12,570) × 8 % and (20,000 − 5,000) × 15 %.
    const first = payEntry("2026-04-30", 20_000);
    expect(summary(facts, first)).toMatchObject({ ni: 594.4, employerNi: 2_250 });
    const now = paidBefore(facts, ["2026-04-30", 20_000]);
    // April used up the year's thresholds, so the whole 3,000 is charged: 8 % is 240 and 15 % is
    // 450. Monthly thresholds would give 156.16 and 387.45.
    expect(summary(now, payEntry("2026-05-29", 3_000))).toMatchObject({ ni: 240, employerNi: 450 });
    expect(paid(now, payEntry("2026-05-29", 3_000)).payroll.payment.directorYtd).toMatchObject({
      method: "AN",
      taxYearStart: 2026,
      employee: 834.4,
      employer: 2_700,
    });
  });

  // Only September's 4,000 counts from the appointment on: (4,000 − 3,462) × 15 % = 80.70. With
  // August's pay added, the employer would be charged on 8,000 instead.
  test("a payment without NICs since the appointment doesn't count towards the period", () => {
    const director = { code: "AN", appointedOn: "2026-08-01" } as const;
    const july = paidBefore(payFacts({ jobTitle: "Director", director }), ["2026-07-31", 4_000]);
    // Liability is switched off for August alone and restored for September, since paidBefore pays
    // with the facts it is given.
    const abroad = paidBefore({ ...july, niLiable: false }, ["2026-08-28", 4_000]);
    // Over 36 weeks the secondary threshold is 3,462.
    const september = payEntry("2026-09-30", 4_000);
    expect(summary({ ...abroad, niLiable: true }, september)).toMatchObject({
      ni: 0,
      employerNi: 80.7,
    });
  });

  test("turning 21 moves the year's figures between the letters as CA44 §58 shows", () => {
    const director = { jobTitle: "Director", director: { code: "AN" as const } };
    const under21 = payFacts({ ...director, nicCategory: "M", dateOfBirth: "2005-08-10" });
    const now = paidBefore(
      under21,
      ["2026-04-28", 3_000],
      ["2026-05-28", 3_000],
      ["2026-06-28", 3_000],
      ["2026-07-28", 3_000],
      ["2026-08-28", 4_850],
      ["2026-09-28", 4_850],
    );
    // Pay up to July is 12,000 under M, and the 9,700 after the birthday on 10 August falls under
    // A. M uses the bands first, 12,000 − 6,708 = 5,292 below the primary threshold, and A gets
    // the remaining 570. A then has 9,130 at 8 %, and the employer pays 15 % of its 9,700.
    expect(now.recentPayrolls.at(-1)?.niLetterBlocks).toMatchObject([
      { niLetter: "M", LELtoPTYTD: 5_292, PTtoUELYTD: 0, empeeContribnsYTD: 0, totalEmpNICYTD: 0 },
      {
        niLetter: "A",
        LELtoPTYTD: 570,
        PTtoUELYTD: 9_130,
        empeeContribnsYTD: 730.4,
        totalEmpNICYTD: 1_455,
      },
    ]);
  });

  test("a payment without NICs still reports the director", () => {
    const director = payFacts({ jobTitle: "Director", director: { code: "AN" } });
    const now = paidBefore(director, ["2026-04-30", 20_000]);
    const { payment } = paid({ ...now, niLiable: false }, payEntry("2026-05-29", 3_000)).payroll;
    // The year's figures are passed on unchanged. If they were missing, the next payment with NICs
    // would start the year again.
    expect(payment.directorYtd).toEqual(now.recentPayrolls[0]?.payment.directorYtd);
  });

  test("the alternative method balances the year with its last payment", () => {
    const facts = payFacts({ jobTitle: "Director", director: { code: "AL" } });
    const months = [
      "04-30",
      "05-29",
      "06-30",
      "07-31",
      "08-28",
      "09-30",
      "10-30",
      "11-30",
      "12-31",
    ];
    const paydays = [...months.map((day) => `2026-${day}`), "2027-01-29", "2027-02-26"];
    const now = paidBefore(facts, ...paydays.map((day): [string, number] => [day, 5_000]));
    // Before the last payment each month is charged like any employee's: 3,141 × 8 % + 811 × 2 % =
    // 267.50.
    expect(now.recentPayrolls.at(-1)?.inPeriod).toMatchObject({ eeNIC: 267.5, erNIC: 687.45 });
    // NICs on 60,000 are 3,016 + 194.60 and 8,250; the first eleven payments paid 2,942.50 and 7,561.95.
    const last = summary(now, payEntry("2027-03-31", 5_000));
    expect(last).toMatchObject({ ni: 268.1, employerNi: 688.05 });
  });

  test("balancing NICs above the last payment are refused unless an adjustment covers them", () => {
    const facts = payFacts({ jobTitle: "Director", director: { code: "AL" } });
    const now = paidBefore(facts, ["2026-04-30", 30_000]);
    // NICs on 30,500 are 1,434.40, of which 767.50 was paid in April.
    const last = payEntry("2027-03-31", 500);
    // Goes through the check and its failure message, because the amount still missing and the
    // part due to NICs have to reach the user in words. With an adjustment of 200, 66.90 of the
    // 266.90 is missing.
    const refusedWith = (amount: number) => {
      const adjustments = { nonTaxOrNIC: [{ label: "Director's loan", amount }] };
      const check = validatePayrollCalculations(now, { ...last, adjustments }, config);
      return validationFailure(check, now).body;
    };
    // Tax on 500 is 100, so 266.90 is missing.
    expect(calculatePayment(now, last, config)).toMatchObject({
      errors: [{ code: "ADJ_NET_NEGATIVE", nic: 666.9, shortfall: 266.9 }],
    });
    expect(refusedWith(200)).toMatchObject({
      code: "ADJ_NET_NEGATIVE",
      message: expect.stringMatching(/£66\.90 less than .* £666\.90 is National Insurance/u),
    });
    const adjustments = { nonTaxOrNIC: [{ label: "Director's loan", amount: 266.9 }] };
    // An adjustment of exactly the missing amount is accepted and leaves a net pay of 0; the NICs
    // themselves aren't capped.
    expect(summary(now, { ...last, adjustments })).toMatchObject({ ni: 666.9, net: 0 });
  });
});

test("hours lines are the basic pay of an hourly row, each rounded by itself", () => {
  const hourLines = [
    // 15.015 each, where 3 hours at once would come to 30.03.
    { kind: "normal", hours: 1.5, rate: 10.01, amount: 15.02 },
    { kind: "normal", hours: 1.5, rate: 10.01, amount: 15.02 },
    { kind: "overtime", hours: 2, rate: 10.01, multiplier: 1.5, amount: 30.03 },
  ];
  // The working hours come as text and are stored as a number. Three hours at 10.01 would be
  // 30.03, but the two lines of 15.02 decide, so the gross is 30.04 + 30.03 = 60.07. The overtime
  // is in the lines and in the additions, yet counts once.
  const entry = payEntry("2026-04-30", 0, {
    salaryDetails: { salaryType: "hourly", workingHours: "3", hourlyPrice: 10.01 },
    hourLines,
    additionalFields: { overtimePay: 30.03, bonus: 0 },
  });
  const { payroll } = paid(payFacts({ salaryType: "hourly" }), entry);
  expect(payroll).toMatchObject({
    salaryType: "hourly",
    workingHours: 3,
    hourlyPrice: 10.01,
    grossSalary: 60.07,
    additions: { overtimePay: 30.03 },
    totalAdditions: 30.03,
    payment: { hourLines: [{ amount: 15.02 }, { amount: 15.02 }, { amount: 30.03 }] },
  });
  expect(payroll).not.toHaveProperty("salary");
});

test("fields that don't apply are omitted, and nothing is stored as undefined", () => {
  const { payroll } = paid(payFacts(), april);
  // JSON drops keys that are undefined, and toStrictEqual notices the difference, so one such key
  // at any depth fails the test.
  expect(JSON.parse(JSON.stringify(payroll))).toStrictEqual(payroll);
  expect(payroll.figuresToDate).toEqual({ taxablePay: 3_000, totalTax: 600 });
  // Nothing is due from the loans yet, but they are reported.
  const loans = payFacts({ studentLoan: "yes", studentLoanPlan: "04", pgLoan: true });
  // A loan below its threshold is reported as 0, while an employee without loans has no loan keys
  // at all. The two cases must stay distinct.
  expect(paid(loans, payEntry("2026-04-30", 1_000)).payroll.figuresToDate).toEqual({
    taxablePay: 1_000,
    totalTax: 200,
    studentLoansTD: 0,
    postgradLoansTD: 0,
  });
  // The exact set of keys on a plain payment, sorted so that their order doesn't matter. A new
  // field that is stored on every payment has to be added here; one that applies only sometimes
  // must be absent.
  expect(Object.keys(payroll.payment).toSorted()).toEqual(
    [
      ["basisNonCumulative", "dayPay", "directorYtd", "hoursWorked", "inPeriod", "monthNo"],
      ["niLiable", "payTerms", "sickDays", "typedPay", "yearFigures"],
      ["payAfterStatDedns", "payFreq", "paymentDate", "period", "periodsCovered"],
      ["priorPayrollId", "recordInputs", "studentLoanRecovered"],
      ["taxCode", "taxDeducted", "taxablePay"],
    ]
      .flat()
      .toSorted(),
  );
});

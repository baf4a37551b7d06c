/** Payments that aren't the ordinary one of their period. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { paid, paidBefore, payEntry, payFacts, sentWith } from "../../test/payFacts.ts";
import { config } from "../taxYear/taxYearConfig.ts";
import { calculatePayment } from "./calculatePayment.ts";
import { validatePayrollCalculations } from "./check/validatePayrollCalculations.ts";
import { coverageOf } from "./payment/coveredPeriods.ts";

/**
 * Runs the payment through paid() and keeps four figures under short names. Tests that compare
 * them with toEqual fix all four at once, so a change in any one of them fails there.
 */
function figures(facts: PayrollCreateRow, entry: PayRunEntry) {
  const { deductionDetails, calculatedValues } = paid(facts, entry).figures;
  const { incomeTax: tax, nino: ni } = deductionDetails;
  return { tax, ni, employerNi: calculatedValues.employerNIC, net: calculatedValues.netSalary };
}

/**
 * Without basisNonCumulative: false, the tests' 1257L payments are taxed on one period's free pay
 * alone. These two facts make the calculation look back over the tax year, so spread them wherever
 * earlier pay and tax have to count.
 */
const cumulative = { taxCode: "1257L", basisNonCumulative: false } as const;

// All the extra payments here fall on 30 April, in the same tax month as the 24 April payment.
// That shared month is what makes the two count as one total.
describe("an extra payment in a paid period", () => {
  const extra = (payDay: string, salary: number) =>
    payEntry(payDay, salary, { supplementary: true });

  // NICs on 4,000 are 236.16 and on 3,000 they are 156.16, which leaves 80. The employer's are
  // 537.45 less 387.45, so 150. Taken alone, the 1,000 would be below the employee's threshold of
  // 1,048 and cost no employee NICs.
  test("is charged the deductions on the period's total, minus those already made", () => {
    const now = paidBefore(payFacts(), ["2026-04-24", 3_000]);
    // 4,000 is below the upper earnings limit of 4,189.
    const april = figures(now, extra("2026-04-30", 1_000));
    expect(april).toEqual({ tax: 200, ni: 80, employerNi: 150, net: 720 });
    // The payroll has to name the earlier payments its figures were set against. The id comes from
    // the pay day given to paidBefore.
    expect(paid(now, extra("2026-04-30", 1_000)).payroll.payment).toMatchObject({
      supplementary: true,
      samePeriodBasis: { payrollIds: ["paid-2026-04-24"] },
    });
  });

  test("gives free pay, pension band and loan threshold only once", () => {
    const facts = payFacts({
      taxCode: "1257L",
      workplacePension: "opt-in",
      pensionReliefEffective: "relief_at_source",
      employeeRate: 5,
      employerRate: 3,
      studentLoan: "yes",
      studentLoanPlan: "01",
      pgLoan: true,
    });
    // Both totals are above the pension band's lower limit, so the whole 1,000 is pensionable: 5 %
    // is 50, of which 40 is deducted because relief at source leaves 20 % to be claimed. The
    // employer pays the full 3 %, 30.
    const now = paidBefore(facts, ["2026-04-24", 2_400]);
    // On 3,400 and on 2,400: tax of 470.20 and 270.20, loans of 104 and 14, and of 99 and 39.
    expect(paid(now, extra("2026-04-30", 1_000)).figures).toMatchObject({
      deductionDetails: { incomeTax: 200, nino: 80, pension: 40, studentLoan: 90, pgLoan: 60 },
      calculatedValues: { employerPension: 30, netSalary: 530 },
    });
  });

  test("adds the second letter's earnings in the published order", () => {
    const now = paidBefore(payFacts(), ["2026-04-24", 4_000]);
    // Only the current letter changes; the April payment already made keeps letter A. The period
    // therefore has earnings on two letters, and the order in which they fill the thresholds
    // decides the NICs.
    const widow = { ...now, nicCategory: "J" };
    // J comes first: 1,000 below the threshold, then 4,000 on A: (4,189 − 1,048) × 8 % + 811 × 2 %, less 236.16.
    const due = { ni: 31.34, employerNi: 150 };
    // With A first, the 4,000 would use up the threshold and the 1,000 on J would cost 2 %, 20.00
    // instead of 31.34. The employer's 150 is the same in either order.
    expect(figures(widow, extra("2026-04-30", 1_000))).toMatchObject(due);
    // An older payroll has its letter only beside its NI totals.
    const recentPayrolls = widow.recentPayrolls.map((payroll) => ({
      ...payroll,
      inPeriod: payroll.inPeriod && { ...payroll.inPeriod, letter: undefined },
    }));
    // The result must not change when inPeriod has no letter, so the calculation has to find it
    // elsewhere in the earlier payroll. Falling back on the employee's current letter, J, would
    // give other NICs.
    expect(figures({ ...widow, recentPayrolls }, extra("2026-04-30", 1_000))).toMatchObject(due);
  });
});

// April is month 1 and nothing was paid in May, so the June payment covers months 2 and 3. The
// covered range runs from the first day of month 2 to the last day of month 3.
test("a payment for missed periods is calculated in equal parts", () => {
  const now = paidBefore(payFacts(), ["2026-04-30", 3_000]);
  const june = payEntry("2026-06-30", 6_000, { periodsCovered: 2 });
  // NICs are worked out on 3,000 and doubled: 2 × 156.16 and 2 × 387.45. On 6,000 in a single
  // month they would be 287.50 and 837.45, because one set of thresholds would apply instead of
  // two.
  expect(figures(now, june)).toEqual({ tax: 1_200, ni: 312.32, employerNi: 774.9, net: 4_487.68 });
  expect(paid(now, june).payroll.payment).toMatchObject({
    monthNo: 3,
    periodsCovered: 2,
    coveredRange: { start: "2026-05-06", end: "2026-07-05" },
  });
  // Twice 82 on 3,000.
  const loan = { ...now, studentLoan: "yes", studentLoanPlan: "05" };
  // The loan is rounded down to whole pounds in each part before adding up. 9 % of 916.67 is
  // 82.50, so 82 twice; rounding only the total of both parts would give 165.
  expect(paid(loan, june).figures.deductionDetails.studentLoan).toBe(164);
  // A cumulative code already includes the two periods' free pay: tax on 9,000 − 3 × 1,048.26, less 390.20.
  const { recentPayrolls } = paidBefore(payFacts({ taxCode: "1257L" }), ["2026-04-30", 3_000]);
  // The April payment was made on a Month 1 basis and its history is moved to facts with a
  // cumulative code. Tax due is 20 % of 5,855, so 1,171.00, and 390.20 of that has been paid.
  // Giving free pay for each covered period again would count it twice.
  expect(figures(payFacts({ ...cumulative, recentPayrolls }), june).tax).toBe(780.8);
});

describe("missed periods", () => {
  const now = paidBefore(payFacts(), ["2026-04-30", 3_000]);
  // The absence and the leave lie inside the range from 6 May to 5 July that a June payment for
  // two periods covers, so they bear on whether the periods can be paid together.
  const absences = [{ start: "2026-06-15", end: "2026-06-19" }];
  const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences };
  const leave = { status: true, startDate: "2026-06-15", finishDate: "2026-06-19" };

  // Each row changes one circumstance of an employee who could otherwise be paid for May and June
  // together. The last row repeats the sick pay case for an off-payroll worker, for whom the same
  // absence is no obstacle.
  test.each<[reason: string, change: Partial<PayrollCreateRow>]>([
    ["ok", {}],
    ["pensionPayee", { pensionPayee: true }],
    ["director", { jobTitle: "Director", director: { code: "AN" } }],
    ["statutory", { statutorySickPay }],
    ["statutory", { statutoryMaternityPay: leave }],
    ["ok", { statutorySickPay, offPayrollWorker: true }],
  ])("can be paid together: %s with %j", (reason, change) => {
    expect(coverageOf({ ...now, ...change }, "2026-06-30", "M1").reason).toBe(reason);
  });

  // After the April payment only May and June are open, so three periods are too many. Two would
  // fit, but not in an extra payment or in one after leaving.
  test.each<Partial<PayRunEntry>>([
    { periodsCovered: 3 },
    { periodsCovered: 2, supplementary: true },
    { periodsCovered: 2, paymentAfterLeaving: { type: "regular" } },
  ])("can't be paid with %j", (change) => {
    const result = calculatePayment(now, payEntry("2026-06-30", 6_000, change), config);
    // A successful result becomes an empty list, so the expectation fails instead of passing
    // unnoticed. toContainEqual lets other errors stand beside this one.
    const errors = result.ok ? [] : result.errors;
    expect(errors).toContainEqual({ field: "periodsCovered", code: "INVALID_PERIODS_COVERED" });
  });
});

describe("irregular payments", () => {
  test("a two-week earnings period uses two-week thresholds", () => {
    const irregularPeriod = { from: "2026-10-12", to: "2026-10-25" };
    // The period is 14 days, Monday to Sunday, and ends before the pay day. The thresholds follow
    // the period, while week 30 in the payment below follows the pay day; 25 October is still in
    // week 29.
    const entry = payEntry("2026-10-30", 1_000, { irregularPeriod });
    // (1,000 − 484) × 8 % and (1,000 − 193) × 15 %.
    const facts = payFacts({ payrollType: "IR", irregularPayment: true });
    expect(figures(facts, entry)).toEqual({ tax: 200, ni: 41.28, employerNi: 121.05, net: 758.72 });
    expect(paid(facts, entry).payroll.payment).toMatchObject({
      weekNo: 30,
      irrEmp: true,
      earningsPeriod: { kind: "weeks", n: 2 },
    });
    // The loan is worked out on pay before the pension contribution. 38.47 above the threshold
    // gives 3.46, rounded down to 3; on the 962 left after the pension it would be 0.
    const member = payFacts({
      payrollType: "IR",
      workplacePension: "opt-in",
      pensionReliefEffective: "net_pay",
      employeeRate: 5,
      employerRate: 3,
      studentLoan: "yes",
      studentLoanPlan: "05",
    });
    // 5 % and 3 % of 1,000 − 240, and 9 % of 1,000 − 961.53.
    expect(paid(member, entry).figures).toMatchObject({
      deductionDetails: { pension: 38, studentLoan: 3 },
      calculatedValues: { employerPension: 22.8 },
    });
  });

  // Nobody enters the number of weeks here. It is the distance between the tax week of the pay day
  // and that of the last payment, or of the start if there was none.
  test("a Week 1 code gives the free pay of the weeks since the last payment", () => {
    const facts = payFacts({ payrollType: "IR", taxCode: "1257L" });
    const now = paidBefore(facts, ["2026-10-09", 500]);
    // Tax week 27 to 30: 3 × 241.92 of free pay, so that 274 pounds are taxed.
    expect(figures(now, payEntry("2026-10-30", 1_000)).tax).toBe(54.8);
    // Before the first payment, the weeks since the start of the job in this tax year: 2 × 241.92 are free.
    const started = (dateStarted: string) =>
      figures({ ...facts, dateStarted }, payEntry("2026-10-30", 1_000)).tax;
    // 12 October is in week 28, two weeks before week 30. Someone who started in 2025 is counted
    // from this April, not from that start, and those weeks' free pay is more than 1,000, so no
    // tax is due.
    expect([started("2026-10-12"), started("2025-10-13")]).toEqual([103.2, 0]);
    // An advance covers one week.
    expect([started("2026-11-09"), started("2027-04-12")]).toEqual([158.2, 158.2]);
  });
});

describe("leavers", () => {
  const leaver = (dateOfLeaving: string, reasonForLeaving: "RES" | "DTH" = "RES") =>
    payFacts({ leavingDetails: { status: true, dateOfLeaving, reasonForLeaving } });

  // The pay day is 23 October in each row. The last column is the leaving details the payroll must
  // carry, or undefined if the payment isn't the final one.
  test.each<
    [name: string, leavingDay: string, change: Partial<PayRunEntry>, copy: object | undefined]
  >([
    ["paid before the leaving date", "2026-11-20", {}, undefined],
    ["paid on it", "2026-10-23", {}, { dateOfLeaving: "2026-10-23", reasonForLeaving: "RES" }],
    [
      "marked as final",
      "2026-11-20",
      { finalPayment: true },
      { dateOfLeaving: "2026-11-20", reasonForLeaving: "RES" },
    ],
    [
      "final, and leaving in the next tax year",
      "2027-04-10",
      { finalPayment: true },
      { dateOfLeaving: "2027-04-10", reasonForLeaving: "RES", leavingDateDeferred: true },
    ],
  ])("%s", (_name, leavingDay, change, copy) => {
    const payment = paid(leaver(leavingDay), payEntry("2026-10-23", 3_000, change));
    expect(payment.payroll.leavingDetails).toEqual(copy);
    // The payroll's leaving details and the isFinal effect have to agree: either both mark the
    // leaver or neither does.
    expect(payment.effects.isFinal).toBe(copy !== undefined);
  });

  test("a payment after leaving is taxed on 0T, its NICs on a week or the usual period", () => {
    const now = paidBefore({ ...leaver("2026-10-23"), taxCode: "S1257L" }, ["2026-10-23", 3_000]);
    // Both types get the same pay and pay day, so differences in the results come from the type
    // alone.
    const pal = (type: string) => payEntry("2026-11-27", 1_000, { paymentAfterLeaving: { type } });
    // 330.58 at 19 % and 669.41 at 20 %; (967 − 242) × 8 % + 33 × 2 %, and (1,000 − 96) × 15 %.
    const irregular = { tax: 196.69, ni: 58.66, employerNi: 135.6, net: 744.65 };
    expect(figures(now, pal("irregular"))).toEqual(irregular);
    // The type moves only the NICs and loan thresholds; the tax of 196.69 is the same. In a month,
    // 1,000 is below the employee's threshold, and the employer pays 15 % of 1,000 − 417.
    expect(figures(now, pal("regular"))).toMatchObject({ tax: 196.69, ni: 0, employerNi: 87.45 });
    // 9 % above 480.76 a week, or above 2,083.33 a month.
    const loan = { ...now, studentLoan: "yes", studentLoanPlan: "05" };
    expect(
      ["irregular", "regular"].map(
        (type) => paid(loan, pal(type)).figures.deductionDetails.studentLoan,
      ),
    ).toEqual([46, 0]);
    // The Scottish prefix survives the change from S1257L to S0T. The pay still adds to the
    // employment's year, 3,000 + 1,000, although its NICs aren't aggregated with other pay.
    expect(paid(now, pal("irregular")).payroll).toMatchObject({
      payment: {
        pmtAfterLeaving: true,
        palType: "irregular",
        taxCode: "S0T",
        basisNonCumulative: true,
        niAggregation: { skipped: true },
      },
      leavingDetails: { dateOfLeaving: "2026-10-23" },
      figuresToDate: { taxablePay: 4_000 },
    });
  });

  test("wages after a death are only taxed, using 0T in a later tax year", () => {
    // The loans are switched on to show that they aren't deducted: the net pay of 2,400 is 3,000
    // less 20 % tax and nothing else.
    const died = { ...leaver("2027-03-20", "DTH"), studentLoan: "yes", pgLoan: true };
    const march = paid(died, payEntry("2027-03-31", 3_000));
    expect(march.figures.calculatedValues).toMatchObject({ netSalary: 2_400, employerNIC: 0 });
    expect(march.payroll.payment).toMatchObject({ taxCode: "BR", niLiable: false });
    const april = paid(died, payEntry("2027-04-30", 3_000));
    expect(april.payroll.payment).toMatchObject({ taxCode: "0T", basisNonCumulative: true });
    // 6 April is the first day of the tax year, so this death and the 30 April payment share a
    // year and the employee's own code stays in use. One day earlier would bring 0T.
    const diedInApril = leaver("2027-04-06", "DTH");
    const sameYear = paid(diedInApril, payEntry("2027-04-30", 3_000));
    expect(sameYear.payroll.payment).toMatchObject({ taxCode: "BR", niLiable: false });
  });
});

test("arrears are taxed for the closed year but charged this year's NICs", () => {
  const facts = payFacts({ taxCode: "1100L" });
  const now = paidBefore(facts, ["2026-03-31", 3_000]);
  // The employee's code is BR by now, but the arrears use 1100L, the code of the March payment in
  // the closed year.
  const entry = payEntry("2026-10-30", 3_000, { closedYearArrears: { amount: 2_000 } });
  // 2,000 − 211.73 on week 1: 725 at 20 %, 1,063 at 40 %. NICs on 5,000.
  const { figures: worked, payroll } = paid({ ...now, taxCode: "BR" }, entry);
  expect(worked.deductionDetails).toMatchObject({ incomeTax: 600, nino: 267.5, arrearsTax: 570.2 });
  // The arrears are in the net pay and the employer's cost but stay out of gross salary, taxable
  // pay and the totals to date, which belong to the open year. Net pay is 3,000 + 2,000 −
  // 1,437.70.
  expect(payroll).toMatchObject({
    grossSalary: 3_000,
    netSalary: 3_562.3,
    // 3,000 + 2,000 + 687.45.
    totalEmployerCost: 5_687.45,
    deductions: { priorYearTax: 570.2 },
    totalDeductions: 1_437.7,
    payment: { taxablePay: 3_000, closedYearArrears: { amount: 2_000, label: "25-26" } },
    figuresToDate: { taxablePay: 3_000 },
  });
});

describe("starters", () => {
  // The P45's leaving date and the start are in the same tax year as the October payment, which
  // lets its 10,000 of pay and 1,000 of tax count.
  const starter = payFacts({
    ...cumulative,
    dateStarted: "2026-10-05",
    starterType: { source: "p45", letter: "B" },
    previousEmployment: {
      leavingDate: "2026-09-30",
      taxCode: "1257L",
      payToDate: 10_000,
      taxToDate: 1_000,
    },
  });

  test("the first payment decides whether the P45's pay counts", () => {
    // Month 7: tax on 13,000 − 7 × 1,048.26 is 1,132.40.
    const first = paid(starter, payEntry("2026-10-30", 3_000));
    expect(first.figures.deductionDetails.incomeTax).toBe(132.4);
    expect(first.effects.starterDecision).toEqual({
      startDec: "B",
      usePreviousPay: true,
      taxYearStart: 2026,
    });
    // The earlier employer's figures are recorded beside the payment and not added to
    // figuresToDate, which holds this employment's 3,000 and 132.40 alone.
    expect(first.payroll).toMatchObject({
      payment: { previousPayUsed: { pay: 10_000, tax: 1_000 } },
      starter: { startDate: "2026-10-05", startDec: "B" },
      figuresToDate: { taxablePay: 3_000, totalTax: 132.4 },
    });
  });

  test("statement A of somebody who starts on 6 April gives the free pay of the year so far", () => {
    // Paid on 29 May, in month 2. Only the first start date falls on or after 6 April 2026 and
    // before the pay day; the other two are the day before the tax year and a date after the
    // payment.
    const startedOn = (dateStarted: string) => {
      const facts = payFacts({ ...cumulative, dateStarted, starterType: { letter: "A" } });
      return figures(facts, payEntry("2026-05-29", 3_000)).tax;
    };
    // 2 × 1,048.26 are free; on Month 1 only half of it.
    expect(["2026-04-06", "2026-04-05", "2027-04-06"].map(startedOn)).toEqual([
      180.6, 390.2, 390.2,
    ]);
  });

  test("statement B is taxed on Month 1 until HMRC sends a code, on the first day at the earliest", () => {
    // The date says when the tax basis was set. Set on the day of the start, it lets the
    // cumulative code apply; set one day earlier, it doesn't, and June is taxed like May.
    const secondTax = (basisNonCumulativeSetAt: string) => {
      const starterType = { letter: "B" } as const;
      const dateStarted = "2026-05-04";
      const facts = payFacts({ ...cumulative, dateStarted, starterType, basisNonCumulativeSetAt });
      const now = paidBefore(facts, ["2026-05-29", 3_000]);
      return figures(now, payEntry("2026-06-30", 3_000)).tax;
    };
    // 3 × 1,048.26 are free of 6,000, and 390.20 was paid.
    expect([secondTax("2026-05-04"), secondTax("2026-05-03")]).toEqual([180.8, 390.2]);
  });

  test("who left last year and is paid again doesn't continue last year's pay", () => {
    const leavingDetails = { status: true, dateOfLeaving: "2026-03-31" };
    const now = paidBefore(payFacts(cumulative), ["2026-03-27", 3_000]);
    const may = payEntry("2026-05-29", 3_000);
    // The first employee never left, so May is month 2 with two months' free pay. The second left
    // on 31 March and gets one month's, although both have the same pay history.
    expect([figures(now, may).tax, figures({ ...now, leavingDetails }, may).tax]).toEqual([
      180.6, 390.2,
    ]);
  });

  test("a P45 from last tax year gives the same declaration as no P45", () => {
    const previousEmployment = { ...starter.previousEmployment, taxCode: "BR" };
    const april = payEntry("2027-04-28", 3_000);
    // The pay day is in the tax year after the P45's, so its 10,000 mustn't enter the new year's
    // tax. The letter entered was B, yet the effect and the payroll both have to say C.
    const first = paid({ ...starter, previousEmployment }, april);
    expect(first.effects.starterDecision).toMatchObject({ startDec: "C", usePreviousPay: false });
    expect(first.payroll.starter).toMatchObject({ startDec: "C" });
  });

  test("later payments keep that decision and don't report the start to HMRC again", () => {
    const { recentPayrolls } = paidBefore(starter, ["2026-10-30", 3_000]);
    // These are the values the first payment returned in starterDecision, now held with the
    // previous employment. The second payment reads them instead of deciding again, hence the null
    // effect.
    const decided = { ...starter.previousEmployment, usePreviousPay: true, taxYearStart: 2026 };
    const facts = {
      ...starter,
      recentPayrolls,
      previousEmployment: decided,
      starterType: { ...starter.starterType, isSended: true },
    };
    // Month 8: tax on 16,000 − 8 × 1,048.26 is 1,522.60, less 1,132.40.
    const second = paid(facts, payEntry("2026-11-30", 3_000));
    expect(second.figures.deductionDetails.incomeTax).toBe(390.2);
    expect(second.effects.starterDecision).toBeNull();
    expect(second.payroll).not.toHaveProperty("starter");
  });

  test("an earlier job counts for an existing employee, too, but not on desktops of the last release", () => {
    // Two sources add up here: 7,500 already paid in this job and 9,000 from the earlier one. With
    // October's 2,500 that makes 19,000, and both tax amounts, 1,073.60 and 969, are taken off.
    const openingYtd = { lastPayDate: "2026-09-30", taxablePay: 7_500, tax: 1_073.6 };
    const figuresToDate = { payToDate: 9_000, taxToDate: 969 };
    const moved = payFacts({
      ...cumulative,
      dateStarted: "2026-07-01",
      starterType: { source: "existing" },
      openingYtd: { ...openingYtd, taxYearStart: 2026 } as PayrollCreateRow["openingYtd"],
      previousEmployment: { ...figuresToDate, usePreviousPay: true, taxYearStart: 2026 },
    });
    const october = payEntry("2026-10-30", 2_500);
    // Month 7: tax on 19,000 − 7 × 1,048.26 is 2,332.40.
    const payment = paid(moved, october);
    expect(payment.figures.deductionDetails.incomeTax).toBe(289.8);
    // The FPS is only made if the payment has the record's figures.
    const previousPayUsed = { pay: 9_000, tax: 969 };
    expect(payment.payroll.payment).toMatchObject({ previousPayUsed });
    // A director's NI has other rules in revision 66.
    const director = { jobTitle: "Director", director: { code: "AN", appointedOn: "2026-07-01" } };
    for (const facts of [moved, { ...moved, ...director } as PayrollCreateRow]) {
      const lastRelease = paid({ ...facts, rulesOf: 67 }, october);
      // Without the earlier job, tax on 10,000 − 7 × 1,048.26 is 532.40, less 1,073.60 already
      // paid, which makes a refund. The check has to accept this figure and still put the record's
      // previous pay on the payment.
      expect(lastRelease.figures.deductionDetails.incomeTax).toBe(-541.2);
      const accepted = validatePayrollCalculations(facts, sentWith(october, lastRelease), config);
      expect(accepted).toMatchObject({
        isValid: true,
        payment: { payroll: { payment: { previousPayUsed } } },
      });
    }
  });
});

describe("pay at linked companies", () => {
  // The other company's pay of 1,000 is below the employee's threshold, so only employer NICs were
  // paid: 15 % of 583 is 87.45. The tests below subtract these amounts from what is due on the
  // joint total.
  const linked = {
    payrollId: "there",
    rec: 0,
    paymentDate: "2026-10-25",
    submissionStatus: "accepted",
    period: { freq: "M1" },
    inPeriod: {
      nicEarnings: 1_000,
      eeNIC: 0,
      erNIC: 87.45,
      studentLoan: 0,
      pgLoan: 0,
      letter: "A",
    },
  } as const;
  const facts = payFacts({ niLinked: { records: [{ payrollType: "M1" }], rows: [linked] } });

  test("shares one set of thresholds", () => {
    // NICs on 3,000 are 156.16 and 387.45.
    const payment = paid(facts, payEntry("2026-10-30", 2_000));
    // The linked 1,000 fills the bands from the bottom. It passes the lower earnings limit and
    // leaves 48 up to 1,048, so this payment's 2,000 splits into 48 and 1,952.
    expect(payment.payroll).toMatchObject({
      deductions: { nino: 156.16 },
      employerNIC: 300,
      payment: { aggregatedEarnings: true },
      niLetterBlocks: [{ atLELYTD: 0, LELtoPTYTD: 48, PTtoUELYTD: 1_952 }],
    });
    expect(payment.effects.linkedPayrollIds).toEqual(["there"]);
    // 9 % of 3,000 − 2,083.33.
    const loan = { ...facts, studentLoan: "yes", studentLoanPlan: "05" };
    expect(paid(loan, payEntry("2026-10-30", 2_000)).payroll.deductions?.studentLoan).toBe(82);
  });

  test("shares one loan threshold, also with this employment's earlier payments of the period", () => {
    const inPeriod = {
      ...linked.inPeriod,
      nicEarnings: 2_500,
      eeNIC: 116.16,
      erNIC: 312.45,
      studentLoan: 37,
      pgLoan: 45,
    };
    const niLinked = { records: [{ payrollType: "M1" as const }], rows: [{ ...linked, inPeriod }] };
    const loans = { studentLoan: "yes", studentLoanPlan: "05", pgLoan: true };
    const loansOf = (employee: PayrollCreateRow, entry: PayRunEntry) => {
      const { studentLoan, pgLoan } = paid(employee, entry).figures.deductionDetails;
      return [studentLoan, pgLoan];
    };
    const both = payFacts({ ...loans, niLinked });
    // On 3,500: 127 and 105.
    expect(loansOf(both, payEntry("2026-10-26", 1_000))).toEqual([90, 60]);
    // On 4,000: 172 and 135.
    const now = paidBefore(both, ["2026-10-26", 1_000]);
    // The 172 and 135 due on 4,000 are reduced by both earlier deductions: 37 and 90 for the
    // student loan, 45 and 60 for the postgraduate loan.
    const extra = payEntry("2026-10-30", 500, { supplementary: true });
    expect(loansOf(now, extra)).toEqual([45, 30]);
  });

  test("never counts earlier pay that wasn't liable to NICs", () => {
    const code = "AN" as const;
    const director = { ...facts, jobTitle: "Director", director: { code }, niLiable: false };
    // The 12,000 was paid while the director wasn't liable. On an annual earnings period, adding
    // it would bring the total above the yearly thresholds and charge NICs on October's pay.
    const now = { ...paidBefore(director, ["2026-09-28", 12_000]), niLiable: true };
    expect(figures(now, payEntry("2026-10-30", 2_000))).toMatchObject({ ni: 0, employerNi: 0 });

    const loan = { studentLoan: "yes", studentLoanPlan: "05" };
    // The employee turns 16 on 20 October, between the two payments of the same tax month. The
    // 2,000 paid on 10 October therefore stays out of the NICs and loan totals.
    const turns16 = { ...facts, ...loan, dateOfBirth: "2010-10-20" };
    const extra = payEntry("2026-10-30", 1_000, { supplementary: true });
    const { payroll } = paid(paidBefore(turns16, ["2026-10-10", 2_000]), extra);
    // 2,000 with the linked 1,000.
    expect(payroll).toMatchObject({
      deductions: { nino: 76.16, studentLoan: 0 },
      employerNIC: 150,
    });
    const alone = payFacts({ ...loan, dateOfBirth: "2010-10-20" });
    const { deductions } = paid(paidBefore(alone, ["2026-10-10", 2_000]), extra).payroll;
    // Counting the earlier 2,000 would give a total of 3,000 and a loan deduction of 82.
    expect(deductions?.studentLoan).toBe(0);
  });

  test("a refund above this employment's NICs to date is left for the other company", () => {
    const weekly = {
      ...linked,
      paymentDate: "2026-10-29",
      inPeriod: { ...linked.inPeriod, nicEarnings: 5_000, eeNIC: 267.5, erNIC: 687.45 },
    };
    const records = [{ payrollType: "M1" as const }];
    const here = payFacts({ payrollType: "W1", niLinked: { records, rows: [weekly] } });
    // The joint 5,100 is charged on weekly thresholds: 58.00 + 82.66 = 140.66 for the employee,
    // against 267.50 already paid. This employment has no NICs of its own to give back, so its
    // deduction stops at 0 and the 126.84 is reported as refundDue. The employer's side is still
    // owed: 750.60 − 687.45.
    const { payroll } = paid(here, payEntry("2026-10-30", 100));
    expect(payroll).toMatchObject({ deductions: { nino: 0 }, employerNIC: 63.15 });
    expect(payroll.payment.niAggregation?.refundDue).toEqual({
      employee: 126.84,
      employer: 0,
      from: "2026-10-26",
      to: "2026-11-01",
    });
  });
});

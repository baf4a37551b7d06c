/** Payments with additional items: statutory pay, benefits, pension lump sums, adjustments. */
import type { FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import { describe, expect, test } from "vitest";
import { fpsBenefitsV2 } from "../benefits/fpsBenefits.ts";
import { config } from "../taxYear/taxYearConfig.ts";
import { validatePayrollCalculations } from "./check/validatePayrollCalculations.ts";
import { validationFailure } from "./check/validationFailure.ts";
import {
  paid,
  paidBefore,
  payBenefit,
  payCar,
  payEntry,
  payFacts,
  recentPayrollOf,
} from "../../test/payFacts.ts";

/**
 * Makes whole payments and compares their pounds, stored payroll and effects with amounts worked
 * out by hand. A test builds a record with payFacts and pays it with paid; paidBefore returns the
 * record with that payment in its history, so that a later payment can continue from it. The order
 * of such calls matters, because totals to date, extra payments and late sick days depend on the
 * payrolls already there. The leave and sickness records share `awe`, 600 a week, from which the
 * expected leave pay is worked out.
 */
const awe = {
  num: 60_000,
  den: 1,
  pounds: 600,
  method: "monthly",
  relevantStart: null,
  relevantEnd: null,
  earningsPence: null,
} as const;

describe("statutory leave", () => {
  const onLeave = (startDate: string): PayrollCreateRow =>
    payFacts({
      statutoryMaternityPay: {
        status: true,
        startDate,
        totalWeeks: 39,
        awe: { ...awe, eligible: true },
      },
    });

  test("takes the place of the salary while it lasts", () => {
    // The leave fills the whole tax month from 6 October to 5 November, so nothing of the 2,300 is
    // left and taxable pay equals the maternity pay.
    const now = paidBefore(onLeave("2026-10-06"), ["2026-10-30", 2_300]);
    // 90 % of 600 for 4 weeks and 3 days, with the part week rounded up to a penny.
    const [october] = now.recentPayrolls;
    expect(october).toMatchObject({
      figuresToDate: { taxablePay: 2_391.43, smpYTD: 2_391.43 },
      statutoryPaid: { smp: { from: "2026-10-06", to: "2026-11-05" } },
    });
    // The higher rate ends on 16 November: 308.58 + 540, then 2 weeks and 5 days of 194.32.
    const november = paid(now, payEntry("2026-11-30", 2_300)).payroll;
    // October ended 3 days into a week, so November opens with its other 4 days: 540 × 4 ÷ 7,
    // rounded up to 308.58. The 19 days from 17 November to 5 December give 388.64 + 138.80, which
    // makes 1,376.02 in all.
    expect(november.payment.smpPeriod).toBe(1_376.02);
    expect(november.salary).toBe(0);
  });

  test("takes its share of the usual hours, and all hours of days off come off the rest", () => {
    const facts = { ...onLeave("2026-10-19"), salaryType: "hourly" as const };
    const basicPay = (workingHours: number, hoursBeforeReduce?: number) => {
      // At 10 an hour, 230 usual hours × 9 ÷ 23 leave 90 hours, or 900. With 210 of 230 hours, the
      // 20 hours off come off those 90 in full, not by their share: 70 hours, or 700. With 100 of
      // 230, the 130 hours off exceed the 90, and the pay stops at 0.
      const hours = { salaryType: "hourly", workingHours, hoursBeforeReduce, hourlyPrice: 10 };
      return paid(facts, payEntry("2026-10-30", 0, { salaryDetails: hours })).payroll.salary;
    };
    // 9 of 23 working days, of which two are sick days.
    expect([basicPay(230), basicPay(210, 230), basicPay(100, 230)]).toEqual([900, 700, 0]);
  });

  test("that begins within the period leaves the salary of the days before it", () => {
    // The 23 working days are those of the tax month from 6 October to 5 November; calendar
    // October has 22. So 2,300 × 9 ÷ 23 is 900, and the maternity pay is 1,080 + 308.58.
    const facts = onLeave("2026-10-19");
    // 9 of 23 working days, and 2 weeks and 4 days at 540.
    const { figures, payroll } = paid(facts, payEntry("2026-10-30", 2_300));
    expect(payroll.salary).toBe(900);
    // Tax is 20 % of 2,288 whole pounds, 457.60, and NICs are 8 % of what exceeds 1,048, 99.25.
    // Both come off 2,288.58.
    expect(figures.calculatedValues).toMatchObject({
      smpPeriod: 1_388.58,
      grossSalary: 2_288.58,
      netSalary: 1_731.73,
    });
    // `salaryPart` is what the clerk typed for the days outside the leave. It must not be shared
    // out again: 500 + 1,388.58 is 1,888.58.
    const salaryDetails = { salaryType: "fixed", fixedSalary: 2_300, salaryPart: 500 };
    const typed = paid(facts, payEntry("2026-10-30", 0, { salaryDetails }));
    expect(typed.payroll).toMatchObject({ salary: 500, grossSalary: 1_888.58 });
    // The same days of 160 normal hours at 11.50.
    const hours = { salaryType: "hourly", workingHours: 160, hourlyPrice: 11.5 };
    const hourly = paid(facts, payEntry("2026-10-30", 0, { salaryDetails: hours }));
    // The stored hours stay at the normal 160; only the money is cut: 160 × 9 ÷ 23 × 11.50 is 720.
    expect(hourly.payroll).toMatchObject({ workingHours: 160, salary: 720, grossSalary: 2_108.58 });
  });

  test("for bereavement in Northern Ireland is reported separately for the rest of the year", () => {
    const record = {
      status: true,
      startDate: "2026-10-12",
      totalWeeks: 2,
      awe: { ...awe, eligible: true },
      northernIreland: true,
      miscarriage: false,
      workplacePostcodeNI: "BT1 5GS",
    };
    // Both weeks, 12 to 25 October, fall in the first payment, so November has no bereavement pay
    // of its own and can only carry on what October reported.
    const now = paidBefore(payFacts({ statutoryParentalBereavementPay: record }), [
      "2026-10-30",
      1_000,
    ]);
    const details = { miscarriage: "no", workplacePostcode: "BT1 5GS" };
    const next = paid(now, payEntry("2026-11-30", 1_000)).payroll.payment;
    // Two weeks at 194.32. yearToDate keeps the total because it was above 0 before, and
    // bereavementDetails hands on the details stored with the prior payroll.
    expect(next).toMatchObject({ spbpNIREYTD: 388.64, spbpNIRE: details });
    // leaveField sends the pay to one total or the other. In both it would be reported twice.
    expect(next).not.toHaveProperty("spbpYTD");
    // The salary of 1,000 is paid in full beside this leave pay: 1,000 + 388.64.
    expect(now.recentPayrolls[0]?.figuresToDate.taxablePay).toBe(1_388.64);
  });

  // The separate total needs both conditions of leaveField: the Northern Ireland mark and a tax
  // year from NI_BEREAVEMENT_FROM on. Each case fails one of them.
  test.each([
    ["in Great Britain", "2026-10", false],
    ["in Northern Ireland before April 2026", "2025-10", true],
  ])("for bereavement %s is reported as SPBP", (_where, month, northernIreland) => {
    const leave = { status: true, startDate: `${month}-12`, totalWeeks: 1 };
    const details = { northernIreland, miscarriage: false, workplacePostcodeNI: "BT1 5GS" };
    const record = { ...leave, awe: { ...awe, eligible: true }, ...details };
    const facts = payFacts({ statutoryParentalBereavementPay: record });
    const { figures, payroll } = paid(facts, payEntry(`${month}-30`, 1_000));
    const { spbpPeriod } = figures.calculatedValues;
    // With no leave pay in the period, yearToDate would leave out both totals, and the choice
    // between them would go untested.
    expect(spbpPeriod).toBeGreaterThan(0);
    expect(payroll.figuresToDate).toMatchObject({ spbpYTD: spbpPeriod });
    expect(payroll.figuresToDate).not.toHaveProperty("spbpNIREYTD");
  });
});

// Hours typed as text are stored as a number, but only beside typed overtime pay. They are dropped
// if there is no such pay, or if an hour line already accounts for it: 6 × 10 × 1.5 is 90.
test.each([
  ["6.25", { overtimePay: 90 }, {}, 6.25],
  [6.25, {}, {}, undefined],
  [
    6.25,
    { overtimePay: 90 },
    { hourLines: [{ kind: "overtime", hours: 6, rate: 10, multiplier: 1.5, amount: 90 }] },
    undefined,
  ],
])("%j overtime hours are only noted, beside typed overtime pay", (hours, items, lines, stored) => {
  const entry = { additionalFields: items, ...lines };
  const without = paid(payFacts(), payEntry("2026-10-30", 2_300, entry));
  const noted = paid(payFacts(), payEntry("2026-10-30", 2_300, { ...entry, overtimeHours: hours }));
  expect(noted.payroll.payment.overtimeHours).toBe(stored);
  // The same payment without the note must give equal figures, so the hours can't be priced a
  // second time on top of the 90.
  expect(noted.figures).toEqual(without.figures);
  expect(noted.payroll.additions).toEqual(items);
});

describe("sickness from Monday to Friday", () => {
  // The sick week is the same in both modes. Only `payMode` decides whether the salary of those
  // days is taken off or goes on.
  const sick = (payMode: "company" | "deduct") => {
    const absences = [{ start: "2026-10-12", end: "2026-10-16", payMode, awe }];
    return payFacts({ statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences } });
  };

  // 5 of 23 working days are 500 of 2,300; a week's sick pay is 123.25.
  test.each([
    ["deduct", 1_923.25],
    ["company", 2_300],
  ] as const)("in the mode %s", (payMode, gross) => {
    const { figures, payroll } = paid(sick(payMode), payEntry("2026-10-30", 2_300));
    // With "deduct", 2,300 − 500 + 123.25 is 1,923.25. With "company", the sick pay is a part of
    // the 2,300 and adds nothing, yet it is still reported as sspPeriod and in the year to date.
    expect(figures.calculatedValues).toMatchObject({ sspPeriod: 123.25, grossSalary: gross });
    expect(payroll).toMatchObject({
      payment: { sspPeriod: 123.25 },
      figuresToDate: { sspYTD: 123.25 },
    });
  });

  test("is paid in full before a leave, also if the clerk types no salary", () => {
    const statutoryMaternityPay = {
      status: true,
      startDate: "2026-10-19",
      totalWeeks: 39,
      awe: { ...awe, eligible: true },
    };
    // A typed part of 0 leaves no salary that could contain the sick pay, so in the "company" mode
    // too it has to come on top.
    const salaryDetails = { salaryType: "fixed", fixedSalary: 2_300, salaryPart: 0 };
    const pays = (["deduct", "company"] as const).map((payMode) => {
      const facts = { ...sick(payMode), statutoryMaternityPay };
      return paid(facts, payEntry("2026-10-30", 2_300, { salaryDetails })).payroll.grossSalary;
    });
    // 123.25 of sick pay and 1,388.58 of maternity pay.
    expect(pays).toEqual([1_511.83, 1_511.83]);
  });

  test("ends with the employment, even if the absence is still open", () => {
    const absences = [{ start: "2026-10-12", end: null, payMode: "company" as const, awe }];
    const leavingDetails = { status: true, dateOfLeaving: "2026-10-16" };
    const facts = payFacts({
      statutorySickPay: { qualifyingDays: [1, 2, 3, 4, 5], absences },
      leavingDetails,
    });
    const { calculatedValues } = paid(facts, payEntry("2026-10-30", 2_300)).figures;
    // The last day of employment is the Friday of the first sick week, so one week is due although
    // the absence has no end and the tax month runs on to 5 November.
    expect(calculatedValues.sspPeriod).toBe(123.25);
  });
});

describe("a sick note for a week of October that comes in November", () => {
  const absences = [{ start: "2026-10-12", end: "2026-10-16", payMode: "deduct" as const, awe }];
  const statutorySickPay = { qualifyingDays: [1, 2, 3, 4, 5], absences };
  // October is paid before the record knows of the sickness, and the sick pay record is added
  // afterwards. In the other order, October's own payment would settle the week and nothing would
  // be late.
  const now = { ...paidBefore(payFacts(), ["2026-10-30", 3_000]), statutorySickPay };

  test("takes no more than the salary that maternity pay leaves", () => {
    const statutoryMaternityPay = {
      status: true,
      startDate: "2026-11-10",
      totalWeeks: 39,
      awe: { ...awe, eligible: true },
    };
    // Two of November's 21 working days are worked: 285.71, and each sick day takes 130.43.
    const { payment } = paid(
      { ...now, statutoryMaternityPay },
      payEntry("2026-11-27", 3_000),
    ).payroll;
    // October's 3,000 ÷ 23 is 130.43 a day. Two days take 260.86 of the 285.71; a third would
    // bring it to 391.29, so three days stay open.
    expect(payment.sickDays?.map(({ outcome }) => outcome)).toEqual([
      "paid",
      "paid",
      "open",
      "open",
      "open",
    ]);
    // The clerk typed no salary, so there is none to take off.
    const salaryDetails = { salaryType: "fixed", fixedSalary: 3_000, salaryPart: 0 };
    const none = paid(
      { ...now, statutoryMaternityPay },
      payEntry("2026-11-27", 3_000, { salaryDetails }),
    ).payroll;
    expect(none.payment.sickDays?.every(({ outcome }) => outcome === "open")).toBe(true);
  });

  test("doesn't stop the first payment of a pension", () => {
    const pension = paid({ ...now, pensionPayee: true }, payEntry("2026-11-27", 1_000));
    // Tax of 20 % is all that comes off the 1,000. The late sick days neither reduce the pension
    // nor hold it up.
    expect(pension.payroll.netSalary).toBe(800);
  });
});

describe("benefits and adjustments with pay of 3,000 in April", () => {
  // The three benefits differ in what they touch: the gym adds to taxable pay alone, the cash to
  // taxable pay, NICs and the money paid out, and the voucher outside the payroll to NICs alone.
  const gym = payBenefit({});
  const cash = payBenefit({ amount: 100, paidToEmployee: true });
  const voucher = payBenefit({
    category: "vouchers",
    amount: 100,
    paymentFrequency: "one-time",
    includeInPayroll: false,
  });
  const loan = { nonTaxOrNIC: [{ label: "Season ticket loan", amount: 200 }] };
  const union = { fromNetPay: [{ label: "Union subscription", amount: 15 }] };

  // The numbers are in the order of the array compared below. Pay of 3,000 alone would have tax of
  // 600 and NICs of 156.16, 8 % of the 1,952 above 1,048. Payroll giving lowers the tax by 10 but
  // not the NICs, and its 50 is counted with the voucher's 100 in the fourth number.
  test.each<[string, EmployeeBenefit[], object, number[]]>([
    ["a gym", [gym], {}, [610, 156.16, 2_233.84, 0, 2_283.84]],
    // Taxed, charged with NICs and paid out.
    ["cash", [cash], {}, [620, 164.16, 2_315.84, 0, 2_315.84]],
    ["a voucher", [voucher], {}, [600, 164.16, 2_235.84, 100, 2_235.84]],
    [
      "giving and a voucher",
      [voucher],
      { payrollGiving: 50 },
      [590, 164.16, 2_195.84, 150, 2_195.84],
    ],
    ["a loan and a subscription", [], { ...loan, ...union }, [600, 156.16, 2_428.84, 0, 2_243.84]],
  ])("%s", (_name, benefits, adjustments, expected) => {
    const { figures } = paid(
      payFacts({ benefits }),
      payEntry("2026-04-30", 3_000, { adjustments }),
    );
    const { deductionDetails: off, calculatedValues: values } = figures;
    // The last value is taken before net adjustments: the loan and subscription turn 2,243.84 into
    // 2,428.84, + 200 − 15. It also still contains the gym's 50, which the net salary doesn't.
    expect([
      off.incomeTax,
      off.nino,
      values.netSalary,
      values.itemsSubjectToClass1NIC,
      values.payAfterStatDedns,
    ]).toEqual(expected);
  });

  test("on a K code, tax takes half of the pay without its benefits", () => {
    const facts = payFacts({ taxCode: "K3000", benefits: [payBenefit({ amount: 900 })] });
    const taxOf = (employee: PayrollCreateRow, entry: PayRunEntry) =>
      paid(employee, entry).figures.deductionDetails.incomeTax;
    // The code adds about 2,500 a month to the pay and benefit, so 20 % would be about 920. The
    // limit is half of the 1,200 in cash; half of 2,100 would let 920 through.
    expect(taxOf(facts, payEntry("2026-04-30", 1_200))).toBe(600);
    // The month's benefit is in its first payment, and in its total.
    const now = paidBefore(facts, ["2026-04-24", 1_000]);
    // Half of the extra 200 alone. The first payment has already had its own limit of 500.
    expect(taxOf(now, payEntry("2026-04-30", 200, { supplementary: true }))).toBe(100);
  });

  test("a pension is due on cash pay alone, also in an extra payment", () => {
    const member = payFacts({
      benefits: [gym, voucher],
      workplacePension: "opt-in",
      pensionReliefEffective: "net_pay",
      employeeRate: 5,
    });
    const pensionOf = (employee: PayrollCreateRow, entry: PayRunEntry) =>
      paid(employee, entry).figures.deductionDetails.pension;
    // 5 % of what exceeds the monthly lower limit of 520: 2,480 × 5 % is 124. With the gym and the
    // voucher it would be 131.50.
    expect(pensionOf(member, payEntry("2026-04-24", 3_000))).toBe(124);
    const extra = payEntry("2026-04-30", 1_000, { supplementary: true });
    // Due on the month's total: 3,480 × 5 % is 174, less the 124 already taken. Worked out alone,
    // the 1,000 would have the lower limit taken off again and give 24.
    expect(pensionOf(paidBefore(member, ["2026-04-24", 3_000]), extra)).toBe(50);
  });

  test("a one-off benefit is included only once", () => {
    const once = payBenefit({
      paymentFrequency: "one-time",
      amount: 120,
      recurrenceType: "one_time",
    });
    const facts = payFacts({ benefits: [once] });
    const first = paid(facts, payEntry("2026-04-30", 3_000));
    expect(first.effects.oneTimeBenefitIds).toEqual(["benefit"]);
    expect(first.payroll.payment.benefitsTaxedViaPayroll).toBe(120);
    // The benefit is still on the record as it was, so it is the payroll history that keeps it out
    // of May.
    const now = { ...facts, recentPayrolls: [recentPayrollOf(first)] };
    const next = paid(now, payEntry("2026-05-29", 3_000));
    // Nothing is taxed in May, but the total of 120 has to go on from April's payroll.
    expect(next.payroll.payment).not.toHaveProperty("benefitsTaxedViaPayroll");
    expect(next.payroll.figuresToDate?.benefitsTaxedViaPayrollYTD).toBe(120);
    // Somebody has ticked it again: once the payment is made, it is settled as before.
    expect(next.effects.oneTimeBenefitIds).toEqual(["benefit"]);
    const extra = payEntry("2026-04-30", 100, { supplementary: true });
    expect(paid(now, extra).effects.oneTimeBenefitIds).toEqual([]);
  });

  test("the year to date is still reported after it has returned to 0", () => {
    const april = recentPayrollOf(paid(payFacts(), payEntry("2026-04-30", 3_000)));
    // Pays May after the same April payroll with other totals to date, so that an absent benefits
    // total can be told from a stored 0. yearToDate leaves out the first and repeats the second.
    const inMay = (figuresToDate: typeof april.figuresToDate) =>
      paid(
        payFacts({ recentPayrolls: [{ ...april, figuresToDate }] }),
        payEntry("2026-05-29", 3_000),
      ).payroll.figuresToDate?.benefitsTaxedViaPayrollYTD;
    expect(inMay(april.figuresToDate)).toBeUndefined();
    expect(inMay({ ...april.figuresToDate, benefitsTaxedViaPayrollYTD: 0 })).toBe(0);
  });

  test("a company car is payrolled from April 2027 on", () => {
    // 30 % of the list price ÷ 12; the employer's Class 1A is 15 % of it.
    const { figures, payroll } = paid(
      payFacts({ companyCars: [payCar()] }),
      payEntry("2027-04-30", 3_000),
    );
    // The car's 750 is taxed but isn't cash: tax is 20 % of 3,750, NICs stay on 3,000, and the net
    // is 3,000 − 750 − 156.16. The employer's cost is 3,750 + 112.50 of Class 1A + 387.45, which
    // is 15 % of the pay above 417.
    expect(figures).toMatchObject({
      deductionDetails: { incomeTax: 750, nino: 156.16 },
      calculatedValues: { grossSalary: 3_750, netSalary: 2_093.84, totalEmployerCost: 4_249.95 },
    });
    expect(payroll.payment).toMatchObject({
      benefitsTaxedViaPayroll: 750,
      bik: { cars: { period: 750 }, class1A: { period: 112.5 } },
      benefits: { cars: [{ id: "CAR01", price: 30_000 }] },
    });
  });
});

describe("pension payees on BR", () => {
  // `amount` includes the tax-free part: of 1,234 with 308.50 tax-free, 925.50 is taxable.
  const lumpSum = (
    type: "A" | "B" | "C",
    amount: number,
    taxFreeAmount: number,
  ): PensionLumpSum => ({
    _id: type,
    status: true,
    type,
    amount,
    taxFreeAmount,
  });
  // Here the two parts stand side by side, and the payment is their sum.
  const flexible = (taxablePayment: number, nontaxablePayment: number): FlexiblePensionPayment => ({
    _id: "flex",
    status: true,
    type: "flexiblyAccessingPensionRights",
    taxablePayment,
    nontaxablePayment,
  });

  // The pension, its lump sums, its flexible payments, then the four values compared below. In the
  // third case 750 + 3,000 is taxable, the tax is 750, and 5,000 − 750 leaves 4,250.
  type Case = [number, PensionLumpSum[], FlexiblePensionPayment[], (number | undefined)[]];
  test.each<Case>([
    [1_000, [], [], [1_000, 200, 800, undefined]],
    [0, [lumpSum("B", 1_234, 308.5)], [], [925.5, 185, 1_049, 308.5]],
    [0, [lumpSum("A", 1_000, 250)], [flexible(3_000, 1_000)], [3_750, 750, 4_250, 1_250]],
    [0, [], [flexible(0, 500)], [0, 0, 500, 500]],
  ])("a pension of %s with %o and %o", (pension, tcp, flex, expected) => {
    const facts = payFacts({
      pensionPayee: true,
      trivialCommutationPayments: tcp,
      flexiblePensionPayments: flex,
    });
    const { payroll, effects } = paid(facts, payEntry("2026-10-28", pension));
    const { payment } = payroll;
    const taken = [
      payment.taxablePay,
      payment.taxDeducted,
      payroll.netSalary,
      payment.nonTaxOrNICPmt,
    ];
    expect(taken).toEqual(expected);
    expect(payment).toMatchObject({ occPenInd: true, niLiable: false });
    // The effects name the lump sums first and then the flexible payments, including one that is
    // wholly tax-free.
    expect(effects.pensionPaymentIds).toEqual([...tcp, ...flex].map(({ _id }) => _id));
  });

  const car = payCar();
  const van = { status: true, vanID: "VAN 1", availFrom: "2027-04-06" };
  const cover = payBenefit({ category: "medical_insurance", amount: 100 });
  const voucher = payBenefit({ category: "vouchers", includeInPayroll: false });

  test.each<[string, string, Partial<PayrollCreateRow>]>([
    ["a voucher outside the payroll", "2026-04-30", { benefits: [voucher] }],
    [
      "a car, a van and cover from April 2027",
      "2027-04-30",
      { companyCars: [car], companyVans: [van], benefits: [cover, voucher] },
    ],
    ["a car without its details", "2027-04-30", { companyCars: [{ ...car, carPrice: 0 }] }],
  ])("is paid and taxed alone beside %s", (_name, payDay, benefits) => {
    const { payroll } = paid(
      payFacts({ pensionPayee: true, ...benefits }),
      payEntry(payDay, 1_000),
    );
    // A cost equal to the pension shows that the employer has no NICs, Class 1A or benefits to
    // bear, and 800 that only the pension was taxed.
    expect(payroll).toMatchObject({ netSalary: 800, totalEmployerCost: 1_000 });
    expect(payroll.payment.class1Lines ?? []).toEqual([]);
    expect(fpsBenefitsV2(payroll.payment.bik)).toBeNull();
  });

  test("what was taxed before a pension is neither forgotten nor taxed twice after it", () => {
    const staff = payFacts({ companyCars: [car] });
    const april = paidBefore(staff, ["2027-04-30", 3_000]);
    const may = paidBefore({ ...april, pensionPayee: true }, ["2027-05-28", 1_000]);
    // In the pension month nothing is added, but the totals must stay in the stored payroll,
    // because June continues from them.
    expect(may.recentPayrolls.at(-1)?.payment.bik).toMatchObject({
      cars: { period: 0, ytd: 750 },
      class1A: { period: 0, ytd: 112.5 },
    });
    const june = paid({ ...may, pensionPayee: false }, payEntry("2027-06-30", 3_000));
    // The car's 9,000 for the year less the 750 taxed in April leaves 8,250. Spread over the ten
    // tax months from June on, that is 825. Without April's total, June would start afresh and tax
    // it twice.
    expect(june.payroll.payment.bik?.cars).toMatchObject({ period: 825, ytd: 1_575 });
  });

  test("is refused beside other benefits in the payroll, also if they are over", () => {
    const gym = payBenefit();
    // Goes through the validation itself to get the refusal's body instead of a payroll. The
    // entry's employeeId has to match the `_id` given to validationFailure.
    const refusalOf = (facts: PayrollCreateRow) => {
      const entry = { ...payEntry("2026-05-29", 1_000), employeeId: "ada" };
      const check = validatePayrollCalculations(facts, entry, config);
      return validationFailure(check, { _id: "ada" }).body;
    };
    const before = paidBefore(payFacts({ benefits: [gym] }), ["2026-04-30", 3_000]);
    // Ended on 15 April, before the May payment's tax month, but still marked for the payroll.
    // That mark, not the dates, is what gets it refused.
    const ended = { ...gym, endDate: "2026-04-15", recurrenceType: "fixed_term" } as const;
    for (const benefits of [[gym], [ended]]) {
      expect(refusalOf({ ...before, benefits, pensionPayee: true })).toMatchObject({
        code: "PENSION_PAYEE_ITEM_NOT_ALLOWED",
        detail: "BIK",
        messageEn:
          "A pension can't have benefits. On the Benefits tab, untick “Include in the payroll” for each, also if it is over.",
      });
    }
    const unticked = [{ ...ended, includeInPayroll: false }];
    // Once unticked, the same ended benefit no longer stands in the way, although April's payroll
    // contains it.
    paid({ ...before, benefits: unticked, pensionPayee: true }, payEntry("2026-05-29", 1_000));
  });
});

/*
 * Checks the figures that vouchers, payroll giving and entered adjustment rows add to a payment,
 * and the input rules for those rows. payWith chains benefits, Class 1 earnings, tax, NICs and net
 * pay from one list of records, so a record has to land in the right total at each step. The later
 * tests call the voucher selection, the input check and the totals directly. Validation needs the
 * net pay before adjustments, so it can only run after tax and NICs are known.
 */
import { describe, expect, test } from "vitest";
import {
  type BenefitRecord,
  benefitsForPayroll,
  type PaymentBenefits,
} from "../../benefits/benefitsForPayroll.ts";
import { sumPounds } from "../../money/pounds.ts";
import { nicForPeriods } from "../../ni/class1Nic.ts";
import { appIncomeTax } from "../../paye/incomeTax.ts";
import { config, getConfig } from "../../taxYear/taxYearConfig.ts";
import { validateAdjustments } from "./adjustmentInput.ts";
import { class1DoneByRecord, type Class1Items, class1OnlyItems } from "./class1Only.ts";
import { adjustmentTotals, nonTaxOrNICTotal, payAfterStatDedns } from "./paymentItems.ts";

const { nic, taxBands } = getConfig("26-27", config);
const april = { payDay: "2026-04-30", freq: "M1", periodNumber: 1 } as const;

const voucher: BenefitRecord = {
  _id: "voucher",
  category: "vouchers",
  amount: 100,
  paymentFrequency: "one-time",
  effectiveDate: "2026-04-20",
  endDate: null,
  includeInPayroll: false,
  paidToEmployee: false,
};
const monthlyVoucher = {
  ...voucher,
  amount: 40,
  paymentFrequency: "monthly",
  effectiveDate: "2026-04-06",
} as const;
/**
 * Payrolled, unlike the vouchers, so its 50 is taxed in the payment: 3,050 × 20 % = 610. It isn't
 * cash and adds nothing to the Class 1 earnings, which stay at 3,000.
 */
const gym = {
  ...monthlyVoucher,
  _id: "gym",
  category: "gym_membership",
  amount: 50,
  includeInPayroll: true,
} as const;

/**
 * Narrows a result to its success type; a problem object throws with its content, so a broken
 * set-up shows its cause instead of wrong figures.
 */
function known<T extends object>(result: T | { error: string }): T {
  if ("error" in result) throw new Error(JSON.stringify(result));
  return result;
}

/** 3,000 a month on BR and letter A, with the adjustments and the benefit records of the payment. */
function payWith(sent: object, records: BenefitRecord[] = []) {
  const pay = 3_000;
  const benefits = known<PaymentBenefits>(benefitsForPayroll({ ...april, records })).period;
  // The same records go through both functions. A voucher that isn't payrolled adds nothing to
  // benefits and comes back here, so no record is counted twice.
  const class1 = known<Class1Items>(class1OnlyItems({ ...april, records })).total;
  const { payrollGiving, nonTaxOrNIC, fromNetPay } = adjustmentTotals(sent);
  // Giving lowers the taxable pay but not the NIC earnings below: with 50 given, tax is 2,950 × 20
  // % = 590 while NICs are still charged on 3,000.
  const taxable = sumPounds([pay, benefits.all, -payrollGiving]);
  const tax = appIncomeTax({ salary: taxable, code: "BR", taxBands });
  // With the voucher of 100 this is 3,100, so the employee pays (3,100 − 1,048) × 8 % = 164.16 and
  // the employer (3,100 − 417) × 15 % = 402.45.
  const earnings = sumPounds([pay, benefits.class1, class1]);
  const { employee, employer } = nicForPeriods({ gross: earnings, freq: "M1", category: "A", nic });
  // Only cash benefits can raise the net pay. Giving and the entered rows are left out here
  // because the check below compares them with this amount.
  const netBefore = sumPounds([pay, benefits.cash, -tax, -employee]);
  expect(validateAdjustments(sent, { taxablePay: pay, netBefore }).ok).toBe(true);
  return [
    taxable,
    tax,
    employee,
    employer,
    sumPounds([netBefore, nonTaxOrNIC, -fromNetPay, -payrollGiving]),
    sumPounds([class1, payrollGiving]),
    payAfterStatDedns({ taxablePay: taxable, taxDeducted: tax, employeeNIC: employee }),
  ];
}

const loan = { nonTaxOrNIC: [{ label: "Season ticket loan advance", amount: 200 }] };
const union = { fromNetPay: [{ label: "Union subscription", amount: 15 }] };

// The figures are in the order payWith returns them: taxable pay, tax, employee NICs, employer
// NICs, net pay, Class 1 items plus giving, and pay after statutory deductions. The last one
// ignores the entered rows, so a loan of 200 lifts the net pay to 2,443.84 but leaves it at
// 2,243.84.
test.each<[string, object, BenefitRecord[], number[]]>([
  ["nothing", {}, [], [3_000, 600, 156.16, 387.45, 2_243.84, 0, 2_243.84]],
  ["a voucher", {}, [voucher], [3_000, 600, 164.16, 402.45, 2_235.84, 100, 2_235.84]],
  ["a monthly voucher", {}, [monthlyVoucher], [3_000, 600, 159.36, 393.45, 2_240.64, 40, 2_240.64]],
  ["giving", { payrollGiving: 50 }, [], [2_950, 590, 156.16, 387.45, 2_203.84, 50, 2_203.84]],
  [
    "giving and a voucher",
    { payrollGiving: 50 },
    [voucher],
    [2_950, 590, 164.16, 402.45, 2_195.84, 150, 2_195.84],
  ],
  ["a loan", loan, [], [3_000, 600, 156.16, 387.45, 2_443.84, 0, 2_243.84]],
  ["a subscription", union, [], [3_000, 600, 156.16, 387.45, 2_228.84, 0, 2_243.84]],
  ["both", { ...loan, ...union }, [], [3_000, 600, 156.16, 387.45, 2_428.84, 0, 2_243.84]],
  ["a loan and a gym", loan, [gym], [3_050, 610, 156.16, 387.45, 2_433.84, 0, 2_283.84]],
  [
    "the whole net pay taken",
    { fromNetPay: [{ label: "Advance", amount: 2_243.84 }] },
    [],
    [3_000, 600, 156.16, 387.45, 0, 0, 2_243.84],
  ],
])("a payment with %s", (_name, sent, records, figures) => {
  expect(payWith(sent, records)).toEqual(figures);
});

describe("vouchers that count only as Class 1 earnings", () => {
  test.each<[string, Partial<BenefitRecord>]>([
    ["payrolled", { includeInPayroll: true }],
    ["deleted", { isActive: false }],
    ["paid to the employee", { paidToEmployee: true }],
    ["no voucher", { category: "gym_membership" }],
  ])("are excluded when they are %s", (_name, change) => {
    // Each change breaks one condition of isClass1OnlyRecord and keeps the rest, so a failing row
    // points to the condition that was lost.
    const items = class1OnlyItems({ ...april, records: [{ ...voucher, ...change }] });
    expect(items).toEqual({ total: 0, lines: [] });
  });

  test("aren't counted again after an earlier payroll included them", () => {
    const taken = { id: "voucher", period: 100 };
    const payrolls = [{ payment: { paymentDate: "2026-04-30", benefitLines: [taken] } }];
    // May's payday is passed so that April's payment counts as an earlier one. The voucher's whole
    // 100 was taken then, which leaves nothing to spread in May.
    const payrolledById = class1DoneByRecord(payrolls, 2026, "2026-05-28");
    const may = { payDay: "2026-05-28", freq: "M1", periodNumber: 2, payrolledById } as const;
    expect(class1OnlyItems({ ...may, records: [voucher] })).toEqual({ total: 0, lines: [] });
  });

  test("an invalid record refuses the payment", () => {
    const broken = { ...voucher, effectiveDate: "" };
    // The problem must reach the caller as it is: a total of 0 would let the payment go through
    // without NICs on the voucher.
    expect(class1OnlyItems({ ...april, records: [broken] })).toMatchObject({
      error: "BENEFIT_RECORD_INVALID",
      category: "vouchers",
    });
  });
});

const row = (label: unknown, amount: unknown) => ({ fromNetPay: [{ label, amount }] });
// The cases fix the order of the checks as well: eleven null rows are refused for their number,
// while a single null row is refused for its label. Amounts must be numbers, so "200" fails
// although it could be converted.
test.each<[code: string, field: string, sent: unknown]>([
  ["ADJ_AMOUNT_INVALID", "adjustments", []],
  ["ADJ_AMOUNT_INVALID", "nonTaxOrNIC", { nonTaxOrNIC: {} }],
  ["ADJ_TOO_MANY", "nonTaxOrNIC", { nonTaxOrNIC: Array.from({ length: 11 }, () => null) }],
  ["ADJ_LABEL_REQUIRED", "fromNetPay", { fromNetPay: [null] }],
  ["ADJ_LABEL_REQUIRED", "fromNetPay", row("  ", 5)],
  ["ADJ_LABEL_REQUIRED", "fromNetPay", row("x".repeat(41), 5)],
  ["ADJ_AMOUNT_INVALID", "fromNetPay", row("Union", 0)],
  ["ADJ_AMOUNT_INVALID", "fromNetPay", row("Union", -5)],
  ["ADJ_AMOUNT_INVALID", "fromNetPay", row("Union", 10.123)],
  ["ADJ_AMOUNT_INVALID", "fromNetPay", row("Union", "200")],
  ["ADJ_AMOUNT_INVALID", "fromNetPay", row("Union", Number.NaN)],
  ["ADJ_AMOUNT_INVALID", "payrollGiving", { payrollGiving: "50" }],
  ["PAYROLL_GIVING_EXCEEDS_PAY", "payrollGiving", { payrollGiving: 3_000.01 }],
  ["ADJ_NET_NEGATIVE", "fromNetPay", row("Advance", 2_243.85)],
])("%s in %s", (code, field, sent) => {
  // The limits are exact to the penny: 3,000.01 of giving exceeds the pay, and a deduction of
  // 2,243.85 leaves a net pay of −0.01.
  const pay = { taxablePay: 3_000, netBefore: 2_243.84 };
  expect(validateAdjustments(sent, pay)).toEqual({ ok: false, code, field });
});

test("valid adjustments are returned with trimmed labels", () => {
  const sent = { nonTaxOrNIC: [{ label: " Loan ", amount: 999_999_999.99, note: "x" }], other: 1 };
  // Unknown keys such as note and other are dropped, and absent lists and giving come back as
  // empty lists and 0, so callers needn't test for them.
  expect(validateAdjustments(sent)).toEqual({
    ok: true,
    adjustments: {
      nonTaxOrNIC: [{ label: "Loan", amount: 999_999_999.99 }],
      fromNetPay: [],
      payrollGiving: 0,
    },
  });
  // Giving may equal the whole taxable pay; only more than that is refused.
  expect(validateAdjustments({ payrollGiving: 3_000 }, { taxablePay: 3_000 }).ok).toBe(true);
});

test("totals are exact and never negative zero", () => {
  const lines = [{ amount: 100.1 }, { amount: 0.2 }];
  expect(nonTaxOrNICTotal({ pensionTaxFree: 500, lines })).toBe(600.3);
  // toBe tells 0 from −0, so this fails if the negated deductions leave a negative zero behind.
  expect(payAfterStatDedns({ taxablePay: 100, taxDeducted: 100 })).toBe(0);
  expect(payAfterStatDedns({})).toBe(0);
  expect(payAfterStatDedns({ taxablePay: 100, taxDeducted: -20 })).toBe(120);
});

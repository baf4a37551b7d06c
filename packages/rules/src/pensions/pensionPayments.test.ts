/*
 * Checks how lump sums and flexible payments reach a pension payee's pay: typed input is
 * validated, pending records are selected, and their amounts are split into taxable and tax-free
 * pounds. The amount tests go on to income tax with the 2026-27 bands, so they check the net pay
 * as well. Records are plain objects built in each test, and the functions return results without
 * changing them, so the tests don't depend on order. The rest covers the tax years of the types,
 * settings that conflict with being a payee, and the refusal texts.
 */
import type { Employee, FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import { describe, expect, test } from "vitest";
import { sumPounds } from "../money/pounds.ts";
import { appIncomeTax } from "../paye/incomeTax.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { FLEX_ALL_TYPES, FLEX_TYPES_FOR, FLEX_XML } from "./flexibleTypes.ts";
import { validateFlex, validateTcp } from "./paymentInput.ts";
import { pensionError } from "./pensionErrors.ts";
import { occPensionAmountOk, pensionPayeeConflict } from "./pensionPayee.ts";
import {
  isLockedRecord,
  pendingFor,
  pendingPaymentError,
  pensionAmounts,
  withoutRejectedLinks,
} from "./pensionPayments.ts";

const { taxBands } = getConfig("26-27", config);

type LumpSum = [
  type: "A" | "B" | "C",
  amount: number,
  fund: PensionLumpSum["pensionStatus"],
  part?: number,
];

/**
 * Gets the tax-free part from `validateTcp` instead of a typed figure, so the amount tests also
 * cover the 25% rule. A row that isn't valid throws its error code and can't pass unnoticed.
 */
function lumpSum([type, amount, pensionStatus, uncrystallisedAmount]: LumpSum): PensionLumpSum {
  const record = { type, amount, pensionStatus, uncrystallisedAmount };
  const check = validateTcp(record);
  if (!check.ok) throw new Error(check.code);
  return { ...record, taxFreeAmount: check.taxFreeAmount };
}

const drawdown = { taxablePayment: 3_000, nontaxablePayment: 1_000 };
// The figures are taxable pay, tax, net pay and the tax-free part. For B, 1,234 / 4 = 308.50 is
// tax-free and 925.50 taxable; the tax of 185 is 20% of the whole pounds, 925, and 1,234 - 185
// leaves 1,049.
test.each<[string, LumpSum[], object | null, number[]]>([
  ["A", [["A", 1_000, "uncrystallised"]], null, [750, 150, 850, 250]],
  ["B", [["B", 1_234, "uncrystallised"]], null, [925.5, 185, 1_049, 308.5]],
  ["C", [["C", 5_000, "crystallised"]], null, [5_000, 1_000, 4_000, 0]],
  ["A of a mixed fund", [["A", 2_000, "mixed", 1_000]], null, [1_750, 350, 1_650, 250]],
  [
    "one of each type",
    [
      ["A", 1_000, "uncrystallised"],
      ["B", 400, "uncrystallised"],
      ["C", 200, "crystallised"],
    ],
    null,
    [1_250, 250, 1_350, 350],
  ],
  ["a drawdown", [], drawdown, [3_000, 600, 3_400, 1_000]],
  ["a death benefit", [], { nontaxablePayment: 500 }, [0, 0, 500, 500]],
  ["a surplus", [], { taxablePayment: 2_000 }, [2_000, 400, 1_600, 0]],
  ["A and a drawdown", [["A", 1_000, "uncrystallised"]], drawdown, [3_750, 750, 4_250, 1_250]],
])("a pension payee on BR with %s", (_name, lumpSums, flex, figures) => {
  const { taxableAdd, nonTaxAdd, grossAdd } = pensionAmounts({ tcp: lumpSums.map(lumpSum), flex });
  const tax = appIncomeTax({ salary: taxableAdd, code: "BR", taxBands });
  expect([taxableAdd, tax, sumPounds([grossAdd, -tax]), nonTaxAdd]).toEqual(figures);
});

test("a lump sum is paid together with the month's pension", () => {
  const { taxableAdd, grossAdd } = pensionAmounts({ tcp: lumpSum(["A", 1_000, "uncrystallised"]) });
  // 1,000 of pension and 750 of the lump sum are taxed as one sum. A month's free pay of 1,048.25
  // leaves 701.75, and 20% of 701 is 140.20. Net pay is 2,000 - 140.20 = 1,859.80.
  const tax = appIncomeTax({ salary: 1_000 + taxableAdd, code: "1257L", taxBands });
  expect([tax, sumPounds([1_000, grossAdd, -tax])]).toEqual([140.2, 1_859.8]);
});

test("amounts are added in pence", () => {
  const tcp = [
    { amount: 3, taxFreeAmount: 0.75 },
    { amount: 7, taxFreeAmount: 1.75 },
  ];
  // 0.1 + 0.2 isn't exactly 0.3 in floating point. In pence the taxable part is 10 + 225 + 525 =
  // 760 and the tax-free part 20 + 75 + 175 = 270.
  const flex = { taxablePayment: 0.1, nontaxablePayment: 0.2 };
  expect(pensionAmounts({ tcp, flex })).toEqual({
    taxableAdd: 7.6,
    nonTaxAdd: 2.7,
    grossAdd: 10.3,
  });
  // A single object in place of a list counts as a list of one.
  expect(pensionAmounts({ tcp: { amount: 3, taxFreeAmount: 0.75 } }).grossAdd).toBe(3);
});

describe("input validation", () => {
  const typed = { type: "A", amount: 2_000, pensionStatus: "mixed", uncrystallisedAmount: 0 };
  // A number is the expected tax-free part, a string the error code. The uncrystallised part may
  // equal the lump sum (2,000 / 4 = 500) but not exceed it. Type D with amount 0 shows that the
  // type is checked first, and "0x3E8" is refused although `Number()` reads it as 1,000.
  test.each<[string | number, object]>([
    [0, {}],
    [500, { uncrystallisedAmount: 2_000 }],
    [250, { amount: "1000", pensionStatus: "uncrystallised" }],
    [24_999.75, { amount: 99_999, pensionStatus: "uncrystallised" }],
    ["TCP_TYPE_INVALID", { type: "D", amount: 0 }],
    ...[1_000.5, 0, -5, 100_000, "", "abc", "0x3E8", true, [1_000]].map(
      (amount): [string, object] => ["TCP_AMOUNT_INVALID", { amount }],
    ),
    ["TCP_FUND_INVALID", { pensionStatus: "" }],
    ...[2_500, undefined, -1, 100.5].map((uncrystallisedAmount): [string, object] => [
      "TCP_FUND_INVALID",
      { uncrystallisedAmount },
    ]),
  ])("lump sum: %s for %j", (result, change) => {
    // The change is spread last, so an explicit `undefined` replaces the valid 0 of `typed`.
    const check = validateTcp({ ...typed, ...change });
    expect(check.ok ? check.taxFreeAmount : check.code).toBe(result);
  });

  const surplus = { type: "definedBenefitSurplus" };
  // A missing or empty amount counts as 0, not as invalid, so it leads to `FLEX_AMOUNT_REQUIRED`
  // when the other amount is 0 too.
  test.each<[string, object]>([
    ["ok", { type: "pensionDeathBenefit", nontaxablePayment: 999_999_999.99 }],
    ["ok", { ...surplus, taxablePayment: "2000" }],
    ["FLEX_TYPE_INVALID", { type: "noFlexibleDrawdown", taxablePayment: 5 }],
    ...[-1, 1_000_000_000, "abc", Number.NaN, 10.123].map((taxablePayment): [string, object] => [
      "FLEX_AMOUNT_INVALID",
      { type: "standAloneLumpSum", taxablePayment },
    ]),
    ["FLEX_DB_SURPLUS_NONTAX", { ...surplus, taxablePayment: 2_000, nontaxablePayment: 5 }],
    ["FLEX_AMOUNT_REQUIRED", surplus],
    ["FLEX_AMOUNT_REQUIRED", { type: "seriousIllHealthLumpSum", taxablePayment: "" }],
  ])("flexible payment: %s for %j", (result, record) => {
    const check = validateFlex(record);
    expect(check.ok ? "ok" : check.code).toBe(result);
  });

  // Unlike a flexible payment's single amounts, an annual pension has to be above 0, so the lowest
  // accepted is a penny.
  test.each([
    [0.01, true],
    ["1200.50", true],
    ["", false],
    [0, false],
    [1.234, false],
    [-5, false],
    [true, false],
  ])("an annual pension of %j: %s", (amount, ok) => {
    expect(occPensionAmountOk(amount)).toBe(ok);
  });
});

test("surplus payments exist from 2027-28 on", () => {
  // "soon" can't be read as a year. It gets the five types without a start year, because a
  // comparison with `NaN` is false.
  for (const year of ["26-27", "2026-27", 2026, "2026", "soon"]) {
    expect(FLEX_TYPES_FOR(year)).toHaveLength(5);
  }
  for (const year of ["27-28", 2027, "2028"]) expect(FLEX_TYPES_FOR(year)).toEqual(FLEX_ALL_TYPES);
  expect(FLEX_XML.definedBenefitSurplus).toBe("DefinedBenefitSurplus");
});

describe("records included in a payroll", () => {
  // Pending by default: active, not sent and not linked. Each test overrides only the state it is
  // about.
  const sum = (state: Partial<PensionLumpSum>): PensionLumpSum => {
    return { type: "A", amount: 1_000, status: true, isSended: false, payrollId: null, ...state };
  };
  const flexible: FlexiblePensionPayment = { type: "definedBenefitSurplus", status: true };
  const payee: Pick<Employee, "pensionPayee"> = { pensionPayee: true };

  test("are those that are active, not linked to a payroll and not sent", () => {
    const waiting = sum({ type: "B" });
    const records = [
      sum({ status: false }),
      sum({ payrollId: "p1" }),
      sum({ isSended: true }),
      waiting,
    ];
    const pending = pendingFor({ trivialCommutationPayments: records });
    expect(pending).toEqual({ tcp: [waiting], flex: null, code: null });
    // Locked isn't the opposite of pending: the inactive record is neither, so it can still be
    // deleted.
    expect(records.map(isLockedRecord)).toEqual([false, true, true, false]);
  });

  // The two surplus payments aren't valid in 2026-27 either, but duplicates are refused before the
  // year is checked.
  test.each<[string | null, object]>([
    [null, { ...payee, trivialCommutationPayments: [sum({}), sum({ type: "C" })] }],
    ["TCP_DUPLICATE_TYPE", { ...payee, trivialCommutationPayments: [sum({}), sum({})] }],
    ["FLEX_DUPLICATE", { ...payee, flexiblePensionPayments: [flexible, flexible] }],
    ["PENSION_PAYEE_REQUIRED", { trivialCommutationPayments: sum({}) }],
    ["FLEX_TYPE_NOT_IN_YEAR", { ...payee, flexiblePensionPayments: [flexible] }],
  ])("otherwise %s refuses it", (code, employee) => {
    const error = pendingPaymentError(employee, "26-27");
    // The status is 409 even for `PENSION_PAYEE_REQUIRED`, whose own entry has 400. `&&` lets null
    // through on both sides when nothing is refused.
    expect(error && { code: error.code, status: error.status }).toEqual(
      code && { code, status: 409 },
    );
  });

  test("records of a rejected run become pending again, records sent to HMRC don't", () => {
    const records = [sum({ payrollId: "rejected" }), sum({ type: "B", payrollId: "p2" })];
    // Its payroll was rejected too, but a sent record keeps its link, so it can't be paid twice.
    const sent = sum({ type: "C", payrollId: "rejected", isSended: true });
    const freed = withoutRejectedLinks([...records, sent], new Set(["rejected"]));
    expect(pendingFor({ trivialCommutationPayments: freed }).tcp.map(({ type }) => type)).toEqual([
      "A",
    ]);
  });
});

// The job title must match as a whole, after trimming and ignoring case, so "Directorate clerk" is
// no conflict. With two conflicts the workplace pension is reported first.
test.each([
  [null, { pensionPayee: false, workplacePension: "opt-in" }],
  [null, { workplacePension: "opt-out", director: { code: "" }, jobTitle: "Directorate clerk" }],
  ["workplacePension", { workplacePension: "opt-in", offPayrollWorker: true }],
  ["director", { director: { code: "AN" } }],
  ["director", { jobTitle: " DIRECTOR " }],
  ["offPayrollWorker", { offPayrollWorker: true }],
])("the conflicting setting: %s", (setting, employee) => {
  expect(pensionPayeeConflict({ pensionPayee: true, ...employee })).toBe(setting);
});

test("a refusal includes its detail", () => {
  expect(pensionError("PENSION_PAYEE_CONFLICT", "director")).toEqual({
    code: "PENSION_PAYEE_CONFLICT",
    status: 400,
    detail: "director",
    tr: "Emekli maaşı alan kişi için bu ayar kullanılamaz: director.",
    en: "This setting cannot be used for a pension payee: director.",
  });
});

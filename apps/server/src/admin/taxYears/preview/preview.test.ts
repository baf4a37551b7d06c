/*
 * Checks the sample payslips, the integrity warnings and the diff against small hand-written
 * configurations. SOUND is a configuration without warnings, and each table row spreads its change
 * over it, which replaces whole top-level blocks. The sample rows run one salary at a time and
 * name just the figures of interest, while the warnings and the diff must match completely, order
 * included. The diff test builds its own two documents and doesn't use SOUND.
 */
import { expect, test } from "vitest";
import { diffConfigs } from "./diffConfigs.ts";
import { integrityWarnings } from "./integrityWarnings.ts";
import { samplePayslips } from "./samplePayslips.ts";

const england = {
  personalAllowance: 12_570,
  basicBandLimit: 37_700,
  higherBandLimit: 125_140,
  rates: { basic: 0.2, higher: 0.4, additional: 0.45 },
};
/**
 * There is no advanced rate here, so the higher band runs up to 125,140 and the top rate follows
 * it.
 */
const scotland = {
  personalAllowance: 12_570,
  starterBandLimit: 14_667,
  basicBandLimit: 25_296,
  intermediateBandLimit: 43_662,
  higherBandLimit: 125_140,
  rates: { starter: 0.19, basic: 0.2, intermediate: 0.21, higher: 0.42, top: 0.45 },
};
const nic = {
  employee: { primaryThreshold: 12_570, upperEarningsLimit: 50_270 },
  employer: { secondaryThreshold: 5_000 },
  nicCategories: { A: { employee: { PTtoUEL: 0.08, aboveUEL: 0.02 }, employer: 0.15 } },
};
/**
 * Stands for any block that merely has to be non-empty.
 */
const filled = { x: 1 };
const SOUND = {
  constants: filled,
  nic,
  taxBands: { england, scotland },
  statutory: { weeklyStandardRate: 1 },
  studentLoan: filled,
  pensionLimits: filled,
};

// The salaries sit at the edges of the rules. At 12,570 the allowance covers all pay. At 100,001
// the taper has taken its first 50p, so taxable pay is 100,001 − 12,569.50 = 87,431.50. At 125,140
// the allowance is gone, and 10,000 more adds 4,500 of tax at 0.45. The later rows remove or spoil
// a block and expect null for just the figures that depend on it.
test.each([
  [12_570, {}, { taxablePay: 0, incomeTax: 0, employeeNI: 0, employerNI: 1_135.5, net: 12_570 }],
  [30_000, {}, { incomeTax: 3_486, scotlandTax: 3_339.33, employeeNI: 1_394.4, net: 25_119.6 }],
  [80_000, {}, { incomeTax: 19_432, employeeNI: 3_610.6, employerNI: 11_250 }],
  [100_001, {}, { taxablePay: 87_431.5 }],
  [125_140, {}, { taxablePay: 125_140, incomeTax: 42_516, employeeNI: 4_513.4 }],
  [135_140, {}, { incomeTax: 47_016 }],
  [
    30_000,
    { nic: { ...nic, nicCategories: {} } },
    { incomeTax: 3_486, employeeNI: null, net: null },
  ],
  [30_000, { taxBands: { scotland } }, { incomeTax: null, scotlandTax: 3_339.33, net: null }],
  [30_000, { taxBands: { wales: england } }, { incomeTax: 3_486, scotlandTax: null }],
  [
    30_000,
    { taxBands: { england: { ...england, personalAllowance: "12570" } } },
    { incomeTax: null },
  ],
])("the sample for %d with %j", (gross, change, row) => {
  // toMatchObject ignores fields that a row doesn't name.
  expect(samplePayslips({ ...SOUND, ...change }, [gross]).rows).toMatchObject([row]);
});

// The last row holds a threshold as text: it isn't read as 3, so the comparison with 2 is skipped
// and no warning results.
test.each([
  [{}, []],
  [
    { statutory: {} },
    [
      "Missing or empty section: statutory",
      "Statutory: weeklyStandardRate is missing or not a number.",
    ],
  ],
  [
    {
      taxBands: {
        england: { ...england, basicBandLimit: 125_140, rates: { ...england.rates, higher: 4 } },
      },
    },
    [
      "England: basicBandLimit should be below higherBandLimit.",
      "England: tax rates are not non-decreasing (basic ≤ higher ≤ additional).",
    ],
  ],
  [
    { nic: { employee: { primaryThreshold: 2, upperEarningsLimit: 2 } } },
    ["NIC: primaryThreshold should be below upperEarningsLimit."],
  ],
  [{ nic: { employee: { primaryThreshold: "3", upperEarningsLimit: 2 } } }, []],
])("the warnings for %j", (change, warnings) => {
  expect(integrityWarnings({ ...SOUND, ...change })).toEqual(warnings);
});

test("the diff tells a text from a number, an empty block from a filled one, and null from missing", () => {
  const baseline = { constants: { a: 1 }, nic: { rate: 0.2, same: [1, 2], gone: null } };
  const config = {
    nic: { same: [1, 2], rate: "0.2" },
    statutory: { b: 2 },
    rtiNamespaceVersion: 1,
  };
  // Object.values follows the order in which diffConfigs builds its entries: path, from, to, kind.
  // Reordering those properties would break this test.
  expect(diffConfigs(baseline, config).map(Object.values)).toEqual([
    ["constants", null, "{}", "added"],
    ["constants.a", 1, null, "removed"],
    ["nic.gone", null, null, "removed"],
    ["nic.rate", 0.2, "0.2", "changed"],
    ["rtiNamespaceVersion", null, 1, "changed"],
    ["statutory", "{}", null, "removed"],
    ["statutory.b", null, 2, "added"],
  ]);
});

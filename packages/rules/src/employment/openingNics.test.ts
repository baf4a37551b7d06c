/*
 * Checks that oddOpeningNics accepts contributions the payroll itself would have worked out and
 * points out typing slips in them. A few paydays are run through the test helper, and the last
 * payroll's figures to date stand in for what a user copies from earlier software. One value or
 * the last payday may then be altered before the check. Null means that nothing is odd; otherwise
 * the suspicious contribution is returned.
 */
import type { StoredNiLetterBlock } from "@quorvex/contracts/niFigures";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import { expect, test } from "vitest";
import { paidBefore, payFacts } from "../../test/payFacts.ts";
import { config, getConfig } from "../taxYear/taxYearConfig.ts";
import { oddOpeningNics } from "./openingNics.ts";

const { nic } = getConfig("26-27", config);
const APPRENTICE = { nicCategory: "H", dateOfBirth: "2005-01-17" };
const PENSIONER = { nicCategory: "C", dateOfBirth: "1950-01-17" };

/**
 * The record changes the employee before the payments are calculated, whereas slip and lastPaid
 * alter only the copied result. That is how figures and date can be made to disagree.
 */
interface Change {
  record?: Partial<PayrollCreateRow>;
  slip?: StoredNiLetterBlock;
  lastPaid?: Day;
}

/** Somebody who is paid like this by the earlier software, with its figures of the year, or with a slip in them. */
function oddAfter(
  payrollType: PayFrequency,
  payments: [Day, number][],
  { record, slip, lastPaid }: Change = {},
) {
  const { recentPayrolls } = paidBefore(payFacts({ payrollType, ...record }), ...payments);
  // The figures are cumulative, so the last payroll alone holds those of all payments.
  const last = recentPayrolls.at(-1);
  if (!last?.NIlettersAndValues) throw new Error("nobody was paid");
  const { paymentDate, NIlettersAndValues } = last;
  // The slip is spread last so that it overrides the calculated values.
  const copied = { ...NIlettersAndValues, ...slip };
  const prior = { paymentDate: lastPaid ?? paymentDate, NIlettersAndValues: copied };
  return oddOpeningNics(prior, payrollType, nic);
}

/**
 * Contributions depend on how pay is spread over the periods, which the totals do not show. Hence
 * steady pay, one large payment between little or none, and very low pay.
 */
const EVEN = [2500, 2500, 2500];
const UNEVEN = [0, 12_000, 300];
const LITTLE = [90, 110, 80];

// Each frequency runs three pay patterns for three kinds of employee, which gives the nine nulls
// expected below.
test.each<[PayFrequency, Day[]]>([
  ["W1", ["2026-04-10", "2026-04-17", "2026-04-24"]],
  // The first payday is in week 1, and for two or four weeks.
  ["W2", ["2026-04-07", "2026-04-21", "2026-05-05"]],
  ["W4", ["2026-04-07", "2026-05-05", "2026-06-02"]],
  ["M1", ["2026-04-06", "2026-05-06", "2026-06-06"]],
  // The first payment is for all days since the last one of the year before.
  ["IR", ["2026-04-10", "2026-04-13", "2026-04-20"]],
])("right contributions fit, whenever the pay was: %s", (freq, days) => {
  const found = [EVEN, UNEVEN, LITTLE].flatMap((pay) =>
    [{}, APPRENTICE, PENSIONER].map((record) =>
      oddAfter(
        freq,
        days.map((day, index): [Day, number] => [day, pay[index] ?? 0]),
        { record },
      ),
    ),
  );
  expect(found).toEqual(Array.from({ length: 9 }, () => null));
});

// The figures cover one period more than the date suggests. Sunday 7 June is in the third tax
// month, but paid on Friday 5 June it falls in the second. In the weekly case three weeks of pay
// are dated in the first week.
test.each<[string, PayFrequency, Day[], Day]>([
  ["before a weekend", "M1", ["2026-04-07", "2026-05-07", "2026-06-07"], "2026-06-05"],
  ["with two weeks' holiday pay", "W1", ["2026-04-10", "2026-04-17", "2026-04-24"], "2026-04-10"],
])("right contributions fit if the last payday was early: %s", (_, freq, days, lastPaid) => {
  const paid = days.map((day): [Day, number] => [day, 2500]);
  expect(oddAfter(freq, paid, { lastPaid })).toBeNull();
});

// Three months at 2,500 give 348.48 for the employee and 937.35 for the employer, so 34.85 and
// 9,373.50 are out by a factor of ten. With the band at zero, the correct 348.48 is itself
// reported because no earnings support it. Differences of 8.48 and 7.35 pass.
test.each<[string, StoredNiLetterBlock, number | null]>([
  ["a digit is missing", { empeeContribnsYTD: 34.85 }, 34.85],
  ["a digit too many", { empeeContribnsYTD: 3484.8 }, 3484.8],
  ["nothing was entered for the employer", { totalEmpNICYTD: 0 }, 0],
  ["the employer's has a digit too many", { totalEmpNICYTD: 9373.5 }, 9373.5],
  ["the earnings of the band are missing", { PTtoUELYTD: 0 }, 348.48],
  ["a few pounds", { empeeContribnsYTD: 340, totalEmpNICYTD: 930 }, null],
])("a slip is found: %s", (_, slip, odd) => {
  const months: [Day, number][] = [
    ["2026-04-30", 2500],
    ["2026-05-29", 2500],
    ["2026-06-30", 2500],
  ];
  expect(oddAfter("M1", months, { slip })).toBe(odd);
});

// The empty band and the zero contribution agree with each other, and the employer's zero is right
// for this letter. The slip can therefore show only against the gross earnings, which were left as
// calculated.
test("an apprentice's figures that were left empty are found, though the employer pays nothing", () => {
  const slip = { PTtoUELYTD: 0, empeeContribnsYTD: 0 };
  const months: [Day, number][] = [
    ["2026-04-30", 2000],
    ["2026-05-29", 2000],
    ["2026-06-30", 2000],
  ];
  expect(oddAfter("M1", months, { record: APPRENTICE, slip })).toBe(0);
});

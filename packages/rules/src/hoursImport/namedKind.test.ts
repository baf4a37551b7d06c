import { expect, test } from "vitest";
import { isExtraPay, isTotalPay } from "./namedKind.ts";

const EXTRA =
  "Bonus, Christmas bonus, Bonus pay, Bonus £, Bonus (Oct), Total bonus, Tips, Tips paid, Tronc, Commission, Sales comm, Bonus & tips, Car allowance, Back pay, Bahşiş tutarı";
const TOTALS =
  "Gross pay, Total, Total pay, Total £, Wages, Weekly wage, Net pay, Basic, Basic pay, Pay due, Gross pay August, Pay for Aug 26, Salary this month, Annual salary, Salary p.a., Bonus + pay, Pay incl. bonus, Total with tips, Basic + commission";
const NEITHER =
  "Bonus YTD, Target bonus, Bonus %, Bonus hours, Bonus rate, Less bonus, Holiday allowance, Overtime bonus, Amount, Pay amount, Pay to date, Pay month, Holiday pay, Lodge, Till total";

test.each([
  [EXTRA, true, false],
  [TOTALS, false, true],
  [NEITHER, false, false],
])("%s: is it paid on top of the hours, or is it their pay?", (headings, isExtra, isTotal) => {
  const found = headings.split(", ").map((one) => [one, isExtraPay(one), isTotalPay(one)]);
  expect(found).toEqual(headings.split(", ").map((one) => [one, isExtra, isTotal]));
});

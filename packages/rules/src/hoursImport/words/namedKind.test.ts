import { expect, test } from "vitest";
import {
  extraPayIn,
  isExtraPay,
  isSurelyExtraPay,
  isTotalPay,
  mayBeExtraPay,
} from "./namedKind.ts";

const EXTRA =
  "Bonus, Christmas bonus, Bonus pay, Bonus £, Bonus (Oct), Total bonus, Tips, Tips paid, Tronc, Commission, Sales comm, Bonus & tips, Car allowance, Back pay, Long service award, Shift allowance, Bahşiş tutarı, Commission on total sales, Bonus for extra hours";
const TOTALS =
  "Gross pay, October salary, Oct 26 pay, Total, Total pay, Total £, Wages, Weekly wage, Net pay, Basic, Basic pay, Pay due, Gross pay August, Pay for Aug 26, Salary this month, New salary from 1 Jan, Salary from April, Salary from 1/4/27, Annual salary, Salary p.a., Bonus + pay, Pay incl. bonus, Total with tips, Basic + commission";
const NEITHER =
  "Commission rate, Commission basis, Commission on hold, Bonus for next month, Bonus YTD, Target bonus, Bonus %, Bonus hours, Bonus rate, Less bonus, Holiday allowance, Overtime bonus, Amount, Pay amount, Pay to date, Pay month, Holiday pay, Lodge, Till total";

test.each([
  [EXTRA, true, false],
  [TOTALS, false, true],
  [NEITHER, false, false],
])("%s: is it paid on top of the hours, or is it their pay?", (headings, isExtra, isTotal) => {
  const found = headings.split(", ").map((one) => [one, isExtraPay(one), isTotalPay(one)]);
  expect(found).toEqual(headings.split(", ").map((one) => [one, isExtra, isTotal]));
});

const SURE =
  "Tips, On-call allowance, Call Out Fees, Sleep-in fee, Standby pay, Night allowance, Shift allowance £, Weekend allowance, First aid allowance, Back pay, Backpay, Backdated pay, Long service award, Bonuses, Bonus payment, Commission payments, Commission due, Sales incentive, Tips & gratuities, Commission on takings 10%, Tips from cards";
const IF_POUNDS =
  "On call, On-call £, Standby, Stand-by, Call-out, Call outs, Sleep-ins, Shift premium, Weekend premium";
/** Car, lodging and mileage can be free of tax, or on the employee's record already. */
const ASKED =
  "Car allowance, Lodging allowance, Travel allowance, Mileage allowance, Allowance, Personal allowance, Bonus date, Tronc, Holiday allowance, On call hours, Call-out rate, Standby OT, Less back pay, Back pay hours, Premium, Commission due date, Commission rate on sales";

test.each([
  [SURE, true, false],
  [IF_POUNDS, false, true],
  [ASKED, false, false],
])("%s: does the heading say that it is paid, or do the numbers?", (headings, isSure, mayBe) => {
  const found = headings.split(", ").map((one) => [one, isSurelyExtraPay(one), mayBeExtraPay(one)]);
  expect(found).toEqual(headings.split(", ").map((one) => [one, isSure, mayBe]));
});

test.each([
  ["Total commission", "Sales commission, Lettings comm, Tips", "Sales commission, Lettings comm"],
  ["Total commissions for March", "Commission on sales, Lettings commission", "all"],
  ["Total tips paid", "Card tips, Cash tip", "all"],
  ["Total to pay on top of basic", "Commission, Card tips", "all"],
  // Each has its own.
  ["Total commission on sales", "Total commission on lettings, Commission on lettings", ""],
  ["Total bonus", "Tips, Hours, Bonus YTD", ""],
  ["Bonus", "Christmas bonus", ""],
])("%s beside %s adds up %s", (total, others, parts) => {
  const found = extraPayIn(total, [total, ...others.split(", ")]);
  expect(found.join(", ")).toBe(parts === "all" ? others : parts);
});

/*
 * Collects the payroll guide topics from five files into one ordered list.
 */
import type { Topic } from "../../topic.ts";
import { carsAndVans, otherBenefits } from "./benefits.ts";
import { importHours, payHoliday } from "./hoursAndHoliday.ts";
import { givePayslips, runPayroll } from "./payRun.ts";
import { pensions } from "./pensions.ts";
import { adjustPay, payExtra, payMissedPeriods } from "./specialPayments.ts";

/**
 * The array order sets the sequence, from running payroll to giving payslips.
 */
export const PAYROLL_TOPICS: Topic[] = [
  runPayroll,
  importHours,
  payHoliday,
  payExtra,
  payMissedPeriods,
  adjustPay,
  pensions,
  carsAndVans,
  otherBenefits,
  givePayslips,
];

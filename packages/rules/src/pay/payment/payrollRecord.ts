/** Builds the payroll record of a payment, except for the fields that the pay run adds when storing it. */
import type { CalculatedPayroll, PaymentFigures } from "@quorvex/contracts/paymentResult";
import type { FiguresToDate, NiLettersAndValues, PayrollStarter } from "@quorvex/contracts/payroll";
import { taxWeek } from "../../calendar/taxCalendar.ts";
import { starterFpsValues } from "../../employment/newStarter.ts";
import { addPounds, poundsOf } from "../../money/pounds.ts";
import { sumBlocks } from "../../ni/letterBlocks.ts";
import { leavingCopy } from "./leavingCopy.ts";
import { deductionsOf } from "./paymentFigures.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { payrollPayment } from "./payrollPayment.ts";
import { workplacePostcodeOf } from "./recordRules.ts";
import type { WorkedPayment } from "./workedPayment.ts";

/** The totals over all NI letters, labelled with this payment's letter. */
function niTotals({ setup, nic }: WorkedPayment): NiLettersAndValues {
  const totals: NiLettersAndValues = { niLetter: setup.letter, ...sumBlocks(nic.blocks) };
  totals.grossNicsInPd = addPounds(totals.empeeContribnsInPd, totals.totalEmpNICInPd);
  totals.grossNicsYTD = addPounds(totals.empeeContribnsYTD, totals.totalEmpNICYTD);
  return totals;
}

/** An hourly row stores `salary` only if leave changed its basic pay. */
function setSalary(payroll: CalculatedPayroll, { inputs, absence }: WorkedPayment): void {
  if (inputs.isHourly) {
    payroll.workingHours = inputs.hours;
    payroll.hourlyPrice = inputs.hourlyPrice;
    if (absence.basicPence === inputs.basicPence) return;
  }
  payroll.salary = poundsOf(absence.basicPence);
}

/** The starter declaration depends on the first payday, because a P45 is only valid in its own tax year. */
function starterCopy({ facts, starterDecision }: PaymentSetup): PayrollStarter | null {
  const { starterType } = facts;
  if (starterType?.isSended === true) return null;
  if (starterDecision === null) return starterFpsValues(facts);
  const letter = starterDecision.startDec ?? "";
  return starterFpsValues({ ...facts, starterType: { ...starterType, letter } });
}

/**
 * Copies the employee values that the FPS needs, because the employee record may change before it is sent.
 */
function setEmployeeCopies(payroll: CalculatedPayroll, { setup, nic }: WorkedPayment): void {
  const { isOffPayroll } = setup;
  if (isOffPayroll) payroll.offPayrollWorker = true;
  const workplacePostcode = workplacePostcodeOf(setup, nic);
  if (workplacePostcode) payroll.workplacePostcode = workplacePostcode;
  const starter = starterCopy(setup);
  if (starter) payroll.starter = starter;
  const leavingDetails = leavingCopy(setup);
  if (leavingDetails) payroll.leavingDetails = leavingDetails;
}

export function payrollRecord(
  worked: WorkedPayment,
  figures: PaymentFigures,
  figuresToDate: FiguresToDate,
): CalculatedPayroll {
  const { setup, inputs, arrears, nic } = worked;
  const { payDay } = setup;
  const { calculatedValues: values } = figures;
  const payroll: CalculatedPayroll = {
    year: Number(payDay.slice(0, 4)),
    month: Number(payDay.slice(5, 7)),
    week: taxWeek(payDay),
    payment: payrollPayment(worked, values, figuresToDate),
    salaryType: inputs.isHourly ? "hourly" : "fixed",
    grossSalary: values.grossSalary,
    additions: inputs.additions,
    deductions: deductionsOf(worked),
    totalAdditions: values.totalAdditions,
    totalDeductions: values.totalDeductions,
    netSalary: values.netSalary,
    employerNIC: values.employerNIC,
    employerPension: values.employerPension,
    totalEmployerCost: values.totalEmployerCost,
    figuresToDate,
    NIlettersAndValues: niTotals(worked),
    niLetterBlocks: nic.blocks,
  };
  if (arrears) payroll.deductions = { ...payroll.deductions, priorYearTax: arrears.tax };
  setSalary(payroll, worked);
  setEmployeeCopies(payroll, worked);
  return payroll;
}

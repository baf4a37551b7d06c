/**
 * The `payment` block of a payroll: the payment, and the employee values used to calculate it. Fields that
 * don't apply are omitted, because a stored 0 would be reported to HMRC as 0.00. Fields are assigned one by
 * one: most payments have few of them, and object spreads would take most of the calculation's time.
 */
import type { PaymentValues } from "@quorvex/contracts/paymentResult";
import type { InPeriodFigures } from "@quorvex/contracts/payment";
import type { FiguresToDate, PayrollPayment } from "@quorvex/contracts/payroll";
import { fpsPeriodElement } from "../../calendar/payPeriods.ts";
import { countWeekdays } from "../../calendar/weeks.ts";
import { poundsOf } from "../../money/pounds.ts";
import { isFiniteNumber } from "../salaryInputs.ts";
import { typedPayOf, usualPay } from "../usualPay.ts";
import { LEAVE_TYPES } from "../../statutory/leaveTypes.ts";
import { isLateReasonCode } from "../../rti/lateReason.ts";
import { recordInputs } from "../payrollSnapshot.ts";
import { payTermsOf } from "../payTerms.ts";
import { yearFiguresOf } from "../yearFigures.ts";
import { hasAggregatedEarnings } from "./aggregatedPayment.ts";
import { companyCarCopies } from "./companyCarCopies.ts";
import { hoursBandOf } from "./recordRules.ts";
import { openSickHours, sickHoursLeftAfter } from "./sickHours.ts";
import { usualPayOn } from "./usualPayOn.ts";
import type { WorkedPayment } from "./workedPayment.ts";
import { benefitsTaxed, bereavementDetails } from "./yearToDate.ts";

/** The figures that a later extra payment in the same period needs. */
function inPeriod(worked: WorkedPayment): InPeriodFigures {
  const { setup, pay, earnings, nic, loans, pension, benefits, taxable } = worked;
  const bearsLoans = setup.isNiLiable && !setup.isOffPayroll;
  return {
    nicEarnings: earnings,
    loanEarnings: bearsLoans ? earnings : 0,
    pensionEarnings: pay,
    eeNIC: nic.employee,
    erNIC: nic.employer,
    studentLoan: loans.studentLoan,
    pgLoan: loans.pgLoan,
    eePension: pension.employee?.deducted ?? 0,
    eePensionGross: pension.employee?.gross ?? 0,
    erPension: pension.employer,
    pbik: benefits.inKind,
    taxEarnings: taxable,
    letter: setup.letter,
  };
}

function setPeriod(payment: PayrollPayment, { setup, periods, extra }: WorkedPayment): void {
  const { entry, period, earningsPeriod, pal } = setup;
  const { weekNo, monthNo } = fpsPeriodElement(period);
  if (weekNo) payment.weekNo = weekNo;
  if (monthNo) payment.monthNo = monthNo;
  if (periods.range) payment.coveredRange = periods.range;
  if (earningsPeriod) payment.earningsPeriod = earningsPeriod;
  if (extra) {
    payment.supplementary = true;
    payment.samePeriodBasis = { payrollIds: extra.earlier.map(({ _id }) => _id) };
  }
  if (pal) {
    payment.pmtAfterLeaving = true;
    payment.palType = pal.type;
  }
  const { lateReason } = entry;
  if (isLateReasonCode(lateReason, period.taxYearStart)) payment.lateReason = lateReason;
  if (entry.onStrike === true) payment.onStrike = true;
}

function setRecordCopies(payment: PayrollPayment, { setup, nic, tax }: WorkedPayment): void {
  const { facts, isPensionPayee } = setup;
  const { pay, tax: taxPaid } = tax.previousPay;
  if (facts.irregularPayment === true) payment.irrEmp = true;
  if (facts.paymentToANonIndividual === true) payment.paymentToANonIndividual = true;
  if (isPensionPayee) payment.occPenInd = true;
  if (hasAggregatedEarnings(setup, nic)) payment.aggregatedEarnings = true;
  if (pay > 0 || taxPaid > 0) payment.previousPayUsed = { pay, tax: taxPaid };
  const refundDue = nic.aggregated?.refundDue;
  if (nic.aggregated) payment.niAggregation = refundDue ? { refundDue } : {};
  // Tells the check before submission not to expect an aggregation for this payment.
  if (setup.pal || !setup.isNiLiable) payment.niAggregation = { skipped: true };
}

function setDeductions(payment: PayrollPayment, { loans, pension, arrears }: WorkedPayment): void {
  if (loans.hasPostgraduateLoan) payment.postgradLoanRecovered = loans.pgLoan;
  if (pension.employee) {
    const { method, gross, deducted, paid, notPaid } = pension.employee;
    payment.pensionRelief = { method, gross, deducted };
    if (paid > 0) payment.empeePenContribnsPaid = paid;
    if (notPaid > 0) payment.empeePenContribnsNotPaid = notPaid;
  }
  if (arrears) payment.closedYearArrears = { ...arrears };
}

/**
 * Year-to-date totals are also set on payments without leave, because the FPS reads them from the payment.
 */
function setStatutoryPay(
  payment: PayrollPayment,
  worked: WorkedPayment,
  toDate: FiguresToDate,
): void {
  const { leave, sick } = worked.absence;
  if (sick) {
    payment.sickPay = sick;
    if (sick.sspPence > 0) payment.sspPeriod = sick.sspPence / 100;
  }
  if (leave && leave.totalPence > 0) {
    payment.statutoryPaid = leave.paid;
    for (const { period } of LEAVE_TYPES) {
      if (leave.periods[period] > 0) payment[period] = leave.periods[period];
    }
  }
  const { overpaidLeave } = worked.absence;
  if (overpaidLeave.length > 0) payment.overpaidLeave = [...overpaidLeave];
  const { smpYTD, sapYTD, sppYTD, shPPYTD, spbpYTD, sncpYTD, spbpNIREYTD } = toDate;
  if (smpYTD !== undefined) payment.smpYTD = smpYTD;
  if (sapYTD !== undefined) payment.sapYTD = sapYTD;
  if (sppYTD !== undefined) payment.sppYTD = sppYTD;
  if (shPPYTD !== undefined) payment.shPPYTD = shPPYTD;
  if (spbpYTD !== undefined) payment.spbpYTD = spbpYTD;
  if (sncpYTD !== undefined) payment.sncpYTD = sncpYTD;
  if (spbpNIREYTD !== undefined) {
    payment.spbpNIREYTD = spbpNIREYTD;
    payment.spbpNIRE = bereavementDetails(worked);
  }
}

/** What later payments have to know of this one, and can't tell from its figures. */
function setFacts(
  payment: PayrollPayment,
  { setup, periods, inputs, absence }: WorkedPayment,
): void {
  const { facts, entry, payDay, period, sickDaysWait, isExtra, pal } = setup;
  const { isHourly, hours, hoursBeforeReduce, hourlyPrice, basicPence, hourLines } = inputs;
  const { salaryPart } = entry.salaryDetails ?? {};
  payment.sickDays = absence.sickDays;
  if (sickDaysWait) payment.sickDaysWait = true;
  if (entry.advice?.length) payment.advice = [...entry.advice];
  const isPart = isFiniteNumber(salaryPart);
  const usual = isPart ? usualPayOn(facts, payDay, periods.count) : usualPay(facts, periods.count);
  const pay = {
    isHourly,
    salary: isPart ? salaryPart : poundsOf(basicPence),
    workingHours: hoursBeforeReduce,
    hourlyPrice,
    isImported: hourLines.length > 0,
    isExtra,
  };
  payment.typedPay = typedPayOf(facts, usual, pay);
  // In the month in which a leave ended, a part of the salary is worked out, and the clerk can type the whole. Beside leave pay, older
  // desktops send the whole though nobody typed it.
  if (Object.keys(payment.typedPay).length === 0 && !absence.leave?.replacesSalary) {
    payment.typedPay = typedPayOf(facts, usualPayOn(facts, payDay, periods.count), pay);
  }
  if (hoursBeforeReduce > hours) payment.hoursBeforeReduce = hoursBeforeReduce;
  if (isExtra || pal) return;
  const { qualifyingDays = [] } = facts.statutorySickPay ?? {};
  // The working days are often entered with the first sickness. Until then they aren't known.
  if (qualifyingDays.length > 0) payment.weekdays = qualifyingDays;
  if (isHourly) {
    const left = sickHoursLeftAfter(facts, payment, inputs, usual.workingHours ?? 0);
    if (left) payment.sickHoursLeft = left;
  } else if (absence.basicPence === 0) {
    // The review asks about them in the first salary.
    const left = openSickHours(facts);
    if (left.hours > 0) payment.sickHoursLeft = left;
  }
  if (isHourly || basicPence === 0) return;
  const days = countWeekdays(periods.range ?? period, qualifyingDays);
  payment.dayPay = { pence: basicPence, ...(days > 0 && { days }) };
}

function setHours(payment: PayrollPayment, { inputs }: WorkedPayment): void {
  if (inputs.hourLines.length > 0) payment.hourLines = inputs.hourLines;
  if (inputs.hoursByWeek) payment.hoursByWeek = inputs.hoursByWeek;
  if (inputs.overtimeHours > 0) payment.overtimeHours = inputs.overtimeHours;
  if (inputs.holiday) payment.holiday = inputs.holiday;
}

function setBenefits(payment: PayrollPayment, worked: WorkedPayment): void {
  const { setup, benefits } = worked;
  const { companyCars } = setup.facts;
  if (companyCars.length > 0) payment.benefits = { cars: companyCarCopies(companyCars) };
  if (benefits.lines.length > 0) payment.benefitLines = benefits.lines;
  if (benefits.class1Lines.length > 0) payment.class1Lines = benefits.class1Lines;
  if (benefits.bik) payment.bik = benefits.bik;
  const taxed = benefitsTaxed(worked);
  if (taxed !== 0) payment.benefitsTaxedViaPayroll = taxed;
}

function setPensionPayments(payment: PayrollPayment, { payee }: WorkedPayment): void {
  if (!payee.pending) return;
  const { tcp, flex } = payee.pending;
  if (tcp.length > 0) {
    payment.trivialCommutationPayments = tcp.map(({ type, amount, taxFreeAmount = 0 }) => ({
      type,
      amount,
      taxFreeAmount,
    }));
  }
  if (flex) {
    const { type, taxablePayment = 0, nontaxablePayment = 0 } = flex;
    payment.flexibleDrawdown = { type, taxablePayment, nontaxablePayment };
  }
}

function setItems(
  payment: PayrollPayment,
  { adjustments }: WorkedPayment,
  { itemsSubjectToClass1NIC, nonTaxOrNICPmt, dednsFromNetPay }: PaymentValues,
): void {
  if (adjustments.adjustments) payment.adjustments = adjustments.adjustments;
  if (itemsSubjectToClass1NIC > 0) payment.itemsSubjectToClass1NIC = itemsSubjectToClass1NIC;
  if (nonTaxOrNICPmt > 0) payment.nonTaxOrNICPmt = nonTaxOrNICPmt;
  if (dednsFromNetPay > 0) payment.dednsFromNetPay = dednsFromNetPay;
}

export function payrollPayment(
  worked: WorkedPayment,
  values: PaymentValues,
  toDate: FiguresToDate,
): PayrollPayment {
  const { setup, periods, nic, tax, loans, taxable } = worked;
  const payment: PayrollPayment = {
    paymentDate: setup.payDay,
    payFreq: setup.freq,
    period: setup.period,
    periodsCovered: periods.count,
    taxablePay: taxable,
    taxDeducted: tax.tax,
    payAfterStatDedns: values.payAfterStatDedns,
    taxCode: tax.code,
    basisNonCumulative: tax.basisNonCumulative,
    niLiable: setup.isNiLiable,
    directorYtd: nic.directorYtd,
    recordInputs: recordInputs(setup.facts, setup.payDay),
    payTerms: payTermsOf(setup.facts, setup.payDay, periods.count),
    yearFigures: yearFiguresOf(worked),
    studentLoanRecovered: { planType: loans.plan, amount: loans.studentLoan },
    inPeriod: inPeriod(worked),
    hoursWorked: hoursBandOf(setup) ?? undefined,
    priorPayrollId: setup.prior?._id ?? null,
  };
  setPeriod(payment, worked);
  setRecordCopies(payment, worked);
  setDeductions(payment, worked);
  setStatutoryPay(payment, worked, toDate);
  setFacts(payment, worked);
  setHours(payment, worked);
  setBenefits(payment, worked);
  setPensionPayments(payment, worked);
  setItems(payment, worked, values);
  return payment;
}

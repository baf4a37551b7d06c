/** The payroll that keeps a payment: its figures, and the employee's values that it was worked out with. */
import type { CalculatedPayroll, PaymentFigures } from "@quorvex/contracts/paymentResult";
import type { InPeriodFigures } from "@quorvex/contracts/payment";
import type {
  FiguresToDate,
  NiLettersAndValues,
  Payroll,
  PayrollPayment,
} from "@quorvex/contracts/payroll";
import { fpsPeriodElement } from "../../calendar/payPeriods.ts";
import { taxWeek } from "../../calendar/taxCalendar.ts";
import { starterFpsValues } from "../../employment/newStarter.ts";
import { addPounds, poundsOf } from "../../money/pounds.ts";
import { sumBlocks } from "../../ni/letterBlocks.ts";
import { isLateReasonCode } from "../../rti/lateReason.ts";
import { recordInputs } from "../payrollSnapshot.ts";
import { hasAggregatedEarnings } from "./aggregatedPayment.ts";
import { companyCarCopies } from "./companyCarCopies.ts";
import { leavingCopy } from "./leavingCopy.ts";
import { deductionsOf } from "./paymentFigures.ts";
import { hoursBandOf, workplacePostcodeOf } from "./recordRules.ts";
import type { WorkedPayment } from "./workedPayment.ts";
import { benefitsTaxed, bereavementDetails, leaveTotals } from "./yearToDate.ts";

/** What doesn't apply has no key: a stored 0 would be reported to HMRC as 0.00. */
function withoutMissing<T extends object>(values: T): T {
  const kept = values as Record<string, unknown>;
  for (const key of Object.keys(kept)) {
    if (kept[key] === undefined) delete kept[key];
  }
  return values;
}

function ifAny(amount: number): number | undefined {
  return amount === 0 ? undefined : amount;
}

function listIfAny<T>(list: readonly T[]): T[] | undefined {
  return list.length === 0 ? undefined : [...list];
}

/** What kind of payment it is, and the days that it pays for. */
function periodFields({ setup, periods, extra }: WorkedPayment): Partial<PayrollPayment> {
  const { entry, payDay, freq, period, pal } = setup;
  const { lateReason } = entry;
  return {
    period,
    ...fpsPeriodElement(period),
    periodsCovered: periods.count,
    coveredRange: periods.range,
    earningsPeriod: setup.earningsPeriod ?? undefined,
    irrEmp: setup.facts.irregularPayment === true || undefined,
    supplementary: setup.isExtra || undefined,
    samePeriodBasis: extra ? { payrollIds: extra.earlier.map(({ _id }) => _id) } : undefined,
    pmtAfterLeaving: pal !== null || undefined,
    palType: pal?.type,
    lateReason: isLateReasonCode(lateReason, period.taxYearStart) ? lateReason : undefined,
    onStrike: entry.onStrike === true || undefined,
    paymentDate: payDay,
    payFreq: freq,
  };
}

/** The employee's values as they were operated: the FPS reports these, whatever the record says later. */
function recordFields({ setup, nic, tax }: WorkedPayment): Partial<PayrollPayment> {
  const { facts, payDay, prior, isNiLiable, isPensionPayee } = setup;
  const { pay, tax: taxPaid } = tax.previousPay;
  return {
    taxCode: tax.code,
    basisNonCumulative: tax.basisNonCumulative,
    niLiable: isNiLiable,
    directorYtd: nic.directorYtd,
    recordInputs: recordInputs(facts, payDay),
    hoursWorked: hoursBandOf(setup) ?? undefined,
    occPenInd: isPensionPayee || undefined,
    paymentToANonIndividual: facts.paymentToANonIndividual === true || undefined,
    aggregatedEarnings: hasAggregatedEarnings(setup, nic.aggregated) || undefined,
    previousPayUsed: pay > 0 || taxPaid > 0 ? { pay, tax: taxPaid } : undefined,
    priorPayrollId: prior?._id ?? null,
  };
}

/** What an extra payment later in the same period adds to. */
function inPeriod({
  setup,
  pay,
  earnings,
  nic,
  loans,
  pension,
  benefits,
  taxable,
}: WorkedPayment): InPeriodFigures {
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

function aggregationOf({ setup, nic }: WorkedPayment): PayrollPayment["niAggregation"] {
  if (setup.pal !== null) return { skipped: true };
  const { aggregated } = nic;
  return aggregated
    ? { ...(aggregated.refundDue && { refundDue: aggregated.refundDue }) }
    : undefined;
}

function amountFields(worked: WorkedPayment): Partial<PayrollPayment> {
  const { taxable, tax, loans, pension, arrears } = worked;
  return {
    taxablePay: taxable,
    taxDeducted: tax.tax,
    studentLoanRecovered: { planType: loans.plan, amount: loans.studentLoan },
    postgradLoanRecovered: loans.hasPostgraduateLoan ? loans.pgLoan : undefined,
    empeePenContribnsPaid: ifAny(pension.employee?.paid ?? 0),
    empeePenContribnsNotPaid: ifAny(pension.employee?.notPaid ?? 0),
    pensionRelief: pension.employee
      ? {
          method: pension.employee.method,
          gross: pension.employee.gross,
          deducted: pension.employee.deducted,
        }
      : undefined,
    inPeriod: inPeriod(worked),
    niAggregation: aggregationOf(worked),
    closedYearArrears: arrears ? { ...arrears } : undefined,
  };
}

/** Statutory pay, benefits, hours and holiday; most payments have none of them. */
function specialFields(worked: WorkedPayment): Partial<PayrollPayment> {
  const { setup, inputs, absence, benefits, payee, adjustments } = worked;
  const { leave, sick } = absence;
  const flexible = payee.pending?.flex;
  return {
    ...(leave && {
      smpPeriod: ifAny(leave.periods.smpPeriod),
      sapPeriod: ifAny(leave.periods.sapPeriod),
      sppPeriod: ifAny(leave.periods.sppPeriod),
      shPPPeriod: ifAny(leave.periods.shPPPeriod),
      spbpPeriod: ifAny(leave.periods.spbpPeriod),
      sncpPeriod: ifAny(leave.periods.sncpPeriod),
      statutoryPaid: leave.totalPence > 0 ? leave.paid : undefined,
    }),
    sspPeriod: ifAny(poundsOf(sick?.sspPence ?? 0)),
    sickPay: sick ?? undefined,
    hourLines: listIfAny(inputs.hourLines),
    hoursByWeek: inputs.hoursByWeek,
    holiday: inputs.holiday ?? undefined,
    benefits:
      setup.facts.companyCars.length > 0
        ? { cars: companyCarCopies(setup.facts.companyCars) }
        : undefined,
    benefitLines: listIfAny(benefits.lines),
    class1Lines: listIfAny(benefits.class1Lines),
    bik: benefits.bik ?? undefined,
    benefitsTaxedViaPayroll: ifAny(benefitsTaxed(worked)),
    trivialCommutationPayments: listIfAny(
      (payee.pending?.tcp ?? []).map(({ type, amount, taxFreeAmount = 0 }) => ({
        type,
        amount,
        taxFreeAmount,
      })),
    ),
    flexibleDrawdown: flexible
      ? {
          type: flexible.type,
          taxablePayment: flexible.taxablePayment ?? 0,
          nontaxablePayment: flexible.nontaxablePayment ?? 0,
        }
      : undefined,
    adjustments: adjustments.adjustments ?? undefined,
  };
}

/** All letters together, under the payment's own. */
function niTotals({ setup, nic }: WorkedPayment): NiLettersAndValues {
  const totals = sumBlocks(nic.blocks);
  return {
    niLetter: setup.letter,
    ...totals,
    grossNicsInPd: addPounds(totals.empeeContribnsInPd, totals.totalEmpNICInPd),
    grossNicsYTD: addPounds(totals.empeeContribnsYTD, totals.totalEmpNICYTD),
  };
}

/** An hourly row keeps a salary only where a leave left a part of its pay. */
function salaryFields({ inputs, absence }: WorkedPayment): Partial<Payroll> {
  const salary = poundsOf(absence.basicPence);
  if (!inputs.isHourly) return { salaryType: "fixed", salary };
  const { hours: workingHours, hourlyPrice, basicPence } = inputs;
  const hourly = { salaryType: "hourly", workingHours, hourlyPrice } as const;
  return absence.basicPence === basicPence ? hourly : { ...hourly, salary };
}

export function payrollRecord(
  worked: WorkedPayment,
  figures: PaymentFigures,
  figuresToDate: FiguresToDate,
): CalculatedPayroll {
  const { setup, inputs, arrears, nic } = worked;
  const { payDay, facts } = setup;
  const { calculatedValues: values } = figures;
  const isStartReported = facts.starterType?.isSended === true;
  return withoutMissing<CalculatedPayroll>({
    year: Number(payDay.slice(0, 4)),
    month: Number(payDay.slice(5, 7)),
    week: taxWeek(payDay),
    payment: withoutMissing({
      ...periodFields(worked),
      ...recordFields(worked),
      ...amountFields(worked),
      ...specialFields(worked),
      itemsSubjectToClass1NIC: ifAny(values.itemsSubjectToClass1NIC),
      nonTaxOrNICPmt: ifAny(values.nonTaxOrNICPmt),
      dednsFromNetPay: ifAny(values.dednsFromNetPay),
      payAfterStatDedns: values.payAfterStatDedns,
      ...leaveTotals(figuresToDate),
      spbpNIRE: bereavementDetails(worked, figuresToDate),
      paymentDate: payDay,
      payFreq: setup.freq,
    }),
    ...salaryFields(worked),
    grossSalary: values.grossSalary,
    additions: inputs.additions,
    deductions: { ...deductionsOf(worked), ...(arrears && { priorYearTax: arrears.tax }) },
    totalAdditions: values.totalAdditions,
    totalDeductions: values.totalDeductions,
    netSalary: values.netSalary,
    employerNIC: values.employerNIC,
    employerPension: values.employerPension,
    totalEmployerCost: values.totalEmployerCost,
    offPayrollWorker: setup.isOffPayroll || undefined,
    workplacePostcode: workplacePostcodeOf(setup, nic) ?? undefined,
    figuresToDate,
    NIlettersAndValues: niTotals(worked),
    niLetterBlocks: nic.blocks,
    starter: isStartReported ? undefined : (starterFpsValues(facts) ?? undefined),
    leavingDetails: leavingCopy(setup),
  });
}

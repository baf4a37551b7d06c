/** An employee as the pay-run wizard is given one, and the history that payrolls made here leave. */
import type { CompanyCar } from "@quorvex/contracts/employee";
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry, SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import { ratesFromConfigs } from "../src/statutory/statutoryRates.ts";
import { config } from "../src/taxYear/taxYearConfig.ts";
import { calculatePayment } from "../src/pay/calculatePayment.ts";
import { ADDITIONAL_FIELD_KEYS } from "../src/pay/salaryInputs.ts";
import { validatePayrollCalculations } from "../src/pay/check/validatePayrollCalculations.ts";
import { brokenInvariants } from "./brokenInvariants.ts";

const statutoryRates = ratesFromConfigs(config);
const arrearsTaxBands = Object.fromEntries(
  Object.entries(config).map(([label, { taxBands }]) => [label, taxBands]),
);

/** On BR Month 1, letter A and 3,000 a month, without anything special. */
export function payFacts(change: Partial<PayrollCreateRow> = {}): PayrollCreateRow {
  return {
    _id: "ada",
    companyId: "company",
    status: "active",
    role: "standard",
    firstName: "Ada",
    lastName: "Low",
    gender: "female",
    dateOfBirth: "1990-05-17",
    dateStarted: "2020-01-06",
    payrollType: "M1",
    salaryType: "fixed",
    fixedSalary: 36_000,
    taxCode: "BR",
    basisNonCumulative: true,
    nicCategory: "A",
    createdAt: "2020-01-06",
    updatedAt: "2020-01-06",
    lastPeriod: 0,
    recentPayrolls: [],
    pensionReliefEffective: null,
    hoursBandEffective: "D",
    workplacePostcodeNeeded: false,
    companyCars: [],
    companyVans: [],
    benefits: [],
    benefitPayroll: { byId: {}, lastPayDay: null },
    statutoryRates,
    arrearsTaxBands,
    ...change,
  };
}

export function payEntry(
  paymentDate: Day,
  fixedSalary: unknown,
  change: Partial<PayRunEntry> = {},
): PayRunEntry {
  const salaryDetails = { salaryType: "fixed", fixedSalary };
  return { employeeId: "ada", paymentDate, salaryDetails, ...change };
}

/** A gym membership of 50 a month that is taxed through the payroll. */
export function payBenefit(change: Partial<EmployeeBenefit> = {}): EmployeeBenefit {
  return {
    _id: "benefit",
    employee: "ada",
    company: "company",
    category: "gym_membership",
    amount: 50,
    paymentFrequency: "monthly",
    effectiveDate: "2026-04-06",
    endDate: null,
    taxYear: 2026,
    description: "",
    isActive: true,
    recurrenceType: "ongoing",
    includeInPayroll: true,
    paidToEmployee: false,
    createdBy: "user",
    createdAt: "2026-04-06",
    updatedAt: "2026-04-06",
    ...change,
  };
}

/** A company car with a benefit of 30 %, which is 9,000 a year. */
export function payCar(change: Partial<CompanyCar> = {}): CompanyCar {
  return {
    status: true,
    carID: "CAR01",
    carMake: "Ford Focus",
    carFirstRegd: "2025-03-01",
    carCO2: 120,
    carFuelType: "A",
    carPrice: 30_000,
    carAvailFrom: "2027-04-06",
    ...change,
  };
}

/** A stored payroll as the payments after it are given it. */
export function recentPayrollOf(
  { payroll }: Pick<CalculatedPayment, "payroll">,
  change: Partial<RecentPayroll> = {},
): RecentPayroll {
  const { payment, figuresToDate, additions = {} } = payroll;
  const { niLiable, basisNonCumulative, directorYtd, bik, hoursWorked, spbpNIRE } = payment;
  const id = `paid-${payment.paymentDate}`;
  return {
    _id: id,
    payrollId: id,
    paymentDate: payment.paymentDate,
    createdAt: `${payment.paymentDate}T12:00:00.000Z`,
    week: payroll.week,
    month: payroll.month,
    year: payroll.year,
    period: payment.period ?? null,
    periodsCovered: payment.periodsCovered ?? 1,
    supplementary: payment.supplementary === true,
    taxCode: payment.taxCode,
    basisNonCumulative,
    taxDeducted: payment.taxDeducted,
    figuresToDate: { taxablePay: 0, totalTax: 0, ...figuresToDate },
    NIlettersAndValues: payroll.NIlettersAndValues,
    niLetterBlocks: payroll.niLetterBlocks,
    workplacePostcode: payroll.workplacePostcode,
    workingHours: payroll.workingHours,
    hourlyPrice: payroll.hourlyPrice,
    inPeriod: payment.inPeriod,
    niAggregation: payment.niAggregation,
    statutoryPaid: payment.statutoryPaid,
    overpaidLeave: payment.overpaidLeave,
    benefitLines: payment.benefitLines,
    class1Lines: payment.class1Lines,
    adjustments: payment.adjustments,
    basicPay: payroll.salary,
    extrasUsed: ADDITIONAL_FIELD_KEYS.filter((key) => additions[key]),
    additions,
    payment: {
      niLiable,
      basisNonCumulative,
      directorYtd,
      bik,
      hoursWorked,
      spbpNIRE,
      coveredRange: payment.coveredRange,
    },
    sickDays: payment.sickDays,
    sickDaysWait: payment.sickDaysWait,
    dayPay: payment.dayPay,
    weekdays: payment.weekdays,
    typedPay: payment.typedPay,
    hoursBeforeReduce: payment.hoursBeforeReduce,
    sickHoursLeft: payment.sickHoursLeft,
    hoursPeriod: payment.hoursPeriod,
    timesheetImportId: payment.timesheetImportId,
    paidHours: payment.paidHours,
    ...(payment.holiday?.from && { holiday: payment.holiday }),
    record: { inputs: payment.recordInputs, terms: payment.payTerms },
    batchId: `run-${payment.paymentDate}`,
    batchObjectId: `run-${payment.paymentDate}`,
    submissionStatus: "accepted",
    ...change,
  };
}

/** The entry with the desktop's figures, as it arrives in a request. */
export function sentWith(entry: PayRunEntry, { figures }: CalculatedPayment): SentPayRunEntry {
  return JSON.parse(JSON.stringify({ ...entry, ...figures })) as SentPayRunEntry;
}

/** A payment that no rule refuses. Its sums hold, and sent with its own figures it passes the check. */
export function paid(facts: PayrollCreateRow, entry: PayRunEntry): CalculatedPayment {
  const result = calculatePayment(facts, entry, config);
  if (!result.ok) throw new Error(JSON.stringify(result.errors));
  const { errors } = validatePayrollCalculations(facts, sentWith(entry, result), config);
  if (errors.length > 0) throw new Error(JSON.stringify(errors));
  const broken = brokenInvariants(facts, result);
  if (broken.length > 0) throw new Error(broken.join("\n"));
  return result;
}

/** The same employee after payments of a fixed salary. */
export function paidBefore(
  facts: PayrollCreateRow,
  ...payments: [payDay: Day, salary: number][]
): PayrollCreateRow {
  return payments.reduce((now, [payDay, salary]) => {
    const payroll = recentPayrollOf(paid(now, payEntry(payDay, salary, { namesSickDays: true })));
    return { ...now, recentPayrolls: [...now.recentPayrolls, payroll] };
  }, facts);
}

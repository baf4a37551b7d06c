/**
 * A nil payroll that reports the year to date again: a copy of the last accepted payroll with every period
 * figure set to 0. It corrects a closed tax year's pay and tax to date, or reports a leaver.
 */
import type { BikSummary, PeriodAndYear } from "@quorvex/contracts/benefitInKind";
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import type { RecordId } from "@quorvex/contracts/employee";
import type { PaymentFacts, Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { toPenny } from "@quorvex/rules/money/pounds";
import { zeroPeriod } from "@quorvex/rules/ni/letterBlocks";
import { idText } from "@quorvex/rules/rti/fieldText";

/** A stored payroll as a plain object. Legacy payrolls also have fields that are no longer written. */
export type StoredPayroll = Payroll & { _id: RecordId };
/** A payroll before it is stored, without id and timestamps. */
export type NewPayroll = Omit<Payroll, "createdAt" | "updatedAt">;

/** The FPS figures for the pay period only. Legacy payrolls capitalise some of the names. */
export const PAYMENT_PERIOD_FIELDS = [
  "taxablePay",
  "taxDeducted",
  "EmpeePenContribnsPaid",
  "EmpeePenContribnsNotPaid",
  "empeePenContribnsPaid",
  "empeePenContribnsNotPaid",
  "ItemsSubjectToClass1NIC",
  "itemsSubjectToClass1NIC",
  "benefitsTaxedViaPayroll",
  "nonTaxOrNICPmt",
  "dednsFromNetPay",
  "payAfterStatDedns",
  "postgradLoanRecovered",
  "smpPeriod",
  "sppPeriod",
  "sapPeriod",
  "sncpPeriod",
  "sspPeriod",
  "spbpPeriod",
  "shPPPeriod",
] as const;

const NI_PERIOD_FIELDS = [
  "grossNicsInPd",
  "totalEmpNICInPd",
  "empeeContribnsInPd",
  "grossEarningsForNICsInPd",
] as const;

/** Not copied: the original payroll's identity and state. */
const NOT_OF_THE_COPY = [
  "_id",
  "id",
  "__v",
  "createdAt",
  "updatedAt",
  "undo",
  "starter",
  "batchId",
  "hmrc",
  "payslipHtml",
  "publishHold",
  "publishedAt",
  "viewCount",
  "finalSubmission",
  "notes",
] as const;

const PAY_FIELDS = [
  "salary",
  "hourlyPrice",
  "workingHours",
  "grossSalary",
  "netSalary",
  "employerNIC",
  "employerPension",
  "totalEmployerCost",
  "totalDeductions",
  "totalAdditions",
] as const;

/** HMRC wants these only where they were deducted from this payment (RTI data items 58B, 61 and 65). */
const DEDUCTED_NOW = [
  "EmpeePenContribnsPaid",
  "EmpeePenContribnsNotPaid",
  "empeePenContribnsPaid",
  "empeePenContribnsNotPaid",
  "dednsFromNetPay",
] as const;

/** Not copied: what happened in the original payment is told by that one. */
const PAYMENT_FACTS = {
  sickDays: true,
  sickDaysWait: true,
  dayPay: true,
  weekdays: true,
  typedPay: true,
  hoursBeforeReduce: true,
  sickHoursLeft: true,
  replaces: true,
  settledHours: true,
  withoutHours: true,
} satisfies Record<keyof PaymentFacts, true>;

/** Not copied: the original payment's components and its later state. */
const OF_THE_PAYMENT = [
  "adjustments",
  "onStrike",
  "unpaidAbsence",
  // A later payment of that year would find these benefits payrolled twice.
  "benefitLines",
  "class1Lines",
  "benefits",
  "trivialCommutationPayments",
  "flexibleDrawdown",
  "inPeriod",
  "supplementary",
  "samePeriodBasis",
  "coveredRange",
  "coverageBasisId",
  "closedYearArrears",
  "starterReported",
  "sickPay",
  "pmtAfterLeaving",
  "palType",
  "pensionRelief",
  "statutoryPaid",
  "partnerReported",
  "partnerReportedKey",
  "passportReported",
  "passportReportedKey",
  "niAggregation",
  "payIdSent",
  "payIdOldSent",
  "recordInputs",
  // A correction can't be made again, whatever changes in its year.
  "yearFigures",
  // Hours and holiday must count only once for averages and the minimum wage.
  "hourLines",
  "hoursByDate",
  "hoursByWeek",
  "hoursPeriod",
  "overtimeHours",
  "holiday",
  ...(Object.keys(PAYMENT_FACTS) as (keyof PaymentFacts)[]),
] as const;

export function without<T extends object, Field extends string>(
  record: T,
  fields: readonly Field[],
): Omit<T, Field> {
  const left = Object.entries(record).filter(([key]) => !fields.some((field) => field === key));
  return Object.fromEntries(left) as Omit<T, Field>;
}

/** Sets the given fields to 0. Doesn't add missing fields. */
export function atNil<T extends object>(record: T, fields: readonly string[]): T {
  return Object.fromEntries(
    Object.entries(record).map(([field, value]) => [field, fields.includes(field) ? 0 : value]),
  ) as T;
}

function unpaid<Group extends PeriodAndYear>(group: Group): Group {
  return { ...group, period: 0 };
}

/**
 * Keeps the year to date, which every later FPS of the year reports (RTI data items 274, 278, 292 and 351).
 */
function bikAtNil(bik: BikSummary): BikSummary {
  return {
    ...bik,
    cars: {
      ...unpaid(bik.cars),
      list: bik.cars.list.map((car) => ({ ...car, amendment: false })),
    },
    carFuel: unpaid(bik.carFuel),
    vans: unpaid(bik.vans),
    vanFuel: unpaid(bik.vanFuel),
    medical: unpaid(bik.medical),
    other: unpaid(bik.other),
    total: unpaid(bik.total),
    class1A: unpaid(bik.class1A),
    carsVansPeriod: 0,
    taxablePeriod: 0,
  };
}

export interface CorrectionLinks {
  arrears: Pick<ClosedYearArrears, "amount" | "tax" | "newPayToDate" | "newTaxToDate">;
  /** The payroll that paid the arrears. */
  sourcePayrollId: RecordId;
  /** The key of the correction's own run, and that run's record id. */
  batchKey: string;
  batchObjectId?: RecordId;
}

function correctedPayment(base: StoredPayroll, links: CorrectionLinks): PayrollPayment {
  const { payment } = base;
  const { bik, studentLoanRecovered } = payment;
  const payIdForYear = payment.payIdForYear || payment.payIdSent;
  return {
    ...without(atNil(payment, PAYMENT_PERIOD_FIELDS), [...DEDUCTED_NOW, ...OF_THE_PAYMENT]),
    ...(studentLoanRecovered && { studentLoanRecovered: { ...studentLoanRecovered, amount: 0 } }),
    ...(bik && { bik: bikAtNil(bik) }),
    periodsCovered: 1,
    // A correction to an earlier submission.
    lateReason: "H",
    priorPayrollId: idText(base._id),
    ...(payIdForYear && { payIdForYear }),
    ytdCorrection: {
      reason: "closedYearArrears",
      sourcePayrollId: idText(links.sourcePayrollId),
      amount: toPenny(links.arrears.amount),
      tax: toPenny(links.arrears.tax),
    },
  };
}

/** Doesn't modify `base`. */
export function buildCorrectionDoc(base: StoredPayroll, links: CorrectionLinks): NewPayroll {
  const { arrears, batchKey, batchObjectId } = links;
  const { figuresToDate, NIlettersAndValues, niLetterBlocks, additions } = base;
  const niPeriod = Object.fromEntries(NI_PERIOD_FIELDS.map((field) => [field, 0]));
  return {
    ...atNil(without(base, NOT_OF_THE_COPY), PAY_FIELDS),
    ...(additions && { additions: {} }),
    payment: correctedPayment(base, links),
    figuresToDate: {
      ...figuresToDate,
      taxablePay: toPenny(arrears.newPayToDate),
      totalTax: toPenny(arrears.newTaxToDate),
    },
    ...(NIlettersAndValues && { NIlettersAndValues: { ...NIlettersAndValues, ...niPeriod } }),
    ...(niLetterBlocks?.length && { niLetterBlocks: zeroPeriod(niLetterBlocks) }),
    deductions: { nino: 0, pension: 0, studentLoan: 0, pgLoan: 0, incomeTax: 0 },
    multiPayrollId: batchKey,
    ...(batchObjectId && { batchId: batchObjectId }),
    status: "processing",
  };
}

/**
 * A nil payroll that reports the year to date again: a copy of the last accepted payroll with every period
 * figure set to 0. It corrects a closed tax year's pay and tax to date, or reports a leaver.
 */
import type { BikSummary, PeriodAndYear } from "@quorvex/contracts/benefitInKind";
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import type { RecordId } from "@quorvex/contracts/employee";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { toPenny } from "@quorvex/rules/money/pounds";
import { zeroPeriod } from "@quorvex/rules/ni/letterBlocks";
import { idText } from "@quorvex/rules/rti/fieldText";

/** A stored payroll as a plain object. Legacy payrolls also have fields that are no longer written. */
export type StoredPayroll = Payroll & { _id: RecordId };
/** A payroll before it is stored, without id and timestamps. */
export type NewPayroll = Omit<Payroll, "createdAt" | "updatedAt">;

/**
 * What becomes of each field of the original payment, before `correctedPayment` sets some anew. The compiler asks
 * about a new one. Legacy payrolls also have fields that no type names; those are copied.
 */
const IN_A_CORRECTION: Record<keyof PayrollPayment | LegacyField, "copied" | "zero" | "left out"> =
  {
    paymentDate: "copied",
    contractualPayDate: "copied",
    payFreq: "copied",
    period: "copied",
    weekNo: "copied",
    monthNo: "copied",
    periodsCovered: "copied",
    earningsPeriod: "copied",
    irrEmp: "copied",
    leaverOnly: "copied",
    lateReason: "copied",
    taxCode: "copied",
    basisNonCumulative: "copied",
    niLiable: "copied",
    directorYtd: "copied",
    aggregatedEarnings: "copied",
    paymentToANonIndividual: "copied",
    studentLoanRecovered: "copied",
    previousPayUsed: "copied",
    priorPayrollId: "copied",
    smpYTD: "copied",
    sapYTD: "copied",
    sppYTD: "copied",
    shPPYTD: "copied",
    spbpYTD: "copied",
    sncpYTD: "copied",
    spbpNIREYTD: "copied",
    spbpNIRE: "copied",
    hoursWorked: "copied",
    bik: "copied",
    occPenInd: "copied",
    payIdForYear: "copied",
    ytdCorrection: "copied",

    // Of the pay period only.
    taxablePay: "zero",
    taxDeducted: "zero",
    ItemsSubjectToClass1NIC: "zero",
    itemsSubjectToClass1NIC: "zero",
    benefitsTaxedViaPayroll: "zero",
    nonTaxOrNICPmt: "zero",
    payAfterStatDedns: "zero",
    postgradLoanRecovered: "zero",
    smpPeriod: "zero",
    sppPeriod: "zero",
    sapPeriod: "zero",
    sncpPeriod: "zero",
    sspPeriod: "zero",
    spbpPeriod: "zero",
    shPPPeriod: "zero",

    // HMRC wants these only where they were deducted from this payment (RTI data items 58B, 61 and 65).
    EmpeePenContribnsPaid: "left out",
    EmpeePenContribnsNotPaid: "left out",
    empeePenContribnsPaid: "left out",
    empeePenContribnsNotPaid: "left out",
    dednsFromNetPay: "left out",

    // Its components and its later state.
    adjustments: "left out",
    onStrike: "left out",
    unpaidAbsence: "left out",
    trivialCommutationPayments: "left out",
    flexibleDrawdown: "left out",
    inPeriod: "left out",
    supplementary: "left out",
    samePeriodBasis: "left out",
    coveredRange: "left out",
    coverageBasisId: "left out",
    closedYearArrears: "left out",
    starterReported: "left out",
    sickPay: "left out",
    pmtAfterLeaving: "left out",
    palType: "left out",
    pensionRelief: "left out",
    statutoryPaid: "left out",
    overpaidLeave: "left out",
    partnerReported: "left out",
    partnerReportedKey: "left out",
    passportReported: "left out",
    passportReportedKey: "left out",
    niAggregation: "left out",
    payIdSent: "left out",
    payIdOldSent: "left out",
    recordInputs: "left out",
    payTerms: "left out",

    // A correction can't be made again, whatever changes in its year.
    yearFigures: "left out",
    // A later payment of that year would find these benefits payrolled twice.
    benefitLines: "left out",
    class1Lines: "left out",
    benefits: "left out",

    // Hours and holiday must count only once for averages and the minimum wage.
    hourLines: "left out",
    hoursByDate: "left out",
    hoursByWeek: "left out",
    hoursPeriod: "left out",
    timesheetImportId: "left out",
    overtimeHours: "left out",
    holiday: "left out",

    // What happened in the original payment is told by that one.
    sickDays: "left out",
    sickDaysWait: "left out",
    dayPay: "left out",
    weekdays: "left out",
    typedPay: "left out",
    hoursBeforeReduce: "left out",
    sickHoursLeft: "left out",
    replaces: "left out",
    netBefore: "left out",
    madeAgainOn: "left out",
    paidHours: "left out",
    settledHours: "left out",
    advice: "left out",
    withoutHours: "left out",
  };

type LegacyField =
  | "EmpeePenContribnsPaid"
  | "EmpeePenContribnsNotPaid"
  | "ItemsSubjectToClass1NIC"
  | "coverageBasisId";

type OptionalField = Exclude<keyof PayrollPayment, "paymentDate" | "payFreq">;

function fieldsThatAre(use: "zero" | "left out"): OptionalField[] {
  const fields = Object.entries(IN_A_CORRECTION).filter(([, its]) => its === use);
  return fields.map(([field]) => field as OptionalField);
}
const PERIOD_FIELDS = fieldsThatAre("zero");
const LEFT_OUT = fieldsThatAre("left out");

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
    ...without(atNil(payment, PERIOD_FIELDS), LEFT_OUT),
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

/**
 * A nil payroll that reports a leaver after the last payment was reported (RTI Data Items Guide, appendix
 * 2.1). In the tax year of the last payment it repeats the year to date; in the next year that is zero.
 */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import { buildPeriodIdentity, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { taxWeek } from "@quorvex/rules/calendar/taxCalendar";
import type { LeaverFpsMode } from "@quorvex/rules/employment/leavingReport";
import { BLOCK_PD_FIELDS, BLOCK_YTD_FIELDS } from "@quorvex/rules/ni/letterBlocks";
import {
  atNil,
  buildCorrectionDoc,
  type NewPayroll,
  type StoredPayroll,
  without,
} from "../corrections/correctionPayroll.ts";
import type { RunLinks } from "../corrections/nilRun.ts";

type LeaverRecord = Pick<
  Employee,
  "status" | "deletedAt" | "deletedBy" | "payrollType" | "leavingDetails"
>;

export interface LeaverReport extends RunLinks {
  mode: LeaverFpsMode;
  employee: LeaverRecord;
  leavingDay: Day;
  userId?: RecordId;
}

/** Period fields that depend on the original payday and frequency. */
const OF_THE_PERIOD = ["earningsPeriod", "irrEmp", "weekNo", "monthNo"] as const;

/** Payment fields that don't carry over into the next tax year. */
const OF_THE_YEAR = [
  "contractualPayDate",
  "lateReason",
  "priorPayrollId",
  "previousPayUsed",
  "directorYtd",
  "bik",
  "benefitsTaxedViaPayroll",
  "smpYTD",
  "sppYTD",
  "sapYTD",
  "shPPYTD",
  "spbpYTD",
  "spbpNIREYTD",
  "spbpNIRE",
  "sncpYTD",
] as const;

function periodOf(day: Day, payFreq: PayFrequency): Pick<PayrollPayment, "payFreq" | "period"> {
  return { payFreq, period: buildPeriodIdentity(day, payFreq, { source: "leaverFps" }) };
}

/** The FPS of a one-off payment carries no leaving date, so the employee's usual frequency reports it. */
function inRegularPeriod(payment: PayrollPayment, { payrollType }: LeaverRecord): PayrollPayment {
  if (payment.payFreq.toUpperCase() !== "IO") return payment;
  const usual = normaliseFreq(payrollType);
  const payFreq = usual === null || usual === "IO" ? "IR" : usual;
  return { ...without(payment, OF_THE_PERIOD), ...periodOf(payment.paymentDate, payFreq) };
}

function everyFigureAtNil<T extends object>(figures: T): T {
  return Object.fromEntries(
    Object.entries(figures).map(([key, value]) => [key, typeof value === "number" ? 0 : value]),
  ) as T;
}

/** Dated on the leaving day, in a tax year in which nothing was paid. */
function inNextYear(payroll: NewPayroll, leavingDay: Day): NewPayroll {
  const { payment, figuresToDate = {}, NIlettersAndValues: ni, niLetterBlocks = [] } = payroll;
  const block = niLetterBlocks.find(({ niLetter }) => niLetter === ni?.niLetter);
  const current = block ?? niLetterBlocks[0];
  return {
    ...payroll,
    week: taxWeek(leavingDay),
    month: Number(leavingDay.slice(5, 7)),
    year: Number(leavingDay.slice(0, 4)),
    payment: {
      ...without(payment, [...OF_THE_PERIOD, ...OF_THE_YEAR]),
      paymentDate: leavingDay,
      ...periodOf(leavingDay, payment.payFreq),
    },
    // The benefits total is reported only in a tax year in which a benefit was payrolled.
    figuresToDate: everyFigureAtNil(without(figuresToDate, ["benefitsTaxedViaPayrollYTD"])),
    ...(ni && { NIlettersAndValues: everyFigureAtNil(ni) }),
    ...(current && {
      niLetterBlocks: [atNil(current, [...BLOCK_YTD_FIELDS, ...BLOCK_PD_FIELDS])],
    }),
  };
}

/** `base` is the last payroll that HMRC accepted. It isn't modified. */
export function buildLeaverDoc(base: StoredPayroll, report: LeaverReport): NewPayroll {
  const { mode, employee, leavingDay, userId, batchKey, batchObjectId } = report;
  const { taxablePay: newPayToDate = 0, totalTax: newTaxToDate = 0 } = base.figuresToDate ?? {};
  const copy = buildCorrectionDoc(base, {
    arrears: { amount: 0, tax: 0, newPayToDate, newTaxToDate },
    sourcePayrollId: base._id,
    batchKey,
    batchObjectId,
  });
  // Report the employee's current payroll ID, not the one used in that year (RTI data item 38).
  const payment = without(copy.payment, ["ytdCorrection", "payIdForYear"]);
  const { status, deletedAt = null, deletedBy = null, leavingDetails } = employee;
  const payroll: NewPayroll = {
    ...copy,
    payment: { ...inRegularPeriod(payment, employee), leaverOnly: true },
    leavingDetails: {
      dateOfLeaving: leavingDay,
      reasonForLeaving: leavingDetails?.reasonForLeaving ?? "",
    },
    undo: { employee: { status, deletedAt, deletedBy }, at: new Date() },
    ...(userId && { createdBy: userId }),
  };
  return mode === "nextYear" ? inNextYear(payroll, leavingDay) : payroll;
}

/**
 * Finds the employees who were already paid for a new payment's period. Compares date ranges, so a weekly
 * payroll blocks an overlapping monthly one.
 */
import type { Day, DayRange } from "@quorvex/contracts/payPeriod";
import type { PayrollPayment } from "@quorvex/contracts/payroll";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { toYmd } from "@quorvex/rules/calendar/days";
import {
  IRREGULAR,
  normaliseFreq,
  overlaps,
  periodRange,
} from "@quorvex/rules/calendar/payPeriods";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import type { Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { OCCUPYING, RESURRECTABLE } from "../../records/payRuns/payrollBatches.ts";
import {
  findPayrollsWithBatch,
  type PayrollWithBatch,
  type StoredPayroll,
} from "./payrollOccupancy.ts";
import { paidInYears } from "./priorPayrolls.ts";
import { isRejected, owedToHmrc } from "./yearToDateChain.ts";

export interface NewPayment {
  employeeId: AnyId;
  paymentDate: unknown;
  /** Defaults to the employee's own frequency. */
  freq?: unknown;
  /** An extra payment in a paid period, which is never blocked. */
  supplementary?: boolean;
}

/** The run that has paid the period. */
export interface OverlappingRun {
  batchObjectId: Types.ObjectId;
  batchId: string;
  submissionStatus?: SubmissionStatus;
  totalEmployees: number;
  createdAt: unknown;
  /** The days that its payroll covers: "2026-10-06..2026-11-05". */
  period: string;
}

type PeriodFields = Partial<
  Pick<PayrollPayment, "paymentDate" | "payFreq" | "period" | "coveredRange">
>;

function ownRange({ period, paymentDate, payFreq }: PeriodFields): DayRange | null {
  if (period?.start && period.end) return { start: period.start, end: period.end };
  const day = toYmd(paymentDate);
  const freq = normaliseFreq(payFreq);
  return day === null || freq === null ? null : periodRange(day, freq);
}

/** The days that a stored payroll covers; null if unknown. */
export function rangeOfPayroll({ payment }: { payment: PeriodFields }): DayRange | null {
  const range = ownRange(payment);
  const coveredFrom = payment.coveredRange?.start;
  if (!range || !coveredFrom || coveredFrom >= range.start) return range;
  return { start: coveredFrom, end: range.end };
}

const OVERLAP_FIELDS = [
  "payment.supplementary",
  "payment.coveredRange",
  "payment.ytdCorrection",
] as const;

type NearPayment = PayrollWithBatch<StoredPayroll<(typeof OVERLAP_FIELDS)[number]>>;

interface Target {
  employee: string;
  payday: Day;
  range: DayRange;
}

async function ownFrequencies(
  companyId: AnyId,
  payments: readonly NewPayment[],
): Promise<Map<string, unknown>> {
  const unknown = payments.filter(({ freq }) => !freq).map(({ employeeId }) => employeeId);
  if (unknown.length === 0) return new Map();
  const employees = await Employees.find({ _id: { $in: unknown }, companyId })
    .select("payrollType")
    .lean();
  return new Map(employees.map(({ _id, payrollType }) => [String(_id), payrollType]));
}

/** Empty for irregular payments: several may be made in one period. */
function targetOf({ employeeId, paymentDate }: NewPayment, frequency: unknown): Target[] {
  const payday = toYmd(paymentDate);
  const freq = normaliseFreq(frequency);
  if (payday === null || freq === null || IRREGULAR.includes(freq)) return [];
  return [{ employee: String(employeeId), payday, range: periodRange(payday, freq) }];
}

/** Extra payments and corrections don't occupy a period. */
function overlapOf(
  { payroll, batch }: NearPayment,
  targets: readonly Target[],
): OverlappingRun | null {
  const { supplementary, ytdCorrection } = payroll.payment;
  const range = supplementary === true || ytdCorrection ? null : rangeOfPayroll(payroll);
  if (!range || !targets.some((target) => overlaps(range, target.range))) return null;
  const { _id: batchObjectId, batchId, submissionStatus, totalEmployees, createdAt } = batch;
  const period = `${range.start}..${range.end}`;
  return { batchObjectId, batchId, submissionStatus, totalEmployees, createdAt, period };
}

/** The payrolls that could overlap the targets. Skips periods that end before the earliest target. */
async function payrollsNear(
  companyId: AnyId,
  targets: readonly Target[],
  excludeBatchIds: readonly string[],
): Promise<NearPayment[]> {
  const years = targets.map(({ payday }) => taxYearOf(payday).startYear);
  const [firstDay] = targets.map(({ range }) => range.start).toSorted();
  const endingOn = (end: object | null) =>
    findPayrollsWithBatch({
      companyId,
      employeeIds: targets.map(({ employee }) => employee),
      statuses: [...OCCUPYING, ...RESURRECTABLE],
      select: OVERLAP_FIELDS,
      filter: {
        ...paidInYears(Math.min(...years) - 1, Math.max(...years)),
        multiPayrollId: { $nin: excludeBatchIds },
        "payment.period.end": end,
      },
    });
  // Legacy payrolls have no period. Asked for together, the database would read both years.
  const found = await Promise.all([endingOn({ $gte: firstDay }), endingOn(null)]);
  const paidOn = ({ payroll }: NearPayment) => toYmd(payroll.payment.paymentDate) ?? "";
  return found.flat().toSorted((a, b) => paidOn(a).localeCompare(paidOn(b)));
}

/**
 * By employee id. `excludeBatchIds` are run keys to ignore, so that a revalidated run doesn't block itself.
 */
export async function findOverlappingRuns(
  companyId: AnyId,
  runEmployees: readonly NewPayment[],
  { excludeBatchIds = [] }: { excludeBatchIds?: readonly string[] } = {},
): Promise<Map<string, OverlappingRun>> {
  const payments = runEmployees.filter((one) => one.employeeId && one.supplementary !== true);
  const frequencies = await ownFrequencies(companyId, payments);
  const targets = payments.flatMap((payment) =>
    targetOf(payment, payment.freq || frequencies.get(String(payment.employeeId))),
  );
  if (targets.length === 0) return new Map();
  const ofEmployee = groupBy(targets, ({ employee }) => employee);
  const near = await payrollsNear(companyId, targets, excludeBatchIds);
  const overlapping = near.flatMap((pair) => {
    const employee = String(pair.payroll.employee);
    const run = overlapOf(pair, ofEmployee.get(employee) ?? []);
    return run ? [{ pair, employee, run }] : [];
  });
  // A rejected run frees its periods, unless it must be resent because HMRC has a later run that includes its
  // pay.
  const rejected = overlapping.flatMap(({ pair }) => (isRejected(pair) ? pair.batch.batchId : []));
  const owed = await owedToHmrc(companyId, [...new Set(rejected)]);
  const holding = overlapping.filter(({ pair, run }) => !isRejected(pair) || owed.has(run.batchId));
  // Reversed, so that each employee's first overlap wins.
  return new Map(holding.toReversed().map(({ employee, run }) => [employee, run]));
}

/**
 * The one place that pairs payrolls with their pay runs. Whether a payroll counts depends on its run: a
 * rejected run occupies no pay period and isn't part of the year to date.
 */
import type { PayrollBatch, SubmissionStatus } from "@quorvex/contracts/payRun";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import type { QueryFilter, Types } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import type { PathOf, Paths, Picked } from "../../platform/database/pick.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { OCCUPYING, PayrollBatches } from "../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";

export type PayrollPath = PathOf<Payroll>;

/** The fields that every reader gets. */
export interface BasePayroll {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  /** The key of its run. */
  multiPayrollId: string;
  createdAt: Date;
  payment: Pick<PayrollPayment, "paymentDate" | "payFreq" | "period">;
}

/** With the fields that the reader asked for. */
export type StoredPayroll<Path extends PayrollPath> = BasePayroll & Picked<Payroll, Path>;

export type StoredBatch = Pick<
  PayrollBatch,
  "batchId" | "submissionStatus" | "unfinished" | "totalEmployees" | "createdAt"
> & { _id: Types.ObjectId };

export interface PayrollWithBatch<P extends BasePayroll = BasePayroll> {
  payroll: P;
  batch: StoredBatch;
}

/** One company, or several. */
export type Companies = AnyId | { $in: AnyId[] };

export interface PayrollsQuery<Path extends PayrollPath = never> {
  companyId: Companies;
  /** Defaults to all employees ever paid by the company. */
  employeeIds?: readonly AnyId[];
  /** The run statuses to include. Defaults to those that occupy their pay period. */
  statuses?: readonly (SubmissionStatus | null)[];
  /** Extra payroll fields. A part of the period replaces the whole period. */
  select?: Paths<Payroll, Path>;
  /** Further conditions on the payrolls. */
  filter?: QueryFilter<Payroll>;
}

const BASE_FIELDS = [
  "employee",
  "multiPayrollId",
  "createdAt",
  "payment.paymentDate",
  "payment.payFreq",
  "payment.period",
];
const BATCH_FIELDS = "batchId submissionStatus unfinished totalEmployees createdAt";

/** The database refuses a projection that names a field and another one below it. */
function fieldsToRead(asked: readonly string[]): string[] {
  const others = BASE_FIELDS.filter((field) => !asked.some((one) => one.startsWith(`${field}.`)));
  const fields = [...new Set([...others, ...asked])];
  return fields.filter((field) => !fields.some((other) => field.startsWith(`${other}.`)));
}

/** A run that was stored without a status counts as a draft. */
function withUnstated(statuses: readonly (SubmissionStatus | null)[]): (SubmissionStatus | null)[] {
  return statuses.includes("draft") ? [...statuses, null] : [...statuses];
}

async function runsByKey(
  company: PayrollsQuery["companyId"],
  payrolls: readonly BasePayroll[],
  statuses: readonly (SubmissionStatus | null)[],
): Promise<Map<string, StoredBatch>> {
  const keys = [...new Set(payrolls.map(({ multiPayrollId }) => multiPayrollId))].filter(Boolean);
  if (keys.length === 0) return new Map();
  const runs = await PayrollBatches.find({
    company,
    batchId: { $in: keys },
    submissionStatus: { $in: withUnstated(statuses) },
  })
    .select(BATCH_FIELDS)
    // Otherwise the database may read all the company's runs in these states.
    .sort({ batchId: 1 })
    .lean<StoredBatch[]>();
  return new Map(runs.map((run) => [run.batchId, run]));
}

/**
 * The cursor batch size. A batch is decoded synchronously, and the default size would block the event loop.
 */
const AT_ONCE = 1_000;

/** What a search can look for, the narrowest first. The database has an index for each. */
const SOUGHT = [
  "_id",
  "batchId",
  "payment.hoursPeriod.end",
  "payment.period.end",
  "payment.paymentDate",
  "multiPayrollId",
];

function payrollsFor<Path extends PayrollPath>({
  companyId,
  employeeIds,
  select = [],
  filter = {},
}: PayrollsQuery<Path>) {
  const employees = employeeIds && { employee: { $in: [...new Set(employeeIds.map(String))] } };
  const sought = SOUGHT.find((field) => field in filter) ?? "employee";
  return Payrolls.find({ company: companyId, ...employees, ...filter })
    .select(fieldsToRead(select))
    .batchSize(AT_ONCE)
    .sort({ [sought]: 1 })
    .allowDiskUse(true)
    .lean<StoredPayroll<Path>[]>();
}

async function withRuns<P extends BasePayroll>(
  { companyId, statuses = OCCUPYING }: Pick<PayrollsQuery, "companyId" | "statuses">,
  payrolls: readonly P[],
): Promise<PayrollWithBatch<P>[]> {
  const runs = await runsByKey(companyId, payrolls, statuses);
  return payrolls.flatMap((payroll) => {
    const batch = runs.get(payroll.multiPayrollId);
    return batch ? [{ payroll, batch }] : [];
  });
}

/** The payrolls whose run is in one of the states, each with that run. */
export async function findPayrollsWithBatch<const Path extends PayrollPath = never>(
  query: PayrollsQuery<Path>,
): Promise<PayrollWithBatch<StoredPayroll<Path>>[]> {
  return query.employeeIds?.length === 0 ? [] : withRuns(query, await payrollsFor(query));
}

/** Rows of many employees as a list for each; employees without any have none. */
export function byEmployee<T>(
  rows: readonly T[],
  employeeOf: (row: T) => Types.ObjectId,
): Map<string, T[]> {
  return groupBy(rows, (row) => String(employeeOf(row)));
}

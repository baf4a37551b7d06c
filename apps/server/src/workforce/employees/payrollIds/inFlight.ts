/**
 * Payroll IDs in flight to HMRC. An employee has an entry for each submission that carries the ID, until its
 * outcome is known. Meanwhile the ID can't change, or HMRC would see a second employment.
 */
import type { Employee, PayrollIdSending, RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { SubmissionStatus } from "@quorvex/contracts/payRun";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type QueryFilter, Types } from "mongoose";
import { isSameId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { IN_FLIGHT, PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { onAccepted, type Run } from "./acceptance.ts";

export interface CompanyRun extends Pick<Run, "_id"> {
  company: RecordId;
}

/**
 * Releases a run's in-flight IDs when HMRC doesn't hold them. With `maybeSent` HMRC may have them: the
 * submission was abandoned before its outcome was known.
 */
export async function releaseInFlight(
  run: CompanyRun,
  { maybeSent = false }: { maybeSent?: boolean } = {},
): Promise<void> {
  const batch = new Types.ObjectId(idText(run._id));
  const carrying = { companyId: run.company, "payrollIdInFlight.batch": batch };
  const release = { $pull: { payrollIdInFlight: { batch } } };
  if (!maybeSent) {
    await Employees.updateMany(carrying, release);
    return;
  }
  const employees = await Employees.find(carrying).select("payrollIdInFlight").lean();
  if (employees.length === 0) return;
  await Employees.bulkWrite(
    employees.map(({ _id, payrollIdInFlight = [] }) => {
      const $each = payrollIdInFlight.filter((entry) => isSameId(entry.batch, batch));
      const update = { ...release, $addToSet: { payrollIdMaybeSent: { $each } } };
      return { updateOne: { filter: { _id, ...carrying }, update } };
    }),
    { ordered: false },
  );
}

type Sender = Pick<Employee, "payrollIdInFlight"> & { _id: RecordId };

interface SenderRun extends CompanyRun, Run {
  submissionStatus?: SubmissionStatus | null;
  hmrc?: { abandonedUncertain?: boolean };
}

function isOnItsWay({ submissionStatus: status = null }: SenderRun): boolean {
  return status !== null && IN_FLIGHT.includes(status);
}

/** Finishes the cleanup that a crash interrupted when a submission ended. */
async function settle(
  { batch, at }: { batch: RecordId; at: StoredDate[] },
  run: SenderRun | undefined,
  senders: readonly Sender[],
): Promise<void> {
  if (run?.submissionStatus === "accepted") {
    await onAccepted(run, run.company);
  } else if (run?.submissionStatus === "draft" && run.hmrc?.abandonedUncertain === true) {
    await releaseInFlight(run, { maybeSent: true });
  } else {
    // Removes only the entries that were read: the run may be in flight again by now.
    await Employees.updateMany(
      { _id: { $in: senders.map(({ _id }) => _id) } },
      { $pull: { payrollIdInFlight: { batch, at: { $in: at } } } },
    );
  }
}

/** Returns the runs that the employees' entries still wait for, and settles the entries of all other runs. */
export async function openRuns(
  senders: readonly Sender[],
  company: RecordId,
): Promise<SenderRun[]> {
  const entries = senders.flatMap(({ payrollIdInFlight }) => payrollIdInFlight ?? []);
  const byRun = new Map<string, StoredDate[]>();
  for (const { batch, at } of entries) {
    const id = idText(batch);
    byRun.set(id, [...(byRun.get(id) ?? []), at]);
  }
  if (byRun.size === 0) return [];
  const found = await PayrollBatches.find({ _id: { $in: [...byRun.keys()] }, company })
    .select("batchId submissionStatus hmrc.abandonedUncertain")
    .lean();
  const runs = new Map(found.map((run) => [String(run._id), { ...run, company }]));
  for (const [batch, at] of byRun) {
    const run = runs.get(batch);
    if (!run || !isOnItsWay(run)) await settle({ batch, at }, run, senders);
  }
  return [...runs.values()].filter(isOnItsWay);
}

export interface OpenSending extends PayrollIdSending {
  status: SubmissionStatus;
  /** The key of the run. */
  batchId: string;
}

/** The in-flight submissions that carry an employee's ID. */
export async function liveInFlight(employee: Sender, companyId: RecordId): Promise<OpenSending[]> {
  const runs = await openRuns([employee], companyId);
  return (employee.payrollIdInFlight ?? []).flatMap((entry) => {
    const run = runs.find(({ _id }) => isSameId(_id, entry.batch));
    const status = run?.submissionStatus;
    return run && status ? [{ ...entry, status, batchId: run.batchId }] : [];
  });
}

/** A filter for conditional updates: no in-flight or possibly sent submission carries the ID. */
export const NOTHING_SENT: QueryFilter<Employee> = {
  "payrollIdInFlight.0": { $exists: false },
  "payrollIdMaybeSent.0": { $exists: false },
};

/** Clears entries that the user confirmed HMRC didn't receive. Entries added meanwhile are kept. */
export async function clearMaybeSent(
  companyId: RecordId,
  employeeId: RecordId,
  entries: readonly PayrollIdSending[],
): Promise<void> {
  const batch = { $in: entries.map((entry) => entry.batch) };
  const at = { $in: entries.map((entry) => entry.at) };
  await Employees.updateOne(
    { _id: employeeId, companyId },
    { $pull: { payrollIdMaybeSent: { batch, at } } },
  );
}

/** HMRC has accepted a pay run's FPS: from now on it knows the employees by the payroll IDs in it. */
import type { PayrollIdAtHmrc, RecordId } from "@quorvex/contracts/employee";
import type { FpsEntry } from "@quorvex/contracts/fps";
import type { Payroll } from "@quorvex/contracts/payroll";
import { companyPayeRef, isNewerHmrcRecord } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { idText } from "@quorvex/rules/rti/fieldText";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { type AnyBulkWriteOperation, Types } from "mongoose";
import { taxYearStartOf } from "../../payrollHistory/priorPayrolls.ts";
import { payrollsOfRun } from "../../payrollHistory/runLink.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { PayrollBatches } from "../../../records/payRuns/payrollBatches.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";

/**
 * Each attempt reads the employees again, so a lost compare-and-set is retried against fresh
 * values. After the third attempt the loop ends without an error.
 */
const MOST_ATTEMPTS = 3;

export interface Run {
  _id: RecordId;
  /** The run's text key. */
  batchId: string;
}

/**
 * Plain lean objects. `fillSentIds` sets `payment.payIdSent` on them in memory, and `reportedIds`
 * reads it from the same objects.
 */
type SentPayroll = Pick<Payroll, "payment"> & { _id: Types.ObjectId; employee: Types.ObjectId };

interface SentId {
  payId: string;
  oldPayId: string | null;
}

/** The IDs sent for each NI number. Null for a number that appears twice, which is ambiguous. */
function sentIdsByNino(entries: readonly FpsEntry[]): Map<string, SentId | null> {
  const byNino = new Map<string, SentId | null>();
  for (const { nino, payId, payIdChgd } of entries) {
    const key = normaliseNino(nino);
    // An entry without a pay ID is stored as null too, so it still counts as an appearance: a
    // second entry with the same number stays null even if it has an ID.
    const sent = payId ? { payId, oldPayId: payIdChgd?.oldPayrollId ?? null } : null;
    byNino.set(key, byNino.has(key) ? null : sent);
  }
  // `fillSentIds` looks up the empty key for an employee without a number, so an entry filed under
  // it must not match.
  byNino.delete("");
  return byNino;
}

/** Legacy payrolls don't store the ID that was sent, so it is read from the run's stored FPS. */
async function fillSentIds(batch: Types.ObjectId, payrolls: readonly SentPayroll[]): Promise<void> {
  const unknown = payrolls.filter(({ payment }) => !payment.payIdSent);
  if (unknown.length === 0) return;
  const run = await PayrollBatches.findById(batch).select("fpsJSON").lean();
  const byNino = sentIdsByNino(run?.fpsJSON?.employeeData ?? []);
  const employees = await Employees.find({ _id: { $in: unknown.map((one) => one.employee) } })
    .select("nicNumber")
    .lean();
  const ninos = new Map(
    employees.map(({ _id, nicNumber }) => [String(_id), normaliseNino(nicNumber)]),
  );
  const writes = unknown.flatMap(({ _id, employee, payment }): AnyBulkWriteOperation<Payroll>[] => {
    // Undefined (number not in the FPS) and null (ambiguous, or sent without an ID) both leave the
    // payroll as it is.
    const sent = byNino.get(ninos.get(String(employee)) ?? "");
    if (!sent) return [];
    // The caller goes on with these objects and doesn't read the payrolls again, so the database
    // update alone would not be enough.
    payment.payIdSent = sent.payId;
    const fields = { "payment.payIdSent": sent.payId, "payment.payIdOldSent": sent.oldPayId };
    // In MongoDB null also matches a missing field. An ID that was stored since the read is not
    // overwritten.
    const filter = { _id, "payment.payIdSent": null };
    return [{ updateOne: { filter, update: { $set: fields } } }];
  });
  if (writes.length > 0) await Payrolls.bulkWrite(writes, { ordered: false });
}

interface Reported {
  id: string;
  taxYearStart: number | null;
}

/** Each employee's ID for the latest tax year in the run. Closed-year corrections are ignored. */
function reportedIds(payrolls: readonly SentPayroll[]): Map<string, Reported> {
  const reported = new Map<string, Reported>();
  for (const payroll of payrolls) {
    const { payIdSent: id, ytdCorrection } = payroll.payment;
    const employee = String(payroll.employee);
    const taxYearStart = taxYearStartOf(payroll);
    const before = reported.get(employee);
    // The comparison is strict, so within one tax year the first payroll in the caller's order
    // wins: of 2024, 2025 and 2025, the second one's ID stays. An unknown year counts as 0 and
    // gives way to a known one.
    const isLater = !before || (taxYearStart ?? 0) > (before.taxYearStart ?? 0);
    if (id && !ytdCorrection?.reason && isLater) reported.set(employee, { id, taxYearStart });
  }
  return reported;
}

type HeldRecords = ReadonlyMap<string, PayrollIdAtHmrc>;

/** One compare-and-set attempt. Returns true if no record was changed concurrently. */
async function moveRecords(next: HeldRecords, payeRef: string): Promise<boolean> {
  const employees = await Employees.find({ _id: { $in: [...next.keys()] } })
    .select("payrollIdHmrc")
    .lean();
  const writes = employees.flatMap(({ _id, payrollIdHmrc: held }) => {
    const record = next.get(String(_id));
    // Decided again on each attempt, because a concurrent request may have stored a record that
    // makes this write unnecessary.
    if (!record || !isNewerHmrcRecord(held, record, payeRef)) return [];
    // The values as read become the filter, so the update matches only if they are still the same.
    // Null stands for a missing field, or for a missing record as a whole.
    const asRead = held
      ? {
          "payrollIdHmrc.id": held.id ?? null,
          "payrollIdHmrc.source": held.source ?? null,
          "payrollIdHmrc.submittedAt": held.submittedAt ?? null,
        }
      : { payrollIdHmrc: null };
    const update = { $set: { payrollIdHmrc: record } };
    return [{ updateOne: { filter: { _id, ...asRead }, update } }];
  });
  if (writes.length === 0) return true;
  const { matchedCount } = await Employees.bulkWrite(writes, { ordered: false });
  // A lower count means that some record changed between the read and the write. Updates that did
  // match are already stored, and the next attempt compares against them.
  return matchedCount === writes.length;
}

/** Idempotent. An older submission never overwrites what a newer one recorded. */
export async function onAccepted(run: Run, companyId: RecordId): Promise<void> {
  const batch = new Types.ObjectId(idText(run._id));
  // The sort gives `reportedIds` a fixed order to settle ties in, with `_id` deciding between
  // equal creation times.
  const [stored, company, payrolls] = await Promise.all([
    PayrollBatches.findOne({ _id: batch, company: companyId }).select("hmrc.submittedAt").lean(),
    Companies.findById(companyId).select("payeReference1 payeReference2").lean(),
    Payrolls.find(payrollsOfRun(run))
      .select("employee payment.payIdSent payment.period payment.paymentDate payment.ytdCorrection")
      .sort({ createdAt: 1, _id: 1 })
      .lean<SentPayroll[]>(),
  ]);
  // Has to finish before `reportedIds` runs, which skips payrolls without a sent ID.
  await fillSentIds(batch, payrolls);

  const at = new Date();
  const submittedAt = stored?.hmrc?.submittedAt ?? at;
  const payeRef = companyPayeRef(company ?? {});
  const next = new Map(
    [...reportedIds(payrolls)].map(([employee, reported]): [string, PayrollIdAtHmrc] => [
      employee,
      { ...reported, source: "fps", payeRef, submittedAt, batch, at },
    ]),
  );
  for (let attempt = 1; attempt <= MOST_ATTEMPTS; attempt += 1) {
    if (await moveRecords(next, payeRef)) break;
  }
  // Clears doubts from up to this submission, whichever run they came from, but only for employees
  // with a reported ID. Later entries stay.
  await Employees.updateMany(
    { _id: { $in: [...next.keys()] } },
    { $pull: { payrollIdMaybeSent: { at: { $lte: submittedAt } } } },
  );
  // Removes this run's own entries from all the company's employees, including those without a
  // reported ID. It comes last, so if an earlier step throws, the entries are still there when the
  // call is repeated.
  for (const list of ["payrollIdInFlight", "payrollIdMaybeSent"] as const) {
    const ofRun = { companyId, [`${list}.batch`]: batch };
    await Employees.updateMany(ofRun, { $pull: { [list]: { batch } } });
  }
}

/** Finds the payroll ID that each accepted payroll carried, from the FPS stored on its run. */
import type { FpsEntry } from "@quorvex/contracts/fps";
import { toYmd } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { toBaseLetters } from "@quorvex/rules/employment/payrollIdPrefix";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import type { mongo, Types } from "mongoose";
import { EMPLOYEE_FIELDS, isPlaceholder, type OldEmployee } from "./oldEmployee.ts";

interface AcceptedRun {
  _id: Types.ObjectId;
  batchId: string;
  hmrc?: { submittedAt?: Date };
  fpsJSON?: { employeeData?: FpsEntry[] } | null;
}

interface OldPayroll {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  payment?: {
    payIdSent?: string | null;
    paymentDate?: unknown;
    period?: { taxYearStart?: number };
    ytdCorrection?: { reason?: string } | null;
  };
}

export interface SentId {
  id: string;
  taxYearStart: number | null;
  submittedAt?: Date;
  batch: Types.ObjectId;
}

export interface SentIds {
  /** The number of payrolls that got their ID, or would in a dry run. */
  filled: number;
  /** By employee id. */
  newest: Map<string, SentId>;
  /** The employees whom an accepted FPS reported under the placeholder. */
  sentAsPlaceholder: Set<string>;
}

const RUN_FIELDS = { batchId: 1, "hmrc.submittedAt": 1, "fpsJSON.employeeData": 1 };
const PAYROLL_FIELDS = {
  employee: 1,
  "payment.payIdSent": 1,
  "payment.paymentDate": 1,
  "payment.period.taxYearStart": 1,
  "payment.ytdCorrection.reason": 1,
};

function isEntryOf(employee: OldEmployee, entry: FpsEntry): boolean {
  const nino = normaliseNino(employee.nicNumber).trim();
  if (nino) return normaliseNino(entry.nino).trim() === nino;
  const surname = toBaseLetters(employee.lastName ?? "").toUpperCase();
  return (
    entry.surname?.toUpperCase() === surname && entry.birthDate === toYmd(employee.dateOfBirth)
  );
}

/** The entry at the payroll's own position if it matches; otherwise the only free entry that does. */
function findEntry(
  employee: OldEmployee,
  free: ReadonlySet<FpsEntry>,
  atPosition: FpsEntry | undefined,
): FpsEntry | undefined {
  if (atPosition && free.has(atPosition) && isEntryOf(employee, atPosition)) return atPosition;
  const matching = [...free].filter((entry) => isEntryOf(employee, entry));
  return matching.length === 1 ? matching[0] : undefined;
}

/** Matches the payrolls that have no ID yet to their entries, and reports those that can't be matched. */
async function matchEntries(db: mongo.Db, run: AcceptedRun, payrolls: readonly OldPayroll[]) {
  const employees = await db
    .collection<OldEmployee>("employees")
    .find({ _id: { $in: payrolls.map(({ employee }) => employee) } }, EMPLOYEE_FIELDS)
    .toArray();
  const employeeById = new Map(employees.map((employee) => [String(employee._id), employee]));
  const entries = run.fpsJSON?.employeeData ?? [];
  const free = new Set(entries);
  const matches = new Map<OldPayroll, FpsEntry>();
  for (const [position, payroll] of payrolls.entries()) {
    if (payroll.payment?.payIdSent) continue;
    const employee = employeeById.get(String(payroll.employee));
    const atPosition = entries.length === payrolls.length ? entries[position] : undefined;
    const entry = employee && findEntry(employee, free, atPosition);
    if (!entry) {
      const why = employee ? "" : " (employee missing)";
      console.log(`  unmatched: ${run.batchId}: payroll ${payroll._id.toHexString()}${why}`);
      continue;
    }
    free.delete(entry);
    if (entry.payId) matches.set(payroll, entry);
  }
  return matches;
}

/** Returns the number of payrolls written: a server may have given some their ID meanwhile. */
async function writeMatches(db: mongo.Db, matches: Map<OldPayroll, FpsEntry>): Promise<number> {
  const updates = [...matches].map(([{ _id }, { payId, payIdChgd }]) => ({
    updateOne: {
      filter: { _id, "payment.payIdSent": { $in: [null, ""] } },
      update: {
        $set: {
          "payment.payIdSent": payId,
          "payment.payIdOldSent": payIdChgd?.oldPayrollId ?? null,
        },
      },
    },
  }));
  if (updates.length === 0) return 0;
  return (await db.collection("payrolls").bulkWrite(updates, { ordered: false })).modifiedCount;
}

function taxYearStartOf({ payment }: OldPayroll): number | null {
  const payDay = toYmd(payment?.paymentDate);
  return payment?.period?.taxYearStart ?? (payDay ? taxYearOf(payDay).startYear : null);
}

/** The later tax year wins, and within a year the later submission. */
function isNewer(candidate: SentId, known: SentId | undefined): boolean {
  if (!known) return true;
  const years = (candidate.taxYearStart ?? 0) - (known.taxYearStart ?? 0);
  return (years || Number(candidate.submittedAt ?? 0) - Number(known.submittedAt ?? 0)) > 0;
}

function noteSentId(result: SentIds, run: AcceptedRun, payroll: OldPayroll, id: string): void {
  const employee = String(payroll.employee);
  if (isPlaceholder(id)) result.sentAsPlaceholder.add(employee);
  // The correction of a closed year doesn't change the ID that HMRC holds.
  if (payroll.payment?.ytdCorrection?.reason) return;
  const submittedAt = run.hmrc?.submittedAt;
  const taxYearStart = taxYearStartOf(payroll);
  const sent = { id, taxYearStart, batch: run._id, ...(submittedAt && { submittedAt }) };
  if (isNewer(sent, result.newest.get(employee))) result.newest.set(employee, sent);
}

export async function fillSentIds(db: mongo.Db, apply: boolean): Promise<SentIds> {
  const result: SentIds = { filled: 0, newest: new Map(), sentAsPlaceholder: new Set() };
  // One run at a time: a stored FPS can be megabytes.
  const runs = db
    .collection<AcceptedRun>("payrollbatches")
    .find({ submissionStatus: "accepted" }, { projection: RUN_FIELDS, batchSize: 1 });
  for await (const run of runs) {
    const ofRun = [{ batchId: run._id }, ...(run.batchId ? [{ multiPayrollId: run.batchId }] : [])];
    const payrolls = await db
      .collection<OldPayroll>("payrolls")
      .find({ $or: ofRun }, { projection: PAYROLL_FIELDS, sort: { _id: 1 } })
      .toArray();
    const matches = await matchEntries(db, run, payrolls);
    result.filled += apply ? await writeMatches(db, matches) : matches.size;
    for (const payroll of payrolls) {
      const id = payroll.payment?.payIdSent || matches.get(payroll)?.payId;
      if (id) noteSentId(result, run, payroll, id);
    }
  }
  return result;
}

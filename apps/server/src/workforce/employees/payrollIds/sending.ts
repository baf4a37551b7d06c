/** Verifies and records the payroll IDs of an FPS just before it is sent. */
import type { Employee, PayrollIdSending, RecordId } from "@quorvex/contracts/employee";
import type { Payroll } from "@quorvex/contracts/payroll";
import type { FpsPayId } from "@quorvex/contracts/payrollIds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type AnyBulkWriteOperation, type QueryFilter, Types } from "mongoose";
import { isSameId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { employeeName } from "../employeeName.ts";
import { type CompanyRun, openRuns, releaseInFlight } from "./inFlight.ts";

/** What the FPS carries for one payroll. */
export interface PayIdToSend extends FpsPayId {
  payrollId: RecordId;
  employeeId: RecordId;
  /** The ID that HMRC held when the FPS was built. */
  hmrcSeen: string | null;
}

export interface Waiting {
  employeeId: string;
  name: string;
  /** The IDs that may have been sent. */
  maybeSent: string[];
}

export interface SendingRecorded {
  /** If false, the FPS must not be sent. */
  ok: boolean;
  /** The ID of these employees, or what HMRC holds, has changed since the FPS was built. */
  mismatched: string[];
  /** Employees with another in-flight submission that must finish first. */
  waiting: Waiting[];
}

async function noteOnPayrolls(company: RecordId, items: readonly PayIdToSend[]): Promise<void> {
  if (items.length === 0) return;
  await Payrolls.bulkWrite(
    items.map(({ payrollId: _id, payId, oldPayId }): AnyBulkWriteOperation<Payroll> => {
      const update = payId
        ? { $set: { "payment.payIdSent": payId, "payment.payIdOldSent": oldPayId } }
        : { $unset: { "payment.payIdSent": 1, "payment.payIdOldSent": 1 } };
      return { updateOne: { filter: { _id, company }, update } };
    }),
    { ordered: false },
  );
}

/** The first payroll of each employee decides. */
function firstOfEach(items: readonly PayIdToSend[]): Map<string, PayIdToSend> {
  const first = new Map<string, PayIdToSend>();
  for (const item of items) {
    const employee = idText(item.employeeId);
    if (!item.correction && item.payId && !first.has(employee)) first.set(employee, item);
  }
  return first;
}

/**
 * Matches an employee whose IDs are unchanged since the FPS was built. Another in-flight submission may carry
 * the same ID, but an ID change must be sent alone, because HMRC may process them in either order.
 */
function canBeSent(
  { payId, oldPayId, indicator, hmrcSeen }: PayIdToSend,
  batch: Types.ObjectId,
): QueryFilter<Employee> {
  const isChange = indicator || oldPayId !== null;
  const conflict = { batch: { $ne: batch }, ...(!isChange && { id: { $ne: payId } }) };
  return {
    payrollId: payId,
    "payrollIdHmrc.id": hmrcSeen || { $in: [null, ""] },
    payrollIdInFlight: { $not: { $elemMatch: conflict } },
    payrollIdMaybeSent: { $not: { $elemMatch: conflict } },
  };
}

/** The employees who didn't get this run's entry, split into mismatched and waiting. */
async function refusedOf(
  items: ReadonlyMap<string, PayIdToSend>,
  batch: Types.ObjectId,
): Promise<Omit<SendingRecorded, "ok">> {
  const employees = await Employees.find({ _id: { $in: [...items.keys()] } })
    .select("payrollId payrollIdInFlight payrollIdMaybeSent firstName lastName")
    .lean();
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const refused: Omit<SendingRecorded, "ok"> = { mismatched: [], waiting: [] };
  for (const [employeeId, { payId }] of items) {
    const employee = byId.get(employeeId);
    const { payrollIdInFlight = [], payrollIdMaybeSent = [] } = employee ?? {};
    const isOfThisRun = (entry: PayrollIdSending) => isSameId(entry.batch, batch);
    if (payrollIdInFlight.some(isOfThisRun)) continue;
    const others = [...payrollIdInFlight, ...payrollIdMaybeSent].filter((one) => !isOfThisRun(one));
    if (employee?.payrollId === payId && others.length > 0) {
      const maybeSent = payrollIdMaybeSent.map(({ id }) => id);
      refused.waiting.push({ employeeId, name: employeeName(employee), maybeSent });
    } else {
      refused.mismatched.push(employeeId);
    }
  }
  return refused;
}

/**
 * Records the IDs of a run's FPS just before sending. If that fails for any employee, the FPS must not be
 * sent, and all the run's entries are removed.
 */
export async function recordSending(
  run: CompanyRun,
  payIds: readonly PayIdToSend[],
): Promise<SendingRecorded> {
  const { company: companyId } = run;
  const batch = new Types.ObjectId(idText(run._id));
  const items = firstOfEach(payIds);
  // Clear the entries of an earlier attempt.
  await releaseInFlight(run);
  await noteOnPayrolls(companyId, payIds);
  if (items.size === 0) return { ok: true, mismatched: [], waiting: [] };

  const employees = { _id: { $in: [...items.keys()] }, companyId };
  const elsewhere = { payrollIdInFlight: { $elemMatch: { batch: { $ne: batch } } } };
  const senders = await Employees.find({ ...employees, ...elsewhere })
    .select("payrollIdInFlight")
    .lean();
  await openRuns(senders, companyId);

  const at = new Date();
  const { matchedCount } = await Employees.bulkWrite(
    [...items].map(([_id, item]) => {
      const update = { $push: { payrollIdInFlight: { batch, id: item.payId, at } } };
      const filter = { _id, companyId, ...canBeSent(item, batch) };
      return { updateOne: { filter, update } };
    }),
    { ordered: false },
  );
  if (matchedCount === items.size) return { ok: true, mismatched: [], waiting: [] };
  const { mismatched, waiting } = await refusedOf(items, batch);
  const ok = mismatched.length === 0 && waiting.length === 0;
  if (!ok) await releaseInFlight(run);
  return { ok, mismatched, waiting };
}

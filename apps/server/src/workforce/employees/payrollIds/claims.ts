/**
 * Claims on payroll IDs. Whoever stores an ID on an employee claims it first, so that no two employees of a company
 * ever have the same one; a claim whose employee was not stored after all is undone.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { refText } from "@quorvex/rules/rti/fieldText";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import type { QueryFilter, Types } from "mongoose";
import { isDuplicateKey, retryDuplicate } from "../../../platform/database/connection.ts";
import { pick } from "../../../platform/database/pick.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import {
  PayrollIdLedger,
  type PayrollIdRow,
  type StoredPayrollIdRow,
} from "../../../records/workforce/payrollIdLedger.ts";
import type { PayrollIdRefusal } from "./payrollIdError.ts";
import { freeForMovers, idOwner, type HeldId, legacyIds, type UsedIds } from "./usedIds.ts";

/** A claim this old whose employee doesn't exist was left by a crashed process. */
const ABANDONED_MS = 5 * 60_000;

interface Holder {
  companyId: AnyId;
  /** The company's PAYE scheme. */
  payeRef?: string;
  employeeId: AnyId;
  /** HMRC knows the employee by this ID from other software: see `freeForMovers`. */
  isMoving?: boolean;
}

export interface ClaimRequest extends Holder {
  /** Valid and trimmed. */
  id: string;
  source?: PayrollIdRow["source"];
  /** For requests that claim several IDs. */
  used?: UsedIds;
}

export interface Claim {
  ok: true;
  key: string;
  /** The claim made the row, and undoing it deletes the row. */
  created: boolean;
  /** The new row, or the reused row as it was before the claim. */
  row: StoredPayrollIdRow;
  prevState?: PayrollIdRow["state"];
  /** Removed employees who have lost the ID to this one. */
  emptied?: readonly EmptiedRecord[];
}

type EmptiedRecord = Pick<Employee, "payrollId" | "payrollIdHmrc"> & { _id: Types.ObjectId };

type Refused<Code> = Extract<PayrollIdRefusal, { code: Code }>;
type Taken = Refused<"PAYROLL_ID_TAKEN">;

async function taken(employeeId: AnyId | null | undefined): Promise<Taken> {
  return { ok: false, code: "PAYROLL_ID_TAKEN", owner: await idOwner(employeeId) };
}

async function isAbandoned({ claim, employee, updatedAt }: StoredPayrollIdRow): Promise<boolean> {
  const isOld = updatedAt.getTime() < Date.now() - ABANDONED_MS;
  if (!claim || !employee || !isOld) return false;
  return (await Employees.exists({ _id: employee })) === null;
}

function claimedBy({ payeRef = "", employeeId, id, source = "manual" }: ClaimRequest) {
  return { payeRef, id, employee: employeeId, state: "active", source, retiredAt: null } as const;
}

/** Reassigns an unused row to this employee. Returns null if another request changed it first. */
async function takeOver(row: StoredPayrollIdRow, request: ClaimRequest): Promise<Claim | null> {
  const { _id, key, employee, claims } = row;
  const now = await PayrollIdLedger.findOneAndUpdate(
    { _id, employee, claims },
    { $set: claimedBy(request), $inc: { claims: 1 } },
    { returnDocument: "after" },
  ).lean<StoredPayrollIdRow>();
  return now && { ok: true, key, created: true, row: now };
}

async function takeUpAgain(
  { _id, key }: StoredPayrollIdRow,
  { employeeId, id }: ClaimRequest,
): Promise<Claim | null> {
  const before = await PayrollIdLedger.findOneAndUpdate(
    { _id, employee: employeeId },
    { $set: { id, state: "active", retiredAt: null }, $inc: { claims: 1 } },
    { returnDocument: "before" },
  ).lean<StoredPayrollIdRow>();
  return before && { ok: true, key, created: false, row: before, prevState: before.state };
}

async function fillAgain(emptied: readonly EmptiedRecord[]): Promise<void> {
  for (const { _id, payrollId, payrollIdHmrc } of emptied) {
    const ids = { payrollId, ...(payrollIdHmrc && { payrollIdHmrc }) };
    await Employees.updateOne({ _id, payrollId: "" }, { $set: ids });
  }
}

/**
 * Two records with one ID would stop every FPS, and a restored one whose ID HMRC holds for them would report it as their old
 * one. Returns null if a holder has just been restored.
 */
async function emptyRemoved(
  key: string,
  holders: readonly (AnyId | null | undefined)[],
): Promise<EmptiedRecord[] | null> {
  const found = await pick(Employees, ["payrollId", "payrollIdHmrc"]).find({
    _id: { $in: holders.flatMap((id) => id ?? []) },
  });
  const hasIt = ({ payrollId, payrollIdHmrc }: EmptiedRecord) =>
    [payrollId, payrollIdHmrc?.id].some((id) => payrollIdKey(refText(id)) === key);
  const emptied: EmptiedRecord[] = [];
  for (const one of found.filter(hasIt)) {
    const { matchedCount } = await Employees.updateOne(
      { _id: one._id, payrollId: one.payrollId, status: "inactive", deletedAt: { $ne: null } },
      { $set: { payrollId: "" }, $unset: { payrollIdHmrc: 1 } },
    );
    if (matchedCount === 0) {
      await fillAgain(emptied);
      return null;
    }
    emptied.push(one);
  }
  return emptied;
}

/** Passes the ID on from somebody who was only entered with it by mistake. */
async function inherit(
  key: string,
  request: ClaimRequest,
  row: StoredPayrollIdRow | undefined,
  holders: readonly HeldId[],
): Promise<Claim | Taken> {
  const emptied = await emptyRemoved(key, [row?.employee, ...holders.map((one) => one.employee)]);
  if (!emptied) return taken(null);
  if (!row) return { ...(await claimNew(key, request)), emptied };
  const { _id, employee, claims } = row;
  const before = await PayrollIdLedger.findOneAndUpdate(
    { _id, employee, claims },
    { $set: claimedBy(request), $inc: { claims: 1 } },
    { returnDocument: "before" },
  ).lean<StoredPayrollIdRow>();
  // If another request was faster, its employee has the ID now, so the removed ones don't get it back.
  return before ? { ok: true, key, created: false, row: before, emptied } : taken(null);
}

async function claimNew(key: string, request: ClaimRequest): Promise<Claim> {
  const fields = { company: request.companyId, key, claim: key, ...claimedBy(request) };
  const row = (await PayrollIdLedger.create(fields)).toObject<StoredPayrollIdRow>();
  return { ok: true, key, created: true, row };
}

async function claimOnce(request: ClaimRequest, legacy: readonly HeldId[]): Promise<Claim | Taken> {
  const { companyId: company, employeeId } = request;
  const key = payrollIdKey(request.id);
  const rows = await PayrollIdLedger.find({ company, key }).lean<StoredPayrollIdRow[]>();
  const isForeign = ({ employee }: { employee?: AnyId | null }) => !isSameId(employee, employeeId);
  const foreign = rows.find(isForeign);
  const holders = legacy.filter((one) => one.key === key && isForeign(one));
  if (request.isMoving && (foreign || holders.length > 0)) {
    const free = await freeForMovers(company, [key], { legacy, except: employeeId });
    if (free.has(key)) return inherit(key, request, foreign, holders);
  }
  if (foreign && !(await isAbandoned(foreign))) return taken(foreign.employee);
  if (holders[0]) return taken(holders[0].employee);
  if (foreign) return (await takeOver(foreign, request)) ?? taken(null);
  const own = rows.find(({ claim }) => claim === key);
  return (own && (await takeUpAgain(own, request))) ?? claimNew(key, request);
}

export async function claimId(request: ClaimRequest): Promise<Claim | Taken> {
  const legacy = request.used?.legacy ?? (await legacyIds(request.companyId));
  return retryDuplicate(() => claimOnce(request, legacy));
}

/** A save that reported failure may still have been stored, if only its confirmation was lost. */
async function hasId(employeeId: AnyId, key: string): Promise<boolean> {
  const employee = await Employees.findById(employeeId).select("payrollId").lean();
  return payrollIdKey(employee?.payrollId ?? "") === key;
}

/** Takes a claim back, as long as no later save of the same employee relies on its row. */
export async function undoClaim(claim: Claim | PayrollIdRefusal, employeeId: AnyId): Promise<void> {
  if (!claim.ok) return;
  const { created, emptied, key, row } = claim;
  const { _id, id, state, retiredAt, claims, employee } = row;
  const own = { _id, employee: employeeId };
  if ((created || emptied) && (await hasId(employeeId, key))) return;
  if (created) {
    await PayrollIdLedger.deleteOne({ ...own, claims });
  } else {
    const before = { id, state, retiredAt: retiredAt ?? null, employee };
    await PayrollIdLedger.updateOne({ ...own, claims: claims + 1 }, { $set: before });
  }
  await fillAgain(emptied ?? []);
}

/** Retires an employee's old ID. It stays reserved for them, so that nobody else can get it. */
export async function retire({
  companyId: company,
  payeRef = "",
  employeeId: employee,
  oldId,
}: Holder & { oldId: string | null | undefined }): Promise<void> {
  if (!oldId) return;
  const key = payrollIdKey(oldId);
  const retired = { state: "retired", retiredAt: new Date() } as const;
  const own = { company, claim: key, employee };
  const { matchedCount } = await PayrollIdLedger.updateOne(own, { $set: retired });
  if (matchedCount > 0 || (await PayrollIdLedger.exists({ company, key }))) return;
  const legacy = await legacyIds(company);
  if (legacy.some((one) => one.key === key && !isSameId(one.employee, employee))) return;
  try {
    await PayrollIdLedger.create({ ...own, ...retired, payeRef, id: oldId, key, source: "retire" });
  } catch (error) {
    if (!isDuplicateKey(error)) throw error;
  }
}

export interface GivenId {
  ok: true;
  id: string;
  /** Call if the employee could not be stored. */
  release: () => Promise<void>;
}

/** Claims the ID for an employee who isn't stored yet. An empty ID is allowed. */
export async function claimForNew(
  request: Omit<ClaimRequest, "id"> & { id: unknown },
): Promise<GivenId | PayrollIdRefusal> {
  const valid = validatePayrollId(request.id);
  if (!valid.ok && valid.reason === "empty") {
    return { ok: true, id: "", release: () => Promise.resolve() };
  }
  if (!valid.ok) return { ...valid, code: "PAYROLL_ID_INVALID" };
  const { id } = valid;
  const claim = await claimId({ ...request, id });
  if (!claim.ok) return claim;
  return { ok: true, id, release: () => undoClaim(claim, request.employeeId) };
}

export interface IdChange extends Holder {
  newId: unknown;
  /** The ID that the caller read. */
  expectedOld: string | null | undefined;
  source?: PayrollIdRow["source"];
}

export type IdChanged = { ok: true; id: string; unchanged?: true };

/**
 * Sets or changes an employee's ID. `write` must store it, with any other changes, in one compare-and-set
 * update, and return whether the record matched.
 */
export async function changeClaimedId(
  change: IdChange,
  write: (id: string) => Promise<boolean>,
): Promise<IdChanged | PayrollIdRefusal> {
  const { newId, employeeId } = change;
  const expectedOld = change.expectedOld?.trim() ?? "";
  const valid = validatePayrollId(newId);
  if (!valid.ok) return { ...valid, code: "PAYROLL_ID_INVALID" };
  const { id } = valid;
  if (id === expectedOld) return { ok: true, id, unchanged: true };
  const claim = await claimId({ ...change, id });
  if (!claim.ok) return claim;
  let isWritten = false;
  try {
    isWritten = await write(id);
  } finally {
    if (!isWritten) await undoClaim(claim, employeeId);
  }
  if (!isWritten) return { ok: false, code: "PAYROLL_ID_CHANGED_MEANWHILE" };
  if (payrollIdKey(expectedOld) !== claim.key) await retire({ ...change, oldId: expectedOld });
  return { ok: true, id };
}

/** Matches while the record has the ID that was read. "No ID" may be stored as missing, null or empty. */
function stillHasId(readId: string | null | undefined): QueryFilter<Employee> {
  return { payrollId: readId?.trim() ? readId : { $in: [null, ""] } };
}

export interface SetPayrollId extends IdChange {
  /** Extra conditions and changes for the same update. */
  extraFilter?: QueryFilter<Employee>;
  extraSet?: Readonly<Record<string, unknown>>;
  extraUnset?: Readonly<Record<string, 1>>;
}

/** A compare-and-set write on the employee. Returns false if the record has changed since it was read. */
export async function writeWithId(
  id: string,
  change: Omit<SetPayrollId, "newId">,
): Promise<boolean> {
  const {
    employeeId: _id,
    companyId,
    expectedOld,
    extraFilter = {},
    extraSet,
    extraUnset,
  } = change;
  const { matchedCount } = await Employees.updateOne(
    { $and: [{ _id, companyId }, stillHasId(expectedOld), extraFilter] },
    { $set: { ...extraSet, payrollId: id }, ...(extraUnset && { $unset: extraUnset }) },
  );
  return matchedCount === 1;
}

export function setPayrollId(change: SetPayrollId): Promise<IdChanged | PayrollIdRefusal> {
  return changeClaimedId(change, (id) => writeWithId(id, change));
}

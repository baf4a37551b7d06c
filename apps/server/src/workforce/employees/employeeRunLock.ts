/**
 * The lock that a pay run holds on its employees during creation, so that two runs can't both find a pay
 * period free, and checked data can't change before the write. Stored on the employee record, so it works
 * across processes.
 */
import { randomUUID } from "node:crypto";
import type { Employee } from "@quorvex/contracts/employee";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { QueryFilter } from "mongoose";
import { logFor, logged } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { settings } from "../../platform/settings.ts";
import { Employees } from "../../records/workforce/employees.ts";

const log = logFor("run lock");

export const RUN_IN_PROGRESS: Refusal = {
  code: "RUN_IN_PROGRESS",
  tr: "Bu çalışan için şu anda başka bir bordro işlemi yapılıyor; birkaç saniye sonra tekrar deneyin.",
  en: "Another payroll action is in progress for this employee — try again shortly.",
};

/** A lock older than this has expired: its process is assumed to have died. */
function lapsedAt(now: Date): Date {
  return new Date(now.getTime() - settings().RUN_LOCK_MS);
}

/** A filter for conditional updates that must not run while a pay run holds the lock. */
export function notLockedFilter(now: Date = new Date()): QueryFilter<Employee> {
  return { $or: [{ "runLock.token": null }, { "runLock.at": { $lt: lapsedAt(now) } }] };
}

/**
 * Like `notLockedFilter`, and also requires that no run was created or discarded since the employee was read.
 */
export function noPayRunSince({ payrollRev }: Pick<Employee, "payrollRev">): QueryFilter<Employee> {
  return { ...notLockedFilter(), payrollRev: payrollRev ? payrollRev : { $in: [0, null] } };
}

export function isLocked({ runLock }: Pick<Employee, "runLock">, now: Date = new Date()): boolean {
  if (!runLock?.token || !runLock.at) return false;
  return new Date(runLock.at) >= lapsedAt(now);
}

export interface HeldRunLock {
  ok: true;
  token: string;
  ids: string[];
}

export type RunLock =
  | HeldRunLock
  /** The first employee who could not be locked. */
  | { ok: false; lockedIds: [string] };

function eachOnce(employeeIds: readonly (AnyId | null | undefined)[]): string[] {
  return [...new Set(employeeIds.filter(Boolean).map(String))];
}

const heldBy = (token: string): QueryFilter<Employee> => ({ "runLock.token": token });

/** Locking must not change `updatedAt`, or an edit in progress would see a conflict. */
const QUIETLY = { timestamps: false } as const;

/** Releases only the locks still held with this token, not expired ones that another run has taken over. */
export async function release(
  employeeIds: readonly (AnyId | null | undefined)[],
  token: string | null | undefined,
): Promise<void> {
  const ids = eachOnce(employeeIds);
  if (ids.length === 0 || !token) return;
  const held = { _id: { $in: ids }, ...heldBy(token) };
  await Employees.updateMany(held, { $unset: { runLock: 1 } }, QUIETLY);
}

/**
 * Runs `work`, then releases the locks. Respond only afterwards, or the client's next request for the same
 * employees would be refused.
 */
export async function underLock<T>(
  { ids, token }: HeldRunLock,
  work: () => Promise<T>,
): Promise<T> {
  try {
    return await work();
  } finally {
    // A lock that fails to release expires by itself.
    await release(ids, token).catch((error: unknown) =>
      log.error("runLock release failed:", error),
    );
  }
}

async function firstNotHeld(ids: readonly string[], token: string): Promise<string | undefined> {
  const held = await Employees.find({ _id: { $in: ids }, ...heldBy(token) }, { _id: 1 }).lean();
  const heldIds = new Set(held.map(({ _id }) => String(_id)));
  return ids.find((id) => !heldIds.has(id));
}

/**
 * Locks all the employees or none, without waiting. One employee is locked first, always the same one for the
 * same set, so that one of two competing runs gets all the locks.
 */
export async function acquire(
  employeeIds: readonly (AnyId | null | undefined)[],
  companyId?: AnyId | null,
): Promise<RunLock> {
  const ids = eachOnce(employeeIds);
  const token = randomUUID();
  const now = new Date();
  const lock = async (some: readonly string[]): Promise<boolean> => {
    if (some.length === 0) return true;
    const company = companyId ? { companyId } : {};
    const { matchedCount } = await Employees.updateMany(
      { _id: { $in: some }, ...company, ...notLockedFilter(now) },
      { $set: { runLock: { token, at: now } } },
      QUIETLY,
    );
    return matchedCount === some.length;
  };
  const [first, ...others] = ids.toSorted();
  try {
    if ((await lock(first ? [first] : [])) && (await lock(others))) return { ok: true, token, ids };
    const missing = await firstNotHeld(ids, token);
    await release(ids, token);
    return { ok: false, lockedIds: [missing ?? ids[0] ?? ""] };
  } catch (error) {
    await release(ids, token).catch(logged("run lock", "not released:"));
    throw error;
  }
}

/** Restarts the locks' expiry time. Returns false if any of them has been lost. */
export async function renew(
  employeeIds: readonly (AnyId | null | undefined)[],
  token: string,
): Promise<boolean> {
  const ids = eachOnce(employeeIds);
  const { matchedCount } = await Employees.updateMany(
    { _id: { $in: ids }, ...heldBy(token) },
    { $set: { "runLock.at": new Date() } },
    QUIETLY,
  );
  return matchedCount === ids.length;
}

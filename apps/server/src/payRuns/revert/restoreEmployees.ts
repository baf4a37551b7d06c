/** Restores the employee fields that a payroll changed, from the payroll's undo snapshot. */
import type { Employee } from "@quorvex/contracts/employee";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { UpdateQuery } from "mongoose";
import { groupBy } from "../../platform/groupBy.ts";
import { pick } from "../../platform/database/pick.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import type { Removal, RemovedPayroll } from "./removal.ts";

export interface RestoredEmployees {
  employeesRestored: number;
  /** Employees with a later payroll, whose records are left unchanged. */
  employeesSkipped: string[];
}

/** Legacy snapshots contain these fields, but no payroll changes them. */
const NEVER_RESTORED: ReadonlySet<string> = new Set(LEAVE_TYPES.map(({ record }) => record));

type LaterPayroll = Pick<RemovedPayroll, "_id" | "employee" | "createdAt">;

/** Each employee's remaining payrolls, oldest first. Excludes corrections, which change no employee. */
async function laterPayrolls(
  { company, ids }: Removal,
  copies: readonly RemovedPayroll[],
): Promise<Map<string, LaterPayroll[]>> {
  const others = await pick(Payrolls, ["employee", "createdAt"])
    .find({
      company,
      employee: { $in: copies.map(({ employee }) => employee) },
      _id: { $nin: ids },
      createdAt: { $gt: copies.at(-1)?.createdAt },
      "payment.ytdCorrection": null,
    })
    .sort({ createdAt: 1 });
  return groupBy(others, ({ employee }) => idText(employee));
}

type Copy = [field: string, value: unknown][];

function copyOf({ undo }: RemovedPayroll): Copy {
  return Object.entries(undo?.employee ?? {}).filter(([field]) => !NEVER_RESTORED.has(field));
}

/** Null stands for a field that didn't exist. */
function restoring(copy: Copy): UpdateQuery<Employee> {
  return {
    $set: Object.fromEntries(copy.filter(([, value]) => value !== null)),
    $unset: Object.fromEntries(copy.filter(([, value]) => value === null)),
  };
}

interface Overtaken {
  payroll: RemovedPayroll;
  /** The employee's next payroll. */
  next: LaterPayroll;
}

/** Passes the snapshot to the next payroll, so that removing that one too restores the state before both. */
async function handOn(overtaken: readonly Overtaken[]): Promise<void> {
  const updates = overtaken.flatMap(({ payroll, next }) => {
    const copy = copyOf(payroll).map(
      ([field, value]) => [`undo.employee.${field}`, value] as const,
    );
    const $set = Object.fromEntries(copy);
    return copy.length > 0 ? [{ updateOne: { filter: { _id: next._id }, update: { $set } } }] : [];
  });
  if (updates.length > 0) await Payrolls.bulkWrite(updates, { timestamps: false });
}

export async function restoreEmployees(removal: Removal): Promise<RestoredEmployees> {
  const copies = removal.payrolls.filter(({ undo }) => undo?.employee);
  if (copies.length === 0) return { employeesRestored: 0, employeesSkipped: [] };
  const later = await laterPayrolls(removal, copies);
  const overtaken = copies.flatMap((payroll): Overtaken[] => {
    const ofEmployee = later.get(idText(payroll.employee)) ?? [];
    const next = ofEmployee.find(({ createdAt }) => createdAt > payroll.createdAt);
    return next ? [{ payroll, next }] : [];
  });
  const stays = new Set(overtaken.map(({ payroll }) => payroll));
  const restored = copies.filter((payroll) => !stays.has(payroll));
  const updates = restored.map((payroll) => ({
    updateOne: {
      filter: { _id: payroll.employee, companyId: removal.company },
      update: restoring(copyOf(payroll)),
    },
  }));
  if (updates.length > 0) await Employees.bulkWrite(updates);
  await handOn(overtaken);
  return {
    employeesRestored: restored.length,
    employeesSkipped: overtaken.map(({ payroll }) => idText(payroll.employee)),
  };
}

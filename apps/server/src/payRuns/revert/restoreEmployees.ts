/** Gives employees the fields back that a payroll has changed, from the copy that it kept of them. */
import type { Employee } from "@quorvex/contracts/employee";
import { LEAVE_TYPES } from "@quorvex/rules/statutory/leaveTypes";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { UpdateQuery } from "mongoose";
import { Employees } from "../../records/employees.ts";
import { Payrolls } from "../../records/payrolls.ts";
import type { Removal, RemovedPayroll } from "./removal.ts";

export interface RestoredEmployees {
  employeesRestored: number;
  /** They have a later payroll, and their records stay as that one left them. */
  employeesSkipped: string[];
}

/** Older payrolls have them in their copy, but no payroll changes them. */
const NEVER_RESTORED: ReadonlySet<string> = new Set(LEAVE_TYPES.map(({ record }) => record));

/** When the latest payroll of each employee was made, apart from those that go. A correction changes no employee. */
async function latestOthers(
  { company, ids }: Removal,
  copies: readonly RemovedPayroll[],
): Promise<Map<string, number>> {
  const others = await Payrolls.find({
    company,
    employee: { $in: copies.map(({ employee }) => employee) },
    _id: { $nin: ids },
    createdAt: { $gt: copies.at(-1)?.createdAt },
    "payment.ytdCorrection": null,
  })
    .select("employee createdAt")
    .sort({ createdAt: 1 })
    .lean();
  return new Map(
    others.map(({ employee, createdAt }) => [idText(employee), new Date(createdAt).getTime()]),
  );
}

/** Null stands for a field that didn't exist. */
function restoring(copy: Readonly<Record<string, unknown>>): UpdateQuery<Employee> {
  const fields = Object.entries(copy).filter(([field]) => !NEVER_RESTORED.has(field));
  return {
    $set: Object.fromEntries(fields.filter(([, value]) => value !== null)),
    $unset: Object.fromEntries(fields.filter(([, value]) => value === null)),
  };
}

export async function restoreEmployees(removal: Removal): Promise<RestoredEmployees> {
  const copies = removal.payrolls.filter(({ undo }) => undo?.employee);
  if (copies.length === 0) return { employeesRestored: 0, employeesSkipped: [] };
  const latest = await latestOthers(removal, copies);
  const isOvertaken = ({ employee, createdAt }: RemovedPayroll) =>
    (latest.get(String(employee)) ?? 0) > createdAt.getTime();
  const restored = copies.filter((payroll) => !isOvertaken(payroll));
  const updates = restored.map(({ employee, undo }) => ({
    updateOne: {
      filter: { _id: employee, companyId: removal.company },
      update: restoring(undo?.employee ?? {}),
    },
  }));
  if (updates.length > 0) await Employees.bulkWrite(updates);
  return {
    employeesRestored: restored.length,
    employeesSkipped: copies.filter(isOvertaken).map(({ employee }) => String(employee)),
  };
}

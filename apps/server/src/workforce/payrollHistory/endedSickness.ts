/** Employees with the sickness that a leave has ended. Whoever asks when somebody was sick reads this, not the stored record. */
import type { Employee, RecordId } from "@quorvex/contracts/employee";
import { idText } from "@quorvex/rules/rti/fieldText";
import { hasOpenAbsence, sicknessOn } from "@quorvex/rules/statutory/endedSickness";
import { LEAVE_TYPES, type LeaveRecords } from "@quorvex/rules/statutory/leaveTypes";
import type { Types } from "mongoose";
import { clock } from "../../platform/clock.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { byEmployee, findPayrollsWithBatch } from "./payrollOccupancy.ts";

type SickEmployee = { _id: RecordId } & Pick<Employee, "statutorySickPay">;

/** An ended leave has no record any more, so all payrolls are searched for it, however old they are. */
export async function withEndedSickness<E extends SickEmployee>(
  companyId: AnyId,
  employees: readonly E[],
  today = clock.today(),
): Promise<E[]> {
  const employeeIds = employees.filter(hasOpenAbsence).map(({ _id }) => idText(_id));
  if (employeeIds.length === 0) return [...employees];
  const [records, pairs] = await Promise.all([
    Employees.find({ _id: { $in: employeeIds } })
      .select(LEAVE_TYPES.map(({ record }) => record))
      .lean<({ _id: Types.ObjectId } & LeaveRecords)[]>(),
    findPayrollsWithBatch({
      companyId,
      employeeIds,
      select: ["payment.statutoryPaid"],
      filter: { "payment.statutoryPaid": { $ne: null } },
    }),
  ]);
  const leavesOf = new Map(records.map((record) => [String(record._id), record]));
  const paidTo = byEmployee(pairs, ({ payroll }) => payroll.employee);
  return employees.map((employee) => {
    const id = idText(employee._id);
    const leaves = leavesOf.get(id);
    if (!leaves) return employee;
    const { statutorySickPay } = employee;
    const payments = (paidTo.get(id) ?? []).map(({ payroll }) => payroll.payment);
    return {
      ...employee,
      statutorySickPay: sicknessOn(today, { ...leaves, statutorySickPay }, payments),
    };
  });
}

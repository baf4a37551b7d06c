import type { EmployeeView } from "@quorvex/contracts/api/employees";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { listedNames } from "@quorvex/rules/text/listedNames";
import { fullName } from "./names.ts";

type Choosable = Pick<
  EmployeeView,
  "_id" | "firstName" | "lastName" | "payrollId" | "deletedAt" | "leavingDetails"
>;

/** A company's people to choose from. Removed ones are left out, but for the one who is chosen already. */
export function employeeOptions(staff: readonly Choosable[] = [], chosenId?: string | null) {
  const offered = staff.filter((one) => !isRemoved(one) || one._id === chosenId);
  const labels = listedNames(
    offered.map((one) => ({ id: one._id, name: fullName(one), payrollId: one.payrollId })),
  );
  return offered.map(({ _id }, index) => ({ value: _id, label: labels[index] ?? "" }));
}

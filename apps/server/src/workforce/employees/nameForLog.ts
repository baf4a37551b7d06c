import type { RecordId } from "@quorvex/contracts/employee";
import { Employees } from "../../records/workforce/employees.ts";
import { employeeName } from "./employeeName.ts";

/** The employee's name for an audit entry. If it can't be read, the entry is written without it. */
export async function nameForLog(
  employeeId: RecordId,
  onFailure: (error: unknown) => void,
): Promise<string> {
  try {
    const employee = await Employees.findById(employeeId).select("firstName lastName");
    return employeeName(employee ?? {});
  } catch (error) {
    onFailure(error);
    return "";
  }
}

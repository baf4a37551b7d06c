import type { RecordId } from "@quorvex/contracts/employee";
import { Employees } from "../../records/workforce/employees.ts";
import { employeeName } from "./employeeName.ts";

/** The employee's name for a row of the audit log, which is written without it when it can't be read. */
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

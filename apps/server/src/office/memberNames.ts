import { fullName } from "../core/audit/actor.ts";
import type { AnyId } from "../platform/database/recordId.ts";
import { Employees } from "../records/workforce/employees.ts";

/** Team members' names by member id, in one read. A member is named after their linked employee, or "". */
export async function memberNames(
  members: readonly { _id: AnyId; employeeId?: AnyId | null }[],
): Promise<Map<string, string>> {
  const ids = members.flatMap(({ employeeId }) => employeeId ?? []);
  const employees =
    ids.length === 0
      ? []
      : await Employees.find({ _id: { $in: ids } })
          .select("firstName lastName")
          .lean();
  const names = new Map(employees.map((employee) => [String(employee._id), fullName(employee)]));
  return new Map(
    members.map(({ _id, employeeId }) => [String(_id), names.get(String(employeeId)) ?? ""]),
  );
}

import type { Employee } from "@quorvex/contracts/employee";
import { listedNames } from "@quorvex/rules/text/listedNames";
import type { AnyId } from "../../platform/database/recordId.ts";
import { employeeName } from "./employeeName.ts";

type Listed = { _id: AnyId } & Partial<Pick<Employee, "firstName" | "lastName" | "payrollId">>;

/** What a list calls its people, by their ids: those with the same name have the payroll ID after it. */
export function namesInList(people: readonly Listed[]): ReadonlyMap<string, string> {
  const ids = people.map(({ _id }) => String(_id));
  const names = listedNames(
    people.map((one, index) => {
      return { id: ids[index] ?? "", name: employeeName(one), payrollId: one.payrollId };
    }),
  );
  return new Map(ids.map((id, index) => [id, names[index] ?? ""]));
}

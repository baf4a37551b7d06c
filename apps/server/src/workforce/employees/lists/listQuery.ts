/** Search and paging shared by the employee lists, newest first. */
import type { EmployeePagination } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import type { QueryFilter } from "mongoose";
import type { Paging } from "../../../platform/requests/paging.ts";
import { containingWords } from "../../../platform/database/searchPattern.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { type ClientEmployee, employeeToClient, type StoredEmployee } from "../employeeToClient.ts";

const SEARCHED = ["firstName", "lastName", "email", "nicNumber"] as const;

/** An empty search matches everybody. */
export function matching(search: string): QueryFilter<Employee> {
  return containingWords(search, SEARCHED);
}

export interface EmployeePage {
  records: ClientEmployee[];
  pagination: EmployeePagination;
}

export async function pageOf(
  filter: QueryFilter<Employee>,
  { page, limit, skip }: Paging,
): Promise<EmployeePage> {
  const [total, ids] = await Promise.all([
    Employees.countDocuments(filter),
    // Ids alone are sorted by the keys of an index, however many companies the account has.
    // Records imported together have the same `createdAt`, so `_id` breaks the tie.
    Employees.find(filter)
      .select("_id")
      .sort({ createdAt: -1, _id: -1 })
      .skip(skip)
      .limit(limit)
      .lean(),
  ]);
  const records = await Employees.find({ _id: { $in: ids.map(({ _id }) => _id) } })
    .sort({ createdAt: -1, _id: -1 })
    .lean<StoredEmployee[]>();
  return {
    records: records.map(employeeToClient),
    pagination: {
      currentPage: page,
      totalPages: Math.ceil(total / limit),
      totalEmployees: total,
      hasNext: page * limit < total,
      hasPrev: page > 1,
    },
  };
}

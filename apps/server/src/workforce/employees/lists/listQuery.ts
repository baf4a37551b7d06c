/** Search and paging shared by the employee lists, newest first. */
import type { EmployeePagination } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import type { QueryFilter } from "mongoose";
import { readRows } from "../../../platform/requests/readRows.ts";
import type { Paging } from "../../../platform/requests/paging.ts";
import type { Rows } from "../../../platform/requests/rowByRow.ts";
import { containingWords } from "../../../platform/database/searchPattern.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { type ClientEmployee, employeeToClient, type StoredEmployee } from "../employeeToClient.ts";

const SEARCHED = ["firstName", "lastName", "email", "nicNumber"] as const;

/** An empty search matches everybody. */
export function matching(search: string): QueryFilter<Employee> {
  return containingWords(search, SEARCHED);
}

export interface EmployeePage<Shown> {
  data: Rows<Shown>;
  pagination: EmployeePagination;
}

/** `show` gets the employees of a page part by part. */
export async function pageOf<Shown>(
  filter: QueryFilter<Employee>,
  { page, limit, skip }: Paging,
  show: (employees: ClientEmployee[]) => Promise<Shown[]>,
): Promise<EmployeePage<Shown>> {
  // Records imported together have the same `createdAt`, so `_id` breaks the tie.
  const found = Employees.find(filter).sort({ createdAt: -1, _id: -1 }).skip(skip).limit(limit);
  const [total, data] = await Promise.all([
    Employees.countDocuments(filter),
    readRows(found, { show: (rows: StoredEmployee[]) => show(rows.map(employeeToClient)) }),
  ]);
  return {
    data,
    pagination: {
      currentPage: page,
      totalPages: Math.ceil(total / limit),
      totalEmployees: total,
      hasNext: page * limit < total,
      hasPrev: page > 1,
    },
  };
}

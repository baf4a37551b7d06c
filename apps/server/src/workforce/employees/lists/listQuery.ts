/** What the employee lists have in common: a part of the records, newest first, that fits what was searched for. */
import type { EmployeePagination } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import type { QueryFilter } from "mongoose";
import { escapePattern } from "../../../platform/literalPattern.ts";
import type { Paging } from "../../../platform/paging.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { type ClientEmployee, employeeToClient, type StoredEmployee } from "../employeeToClient.ts";

const SEARCHED = ["firstName", "lastName", "email", "nicNumber"] as const;

/** The text stands for itself, in any letter case. */
export function matching(search: string): QueryFilter<Employee> {
  if (search === "") return {};
  const pattern = new RegExp(escapePattern(search), "iu");
  return { $or: SEARCHED.map((field) => ({ [field]: pattern })) };
}

export interface EmployeePage {
  records: ClientEmployee[];
  pagination: EmployeePagination;
}

export async function pageOf(
  filter: QueryFilter<Employee>,
  { page, limit, skip }: Paging,
): Promise<EmployeePage> {
  const [total, records] = await Promise.all([
    Employees.countDocuments(filter),
    Employees.find(filter)
      // Records that were imported together are as new as each other.
      .sort({ createdAt: -1, _id: -1 })
      .skip(skip)
      .limit(limit)
      .lean<StoredEmployee[]>(),
  ]);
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

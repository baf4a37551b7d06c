/*
 * Reads benefit records as plain objects: one record, one page of an employee's list, or the set
 * that a payroll needs on a given day. The first two also fill in the names of a record's writers,
 * for which they read the company first, since its current agent decides whose names appear. The
 * third leaves all references as ids and filters by day and payroll flag instead.
 */
import type { BenefitAuthors, BenefitDetail } from "@quorvex/contracts/api/benefits";
import type { Day } from "@quorvex/contracts/payPeriod";
import { requiredDay } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { PopulateOptions, QueryFilter } from "mongoose";
import { clock } from "../../platform/clock.ts";
import type { Paging } from "../../platform/requests/paging.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Companies } from "../../records/workforce/companies.ts";
import {
  type EmployeeBenefit,
  type EmployeeBenefitRecord,
  EmployeeBenefits,
} from "../../records/workforce/employeeBenefits.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";

/** Populates only the account owner's name. Any other writer may belong to the company's previous agent. */
async function writersAt(companyId: AnyId): Promise<PopulateOptions[]> {
  const company = await Companies.findById(companyId).select("agentId").lean();
  // A writer whose id isn't the company's agentId populates as null, while the benefit itself is
  // still returned.
  const named = { select: "firstName lastName email", match: { _id: company?.agentId } };
  return ["createdBy", "updatedBy"].map((path) => ({ path, ...named }));
}

/** With the names of the people and of the company. */
export async function getById({
  _id,
  company: companyId,
}: Pick<EmployeeBenefitRecord, "_id" | "company">) {
  const employee = { path: "employee", select: "firstName lastName" };
  const company = { path: "company", select: "companyName" };
  return EmployeeBenefits.findById(_id)
    .populate<Pick<BenefitDetail, "employee" | "company" | keyof BenefitAuthors>>([
      employee,
      company,
      ...(await writersAt(companyId)),
    ])
    .lean();
}

export interface BenefitListQuery {
  /**
   * Null means all tax years, just as an empty category means all categories.
   */
  taxYear: number | null;
  category: string;
  /** If omitted, deleted records are listed too. */
  isActive?: boolean;
  sort: "asc" | "desc";
  paging: Paging;
}

/** One page of an employee's records, sorted by start date. */
export async function getByEmployee(
  { _id: employeeId, companyId }: Pick<EmployeeRecord, "_id" | "companyId">,
  query: BenefitListQuery,
) {
  const { taxYear, category, isActive, sort, paging } = query;
  // Spreading false or an empty string adds no key, so an unset filter is absent from the query.
  // isActive is compared with undefined because false is a real choice: it lists only deleted
  // records.
  const filter = {
    employee: employeeId,
    ...(taxYear !== null && { taxYear }),
    ...(category && { category }),
    ...(isActive !== undefined && { isActive }),
  } as QueryFilter<EmployeeBenefit>;
  const { page, limit, skip } = paging;
  const writers = await writersAt(idText(companyId));
  // The count takes the same filter without skip and limit, so it covers all pages. Sorting by _id
  // as well keeps records with equal start dates from moving between pages.
  const [totalRecords, benefits] = await Promise.all([
    EmployeeBenefits.countDocuments(filter),
    EmployeeBenefits.find(filter)
      .sort({ effectiveDate: sort, _id: sort })
      .skip(skip)
      .limit(limit)
      .populate<BenefitAuthors>(writers)
      .lean(),
  ]);
  // With 3 records and a limit of 2, page 1 has a next page (2 < 3) and page 2 has none (4 < 3 is
  // false).
  const pagination = {
    currentPage: page,
    totalPages: Math.ceil(totalRecords / limit),
    totalRecords,
    limit,
    hasNext: page * limit < totalRecords,
    hasPrev: page > 1,
  };
  return { benefits, pagination };
}

/**
 * The benefits payrolled on a day (start and end dates inclusive), among those that began in the tax year.
 */
export function getActiveBenefits(
  employeeId: AnyId,
  taxYear: number,
  asOfDate: Date | Day = clock.today(),
): Promise<EmployeeBenefit[]> {
  // Cut to a whole day: 15:00 on the end date would be later than the stored midnight and lose the
  // benefit on its last day.
  const day = new Date(requiredDay(asOfDate));
  return EmployeeBenefits.find({
    employee: employeeId,
    taxYear,
    isActive: true,
    includeInPayroll: true,
    effectiveDate: { $lte: day },
    $or: [{ endDate: null }, { endDate: { $gte: day } }],
  }).lean();
}

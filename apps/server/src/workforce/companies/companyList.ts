/** The caller's companies, a page at a time, with what the list shows of their employees. */
import type { CompanyStatus, CompanyType } from "@quorvex/contracts/company";
import type { QueryFilter, Types } from "mongoose";
import { buildCompanyScopeFilter, type Caller } from "../../core/access/companyAccess.ts";
import { employeeName } from "../employees/employeeName.ts";
import { groupBy } from "../../platform/groupBy.ts";
import type { Paging } from "../../platform/requests/paging.ts";
import { containing } from "../../platform/database/searchPattern.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";

/**
 * Limits the names in a list row; employeeSize still counts all active staff.
 */
const SHOWN_DIRECTORS = 5;

/** Unvalidated: an unknown type or status matches no company. */
export interface CompanyQuery {
  search: string;
  companyType: string;
  status: string;
}

/**
 * Builds one filter for both the count and the page, so the totals fit the rows. The type and
 * search conditions are added only if given, and the search matches the name, number or city. The
 * casts only satisfy the types and check nothing.
 */
function filterOf({ user, userType }: Caller, query: CompanyQuery): QueryFilter<Company> {
  const { search, companyType, status } = query;
  const named = containing(search);
  return {
    ...buildCompanyScopeFilter(user._id, userType),
    status: status as CompanyStatus,
    // Removed companies are inactive too, and never listed.
    ...(status === "inactive" && { disabledAt: { $ne: null } }),
    ...(companyType && { companyType: companyType as CompanyType }),
    ...(search && {
      $or: [{ companyName: named }, { companyNo: named }, { companyCity: named }],
    }),
  };
}

interface Staff {
  employeeSize: number;
  directorNames: string[];
}

interface Director {
  _id: Types.ObjectId;
  companyId: Types.ObjectId;
  firstName?: string;
  lastName?: string;
}

/** A lookup of active staff by company id. */
async function staffOf(companyIds: Types.ObjectId[]): Promise<(id: string) => Staff> {
  // Shared by both queries, so a director is counted in the size as well, and people who have left
  // appear in neither.
  const employed = { companyId: { $in: companyIds }, status: "active" } as const;
  const [sizes, directors] = await Promise.all([
    Employees.aggregate<{ _id: Types.ObjectId; size: number }>([
      { $match: employed },
      { $group: { _id: "$companyId", size: { $sum: 1 } } },
    ]),
    Employees.find({ ...employed, jobTitle: "Director" })
      .select("companyId firstName lastName")
      .lean<Director[]>(),
  ]);
  // Keyed by hex text because a Map compares ObjectIds by identity, and two equal ids from
  // different queries would not match.
  const sizeOf = new Map(sizes.map(({ _id, size }) => [_id.toHexString(), size]));
  // Sorted here: asked to sort by `_id`, MongoDB may walk through every employee of the platform.
  const oldestFirst = directors.toSorted((a, b) => Buffer.compare(a._id.id, b._id.id));
  const directorsOf = groupBy(oldestFirst, ({ companyId }) => companyId.toHexString());
  // Companies without active staff are missing from both maps and get 0 and an empty list. The cut
  // comes before empty names are dropped: with seven directors, one of the first five unnamed,
  // four names are shown.
  return (id) => ({
    employeeSize: sizeOf.get(id) ?? 0,
    directorNames: (directorsOf.get(id) ?? [])
      .slice(0, SHOWN_DIRECTORS)
      .map(employeeName)
      .filter(Boolean),
  });
}

export async function companyPage(caller: Caller, query: CompanyQuery, paging: Paging) {
  const { page, limit, skip } = paging;
  const filter = filterOf(caller, query);
  const [totalCompanies, companies] = await Promise.all([
    Companies.countDocuments(filter),
    Companies.find(filter).sort({ createdAt: -1, _id: -1 }).skip(skip).limit(limit).lean(),
  ]);
  // Needs the page first, so that staff are read for the listed companies only, in two queries
  // however many there are.
  const staff = await staffOf(companies.map(({ _id }) => _id));
  // With 23 companies and a limit of 10 there are 3 pages: page 2 has a next one because 20 < 23,
  // page 3 has none because 30 is not. With no companies, totalPages is 0.
  return {
    data: companies.map((company) => ({ ...company, ...staff(company._id.toHexString()) })),
    pagination: {
      currentPage: page,
      totalPages: Math.ceil(totalCompanies / limit),
      totalCompanies,
      hasNext: page * limit < totalCompanies,
      hasPrev: page > 1,
    },
  };
}

/** Checks before an owner adds a team member or assigns companies. */
import type { OwnerType } from "@quorvex/contracts/account";
import type { Types } from "mongoose";
import { checkCompanyAccess } from "../../core/access/companyAccess.ts";
import { Companies, type Company } from "../../records/workforce/companies.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { identityOf } from "../accountLookup.ts";

/**
 * A refusal as a value. Callers test `ok` to tell it from a result, then answer with `status` and
 * `message`.
 */
export interface NotAllowed {
  ok: false;
  status: number;
  message: string;
}

export const NO_COMPANY = "En az bir şirket seçilmelidir";

export const notAllowed = (status: number, message: string): NotAllowed => ({
  ok: false,
  status,
  message,
});

/** A member is one of the owner's own colleagues, and an accounting manager. */
export async function verifyEmployeeForTeam(
  employeeId: unknown,
  ownerId: Types.ObjectId,
  ownerType: OwnerType,
): Promise<NotAllowed | { ok: true; employee: EmployeeRecord }> {
  // Stops undefined, null and "" before the database is asked.
  if (!employeeId) return notAllowed(400, "employeeId zorunludur");
  // An id that can't be cast, such as "tom", makes Mongoose throw here and doesn't reach the 404
  // below.
  const employee = await Employees.findById(employeeId).select(
    "firstName lastName email companyId role",
  );
  if (!employee) return notAllowed(404, "Çalışan bulunamadı");
  if (employee.role !== "accountingManager") {
    return notAllowed(
      400,
      'Sadece "Muhasebe Yöneticisi" rolündeki çalışanlar team üyesi olarak eklenebilir',
    );
  }
  // An employee has no owner of its own; access follows from its company. A company that no longer
  // exists is refused like someone else's.
  const company = await Companies.findById(employee.companyId).select("agentId teamID");
  return company && checkCompanyAccess(company, ownerId, ownerType)
    ? { ok: true, employee }
    : notAllowed(403, "Bu çalışan size ait bir şirkette kayıtlı değil");
}

export type TeamCompany = Pick<Company, "agentId" | "teamID" | "companyName"> & {
  _id: Types.ObjectId;
};

/** Accepts an array or an object's values, and keeps only non-empty strings. */
function companyIdsOf(given: unknown): string[] {
  if (typeof given !== "object" || given === null) return [];
  return Object.values(given).filter(
    (id: unknown): id is string => typeof id === "string" && id.trim() !== "",
  );
}

export async function verifyCompaniesScope(
  companyIds: unknown,
  ownerId: Types.ObjectId,
  ownerType: OwnerType,
): Promise<NotAllowed | { ok: true; companies: TeamCompany[] }> {
  const ids = companyIdsOf(companyIds);
  // Also the result for `[" "]`, since blank ids are dropped first.
  if (ids.length === 0) return notAllowed(400, NO_COMPANY);
  const companies = await Companies.find({ _id: { $in: ids } })
    .select("agentId teamID companyName")
    .lean<TeamCompany[]>();
  // Duplicates count as missing: `[id, id]` finds one company for two ids, and 1 < 2 refuses the
  // request.
  if (companies.length < ids.length) return notAllowed(404, "Bazı şirketler bulunamadı");
  // One inaccessible company refuses the whole list, so callers never get a partial one.
  const foreign = companies.find((company) => !checkCompanyAccess(company, ownerId, ownerType));
  // The refusal gives the id, not the name: the company may be another account's client.
  return foreign
    ? notAllowed(403, `Bu şirkete erişim yetkiniz yok: ${foreign._id.toHexString()}`)
    : { ok: true, companies };
}

/** A member's name and address for the audit log. */
export async function resolveTeamIdentity(
  memberId: unknown,
): Promise<{ name: string; email: string }> {
  const member = await Teams.findById(memberId);
  // Empty strings and no error, so a missing member doesn't stop the caller.
  if (!member) return { name: "", email: "" };
  const { email, firstName, lastName } = await identityOf({ model: "Teams", record: member });
  // Two empty names give " ", which trims to "" and falls back to the address.
  return { name: `${firstName} ${lastName}`.trim() || email, email };
}

/** The company and employee whose details fill the variables of a share mail. */
import type { Employee } from "@quorvex/contracts/employee";
import type { MailContext } from "@quorvex/contracts/mail";
import { normCompanyNo, normUtr } from "@quorvex/rules/links/answers";
import type { Types } from "mongoose";
import { checkCompanyAccess } from "../../../core/access/companyAccess.ts";
import { isRecordId, isSameId } from "../../../platform/database/recordId.ts";
import { Companies, type CompanyRecord } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { ShareTarget } from "../../publicLinks/shareTargets.ts";

export interface Parties {
  company: CompanyRecord | null;
  employee: (Partial<Employee> & { _id: Types.ObjectId }) | null;
}

/** Ids from the request, to use instead of the shared item's own company and employee. */
export interface PartyOverrides {
  companyId?: unknown;
  employeeId?: unknown;
}

async function companyFor({ company, actor }: ShareTarget, id: unknown) {
  if (!id || isSameId(id, company?._id)) return company;
  const other = isRecordId(id) ? await Companies.findById(id) : null;
  return other && checkCompanyAccess(other, actor.userId, actor.userType) ? other : null;
}

/** A company that the user may not use, or an employee of another company, is silently left out. */
export async function loadParties(
  target: ShareTarget,
  overrides: PartyOverrides,
): Promise<Parties> {
  const company = await companyFor(target, overrides.companyId);
  const employeeId = overrides.employeeId || target.employee?._id.toHexString();
  if (!company || !isRecordId(employeeId)) return { company, employee: null };
  const employee = await Employees.findOne({ _id: employeeId, companyId: company._id }).lean();
  return { company, employee };
}

/** A free field. Empty if somebody has typed the UTR or the company number into it. */
function taxNumberOf({ taxNumber = "", utrNumber, companyNo }: CompanyRecord): string {
  const [utr, number] = [normUtr(utrNumber), normCompanyNo(companyNo)];
  const isSecret =
    (utr && normUtr(taxNumber).includes(utr)) ||
    (number && normCompanyNo(taxNumber).includes(number));
  return isSecret ? "" : taxNumber;
}

/**
 * An allow-list. The NI number, date of birth, company number and UTR open the link or the PDF, so
 * they must not be in the same mail.
 */
export function contextWithoutSecrets({ company, employee }: Parties): MailContext {
  return {
    company: company && {
      _id: company._id,
      companyName: company.companyName,
      companyEmail: company.companyEmail,
      companyTelephone: company.companyTelephone,
      companyFullAddress: company.companyFullAddress,
      companyCity: company.companyCity,
      companyPostcode: company.companyPostcode,
      companyWebsites: company.companyWebsites,
      taxNumber: taxNumberOf(company),
    },
    employee: employee && {
      _id: employee._id,
      firstName: employee.firstName,
      lastName: employee.lastName,
      email: employee.email,
      phone: employee.phone,
      mobilePhone: employee.mobilePhone,
      jobTitle: employee.jobTitle,
    },
  };
}

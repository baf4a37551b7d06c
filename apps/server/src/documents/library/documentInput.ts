/** The fields of a document that need more than the schema's validation. */
import type { DocumentInput } from "@quorvex/contracts/api/documents";
import { verifyCompanyAndEmployeeScope } from "../../core/access/companyAccess.ts";
import { type Actor, fullName } from "../../core/audit/actor.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { type AnyId, isSameId } from "../../platform/database/recordId.ts";
import type { Untrusted } from "../../platform/requests/routes.ts";
import type { DocumentRow } from "../../records/documents/documents.ts";
import { optionalIdOf } from "../input.ts";
import { bothLanguages, refusedByCode, refusedInWords } from "../../platform/requests/refused.ts";
import { buildPreview } from "./preview.ts";

type Subject = Pick<DocumentRow, "company" | "employee">;

export async function cleanContent(input: string, account: AnyId) {
  const html = await sanitizeHtml("rich", input, account);
  if (html === null)
    return refusedByCode(400, HTML_TOO_COMPLEX.code, { message: bothLanguages(HTML_TOO_COMPLEX) });
  return { html, preview: buildPreview(html) };
}

/** The company and employee after a request. A new company drops an employee that the body doesn't name. */
export function nextSubject(body: Untrusted<DocumentInput>, current: Subject = {}): Subject {
  const company = body.company === undefined ? current.company : optionalIdOf(body.company);
  if (body.employee !== undefined) return { company, employee: optionalIdOf(body.employee) };
  return { company, employee: isSameId(company, current.company) ? current.employee : null };
}

/** The fields to store, if the actor may work on the company and the employee belongs to it. */
export async function verifySubject(subject: Subject, actor: Actor) {
  const scope = await verifyCompanyAndEmployeeScope({
    companyId: subject.company,
    employeeId: subject.employee,
    userId: actor.ownerId,
    userType: actor.ownerType,
  });
  if (!scope.ok) return refusedInWords(scope.status, scope.message);
  const { company, employee } = scope;
  return {
    company: company?._id,
    companyName: company?.companyName ?? "",
    employee: employee?._id,
    employeeName: fullName(employee),
  };
}

/** How a director's National Insurance is worked out, and from when to when the directorship runs. */
import type { employeePensionsApi } from "@quorvex/contracts/api/employeePensions";
import type { Employee } from "@quorvex/contracts/employee";
import { pensionPayeeConflict } from "@quorvex/rules/pensions/pensionPayee";
import type { Request, Response } from "express";
import { _empAudit } from "../employees/employeeAudit.ts";
import { ensureCompanyScope, ensureEmployeeScope } from "../employees/employeeScope.ts";
import { directorInput, hasDirectorData } from "../employees/input/directorInput.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { CHANGED, saveIfUnchanged, untilUnchanged } from "../employees/saveEmployee.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { COMPANY_TRANSFERRING, isCompanyLocked } from "../../core/transferLock/transferLock.ts";
import { pensionRefused } from "./pensionRefused.ts";

const TEXTS = {
  noEmployee: "Aktif çalışan bulunamadı / Active employee not found",
  noCompany:
    "Çalışanın bağlı olduğu aktif şirket bulunamadı / The employee's active company was not found",
};
const NOT_A_DIRECTOR = "Bu çalışan bir director değil / This employee is not a director";
const QUERY_REQUIRED = "type ve id parametreleri gereklidir";
const INVALID_QUERY = {
  code: "INVALID_QUERY",
  tr: "Geçersiz sorgu parametresi: id",
  en: "Invalid query parameter: id",
};

/** Legacy records have more fields, which are kept. */
const FIELDS = ["code", "appointedOn", "ceasedOn", "taxWkOfApptOfDirector"] as const;

/**
 * The same fields serve both ways of looking a director up: a plain copy of one loaded employee,
 * or the lean results of a company search.
 */
type Director = Pick<Employee, "firstName" | "lastName" | "email" | "jobTitle" | "director"> & {
  _id: AnyId;
};
type DirectorsResponse = RouteResponse<typeof employeePensionsApi.directors>;

/**
 * Gives one employee and a company's whole list the same shape, with the company beside them. The
 * company search selects by job title alone, so it can bring somebody who has no director data
 * yet. They are sent with an empty code and week 1, which spares the client a missing object.
 */
function sendDirectors(
  res: DirectorsResponse,
  { _id, companyName, companyNo }: CompanyRecord,
  directors: readonly Director[],
): Response {
  const data = {
    company: { _id, companyName, companyNumber: companyNo },
    directors: directors.map((employee) => ({
      _id: employee._id,
      firstName: employee.firstName,
      lastName: employee.lastName,
      email: employee.email,
      jobTitle: employee.jobTitle,
      director: employee.director ?? { code: "", taxWkOfApptOfDirector: 1 },
    })),
  };
  return res.json({ success: true, data });
}

/** Somebody who was a director is found here too. */
async function answerDirector(req: Request, res: DirectorsResponse, id: string): Promise<unknown> {
  const noAccess = "Bu çalışana erişim yetkiniz yok / You have no access to this employee";
  const scope = await ensureEmployeeScope(req, { ...TEXTS, id, noAccess });
  if (scope instanceof Refused) return scope;
  // A plain copy, because sendDirectors takes plain objects and the company search gives it lean
  // ones too.
  const employee = scope.employee.toObject();
  if (hasDirectorData(employee)) return sendDirectors(res, scope.company, [employee]);
  const { jobTitle } = employee;
  // The refusal carries the current job title, so the client can show what the person is instead.
  return refusedInWords(400, NOT_A_DIRECTOR, { jobTitle });
}

async function answerDirectors(
  req: Request,
  res: DirectorsResponse,
  companyId: string,
): Promise<unknown> {
  const scope = await ensureCompanyScope(req, {
    companyId,
    noCompany: "Aktif şirket bulunamadı / Active company not found",
    noAccess: "Bu şirkete erişim yetkiniz yok / You have no access to this company",
  });
  if (scope instanceof Refused) return scope;
  // This goes by status and job title, while answerDirector goes by the stored director data, so
  // the two can disagree about the same person. The newest come first, and _id settles the order
  // of records with an equal createdAt.
  const directors = await Employees.find({ companyId, status: "active", jobTitle: "Director" })
    .sort({ createdAt: -1, _id: -1 })
    .lean<Director[]>();
  return directors.length > 0
    ? sendDirectors(res, scope.company, directors)
    : refusedInWords(
        404,
        "Bu şirkette aktif director bulunamadı / No active director in this company",
      );
}

/** An id that was sent as an object arrives under a name such as "id[$gte]". */
function sentId(query: Request["query"]): unknown {
  // For "?id[$gte]=1" there is no plain "id", so the result is the name "id[$gte]" itself. That is
  // no record id, and the caller therefore refuses it as an invalid id instead of reporting it as
  // missing.
  return query["id"] ?? Object.keys(query).find((name) => name.startsWith("id["));
}

export const getDirectorSettings = routeHandler<typeof employeePensionsApi.directors>(
  "employeeController getDirectorSettings",
  async (req, res) => {
    const { type } = req.query;
    const id = sentId(req.query);
    // An id that was sent but is malformed gets a refusal that names the field. A missing one
    // passes this line and is refused by the next, together with a missing type.
    if (id && !isRecordId(id)) return refused(400, INVALID_QUERY, { field: "id" });
    // Testing the id again also narrows it from unknown to a string for the two calls below.
    if (!type || !isRecordId(id)) return refusedInWords(400, QUERY_REQUIRED);
    if (type === "employee") return answerDirector(req, res, id);
    if (type === "company") return answerDirectors(req, res, id);
    return refusedInWords(
      400,
      'type parametresi "employee" veya "company" olmalıdır / type must be "employee" or "company"',
    );
  },
);

/**
 * One attempt at the change: load the employee, check access, lock and directorship, apply the
 * input in memory, then save. Nothing is written before saveIfUnchanged, so a refusal at an
 * earlier step leaves the record as it was.
 */
async function answerChange(
  req: RouteRequest<typeof employeePensionsApi.setDirector>,
  res: RouteResponse<typeof employeePensionsApi.setDirector>,
): Promise<unknown> {
  const { employeeId: id, director: sent } = req.body;
  if (!id || !sent) {
    return refusedInWords(
      400,
      "employeeId ve director parametreleri gereklidir / employeeId and director are required",
    );
  }
  const noAccess = "Bu çalışanı güncelleme yetkiniz yok / You cannot update this employee";
  const scope = await ensureEmployeeScope(req, { ...TEXTS, id, noAccess });
  if (scope instanceof Refused) return scope;
  const { employee, company } = scope;
  // The path has no company id, so the transfer lock middleware didn't check this request.
  if (await isCompanyLocked(company.id)) return refused(423, COMPANY_TRANSFERRING);
  if (!hasDirectorData(employee)) return refusedInWords(400, NOT_A_DIRECTOR);

  // directorInput works on this copy, so input that it refuses never reaches the loaded employee.
  // Spreading a missing director gives an empty object.
  const changed = { ...employee.toObject().director };
  const refusal = directorInput(sent, changed);
  if (refusal) return refusal;
  // Each field is set by its own path, since replacing director as a whole would drop whatever
  // FIELDS doesn't list. An undefined value is skipped, so it can't clear a stored one.
  for (const field of FIELDS) {
    if (changed[field] !== undefined) employee.set(`director.${field}`, changed[field]);
  }
  // The check comes after the fields are set because it has to judge the employee as they would be
  // saved. On a conflict the changes exist only in memory and are dropped with the document.
  const conflict = pensionPayeeConflict(employee);
  if (conflict) {
    return pensionRefused("PENSION_PAYEE_CONFLICT", conflict);
  }
  // Without a successful save there is no audit entry and no success answer. CHANGED goes back to
  // untilUnchanged instead.
  if (!(await saveIfUnchanged(employee))) return CHANGED;

  // Read from the document after the save, so that the audit entry and the answer show the
  // resulting values and not the raw input.
  const { director } = employee.toObject();
  const action = "employee.director-settings.updated";
  await _empAudit({ req, action, employee, company, meta: { director } });
  const { _id, firstName, lastName } = employee;
  return res.json({
    success: true,
    message: "Director ayarları güncellendi / Director settings updated",
    data: { employee: { _id, firstName, lastName }, director },
  });
}

/**
 * The whole attempt is passed as a function, so that each run loads the employee again. Repeating
 * only the save would work on a stale document.
 */
export const updateDirectorSettings = routeHandler<typeof employeePensionsApi.setDirector>(
  "employeeController updateDirectorSettings",
  (req, res) => untilUnchanged(() => answerChange(req, res)),
);

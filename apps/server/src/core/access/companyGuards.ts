/** The company access rule as middleware, for routes with `:companyId` and `:employeeId`. */
import type { RequestHandler, Response } from "express";
import { refusedInWords } from "../../platform/requests/refused.ts";
import { logFor } from "../../platform/log.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { checkCompanyAccess as mayUse, getUserType } from "./companyAccess.ts";
import { callerId } from "./signedInRequest.ts";

const log = logFor("access");

/**
 * The cause goes only to the log, and the client gets a general 500. Both guards return straight
 * after this call, so a failed check never reaches `next()`.
 */
function answerFailure(res: Response, text: string, error: unknown): void {
  log.error(text, error);
  refusedInWords(500, "Erişim kontrolü sırasında hata oluştu").send(res);
}

/** Sets `req.company` from `:companyId` if the caller may use that company. */
export const checkCompanyAccess: RequestHandler = async (req, res, next) => {
  try {
    // An id that can't be cast to a record id rejects here, and the `catch` answers it with 500.
    // The 404 below means a well-formed id without a company.
    const company = await Companies.findById(req.params["companyId"]);
    if (!company) return void refusedInWords(404, "Şirket bulunamadı").send(res);
    const caller = await getUserType(callerId(req));
    if (!caller) return void refusedInWords(401, "Kullanıcı bulunamadı").send(res);
    if (!mayUse(company, caller.user._id, caller.userType)) {
      return void refusedInWords(403, "Bu şirkete erişim yetkiniz yok").send(res);
    }
    req.company = company;
  } catch (error) {
    return answerFailure(res, "Company access check error:", error);
  }
  // Reached only when the company exists and the caller may use it, since each other path has
  // returned by now.
  next();
};

/** Use after `checkCompanyAccess`. Sets `req.employee` from `:employeeId` if they belong to the company. */
export const checkEmployeeAccess: RequestHandler = async (req, res, next) => {
  const { companyId, employeeId } = req.params;
  try {
    // `checkCompanyAccess` has approved this same `companyId`, so matching both ids is enough. An
    // employee of another company gets the same 403 as one who doesn't exist.
    const employee = await Employees.findOne({ _id: employeeId, companyId });
    if (!employee) return void refusedInWords(403, "Bu çalışana erişim yetkiniz yok").send(res);
    req.employee = employee;
  } catch (error) {
    return answerFailure(res, "Employee access check error:", error);
  }
  next();
};

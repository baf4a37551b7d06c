/** The company access rule as middleware, for routes with `:companyId` and `:employeeId`. */
import type { RequestHandler, Response } from "express";
import { refuseInWords } from "../../platform/requests/answers.ts";
import { logFor } from "../../platform/log.ts";
import { Companies } from "../../records/workforce/companies.ts";
import { Employees } from "../../records/workforce/employees.ts";
import { checkCompanyAccess as mayUse, getUserType } from "./companyAccess.ts";
import { callerId } from "./signedInRequest.ts";

const log = logFor("access");

function answerFailure(res: Response, text: string, error: unknown): void {
  log.error(text, error);
  refuseInWords(res, 500, "Erişim kontrolü sırasında hata oluştu");
}

/** Sets `req.company` from `:companyId` if the caller may use that company. */
export const checkCompanyAccess: RequestHandler = async (req, res, next) => {
  try {
    const company = await Companies.findById(req.params["companyId"]);
    if (!company) return void refuseInWords(res, 404, "Şirket bulunamadı");
    const caller = await getUserType(callerId(req));
    if (!caller) return void refuseInWords(res, 401, "Kullanıcı bulunamadı");
    if (!mayUse(company, caller.user._id, caller.userType)) {
      return void refuseInWords(res, 403, "Bu şirkete erişim yetkiniz yok");
    }
    req.company = company;
  } catch (error) {
    return answerFailure(res, "Company access check error:", error);
  }
  next();
};

/** Use after `checkCompanyAccess`. Sets `req.employee` from `:employeeId` if they belong to the company. */
export const checkEmployeeAccess: RequestHandler = async (req, res, next) => {
  const { companyId, employeeId } = req.params;
  try {
    const employee = await Employees.findOne({ _id: employeeId, companyId });
    if (!employee) return void refuseInWords(res, 403, "Bu çalışana erişim yetkiniz yok");
    req.employee = employee;
  } catch (error) {
    return answerFailure(res, "Employee access check error:", error);
  }
  next();
};

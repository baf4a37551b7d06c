/** The wrapper for handlers of one company: loads the company and checks access. */
import type { Route } from "@quorvex/contracts/api/route";
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request } from "express";
import mongoose, { type QueryFilter } from "mongoose";
import {
  buildCompanyScopeFilter,
  type Caller,
  checkCompanyAccess,
  getUserType,
} from "../../core/access/companyAccess.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { refusedInWords } from "../../platform/requests/refused.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
  type RouteHandler,
} from "../../platform/requests/routes.ts";
import { Companies, type Company, type CompanyRecord } from "../../records/workforce/companies.ts";

/**
 * Handlers loaded with this answer 404 for a deactivated company, so it has to be reactivated
 * before it can be edited.
 */
export const ACTIVE: QueryFilter<Company> = { status: "active" };
/** Matches active and deactivated (reversible) companies, but not removed ones. */
export const PRESENT: QueryFilter<Company> = {
  $or: [ACTIVE, { status: "inactive", disabledAt: { $ne: null } }],
};

/**
 * Answered both when the company isn't found at the start and when it has stopped matching by the
 * time of the save.
 */
export const NO_COMPANY = "Aktif şirket bulunamadı";
export const NO_ACCOUNT = "Kullanıcı bulunamadı";

/** The not-found refusal with a code, used by the newer handlers. */
export const COMPANY_NOT_FOUND: Refusal = {
  code: "COMPANY_NOT_FOUND",
  tr: "Şirket bulunamadı",
  en: "Company not found",
};

/**
 * What a handler receives once the company is loaded and access is checked. The caller is passed
 * along so that the handler needn't look up the account again.
 */
export interface CompanyRequest<R extends Route> {
  req: RouteRequest<R>;
  res: RouteResponse<R>;
  company: CompanyRecord;
  caller: Caller;
}

/** For `/:companyId`. The handler's save succeeds only if the company still matches `state`. */
export function forCompany<R extends Route>(
  name: string,
  state: QueryFilter<Company>,
  answer: (request: CompanyRequest<R>) => Promise<unknown>,
): RouteHandler<R> {
  return routeHandler<R>(`companiesController ${name}`, async (req, res) => {
    const { companyId }: Request["params"] = req.params;
    const company = await Companies.findOne({ _id: companyId, ...state });
    if (!company) return refusedInWords(404, NO_COMPANY);
    // Looked up after the company, so a company that doesn't match the state answers 404 to
    // anyone; 403 is given only for one that does.
    const caller = await getUserType(callerId(req));
    if (!caller) return refusedInWords(404, NO_ACCOUNT);
    const { user, userType } = caller;
    if (!checkCompanyAccess(company, user._id, userType)) {
      return refusedInWords(403, "Bu şirkete erişim yetkiniz yok");
    }
    // Mongoose adds these conditions to the filter of the save. The status is the one read at
    // loading, so a handler may set a new status and still match. If another request deactivates
    // an active company in between, the update matches nothing and Mongoose throws
    // DocumentNotFoundError. The scope filter does the same for access lost in the meantime.
    company.$where = { status: company.status, ...buildCompanyScopeFilter(user._id, userType) };
    try {
      // The await is needed: a promise returned without it would reject outside this try, and the
      // catch below would never see the error.
      return await answer({ req, res, company, caller });
    } catch (error) {
      if (!(error instanceof mongoose.Error.DocumentNotFoundError)) throw error;
      return refusedInWords(404, NO_COMPANY);
    }
  });
}

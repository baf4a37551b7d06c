/** `/eps`: the EPS settings of a company, and its Employer Payment Summaries. */
import { type RequestParamHandler, Router } from "express";
import { requireClientRev } from "../../core/access/clientRevision.ts";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { refuse } from "../../platform/answers.ts";
import { isRecordId } from "../../platform/recordId.ts";
import { NOT_FOUND } from "./epsRefusals.ts";
import { getSettings, putSettings } from "./settings/settingsController.ts";
import * as eps from "./submissions/epsController.ts";
import { pollStatus, resolveStuck, submit } from "./submissions/sendingController.ts";

const requireEpsId: RequestParamHandler = (_req, res, next, id) => {
  if (isRecordId(id)) next();
  else refuse(res, 404, NOT_FOUND);
};

const ofCompany = Router();
ofCompany.param("epsId", requireEpsId);
ofCompany.route("/settings").get(getSettings).put(putSettings);
ofCompany.post("/preview", requireClientRev, eps.preview);
ofCompany.route("/").get(eps.list).post(requireClientRev, eps.create);
ofCompany.route("/:epsId").get(eps.getOne).delete(eps.remove);
ofCompany.post("/:epsId/revalidate", requireClientRev, eps.revalidate);
ofCompany.post("/:epsId/submit", requireClientRev, submit);
ofCompany.post("/:epsId/poll-status", pollStatus);
ofCompany.post("/:epsId/resolve-stuck", resolveStuck);

export const epsRoutes = Router();
epsRoutes.use("/company/:companyId", validateCompanyId, checkCompanyAccess, ofCompany);

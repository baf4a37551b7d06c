/** `/eps`: the EPS settings of a company, and its Employer Payment Summaries. */
import { epsApi } from "@quorvex/contracts/api/eps";
import type { RequestParamHandler } from "express";
import { requireClientRev } from "../../core/access/clientRevision.ts";
import { checkCompanyAccess } from "../../core/access/companyGuards.ts";
import { validateCompanyId } from "../../core/access/inputGuards.ts";
import { refused } from "../../platform/requests/refused.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { featureRouter } from "../../platform/requests/routes.ts";
import { NOT_FOUND } from "./epsRefusals.ts";
import { getSettings, putSettings } from "./settings/settingsController.ts";
import * as eps from "./submissions/epsController.ts";
import { pollStatus, resolveStuck, submit } from "./submissions/sendingController.ts";

/**
 * Stops a malformed id with 404 before the handler, which can then rely on its form.
 */
const requireEpsId: RequestParamHandler = (_req, res, next, id) => {
  if (isRecordId(id)) next();
  else refused(404, NOT_FOUND).send(res);
};

export const epsRoutes = featureRouter("/eps");
// Express runs middleware in the order of registration, so both guards have to stand before the
// routes under this path, and the id is validated before access to the company is checked.
epsRoutes.use("/company/:companyId", validateCompanyId, checkCompanyAccess);
epsRoutes.param("epsId", requireEpsId);
epsRoutes.serve(epsApi.getSettings, getSettings);
epsRoutes.serve(epsApi.putSettings, putSettings);
// The client revision is required for preview, create, revalidate and submit. The guard precedes
// the handler so that it can stop the request.
epsRoutes.serve(epsApi.preview, requireClientRev, eps.preview);
epsRoutes.serve(epsApi.list, eps.list);
epsRoutes.serve(epsApi.create, requireClientRev, eps.create);
epsRoutes.serve(epsApi.get, eps.getOne);
epsRoutes.serve(epsApi.remove, eps.remove);
epsRoutes.serve(epsApi.revalidate, requireClientRev, eps.revalidate);
epsRoutes.serve(epsApi.submit, requireClientRev, submit);
epsRoutes.serve(epsApi.pollStatus, pollStatus);
epsRoutes.serve(epsApi.resolveStuck, resolveStuck);

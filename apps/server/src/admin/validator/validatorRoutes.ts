/**
 * The FPS and the EPS validator: the same routes over different schema sets. They aren't audited, but for a tax
 * year that follows its schema.
 */
import {
  epsValidatorApi,
  fpsValidatorApi,
  type ValidatorApi as Api,
} from "@quorvex/contracts/api/admin/validator";
import type { Request, Router } from "express";
import type { MessageKind } from "../../hmrc/govtalk/hmrcService.ts";
import { type AlignedYear, deleteSchema, upsertSchema } from "../../hmrc/govtalk/schemaReleases.ts";
import { listVersions } from "../../hmrc/govtalk/schemaSets.ts";
import { CodedError } from "../../platform/codedError.ts";
import type { Responder } from "../../platform/requests/routes.ts";
import { audit } from "../audit/auditWriter.ts";
import { adminOrAbove, callerOf, guardedRouter, superAdminOnly } from "../auth/guards.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { fpsLimiter } from "../pipeline/rateLimiter.ts";
import { validateSubmission } from "./validateSubmission.ts";

/**
 * Meant for the catch of a schema upload: a CodedError becomes a bad request with the same message
 * and code, and anything else is thrown on unchanged. As it returns never, the awaited value keeps
 * the type of the successful result.
 */
function rethrowAsApiError(error: unknown): never {
  throw error instanceof CodedError ? ApiError.badRequest(error.message, error.code) : error;
}

/**
 * Audits the tax year that a schema change has altered and returns the namespace version the year
 * has afterwards. Without such a year it writes no audit entry and returns null. The entry is
 * awaited, so the response goes out only after it.
 */
async function followedVersion(req: Request, year: AlignedYear): Promise<number | null> {
  if (!year) return null;
  const { before, after } = year;
  await audit(req, {
    action: "update",
    entity: "TaxYearConfig",
    entityId: after._id,
    before,
    after,
  });
  return after.rtiNamespaceVersion;
}

/**
 * The kind selects the schema set in each call and the api gives the paths and types, so both must
 * stand for the same message.
 */
function validatorRoutes(kind: MessageKind, api: Api): Router {
  // Serves two routes, versions and listSchemas, which is why it is wrapped in adminHandler only
  // where each is registered.
  const list: Responder<Api["versions"]> = async (_req, res) => ok(res, await listVersions(kind));
  const validate = adminHandler<Api["validate"]>(async ({ body }, res) => {
    ok(res, await validateSubmission(kind, body.xml, body.taxYear));
  });
  const upload = adminHandler<Api["upsertSchema"]>(async (req, res) => {
    const { taxYear, rim, xsd, xslt } = req.body;
    const storing = upsertSchema(kind, { taxYear, rim, xsd, xslt }, callerOf(req)._id);
    // Takes alignedYear out of the result, so that the client gets only the year's version and not
    // its records before and after.
    const { alignedYear, ...stored } = await storing.catch(rethrowAsApiError);
    ok(res, { ...stored, yearVersion: await followedVersion(req, alignedYear) });
  });
  const remove = adminHandler<Api["removeSchema"]>(async (req, res) => {
    const { alignedYear, ...removal } = await deleteSchema(kind, req.params.taxYear);
    ok(res, { ...removal, yearVersion: await followedVersion(req, alignedYear) });
  });

  const router = guardedRouter(api.validate.path, adminOrAbove);
  router.serve(api.versions, adminHandler<Api["versions"]>(list));
  router.serve(api.validate, fpsLimiter, validate);
  router.serve(api.listSchemas, adminHandler<Api["listSchemas"]>(list));
  // The limiter runs ahead of the role check, so refused uploads pass through it too.
  router.serve(api.upsertSchema, fpsLimiter, superAdminOnly, upload);
  router.serve(api.removeSchema, superAdminOnly, remove);
  return router;
}

export const fpsValidatorRoutes = (): Router => validatorRoutes("FPS", fpsValidatorApi);
export const epsValidatorRoutes = (): Router => validatorRoutes("EPS", epsValidatorApi);

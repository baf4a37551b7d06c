/** The previous agent's read-only archive of companies that have moved away. */
import { companyArchiveApi as api } from "@quorvex/contracts/api/companyArchive";
import type { Route } from "@quorvex/contracts/api/route";
import type { Request } from "express";
import { refused } from "../../platform/requests/refused.ts";
import {
  featureRouter,
  type RouteData,
  type RouteRequest,
} from "../../platform/requests/routes.ts";
import {
  actorHandler,
  type ErrorFrame,
  SERVER_ERROR_TEXT,
  unauthorized,
} from "../shared/handlers.ts";
import type { Actor } from "../shared/actors.ts";
import { accessFor, ArchiveError, list, summaryOf } from "./access.ts";
import { employees, payrolls, submissions } from "./records.ts";

const READ_ONLY = {
  code: "ARCHIVE_READ_ONLY",
  tr: "Arşiv salt okunur",
  en: "The archive is read only",
};

/**
 * All routes of the archive share this frame, so their refusals have one shape.
 */
const FRAME: ErrorFrame = {
  tag: "companyArchive",
  // An `ArchiveError` already has the status, code and public text of its answer. Other errors are
  // passed on with the archive's own code for a forbidden request.
  refusalOf: (error) =>
    error instanceof ArchiveError ? error : unauthorized(error, "ARCHIVE_FORBIDDEN"),
  serverError: { code: "ARCHIVE_SERVER_ERROR", publicText: SERVER_ERROR_TEXT },
};

export const archiveRoutes = featureRouter("/company-archive");

/**
 * The route's type also types the reader, so a reader whose data differs from the contract doesn't
 * compile.
 */
function serve<R extends Route>(
  route: R,
  read: (actor: Actor, req: RouteRequest<R>) => Promise<RouteData<R>>,
): void {
  archiveRoutes.serve(route, actorHandler<R>(FRAME, read));
}

/**
 * The company routes get their windows here, so the access check and the audit entry come before
 * any record is read.
 */
const windowsOf = (actor: Actor, req: Request) => accessFor(actor, req.params["companyId"], req);

// There is no company to check here: `list` tests for the Owner itself and writes no audit entry.
serve(api.list, list);
serve(api.summary, async (actor, req) => summaryOf(await windowsOf(actor, req)));
serve(api.employees, async (actor, req) => employees(await windowsOf(actor, req)));
serve(api.payrolls, async (actor, req) => payrolls(await windowsOf(actor, req), req.query));
serve(api.submissions, async (actor, req) => submissions(await windowsOf(actor, req)));
// Must stay last, as it answers whatever no route above has answered, such as a DELETE.
archiveRoutes.use((_req, res) => refused(405, READ_ONLY).send(res));

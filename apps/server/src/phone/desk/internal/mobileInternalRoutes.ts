/** `/internal/mobile`: what the mobile API can't do under its restricted database user. */
import { mobileInternalApi } from "@quorvex/contracts/api/mobileInternal";
import type { Request } from "express";
import { loopbackOnly, perMinuteLimit } from "../../../core/access/internalGuards.ts";
import { sharedSecretAuth } from "../../../core/access/sharedSecret.ts";
import { type FeatureRouter, featureRouter } from "../../../platform/requests/routes.ts";
import { settings } from "../../../platform/settings.ts";
import { type DirectorOperations, directorTransfer } from "./directorTransfer.ts";
import { documentPdf, renderGrant } from "./documents.ts";
import { fileComplete, fileDownload, filePresign } from "./files.ts";
import { letterDownload } from "./letters.ts";

/** Without a key, all phones together use up the limit. */
function limit(group: "PDF" | "FILE" | "TRANSFER", keyOf?: (req: Request) => string) {
  // The limit is passed as a function, not as a number, so a changed setting counts without
  // building the routes again.
  const max = () => settings()[`MOBILE_INTERNAL_${group}_MAX`];
  return perMinuteLimit("MOBILE_RATE_LIMITED", max, keyOf);
}

/**
 * This runs before a handler has checked the body, so it must accept anything. A missing body or
 * company becomes the text "undefined", and all such requests share one count.
 */
const companyIn = ({ body }: Request): string =>
  String((body as { companyId?: unknown } | undefined)?.companyId);

export function mobileInternalRoutes(director: DirectorOperations): FeatureRouter {
  const routes = featureRouter("/internal/mobile");
  // Both guards come before the routes, so a refused caller doesn't use up a company's limit.
  routes.use(
    loopbackOnly("MOBILE_INTERNAL_FORBIDDEN"),
    sharedSecretAuth("MOBILE_INTERNAL_SECRET", { label: "mobile-service" }),
  );

  // One limiter serves three routes, so PDFs, render grants and letters of a company count
  // together. A `limit` call for each route would give each a count of its own.
  const documentLimit = limit("PDF", companyIn);
  routes.serve(mobileInternalApi.documentPdf, documentLimit, documentPdf);
  routes.serve(mobileInternalApi.renderGrant, documentLimit, renderGrant);
  routes.serve(mobileInternalApi.letterDownload, documentLimit, letterDownload);

  // An upload takes two requests from this count, presign and completion; the bytes go straight to
  // the object store.
  const fileLimit = limit("FILE", companyIn);
  routes.serve(mobileInternalApi.filePresign, fileLimit, filePresign);
  routes.serve(mobileInternalApi.fileComplete, fileLimit, fileComplete);
  routes.serve(mobileInternalApi.fileDownload, fileLimit, fileDownload);

  routes.serve(mobileInternalApi.transfer, limit("TRANSFER"), directorTransfer(director));
  return routes;
}

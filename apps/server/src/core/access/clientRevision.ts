/** Sends desktops that are too old for this API a request to update, once operators have set a minimum. */
import type { Request, RequestHandler, Response } from "express";
import { refuse } from "../../platform/answers.ts";
import { settings } from "../../platform/settings.ts";

/** A revision's leading digits: 13.9 and "13abc" are 13. */
export function readRevision(text: string): number | undefined {
  const revision = Number.parseInt(text, 10);
  return Number.isNaN(revision) ? undefined : revision;
}

/** `MIN_CLIENT_REV`: the lowest revision that is served; 0 while the gate is open. */
export function minClientRev(): number {
  return Math.max(0, readRevision(settings().MIN_CLIENT_REV) ?? 0);
}

function isOutdated(revision: number): boolean {
  const lowest = minClientRev();
  return lowest > 0 && revision < lowest;
}

function refuseOutdated(res: Response): void {
  refuse(
    res,
    426,
    {
      code: "CLIENT_OUTDATED",
      tr: "Uygulamanızın sürümü eski. Lütfen Quorvex uygulamasını güncelleyin.",
      en: "Your Quorvex app is out of date. Please update it.",
    },
    { minClientRev: minClientRev() },
  );
}

function readHeaders(req: Request): void {
  const clientRev = readRevision(req.get("x-client-rev") ?? "");
  const clientVersion = req.get("x-client-version");
  if (clientRev !== undefined) req.clientRev = clientRev;
  if (clientVersion !== undefined) req.clientVersion = clientVersion;
}

/** On every request. Callers that state no revision are no desktops, or so old that they can't tell. */
export const clientVersion: RequestHandler = (req, res, next) => {
  readHeaders(req);
  if (req.clientRev !== undefined && isOutdated(req.clientRev)) refuseOutdated(res);
  else next();
};

/** On routes that change the figures of a pay run: there a caller without a revision counts as too old. */
export const requireClientRev: RequestHandler = (req, res, next) => {
  if (isOutdated(req.clientRev ?? 0)) refuseOutdated(res);
  else next();
};

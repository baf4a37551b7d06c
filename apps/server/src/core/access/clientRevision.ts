/** Answers 426 to desktops that are too old for this API, once operators have set `MIN_CLIENT_REV`. */
import { type Concession, CONCESSIONS } from "@quorvex/contracts/olderDesktops";
import type { Request, RequestHandler, Response } from "express";
import { refused } from "../../platform/requests/refused.ts";
import { settings } from "../../platform/settings.ts";

/** Reads the leading digits: "13.9" and "13abc" are both 13. */
export function readRevision(text: string): number | undefined {
  const revision = Number.parseInt(text, 10);
  return Number.isNaN(revision) ? undefined : revision;
}

/** The lowest revision that is served; 0 when `MIN_CLIENT_REV` isn't set. */
export function minClientRev(): number {
  return Math.max(0, readRevision(settings().MIN_CLIENT_REV) ?? 0);
}

function isOutdated(revision: number): boolean {
  const lowest = minClientRev();
  return lowest > 0 && revision < lowest;
}

export type Desktop = Pick<Request, "clientRev">;

/** A caller that states no revision needs no concession: it may not be a desktop. */
export function needs({ clientRev = Infinity }: Desktop, concession: Concession): boolean {
  return clientRev < CONCESSIONS[concession];
}

/**
 * Lists give our own desktop what it shows: it reads a record by its id before it edits it. Another program may save what
 * a list gave it, so it gets whole records.
 */
export function getsWholeRecords({ clientRev }: Desktop): boolean {
  return clientRev === undefined;
}

/** Also true for desktops that edit a record as its list gave it. */
export function mayEditFromList(desktop: Desktop): boolean {
  return getsWholeRecords(desktop) || needs(desktop, "editsFromList");
}

function refuseOutdated(res: Response): void {
  refused(
    426,
    {
      code: "CLIENT_OUTDATED",
      tr: "Uygulamanızın sürümü eski. Lütfen Quorvex uygulamasını güncelleyin.",
      en: "Your Quorvex app is out of date. Please update it.",
    },
    { minClientRev: minClientRev() },
  ).send(res);
}

function readHeaders(req: Request): void {
  const clientRev = readRevision(req.get("x-client-rev") ?? "");
  const clientVersion = req.get("x-client-version");
  if (clientRev !== undefined) req.clientRev = clientRev;
  if (clientVersion !== undefined) req.clientVersion = clientVersion;
}

/** Runs on every request. A caller that sends no revision passes: it may not be a desktop. */
export const clientVersion: RequestHandler = (req, res, next) => {
  readHeaders(req);
  if (req.clientRev !== undefined && isOutdated(req.clientRev)) refuseOutdated(res);
  else next();
};

/** For routes that change a pay run's figures: a caller without a revision counts as too old. */
export const requireClientRev: RequestHandler = (req, res, next) => {
  if (isOutdated(req.clientRev ?? 0)) refuseOutdated(res);
  else next();
};

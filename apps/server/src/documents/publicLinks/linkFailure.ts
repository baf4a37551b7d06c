import type { Response } from "express";
import { logFor } from "../../platform/log.ts";
import { refusedByCode } from "../../platform/requests/refused.ts";
import { LinkError } from "./linkError.ts";

/** Answers a `LinkError` unchanged. False for any other error. */
export function answeredLinkError(res: Response, error: unknown): boolean {
  if (!(error instanceof LinkError)) return false;
  const { status, code, message } = error;
  refusedByCode(status, code, { message }).send(res);
  return true;
}

/** How the link routes answer an error: with a code and, unless it is a `LinkError`, no message. */
export function answerLinkFailure(res: Response, error: unknown, tag: string): void {
  if (answeredLinkError(res, error)) return;
  logFor(tag).error("failed:", error);
  if (!res.headersSent) refusedByCode(500, "SERVER_ERROR").send(res);
}

/** The JSON error envelope: for refusals, and for unexpected errors. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Response } from "express";
import { wasTurnedAway } from "../limits/accountTaskLimit.ts";
import { messageOf } from "../log.ts";
import { BODY_REFUSALS, BodyFault } from "./bodies/bodyFault.ts";
import { MAX_SEARCH_LENGTH, SearchTooLong } from "../database/searchPattern.ts";
import { bothLanguages, type Refused, refused } from "./refused.ts";

export const SERVER_ERROR: Refusal = {
  code: "SERVER_ERROR",
  tr: "Sunucu hatası, lütfen tekrar deneyin.",
  en: "Server error, please try again.",
};
export const INVALID_ID: Refusal = {
  code: "INVALID_ID",
  tr: "Geçersiz kimlik.",
  en: "Invalid id.",
};
export const VALIDATION_FAILED: Refusal = {
  code: "VALIDATION_FAILED",
  tr: "Girilen bilgiler geçersiz.",
  en: "The data entered is not valid.",
};
const SANITISER_BUSY: Refusal = {
  code: "HTML_SANITIZE_BUSY",
  tr: "Sunucu meşgul, lütfen biraz sonra tekrar deneyin.",
  en: "The server is busy, please try again shortly.",
};

export const SEARCH_TOO_LONG: Refusal = {
  code: "SEARCH_TOO_LONG",
  tr: `Arama en fazla ${MAX_SEARCH_LENGTH} karakter olabilir.`,
  en: `A search can have at most ${MAX_SEARCH_LENGTH} characters.`,
};

export const SERVER_ERROR_MESSAGE = bothLanguages(SERVER_ERROR);

function errorNamed(err: unknown, name: string): err is { name: string } {
  return typeof err === "object" && err !== null && "name" in err && err.name === name;
}

export function isCastError(err: unknown): boolean {
  return errorNamed(err, "CastError");
}

export function isValidationError(err: unknown): boolean {
  return errorNamed(err, "ValidationError");
}

function failingFields(err: unknown): string[] {
  const { errors, path } = err as { errors?: unknown; path?: unknown };
  if (typeof errors === "object" && errors !== null) return Object.keys(errors);
  return typeof path === "string" ? [path] : [];
}

/** For a cast or validation error of a record: names the fields but not their values. */
export function invalidRecord(err: unknown): Refused {
  return refused(400, VALIDATION_FAILED, { fields: failingFields(err) });
}

/** Removes the rejected values from a validation error: they may be personal data or a password. */
function printable(err: unknown): unknown {
  if (!(err instanceof Error)) return err;
  const text = err.stack ?? err.message;
  return text.replace(err.message, () =>
    isValidationError(err) ? `invalid ${failingFields(err).join(", ")}` : messageOf(err),
  );
}

function logServerError(err: unknown, ctx: string | undefined): void {
  try {
    console.error(`[server-error]${ctx ? ` ${ctx}` : ""}:`, printable(err));
  } catch {
    // A failure to log must not prevent the response.
  }
}

/** What the caller is told if the request didn't fit in: its body, or its work at a busy time. */
export function requestFault(err: unknown): (typeof BODY_REFUSALS)[string] | undefined {
  if (wasTurnedAway(err)) return BODY_REFUSALS["server.busy"];
  return err instanceof BodyFault ? BODY_REFUSALS[err.type] : undefined;
}

/** Handles an unexpected error: logs the stack and sends the client a fixed message. */
export function sendServerError(res: Response, err: unknown, ctx?: string): Response {
  if (err instanceof SearchTooLong) return refused(400, SEARCH_TOO_LONG).send(res);
  const fault = requestFault(err);
  // Its client may have gone while the request waited for memory: that is no error of the server.
  if (fault) return res.headersSent ? res : refused(fault.status, fault.refusal).send(res);
  logServerError(err, ctx);
  if (res.headersSent) return res;
  if ((err as { code?: unknown } | null)?.code === SANITISER_BUSY.code) {
    return refused(503, SANITISER_BUSY).send(res);
  }
  if (isCastError(err)) return refused(400, INVALID_ID).send(res);
  if (isValidationError(err)) return invalidRecord(err).send(res);
  return refused(500, SERVER_ERROR).send(res);
}

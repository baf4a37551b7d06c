/** The one JSON form of every refusal, and the answer to an error that nobody foresaw. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { Request, RequestHandler, Response } from "express";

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
const NOT_AVAILABLE: Refusal = {
  code: "NOT_AVAILABLE",
  tr: "Bu özellik şu anda kullanılamıyor.",
  en: "This feature is not available.",
};

export function bothLanguages({ tr, en }: Pick<Refusal, "tr" | "en">): string {
  return `${tr} / ${en}`;
}

export const SERVER_ERROR_MESSAGE = bothLanguages(SERVER_ERROR);
export const INVALID_ID_MESSAGE = bothLanguages(INVALID_ID);
export const VALIDATION_MESSAGE = bothLanguages(VALIDATION_FAILED);

/** Answers a refusal; `extra` are the further keys that the route documents. */
export function refuse(
  res: Response,
  status: number,
  refusal: Refusal,
  extra: Readonly<Record<string, unknown>> = {},
): Response {
  const { code } = refusal;
  return res
    .status(status)
    .json({ success: false, code, message: bothLanguages(refusal), ...extra });
}

/** As `refuse`, for the families that give the languages apart: `message` Turkish, `messageEn` English. */
export function refuseApart(
  res: Response,
  status: number,
  { code, tr, en }: Refusal,
  extra: Readonly<Record<string, unknown>> = {},
): Response {
  return res.status(status).json({ success: false, code, message: tr, messageEn: en, ...extra });
}

/** As `refuse`, for one input field at fault, which the clients show beside the field. */
export function refuseField(
  res: Response,
  status: number,
  refusal: Refusal & { field: string },
  extra: Readonly<Record<string, unknown>> = {},
): Response {
  const { field, tr, en } = refusal;
  return refuse(res, status, refusal, { field, cat: "data", tr, en, ...extra });
}

/** The older refusals: a text alone, mostly Turkish, that clients show and never decide by. */
export function refuseInWords(res: Response, status: number, message: string): Response {
  return res.status(status).json({ success: false, message });
}

/** The answer of a route whose feature does not run here. */
export function answerNotAvailable(_req: unknown, res: Response): void {
  refuse(res, 503, NOT_AVAILABLE);
}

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
  const errors = (err as { errors?: unknown }).errors;
  return typeof errors === "object" && errors !== null ? Object.keys(errors) : [];
}

/** What a record refused is named without the value, which may be anybody's data or password. */
function printable(err: unknown): unknown {
  if (!(err instanceof Error)) return err;
  const text = err.stack ?? err.message;
  return isValidationError(err)
    ? text.replace(err.message, () => `invalid ${failingFields(err).join(", ")}`)
    : text;
}

function logServerError(err: unknown, ctx: string | undefined): void {
  try {
    console.error(`[server-error]${ctx ? ` ${ctx}` : ""}:`, printable(err));
  } catch {
    // An error that can't even be printed must not cost the caller its answer.
  }
}

/** Answers an error that the handler did not foresee: the stack goes to the log, a fixed text to the client. */
export function sendServerError(res: Response, err: unknown, ctx?: string): Response {
  logServerError(err, ctx);
  if (res.headersSent) return res;
  if ((err as { code?: unknown } | null)?.code === SANITISER_BUSY.code) {
    return refuse(res, 503, SANITISER_BUSY);
  }
  if (isCastError(err)) return refuse(res, 400, INVALID_ID);
  if (isValidationError(err)) {
    return refuse(res, 400, VALIDATION_FAILED, { fields: failingFields(err) });
  }
  return refuse(res, 500, SERVER_ERROR);
}

/** A handler whose unforeseen errors are logged under its name and answered. */
export function handler(
  name: string,
  answer: (req: Request, res: Response) => Promise<unknown>,
): RequestHandler {
  return async (req, res) => {
    try {
      await answer(req, res);
    } catch (error) {
      sendServerError(res, error, name);
    }
  };
}

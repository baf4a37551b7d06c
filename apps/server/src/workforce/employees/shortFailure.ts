/** The frame of handlers whose clients know a short text for an error that nobody foresaw. */
import type { Request, RequestHandler, Response } from "express";
import { isCastError, isValidationError, sendServerError } from "../../platform/answers.ts";

const SERVER_ERROR_TEXT = "Sunucu hatası / Server error";

/** What the request itself got wrong, such as a malformed id, is answered as everywhere. */
export function withShortFailure(
  name: string,
  answer: (req: Request, res: Response) => Promise<unknown>,
  failure: Readonly<Record<string, unknown>> = { success: false, message: SERVER_ERROR_TEXT },
): RequestHandler {
  return async (req, res) => {
    try {
      await answer(req, res);
    } catch (error) {
      if (isCastError(error) || isValidationError(error)) {
        sendServerError(res, error, name);
        return;
      }
      console.error(`[${name}]`, error instanceof Error ? error.stack : error);
      if (!res.headersSent) res.status(500).json(failure);
    }
  };
}

/** What the routes that send mail share: the per-user rate limit and the error responses. */
import type { MailErrorBody } from "@quorvex/contracts/api/emails";
import type { Route } from "@quorvex/contracts/api/route";
import type { RequestHandler, Response } from "express";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { createAdvancedRateLimit } from "../../core/access/rateLimits.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { DeliveryError } from "../../core/mail/mailError.ts";
import { sendServerError } from "../../platform/requests/answers.ts";
import { refused, refusedByCode, refusedInWords } from "../../platform/requests/refused.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { codeOf, logFor, messageOf } from "../../platform/log.ts";
import { type Responder, type RouteHandler, routeHandler } from "../../platform/requests/routes.ts";
import { settings } from "../../platform/settings.ts";

/** Runs before the handler, so a refused request creates no link and no PDF. */
export function createSendLimiter(name: string): RequestHandler {
  return createAdvancedRateLimit({
    windowMs: 60_000,
    // A function, because `sendLimiter` is built when this module loads. The tests change the
    // setting after that and expect the new limit to apply.
    max: () => settings().MAIL_USER_PER_MINUTE,
    code: "MAIL_RATE_LIMIT",
    message:
      "Çok fazla e-posta gönderdiniz; bir dakika sonra yeniden deneyin / You are sending e-mails too quickly; try again in a minute",
    store: new MongoRateStore(name),
    keyOf: callerId,
  });
}

export const sendLimiter = createSendLimiter("mail");

/**
 * Turns whatever a mail handler throws into a response. The order of the checks matters: the two
 * sanitiser codes are taken out first, and the general rules handle the rest.
 */
function handleEmailError(res: Response, error: unknown, label: string): unknown {
  if (codeOf(error) === "HTML_SANITIZE_BUSY") return sendServerError(res, error, label);
  // Only the code of a `CodedError` is logged, not its message. Other errors have no such code, so
  // their message is logged.
  logFor(label).error(`error: ${error instanceof CodedError ? error.code : messageOf(error)}`);
  if (codeOf(error) === HTML_TOO_COMPLEX.code) return refused(400, HTML_TOO_COMPLEX).send(res);
  // An error without a code class or without a status gets a fixed text, so its own message stays
  // in the log and doesn't reach the user.
  if (!(error instanceof CodedError) || !error.status) {
    return refusedInWords(500, "Sunucu hatası / Server error").send(res);
  }
  // A failed delivery also names its outbox row, which is the id that a later retry needs. For
  // other errors the spread of `false` adds no fields.
  const more: Omit<MailErrorBody, "success" | "code"> = {
    message: error.message,
    ...(error instanceof DeliveryError && { outboxId: error.outboxId, smtpCode: error.smtpCode }),
  };
  return refusedByCode(error.status, error.code, more).send(res);
}

/** A handler that answers a thrown `CodedError` with its status, code and message. */
export function mailHandler<R extends Route>(
  label: string,
  respond: Responder<R>,
): RouteHandler<R> {
  return routeHandler<R>(label, respond, handleEmailError);
}

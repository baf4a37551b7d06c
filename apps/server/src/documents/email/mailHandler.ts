/** What the routes that send mail share: the per-user rate limit and the error responses. */
import type { MailErrorBody } from "@quorvex/contracts/api/emails";
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { createAdvancedRateLimit } from "../../core/access/rateLimits.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { DeliveryError } from "../../core/mail/mailError.ts";
import { refuse, refuseInWords, sendServerError } from "../../platform/requests/answers.ts";
import { CodedError } from "../../platform/codedError.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { codeOf, logFor, messageOf } from "../../platform/log.ts";
import type { Responder, RouteHandler } from "../../platform/requests/routes.ts";
import { settings } from "../../platform/settings.ts";
import { refusingHandler } from "../../core/access/refusingHandlers.ts";

/** Runs before the handler, so a refused request creates no link and no PDF. */
export const sendLimiter = createAdvancedRateLimit({
  windowMs: 60_000,
  max: () => settings().MAIL_USER_PER_MINUTE,
  code: "MAIL_RATE_LIMIT",
  message:
    "Çok fazla e-posta gönderdiniz; bir dakika sonra yeniden deneyin / You are sending e-mails too quickly; try again in a minute",
  store: new MongoRateStore("mail"),
  keyOf: callerId,
});

function handleEmailError(res: Response, error: unknown, label: string): unknown {
  if (codeOf(error) === "HTML_SANITIZE_BUSY") return sendServerError(res, error, label);
  logFor(label).error(`error: ${error instanceof CodedError ? error.code : messageOf(error)}`);
  if (codeOf(error) === HTML_TOO_COMPLEX.code) return refuse(res, 400, HTML_TOO_COMPLEX);
  if (!(error instanceof CodedError) || !error.status) {
    return refuseInWords(res, 500, "Sunucu hatası / Server error");
  }
  const body: MailErrorBody = {
    success: false,
    code: error.code,
    message: error.message,
    ...(error instanceof DeliveryError && { outboxId: error.outboxId, smtpCode: error.smtpCode }),
  };
  return res.status(error.status).json(body);
}

/** A `refusingHandler` that answers a thrown `CodedError` with its status, code and message. */
export function mailHandler<R extends Route>(
  label: string,
  respond: Responder<R>,
): RouteHandler<R> {
  return refusingHandler<R>(label, respond, handleEmailError);
}

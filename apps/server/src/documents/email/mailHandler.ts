/** What the routes that send mail share: the per-user rate limit and the error responses. */
import type { MailErrorBody } from "@quorvex/contracts/api/emails";
import type { Route } from "@quorvex/contracts/api/route";
import type { Response } from "express";
import { MongoRateStore } from "../../core/access/mongoRateStore.ts";
import { createAdvancedRateLimit } from "../../core/access/rateLimits.ts";
import { callerId } from "../../core/access/signedInRequest.ts";
import { DeliveryError } from "../../core/mail/mailError.ts";
import { refuseInWords } from "../../platform/answers.ts";
import { CodedError } from "../../platform/codedError.ts";
import { logFor, messageOf } from "../../platform/log.ts";
import { type Responder, routeHandler, type RouteHandler } from "../../platform/routes.ts";
import { settings } from "../../platform/settings.ts";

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

function handleEmailError(res: Response, error: unknown, label: string): void {
  logFor(label).error(`error: ${error instanceof CodedError ? error.code : messageOf(error)}`);
  if (!(error instanceof CodedError) || !error.status) {
    refuseInWords(res, 500, "Sunucu hatası / Server error");
    return;
  }
  const body: MailErrorBody = {
    success: false,
    code: error.code,
    message: error.message,
    ...(error instanceof DeliveryError && { outboxId: error.outboxId, smtpCode: error.smtpCode }),
  };
  res.status(error.status).json(body);
}

/** A `routeHandler` that answers a thrown `CodedError` with its status, code and message. */
export function mailHandler<R extends Route>(
  label: string,
  respond: Responder<R>,
): RouteHandler<R> {
  return routeHandler<R>(label, respond, handleEmailError);
}

/** Password reset and e-mail confirmation, forwarded to the main API. */
import { documentSiteApi } from "@quorvex/contracts/api/documentSite";
import type { BodyOf, Route } from "@quorvex/contracts/api/route";
import { ask } from "./bridge.ts";
import { getViewerContextFromHeaders } from "./viewer.ts";

const MAX_TOKEN_LENGTH = 200;

export interface AccountAnswer {
  status: number;
  body: { success?: boolean; valid?: boolean; code?: string };
}

export type ResetAnswer = AccountAnswer;
export type VerifyAnswer = AccountAnswer;

/** Passes on three fields only: the main API's messages never reach the browser. */
async function forward<R extends Route>(route: R, payload: BodyOf<R>, headers: Headers) {
  // `ask` turns an unconfigured or unreachable API into a 503 or 502 with a code, so no exception
  // needs catching here.
  const { status, body } = await ask(route, payload, getViewerContextFromHeaders(headers, "en"));
  // The cast checks nothing: a field that the API left out is simply undefined.
  const { success, valid, code } = body as AccountAnswer["body"];
  return { status, body: { success, valid, code } };
}

/**
 * "check" sends the token alone, even if a password was given. "reset" without one sends an empty
 * string, so the caller must test the password first, as `passwordResetRoute` does.
 */
export function forwardReset(
  action: "check" | "reset",
  payload: { token: string; newPassword?: string },
  headers: Headers,
): Promise<ResetAnswer> {
  const { token, newPassword = "" } = payload;
  return action === "check"
    ? forward(documentSiteApi.checkResetToken, { token }, headers)
    : forward(documentSiteApi.resetPassword, { token, newPassword }, headers);
}

/**
 * Without an action the address is verified, not merely checked.
 */
export function forwardVerify(
  token: string,
  headers: Headers,
  action: "check" | "verify" = "verify",
): Promise<VerifyAnswer> {
  const route = action === "check" ? documentSiteApi.checkEmailToken : documentSiteApi.verifyEmail;
  return forward(route, { token }, headers);
}

/**
 * Tests the shape only: a string of 1 to 200 characters passes, and whether such a token exists is
 * for the main API to say.
 */
export function isAccountToken(value: unknown): value is string {
  return typeof value === "string" && value !== "" && value.length <= MAX_TOKEN_LENGTH;
}

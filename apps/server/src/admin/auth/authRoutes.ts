/*
 * Handles signing in, renewing tokens, signing out, reading one's own account and changing one's
 * own password. The refresh token goes to the browser only as a cookie, while the access token is
 * returned in the body. Sign-ins, failed ones included, and password changes are audited; renewals
 * and sign-outs are not.
 */
import { adminAuthApi as api } from "@quorvex/contracts/api/admin/auth";
import type { Router } from "express";
import { z } from "zod";
import { featureRouter } from "../../platform/requests/routes.ts";
import { audit, clientMeta } from "../audit/auditWriter.ts";
import { ApiError } from "../pipeline/ApiError.ts";
import { adminHandler, ok } from "../pipeline/apiResponse.ts";
import { authLimiter, refreshLimiter } from "../pipeline/rateLimiter.ts";
import { validate } from "../pipeline/validate.ts";
import { adminView, emailRule, passwordRule } from "./account.ts";
import { authenticate, callerOf } from "./guards.ts";
import { changePassword, login } from "./passwords.ts";
import { clearRefreshCookie, readRefreshCookie, setRefreshCookie } from "./refreshCookie.ts";
import { logout, refresh } from "./refreshTokens.ts";

/**
 * Validation runs before `login`, so a password that is too short neither counts towards the
 * lock-out nor leaves an audit row.
 */
const loginRules = z.object({ email: emailRule, password: passwordRule() });
const changePasswordRules = z.object({
  currentPassword: passwordRule("Current password"),
  newPassword: passwordRule("New password"),
});

const signIn = adminHandler<typeof api.login>(async (req, res) => {
  const { email, password } = validate(loginRules, { ...req.body });
  const row = { entity: "AdminUser", postedEmail: email };
  // Audits the failure and throws the same error again, so the client still gets the original
  // answer. `reason` is the code of an `ApiError`, such as BAD_CREDENTIALS, and null for other
  // errors.
  const session = await login(email, password, clientMeta(req)).catch(async (error: unknown) => {
    const reason = (error instanceof ApiError && error.code) || null;
    await audit(req, { ...row, action: "login_failed", after: { reason } });
    throw error;
  });
  setRefreshCookie(res, session.refreshToken);
  await audit(req, { ...row, action: "login", entityId: session.user._id });
  ok(res, { user: adminView(session.user), accessToken: session.accessToken });
});

/** A refusal leaves the cookie alone: after a lost race the browser already holds the winner's. */
const renew = adminHandler<typeof api.refresh>(async (req, res) => {
  const session = await refresh(readRefreshCookie(req), clientMeta(req));
  setRefreshCookie(res, session.refreshToken);
  ok(res, { user: adminView(session.user), accessToken: session.accessToken });
});

const signOut = adminHandler<typeof api.logout>(async (req, res) => {
  // Changes only the response; the token can still be read from the request on the next line.
  clearRefreshCookie(res);
  await logout(readRefreshCookie(req));
  ok(res, { message: "Logged out" });
});

/**
 * Uses the account that `authenticate` has just loaded, without a second query.
 */
const me = adminHandler<typeof api.me>((req, res) => ok(res, { user: adminView(callerOf(req)) }));

const changeOwnPassword = adminHandler<typeof api.changePassword>(async (req, res) => {
  const { currentPassword, newPassword } = validate(changePasswordRules, { ...req.body });
  const { _id } = callerOf(req);
  const tokens = await changePassword(_id, currentPassword, newPassword, clientMeta(req));
  // The change has also revoked the refresh token this browser held, so without the new cookie its
  // next renewal would fail.
  setRefreshCookie(res, tokens.refreshToken);
  await audit(req, { action: "update", entity: "AdminUser", entityId: _id });
  ok(res, { message: "Password changed", accessToken: tokens.accessToken });
});

export function authRoutes(): Router {
  // Not a `guardedRouter`: signing in, renewing and signing out must work without a valid access
  // token, so `authenticate` is named only on the two routes that need it.
  const router = featureRouter("/auth");
  router.serve(api.login, authLimiter, signIn);
  router.serve(api.refresh, refreshLimiter, renew);
  router.serve(api.logout, signOut);
  router.serve(api.me, authenticate, me);
  router.serve(api.changePassword, authenticate, changeOwnPassword);
  return router;
}

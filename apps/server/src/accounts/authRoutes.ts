/** `/auth`: registration, sign-in, passwords and the user's own profile. */
import { authApi } from "@quorvex/contracts/api/auth";
import { authMiddleware } from "../core/access/authMiddleware.ts";
import { requireStringFields } from "../core/access/inputGuards.ts";
import {
  emailVerifyLimiter,
  forgetTurnedAway,
  passwordForgotLimiter,
  passwordResetLimiter,
  signInLimiters,
} from "../core/access/rateLimits.ts";
import * as confirmation from "./emailVerification/confirmationController.ts";
import * as passwords from "./passwords/passwordController.ts";
import { getMe, updateProfile } from "./profile/profileController.ts";
import { register } from "./registration/registrationController.ts";
import { authControl, login, logout } from "./signIn/signInController.ts";
import { featureRouter } from "../platform/requests/routes.ts";

/** These fields are used in database filters, so each must be a non-empty string. */
const texts = (...names: string[]) => requireStringFields(names, names);

export const authRoutes = featureRouter("/auth");

authRoutes.serve(
  authApi.register,
  forgetTurnedAway,
  requireStringFields(["email", "companyEmail", "password", "type"]),
  register,
);
authRoutes.serve(authApi.login, ...signInLimiters, texts("email", "password"), login);

authRoutes.serve(authApi.me, authMiddleware, getMe);
authRoutes.serve(authApi.updateProfile, authMiddleware, updateProfile);
authRoutes.serve(authApi.checkToken, authMiddleware, authControl);
authRoutes.serve(authApi.logout, authMiddleware, logout);
authRoutes.serve(
  authApi.changePassword,
  authMiddleware,
  texts("currentPassword", "newPassword"),
  passwords.changeOwn,
);

authRoutes.serve(authApi.forgotPassword, passwordForgotLimiter, texts("email"), passwords.forgot);
authRoutes.serve(authApi.checkResetLink, passwordResetLimiter, texts("token"), passwords.check);
authRoutes.serve(
  authApi.resetPassword,
  passwordResetLimiter,
  texts("token", "newPassword"),
  passwords.reset,
);

authRoutes.serve(authApi.checkEmailLink, emailVerifyLimiter, texts("token"), confirmation.check);
authRoutes.serve(authApi.verifyEmail, emailVerifyLimiter, texts("token"), confirmation.verify);
authRoutes.serve(authApi.resendEmailLink, emailVerifyLimiter, texts("email"), confirmation.resend);

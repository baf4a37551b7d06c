/** `/auth`: everything that a person does about the own account, signed in or not. */
import { Router } from "express";
import { authMiddleware } from "../core/access/authMiddleware.ts";
import { requireStringFields } from "../core/access/inputGuards.ts";
import {
  emailVerifyLimiter,
  loginLimiter,
  passwordForgotLimiter,
  passwordResetLimiter,
} from "../core/access/rateLimits.ts";
import * as confirmation from "./emailVerification/confirmationController.ts";
import * as passwords from "./passwords/passwordController.ts";
import { getMe, updateProfile } from "./profile/profileController.ts";
import { register } from "./registration/registrationController.ts";
import { authControl, login, logout } from "./signIn/signInController.ts";

/** These reach database filters, so each has to be a text with something in it. */
const texts = (...names: string[]) => requireStringFields(names, names);

export const authRoutes = Router();

authRoutes.post(
  "/register",
  requireStringFields(["email", "companyEmail", "password", "type"]),
  register,
);
authRoutes.post("/login", loginLimiter, texts("email", "password"), login);

authRoutes.get("/me", authMiddleware, getMe);
authRoutes.put("/profile", authMiddleware, updateProfile);
authRoutes.get("/authcontrol", authMiddleware, authControl);
authRoutes.post("/logout", authMiddleware, logout);
authRoutes.put(
  "/password",
  authMiddleware,
  texts("currentPassword", "newPassword"),
  passwords.changeOwn,
);

authRoutes.post("/password/forgot", passwordForgotLimiter, texts("email"), passwords.forgot);
authRoutes.post("/password/reset/check", passwordResetLimiter, texts("token"), passwords.check);
authRoutes.post(
  "/password/reset",
  passwordResetLimiter,
  texts("token", "newPassword"),
  passwords.reset,
);

authRoutes.post("/email/verify/check", emailVerifyLimiter, texts("token"), confirmation.check);
authRoutes.post("/email/verify", emailVerifyLimiter, texts("token"), confirmation.verify);
authRoutes.post("/email/resend", emailVerifyLimiter, texts("email"), confirmation.resend);

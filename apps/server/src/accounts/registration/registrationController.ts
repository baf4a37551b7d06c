/*
 * Answers a registration request. The form, the password and the HMRC details are checked in that
 * order, and the first failure ends the request before `openAccount` can store anything. Whether
 * `openAccount` returns an account or null decides only which mail follows the answer, never the
 * answer itself.
 */
import type { authApi } from "@quorvex/contracts/api/auth";
import type { Refusal } from "@quorvex/contracts/refusal";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { afterAnswer } from "../../platform/afterAnswer.ts";
import { VALIDATION_FAILED } from "../../platform/requests/answers.ts";
import { refused, refusedField } from "../../platform/requests/refused.ts";
import { pingDatabase } from "../../platform/database/connection.ts";
import { logFor } from "../../platform/log.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { sendLink } from "../emailVerification/confirmationLinks.ts";
import { needs } from "../../core/access/clientRevision.ts";
import { checkPassword } from "../passwords/passwordPolicy.ts";
import { hmrcProblem, openAccount } from "./registration.ts";
import { registrationForm } from "./registrationForm.ts";
import { registerAgain } from "./takenAddress.ts";

const log = logFor("email-verify");

const VERIFY_MESSAGE: Refusal = {
  code: "EMAIL_NOT_VERIFIED",
  tr: "Hesabınız açıldı. Size gönderdiğimiz e-postadaki bağlantıyla adresinizi doğrulayın, sonra giriş yapın",
  en: "Your account has been created. Confirm your email address with the link we sent you, then sign in",
};

/** Prevents account enumeration: a taken address gets the same response as a new account. */
export const register = routeHandler<typeof authApi.register>("auth register", async (req, res) => {
  const password = textOf(req.body.password);
  // The desktop sends the sign-in address as `companyEmail`.
  const address = textOf(req.body.email || req.body.companyEmail)
    .trim()
    .toLowerCase();
  const read = registrationForm.safeParse({ ...req.body, email: address });
  if (!read.success) {
    const fields = read.error.issues.map(({ path }) => path.join("."));
    return refused(400, VALIDATION_FAILED, { fields });
  }
  const form = read.data;
  const checked = checkPassword(password, form);
  if (!checked.ok) return refused(400, checked);
  const problem = hmrcProblem(form);
  if (problem) return refusedField(400, problem);

  await pingDatabase();
  const account = await openAccount(form, password);
  // Must stay above the revision check: an old desktop is answered with 409, but its user needs
  // the mailed link too.
  afterAnswer(log, "link not sent:", () =>
    account ? sendLink(account, { req }) : registerAgain(address, password, { req }),
  );
  // The first desktops stated no revision.
  const desktop = { clientRev: req.clientRev ?? 0 };
  // Depends on the desktop alone, so a taken address and a new one get the same 409.
  if (needs(desktop, "signsInOnRegistering")) return refused(409, VERIFY_MESSAGE);
  return res.status(201).json({ status: "verify_email", email: address });
});

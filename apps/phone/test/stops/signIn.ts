/*
 * Lists the screens that lead to a signed-in session, most of them opened with nobody signed in.
 * Many states come from the address alone, such as the reason for a new sign-in or an unknown
 * challenge. The two invitation stops need a real token, so their path is a function that the tour
 * calls with the running app.
 */
import { button, field, type PhoneApp, pressKeys, shown } from "../app.ts";
import { type Office, officeOf } from "../office.ts";
import type { Stop } from "../stop.ts";

/**
 * Holds the promise rather than its result, so a second call shares the invitation even while the
 * first is still being made.
 */
let invited: ReturnType<Office["invite"]> | undefined;

/** The same one for every stop: inviting a person again ends the invitation before. */
const invitation = (prefix: string) => async (app: PhoneApp) => {
  invited ??= officeOf(app).then((office) => office.invite("Amara"));
  return prefix + (await invited).token;
};

export const stops: Stop[] = [
  {
    name: "sign in, after a password change without an answer",
    route: "(auth)/login",
    path: "/login?reason=password",
  },
  {
    name: "sign in, after a deletion without an answer",
    route: "(auth)/login",
    path: "/login?reason=deletion",
  },
  { name: "sign-in", route: "(auth)/login" },
  { name: "sign-in, session ended", route: "(auth)/login", path: "/login?reason=expired" },
  {
    name: "device code",
    route: "(auth)/device-code",
    path: "/device-code?challengeId=unknown&email=tom%40joinery.example",
    act: ({ page }) => pressKeys(page, "482"),
  },
  { name: "two-step sign-in", route: "(auth)/totp", path: "/totp?challengeId=unknown" },
  { name: "forgotten password", route: "(auth)/forgot" },
  {
    name: "new password",
    route: "(auth)/app/reset-password",
    path: "/app/reset-password#t=unknown",
  },
  {
    name: "invitation code",
    route: "(auth)/invite/code",
    act: async ({ page, t, ...watched }) => {
      // The code is refused on purpose, so the 404 has to be allowed before the form is sent.
      watched.allowProblem(/^404 POST .*resolve-code/u);
      await field(page, t("auth.invitationCode")).fill("K7QM-2XPD-9RTA");
      await button(page, t("auth.continue")).click();
      await shown(page, t("auth.inviteInvalidTitle")).waitFor();
    },
  },
  {
    name: "invitation, signed out",
    route: "(auth)/app/invite/[token]",
    path: invitation("/app/invite/"),
  },
  {
    name: "invitation, signed in",
    route: "(auth)/invite/[token]",
    as: "viewer",
    path: invitation("/invite/"),
  },
  {
    name: "create account",
    route: "(auth)/create-account",
    // Only fills the field in; no account is created.
    act: ({ page, t }) => field(page, t("auth.password")).fill("a long enough password"),
  },
];

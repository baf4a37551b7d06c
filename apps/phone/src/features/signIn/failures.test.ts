import { expect, test } from "vitest";
import { TRANSLATORS } from "../../i18n/translate";
import { signInNote } from "./failures";

test.each([
  [
    { status: 429, code: "MOBILE_LOGIN_LOCKED", retryAfter: 841 },
    "This account is locked",
    "Too many attempts. Try again in 15 minutes.",
  ],
  [
    { status: 429, message: "7 dakika / 7 minutes" },
    "Too many attempts",
    "Try again in 7 minutes.",
  ],
  [{ status: 429 }, "Too many attempts", "Try again in 1 minute."],
  [
    { status: 401, sessionUnknown: "server_error" },
    "Can’t reach Quorvex",
    "Check your connection and try again.",
  ],
  [{ status: 400 }, "Couldn’t sign in", "Something went wrong. Try again in a moment."],
] as const)("%j", (error, title, text) => {
  expect(signInNote(error, TRANSLATORS.en)).toMatchObject({ title, text });
});

/*
 * Holds the wording of the password reset form and picks the message that fits a given moment.
 * `entryProblem` judges the two typed passwords before a request is made, and `resetFailureText`
 * turns a failed answer, or none, into text. Both draw the rule messages from the same table, so a
 * rule reads the same whether the browser or the server applies it.
 */
import type { AccountAnswer } from "../../lib/accountBridge.ts";
import { BUSY_TEXT } from "./accountLink.ts";

/**
 * The limit is also written out in the hint and in the PASSWORD_TOO_SHORT text, so all three must
 * change together.
 */
const MIN_PASSWORD_LENGTH = 12;

export const RESET_TEXTS = {
  invalid:
    "This link is invalid or has expired. Open Quorvex and use “Forgot password?” again to get a new link.",
  maybeDone:
    "No answer, so your new password may already be saved. Try to sign in with it. If you can’t, press “Change password” again.",
  used: "This link no longer works. Your new password may already be saved: try to sign in with it. If you can’t, use “Forgot password?” again.",
  mismatch: "The two passwords are not the same.",
  done: "Your password has been changed. Open Quorvex and sign in with your new password. You have been signed out everywhere else.",
  hint: "At least 12 characters. A few unrelated words make a strong password. It cannot be your email address or name.",
};

const RULE_TEXTS: Readonly<Record<string, string>> = {
  PASSWORD_TOO_SHORT: "The password must be at least 12 characters.",
  PASSWORD_TOO_LONG: "The password can be at most 128 characters.",
  PASSWORD_TOO_COMMON: "This password is too common. Choose another one.",
  PASSWORD_MATCHES_IDENTITY: "The password cannot be your email address or your name.",
  PASSWORD_REUSED: "The new password cannot be the same as the old one.",
};

/** What is wrong before anything is sent. The length is in code points, as the main API counts it. */
export function entryProblem(password: string, repeated: string): string | undefined {
  // Six emoji have a `length` of 12 but count as 6 here, so they are refused. A short password
  // gets this text even when the two entries also differ.
  if (Array.from(password).length < MIN_PASSWORD_LENGTH) return RULE_TEXTS["PASSWORD_TOO_SHORT"];
  return password === repeated ? undefined : RESET_TEXTS.mismatch;
}

export function resetFailureText(answer: AccountAnswer | null): string {
  // Without an answer the lookup key is "", which has no entry, so null falls through to the
  // cautious text below.
  const ofRule = RULE_TEXTS[answer?.body.code ?? ""];
  return ofRule ?? (answer?.status === 429 ? BUSY_TEXT : RESET_TEXTS.maybeDone);
}

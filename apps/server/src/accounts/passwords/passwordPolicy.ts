/**
 * The one rule for every password that a person sets. It follows the advice of the National Cyber Security
 * Centre: length and a list of known guesses, no rule on which kinds of characters it holds.
 */
import type { Refusal } from "@quorvex/contracts/refusal";
import { PASSWORD_MAX_LENGTH, PASSWORD_MIN_LENGTH } from "@quorvex/rules/accounts/passwordLength";
import { bothLanguages } from "../../platform/requests/refused.ts";
import { commonPasswords } from "./commonPasswords.ts";

/**
 * Looked up with the lower-cased password, so an entry containing a capital letter could never
 * match.
 */
const COMMON = commonPasswords(PASSWORD_MIN_LENGTH);
/**
 * The digits go round twice so that a run passing from 9 to 0 is found too: "567890123456" is part
 * of the first text.
 */
const RUNS = ["01234567890123456789", "98765432109876543210", "abcdefghijklmnopqrstuvwxyz"];

const REFUSALS = {
  required: {
    code: "PASSWORD_REQUIRED",
    tr: "Şifre zorunlu",
    en: "A password is required",
  },
  tooShort: {
    code: "PASSWORD_TOO_SHORT",
    tr: `Şifre en az ${PASSWORD_MIN_LENGTH} karakter olmalı`,
    en: `The password must be at least ${PASSWORD_MIN_LENGTH} characters`,
  },
  tooLong: {
    code: "PASSWORD_TOO_LONG",
    tr: `Şifre en fazla ${PASSWORD_MAX_LENGTH} karakter olabilir`,
    en: `The password can be at most ${PASSWORD_MAX_LENGTH} characters`,
  },
  tooCommon: {
    code: "PASSWORD_TOO_COMMON",
    tr: "Bu şifre çok yaygın, başka bir şifre seçin",
    en: "This password is too common; choose another one",
  },
  matchesIdentity: {
    code: "PASSWORD_MATCHES_IDENTITY",
    tr: "Şifre e-posta adresiniz ya da adınız olamaz",
    en: "The password cannot be your e-mail address or your name",
  },
} satisfies Record<string, Refusal>;

/**
 * A missing part counts as empty text in identityForms, so a record without a name can be checked
 * too.
 */
export interface PersonIdentity {
  email?: string | null | undefined;
  firstName?: string | null | undefined;
  lastName?: string | null | undefined;
}

/**
 * The refusal's own fields sit beside ok, so a caller can pass the whole failed result on as a
 * Refusal.
 */
export type PasswordCheck = { ok: true } | (Refusal & { ok: false; message: string });

/**
 * Expects lower-cased text. The pattern matches one printable ASCII character repeated to the end,
 * such as twelve tildes; RUNS covers sequences.
 */
function isTrivial(lower: string): boolean {
  return /^([ -~])\1*$/u.test(lower) || RUNS.some((run) => run.includes(lower));
}

/** What somebody who knows the person would try first. */
function identityForms({ email, firstName, lastName }: PersonIdentity): string[] {
  const [address, first, last] = [email, firstName, lastName].map((text) =>
    (text ?? "").trim().toLowerCase(),
  ) as [string, string, string];
  // Annabel Lee-Smith gives "annabellee-smith", "annabel lee-smith" and both again with the last
  // name first.
  return [
    address,
    address.split("@")[0] ?? "",
    first + last,
    `${first} ${last}`,
    last + first,
    `${last} ${first}`,
  ].filter((form) => form !== "");
}

function problemOf(password: unknown, identity: PersonIdentity): Refusal | undefined {
  if (typeof password !== "string" || password === "") return REFUSALS.required;
  // Counts code points, so an emoji is one character, where password.length would give two.
  const length = Array.from(password).length;
  if (length < PASSWORD_MIN_LENGTH) return REFUSALS.tooShort;
  if (length > PASSWORD_MAX_LENGTH) return REFUSALS.tooLong;
  const lower = password.toLowerCase();
  if (COMMON.has(lower) || isTrivial(lower)) return REFUSALS.tooCommon;
  const forms = identityForms(identity);
  // Only a whole match is refused. Trimming keeps a space at the end from hiding one: "Annabel
  // Lee-Smith " is still the name.
  return forms.includes(lower) || forms.includes(lower.trim())
    ? REFUSALS.matchesIdentity
    : undefined;
}

export function checkPassword(password: unknown, identity: PersonIdentity = {}): PasswordCheck {
  const problem = problemOf(password, identity);
  return problem ? { ok: false, ...problem, message: bothLanguages(problem) } : { ok: true };
}

/** E-mail addresses of phone users: compared ignoring letter case, and shown to others only masked. */
import { escapePattern } from "../../../platform/database/literalPattern.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { HAS_EMAIL } from "../../../records/workforce/employeeEmailIndex.ts";

export const MAX_ADDRESS_LENGTH = 254;

type Address = string | null | undefined;

export function looksLikeEmail(text: string): boolean {
  return text.length <= MAX_ADDRESS_LENGTH && /.@.+\../u.test(text);
}

/** False when either address is missing. */
export function isSameEmail(one: Address, other: Address): boolean {
  const normalised = one?.trim().toLowerCase();
  return Boolean(normalised) && normalised === other?.trim().toLowerCase();
}

/**
 * The condition for an employee's address that equals this one. Ask for companies too: then the pattern is
 * tested on the keys of the unique index, which MongoDB uses only if the query repeats the index's condition.
 */
export function sameEmailAs(email: string) {
  return { $regex: `^${escapePattern(email.trim())}$`, $options: "i", ...HAS_EMAIL.email };
}

/** "nia.cole@example.com" becomes "n••••••@example.com". Empty for anything that isn't an address. */
export function maskEmail(email: Address, maxBullets = 6): string {
  const at = email?.lastIndexOf("@") ?? -1;
  if (!email || at < 1) return "";
  const [first = "", ...rest] = email.slice(0, at);
  return `${first}${"•".repeat(Math.min(Math.max(rest.length, 1), maxBullets))}${email.slice(at)}`;
}

/** The masked address of each of these accounts; empty for an account that is gone. */
export async function maskedAccountEmails(
  accountIds: readonly AnyId[],
): Promise<(accountId: AnyId) => string> {
  const accounts = await MobileAccounts.find({ _id: { $in: accountIds } })
    .select("email")
    .lean();
  const emails = new Map(accounts.map(({ _id, email }) => [String(_id), email]));
  return (accountId) => maskEmail(emails.get(String(accountId)));
}

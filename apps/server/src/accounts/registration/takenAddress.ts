/** What follows when somebody registers an address that has an account already. */
import type { Request } from "express";
import { clientIp } from "../../platform/requests/clientAddress.ts";
import { Users } from "../../records/accounts/users.ts";
import { type Account, accountByAddress, isEnabled } from "../accountLookup.ts";
import { isPending, resendLink, WAITING } from "../emailVerification/confirmationLinks.ts";
import { hadEnoughResetLinks, hasFreshResetLink, sendResetLink } from "../passwords/resetLinks.ts";

/** Anybody can register the address again and again, so this never ends a link that the owner is about to use. */
async function mailOwner(account: Account, { req }: { req?: Request }): Promise<void> {
  if (!isEnabled(account) || (await hasFreshResetLink(account))) return;
  if (await hadEnoughResetLinks(account)) return;
  await sendResetLink(account, req ? clientIp(req) : "", "address-taken");
}

/**
 * Anybody can register any address, but only its owner reads the mail. So if an unconfirmed account is
 * registered again with a different password, neither password is valid: the owner sets one through the next
 * link.
 */
export async function registerAgain(
  email: string,
  password: string,
  context: { req?: Request },
): Promise<void> {
  const account = await accountByAddress(email);
  if (!account) return;
  if (account.model === "Teams" || !isPending(account.record)) return mailOwner(account, context);
  const { record: waiting } = account;
  if (waiting.password && !(await waiting.comparePassword(password))) {
    await Users.updateOne({ _id: waiting._id, ...WAITING }, { $unset: { password: 1 } });
  }
  await resendLink(email, context);
}

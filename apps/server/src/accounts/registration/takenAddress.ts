/** What follows when somebody registers an address that has an account already. */
import type { Request } from "express";
import { sameText } from "../../records/accounts/accountFields.ts";
import { Users } from "../../records/accounts/users.ts";
import { resendLink, WAITING } from "../emailVerification/confirmationLinks.ts";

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
  const waiting = await Users.findOne({ email: sameText(email), ...WAITING });
  if (waiting?.password && !(await waiting.comparePassword(password))) {
    await Users.updateOne({ _id: waiting._id, ...WAITING }, { $unset: { password: 1 } });
  }
  await resendLink(email, context);
}

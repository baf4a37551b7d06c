/** What follows when somebody registers an address that has an account already. */
import type { Request } from "express";
import { Users } from "../../records/accounts/users.ts";
import { resendLink, WAITING } from "../emailVerification/confirmationLinks.ts";

/**
 * Anybody can register any address, but only its owner reads the mail. So when an account still waits for its
 * confirmation and another password is given this time, neither counts: the owner chooses one through the next link.
 */
export async function registerAgain(
  email: string,
  password: string,
  context: { req?: Request },
): Promise<void> {
  const waiting = await Users.findOne({ email, ...WAITING });
  if (waiting?.password && !(await waiting.comparePassword(password))) {
    await Users.updateOne({ _id: waiting._id, ...WAITING }, { $unset: { password: 1 } });
  }
  await resendLink(email, context);
}

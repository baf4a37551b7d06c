/** Signing in with an address and a password. */
import type { SignInRefusal, SignInResult } from "@quorvex/contracts/api/auth";
import type { Json } from "@quorvex/contracts/api/route";
import { generateToken } from "../../core/access/signInToken.ts";
import { pingDatabase } from "../../platform/database/connection.ts";
import { nobodysHash, passwordMatches } from "../../platform/passwordHash.ts";
import type { Serialisable } from "../../platform/requests/routes.ts";
import { type TeamMemberRecord, Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { type Account, accountByAddress, isEnabled } from "../accountLookup.ts";
import { isPending } from "../emailVerification/confirmationLinks.ts";
import { ownForm } from "../profile/ownForm.ts";
import { checkTry, clear, uncountTry, LOCKED_ANSWER, takeTry } from "./loginGuard.ts";

type SignInAnswer = Serialisable<Json<SignInResult>>;

/** Refusals use HTTP 200, because the desktop reads the code only with that status. */
const refusal = (code: SignInRefusal["code"], message: string): SignInRefusal => ({
  status: "error",
  message,
  code,
});

/** The same for an unknown address and a wrong password. */
const WRONG = refusal("LOGIN_FAILED", "auth.login_failed");
const INACTIVE = refusal("ACCOUNT_INACTIVE", "auth.account_inactive");
const TEMPORARY_ENDED = refusal("TEMP_PASSWORD_EXPIRED", "auth.temp_password_expired");
const NOT_VERIFIED = refusal("EMAIL_NOT_VERIFIED", "auth.email_not_verified");

async function memberRefusal(member: TeamMemberRecord): Promise<SignInRefusal | null> {
  const owner = await Users.findById(member.agentId).select("status").lean();
  if (owner?.status !== "active") return INACTIVE;
  const { mustChangePassword, tempPasswordExpiresAt: end } = member;
  return mustChangePassword && end && end.getTime() <= Date.now() ? TEMPORARY_ENDED : null;
}

async function accountRefusal(account: Account): Promise<SignInRefusal | null> {
  if (!isEnabled(account)) return INACTIVE;
  if (account.model === "Teams") return memberRefusal(account.record);
  return isPending(account.record) ? NOT_VERIFIED : null;
}

async function noteSignIn({ model, record }: Account): Promise<void> {
  const [filter, change] = [{ _id: record._id }, { lastLoginAt: new Date() }];
  if (model === "Users") await Users.updateOne(filter, change, { timestamps: false });
  else await Teams.updateOne(filter, change, { timestamps: false });
}

/** Runs after the password check, so a specific reason for refusing may be disclosed. */
async function admit(address: string, account: Account): Promise<SignInAnswer> {
  // Anybody can register an unconfirmed account under another person's address, and must not reset their lock.
  const ownsAddress = account.model === "Teams" || !isPending(account.record);
  await (ownsAddress ? clear(address) : uncountTry(address));
  const refused = await accountRefusal(account);
  if (refused) return refused;
  await noteSignIn(account);
  return {
    status: "success",
    token: await generateToken(account.record),
    user: await ownForm(account),
  };
}

export async function signIn(address: string, password: string): Promise<SignInAnswer> {
  await pingDatabase();
  // Read before the try is counted: a sign-in that fails because of the database is no wrong password.
  const account = await accountByAddress(address);
  if (!(await takeTry(address))) return LOCKED_ANSWER;
  const stored = account?.record.password ?? nobodysHash();
  const isRight = await checkTry(address, () => passwordMatches(password, stored));
  return account && isRight ? admit(address, account) : WRONG;
}

/** A fresh proof of the password and a second factor, for one sensitive action. The guard `stepUp` spends it. */
import { STEPUP_ACTIONS, type StepUpMethod } from "@quorvex/contracts/api/mobile/auth";
import { inSeconds, signStepUp, STEPUP_TTL_SEC } from "../access/tokens.ts";
import { hasAuthenticator, requireAccount, verifyPassword } from "../accounts/accounts.ts";
import {
  checkChallenge,
  CODE_TTL_MIN,
  issueCode,
  matchCode,
  openChallenge,
} from "../accounts/otp.ts";
import { AUDIT, audit, sendMail } from "../accounts/sideEffects.ts";
import * as totp from "../accounts/totp.ts";
import { refusal } from "../frame/refusals.ts";
import { textIn } from "../../../platform/requests/texts.ts";

export async function stepUpStart(
  accountId: string,
  sent: unknown,
): Promise<{ challengeId: string; method: StepUpMethod }> {
  const action = STEPUP_ACTIONS.find((known) => known === sent);
  if (!action) throw refusal("unknownAction");
  const account = await requireAccount(accountId);
  const challenge = { accountId, purpose: "stepup", action } as const;
  if (hasAuthenticator(account))
    return { challengeId: await openChallenge(challenge), method: "totp" };
  const { challengeId, code } = await issueCode({ ...challenge, email: account.email });
  await sendMail(
    "mobile_stepup_code",
    account.email,
    { code, action, expiresMinutes: CODE_TTL_MIN },
    accountId,
  );
  return { challengeId, method: "email" };
}

/** A refusal doesn't tell whether the password or the code was wrong. */
export async function stepUpVerify(
  accountId: string,
  answer: { challengeId?: unknown; password?: unknown; code?: unknown },
) {
  const account = await requireAccount(accountId);
  const { _id, action = "" } = await checkChallenge({
    challengeId: answer.challengeId,
    purpose: "stepup",
    accountId,
    async isRight(otp) {
      if (!(await verifyPassword(account, answer.password))) return false;
      return hasAuthenticator(account)
        ? totp.verify(account, textIn(answer.code))
        : matchCode(answer.code, otp);
    },
    refusals: { invalid: "stepUpInvalid", locked: "stepUpLocked", wrong: "stepUpWrong" },
  });
  audit(AUDIT.STEPUP, accountId, { action });
  return {
    stepUpToken: await signStepUp({ sub: accountId, action, jti: String(_id) }),
    expiresAt: inSeconds(STEPUP_TTL_SEC),
  };
}

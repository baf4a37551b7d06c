import { reserveInvitations } from "../../../core/mail/invitationLimit.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { bothLanguages } from "../../../platform/requests/refused.ts";
import { PhoneError } from "../phoneError.ts";

/** Throws if the account can't mail this many more today. */
export async function countMailedInvitations(accountId: AnyId, count: number): Promise<void> {
  const refusal = await reserveInvitations(accountId, count);
  if (refusal) throw new PhoneError([429, refusal.code, bothLanguages(refusal)]);
}

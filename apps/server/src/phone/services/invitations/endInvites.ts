/**
 * Ends invitations that nobody has accepted yet. A mail to several companies goes on inviting to the others, and one
 * whose companies have all been taken back opens nothing.
 */
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { NOT_FOUND, PhoneError, type PhoneRefusal } from "../phoneError.ts";

const ACCEPTED: PhoneRefusal = [
  409,
  "MOBILE_INVITE_ACCEPTED",
  "Bu davet kabul edilmiş. Erişimi sona erdirmek için kişiyi kaldırın. / This invitation has been accepted. Remove the person to end their access.",
];

/** Refuses if somebody has accepted it since the list was read: that person has access now. */
export async function takeBackInvite(inviteId: AnyId): Promise<void> {
  const { matchedCount } = await MobileInvites.updateOne(
    { _id: inviteId, ...openInvites() },
    { $set: { revokedAt: new Date() } },
  );
  if (matchedCount > 0) return;
  const isAccepted = await MobileInvites.exists({ _id: inviteId, usedAt: { $ne: null } });
  throw new PhoneError(isAccepted ? ACCEPTED : NOT_FOUND);
}

/** Ends what this Owner has sent for the company. An invitation that the office has sent again is the office's. */
export async function endInvitesOfOwner(accountId: AnyId, companyId: AnyId): Promise<void> {
  await MobileInvites.updateMany(
    {
      companyId,
      kind: "employer",
      createdBy: accountId,
      createdByType: "owner",
      ...openInvites(),
    },
    { $set: { revokedAt: new Date() } },
  );
}

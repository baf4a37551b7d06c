import { OPEN_STATUSES } from "@quorvex/contracts/serviceRequest";
import { MobileAccounts } from "../../../records/phone/mobileAccounts.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { MobileNotifications } from "../../../records/phone/mobileNotifications.ts";
import { ServiceRequests } from "../../../records/phone/serviceRequests.ts";
import { revokeAllForAccount } from "../../services/devices/revokeDevices.ts";
import { LISTED, revokeLink } from "../../services/links/links.ts";
import { resolveIfAnswered } from "../../services/requests/waitingNotices.ts";
import { forgetAccount } from "../accounts/accountState.ts";
import { AUDIT, audit } from "../accounts/sideEffects.ts";

const PERSONAL_FIELDS = {
  email: 1,
  passwordHash: 1,
  totp: 1,
  ninoHmac: 1,
  notificationPrefs: 1,
  phone: 1,
  phoneVerifiedAt: 1,
  emailVerifiedAt: 1,
  lockedReason: 1,
};

/** Empties the account and ends all its access. Its chat messages and the employer's payroll records stay. */
export async function deleteAccount(accountId: string): Promise<void> {
  const now = new Date();
  // The account last: once it is emptied, nobody can sign in and try a failed deletion again.
  for (const { _id } of await MobileLinks.find({ accountId, ...LISTED })
    .select("_id")
    .lean())
    await revokeLink(_id, "account_deleted");
  const openRequests = { accountId, status: { $in: OPEN_STATUSES } };
  const requests = await ServiceRequests.find(openRequests).select("agentId").lean();
  await ServiceRequests.updateMany(openRequests, { status: "withdrawn", closedAt: now });
  for (const { _id, agentId } of requests)
    await resolveIfAnswered({ _id, agentId, status: "withdrawn" });
  await MobileAccounts.updateOne(
    { _id: accountId },
    {
      $set: { status: "deleted", deletedAt: now },
      $inc: { tokenVersion: 1 },
      $unset: PERSONAL_FIELDS,
    },
  );
  forgetAccount(accountId);
  await revokeAllForAccount(accountId, { reason: "deleted" });
  await MobileNotifications.deleteMany({ accountId });
  audit(AUDIT.ACCOUNT_DELETED, accountId);
}

import type { InvitedContact } from "@quorvex/contracts/phoneAccess";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileInviteGroups } from "../../../records/phone/mobileInviteGroups.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { maskEmail } from "../links/addresses.ts";

/** The Owners and Viewers who are invited to a company and haven't accepted yet, whoever invited them. */
export async function invitedContacts(companyId: AnyId): Promise<InvitedContact[]> {
  const rows = await MobileInvites.find({ companyId, kind: "employer", ...openInvites() })
    .sort({ createdAt: 1 })
    .lean();
  // A repeated invitation keeps its row and gets a new group.
  const groups = await MobileInviteGroups.find({ _id: { $in: rows.map(({ groupId }) => groupId) } })
    .select("createdAt")
    .lean();
  const sentAt = new Map(groups.map(({ _id, createdAt }) => [String(_id), createdAt]));
  return rows.map(({ _id, groupId, createdAt, email, role = "viewer", permissions = [] }) => ({
    inviteId: String(_id),
    email: maskEmail(email),
    role,
    status: "invited",
    sentAt: (sentAt.get(String(groupId)) ?? createdAt).toISOString(),
    ...(role === "viewer" && { permissions }),
  }));
}

import type { InvitedContact } from "@quorvex/contracts/phoneAccess";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { maskEmail } from "../links/addresses.ts";

/** The Owners and Viewers who are invited to a company and haven't accepted yet, whoever invited them. */
export async function invitedContacts(companyId: AnyId): Promise<InvitedContact[]> {
  const rows = await MobileInvites.find({ companyId, kind: "employer", ...openInvites() })
    .sort({ createdAt: 1 })
    .lean();
  return rows.map(({ _id, email, role = "viewer", permissions = [] }) => ({
    inviteId: String(_id),
    email: maskEmail(email),
    role,
    status: "invited",
    ...(role === "viewer" && { permissions }),
  }));
}

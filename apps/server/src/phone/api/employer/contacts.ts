/** A company's Owners and Viewers. An Owner manages the Viewers, except while the company is being transferred. */
import type { Contact, ContactList } from "@quorvex/contracts/api/mobile/employerViews";
import type { ViewerPermissions } from "@quorvex/contracts/phoneAccess";
import { effectivePermissions, PERMISSION_CATALOG } from "@quorvex/rules/phone/mobilePermissions";
import { auditLog } from "../../../core/audit/auditLog.ts";
import { sendSystemLater } from "../../../core/mail/mailService.ts";
import { raise } from "../../../core/notifications/notify.ts";
import { afterAnswer } from "../../../platform/afterAnswer.ts";
import { isRecordId } from "../../../platform/database/recordId.ts";
import { logFor } from "../../../platform/log.ts";
import { MobileInvites } from "../../../records/phone/mobileInvites.ts";
import { type MobileLink, MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { createInviteGroup } from "../../services/invitations/createInviteGroup.ts";
import { takeBackInvite } from "../../services/invitations/endInvites.ts";
import { invitedContacts } from "../../services/invitations/invitedContacts.ts";
import { inviteUrl } from "../../services/invitations/inviteUrl.ts";
import { countMailedInvitations } from "../../services/invitations/mailedInvitations.ts";
import { looksLikeEmail, maskedAccountEmails } from "../../services/links/addresses.ts";
import { assertNotFrozen, isFrozen, LISTED, revokeLink } from "../../services/links/links.ts";
import {
  applyPermissionChange,
  findViewerLink,
  knownKeys,
} from "../../services/links/viewerPermissions.ts";
import { addressIn } from "../frame/input.ts";
import { found, refusal } from "../frame/refusals.ts";

/** Only an Owner sees the Viewers' permissions, and who is invited. */
export async function listContacts({
  companyId,
  role: callerRole,
}: MobileLink): Promise<ContactList> {
  // Links come in the order of their ids. For anybody but an Owner the invitations aren't even
  // read, and the answer has an empty list.
  const [links, frozen, invited] = await Promise.all([
    MobileLinks.find({ companyId, kind: "employer", ...LISTED })
      .sort({ _id: 1 })
      .lean(),
    isFrozen(companyId),
    callerRole === "owner" ? invitedContacts(companyId) : [],
  ]);
  const emailOf = await maskedAccountEmails(links.map(({ accountId }) => accountId));
  const items = links.map((link): Contact => {
    // A link without a role counts as a Viewer, here and in the check below.
    const contact = {
      linkId: String(link._id),
      role: link.role ?? "viewer",
      status: link.status,
      email: emailOf(link.accountId),
    };
    // An Owner's own row has no permissions either, only those of Viewers. A link without a
    // `permissionsVersion` counts as version 0.
    const showsKeys = callerRole === "owner" && contact.role === "viewer";
    return showsKeys
      ? Object.assign(contact, {
          permissions: effectivePermissions(link),
          permissionsVersion: link.permissionsVersion ?? 0,
        })
      : contact;
  });
  return {
    items,
    invited: invited.map(({ inviteId, email, role, sentAt }) => ({
      inviteId,
      email,
      role,
      sentAt,
    })),
    frozen,
    permissionCatalog: [...PERMISSION_CATALOG],
  };
}

/** Inviting the same address again replaces the earlier invitation. */
export async function inviteViewer(
  { companyId, accountId }: MobileLink,
  body: { email?: unknown; permissions?: unknown },
) {
  // Checked before anything is read or stored, so a frozen company gets no new invitation.
  await assertNotFrozen(companyId, isFrozen);
  const email = addressIn(body.email);
  if (!looksLikeEmail(email)) throw refusal("noEmail");
  // Anything but a list is treated as an empty one, so the request isn't refused for it.
  const permissions = knownKeys(Array.isArray(body.permissions) ? body.permissions : []);
  const company = found(
    await companyReadModel()
      .findById(companyId)
      .select("agentId companyName mobileSettings")
      .lean(),
  );
  // A missing setting counts as switched off, because only `true` passes.
  if (company.mobileSettings?.employerApp !== true) throw refusal("appDisabled");
  // Runs after the checks above, so refused requests aren't counted, and before the group is made,
  // so that a failure here leaves no invitation behind.
  await countMailedInvitations(accountId, 1);
  // The company comes from the Owner's link and the role is fixed, so the request can't choose
  // either. With a single target, the first invitation is the one to answer with.
  const { group, token, invites } = await createInviteGroup({
    agentId: found(company.agentId),
    kind: "employer",
    email,
    targets: [{ companyId, role: "viewer", permissions }],
    createdBy: accountId,
    createdByType: "owner",
  });
  // The token leaves only inside the mailed address. The answer to the phone has just the ids.
  sendSystemLater({
    template: "mobile_invite_company",
    to: email,
    vars: { role: "viewer", companies: [company.companyName ?? ""], inviteUrl: inviteUrl(token) },
    account: { model: "MobileAccount", id: accountId },
    source: "mobile.invite_viewer",
  });
  const code = "mobile.viewer_invited";
  // Not waited for, so the answer doesn't depend on it. The group's id in `dedupeKey` gives each
  // new invitation a key of its own.
  void raise({
    companyId,
    audience: "company",
    channel: code,
    code,
    severity: "info",
    dedupeKey: `${code}:${String(group._id)}`,
  });
  return { inviteId: invites[0]?._id ?? null, groupId: group._id };
}

/**
 * Shared by changing and removing: first the freeze is checked, then the Viewer is looked up
 * within the Owner's company, so a contact id alone isn't enough.
 */
async function changeableViewer({ companyId }: MobileLink, contactId: string): Promise<MobileLink> {
  await assertNotFrozen(companyId, isFrozen);
  return findViewerLink(contactId, companyId);
}

export async function setPermissions(
  owner: MobileLink,
  contactId: string,
  body: { permissions?: unknown; expectedVersion?: unknown },
): Promise<ViewerPermissions> {
  // The link found here is handed on, and `expectedVersion` goes with it unchecked; judging it is
  // left to `applyPermissionChange`.
  const link = await changeableViewer(owner, contactId);
  return applyPermissionChange({
    link,
    permissions: body.permissions,
    expectedVersion: body.expectedVersion,
    by: "owner",
    actorId: owner.accountId,
  });
}

/** Removes a Viewer, or takes back the invitation of one. */
export async function removeContact(owner: MobileLink, contactId: string): Promise<void> {
  const invited = { companyId: owner.companyId, kind: "employer", role: "viewer" } as const;
  // `contactId` may name an invitation or a link, and the invitation is tried first. `isRecordId`
  // has to come before the query, as Mongoose throws on an id it can't cast. Anything that isn't a
  // Viewer's invitation to this company goes on to the links.
  if (isRecordId(contactId) && (await MobileInvites.exists({ _id: contactId, ...invited }))) {
    // This branch returns before `changeableViewer`, so it needs its own check of the freeze.
    await assertNotFrozen(owner.companyId, isFrozen);
    await takeBackInvite(contactId);
    return;
  }
  const { _id, companyId } = await changeableViewer(owner, contactId);
  // If nothing was revoked, the request ends as not found and no audit entry is written.
  if (!(await revokeLink(_id, "owner", owner.accountId))) throw refusal("notFound");
  // The audit entry needs another read for the agent's id, so it is left until after the answer.
  // By then the link is already revoked, and a failure here is logged without undoing that.
  afterAnswer(logFor("mobile employer"), "removal not audited:", async () => {
    const company = await companyReadModel().findById(companyId).select("agentId").lean();
    await auditLog({
      action: "mobile.contact.removed",
      entity: { type: "MobileLink", id: _id },
      companyId,
      agentId: company?.agentId,
      actorIdOverride: owner.accountId,
      meta: { code: "MOBILE_CONTACT_REMOVED", by: "owner" },
    });
  });
}

/** The account owner invites a company's Owners and Viewers. */
import type { mobileAccessApi } from "@quorvex/contracts/api/mobileAccess";
import { LINK_ROLES, type PermissionKey } from "@quorvex/contracts/phoneAccess";
import { isPermissionKey } from "@quorvex/rules/phone/mobilePermissions";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { oneOf } from "../../../platform/oneOf.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { inviteUrl } from "../../services/invitations/inviteUrl.ts";
import { countMailedInvitations } from "../../services/invitations/mailedInvitations.ts";
import { looksLikeEmail, MAX_ADDRESS_LENGTH } from "../../services/links/addresses.ts";
import { assertNotFrozen } from "../../services/links/links.ts";
import { ownerEmailAllowed } from "../../services/links/ownerRule.ts";
import { findContactCandidates } from "../../services/links/relatedRecords.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { dataHandler } from "../phoneHandler.ts";
import { chosenExtras, invite, mailInvitation, sentGroup, textsIn } from "./invitations.ts";
import { companyScope } from "./scope.ts";
import { trimmed } from "../../../platform/requests/texts.ts";

type Api = typeof mobileAccessApi;

const BAD_EMAIL: PhoneRefusal = [
  400,
  "MOBILE_NO_EMAIL",
  "Geçerli bir e-posta gerekli / A valid email is required",
];
const BAD_ROLE: PhoneRefusal = [
  400,
  "MOBILE_BAD_ROLE",
  "Rol owner ya da viewer olmalı / Role must be owner or viewer",
];
const APP_OFF: PhoneRefusal = [
  409,
  "MOBILE_APP_DISABLED",
  "Bu şirket için işveren uygulaması kapalı / The employer app is off for this company",
];

function viewerKeys(permissions: unknown): PermissionKey[] {
  return textsIn(permissions).map((key) => {
    if (isPermissionKey(key)) return key;
    throw new PhoneError([
      400,
      "MOBILE_PERMISSION_UNKNOWN",
      `Bilinmeyen yetki: ${key} / Unknown permission: ${key}`,
    ]);
  });
}

/** Only a warning for the desktop: the address of the account that accepts is the one that counts. */
async function willWaitForAdmin(email: string, companyId: AnyId): Promise<boolean> {
  const company = await Companies.findById(companyId).select("companyEmail").lean();
  return !company || !(await ownerEmailAllowed(email, company));
}

export const relatedContacts = dataHandler<Api["relatedContacts"]>(
  "relatedContacts",
  async (req) => {
    const { requester, company } = await companyScope(callerId(req), req.params.companyId, {
      ownerOnly: true,
    });
    const email = trimmed(req.query.email);
    if (!email) return { items: [] };
    if (email.length > MAX_ADDRESS_LENGTH) throw new PhoneError(BAD_EMAIL);
    const { fromEmployeeId } = req.query;
    const fromEmployee = isRecordId(fromEmployeeId)
      ? await Employees.findOne({ _id: fromEmployeeId, companyId: company._id })
          .select("nicNumber")
          .lean()
      : null;
    return {
      items: await findContactCandidates({ requester, startCompany: company, email, fromEmployee }),
    };
  },
);

export const inviteContact = dataHandler<Api["inviteContact"]>("inviteContact", async (req) => {
  const scope = await companyScope(callerId(req), req.params.companyId, { ownerOnly: true });
  const { requester, company, switches } = scope;
  const email = trimmed(req.body.email) ?? "";
  if (!looksLikeEmail(email)) throw new PhoneError(BAD_EMAIL);
  const role = oneOf(LINK_ROLES, req.body.role);
  if (!role) throw new PhoneError(BAD_ROLE);
  if (!switches.employerApp) throw new PhoneError(APP_OFF);
  await assertNotFrozen(company._id);
  const isOwner = role === "owner";
  const permissions = isOwner ? [] : viewerKeys(req.body.permissions);
  const extras = await chosenExtras({
    included: isOwner && req.body.includeCompanyIds,
    search: () => findContactCandidates({ requester, startCompany: company, email }),
    idOf: ({ companyId }) => companyId,
    refusal:
      "Seçilen şirketlerden biri davet edilemez / One of the selected companies cannot be invited",
  });

  const chosen = [
    { companyId: String(company._id), companyName: company.companyName ?? "" },
    ...extras,
  ];
  const targets = chosen.map(({ companyId }) => ({ companyId, role, permissions }));
  await countMailedInvitations(company.agentId, 1);
  const created = await invite(scope, { kind: "employer", email, targets });
  const companies = chosen.map(({ companyName }) => companyName);
  mailInvitation(req, created, {
    template: "mobile_invite_company",
    vars: { role, companies, inviteUrl: inviteUrl(created.token) },
  });
  const items = await Promise.all(
    chosen.map(async ({ companyId }) => ({
      companyId,
      needsAdmin: isOwner && (await willWaitForAdmin(email, companyId)),
    })),
  );
  return { group: sentGroup(created), items };
});

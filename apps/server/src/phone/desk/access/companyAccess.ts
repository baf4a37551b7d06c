/** A company's phone switches, and the people who are linked to it. */
import type { mobileAccessApi } from "@quorvex/contracts/api/mobileAccess";
import type { LinkedContact, PhoneSwitches } from "@quorvex/contracts/phoneAccess";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { oneOf } from "../../../platform/oneOf.ts";
import { type AnyId, isRecordId } from "../../../platform/database/recordId.ts";
import { MobileInvites, openInvites } from "../../../records/phone/mobileInvites.ts";
import { MobileLinks } from "../../../records/phone/mobileLinks.ts";
import { Companies } from "../../../records/workforce/companies.ts";
import { takeBackInvite } from "../../services/invitations/endInvites.ts";
import { invitedContacts } from "../../services/invitations/invitedContacts.ts";
import { maskedAccountEmails } from "../../services/links/addresses.ts";
import { assertNotFrozen, LISTED, revokeLink } from "../../services/links/links.ts";
import { setPermissionsAsAgent } from "../../services/links/viewerPermissions.ts";
import { PhoneError, type PhoneRefusal } from "../../services/phoneError.ts";
import { dataHandler } from "../phoneHandler.ts";
import { companyScope } from "./scope.ts";

type Api = typeof mobileAccessApi;

const LINK_NOT_FOUND: PhoneRefusal = [404, "MOBILE_NOT_FOUND", "Bağ bulunamadı / Link not found"];

async function linkedContacts(companyId: AnyId): Promise<LinkedContact[]> {
  const links = await MobileLinks.find({ companyId, kind: "employer", ...LISTED })
    .sort({ createdAt: 1 })
    .lean();
  const emailOf = await maskedAccountEmails(links.map(({ accountId }) => accountId));
  return links.map(
    ({ _id, accountId, role = "viewer", status, permissions = [], permissionsVersion }) => ({
      linkId: String(_id),
      email: emailOf(accountId),
      role,
      status,
      ...(role === "viewer" && { permissions, permissionsVersion }),
    }),
  );
}

export const getCompany = dataHandler<Api["getCompany"]>("getCompany", async (req) => {
  const { company, switches } = await companyScope(callerId(req), req.params.companyId);
  const employees = { companyId: company._id, kind: "employee" } as const;
  const [links, rows, employeesLinked, invited] = await Promise.all([
    linkedContacts(company._id),
    invitedContacts(company._id),
    MobileLinks.countDocuments({ ...employees, status: "active" }),
    MobileInvites.countDocuments({ ...employees, ...openInvites() }),
  ]);
  return {
    settings: switches,
    contacts: [...links, ...rows],
    counts: { employeesLinked, invited },
  };
});

/** A value of the wrong type leaves its switch as it is. Switching an app off removes no link. */
export const putSettings = dataHandler<Api["putSettings"]>("putSettings", async (req) => {
  const { company, switches } = await companyScope(callerId(req), req.params.companyId, {
    ownerOnly: true,
  });
  const { body } = req;
  const toggled = (name: "employeeApp" | "employerApp" | "chat") =>
    oneOf([true, false], body[name]) ?? switches[name];
  const settings: PhoneSwitches = {
    employeeApp: toggled("employeeApp"),
    employerApp: toggled("employerApp"),
    payslipPublish:
      oneOf(["auto", "manual"] as const, body.payslipPublish) ?? switches.payslipPublish,
    chat: toggled("chat"),
  };
  await Companies.updateOne({ _id: company._id }, { $set: { mobileSettings: settings } });
  return { settings };
});

export const putLinkPermissions = dataHandler<Api["putLinkPermissions"]>(
  "putLinkPermissions",
  (req) => {
    const agentId = callerId(req);
    return setPermissionsAsAgent({
      contactLinkId: req.params.linkId,
      permissions: req.body.permissions,
      expectedVersion: req.body.expectedVersion,
      actorUserId: agentId,
      hasAccess: async (companyId) =>
        (await Companies.exists({ _id: companyId, agentId })) !== null,
    });
  },
);

/** Removes a link, or takes back an open invitation from the list of contacts. */
export const deleteLink = dataHandler<Api["deleteLink"]>("deleteLink", async (req) => {
  const { linkId } = req.params;
  const _id = isRecordId(linkId) ? linkId : null;
  const link = _id && (await MobileLinks.findOne({ _id, ...LISTED }).lean());
  const invite = !link && _id && (await MobileInvites.findOne({ _id, kind: "employer" }).lean());
  const access = link || invite;
  if (!access) throw new PhoneError(LINK_NOT_FOUND);
  const isEmployer = access.kind === "employer";
  await companyScope(callerId(req), String(access.companyId), { ownerOnly: isEmployer });
  if (isEmployer) await assertNotFrozen(access.companyId);
  if (invite) await takeBackInvite(invite._id);
  else if (!(await revokeLink(access._id, "agent", callerId(req))))
    throw new PhoneError(LINK_NOT_FOUND);
  return {};
});

/** People with phone accounts of their own, for tests of the app against the mobile API. */
import { createInviteGroup } from "../src/phone/services/invitations/createInviteGroup.ts";
import { currentStep, fromBase32, hotp } from "../src/phone/api/accounts/totpCodes.ts";
import { hashPassword } from "../src/platform/passwordHash.ts";
import { Files } from "../src/records/documents/files.ts";
import { ChatMessages } from "../src/records/office/chatMessages.ts";
import { MobileAccounts } from "../src/records/phone/mobileAccounts.ts";
import { MobileDevices } from "../src/records/phone/mobileDevices.ts";
import { MobileLinks } from "../src/records/phone/mobileLinks.ts";
import { ServiceRequests } from "../src/records/phone/serviceRequests.ts";
import { startTestMobileApi } from "./mobileApi.ts";
import { makeEmployee } from "./payRuns.ts";
import { makeCompany, makeUser, PASSWORD } from "./people.ts";
import { makeLink, makePhoneAccount, notifiedTypes, switchAppsOn } from "./phone.ts";
import { MAILED_CODE } from "./testPhone.ts";

async function newCompany() {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  return company;
}

/** What the server has stored for the person with this address. */
async function stored(email: string) {
  const { _id: accountId } = await MobileAccounts.findOne({ email }).orFail().lean();
  const requests = await ServiceRequests.find({ accountId }).lean();
  return {
    links: await MobileLinks.countDocuments({ accountId }),
    devices: await MobileDevices.countDocuments({ accountId, revokedAt: null }),
    reusedTokens: (await notifiedTypes({ accountId })).includes("security_token_reuse"),
    files: await Files.countDocuments({ ownerId: accountId, status: "uploaded" }),
    threads: requests.map(({ thread }) => thread.map(({ text }) => text)),
    chatMessages: await ChatMessages.countDocuments({ senderId: accountId }),
  };
}

export async function startPhoneOwners() {
  const api = await startTestMobileApi();
  const passwordHash = await hashPassword(PASSWORD);
  let invited = 0;
  return {
    url: api.url,
    stop: () => api.stop(),
    password: PASSWORD,
    stored,
    mailedCode: async (email: string) =>
      MAILED_CODE.exec((await api.mail.next(email)).text)?.[1] ?? "",
    async newOwner() {
      const company = await newCompany();
      const { _id: accountId, email = "" } = await makePhoneAccount({ passwordHash });
      const link = await makeLink({ accountId, companyId: company._id });
      const viewer = await makeLink({ companyId: company._id, role: "viewer" });
      return { email, linkId: String(link._id), viewerLinkId: String(viewer._id) };
    },
    /** An employee who has no account yet. */
    async newInvitation() {
      const company = await newCompany();
      invited += 1;
      const email = `invited-${invited}@example.com`;
      const { _id: employeeId } = await makeEmployee(company, { email });
      const { token } = await createInviteGroup({
        agentId: company.agentId,
        kind: "employee",
        email,
        targets: [{ companyId: company._id, employeeId }],
      });
      return { email, token, answers: { dob: "1990-01-01" } };
    },
    async resolveRequest(id: string) {
      await ServiceRequests.updateOne({ _id: id }, { status: "resolved", closedAt: new Date() });
    },
    /** `ahead` is 1 for the code after the one that the authenticator shows now, which is never spent. */
    authenticatorCode(otpauthUrl: string, ahead: 0 | 1) {
      const secret = fromBase32(new URL(otpauthUrl).searchParams.get("secret") ?? "");
      return hotp(secret, currentStep() + ahead);
    },
  };
}

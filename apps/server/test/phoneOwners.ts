/** Owners with phone accounts of their own, for tests of the app against the mobile API. */
import { hashPassword } from "../src/platform/passwordHash.ts";
import { ChatMessages } from "../src/records/office/chatMessages.ts";
import { MobileDevices } from "../src/records/phone/mobileDevices.ts";
import { ServiceRequests } from "../src/records/phone/serviceRequests.ts";
import { startTestMobileApi } from "./mobileApi.ts";
import { makeCompany, makeUser, PASSWORD } from "./people.ts";
import { makeLink, makePhoneAccount, notifiedTypes, switchAppsOn } from "./phone.ts";
import { MAILED_CODE } from "./testPhone.ts";

export async function startPhoneOwners() {
  const api = await startTestMobileApi();
  const passwordHash = await hashPassword(PASSWORD);
  return {
    url: api.url,
    stop: () => api.stop(),
    password: PASSWORD,
    mailedCode: async (email: string) =>
      MAILED_CODE.exec((await api.mail.next(email)).text)?.[1] ?? "",
    async newOwner() {
      const company = await makeCompany({ agentId: (await makeUser())._id });
      await switchAppsOn(company);
      const { _id: accountId, email = "" } = await makePhoneAccount({ passwordHash });
      const link = await makeLink({ accountId, companyId: company._id });
      return {
        email,
        linkId: String(link._id),
        /** What the server has stored for this person. */
        async stored() {
          const requests = await ServiceRequests.find({ accountId }).lean();
          return {
            threads: requests.map(({ thread }) => thread.map(({ text }) => text)),
            chatMessages: await ChatMessages.countDocuments({ senderId: accountId }),
            devices: await MobileDevices.countDocuments({ accountId, revokedAt: null }),
            reusedTokens: (await notifiedTypes({ accountId })).includes("security_token_reuse"),
          };
        },
      };
    },
    async resolveRequest(id: string) {
      await ServiceRequests.updateOne({ _id: id }, { status: "resolved", closedAt: new Date() });
    },
  };
}

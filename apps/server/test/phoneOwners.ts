/** People with phone accounts of their own, for tests of the app against the mobile API. */
import { effectivePermissions } from "@quorvex/rules/phone/mobilePermissions";
import { createInviteGroup } from "../src/phone/services/invitations/createInviteGroup.ts";
import { getOrCreateDevice, startSession } from "../src/phone/api/accounts/devices.ts";
import { currentStep, fromBase32, hotp } from "../src/phone/api/accounts/totpCodes.ts";
import { hashPassword } from "../src/platform/passwordHash.ts";
import { Files } from "../src/records/documents/files.ts";
import { ChatMessages } from "../src/records/office/chatMessages.ts";
import { MobileAccounts } from "../src/records/phone/mobileAccounts.ts";
import { MobileDevices } from "../src/records/phone/mobileDevices.ts";
import { MobileInviteGroups } from "../src/records/phone/mobileInviteGroups.ts";
import { MobileLinks } from "../src/records/phone/mobileLinks.ts";
import { MobileNotifications } from "../src/records/phone/mobileNotifications.ts";
import { ServiceRequests } from "../src/records/phone/serviceRequests.ts";
import { CompanyArchiveAccess } from "../src/records/transfers/companyArchiveAccess.ts";
import { CompanyTransfers } from "../src/records/transfers/companyTransfers.ts";
import { TransferCodes } from "../src/records/transfers/transferCodes.ts";
import { TimesheetImportEmployees } from "../src/records/workforce/timesheetImportEmployees.ts";
import { startTestMobileApi } from "./mobileApi.ts";
import { makeEmployee } from "./payRuns.ts";
import { makeCompany, makeUser, PASSWORD } from "./people.ts";
import { makeLink, makePhoneAccount, notifiedTypes, switchAppsOn } from "./phone.ts";
import { MAILED_CODE } from "./testPhone.ts";
import { inDays, makeParties, moveCompany, request, TRANSFER_SETTINGS } from "./transfers.ts";

/**
 * Each call makes a new agent as well, so two of these companies never share an office. Both phone
 * apps are switched on, which `makeCompany` alone doesn't do.
 */
async function newCompany() {
  const company = await makeCompany({ agentId: (await makeUser())._id });
  await switchAppsOn(company);
  return company;
}

/** What the server has stored for the person with this address. */
async function stored(email: string) {
  // An unknown address rejects here, so a typo in a test can't pass as a person with nothing
  // stored.
  const { _id: accountId } = await MobileAccounts.findOne({ email }).orFail().lean();
  const requests = await ServiceRequests.find({ accountId }).lean();
  // Revoked devices and files that aren't "uploaded" are left out. `threads` holds one list of
  // texts for each request, in whatever order the database returns the requests.
  return {
    links: await MobileLinks.countDocuments({ accountId }),
    devices: await MobileDevices.countDocuments({ accountId, revokedAt: null }),
    reusedTokens: (await notifiedTypes({ accountId })).includes("security_token_reuse"),
    files: await Files.countDocuments({ ownerId: accountId, status: "uploaded" }),
    threads: requests.map(({ thread }) => thread.map(({ text }) => text)),
    chatMessages: await ChatMessages.countDocuments({ senderId: accountId }),
  };
}

/**
 * The ids are strings, as `signedInOwner` returns them, so its result can be passed to
 * `everythingOf` unchanged. Mongoose casts them to ObjectIds in the queries.
 */
interface Owner {
  accountId: string;
  companyId: string;
}

/** Everything that a phone can change for an Owner and the company, without ids and times. */
async function everythingOf({ accountId, companyId }: Owner) {
  const account = await MobileAccounts.findById(accountId).orFail().lean();
  // Finds the links of everybody in the company, such as the Viewer's, and also the account's own
  // links to other companies. The sort gives the lists a repeatable order, so that two snapshots
  // can be compared.
  const links = await MobileLinks.find({ $or: [{ companyId }, { accountId }] })
    .sort({ _id: 1 })
    .lean();
  const requests = await ServiceRequests.find({ accountId }).sort({ _id: 1 }).lean();
  const messages = await ChatMessages.find({ senderId: accountId }).sort({ _id: 1 }).lean();
  const entries = await TimesheetImportEmployees.find({ companyId }).lean();
  const transfers = await CompanyTransfers.find({ companyId }).sort({ _id: 1 }).lean();
  // `push` below describes a single active device, even if the account has several. It is
  // undefined when none is active.
  const device = await MobileDevices.findOne({ accountId, revokedAt: null }).lean();
  return {
    account: [account.email?.replace(/\d+/u, ""), account.status, account.locale],
    passwordsSaved: account.tokenVersion,
    authenticator: [Boolean(account.totp?.enabledAt), account.totp?.backupHashes?.length],
    devices: await MobileDevices.countDocuments({ accountId, revokedAt: null }),
    push: device?.pushProvider,
    links: links.map((link) => [
      link.kind,
      link.status,
      effectivePermissions({ ...link, role: link.role ?? undefined }).length,
      link.transferNoticeSeen?.length,
    ]),
    invitations: await MobileInviteGroups.countDocuments({ createdBy: accountId, revokedAt: null }),
    files: await Files.countDocuments({ ownerId: accountId, status: "uploaded" }),
    requests: requests.map(({ status, thread }) => [status, ...thread.map(({ text }) => text)]),
    messages: messages.map(({ text, deletedAt }) => [text, Boolean(deletedAt)]),
    hours: entries.map(({ entries: [entry] }) => entry?.centi),
    transfers: transfers.map(({ status, approvals }) => [status, approvals?.director?.state]),
    codes: await TransferCodes.countDocuments({ companyId, usedAt: null }),
    archives: await CompanyArchiveAccess.countDocuments({ companyId, revokedAt: null }),
    unread: await MobileNotifications.countDocuments({ accountId, readAt: null }),
  };
}

/**
 * Starts one API and returns the functions that create and inspect people in it. The caller has to
 * call `stop` at the end.
 */
export async function startPhoneOwners() {
  const api = await startTestMobileApi(TRANSFER_SETTINGS);
  // Hashed once and shared by the accounts made below, since a password hash is slow by design.
  // They can all sign in with `PASSWORD`.
  const passwordHash = await hashPassword(PASSWORD);
  let invited = 0;
  return {
    url: api.url,
    // Wrapped in a function so that `stop` is still called on `api` when a test takes it out of
    // the returned object.
    stop: () => api.stop(),
    password: PASSWORD,
    stored,
    everythingOf,
    // Gives the first group that `MAILED_CODE` captures in the mail's text, or an empty string if
    // the text has no match. A test then fails on the empty code, not in here.
    mailedCode: async (email: string) =>
      MAILED_CODE.exec((await api.mail.next(email)).text)?.[1] ?? "",
    mailedText: async (email: string) => (await api.mail.next(email)).text,
    // Unlike `signedInOwner`, this creates no device or session, so a test can go through the
    // sign-in itself. The Viewer link gets a new account of its own, because `makeLink` is given
    // no `accountId`.
    async newOwner() {
      const company = await newCompany();
      const { _id: accountId, email = "" } = await makePhoneAccount({ passwordHash });
      const link = await makeLink({ accountId, companyId: company._id });
      const viewer = await makeLink({ companyId: company._id, role: "viewer" });
      return { email, linkId: String(link._id), viewerLinkId: String(viewer._id) };
    },
    /** An Owner whose phone is signed in, in a company with an hourly employee and a Viewer. */
    async signedInOwner(installId: string) {
      // Kept whole, because `offerTransfer` and `moveCompany` below pass the same parties on when
      // a test calls them later.
      const parties = await makeParties(api.main);
      const { company, y } = parties;
      await switchAppsOn(company);
      const account = await makePhoneAccount({ passwordHash });
      const { _id: accountId, email = "" } = account;
      const companyId = company._id;
      const link = await makeLink({ accountId, companyId, linkedAt: inDays(-30) });
      // `role` replaces the "owner" that `makeLink` sets by default. The empty list is passed
      // explicitly, so the link starts with no permissions stored.
      const viewer = await makeLink({ companyId, role: "viewer", permissions: [] });
      const worker = { salaryType: "hourly", hourlyPrice: 15, payrollType: "M1" } as const;
      const employee = await makeEmployee(company, worker);
      // The device has to exist first, because `startSession` ties the tokens to it.
      const device = await getOrCreateDevice(accountId, { installId });
      return {
        accountId: String(accountId),
        companyId: company.id,
        email,
        tokens: await startSession(account, device),
        linkId: String(link._id),
        viewerLinkId: String(viewer._id),
        employeeId: employee.id,
        nextAgentCode: y.agentCode,
        /** The office asks another one to take the company over. The Owner has to approve. */
        offerTransfer: () => request(parties),
        /** The previous office keeps an archive, and employees get a notice. */
        async moveCompany() {
          // The Owner's link is suspended only while the company moves and is active again before
          // the id is returned, so the test carries on with a working link.
          await MobileLinks.updateOne({ _id: link._id }, { status: "suspended" });
          // This calls the imported function, not the method around it: a method's name isn't in
          // scope inside its own body.
          const transferId = await moveCompany(parties);
          await MobileLinks.updateOne({ _id: link._id }, { status: "active" });
          return transferId;
        },
        // Gives the Owner's account a second link in the same company. `makeLink` chooses the kind
        // "employee" because `employeeId` is set, so one person is both Owner and employee.
        async employeeLink() {
          const job = { accountId, companyId, employeeId: employee._id };
          return String((await makeLink(job))._id);
        },
        /** Elsewhere, under the account's address. */
        async newJob() {
          // Only the employee record is created, with the account's address but no link between
          // the two. The new company also has another agent.
          await makeEmployee(await newCompany(), { email });
        },
        // Signs the same account in on a second device. The tokens are dropped, as a test needs
        // only the id, for example to revoke the device.
        async otherDevice() {
          const other = await getOrCreateDevice(accountId, { installId: "another-phone" });
          await startSession(account, other);
          return String(other._id);
        },
        // No `readAt` is passed. The `unread` count in `everythingOf` takes in notifications where
        // that field is null or absent.
        async notification() {
          const { _id } = await MobileNotifications.create({ accountId, type: "request_status" });
          return String(_id);
        },
      };
    },
    /** An employee who has no account yet. */
    async newInvitation() {
      // The employee record and the invitation share one address, which no phone account has been
      // created for. `invited` keeps these addresses apart within one started API.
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
      // Written straight to the database, not through the service that an office would use.
      // `status` and `closedAt` are set together, so the request is never resolved without a
      // closing time.
      await ServiceRequests.updateOne({ _id: id }, { status: "resolved", closedAt: new Date() });
    },
    /** `ahead` is 1 for the code after the one that the authenticator shows now, which is never spent. */
    authenticatorCode(otpauthUrl: string, ahead: 0 | 1) {
      // The secret is the base32 `secret` parameter of the address that an authenticator app would
      // scan.
      const secret = fromBase32(new URL(otpauthUrl).searchParams.get("secret") ?? "");
      // The step is read when this is called: at step 100, `ahead` 0 gives the code for counter
      // 100 and `ahead` 1 the one for 101. Ask for the code just before using it, because the step
      // moves on with the clock.
      return hotp(secret, currentStep() + ahead);
    },
  };
}

/**
 * Derived from the function, so a helper added to the returned object is in the type at once.
 */
export type PhoneOwners = Awaited<ReturnType<typeof startPhoneOwners>>;

/** The mobile API as a target of the sweep: two people, each an employee and the Owner of a company of their own. */
import { fileURLToPath } from "node:url";
import type { StepUpAction } from "@quorvex/contracts/api/mobile/auth";
import type { Route } from "@quorvex/contracts/api/route";
import { MOBILE_API } from "@quorvex/contracts/api/mobileApi";
import { idText } from "@quorvex/rules/rti/fieldText";
import { decodeJwt } from "jose";
import { signChallenge, signDownload, signStepUp } from "../../src/phone/api/access/tokens.ts";
import { issueResetToken, openChallenge } from "../../src/phone/api/accounts/otp.ts";
import { postMessage } from "../../src/phone/services/chat/clientMessages.ts";
import { createInviteGroup } from "../../src/phone/services/invitations/createInviteGroup.ts";
import { FileFolders } from "../../src/records/documents/fileFolders.ts";
import { Files } from "../../src/records/documents/files.ts";
import { Payrolls } from "../../src/records/payRuns/payrolls.ts";
import { MobileNotifications } from "../../src/records/phone/mobileNotifications.ts";
import { PayslipPublications } from "../../src/records/phone/payslipPublications.ts";
import { type Caller, callerAt } from "../httpCaller.ts";
import { startTestMobileApi, type TestMobileApi } from "../mobileApi.ts";
import { makeEmployee, makePayRun } from "../payRuns.ts";
import { makeCompany, makeUser, PASSWORD } from "../people.ts";
import { makeLink, makePhoneAccount, makeRequest, switchAppsOn } from "../phone.ts";
import { allDocumentIds } from "./databaseWatch.ts";
import { type Ids, sweptRoutes } from "./requests.ts";
import type { SweepSetup, SweepTarget } from "./sweep.ts";

/**
 * Resolved from this module and not from the working directory, so the sweep can be started
 * anywhere. The four steps up lead from `apps/server/test/sweep` to the root that holds
 * `packages`, and moving either file means changing the path.
 */
const TABLE_FILE = new URL("../../../../packages/contracts/src/api/mobileApi.ts", import.meta.url);

/** Of each write: the action that its password and code confirm, or null if the sign-in is enough. */
export const STEP_UPS: Readonly<Record<string, StepUpAction | null>> = {
  "auth.totpDisable": "totp_disable",
  "auth.regenerateBackupCodes": "backup_codes",
  "me.startEmailChange": "email_change",
  "me.requestDataExport": "export",
  "me.deleteAccount": "delete_account",
  "employer.inviteViewer": "contact_invite",
  "employer.setContactPermissions": "permissions",
  "transfers.startTransfer": "transfer_start",
  "transfers.createTransferCode": "transfer_start",
  "transfers.revokeTransferCode": "transfer_code_revoke",
  "transfers.approveTransfer": "transfer_approve",
  "transfers.rejectTransfer": "transfer_reject",
  "transfers.cancelTransfer": "transfer_cancel",
  "transfers.endArchiveAccess": "transfer_archive_revoke",

  "auth.login": null,
  "auth.verifyDeviceCode": null,
  "auth.verifyTotp": null,
  "auth.refresh": null,
  "auth.forgotPassword": null,
  "auth.resetPassword": null,
  "auth.logout": null,
  "auth.changePassword": null,
  "auth.totpSetup": null,
  "auth.totpEnable": null,
  "auth.stepUpStart": null,
  "auth.stepUpVerify": null,
  "invites.resolveInviteByCode": null,
  "invites.registerFromInvite": null,
  "invites.acceptInviteItem": null,
  "links.confirmDiscovered": null,
  "links.leaveLink": null,
  "me.patchMe": null,
  "me.verifyEmailChange": null,
  "me.removeDevice": null,
  "me.setPushToken": null,
  "employee.markNoticeSeen": null,
  "employee.downloadDocument": null,
  "employee.previewDocument": null,
  "employer.downloadPayrun": null,
  "employer.previewEmployeePayslip": null,
  "employer.downloadEmployeePayslip": null,
  "employer.saveEmployeeHours": null,
  "employer.presignFile": null,
  "employer.completeFile": null,
  "employer.removeContact": null,
  "requests.createRequest": null,
  "requests.replyRequest": null,
  "requests.withdrawRequest": null,
  "requests.reopenRequest": null,
  "requests.presignAttachment": null,
  "requests.completeAttachment": null,
  "notifications.markRead": null,
  "transfers.lookupAgent": null,
  "chat.openConversation": null,
  "chat.sendMessage": null,
  "chat.markRead": null,
  "chat.editMessage": null,
  "chat.deleteMessage": null,
};

function isRequestFor({ method, path }: Route, asked: string, url: string): boolean {
  // Each parameter becomes one path segment of any text: `/v1/requests/:id` turns into
  // `/v1/requests/[^/]+`, which fits `/v1/requests/5`.
  const pattern = path.replaceAll(/:\w+/gu, "[^/]+");
  // The pattern must reach the end of the path or a `?`. Without that, `/v1/requests/:id` would
  // also claim requests for longer paths below it, and the wrong action would be confirmed.
  return method === asked && new RegExp(`^${pattern}(?:\\?|$)`, "u").test(url);
}

/** Repeats a request with a step-up token when it asks for one, so that it reaches its handler. */
function withStepUps(call: Caller): Caller {
  return async (method, path, options = {}) => {
    const answer = await call(method, path, options);
    // Any other answer, be it a success or a different refusal, goes back as it is, so a request
    // is repeated at most once.
    if ((answer.body as { code?: string }).code !== "MOBILE_STEPUP_REQUIRED") return answer;
    // `mobileTarget` is declared further down, which works because this line runs when a request
    // is made, after the module has loaded. The first match wins, so the order of the route table
    // counts where two patterns fit one URL.
    const route = mobileTarget.routes.find((one) => isRequestFor(one, method, path));
    const action = STEP_UPS[route?.name ?? ""];
    // Covers a null in STEP_UPS, a route missing from it and a URL that matched no route. The
    // caller then sees the demand for a step-up as the answer, which shows that the table
    // disagrees with the API.
    if (!action) return answer;
    // Reads the account from the caller's own token, so a stranger confirms as themselves and not
    // as the owner. `decodeJwt` doesn't check the signature and throws on text that is no JWT,
    // such as the empty text used when there is no token.
    const { sub = "" } = decodeJwt(options.token ?? "");
    // The challenge and the token signed below must carry the same account and action, and the
    // `jti` ties the two together. Each repeat opens a challenge of its own.
    const jti = await openChallenge({ accountId: sub, purpose: "stepup", action });
    // Keeps the token and the body of the first attempt, but this `headers` takes the place of any
    // in `options`. The second answer is final, even if it is a refusal.
    return call(method, path, {
      ...options,
      headers: { "x-step-up": await signStepUp({ sub, action, jti }) },
    });
  };
}

/** The token of the link that is mailed to somebody who has forgotten the password. */
async function mailedToken(): Promise<string> {
  // A fresh account, so that a reset with this token changes its password and not that of the
  // person whose sign-in the sweep uses.
  const { _id, email = "" } = await makePhoneAccount();
  return (await issueResetToken(_id, email)) ?? "";
}

async function makePerson(api: TestMobileApi, word: string) {
  // Has to come before the first record is made: whatever exists at this point is not counted as
  // this person's.
  const earlier = await allDocumentIds();
  const { _id: agentId } = await makeUser({ agentName: word });
  const company = await makeCompany({ agentId, companyName: word });
  await switchAppsOn(company);
  const { account, device, phone } = await api.signedIn({
    email: `${word.toLowerCase()}@example.com`,
  });
  const [companyId, accountId] = [company._id, account._id];
  const employee = await makeEmployee(company, {
    firstName: word,
    salaryType: "hourly",
    payrollType: "M1",
  });
  // Has the account's email address but gets no link here, which leaves somebody for
  // `links.confirmDiscovered` to confirm. The employee above is already taken by `job`.
  const candidate = await makeEmployee(company, { firstName: word, email: account.email });
  const employeeId = employee._id;
  const job = await makeLink({
    accountId,
    companyId,
    employeeId,
    kind: "employee",
    role: undefined,
  });
  // Dated to 1970, so that the pay run, file and messages made below are all later than the link.
  const owner = await makeLink({
    accountId,
    companyId,
    kind: "employer",
    role: "owner",
    linkedAt: new Date(0),
  });
  // A second contact of the company, made without this person's account. The contact routes get
  // this id, so changing or removing a contact doesn't touch the owner link that the other
  // employer routes depend on.
  const viewer = await makeLink({ companyId, kind: "employer", role: "viewer" });
  await makePayRun(company, { payDate: "2026-10-01", payrolls: [{ employee }] });
  // Read back from the database because the payslip and the ids below need the payroll and its
  // batch. `orFail` stops the setup here if the run made no payroll.
  const { _id: payrollId, batchId } = await Payrolls.findOne({ employee: employeeId }).orFail();
  const payslip = await PayslipPublications.create({
    companyId,
    employeeId,
    payrollId,
    batchId: idText(batchId),
    publishedAt: new Date(),
    html: word,
  });
  const owned = {
    agentId,
    ownerId: agentId,
    ownerType: "agent",
    company: companyId,
    pool: "pool",
  } as const;
  const folder = await FileFolders.create({ ...owned, name: word });
  // Visible to both sides because the same file serves the employee's document routes and the
  // employer's file routes.
  const shared = {
    status: "uploaded",
    clientVisibility: { employee: true, employer: true },
  } as const;
  const file = await Files.create({
    ...owned,
    ...shared,
    employee: employeeId,
    folderId: folder._id,
    originalName: word,
    key: word,
    mime: "application/pdf",
    extension: "pdf",
    size: 1,
  });
  const request = await makeRequest(company, {
    accountId,
    linkId: job._id,
    source: "employee",
    subject: word,
  });
  const chat = await postMessage({ link: job, text: word });
  const notification = await MobileNotifications.create({ accountId, type: "p60_ready" });
  // One target makes one invitation, so `invites[0]` below is the one for this company. The token
  // goes with the secrets, and the invitation's id with the ordinary ids.
  const { token: invitation, invites } = await createInviteGroup({
    agentId,
    kind: "employer",
    email: "invited@example.com",
    targets: [{ companyId, role: "viewer" }],
  });

  // One name can mean different records, so some keys say where they apply. `:id` is a device
  // under `/v1/me/devices` but a request under `/v1/requests`, and `linkId` is the employment
  // except for the `employer` and `transfers` routes, which need the owner link. A new route with
  // an `:id` needs a key of its own here.
  const records = {
    linkId: job._id,
    "employer.linkId": owner._id,
    "transfers.linkId": owner._id,
    "/v1/me/devices/:id": device._id,
    "/v1/employments/:linkId/documents/:id": file._id,
    "/v1/companies/:linkId/files/:id": file._id,
    "/v1/companies/:linkId/contacts/:id": viewer._id,
    "/v1/requests/:id": request._id,
    "/v1/conversations/:id": chat.conversationId,
    "/v1/messages/:id": chat.message.id,
    "notifications.ids": notification._id,
    candidateId: candidate._id,
    inviteId: invites[0]?._id,
    pubId: payslip._id,
    publicationId: payslip._id,
    fileId: file._id,
    attachmentId: file._id,
    folderId: folder._id,
    employeeId,
    payrollId,
    batchId,
  };
  const ids: Ids = Object.fromEntries(
    Object.entries(records).map(([key, id]) => [key, idText(id)]),
  );
  // The account and device of this sign-in, shared by the download token and the TOTP ticket, so
  // that both belong to the same session as the access token.
  const claims = { sub: String(accountId), did: String(device._id) };
  // These secrets grant access by design, so the strangers never get them.
  const secrets = {
    "auth.newPassword": "eight green ledgers",
    "auth.email": account.email ?? "",
    "auth.password": PASSWORD,
    "auth.currentPassword": PASSWORD,
    "auth.installId": phone.installId,
    "auth.refreshToken": phone.tokens?.refreshToken ?? "",
    "invites.token": invitation,
    "downloads.token": await signDownload({ ...claims, jti: "spent" }),
    ticket: await signChallenge({ ...claims, stage: "totp" }),
  };
  // Comparing with the snapshot also catches records that the helpers made on their own and whose
  // ids were not returned. `mailedToken` runs after this, so its separate account is not among the
  // protected documents.
  const documentIds = new Set([...(await allDocumentIds())].filter((id) => !earlier.has(id)));
  return {
    visitor: {
      token: phone.tokens?.accessToken,
      ids: { ...ids, ...secrets, "auth.token": await mailedToken() },
    },
    protected: { ids, documentIds, words: [word] },
  };
}

export interface MobileSetup extends SweepSetup {
  databaseUri: string;
  /** What the mobile API was started with. */
  settings: Readonly<Record<string, string>>;
}

/** Unless `confirms` is false, requests get the step-up that they ask for. */
export async function startMobile({ confirms = true } = {}): Promise<MobileSetup> {
  // The tokens are issued once, in `makePerson`, and then used for the whole sweep, so they have
  // to outlast it: 86400 seconds is 24 hours.
  const api = await startTestMobileApi({
    TRANSFER_DIRECTOR_APPROVAL: "on",
    MOBILE_JWT_TTL_SEC: "86400",
  });
  const first = await makePerson(api, "Firstperson");
  // Must wait for the first person. Made at the same time, each would count the other's new
  // records as their own, and a stranger's own data would look like a leak.
  const second = await makePerson(api, "Secondperson");
  // The first person is the one protected in both cases. The anonymous caller gets the second
  // person's ids and secrets but no token, while "another person" gets the token as well.
  return {
    databaseUri: api.main.database.uri,
    settings: api.env,
    call: confirms ? withStepUps(callerAt(api.url)) : callerAt(api.url),
    owner: first.visitor,
    strangers: {
      anonymous: { ids: second.visitor.ids, protected: first.protected },
      "another person": { ...second.visitor, protected: first.protected },
    },
    stop: () => api.stop(),
  };
}

/**
 * Its `routes` serve the sweep and also `withStepUps`, which looks up there which route a request
 * belongs to. A route can have both a sample and an expected refusal: `auth.verifyTotp` sends a
 * properly signed ticket and is still expected to answer MOBILE_TOTP_WRONG.
 */
export const mobileTarget: SweepTarget = {
  routes: sweptRoutes(MOBILE_API, { file: fileURLToPath(TABLE_FILE), name: "MOBILE_API" }),
  samples: {
    "auth.verifyTotp": (ids) => ({ body: { challengeId: ids["ticket"] } }),
    "employer.saveEmployeeHours": () => ({ body: { hours: 8 } }),
    "employer.presignFile": () => ({ body: { mime: "application/pdf" } }),
    "requests.presignAttachment": () => ({ body: { mime: "application/pdf" } }),
    "links.confirmDiscovered": () => ({ body: { answers: { dob: "1990-01-01" } } }),
    "requests.createRequest": (ids) => ({
      body: {
        kind: "payslip_query",
        publicationId: ids["publicationId"],
        payload: { category: "hours", message: "Why?" },
      },
    }),
    "me.patchMe": () => ({ body: { locale: "en" } }),
    "notifications.markRead": (ids) => ({ body: { ids: [ids["notifications.ids"]] } }),
  },
  // Only a mail, or an authenticator that was set up, has the code.
  refuses: {
    "auth.verifyDeviceCode": "MOBILE_OTP_INVALID",
    "auth.verifyTotp": "MOBILE_TOTP_WRONG",
    "auth.totpEnable": "MOBILE_TOTP_NO_SETUP",
    "auth.regenerateBackupCodes": "MOBILE_TOTP_NOT_ENABLED",
    "auth.stepUpVerify": "MOBILE_STEPUP_INVALID",
    "me.verifyEmailChange": "MOBILE_OTP_INVALID",
  },
  ignoresForeignIds: [],
  // Wrapped so that nothing passed to `start` can end up as the options of `startMobile`, and
  // `confirms` keeps its default of true.
  start: () => startMobile(),
};

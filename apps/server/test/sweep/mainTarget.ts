/** The main API as a target of the sweep: two accounts, and a team member of the first with another company. */
import { fileURLToPath } from "node:url";
import { MAIN_API } from "@quorvex/contracts/api/mainApi";
import { seedModules } from "../../src/accounts/modules/moduleCatalogue.ts";
import { hashToken, newToken } from "../../src/accounts/oneTimeLinks.ts";
import { generateToken } from "../../src/core/access/signInToken.ts";
import { EmailVerifyTokens } from "../../src/records/accounts/emailVerifyTokens.ts";
import { PasswordResetTokens } from "../../src/records/accounts/passwordResetTokens.ts";
import type { UserRecord } from "../../src/records/accounts/users.ts";
import { Announcements } from "../../src/records/office/announcements.ts";
import type { Company } from "../../src/records/workforce/companies.ts";
import { startTestApi, type TestApi } from "../api.ts";
import { startTestMail } from "../mail.ts";
import { startTestStore } from "../objectStore.ts";
import { makeCompany, makeTeamMember, makeUser } from "../people.ts";
import { addNewsAndPoll } from "../platformContent.ts";
import { startTestRedis } from "../redis.ts";
import { EMPLOYER_REFERENCES, reportableEmployee } from "../reportableRuns.ts";
import { allDocumentIds } from "./databaseWatch.ts";
import { ACCOUNT_FIXTURES, COMPANY_FIXTURES, type Fixtures, type Tenant } from "./mainFixtures.ts";
import { MAIN_SAMPLES } from "./mainSamples.ts";
import { type Ids, sweptRoutes } from "./requests.ts";
import type { Protected, SweepSetup, SweepTarget } from "./sweep.ts";

const TABLE_FILE = new URL("../../../../packages/contracts/src/api/mainApi.ts", import.meta.url);

type Base = Omit<Tenant, "id">;

async function makeFixtures(base: Base, fixtures: Fixtures, earlier: Ids = {}): Promise<Ids> {
  const ids = { ...earlier };
  const id = (key: string): string => {
    if (!ids[key]) throw new Error(`the fixture ${key} has no id yet`);
    return ids[key];
  };
  for (const [key, make] of Object.entries(fixtures)) {
    const made = await make({ ...base, id });
    if (!made) throw new Error(`the fixture ${key} made nothing`);
    ids[key] = typeof made === "string" ? made : String(made._id);
  }
  return ids;
}

async function makeClient(
  api: TestApi,
  owner: UserRecord,
  word: string,
  fields: Partial<Company> = {},
) {
  const agentId = owner._id;
  const company = await makeCompany({
    agentId,
    companyName: word,
    ...EMPLOYER_REFERENCES,
    mobileSettings: { employeeApp: true, employerApp: true },
    ...fields,
  });
  const employee = await reportableEmployee(company, { firstName: word });
  const base = { api, token: await generateToken(owner), agentId, company, employee, word };
  return { base, ids: await makeFixtures(base, COMPANY_FIXTURES) };
}

/** The links that somebody who has just registered has. They grant access by design, so no stranger gets them. */
async function mailedTokens(): Promise<Ids> {
  const { _id } = await makeUser({ emailVerifiedAt: null });
  const [resetToken, confirmToken] = [newToken(), newToken()];
  const expiresAt = new Date("2100-01-01");
  await PasswordResetTokens.create({
    accountModel: "Users",
    accountId: _id,
    tokenHash: hashToken(resetToken),
    expiresAt,
  });
  await EmailVerifyTokens.create({ userId: _id, tokenHash: hashToken(confirmToken), expiresAt });
  return { resetToken, confirmToken };
}

/** An account with every fixture. The words must be plain letters: they are used as names. */
async function makeAccount(api: TestApi, accountWord: string, companyWord: string) {
  const atStart = await allDocumentIds();
  const owner = await makeUser({
    firstName: accountWord,
    agentName: accountWord,
    payeAgentIdCode: "AG-1",
  });
  const beforeCompany = await allDocumentIds();
  const client = await makeClient(api, owner, companyWord);
  const company: Protected = {
    ids: client.ids,
    documentIds: await madeSince(beforeCompany),
    words: [companyWord],
  };
  const ids = await makeFixtures(
    { ...client.base, word: accountWord },
    ACCOUNT_FIXTURES,
    client.ids,
  );
  const account: Protected = {
    ids,
    documentIds: await madeSince(atStart),
    words: [accountWord, companyWord],
  };
  const visitor = { token: client.base.token, ids: { ...ids, ...(await mailedTokens()) } };
  return { owner, visitor, company, account };
}

async function madeSince(earlier: ReadonlySet<string>): Promise<Set<string>> {
  return new Set([...(await allDocumentIds())].filter((id) => !earlier.has(id)));
}

export interface MainSetup extends SweepSetup {
  url: string;
  databaseUri: string;
  /** What the main API was started with. */
  settings: Readonly<Record<string, string>>;
}

export async function startMain(): Promise<MainSetup> {
  const [redis, mail, store] = await Promise.all([
    startTestRedis(),
    startTestMail(),
    startTestStore(),
  ]);
  const settings = {
    REDIS_URL: redis.url,
    ...mail.settings,
    ...store.settings,
    // A refused request would prove nothing.
    GENERAL_RATE_MAX: "100000",
    PAYROLL_RATE_MAX: "100000",
    API_RATE_MAX: "100000",
    MAIL_USER_PER_MINUTE: "100000",
  };
  const api = await startTestApi(settings);
  const announcement = { title: "News", target: { kind: "all" } } as const;
  await Promise.all([seedModules(), addNewsAndPoll(), Announcements.create(announcement)]);
  const first = await makeAccount(api, "Firstaccount", "Firstclient");
  const second = await makeAccount(api, "Secondaccount", "Secondclient");
  const member = await makeTeamMember({ agentId: first.owner._id });
  const assigned = await makeClient(api, first.owner, "Assignedclient", { teamID: member._id });
  return {
    url: api.url,
    databaseUri: api.database.uri,
    settings,
    call: api.call,
    owner: first.visitor,
    strangers: {
      anonymous: { ids: second.visitor.ids, protected: first.account },
      "another account": { ...second.visitor, protected: first.account },
      "a team member without the company": {
        token: await generateToken(member),
        ids: { ...first.visitor.ids, ...assigned.ids },
        protected: first.company,
      },
    },
    async stop() {
      await api.stop();
      await Promise.all([redis.stop(), mail.stop(), store.stop()]);
    },
  };
}

export const mainTarget: SweepTarget = {
  routes: sweptRoutes(MAIN_API, { file: fileURLToPath(TABLE_FILE), name: "MAIN_API" }),
  samples: MAIN_SAMPLES,
  refuses: {
    // It would connect to the server.
    "mailSettings.verifySmtp": "SMTP_HOST_INVALID",
    // Its QR code costs more than `longTexts` allows for a list.
    "mobileAccess.inviteLetterPdf": "MOBILE_BAD_REQUEST",
    // It would print a page of the document site.
    "taxForms.downloadP45Pdf": "P45_NOT_READY",
    // It takes a file, not JSON.
    "timesheetImports.upload": "TIMESHEET_UPLOAD_INVALID",
  },
  ignoresForeignIds: [],
  // Documents and library folders can be shared across accounts.
  foreignIdFields: {
    "documents.share": "userId",
    "libraryFolders.share": "userId",
    // An attendee is stored as sent: the id is never looked up and gives nobody access.
    "events.create": "userId",
    "events.update": "userId",
    // Names the other office.
    "companyTransfers.create": "agentCode",
    // Only noted on the mail: the id is never looked up.
    "emails.sendDocumentShare": "templateId",
    "emails.sendFileShare": "templateId",
    "emails.sendP45Share": "templateId",
    "emails.sendP60Share": "templateId",
    "emails.sendPayRunShare": "templateId",
    "emails.sendPayslipShare": "templateId",
  },
  start: startMain,
};

/** Two agents and a client company for tests of company transfers, and the steps of a move over HTTP. */
import type { AdminRole } from "@quorvex/contracts/api/admin/shared";
import { DAY_MS } from "@quorvex/rules/transfers/transferRules";
import { generateToken } from "../src/core/access/signInToken.ts";
import type { User } from "../src/records/accounts/users.ts";
import { AdminUsers } from "../src/records/admin/adminUsers.ts";
import { Notifications } from "../src/records/core/notifications.ts";
import type { MobileLink } from "../src/records/phone/mobileLinks.ts";
import { CompanyTransfers } from "../src/records/transfers/companyTransfers.ts";
import { Companies, type Company } from "../src/records/workforce/companies.ts";
import type { Answer, Caller } from "./httpCaller.ts";
import { makeCompany, makeUser } from "./people.ts";
import { makeLink } from "./phone.ts";
import { TEST_VALUES } from "./settings.ts";

type Api = { call: Caller };

export const TRANSFER_SETTINGS = {
  TRANSFER_DIRECTOR_APPROVAL: "on",
  ADMIN_ALERT_EMAIL: "admins@example.com",
  ADMIN_INTERNAL_RATE_MAX: "100000",
  MOBILE_INTERNAL_TRANSFER_MAX: "100000",
  GENERAL_RATE_MAX: "100000",
};
export const DECLARED = { hmrcAuthorisedDeclared: true };
export const REASON = { reason: "The client changed its mind" };

let made = 0;

export const inDays = (days: number): Date => new Date(Date.now() + days * DAY_MS);

/** The data of a successful response. */
export function dataOf({ status, body }: Answer): Answer["body"] {
  if (status >= 300) throw new Error(`refused with ${status}: ${JSON.stringify(body)}`);
  return body.data;
}

/** The paths of `get` and `post` are under /company-transfers. */
export function callerWith(api: Api, token: string) {
  const call = (method: string, path: string, body?: unknown) =>
    api.call(method, path, { token, body });
  return {
    token,
    call,
    get: (path: string) => call("GET", `/company-transfers${path}`),
    post: (path: string, body: object = {}) => call("POST", `/company-transfers${path}`, body),
  };
}

export async function makeAgent(api: Api, agentName: string, fields: Partial<User> = {}) {
  const user = await makeUser({ agentName, payeAgentIdCode: "AG-1", ...fields });
  const caller = callerWith(api, await generateToken(user));
  const agentCode: string = dataOf(await caller.get("/agent-code")).agentCode;
  return { ...caller, _id: user._id, id: user.id, email: String(user.email), agentCode };
}

export type Agent = Awaited<ReturnType<typeof makeAgent>>;

/** `x` is the company's current agent and `y` the new one. `claim` is the body of a claim by PAYE references. */
export async function makeParties(api: Api, fields: Partial<Company> = {}) {
  const [x, y] = await Promise.all([makeAgent(api, "Old Office"), makeAgent(api, "New Office")]);
  made += 1;
  const payeRef = `AB${made}`;
  const refs = {
    payeReference1: "123",
    payeReference2: payeRef,
    accountOfficeReference: "123PA00012345",
  };
  const company = await makeCompany({
    agentId: x._id,
    companyName: "Moving Ltd",
    ...refs,
    ...fields,
  });
  const typed = {
    employerPayeRef: ` 123 / ${payeRef.toLowerCase()}`,
    accountsOfficeRef: "123pa 00012345",
  };
  return { x, y, company, refs, claim: { method: "refs", ...typed, ...DECLARED } };
}

export type Parties = Awaited<ReturnType<typeof makeParties>>;
type Sides = Pick<Parties, "x" | "y" | "company">;

export function requestBody({ y, company }: Sides, options: object = {}) {
  return { companyId: company.id, agentCode: y.agentCode, clientInstruction: true, ...options };
}

/** `x` asks `y` to take the company. Returns the transfer's id. */
export async function request(sides: Sides, options: object = {}): Promise<string> {
  return dataOf(await sides.x.post("", requestBody(sides, options))).transfer.id;
}

export async function moveCompany(
  sides: Sides,
  options: object = {},
  acceptance: object = {},
): Promise<string> {
  const id = await request(sides, options);
  const { status } = dataOf(
    await sides.y.post(`/${id}/accept`, { ...DECLARED, ...acceptance }),
  ).transfer;
  if (status !== "completed") throw new Error(`the transfer is ${status}`);
  return id;
}

export const stored = (id: string) => CompanyTransfers.findById(id).orFail().lean();

/** The company's current agent and its transfer marker. */
export async function holderOf({ company }: Pick<Parties, "company">) {
  const { agentId, transferState } = await Companies.findById(company._id).orFail().lean();
  return { agent: String(agentId), marker: transferState?.status ?? null };
}

/** The codes of the agent's open inbox items, oldest first. */
export async function inboxOf({ _id }: Pick<Agent, "_id">): Promise<string[]> {
  const items = await Notifications.find({ agentId: _id, resolvedAt: null })
    .sort({ _id: 1 })
    .lean();
  return items.map(({ code }) => code);
}

/** Calls as the admin API does. The paths are under /internal/company-transfers. */
export async function makeAdmin(api: Api, role: AdminRole = "super_admin") {
  made += 1;
  const { id } = await AdminUsers.create({
    email: `admin-${made}@example.com`,
    name: "Ada",
    passwordHash: "-",
    role,
  });
  const headers = { "x-admin-id": id, "x-admin-role": role };
  const call = (method: string, path: string, body?: object) =>
    api.call(method, `/internal/company-transfers${path}`, {
      token: TEST_VALUES.ADMIN_INTERNAL_SECRET,
      headers,
      body,
    });
  return {
    id,
    get: (path: string) => call("GET", path),
    post: (path: string, body: object = {}) =>
      call("POST", path, { reason: "Private words", ...body }),
  };
}

/** Calls as the mobile API does for the company's Owner. */
export async function makeDirector(
  api: Api,
  { company }: Pick<Parties, "company">,
  fields: Partial<MobileLink> = {},
) {
  const link = await makeLink({ companyId: company._id, linkedAt: inDays(-30), ...fields });
  const dir = { accountId: link.accountId, linkId: link._id };
  const act = (action: string, body: object = {}, opts: object = { stepUp: true }) =>
    api.call("POST", "/internal/mobile/transfer", {
      token: TEST_VALUES.MOBILE_INTERNAL_SECRET,
      body: { action, dir, body, opts },
    });
  return { link, act };
}

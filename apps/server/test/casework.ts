/** Cases that wait for an administrator, for tests of the admin API and its panel. They need `TRANSFER_SETTINGS`. */
import { Types } from "mongoose";
import { type SupportTicket, SupportTickets } from "../src/records/office/supportTickets.ts";
import { MobileDevices } from "../src/records/phone/mobileDevices.ts";
import type { Company } from "../src/records/workforce/companies.ts";
import type { Caller } from "./httpCaller.ts";
import { makePayRun } from "./payRuns.ts";
import { makeCompany, makeUser } from "./people.ts";
import { makeLink, makePhoneAccount } from "./phone.ts";
import { dataOf, DECLARED, makeAgent, makeDirector, makeParties } from "./transfers.ts";

type Api = { call: Caller };

export const CONCERN = "The client still owes us for March, and told us nothing of a move.";

/** The director and the new agent have agreed, and the current agent has raised a concern. */
export async function disputedTransfer(api: Api, company: Partial<Company> = {}) {
  const parties = await makeParties(api, company);
  const director = await makeDirector(api, parties);
  const started = await director.act("start", { agentCode: parties.y.agentCode });
  const { id, ref } = dataOf(started).transfer as { id: string; ref: string };
  dataOf(await parties.y.post(`/${id}/accept`, DECLARED));
  dataOf(await parties.x.post(`/${id}/dispute`, { reason: CONCERN }));
  return { ...parties, id, ref };
}

/** A claim whose references match a company at "Old Office" and another at "Third Office". */
export async function ambiguousClaim(api: Api, company: Partial<Company> = {}) {
  const parties = await makeParties(api, company);
  const third = await makeAgent(api, "Third Office");
  await makeCompany({ agentId: third._id, ...company, ...parties.refs });
  const { id, ref } = dataOf(await parties.y.post("/claim", parties.claim));
  return { ...parties, id: id as string, ref: ref as string };
}

/** Blocks the company's move with OPEN_HMRC_RESPONSE. */
export async function awaitHmrc(company: { _id: Types.ObjectId }): Promise<void> {
  await makePayRun(company, { payDate: "2026-10-23", submissionStatus: "pending", payrolls: [] });
}

/** An Owner who waits for verification, and is signed in on two phones. */
export async function waitingOwner(email: string, fields: Partial<Company> = {}) {
  const agent = await makeUser({ agentName: "Wharfe Payroll" });
  const company = await makeCompany({ agentId: agent._id, ...fields });
  const { _id: accountId } = await makePhoneAccount({ email });
  const link = await makeLink({ companyId: company._id, accountId, status: "pending_admin" });
  await MobileDevices.insertMany(["one", "two"].map((installId) => ({ accountId, installId })));
  return { linkId: String(link._id), accountId: String(accountId) };
}

/** A raw ticket that bypasses the model's defaults and timestamps, so it can stand for an older version's ticket. */
export function ticketRecord(fields: Partial<SupportTicket> = {}) {
  const { agentId = new Types.ObjectId(), createdAt = new Date("2026-05-01T09:00:00Z") } = fields;
  return {
    _id: new Types.ObjectId(),
    agentId,
    ownerId: agentId,
    ownerType: "agent",
    subject: "A payslip is missing",
    description: "Since Friday.",
    category: "payroll",
    priority: "medium",
    status: "open",
    createdAt,
    updatedAt: createdAt,
    ...fields,
  };
}

export async function storeTicket(fields: Partial<SupportTicket> = {}): Promise<string> {
  return String((await SupportTickets.collection.insertOne(ticketRecord(fields))).insertedId);
}

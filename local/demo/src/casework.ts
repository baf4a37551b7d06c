/** Cases for the admin panel: a ticket to answer, a claim that matches two companies, and an Owner to verify. */
import type { NewTicket } from "@quorvex/contracts/api/support";
import { type Login, openBureau, signIn } from "./account.ts";
import type { Api } from "./api.ts";
import { GARAGE } from "./moreClients.ts";
import { addCompany, type Client } from "./office.ts";
import { joinAsContact, PHONE_LOGINS, type PhonePlace } from "./phones.ts";

const THIRD_LOGIN: Login = { email: "priya@marsh.example", password: "four amber invoices" };
const THIRD_BUREAU = {
  firstName: "Priya",
  lastName: "Marsh",
  agentName: "Marsh & Co",
  payeAgentIdCode: "AG-3003",
};

const TICKET: NewTicket = {
  subject: "Our claim for a new client is still waiting",
  description: "We claimed Otley Road Garage by its PAYE reference. Their payday is next week.",
  category: "companies",
  priority: "high",
};

/** The address is neither the company's nor a director's, so an administrator has to verify it. */
async function addWaitingOwner(client: Client, place: PhonePlace): Promise<void> {
  await client.bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
    employerApp: true,
  });
  await joinAsContact(client, place, "owner", {
    ...PHONE_LOGINS.owner,
    email: "rosa@post.example",
  });
}

/** Needs the clients of `addMoreClients`. Runs once, so that a restart keeps what was decided. */
export async function addCasework(
  { url, mailUrl, mobileUrl }: { url: string; mailUrl: string; mobileUrl: string | undefined },
  claimant: Api,
): Promise<void> {
  if (await signIn(url, THIRD_LOGIN)) return;
  const bureau = await openBureau(url, mailUrl, THIRD_LOGIN, THIRD_BUREAU);
  // The same references as the first bureau's garage, so that the claim matches two companies.
  await addCompany(bureau, { ...GARAGE, companyName: `${GARAGE.companyName} (2019)` });
  await claimant.call("POST", "/company-transfers/claim", {
    method: "refs",
    employerPayeRef: `${GARAGE.payeReference1}/${GARAGE.payeReference2}`,
    accountsOfficeRef: GARAGE.accountOfficeReference,
    hmrcAuthorisedDeclared: true,
  });
  await claimant.call("POST", "/support/tickets", TICKET);
  if (!mobileUrl) return;
  const cafe = await addCompany(bureau, {
    companyName: "Saltaire Mill Café Ltd",
    companyEmail: "hello@millcafe.example",
    payeReference2: "SM8801",
  });
  await addWaitingOwner(cafe, { mobileUrl, mailUrl });
}

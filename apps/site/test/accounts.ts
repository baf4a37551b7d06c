/** The links in the account mails. */
import { apiAt, type Login } from "@quorvex/demo";
import type { System } from "@quorvex/server/test/wholeSystem/system";

async function mailedLink(system: System, address: string, page: string): Promise<string> {
  const { links } = await system.mail.next(address);
  return links.find((link) => link.includes(page)) ?? mailedLink(system, address, page);
}

/** Registers a bureau and returns the link of its confirmation mail. */
export async function register(system: System, login: Login): Promise<string> {
  const name = login.email.split("@")[0];
  await apiAt(system.apiUrl).call("POST", "/auth/register", {
    type: "agent",
    ...login,
    title: "Mrs",
    firstName: name,
    lastName: "Weir",
    agentName: `Weir Payroll ${name}`,
    payeAgentIdCode: `AG-${name}`,
    companyFullAddress: "9 Quay Street",
    companyCity: "Hull",
    companyPostcode: "HU1 1AA",
    companyTelephone: "01482000000",
  });
  return mailedLink(system, login.email, "/verify-email#t=");
}

export async function resetLink(system: System, email: string): Promise<string> {
  await apiAt(system.apiUrl).call("POST", "/auth/password/forgot", { email });
  return mailedLink(system, email, "/reset-password#t=");
}

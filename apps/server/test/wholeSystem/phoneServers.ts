/** The phone's side of a system: the mobile API, its worker and the push stand-in. */
import { demonstratePhones, PHONE_LOGINS } from "@quorvex/demo";
import { type MobileProcesses, startMobileProcesses } from "../mobileProcesses.ts";
import { type PhoneLogin, TestPhone } from "../testPhone.ts";
import type { System } from "./system.ts";

export interface PhoneServerOptions {
  instances?: number;
  /** "demo" (the default) adds the four people of `PHONE_LOGINS` to the demonstration data, and publishes its payslips. */
  people?: "demo" | "none";
  /** Environment variables. The rate limits are off unless `MOBILE_RATE_DISABLE` is "". */
  settings?: Readonly<Record<string, string>>;
}

export interface PhoneServers extends MobileProcesses {
  /** The first instance, without "/v1". */
  url: string;
  /** A phone without a screen, not signed in yet. */
  phone(login: PhoneLogin): TestPhone;
}

async function addDemoPeople(system: System, mobileUrl: string): Promise<void> {
  const { api: bureau } = await system.signIn();
  const { data } = await bureau.call<{ data: { _id: string; companyName: string }[] }>(
    "GET",
    "/companies",
  );
  const companyId = data.find(({ companyName }) => /joinery/iu.test(companyName))?._id ?? "";
  await demonstratePhones({ bureau, companyId }, { mobileUrl, mailUrl: system.mailUrl });
  // Takes the registrations' mails out of `mail.next`, so that a test doesn't enter their codes.
  const addresses = new Set<string>(Object.values(PHONE_LOGINS).map(({ email }) => email));
  const sent = system.mail
    .messages()
    .flatMap(({ to }) => to.filter((address) => addresses.has(address)));
  await Promise.all(sent.map((address) => system.mail.next(address)));
}

export async function startPhoneServers(
  system: System,
  options: PhoneServerOptions = {},
): Promise<PhoneServers> {
  const settings = {
    ...system.settings(),
    MAIN_API_INTERNAL_URL: system.apiUrl,
    MOBILE_RATE_DISABLE: "1",
    ...options.settings,
  };
  const processes = await startMobileProcesses(settings, options.instances);
  const [url = ""] = processes.urls;
  if (options.people !== "none") await addDemoPeople(system, url);
  return {
    ...processes,
    url,
    phone: (login) => new TestPhone({ urls: processes.urls, mail: system.mail }, login),
  };
}

/** What the payroll office does in a test, through the main API. */
import type { InviteLetter } from "@quorvex/contracts/phoneAccess";
import { openBureau, payrollRows } from "@quorvex/demo";
import { toYmd } from "@quorvex/rules/calendar/days";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { TestPhone } from "@quorvex/server/test/testPhone";
import type { PhoneApp } from "./app.ts";

/**
 * Each call signs in and reads the companies and payroll rows again, so `employees` is a snapshot:
 * a change made afterwards through the API doesn't show in it.
 */
export async function officeOf({ system }: PhoneApp) {
  const { api } = await system.signIn();
  // Takes the `data` part out of the API's answer. `Data` is the caller's claim about its shape
  // and isn't checked at run time.
  const data = async <Data>(method: string, path: string, body?: object) =>
    (await api.call<{ data: Data }>(method, path, body)).data;
  const companies = await data<{ _id: string; companyName: string; utrNumber: string }[]>(
    "GET",
    "/companies",
  );
  const company = companies.find(({ companyName }) => /joinery/iu.test(companyName));
  if (!company) throw new Error("the demonstration has no joinery");
  const employees = await payrollRows({ bureau: api, companyId: company._id });

  /** Invites an employee of the joinery by letter. */
  async function invite(firstName: string, includeEmployeeIds: string[] = []) {
    const row = employees.find((one) => one.firstName === firstName);
    const { letter } = await data<{ letter: InviteLetter }>(
      "POST",
      `/mobile-access/employees/${idText(row?._id)}/invite`,
      { channel: "letter", includeEmployeeIds },
    );
    // The token is the last path segment of the letter's URL, so one that ends in "/invite/abc"
    // gives "abc". A missing birth date or number becomes an empty string.
    return {
      code: letter.code,
      url: letter.url,
      token: letter.url.split("/").at(-1) ?? "",
      dob: toYmd(row?.dateOfBirth) ?? "",
      nino: row?.nicNumber ?? "",
    };
  }

  return { api, data, company, companies, employees, invite };
}

export type Office = Awaited<ReturnType<typeof officeOf>>;

/** A new account, for a test that changes it or uses up its three codes. */
export async function join(app: PhoneApp, firstName: string): Promise<TestPhone> {
  // The token goes into the paths below, and the rest of the letter is sent as the answers that
  // accept the invitation.
  const { token, ...answers } = await (await officeOf(app)).invite(firstName);
  const email = `${firstName.toLowerCase()}@home.example`;
  const phone = app.servers.phone({ email, password: "a long green sentence" });
  // The order matters: registering returns the challenge that the device code answers, and the
  // items are read and the first accepted after that.
  const { challengeId } = await phone.data(`POST /invites/${token}/register`, phone.credentials());
  await phone.enterDeviceCode(challengeId);
  const { items } = await phone.data<{ items: { inviteId: string }[] }>(`GET /invites/${token}`);
  await phone.data(`POST /invites/${token}/items/${items[0]?.inviteId}/accept`, { answers });
  return phone;
}

/** Offers the joinery to a new bureau. The Owner has to approve. */
export async function offerTransfer(app: PhoneApp, email = "next@bureau.example") {
  const { data, company } = await officeOf(app);
  const next = await openBureau(app.system.apiUrl, app.system.mailUrl, {
    email,
    password: "the next bureau's password",
  });
  // The agent code is the new bureau's own, so its session fetches it. The offer itself is posted
  // by the present bureau.
  const { agentCode } = (
    await next.call<{ data: { agentCode: string } }>("GET", "/company-transfers/agent-code")
  ).data;
  const { transfer } = await data<{ transfer: { id: string } }>("POST", "/company-transfers", {
    companyId: company._id,
    agentCode,
    clientInstruction: true,
    yearEndHandedOver: true,
  });
  return { next, transferId: transfer.id };
}

/** The joinery's people in the phone app: an employee, a leaver, the director as Owner, and a Viewer. */
import { setTimeout as delay } from "node:timers/promises";
import type { SignedIn } from "@quorvex/contracts/api/mobile/auth";
import type {
  CompanyPhoneAccess,
  EmployeePhoneAccess,
  InviteAnswers,
  InviteGroupView,
  InviteLetter,
} from "@quorvex/contracts/phoneAccess";
import { toYmd } from "@quorvex/rules/calendar/days";
import { DEFAULT_PERMISSIONS } from "@quorvex/rules/phone/mobilePermissions";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Login } from "./account.ts";
import { type Api, apiAt } from "./api.ts";
import type { Client } from "./office.ts";
import { payrollRows } from "./payRun.ts";
import { shareWithEmployee } from "./phoneDocuments.ts";

const password = "three green payslips";

/**
 * With satisfies, each entry is checked as a Login while the role names stay known as keys, which
 * signInPhone uses for the type of its role.
 */
export const PHONE_LOGINS = {
  employee: { email: "tom@joinery.example", password },
  leaver: { email: "daniel@joinery.example", password },
  owner: { email: "amara@joinery.example", password },
  viewer: { email: "books@joinery.example", password },
} satisfies Record<string, Login>;

/** The device on which all four have registered. It signs in without a mailed code. */
export const DEMO_INSTALL_ID = "demonstration";

/**
 * The mobile API's address without its /v1, and the mail catcher from which codes and invitation
 * links are read.
 */
export interface PhonePlace {
  mobileUrl: string;
  mailUrl: string;
}

/**
 * Takes the payload out of the { data } envelope. The caller states the type; nothing is checked
 * at run time.
 */
export async function dataOf<Data>(
  api: Api,
  method: string,
  path: string,
  body?: object,
): Promise<Data> {
  return (await api.call<{ data: Data }>(method, path, body)).data;
}

/** Finds the newest mail to `address` that matches `pattern`, and returns the first capture group. */
async function mailed(mailUrl: string, address: string, pattern: RegExp): Promise<string> {
  // Mail arrives some time after the request that causes it, so this polls: 600 tries with 100 ms
  // between them, or about a minute plus the time of the fetches.
  for (let tries = 0; tries < 600; tries += 1) {
    const mails = (await (await fetch(`${mailUrl}/messages`)).json()) as {
      to: string[];
      text: string;
    }[];
    // Mails to others and mails without a match become empty arrays and drop out. The first one
    // left is taken, so the newest wins only as long as the catcher lists the newest first.
    const [match] = mails.flatMap(
      ({ to, text }) => (to.includes(address) && pattern.exec(text)?.[1]) || [],
    );
    if (match) return match;
    await delay(100);
  }
  throw new Error(`no mail has come to ${address}`);
}

/** Registers through an invitation, enters the mailed code and accepts. */
async function join(
  { mobileUrl, mailUrl }: PhonePlace,
  login: Login,
  token: string,
  answers: InviteAnswers,
): Promise<void> {
  // Has no token yet. Registering and verifying the code go through this client, and only the
  // acceptance at the end uses the tokens that verifying returns.
  const stranger = apiAt(`${mobileUrl}/v1`);
  const device = {
    installId: DEMO_INSTALL_ID,
    platform: "ios",
    model: "Demonstration phone",
    locale: "en-GB",
  };
  const { challengeId } = await dataOf<{ challengeId: string }>(
    stranger,
    "POST",
    `/invites/${token}/register`,
    { ...login, device },
  );
  // Takes six digits only where white space or the end of the text is on both sides, so part of a
  // longer number or of a link doesn't count.
  const code = await mailed(mailUrl, login.email, /(?:^|\s)(\d{6})(?:\s|$)/u);
  const { tokens } = await dataOf<SignedIn>(stranger, "POST", "/auth/device/verify", {
    challengeId,
    code,
  });
  // An invitation can hold several items; only the first is accepted.
  const { items } = await dataOf<InviteGroupView>(stranger, "GET", `/invites/${token}`);
  await apiAt(stranger.url, tokens.accessToken).call(
    "POST",
    `/invites/${token}/items/${items[0]?.inviteId}/accept`,
    { answers },
  );
}

/**
 * Goes by first name and takes the first match, so the names in the demonstration have to differ.
 * The keys dob and nino are those of the invitation's answers, which lets joinByLetter pass them
 * on unchanged. A missing birth date or NI number becomes an empty string.
 */
export async function employeeNamed(client: Client, name: string) {
  const row = (await payrollRows(client)).find(({ firstName }) => firstName === name);
  if (!row) throw new Error(`the demonstration has no employee ${name}`);
  return { id: idText(row._id), dob: toYmd(row.dateOfBirth) ?? "", nino: row.nicNumber ?? "" };
}

async function joinByLetter(
  client: Client,
  place: PhonePlace,
  name: string,
  login: Login,
): Promise<void> {
  // Splits off the id for the path; what remains, dob and nino, proves who the employee is when
  // the invitation is accepted.
  const { id, ...answers } = await employeeNamed(client, name);
  const { letter } = await dataOf<{ letter: InviteLetter }>(
    client.bureau,
    "POST",
    `/mobile-access/employees/${id}/invite`,
    { channel: "letter" },
  );
  // The token is the last segment of the letter's link: a link ending in /invite/abc gives abc.
  await join(place, login, letter.url.split("/").at(-1) ?? "", { ...answers, code: letter.code });
}

/**
 * A contact is invited by e-mail and answers with the company's UTR, where an employee has a
 * letter and answers with personal details. Another login can be given in place of the
 * demonstration's own for that role.
 */
export async function joinAsContact(
  { bureau, companyId }: Client,
  place: PhonePlace,
  role: "owner" | "viewer",
  login: Login = PHONE_LOGINS[role],
): Promise<void> {
  const { utrNumber } = await dataOf<{ utrNumber: string }>(
    bureau,
    "GET",
    `/companies/${companyId}`,
  );
  await bureau.call("POST", `/mobile-access/companies/${companyId}/contacts/invite`, {
    email: login.email,
    role,
    permissions: DEFAULT_PERMISSIONS,
  });
  // The invitation mail is read before join starts, as the mailed code then goes to the same
  // address. The two patterns tell these mails apart.
  await join(place, login, await mailed(place.mailUrl, login.email, /\/invite\/([\w-]+)/u), {
    utr: utrNumber,
  });
}

/** Oldest first. */
export async function acceptedRunIds({ bureau, companyId }: Client): Promise<string[]> {
  const runs = `/payroll/company/${companyId}/batch`;
  const { batches } = await dataOf<{ batches: { _id: string; submissionStatus: string }[] }>(
    bureau,
    "GET",
    `${runs}?limit=1000`,
  );
  const accepted = batches.filter(({ submissionStatus }) => submissionStatus === "accepted");
  // The API's list is taken to start with the newest run, hence the reversal.
  return accepted.map(({ _id }) => _id).toReversed();
}

async function publishAcceptedRuns(client: Client): Promise<void> {
  const runs = `/payroll/company/${client.companyId}/batch`;
  // Publishes one run at a time, so they appear in the order in which they were made.
  for (const runId of await acceptedRunIds(client))
    await client.bureau.call("PUT", `${runs}/${runId}/publish`, { action: "publish" });
}

/** Needs a running mobile API. Does nothing, and returns false, once the company has phone contacts. */
export async function demonstratePhones(client: Client, place: PhonePlace): Promise<boolean> {
  const { bureau, companyId } = client;
  const access = `/mobile-access/companies/${companyId}`;
  // The contacts are the only sign of an earlier run that is checked.
  if ((await dataOf<CompanyPhoneAccess>(bureau, "GET", access)).contacts.length > 0) return false;
  await bureau.call("PUT", `${access}/settings`, {
    employeeApp: true,
    employerApp: true,
    chat: true,
    payslipPublish: "auto",
  });
  // An Owner with a director's address needs no administrator's approval.
  await bureau.call("PUT", `/employees/${(await employeeNamed(client, "Amara")).id}`, {
    email: PHONE_LOGINS.owner.email,
  });
  // The four can join at the same time because each has its own address, and mailed looks only at
  // mail to the address it is given.
  await Promise.all([
    joinAsContact(client, place, "owner"),
    joinAsContact(client, place, "viewer"),
    joinByLetter(client, place, "Tom", PHONE_LOGINS.employee),
    joinByLetter(client, place, "Daniel", PHONE_LOGINS.leaver),
  ]);
  // Daniel's P45 is made after he has joined. He can still be found by name later, since
  // payrollRows includes leavers.
  const leaver = await employeeNamed(client, "Daniel");
  await bureau.call("POST", `/employees/${leaver.id}/p45`, {});
  await shareWithEmployee(client, leaver.id, "Reference letter");
  await shareWithEmployee(client, (await employeeNamed(client, "Tom")).id, "Employment contract");
  // Comes last, when all four have joined.
  await publishAcceptedRuns(client);
  return true;
}

/** Invites an employee who has no phone account yet, and says how to accept the invitation in the app at `appUrl`. */
export async function openInvitation(client: Client, appUrl: string): Promise<string> {
  // Stops at the first employee without a linked account. Those before are skipped, and those
  // after are not looked at.
  for (const row of await payrollRows(client)) {
    const access = `/mobile-access/employees/${idText(row._id)}`;
    const { link } = await dataOf<EmployeePhoneAccess>(client.bureau, "GET", access);
    if (link) continue;
    // Made anew on each call, as only an accepted invitation gives the employee a link.
    const { letter } = await dataOf<{ letter: InviteLetter }>(
      client.bureau,
      "POST",
      `${access}/invite`,
      { channel: "letter" },
    );
    return [
      `an open invitation for ${row.firstName}: ${appUrl}/app/invite/${letter.url.split("/").at(-1)} or the code ${letter.code};`,
      `the answers are the date of birth ${toYmd(row.dateOfBirth)} and the NI number ${row.nicNumber}; codes arrive in the mail catcher`,
    ].join("\n");
  }
  return "every employee has accepted an invitation to the phone app";
}

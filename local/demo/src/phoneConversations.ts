/** Requests and chats between the joinery's people in the phone app and their payroll office. */
import type { SignedIn } from "@quorvex/contracts/api/mobile/auth";
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import type { NewRequest } from "@quorvex/contracts/api/mobile/requests";
import type { UploadAddress } from "@quorvex/contracts/api/mobile/shared";
import type { StaffRequestRow } from "@quorvex/contracts/serviceRequest";
import { addDays } from "@quorvex/rules/calendar/days";
import { type Api, apiAt } from "./api.ts";
import type { Client } from "./office.ts";
import { dataOf, DEMO_INSTALL_ID, employeeNamed, PHONE_LOGINS } from "./phones.ts";

/**
 * Doubles as the marker that the conversations exist: demonstrateConversations looks for a payslip
 * query with exactly this subject before it sends anything.
 */
const OVERTIME_SUBJECT = "Saturday overtime";
/**
 * Keep this text plain ASCII, because uploadTimesheet declares its length in characters as the
 * size in bytes. The /Length of 68 counts the characters of the line from BT to ET, so it has to
 * change with that line.
 */
const TIMESHEET = `%PDF-1.4
1 0 obj<</Type/Catalog/Pages 2 0 R>>endobj
2 0 obj<</Type/Pages/Kids[3 0 R]/Count 1>>endobj
3 0 obj<</Type/Page/Parent 2 0 R/MediaBox[0 0 595 842]/Contents 4 0 R/Resources<</Font<</F<</Type/Font/Subtype/Type1/BaseFont/Helvetica>>>>>>>>endobj
4 0 obj<</Length 68>>stream
BT /F 16 Tf 72 760 Td (Timesheet: Tom Bailey, Saturday, 6 hrs) Tj ET
endstream endobj
trailer<</Root 1 0 R>>
%%EOF
`;

/**
 * A signed-in session. The api carries the person's access token, and linkId says under which of
 * the person's links requests, uploads and chats are sent.
 */
interface Phone {
  api: Api;
  linkId: string;
}

/** Null when the password isn't enough, as after the person has switched the authenticator on. */
async function signInPhone(
  mobileUrl: string,
  role: keyof typeof PHONE_LOGINS,
): Promise<Phone | null> {
  const url = `${mobileUrl}/v1`;
  // The install id has to be the one that join in phones.ts registered, since a login from that
  // device needs no mailed code.
  const device = {
    installId: DEMO_INSTALL_ID,
    platform: "ios",
    model: "Demonstration phone",
    locale: "en-GB",
  };
  // Partial, because the answer can come without tokens; the check below turns that case into
  // null.
  const { tokens } = await dataOf<Partial<SignedIn>>(apiAt(url), "POST", "/auth/login", {
    ...PHONE_LOGINS[role],
    device,
  });
  if (!tokens) return null;
  // The login went through a client without a token; everything from here on needs one that
  // carries it.
  const api = apiAt(url, tokens.accessToken);
  const { links } = await dataOf<MeView>(api, "GET", "/me");
  // Only the first link is used, and a person without links gets an empty linkId instead of an
  // error.
  return { api, linkId: links[0]?.linkId ?? "" };
}

/** Returns the request's path, which is the same on both APIs. */
async function sendRequest(
  { api, linkId }: Phone,
  body: Omit<NewRequest, "linkId">,
): Promise<string> {
  // The type of body leaves linkId out, so a caller can't replace the phone's own link by
  // spreading another one over it.
  const { request } = await dataOf<{ request: { id: string } }>(api, "POST", "/requests", {
    linkId,
    ...body,
  });
  return `/requests/${request.id}`;
}

/**
 * Uploads in three steps: the API hands out an address and a file id, the bytes go to that
 * address, and the API is told that they are there. The id returned is what a request lists in
 * attachmentIds.
 */
async function uploadTimesheet({ api, linkId }: Phone): Promise<string> {
  const file = { linkId, name: "timesheet.pdf", mime: "application/pdf", size: TIMESHEET.length };
  const { uploadUrl, fileId } = await dataOf<UploadAddress>(
    api,
    "POST",
    "/requests/uploads/presign",
    file,
  );
  // Uses fetch directly because uploadUrl is a complete address, not a path of the API. The
  // content type repeats the mime type declared when the address was requested.
  await fetch(uploadUrl, {
    method: "PUT",
    headers: { "Content-Type": file.mime },
    body: TIMESHEET,
  });
  await api.call("POST", `/requests/uploads/${fileId}/complete`, { linkId });
  return fileId;
}

/** The phone writes the first text, the office the second, and so on. */
async function chat(bureau: Api, { api, linkId }: Phone, texts: string[]): Promise<void> {
  const { conversation } = await dataOf<{ conversation: { id: string } }>(
    api,
    "POST",
    "/conversations/open",
    { linkId },
  );
  // Each message is awaited before the next one goes out, which keeps the conversation in the
  // order of the texts.
  for (const [index, text] of texts.entries()) {
    // Index 0 goes from the phone to /conversations/{id}/messages, index 1 from the office to
    // /chat/clients/{id}/messages, index 2 from the phone again. Both sides use the same
    // conversation id.
    const [sender, path] = index % 2 === 0 ? [api, "conversations"] : [bureau, "chat/clients"];
    await sender.call("POST", `/${path}/${conversation.id}/messages`, { text });
  }
}

/**
 * Plays both sides in turn: Tom's phone raises the requests, and the office answers some of them
 * through the bureau's API, on the path that sendRequest returned.
 */
async function asEmployee({ bureau }: Client, tom: Phone): Promise<void> {
  const letter = await sendRequest(tom, {
    kind: "document_request",
    subject: "Letter for my mortgage",
    payload: {
      docType: "employment_letter",
      message: "The lender wants my start date and my salary.",
    },
  });
  await bureau.call("PATCH", letter, {
    status: "resolved",
    resolution: { type: "applied", note: "The signed letter went in today’s post." },
  });
  // The overtime query refers to a payslip, so the published ones are fetched first. With none
  // published, items[0]?.pubId is undefined and the query names no payslip.
  const { items } = await dataOf<{ items: PubSummary[] }>(
    tom.api,
    "GET",
    `/employments/${tom.linkId}/payslips`,
  );
  // The upload inside attachmentIds is awaited while the body is being built, so the file is
  // complete before the request that refers to it is sent.
  const overtime = await sendRequest(tom, {
    kind: "payslip_query",
    subject: OVERTIME_SUBJECT,
    publicationId: items[0]?.pubId,
    payload: {
      category: "overtime",
      message: "I worked six hours on the last Saturday, but I can’t see them.",
    },
    attachmentIds: [await uploadTimesheet(tom)],
  });
  // The office only asks something back here and doesn't resolve the request, unlike the mortgage
  // letter above.
  await bureau.call("POST", `${overtime}/messages`, {
    text: "Thanks, Tom. Did Amara sign the timesheet off?",
  });
  // Gets no answer from the office in this demonstration, so it stays as the phone sent it.
  await sendRequest(tom, {
    kind: "details_change",
    payload: { fields: { phone: "07700 900482" } },
  });
  await chat(bureau, tom, [
    "Hello, when is the next pay day?",
    "Hello Tom. It’s the 28th, as usual.",
    "Thanks. Will the payslip be here on the same day?",
    "Yes, and the app tells you as soon as it’s ready.",
  ]);
}

/**
 * The employer's side of the app, with the same pattern as asEmployee: the phone raises a request,
 * then the office resolves it or replies. Dates are counted from today, so they lie ahead whenever
 * the demonstration is run.
 */
async function asOwner(client: Client, amara: Phone, today: string): Promise<void> {
  const { bureau } = client;
  // The office's client looks up Ella's id by her first name; employeeNamed throws if she is
  // missing, and then no request is sent.
  const raise = await sendRequest(amara, {
    kind: "change",
    employeeId: (await employeeNamed(client, "Ella")).id,
    payload: {
      fields: { pay: { type: "hourly", hourly: 14.5 } },
      effectiveDate: addDays(today, 30),
      note: "Agreed at her yearly review.",
    },
  });
  await bureau.call("PATCH", raise, {
    status: "resolved",
    resolution: { type: "next_payroll", note: "The new rate starts with next month’s pay run." },
  });
  // Starts 14 days from today and is first paid 35 days from today: with today at 2025-05-01, that
  // is 2025-05-15 and 2025-06-05.
  await sendRequest(amara, {
    kind: "starter",
    subject: "Hannah Reid",
    payload: {
      firstName: "Hannah",
      lastName: "Reid",
      dateOfBirth: "1999-03-14",
      gender: "female",
      address: { line1: "8 Mill Lane", line2: "Otley", postcode: "LS21 1AB" },
      startDate: addDays(today, 14),
      firstPayDate: addDays(today, 35),
      jobTitle: "Bench joiner",
      pay: { type: "salary", annual: 29_500 },
      payFrequency: "M1",
      starterDeclaration: "B",
      studentLoan: { has: true, plan: 2 },
    },
  });
  const question = await sendRequest(amara, {
    kind: "question",
    subject: "Christmas bonus",
    payload: { message: "We’d like to pay everyone £200 in December. When do you need the list?" },
  });
  await bureau.call("POST", `${question}/messages`, {
    text: "By the 15th, please. Is the £200 before or after tax?",
  });
  await chat(bureau, amara, [
    "This month’s hours are all in.",
    "Thank you, Amara. We’ll run the payroll tomorrow.",
  ]);
}

/** Needs the people of `demonstratePhones`. Does nothing the second time. */
export async function demonstrateConversations(
  client: Client,
  mobileUrl: string,
  today: string,
): Promise<void> {
  // The office's list is asked, not the phone's, so the check needs no sign-in.
  const { items } = await dataOf<{ items: StaffRequestRow[] }>(
    client.bureau,
    "GET",
    `/requests?companyId=${client.companyId}&kind=payslip_query`,
  );
  if (items.some(({ subject }) => subject === OVERTIME_SUBJECT)) return;
  // Without the employee's sign-in nothing at all is sent, not even the owner's part; without the
  // owner's, only that part is left out.
  const employee = await signInPhone(mobileUrl, "employee");
  if (!employee) return;
  await asEmployee(client, employee);
  const owner = await signInPhone(mobileUrl, "owner");
  if (owner) await asOwner(client, owner, today);
}

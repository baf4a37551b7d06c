/** The phone's journeys over HTTP and sockets, against two instances under the restricted database user. */
import { execFile } from "node:child_process";
import { fileURLToPath } from "node:url";
import { promisify } from "node:util";
import type { AccountLink, MeView } from "@quorvex/contracts/api/mobile/me";
import type {
  PaymentMonthDetail,
  PaymentYear,
  StaffRow,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { PayslipDetail, PubSummary } from "@quorvex/contracts/api/mobile/payslips";
import type { PublishedTaxYear } from "@quorvex/contracts/api/taxConfig";
import type { HmrcLiability } from "@quorvex/contracts/hmrcLiability";
import type { ImportApplied } from "@quorvex/contracts/hoursImport";
import {
  type Client,
  createPayRun,
  DEMO_INSTALL_ID,
  openBureau,
  PHONE_LOGINS,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { openScriptDatabase } from "@quorvex/server/test/scripts";
import type { PhoneLogin, TestPhone } from "@quorvex/server/test/testPhone";
import { unzipSync } from "fflate";
import { io, type Socket } from "socket.io-client";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import {
  type PhoneServers,
  startPhoneServers,
} from "@quorvex/server/test/wholeSystem/phoneServers";
import { startSystem, type System } from "@quorvex/server/test/wholeSystem/system";

/**
 * For everything that arrives in the background: look every 100 ms and give up after 90 seconds.
 */
const WAIT = { timeout: 90_000, interval: 100 };
const JOURNEY_MS = 400_000;

/**
 * The tests share this state and run in the order written. Data that one leaves behind is there
 * for the next, a later test moves the system's date, and the last one replaces `servers`.
 */
let system: System;
let servers: PhoneServers;
let client: Client;
let owner: TestPhone;
let area: string;
/**
 * Read once at the start. `idOf` looks names up here, so it knows only the employees of that
 * moment.
 */
let staff: StaffRow[];
const sockets: Socket[] = [];

/**
 * Calls the desktop's API and unwraps `data`. The default bureau is read from `client` at each
 * call, so the function works only after `beforeAll` has set it.
 */
async function desk<Data>(
  method: string,
  path: string,
  body?: object,
  bureau = client.bureau,
): Promise<Data> {
  return (await bureau.call<{ data: Data }>(method, path, body)).data;
}

/**
 * `Object.assign` returns the same phone, now with the demonstration's install ID, so the ID is in
 * place before the sign-in.
 */
function demoPhone(login: PhoneLogin): Promise<TestPhone> {
  return Object.assign(servers.phone(login), { installId: DEMO_INSTALL_ID }).signIn();
}

/**
 * The cast hides that an account without links gives undefined here.
 */
async function firstLink(phone: TestPhone): Promise<AccountLink> {
  return (await phone.data<MeView>("GET /me")).links[0] as AccountLink;
}

/**
 * Takes the first ready run among the 100 that are asked for. Two tests send a run, and each looks
 * it up just before sending.
 */
async function readyRunId(): Promise<string> {
  type Runs = { batches: { _id: string; submissionStatus: string }[] };
  const { batches } = await desk<Runs>(
    "GET",
    `/payroll/company/${client.companyId}/batch?limit=100`,
  );
  return batches.find(({ submissionStatus }) => submissionStatus === "ready")?._id ?? "";
}

/**
 * Matches the beginning of the full name, so a first name is enough as long as no earlier
 * employee's name starts the same way.
 */
const idOf = (firstName: string): string =>
  staff.find(({ name }) => name.startsWith(firstName))?.employeeId ?? "";

/**
 * Returns a live list: the handler goes on adding event names after the function has returned, so
 * callers can poll the same array. Only names are kept, not the data that came with them.
 */
async function listen({ tokens }: TestPhone, url = servers.url): Promise<string[]> {
  // A connection of its own for each call, without reconnecting: a dropped socket then stays
  // dropped instead of hiding the loss.
  const socket = io(url, {
    transports: ["websocket"],
    auth: { token: tokens?.accessToken },
    reconnection: false,
    forceNew: true,
  });
  // Kept before the connection is confirmed, so that `afterAll` also closes a socket that never
  // got through.
  sockets.push(socket);
  const events: string[] = [];
  socket.onAny((event: string) => events.push(event));
  await expect.poll(() => socket.connected, WAIT).toBe(true);
  return events;
}

/**
 * Creates an account from an invitation in a fixed order: register, confirm the device with the
 * code of the returned challenge, then read the invitation and accept its first item. `answers`
 * holds what the invited person must prove, which differs between an employee and a Viewer.
 */
async function register(login: PhoneLogin, token: string, answers: object): Promise<TestPhone> {
  const phone = servers.phone(login);
  await phone.enterDeviceCode(
    (await phone.data(`POST /invites/${token}/register`, phone.credentials({ locale: "tr-TR" })))[
      "challengeId"
    ],
  );
  const { items } = await phone.data<{ items: { inviteId: string }[] }>(`GET /invites/${token}`);
  await phone.data(`POST /invites/${token}/items/${items[0]?.inviteId}/accept`, { answers });
  return phone;
}

beforeAll(async () => {
  system = await startSystem({ settings: { TRANSFER_DIRECTOR_APPROVAL: "on" } });
  // Two instances, so that events and new rates have to reach more than one process. The short
  // reload interval keeps the test of the rates well within `WAIT`.
  servers = await startPhoneServers(system, {
    instances: 2,
    settings: { RATES_RELOAD_MS: "500" },
  });
  owner = await demoPhone(PHONE_LOGINS.owner);
  // Done before the tests, ahead of the Owner's first step-up.
  await owner.enableAuthenticator();
  const link = await firstLink(owner);
  area = `/companies/${link.linkId}`;
  client = { bureau: (await system.signIn()).api, companyId: link.company.id };
  staff = (await owner.data<{ items: StaffRow[] }>(`GET ${area}/employees`)).items;
}, JOURNEY_MS);

afterAll(async () => {
  // The clients go first, then the phone servers, then the system that these run on.
  for (const socket of sockets) socket.close();
  await servers?.stop();
  await system?.stop();
});

// Many reads swallow their failure, so a missing right could otherwise look like success.
afterEach(() => {
  // `splice(0)` empties the shared list while reading it, so a denial fails the test that caused
  // it and not the ones that follow.
  const denials = system.databaseDenials.splice(0);
  if (denials.length > 0) throw new Error(denials.join("\n"));
});

test(
  "an employee's way from the invitation to deleting the account",
  { timeout: JOURNEY_MS },
  async () => {
    // The code from the letter is used twice: it is exchanged for the token that opens the
    // invitation, and it is given again among the answers on acceptance.
    const { letter } = await desk<{ letter: { code: string } }>(
      "POST",
      `/mobile-access/employees/${idOf("Rhys")}/invite`,
      { channel: "letter" },
    );
    const login = { email: "rhys@joinery.example", password: "a long Welsh password" };
    const { exchangeToken = "" } = await servers
      .phone(login)
      .data("POST /invites/resolve-code", { code: letter.code });
    const phone = await register(login, exchangeToken, {
      dob: "1990-02-08",
      nino: "AB100104A",
      code: letter.code,
    });
    await phone.data("PUT /me/devices/current/push", { provider: "apns", token: "rhys-phone" });
    const { linkId } = await firstLink(phone);
    const job = `/employments/${linkId}`;

    expect(await sendPayRun(client, await readyRunId())).toBe("accepted");
    // Narrowed to this phone and this type, because the same run may notify others. The function
    // is used again at the end, to show that no second push followed.
    const pushed = () =>
      servers.push.pushes.filter(
        ({ token, data }) => token === "rhys-phone" && data["type"] === "payslip_published",
      );
    await expect.poll(() => pushed().length, WAIT).toBe(1);

    const { latestPayslip } = await phone.data<{ latestPayslip: PubSummary }>(`GET ${job}/home`);
    const { pubId } = latestPayslip;
    // The cut-off date accepts any payment day from 20 to 29 October 2026.
    expect(latestPayslip.period.paymentDate).toContain("2026-10-2");
    expect(await phone.data<PayslipDetail>(`GET ${job}/payslips/${pubId}`)).toMatchObject({
      summary: { net: latestPayslip.net },
      earnings: [{ key: "salary" }],
    });
    const { url = "" } = await phone.data(`POST ${job}/documents/download`, {
      kind: "payslip",
      pubId,
    });
    // The phone's paths are written without the version prefix, so `/v1/x` becomes `GET /x`.
    const download = `GET ${new URL(url).pathname.slice("/v1".length)}`;
    // Both requests go out at once to show that the link works a single time, even in a race.
    // Either may win, hence the sorting before the statuses are compared.
    const downloads = await Promise.all([phone.ask(download), phone.ask(download)]);
    expect(downloads.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([200, 410]);
    expect(downloads.find(({ status }) => status === 200)?.body).toMatch(/^%PDF/u);

    const upload = await phone.data("POST /requests/uploads/presign", {
      linkId,
      name: "timesheet.pdf",
      mime: "application/pdf",
      size: 4,
    });
    await fetch(upload["uploadUrl"] ?? "", {
      method: "PUT",
      headers: { "content-type": "application/pdf" },
      body: "%PDF",
    });
    await phone.data(`POST /requests/uploads/${upload["fileId"]}/complete`, { linkId });
    const question = {
      linkId,
      kind: "payslip_query",
      publicationId: pubId,
      payload: { category: "hours", message: "Is this right?" },
      attachmentIds: [upload["fileId"]],
    };
    // The question is tied to the payslip through `publicationId`. That is what makes the payslip
    // show it as `openQueryId` below.
    const { request } = await phone.data<{ request: { id: string } }>("POST /requests", question);
    await phone.data(`POST /requests/${request.id}/messages`, {
      linkId,
      text: "See the timesheet.",
    });
    const attachment = await phone.data(
      `GET /requests/${request.id}/attachments/${upload["fileId"]}/url?linkId=${linkId}`,
    );
    expect(await (await fetch(attachment["url"] ?? "")).text()).toBe("%PDF");
    expect(await phone.data(`GET ${job}/payslips/${pubId}`)).toMatchObject({
      openQueryId: request.id,
    });
    // The counterpart to the check after the account is deleted, when this one open request must
    // be gone.
    expect(await desk("GET", "/requests/counts")).toMatchObject({ open: 1 });

    // Connects to the second instance, so the chat events have to arrive there as well.
    const events = await listen(phone, servers.urls[1]);
    const { conversation } = await phone.data<{ conversation: { id: string } }>(
      "POST /conversations/open",
      { linkId },
    );
    const { message } = await phone.data<{ message: { id: string } }>(
      `POST /conversations/${conversation.id}/messages`,
      { text: "Helo" },
    );
    await phone.data(`PATCH /messages/${message.id}`, { text: "Hello" });
    // The message was edited after sending, and the bureau must see a single message with the new
    // text.
    expect(await desk("GET", `/chat/clients/${conversation.id}/messages`)).toMatchObject({
      messages: [{ text: "Hello" }],
    });
    await desk("POST", `/chat/clients/${conversation.id}/messages`, { text: "Hello, Rhys" });
    // Two messages were sent, the employee's own and the bureau's reply. The edit between them
    // must not arrive as a third.
    await expect
      .poll(() => events.filter((event) => event === "chat:message").length, WAIT)
      .toBe(2);
    // Only the bureau's reply counts as unread, not the employee's own message.
    expect(await phone.data(`GET ${job}/home`)).toMatchObject({ unreadChat: 1 });
    // This test is the first to listen, so its socket is number 0. The conversation has two
    // messages, and a read mark of 99 is brought down to 2.
    expect(
      await sockets[0]?.emitWithAck("chat:read", { conversationId: conversation.id, seq: 99 }),
    ).toEqual({ ok: true, seq: 2 });

    // Exporting the data and deleting the account each need a fresh step-up, made for exactly that
    // purpose.
    await phone.data("POST /me/export", {}, await phone.stepUp("export"));
    const isReady = () =>
      system.mail.messages().some(({ text }) => text.includes("mobile-exports"));
    // The archive is prepared in the background and announced by mail, so this wait gets 200
    // seconds instead of the usual 90.
    await expect.poll(isReady, { ...WAIT, timeout: 200_000 }).toBe(true);
    const archive = await fetch(await phone.mailed(/(http\S+mobile-exports[^\s)]+)/u));
    // The archive is opened, not just fetched, to check that it holds the payslips and also what
    // the bureau wrote in the chat.
    const files = unzipSync(new Uint8Array(await archive.arrayBuffer()));
    expect(Object.keys(files).filter((name) => name.startsWith("documents/payslip-"))).toHaveLength(
      7,
    );
    expect(Buffer.from(files["chats.json"] ?? []).toString()).toContain("Hello, Rhys");

    // The undefined body only keeps the step-up in third place. The socket opened earlier must
    // learn that its session has ended, and the old password must be refused like a wrong one.
    await phone.data("DELETE /me", undefined, await phone.stepUp("delete_account"));
    await expect.poll(() => events, WAIT).toContain("session:revoked");
    expect(await phone.outcome("POST /auth/login", phone.credentials())).toBe(
      "401 MOBILE_BAD_CREDENTIALS",
    );
    expect(await desk("GET", "/requests/counts")).toMatchObject({ open: 0 });
    expect(pushed()).toHaveLength(1);
    // The logs must hold neither the invitation's token, nor the end of the download link, nor the
    // email address. The last 30 characters are enough to recognise the link.
    expect(servers.logs()).not.toMatch(
      new RegExp(`${exchangeToken}|${download.slice(-30)}|rhys@`, "u"),
    );
  },
);

test.each(["monthly", "quarterly"])(
  "an Owner who pays %s sees the desktop's HMRC amounts",
  async (frequency) => {
    await desk("PUT", `/companies/${client.companyId}/hmrc-payment-frequency`, { frequency });
    const { months } = await desk<HmrcLiability>(
      "GET",
      `/companies/${client.companyId}/hmrc-payments`,
    );
    const { items } = await owner.data<PaymentYear>(`GET ${area}/payments`);
    // The months that the first payment covers: one when paying monthly, the first three when
    // paying quarterly.
    const firstPayment = months.slice(0, frequency === "monthly" ? 1 : 3);
    const sum = (amounts: number[]) => amounts.reduce((total, amount) => total + amount, 0);
    // The year's total must not depend on how it is split into payments. It is compared to two
    // decimals, because adding fractions in a different order can leave tiny differences.
    expect(sum(items.map(({ hmrc }) => hmrc.amount))).toBeCloseTo(
      sum(months.map(({ amount }) => amount)),
      2,
    );
    const detail = await owner.data<PaymentMonthDetail>(`GET ${area}/payments/26-27/1`);
    // A payment takes its reference and due date from the last month it covers: the first month
    // when monthly, the third when quarterly.
    expect(detail.hmrc).toMatchObject({
      reference: firstPayment.at(-1)?.reference,
      dueDate: firstPayment.at(-1)?.dueDate,
    });
    expect(detail.breakdown.tax).toBeCloseTo(
      sum(firstPayment.map(({ breakdown }) => breakdown.tax)),
      2,
    );
    expect(detail.pension.amount).toBeGreaterThan(0);
  },
);

test("rates that are published while the mobile API runs reach every instance", async () => {
  // The claim comes first. Without an `ea` part in the month's details the caps would be undefined
  // and the first comparison would fail.
  await desk("PUT", `/eps/company/${client.companyId}/settings`, {
    epsBroughtForward: { 2026: { eaClaimed: true } },
  });
  const caps = () =>
    Promise.all(
      servers.urls.map(
        async () => (await owner.data<PaymentMonthDetail>(`GET ${area}/payments/26-27/1`)).ea?.cap,
      ),
    );
  // The old cap is checked before anything is published, so the 4,000 further down can only come
  // from the new configuration.
  expect(await caps()).toEqual([10_500, 10_500]);

  const { taxYear, config } = await desk<PublishedTaxYear>("GET", "/tax-config");
  config.nic.employer.employmentAllowance = 4_000;
  // Written straight into the database, not through an API, so the running servers have to notice
  // it by themselves. It is the current configuration with one value changed, and the connection
  // closes even if the insert fails.
  const scripts = await openScriptDatabase(system.databaseUri);
  await scripts.db
    .collection("admin_tax_year_configs")
    .insertOne({ ...config, taxYear, status: "active" })
    .finally(() => scripts.close());
  await expect.poll(caps, WAIT).toEqual([4_000, 4_000]);
});

test("every screen's data can be read with the restricted rights", async () => {
  // These two reads supply the IDs that the longer paths below need.
  const { items: runs } = await owner.data<{ items: { batchId: string }[] }>(`GET ${area}/payruns`);
  const card = await owner.data<{ recentPayslips: { pubId: string }[] }>(
    `GET ${area}/employees/${idOf("Tom")}`,
  );
  const leaver = await demoPhone(PHONE_LOGINS.leaver);
  const job = `/employments/${(await firstLink(leaver)).linkId}`;
  const ofOwner = [
    "home",
    "files",
    "contacts",
    `payruns/${runs[0]?.batchId}`,
    `employees/${idOf("Tom")}/payslips/${card.recentPayslips[0]?.pubId}`,
  ];
  // The content is not compared here. The point is that each path answers, and that `afterEach`
  // then finds no denied read.
  await Promise.all([
    ...ofOwner.map((path) => owner.data(`GET ${area}/${path}`)),
    ...["payslips", "p60", "p45", "documents"].map((path) => leaver.data(`GET ${job}/${path}`)),
    ...["/links/discovered", "/notifications", "/companies", "/me/devices"].map((path) =>
      owner.data(`GET ${path}`),
    ),
  ]);
  expect(await leaver.data("GET /me")).toMatchObject({ companies: [{ section: "previous" }] });
  // `area` is `/companies/` and the link's ID. Split at the slashes it begins with an empty part,
  // so the ID is at index 2.
  expect(await owner.data(`GET /employer/agent?linkId=${area.split("/")[2]}`)).toMatchObject({
    officeName: "Hill Payroll Bureau",
  });
});

test("the demonstration can run again on its own data", async () => {
  // The promise rejects when the process ends with an error, so a second run that fails on
  // existing data fails the test before its output is read.
  const run = promisify(execFile);
  const main = fileURLToPath(new URL("../local/demo/src/main.ts", import.meta.url));
  const places = ["--api", system.apiUrl, "--mail", system.mailUrl, "--mobile-api", servers.url];
  // The child process gets the system's own date, so that both work with the same day. The rest of
  // the environment is passed on too, as `PATH` is needed to find `node`.
  const env = { ...process.env, QUORVEX_TODAY: system.today() };
  const { stdout } = await run("node", ["--conditions=quorvex", main, ...places], { env });
  expect(stdout).toContain(PHONE_LOGINS.owner.email);
});

// The address is entered with spaces around it and a capital letter, while the Viewer reads the
// mail and registers with the plain lower-case one.
test("an Owner invites and narrows a Viewer", async () => {
  const login = { email: "clerk@joinery.example", password: "a careful clerk's password" };
  await owner.data(
    `POST ${area}/contacts`,
    { email: " Clerk@joinery.example ", permissions: ["view.payments", "view.personPay"] },
    await owner.stepUp("contact_invite"),
  );
  const viewer = await register(login, await servers.phone(login).mailed(/\/invite\/([\w-]+)/u), {
    utr: "2234567890",
  });
  // The same ID serves both sides: the Viewer opens the company with it, and the Owner uses it to
  // name the contact.
  const { linkId } = await firstLink(viewer);
  // Listening begins before the Owner changes anything, or the event could be missed.
  const events = await listen(viewer);
  const card = `GET /companies/${linkId}/employees/${idOf("Tom")}`;
  expect(Object.keys(await viewer.data(card))).toContain("recentPayslips");

  // The contact has only just been created, so its permissions are still expected at version 0.
  await owner.data(
    `PUT ${area}/contacts/${linkId}/permissions`,
    { permissions: [], expectedVersion: 0 },
    await owner.stepUp("permissions"),
  );
  await expect.poll(() => events, WAIT).toContain("link:update");
  // Searching the answers as text finds the withheld fields at any depth. The Viewer may still
  // open these three screens, just without pay and personal details.
  expect(
    JSON.stringify([
      await viewer.data(card),
      await viewer.data(`GET /companies/${linkId}/employees`),
      await viewer.data(`GET /companies/${linkId}/home`),
    ]),
  ).not.toMatch(/recentPayslips|ninoMasked|address|lastNet|thisMonth/u);
  expect(await viewer.outcome(`GET /companies/${linkId}/payments`)).toBe(
    "403 MOBILE_PERMISSION_DENIED",
  );
  expect(await viewer.outcome(`POST /companies/${linkId}/contacts`, {})).toBe(
    "403 MOBILE_PERMISSION_DENIED",
  );

  // Narrowing and removing look different to the Viewer: a missing permission gives 403, but after
  // the removal the company is simply not found.
  await owner.data(`DELETE ${area}/contacts/${linkId}`);
  expect(await viewer.outcome(card)).toBe("404 MOBILE_NOT_FOUND");
});

test("an Owner approves the move to another bureau, and a Viewer can't", async () => {
  const next = await openBureau(system.apiUrl, system.mailUrl, {
    email: "next@bureau.example",
    password: "the next bureau's password",
  });
  // The undefined body is there so that `next` lands in the fourth place. Without it the call
  // would go to the client's present bureau.
  const { agentCode } = await desk<{ agentCode: string }>(
    "GET",
    "/company-transfers/agent-code",
    undefined,
    next,
  );
  await desk("POST", "/company-transfers", {
    companyId: client.companyId,
    agentCode,
    clientInstruction: true,
    yearEndHandedOver: true,
  });
  const { linkId } = await firstLink(owner);
  const { items } = await owner.data<{ items: { id: string }[] }>(
    `GET /employer/transfers?linkId=${linkId}`,
  );
  // Here the approval of the director is switched on, so the new transfer waits for the Owner.
  expect(items).toMatchObject([{ nextAction: "approve" }]);
  const approve = `POST /employer/transfers/${items[0]?.id}/approve`;
  const viewer = await demoPhone(PHONE_LOGINS.viewer);
  const viewersLink = { linkId: (await firstLink(viewer)).linkId };
  // The Viewer brings a valid step-up, so the refusal is about the role and not about a missing
  // confirmation. The Owner's first attempt shows the opposite case: the right role without the
  // step-up.
  expect(await viewer.outcome(approve, viewersLink, await viewer.stepUp("transfer_approve"))).toBe(
    "403 TRANSFER_FORBIDDEN",
  );
  expect(await owner.outcome(approve, { linkId })).toBe("401 MOBILE_STEPUP_REQUIRED");
  // The new bureau doesn't accept in this test, and the tests that follow go on working as the
  // first bureau.
  expect(
    await owner.data(approve, { linkId }, await owner.stepUp("transfer_approve")),
  ).toMatchObject({ transfer: { approvals: { director: "approved" } } });
});

test("a pay run uses the hours that an Owner has entered", { timeout: JOURNEY_MS }, async () => {
  // Sets the system to the day before the pay date of 27 November, which the rest of this test
  // uses.
  await system.restart("2026-11-26");
  // A second set of phone servers beside `servers`, without adding people again.
  const november = await startPhoneServers(system, { people: "none" });
  // The phone takes over the Owner's present session instead of signing in anew.
  const phone = Object.assign(november.phone(PHONE_LOGINS.owner), { tokens: owner.tokens });
  const enter = (name: string, hours: number) =>
    phone.data(`POST ${area}/employees/${idOf(name)}/hours`, { periodKey: "this", hours });
  // Hours entered on phones wait at the bureau as imports, and this lists the ones still pending
  // for the pay date.
  const waiting = async () =>
    (
      await desk<{ items: { importId: string }[] }>(
        "GET",
        `/timesheet-imports/company/${client.companyId}/mobile/pending?payDate=2026-11-27`,
      )
    ).items;
  try {
    await enter("Jack", 101.5);
    const importId = (await waiting())[0]?.importId;
    const { rows } = await desk<ImportApplied>(
      "POST",
      `/timesheet-imports/company/${client.companyId}/${importId}/apply`,
      {},
    );
    // Too late for this run: it must wait for the next one instead of vanishing with the applied import.
    await enter("Ella", 80);
    // The cast to a single row holds because Jack's hours are the only ones entered when the
    // import is applied.
    const [{ hourLines, workingHours, hourlyPrice }] = rows as [ImportApplied["rows"][number]];
    // The applied hours and their import's ID go into the pay run together, so the run records
    // where the hours came from.
    const imported = {
      hourLines,
      timesheetImportId: importId,
      salaryDetails: { salaryType: "hourly", workingHours, hourlyPrice },
    } as const;
    // The callback gives extra values for each employee. Only Jack gets some, and an empty object
    // leaves the others as they are.
    const entries = await workOut(client, "2026-11-27", ({ firstName }) =>
      firstName === "Jack" ? imported : {},
    );
    const runId = await createPayRun(client, "2026-11-27", entries);
    const run = await phone.data<{ rows: { employeeId: string; gross: number }[] }>(
      `GET ${area}/payruns/${runId}`,
    );
    // 101.5 hours at £13.10, and his benefit of £25.
    expect(run.rows.find(({ employeeId }) => employeeId === idOf("Jack"))?.gross).toBe(1354.65);
    // Exactly one import may be left. It has a new ID and holds one employee, which are the hours
    // entered for Ella after the first import was applied.
    expect(await waiting()).toMatchObject([
      { importId: expect.not.stringMatching(importId ?? "") as string, summary: { employees: 1 } },
    ]);
  } finally {
    // Runs after a failure too. `servers` is left alone, because the next test still needs it.
    await november.stop();
  }
});

test(
  "a worker that starts publishes what was missed, and pushes it",
  { timeout: JOURNEY_MS },
  async () => {
    const switchTo = (payslipPublish: string) =>
      desk("PUT", `/mobile-access/companies/${client.companyId}/settings`, { payslipPublish });
    const tom = await demoPhone(PHONE_LOGINS.employee);
    // The push address must be stored before the run is sent, as the phone does nothing more after
    // that.
    await tom.data("PUT /me/devices/current/push", { provider: "fcm", token: "tom-phone" });
    // The order creates the gap: the run is sent while publishing is manual, and the switch to
    // automatic comes when no phone server is running. Only a worker that looks for missed runs as
    // it starts can publish this payslip. The desktop's calls still work, since they go to the
    // system itself.
    await switchTo("manual");
    expect(await sendPayRun(client, await readyRunId())).toBe("accepted");
    await servers.stop();
    await switchTo("auto");

    // Assigned to the shared variable so that `afterAll` stops the new servers. The accounts are
    // already stored, so no people are added.
    servers = await startPhoneServers(system, { people: "none" });
    // The list must match in length too, so a second push, or one to another phone, would fail.
    await expect
      .poll(() => servers.push.pushes, WAIT)
      .toMatchObject([{ token: "tom-phone", data: { type: "payslip_published" } }]);
  },
);

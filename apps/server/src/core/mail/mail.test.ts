/*
 * Sends mails through the mail service to a local test server, and compares what arrives with what
 * the outbox and the audit log keep. Most tests start from `resetMail`, change one thing and await
 * `sendSystem`, or poll with `eventually` where the work goes on in the background. The later
 * tests replace the time limit, the transport's `send` or the server to look at the queue, aborted
 * sends, TLS and the mock. Mail server and database are shared; rows and settings are renewed
 * before each test.
 */
import { createServer } from "node:net";
import type { AddressInfo, Socket } from "node:net";
import { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { holdMessages, startTestMail, type TestMail } from "../../../test/mail.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { eventually } from "../../../test/eventually.ts";
import { SAMPLE_CODE, SAMPLE_TOKEN, SYSTEM_MAIL_SAMPLES } from "../../../test/systemMailSamples.ts";
import { deliver } from "./deliver.ts";
import {
  sendSystem,
  sendSystemLater,
  type SystemMail,
  type SystemTemplate,
} from "./mailService.ts";
import { getSystemTransport } from "./transports/systemTransport.ts";

/**
 * Distinctive enough to search for in everything stored: a single match means that the link
 * leaked.
 */
const TOKEN = "s3cret-t0ken";
const ADDRESS = "ada@example.com";

let database: TestDatabase;
let mail: TestMail;
let ownerId: Types.ObjectId;
beforeAll(async () => {
  // The mail server starts first, because the settings loaded next are taken from it.
  mail = await startTestMail();
  loadTestSettings(mail.settings);
  database = await startTestDatabase();
});
afterAll(async () => {
  await mail.stop();
  await database.stop();
});
beforeEach(async () => {
  await database.clear();
  // Some tests load other settings, such as the port of a silent server, which would otherwise
  // stay in force for the next test.
  loadTestSettings(mail.settings);
  const owner = await Users.create({ firstName: "Ada", email: ADDRESS, type: "agent" });
  ownerId = owner._id;
});

/**
 * The default name holds `<`, `>`, `&` and a letter outside ASCII, so each mail built from it also
 * exercises the escaping.
 */
function resetMail(changes: Partial<SystemMail<"password-reset">> = {}) {
  return {
    template: "password-reset",
    to: ADDRESS,
    vars: {
      firstName: "Ada <Kaya> & Söhne",
      resetUrl: `https://site.example/#t=${TOKEN}`,
      expiresMinutes: 30,
    },
    account: { model: "Users", id: ownerId },
    source: "auth.password-reset",
    ...changes,
  } satisfies SystemMail<"password-reset">;
}

/** The outbox and the audit log, as text. */
async function everythingStored(): Promise<string> {
  // Searching the rows as one text finds a leak in any field, including those that no test names.
  return JSON.stringify([await EmailOutbox.find().lean(), await Logs.find().lean()]);
}

test("a mail delivers its link, and neither the outbox nor the audit log stores it", async () => {
  const { outboxId } = await sendSystem(resetMail());
  const { subject, text, html, links } = await mail.next(ADDRESS);
  expect(subject).toBe("Choose your Quorvex password");
  expect(links).toEqual([`https://site.example/#t=${TOKEN}`]);
  // The text part shows the name as it was typed, while the HTML part must show it escaped.
  expect(text).toContain("Hello Ada <Kaya> & Söhne,");
  expect(html).toContain("Hello Ada &lt;Kaya&gt; &amp; Söhne,");

  expect(await EmailOutbox.findById(outboxId).lean()).toMatchObject({
    agentId: ownerId,
    kind: "system",
    status: "sent",
    attemptCount: 1,
    contextSnapshot: { vars: { expiresMinutes: 30 } },
  });
  expect(await Logs.findOne().lean()).toMatchObject({
    action: "email.sent",
    category: "Emails",
    actorId: ownerId,
  });
  // `toMatchObject` above would accept a stored `resetUrl` beside `expiresMinutes`; this check
  // wouldn't.
  expect(await everythingStored()).not.toContain(TOKEN);
});

test("a team member's mail belongs to the member's owner", async () => {
  const member = await Teams.create({ agentId: ownerId, email: "bora@example.com" });
  // Nothing is returned to wait for, so the test waits for the mail itself.
  sendSystemLater({
    template: "password-changed",
    to: member.email,
    vars: {
      firstName: "",
      changedAt: new Date("2026-07-01T12:05:00Z"),
      byAgent: true,
      agentName: "Ada",
    },
    account: { model: "Teams", id: member._id },
    source: "team.password-changed",
  });
  const { text } = await mail.next("bora@example.com");
  // 12:05 UTC is 13:05 in London, where summer time applies in July.
  expect(text).toContain("Ada set a new password for you on 1 July 2026 at 13:05 (UK time).");
  // The owner is found through the member's `agentId`, while `triggeredBy` still names the member.
  // The status isn't compared, since the row is marked as sent only after the server has the mail.
  expect(await EmailOutbox.findOne().lean()).toMatchObject({
    agentId: ownerId,
    triggeredBy: { userId: member._id },
  });
});

// "constructor" is a name that plain objects inherit, so looking a template up without checking
// for own keys would find something. The last address is really two, which must not pass as one
// recipient.
test.each([
  ["MAIL_TEMPLATE_VARS", { vars: { firstName: "", resetUrl: "", expiresMinutes: 30 } }],
  ["MAIL_TEMPLATE_UNKNOWN", { template: "constructor" as "password-reset" }],
  ["MAIL_ACCOUNT_REQUIRED", { account: undefined as never }],
  ["EMAIL_RECIPIENT_INVALID", { to: undefined }],
  ["EMAIL_RECIPIENT_INVALID", { to: "a@example.com, b@example.com" }],
])("%s is found before anything is stored", async (code, changes) => {
  await expect(sendSystem({ ...resetMail(), ...changes })).rejects.toMatchObject({ code });
  // Not even a failed row may remain, since nothing was attempted.
  expect(await EmailOutbox.countDocuments()).toBe(0);
});

test("a refused mail is reported at once, without what the server quotes of it, and tried once more", async () => {
  // The refusal repeats the link, as a real server may quote a mail that it rejects.
  mail.refuse(`spam: https://site.example/#t=${TOKEN}`);
  // The spy only records: timers still run as usual.
  const timers = vi.spyOn(globalThis, "setTimeout");

  await expect(sendSystem(resetMail())).rejects.toMatchObject({
    code: "EMAIL_SEND_FAILED",
    outboxId: expect.any(String) as string,
  });
  // `describeFailure` keeps the error's code and the reply's number, and drops the reply's words
  // with the link in them.
  expect(await EmailOutbox.findOne().lean()).toMatchObject({
    status: "failed",
    attemptCount: 1,
    errorMessage: "EMESSAGE 450",
  });
  expect(await everythingStored()).not.toContain(TOKEN);

  mail.refuse();
  // Finds the latest timer set for 30 seconds and runs its callback by hand, so the test doesn't
  // wait that long. If no retry was planned, `retry` is undefined and no second mail arrives.
  const [retry] = timers.mock.calls.findLast(([, delayMs]) => delayMs === 30_000) ?? [];
  timers.mockRestore();
  retry?.();
  await mail.next(ADDRESS);
  // The mail can arrive before its row is updated, hence the polling. One row with two attempts
  // shows that the retry reused it.
  await eventually(async () => {
    expect(await EmailOutbox.find().lean()).toMatchObject([{ status: "sent", attemptCount: 2 }]);
  });
});

test("a server that never answers ends in a logged failure", async () => {
  // Accepts connections but sends no greeting, so a client waits until its own time limit of 200
  // ms, set below.
  const silent = createServer();
  await new Promise<void>((resolve) => {
    silent.listen(0, "127.0.0.1", resolve);
  });
  const port = (silent.address() as AddressInfo).port;
  loadTestSettings({ ...mail.settings, SMTP_PORT: String(port), SMTP_TIMEOUT_MS: "200" });
  const log = vi.spyOn(console, "warn").mockImplementation(() => {});
  sendSystemLater(resetMail());
  // `sendSystemLater` has no caller to tell, so the warning is what shows the failure. Comparing
  // all calls also proves that it is logged once, with the code and no link.
  await eventually(() => {
    expect(log.mock.calls).toEqual([
      ["[MailService] system mail password-reset not sent: EMAIL_SEND_FAILED"],
    ]);
  });
  log.mockRestore();
  silent.close();
});

test("no system mail stores its link, its code or a list", async () => {
  // No account is stored under this id, and the mails are sent all the same.
  const account = { model: "MobileAccount", id: new Types.ObjectId() } as const;
  for (const template of Object.keys(SYSTEM_MAIL_SAMPLES) as SystemTemplate[]) {
    await sendSystem({
      template,
      to: "all@example.com",
      vars: SYSTEM_MAIL_SAMPLES[template],
      account,
    });
  }
  // The filter asks for an empty body: a template whose body was stored would be missing from
  // `rows` and make the count below too small.
  const rows = await EmailOutbox.find({ agentId: account.id, status: "sent", body: "" }).lean();
  // Holds only if each template left a row and no two share a subject.
  expect(new Set(rows.map(({ subject }) => subject)).size).toBe(
    Object.keys(SYSTEM_MAIL_SAMPLES).length,
  );
  // The word boundaries keep the code from matching by chance inside a longer id or number.
  expect(await everythingStored()).not.toMatch(
    new RegExp(`${SAMPLE_TOKEN}|\\b${SAMPLE_CODE}\\b`, "u"),
  );
  // Compared with `toEqual`, so the name is the only variable of the invitation that may be
  // stored.
  const invitation = rows.find(({ source }) => source === "system.mobile_invite_employee");
  expect(invitation?.contextSnapshot.vars).toEqual({ name: "Tom Walker" });
});

test("two hundred mails at once all leave, and the time limit starts only at each one's turn", async () => {
  // No mail's time runs out on a busy machine.
  const clocksStarted = vi
    .spyOn(AbortSignal, "timeout")
    .mockImplementation(() => new AbortController().signal);
  // Keeps the server from finishing a mail, so the first sends occupy their places until
  // `release`.
  const hold = holdMessages(mail);
  const sends = Array.from({ length: 200 }, () =>
    sendSystem(resetMail({ to: "many@example.com" })),
  );
  // Three mails are under way and 200 - 3 = 197 wait. Their rows already exist, as a row is
  // claimed only when its turn comes.
  await eventually(async () => {
    expect(hold.count()).toBe(3);
    expect(await EmailOutbox.countDocuments({ status: "pending" })).toBe(197);
  });
  // One clock for each mail under way. Had all 200 started at once, the last mails would use up
  // their time in the queue.
  expect(clocksStarted).toHaveBeenCalledTimes(3);
  hold.release();
  await Promise.all(sends);
  expect(mail.messages().filter(({ to }) => to.includes("many@example.com"))).toHaveLength(200);
});

test("behind 5,100 mails of an office, its own reset link and another's are among the first ten to leave", async () => {
  const left: string[] = [];
  // Replaces only the sending; the queue in front of it is the real one. Waiting for
  // `setImmediate` makes each send take a moment, so that mails can pile up behind it.
  const send = vi.spyOn(getSystemTransport(), "send").mockImplementation(async ({ to }) => {
    left.push(String(to[0]?.email));
    await new Promise((resolve) => setImmediate(resolve));
    return { messageId: "1", rejected: [] };
  });
  const lists = { to: [{ name: "", email: "staff@example.com" }], cc: [], bcc: [] };
  const payslips = Array.from({ length: 5_100 }, () => ({
    ...lists,
    agentId: ownerId,
    subject: "Your payslip",
    kind: "tenant",
    transport: "system",
    templateKey: "share-payslip",
    source: "payroll.share",
    triggeredBy: { userId: ownerId, userType: "agent", userName: "Ada" },
  }));
  // `deliver` takes a row as it was inserted and reads `attemptCount` from it, so the stored
  // documents are turned into plain rows.
  const rows = (await EmailOutbox.insertMany(payslips)).map((row) => row.toObject());
  const content = { subject: "Your payslip", html: "<p>Net pay</p>", text: "Net pay" };
  const payload = { ...lists, ...content, kind: "tenant", templateKey: "share-payslip" } as const;
  // `allSettled` also takes in the refusals, which come while the test is still busy with the
  // other mails.
  const deliveries = Promise.allSettled(
    rows.map((row) => deliver({ row, payload, smtp: null, failureAudit: { agentId: ownerId } })),
  );
  const another = { model: "Users", id: new Types.ObjectId() } as const;
  // Both are queued after the payslips. `senderOf` gives the office's own reset link a key with
  // `system:` in front, so it doesn't stand in the payslips' line.
  await Promise.all([
    sendSystem(resetMail()),
    sendSystem(resetMail({ to: "bob@example.com", account: another })),
  ]);
  // The order among the first ten is left open; in a single line both would come after thousands
  // of payslips.
  expect(left.slice(0, 10)).toEqual(expect.arrayContaining([ADDRESS, "bob@example.com"]));

  // What the queue can't hold is reported, and can be sent again.
  const refused = (await deliveries).filter(({ status }) => status === "rejected");
  expect(refused).toHaveLength(97);
  expect(refused[0]).toMatchObject({ reason: { code: "EMAIL_SEND_FAILED" } });
  // A mail that was turned away never reached `markSending`, so its count of attempts is still 0.
  expect(await EmailOutbox.countDocuments({ status: "failed", attemptCount: 0 })).toBe(97);
  // 5,100 - 97 = 5,003 payslips, and the two reset links.
  expect(await EmailOutbox.countDocuments({ status: "sent" })).toBe(5_005);
  send.mockRestore();
});

test("a send that passes the time limit is aborted, so it can't leave later", async () => {
  const sockets: Socket[] = [];
  // `resume` discards what arrives. Without reading, the socket would never report its end, which
  // the last check needs.
  const silent = createServer((socket) => sockets.push(socket.resume()));
  await new Promise<void>((resolve) => {
    silent.listen(0, "127.0.0.1", resolve);
  });
  // A signal fired by hand takes the place of the timer, so the abort comes at a known moment.
  const limit = new AbortController();
  vi.spyOn(AbortSignal, "timeout").mockReturnValue(limit.signal);
  loadTestSettings({ ...mail.settings, SMTP_PORT: String((silent.address() as AddressInfo).port) });
  const send = sendSystem(resetMail());
  // Waits for the connection, so that the abort hits a send under way and not one still in the
  // queue.
  await eventually(() => expect(sockets).toHaveLength(1));
  limit.abort();
  await expect(send).rejects.toMatchObject({ code: "EMAIL_SEND_FAILED" });
  // The server sees the client's side end: no connection stays open through which the mail could
  // still leave.
  await eventually(() => expect(sockets[0]?.readableEnded).toBe(true));
  silent.close();
});

// Against the plain server only "require" fails; against the self-signed one only "try" delivers.
// An empty setting accepts a server without TLS, but not a certificate that it can't verify.
test.each([
  ["", "plain", true],
  ["require", "plain", false],
  ["try", "plain", true],
  ["skip", "plain", true],
  ["", "self-signed", false],
  ["require", "self-signed", false],
  ["try", "self-signed", true],
  ["skip", "self-signed", false],
])("SMTP_TLS=%j and a %s server: delivered is %s", async (SMTP_TLS, kind, isDelivered) => {
  const login = { username: "system", password: "secret" };
  const isPlain = kind === "plain";
  const server = isPlain
    ? mail
    : await startTestMail({ account: { security: "starttls", ...login } });
  // Only the server started for this case expects a login.
  const auth: Record<string, string> = isPlain
    ? {}
    : { SMTP_USER: login.username, SMTP_PASS: login.password };
  loadTestSettings({ ...server.settings, ...auth, SMTP_TLS });
  // Any failure counts as not delivered, whatever its code.
  const outcome = await sendSystem(resetMail()).then(
    () => true,
    () => false,
  );
  // The plain server is the shared one, which later tests still need.
  if (!isPlain) await server.stop();
  expect(outcome).toBe(isDelivered);
});

test("without EMAIL_PROVIDER the mock prints a summary, never a system mail's body", async () => {
  loadTestSettings({ ...mail.settings, EMAIL_PROVIDER: "" });
  const print = vi.spyOn(console, "log").mockImplementation(() => {});
  const { providerMessageId } = await sendSystem(resetMail());
  expect(providerMessageId).toMatch(/^mock-\d+-[a-z\d]{6}$/u);
  expect(print.mock.calls.join()).toContain("[MOCK EMAIL] system password-reset");
  // `<html` would reveal a printed body even if the token had been taken out of it.
  expect(print.mock.calls.join()).not.toMatch(new RegExp(`${TOKEN}|<html`, "u"));
  // The mock goes through the same outbox steps, so its row ends as "sent" although no mail left.
  expect(await EmailOutbox.findOne().lean()).toMatchObject({ provider: "mock", status: "sent" });
});

/** Users' mails through the API: transports, parking, limits, the outbox and retries. */
import { afterAll, beforeAll, beforeEach, describe, expect, test } from "vitest";
import {
  type AccountMailServer,
  allowLocalPorts,
  startAccountMailServer,
  trustAccountMailServers,
} from "../../../test/accountMailServer.ts";
import { type Answer, startTestApi, type TestApi } from "../../../test/api.ts";
import { eventually } from "../../../test/eventually.ts";
import { holdMessages, startTestMail, type TestMail } from "../../../test/mail.ts";
import { signedIn, type SignedInOwner } from "../../../test/people.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { EmailOutbox, type OutboxRow } from "../../records/core/emailOutbox.ts";
import { Logs } from "../../records/core/logs.ts";
import { TenantSmtp } from "../../records/core/tenantSmtp.ts";
import { EmailTemplates } from "../../records/documents/emailTemplates.ts";

/**
 * The servers last for the whole file, while the owner and the draft are new for each test. Counts
 * of rows therefore filter by `agentId` or `draftId`.
 */
let api: TestApi;
let system: TestMail;
let own: AccountMailServer;
let owner: SignedInOwner;
/** The owner's. */
let address: string;
let draftId: string;

/**
 * The changes come last and win over the defaults. `beforeEach` calls this without changes, which
 * takes back a limit that the previous test had set.
 */
function configure(changes: Record<string, string> = {}): void {
  loadTestSettings({ ...system.settings, ...allowLocalPorts(own.smtpPort), ...changes });
}

beforeAll(async () => {
  system = await startTestMail();
  own = await startAccountMailServer("starttls");
  api = await startTestApi();
});
afterAll(() => Promise.all([api, system, own].map((server) => server.stop())));
beforeEach(async () => {
  configure();
  await trustAccountMailServers();
  // Without an argument these calls end any refusal, so a server that one test made refuse mail
  // accepts it again in the next.
  system.refuse();
  own.refuse();
  own.refuseAddresses();
  // The ampersand is there for the sender name, which has to show it as it is and not as an HTML
  // entity.
  owner = await signedIn("agent", { agentName: "Kaya & Co" });
  address = String(owner.user.email);
  const draft = await EmailTemplates.create({
    ownerId: owner.user._id,
    ownerType: "agent",
    agentId: owner.user._id,
    title: "Reminder",
    subject: "For {{companyName}} {{documentLink}}",
    body: `<p>{{companyName}}</p><a href="{{documentLink}}">Open</a>`,
  });
  draftId = draft._id.toHexString();
});

/**
 * The default token is read at the time of the call, so it belongs to the current test's owner.
 */
const post = (path: string, body: object = {}, token = owner.token) =>
  api.call("POST", path, { token, body });
const send = (body?: object, token?: string) => post(`/emails/template/${draftId}`, body, token);
/**
 * Works for a failed send as well, since the answer to a delivery error carries the id of its row.
 */
const idOf = ({ body }: Answer) => (body as { outboxId: string }).outboxId;
const retry = (id: string, body?: object, token?: string) =>
  post(`/emails/${id}/retry`, body, token);
const rowOf = (id: string) => EmailOutbox.findById(id).lean();
const smtpRecord = () => TenantSmtp.findOne({ agentId: owner.user._id }).lean();
/**
 * The system server outlives each test, so only messages to the current owner's address are
 * counted.
 */
const received = (server: TestMail) => server.messages().filter(({ to }) => to.includes(address));

/**
 * Verifying sends a message to the owner. Waiting for it here keeps it from being taken for the
 * mail that the test itself sends.
 */
async function useOwnServer(): Promise<void> {
  await post("/mail-settings/smtp/verify", own.input);
  await own.next(address);
}

/** Makes the stored login wrong without withdrawing `verified`, as a change on the server would. */
function setLoginWorks(works: boolean) {
  const username = works ? own.input.username : "gone";
  return TenantSmtp.updateOne({ agentId: owner.user._id }, { username });
}

/**
 * Writes a row directly, without sending. The defaults describe a user's mail that went out
 * through the system transport; `fields` replaces what a test needs, even `createdAt`.
 */
async function makeRow(fields: Partial<OutboxRow>): Promise<string> {
  const row = await EmailOutbox.create({
    agentId: owner.user._id,
    to: [{ email: address }],
    subject: "Earlier",
    body: "<p>Earlier</p>",
    kind: "tenant",
    transport: "system",
    status: "sent",
    source: "test",
    ...fields,
  });
  return row._id.toHexString();
}

describe("a saved draft", () => {
  test("goes to its sender through Quorvex, with the variables filled in safely", async () => {
    const context = {
      company: { companyName: "A <&>\r\nB", utrNumber: "1234567890" },
      document: { link: "javascript:alert(1)" },
    };
    const answer = await send({ context });
    expect(answer.body).toMatchObject({ success: true, status: "sent", transport: "system" });
    const mail = await system.next(address);
    // The line break in the company name becomes a space, as it could otherwise end the subject
    // header. The unsafe link is dropped, and nothing is escaped, because a subject is plain text.
    expect(mail.subject).toBe("For A <&> B");
    expect(mail.headers).toMatchObject({
      from: `"Kaya & Co via Quorvex" <no-reply@quorvex.test>`,
      replyTo: address,
    });
    expect(mail.html).toContain("A &lt;&amp;&gt;");
    expect(mail.html).not.toContain("javascript:");
    const row = await rowOf(idOf(answer));
    expect(row).toMatchObject({
      provider: "smtp",
      templateTitle: "Reminder",
      source: "manual.compose",
    });
    // The comparison is exact: the draft doesn't use `utrNumber`, so the stored snapshot must not
    // hold it. The name is kept as it was given, before any escaping.
    expect(row?.contextSnapshot.company).toEqual({ companyName: "A <&>\r\nB" });
  });

  test("goes to nobody else, and only from its own account", async () => {
    // Copies count as recipients too, so a foreign address in `bcc` alone is enough for a refusal.
    const toOther = await send({ bcc: "other@example.com" });
    expect(toOther).toMatchObject({ status: 403, body: { code: "EMAIL_RECIPIENT_NOT_ALLOWED" } });
    const byStranger = await send({}, (await signedIn("agent")).token);
    expect(byStranger).toMatchObject({ status: 404, body: { code: "EMAIL_TEMPLATE_NOT_FOUND" } });
    // Neither refusal leaves an outbox row. The last send shows that the owner's own address is
    // accepted in capitals.
    expect(await EmailOutbox.countDocuments({ templateId: draftId })).toBe(0);
    expect((await send({ cc: address.toUpperCase() })).status).toBe(200);
  });
});

describe("the account's own server", () => {
  beforeEach(useOwnServer);

  test("sends under the account's address, over one pool for concurrent first sends", async () => {
    const before = own.connections();
    const answers = await Promise.all(Array.from({ length: 6 }, () => send()));
    for (const { body } of answers) expect(body).toMatchObject({ transport: "tenant" });
    // The verification has already connected, so only the difference counts. Six sends that each
    // opened a pool of their own would exceed two connections.
    expect(own.connections() - before).toBeLessThanOrEqual(2);
    expect((await own.next(address)).headers).toMatchObject({
      from: "Bureau Payroll <pay@bureau.example>",
      replyTo: address,
    });
  });

  test("is parked once, by three broken sends in a row", async () => {
    // Two failures bring the count to 2, the success sets it back to 0, and two more make it 2
    // again. Without the reset it would be 4, and the server would already be parked.
    for (const works of [false, false, true, false, false]) {
      await setLoginWorks(works);
      await send();
    }
    expect(await smtpRecord()).toMatchObject({ failCount: 2, needsAttention: false });
    // Both start at a count of 2, so the third failure in a row happens while another send is
    // under way. Only one of them is required to fail with this answer.
    const failures = await Promise.all([send(), send()]);
    expect(failures).toContainEqual(
      expect.objectContaining({
        status: 502,
        body: expect.objectContaining({
          code: "TENANT_SMTP_FAILED",
          smtpCode: "SMTP_AUTH",
        }) as object,
      }),
    );
    expect(await smtpRecord()).toMatchObject({ needsAttention: true, verified: false });
    // The notice to the owner isn't part of the failed send's answer, so the test waits for it to
    // arrive.
    await eventually(() => {
      expect(received(system).map(({ text }) => text)).toContainEqual(
        expect.stringContaining("The server rejected the user name or password"),
      );
    });
    expect((await send()).body).toMatchObject({ transport: "system" });
    const agentId = owner.user._id;
    // Exactly one notice and one log entry, although two sends were running when the server was
    // parked.
    expect(await EmailOutbox.countDocuments({ agentId, source: "mail.smtp-disabled" })).toBe(1);
    expect(await Logs.countDocuments({ agentId, action: "settings.mail-server.disabled" })).toBe(1);

    const retested = await post("/mail-settings/smtp/verify", own.input);
    expect(retested.body).toMatchObject({ smtp: { status: "active" } });
  });

  test("isn't parked by refused messages, even when the refusal mentions SSL", async () => {
    // "tassle" contains the letters "ssl", and the text ends in "timeout". Neither may make a
    // refused message look like a connection fault.
    own.refuse("<tassle@example.com> timeout");
    // Six refusals are twice the number that would park the server if they counted as broken
    // sends.
    const answers = await Promise.all(Array.from({ length: 6 }, () => send()));
    for (const { body } of answers) expect(body).toMatchObject({ smtpCode: "SMTP_REJECTED" });
    // The server's own words must not reach the user, only the code for a rejected message.
    expect(JSON.stringify(answers)).not.toContain("tassle");
    expect(await smtpRecord()).toMatchObject({ failCount: 0, verified: true });
    expect(received(system)).toEqual([]);
  });

  test("finishes its running and waiting sends when a save drops its pool", async () => {
    const hold = holdMessages(own);
    const sends = Promise.all(Array.from({ length: 5 }, () => send()));
    await eventually(async () => {
      // Two messages are held at the server while all five rows exist, so three sends are waiting
      // for a connection when the settings change.
      expect(hold.count()).toBe(2);
      expect(await EmailOutbox.countDocuments({ templateId: draftId })).toBe(5);
    });
    await api.call("PUT", "/mail-settings/smtp", { token: owner.token, body: { fromName: "New" } });
    // Released only after the save, so the running sends must finish on the dropped pool and the
    // waiting ones must not be lost with it.
    hold.release();
    expect((await sends).map(({ status }) => status)).toEqual([200, 200, 200, 200, 200]);
  });

  test("hands a failed mail to Quorvex only when the user asks", async () => {
    await setLoginWorks(false);
    const id = idOf(await send());
    // Parks the server by hand. The failed mail would now go out under another sender, so a plain
    // retry is refused until the user names the transport.
    await TenantSmtp.updateOne({ agentId: owner.user._id }, { needsAttention: true });
    expect((await retry(id)).body).toMatchObject({ code: "RETRY_TRANSPORT_CHANGED" });

    expect((await retry(id, { transportOverride: "system" })).status).toBe(200);
    const row = await rowOf(id);
    // The retry reuses the row: it counts a second attempt, clears the error, remembers the first
    // transport and drops the reference to the account's server.
    expect(row).toMatchObject({
      status: "sent",
      transport: "system",
      fallbackFrom: "tenant",
      attemptCount: 2,
      errorMessage: "",
    });
    expect(row).not.toHaveProperty("tenantSmtpId");
    expect(received(system)).toMatchObject([{ headers: { replyTo: address } }]);
  });
});

describe("a retry", () => {
  test("sends once when it is requested several times at once", async () => {
    system.refuse("try later");
    const failed = await send();
    expect(failed).toMatchObject({ status: 502, body: { code: "EMAIL_SEND_FAILED" } });
    system.refuse();
    // One request claims the row and the others find it taken or already sent, so they get 409.
    // The statuses are sorted because it isn't fixed which request wins.
    const answers = await Promise.all(Array.from({ length: 4 }, () => retry(idOf(failed))));
    expect(answers.map(({ status }) => status).toSorted((a, b) => a - b)).toEqual([
      200, 409, 409, 409,
    ]);
    expect(received(system)).toHaveLength(1);
  });

  test("takes over an attempt that is older than the time limit", async () => {
    // A row that has been `sending` for a minute counts as abandoned. The one dated 2999 in the
    // table below can't be that old, so its retry is refused as still in progress.
    const lastAttemptAt = new Date(Date.now() - 60_000);
    expect((await retry(await makeRow({ status: "sending", lastAttemptAt }))).status).toBe(200);
    expect(received(system)).toMatchObject([{ text: "Earlier" }]);
  });

  test.each<[code: string, row: Partial<OutboxRow>]>([
    ["EMAIL_ALREADY_SENT", { status: "sent" }],
    ["RETRY_NOT_AVAILABLE", { status: "failed", kind: "system" }],
    ["RETRY_NEEDS_ATTACHMENT", { status: "failed", metadata: { attachmentCount: 1 } }],
    ["EMAIL_SEND_IN_PROGRESS", { status: "sending", lastAttemptAt: new Date("2999-01-01") }],
  ])("is refused with %s", async (code, row) => {
    expect(await retry(await makeRow(row))).toMatchObject({ status: 409, body: { code } });
  });

  test("reports the recipients that the server refused, and stays sent", async () => {
    // One of the two recipients is refused. The other still gets the mail, so the row counts as
    // sent and lists the refused address in its metadata.
    system.refuseAddresses("unknown@example.com");
    const id = await makeRow({ status: "failed", cc: [{ email: "unknown@example.com" }] });
    const rejected = ["unknown@example.com"];
    expect((await retry(id)).body).toMatchObject({ status: "sent", rejected });
    expect(await rowOf(id)).toMatchObject({ status: "sent", metadata: { rejected } });
  });
});

test("the daily limit counts the last 24 hours' recipients of users' mails on one transport", async () => {
  configure({ MAIL_TENANT_DAILY_SYSTEM: "4 recipients" });
  const copy = [{ email: "copy@example.com" }];
  // Counts 3 recipients: one in each of `to`, `cc` and `bcc`. The four rows after it count
  // nothing: one failed, one is the system's own mail, one used another transport, and one is a
  // millisecond older than 24 hours.
  await makeRow({ cc: copy, bcc: copy });
  await makeRow({ status: "failed" });
  await makeRow({ kind: "system" });
  await makeRow({ transport: "tenant" });
  await makeRow({ createdAt: new Date(Date.now() - 86_400_001) });
  // 3 + 1 reaches the limit of 4 and is still allowed. The next send would make 5, so it is
  // refused.
  expect((await send()).status).toBe(200);
  const refused = await send();
  expect(refused).toMatchObject({ status: 429, body: { code: "MAIL_DAILY_LIMIT" } });
  expect(refused.body).toHaveProperty("message", expect.stringContaining("4 recipients per 24"));
  // Only the successful send has a row; the refused one leaves none.
  expect(await EmailOutbox.countDocuments({ templateId: draftId })).toBe(1);
});

test("the per-minute limit counts each user's sends and retries", async () => {
  configure({ MAIL_USER_PER_MINUTE: "1" });
  const member = await signedIn("team", { agentId: owner.user._id });
  const failed = await makeRow({ status: "failed" });
  // Three requests against a limit of 1, so at least one has to be refused, whichever comes first.
  const answers = await Promise.all([send(), retry(failed), send()]);
  expect(answers.map(({ body }) => body as unknown)).toContainEqual(
    expect.objectContaining({ code: "MAIL_RATE_LIMIT" }),
  );
  // The member belongs to the same account but has a count of their own, which the owner's
  // requests haven't used up.
  expect((await send({}, member.token)).status).toBe(200);
});

test("a mail's context is small, and the list leaves it out", async () => {
  const large = { notes: Array.from({ length: 100 }, () => "x".repeat(200)) };
  expect(await send({ metadata: large })).toMatchObject({
    status: 400,
    body: { code: "VALUE_TOO_LARGE", field: "metadata" },
  });
  const id = idOf(await send({ metadata: { task: "T1" } }));
  // Written straight to the database, since the route refuses metadata of this size. Reading the
  // single row still returns it whole.
  await EmailOutbox.updateOne({ _id: id }, { $set: { "metadata.old": large } });
  const get = async (path: string) =>
    (await api.call("GET", `/emails${path}`, { token: owner.token })).body;
  expect(await get(`/${id}`)).toMatchObject({ item: { metadata: { task: "T1", old: large } } });
  const { items } = await get("");
  expect(items).toMatchObject([{ _id: id, status: "sent" }]);
  expect(items[0]).not.toHaveProperty("metadata");
});

test("the owner sees the whole outbox, a team member only their own rows", async () => {
  const member = await signedIn("team", { agentId: owner.user._id });
  const owners = idOf(await send({ source: "first" }));
  const members = idOf(await send({}, member.token));
  const get = async (path: string, token = owner.token) =>
    (await api.call("GET", `/emails${path}`, { token })).body as unknown;

  // Newest first: the member's mail was sent after the owner's.
  const items = [{ _id: members }, { _id: owners }];
  // Values out of range are corrected, not refused: 1000 becomes the maximum of 200, and -1
  // becomes 0.
  expect(await get("?limit=1000&skip=-1")).toMatchObject({ items, total: 2, limit: 200, skip: 0 });
  expect(await get("?source=first")).toMatchObject({ items: [{ _id: owners }], limit: 50 });
  // A text that is no valid id matches nothing and gives an empty page instead of an error.
  expect(await get("?templateId=x")).toMatchObject({ items: [], total: 0 });
  expect(await get("", member.token)).toMatchObject({ items: [{ _id: members }] });
  expect(await get(`/${members}`)).toMatchObject({ item: { triggeredBy: { userType: "team" } } });
  expect(await get(`/${owners}`, member.token)).toMatchObject({ success: false });
  // The member gets the answer for a row that doesn't exist, which doesn't reveal that the owner
  // has one.
  expect((await retry(owners, {}, member.token)).body).toMatchObject({ code: "OUTBOX_NOT_FOUND" });
});

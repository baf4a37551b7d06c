/*
 * Drives the settings API from request to delivered mail, against local servers that speak
 * STARTTLS, implicit TLS or plain text. The servers and the API start once and are shared, while
 * each test signs in its own owner. `save`, `verify` and `stored` act for that owner, and outbox
 * rows and logs are looked up by the same id. Some cases alter the shared servers or the
 * certificate trust, so the setup before each test puts both back.
 */
import type { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import {
  type AccountMailServer,
  allowLocalPorts,
  startAccountMailServer,
  trustAccountMailServers,
} from "../../../../test/accountMailServer.ts";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { eventually } from "../../../../test/eventually.ts";
import { holdMessages, startTestMail, type TestMail } from "../../../../test/mail.ts";
import { signedIn } from "../../../../test/people.ts";
import { EmailOutbox } from "../../../records/core/emailOutbox.ts";
import { Logs } from "../../../records/core/logs.ts";
import { storedPassword, TenantSmtp } from "../../../records/core/tenantSmtp.ts";
import { admitTest } from "./testAllowance.ts";

const PATH = "/mail-settings/smtp";
/**
 * Is on the allowed list, so a draft with it passes validation and fails only on connecting.
 */
const CLOSED_PORT = 1;

let api: TestApi;
let servers: Record<"starttls" | "ssl", AccountMailServer>;
let plainText: TestMail;
/**
 * Replaced before each test; the helpers below read it when called, so they use the current owner.
 */
let owner: { token: string; id: Types.ObjectId; email: string };

beforeAll(async () => {
  servers = {
    starttls: await startAccountMailServer("starttls"),
    ssl: await startAccountMailServer("ssl"),
  };
  plainText = await startTestMail();
  // The ports are known only once the servers run, so the API has to start after them. Without
  // this allowance `normalizeDraft` would refuse them with `SMTP_PORT_INVALID`.
  const ports = [servers.starttls, servers.ssl, plainText].map(({ smtpPort }) => smtpPort);
  api = await startTestApi(allowLocalPorts(...ports, CLOSED_PORT));
});
afterAll(() => Promise.all([api, plainText, ...Object.values(servers)].map((one) => one.stop())));
beforeEach(async () => {
  // Needed before each test because the untrusted certificate case restores all mocks, which
  // undoes the trust.
  await trustAccountMailServers();
  // Called without addresses to clear the refusal that the refused sender case leaves behind on
  // the shared server.
  servers.starttls.refuseAddresses();
  const { token, user } = await signedIn("agent");
  owner = { token, id: user._id, email: String(user.email) };
});

const save = (body: object) => api.call("PUT", PATH, { token: owner.token, body });
const verify = (body: object) => api.call("POST", `${PATH}/verify`, { token: owner.token, body });
const stored = () => TenantSmtp.findOne({ agentId: owner.id }).lean();

test.each(["starttls", "ssl"] as const)(
  "saves, tests and removes a %s server",
  async (security) => {
    const { input } = servers[security];
    const saved = await save(input);
    expect(saved.body).toMatchObject({ smtp: { status: "pending", hasPassword: true } });

    // The empty body makes the test use the stored settings, including the stored password.
    const tested = await verify({});
    expect(tested.body).toMatchObject({ smtp: { status: "active", lastTest: { ok: true } } });
    expect((await servers[security].next(owner.email)).headers).toMatchObject({
      from: "Bureau Payroll <pay@bureau.example>",
      replyTo: "",
    });
    const rows = await EmailOutbox.find({ agentId: owner.id }).lean();
    expect(rows).toMatchObject([{ kind: "system", transport: "tenant", status: "sent" }]);

    // Read before the deletion, because the search at the end of the test needs the record.
    const record = await stored();
    const removed = await api.call("DELETE", PATH, { token: owner.token });
    expect(removed.body).toEqual({ success: true, smtp: null });
    expect(await stored()).toBeNull();
    // Object ids grow with creation, so sorting by them lets the list below check the order of the
    // entries too.
    const logs = await Logs.find({ agentId: owner.id }).sort({ _id: 1 }).lean();
    expect(logs.map(({ action }) => action.split(".").at(-1))).toEqual([
      "updated",
      "enabled",
      "tested",
      "deleted",
    ]);
    // One search through the answers, the record, the outbox rows and the logs: the text may
    // appear in none of them.
    expect(JSON.stringify([saved.body, tested.body, record, rows, logs])).not.toContain("w0rd");
  },
);

test("a team member may not even read the settings", async () => {
  const { token } = await signedIn("team");
  // The trailing space matters: "GET " splits into "GET" and an empty text, which leaves the bare
  // path. Without it `rest` would be undefined and the path would end in "undefined".
  for (const call of ["GET ", "PUT ", "POST /verify", "DELETE "]) {
    const [method = "", rest] = call.split(" ");
    const answer = await api.call(method, PATH + rest, { token });
    expect(answer).toMatchObject({ status: 403, body: { code: "MAIL_SETTINGS_OWNER_ONLY" } });
  }
});

// Each change is merged with valid stored settings, so the named field alone causes the refusal.
// The password of 513 characters is one over the limit, and the last two cases change the login
// without giving a password.
test.each([
  [{ host: "127.0.0.1" }, "SMTP_HOST_INVALID"],
  [{ port: 6379 }, "SMTP_PORT_INVALID"],
  [{ security: "none" }, "SMTP_SECURITY_INVALID"],
  [{ fromEmail: "nobody" }, "SMTP_FROM_INVALID"],
  [{ replyTo: "a@b.example,c@d.example" }, "SMTP_REPLY_TO_INVALID"],
  [{ host: { a: 1 } }, "SMTP_FIELD_INVALID"],
  [{ password: "x".repeat(513) }, "SMTP_FIELD_INVALID"],
  [{ host: "mail.thief.example" }, "SMTP_PASSWORD_REQUIRED"],
  [{ username: "other", password: "" }, "SMTP_PASSWORD_REQUIRED"],
])("refusal %# changes nothing", async (change, code) => {
  await save(servers.starttls.input);
  const before = await stored();
  expect(await save(change)).toMatchObject({ status: 400, body: { code } });
  expect(await verify(change)).toMatchObject({ status: 400, body: { code } });
  expect(await stored()).toEqual(before);
  // `verify` was called too, so zero rows show that it refused before preparing a test mail.
  expect(await EmailOutbox.countDocuments({ agentId: owner.id })).toBe(0);
});

test("a new record's security follows its port", async () => {
  // Nothing is stored and no security is given, so port "465" selects `ssl`. The host loses its
  // capitals and its final dot, and the status is `off` because `enabled` is missing.
  const answer = await save({ host: "Mail.B.example.", port: "465", fromEmail: "A@B.example" });
  expect(answer.body).toMatchObject({
    smtp: { host: "mail.b.example", security: "ssl", fromEmail: "a@b.example", status: "off" },
  });
});

// A passed test survives a new name, a new reply address or switching off. A new sender address or
// password puts the status back to `pending`, since the test didn't cover it.
test.each([
  [
    { fromName: 'New "<Name>"\n', replyTo: "r@b.example" },
    { status: "active", fromName: "New Name" },
  ],
  [{ enabled: "no" }, { status: "off", verified: true }],
  [{ fromEmail: "new@bureau.example" }, { status: "pending", hasPassword: true }],
  [{ password: "another" }, { status: "pending" }],
])("after a passed test, saving %j gives %j", async (change, smtp) => {
  await verify(servers.starttls.input);
  expect((await save(change)).body).toMatchObject({ smtp });
});

// `change` runs inside the test, after the servers have started. It either returns fields for the
// body or alters the server or the trust and returns nothing, which spreads to no fields.
test.each<[fault: string, code: string, change: () => object | void]>([
  ["a wrong password", "SMTP_AUTH", () => ({ password: "wrong" })],
  ["a closed port", "SMTP_CONNECT", () => ({ port: CLOSED_PORT })],
  ["a server without STARTTLS", "SMTP_TLS", () => ({ port: plainText.smtpPort })],
  ["implicit TLS on a STARTTLS port", "SMTP_TLS", () => ({ security: "ssl" })],
  ["an untrusted certificate", "SMTP_TLS", () => void vi.restoreAllMocks()],
  [
    "a refused sender",
    "SMTP_FROM_REJECTED",
    () => servers.starttls.refuseAddresses("pay@bureau.example"),
  ],
])("a test with %s answers %s and stores only its outcome", async (_fault, code, change) => {
  // Starts from settings that passed, so the comparison below would notice if a failed test
  // withdrew or replaced them.
  await verify(servers.starttls.input);
  const before = await stored();
  // "Unsaved" is a marker: if the failed draft were stored, `fromName` would no longer match
  // `before`.
  const answer = await verify({ ...servers.starttls.input, fromName: "Unsaved", ...change() });
  expect(answer).toMatchObject({ status: 502, body: { code } });
  // The later keys override those from `before`, so only the outcome and the time of the update
  // may differ.
  expect(await stored()).toMatchObject({
    ...before,
    lastTest: { ok: false, code },
    updatedAt: expect.any(Date) as Date,
  });
  expect(await EmailOutbox.countDocuments({ agentId: owner.id, errorMessage: code })).toBe(1);
  // Holds for every case, but matters most for the server without STARTTLS, where nothing may be
  // delivered in plain text.
  expect(plainText.messages()).toEqual([]);
});

test("a passed test stores the tested password with the tested host, whatever was saved meanwhile", async () => {
  const { input } = servers.starttls;
  await save(input);
  // Keeps the test mail waiting at the server, so that the save below falls between sending and
  // storing.
  const hold = holdMessages(servers.starttls);
  const testing = verify({});
  // Once the server holds a message, the test has already read its settings and can't pick up the
  // later save.
  await eventually(() => expect(hold.count()).toBe(1));
  await save({ host: "mail.other.example", port: 587, password: "for the other host" });
  hold.release();
  await testing;
  const record = await stored();
  expect(record).toMatchObject({ host: "localhost", port: input.port, verified: true });
  // The password must be the one sent to the tested host. Pairing that host with the password
  // saved meanwhile would store a login that was never tested.
  expect(storedPassword(record)).toBe(input.password);
});

test("saves at the same moment are all stored", async () => {
  const { input } = servers.starttls;
  // The index gives each save a different name, while the login and password stay equal, so any
  // order of completion leaves the same password.
  const saves = Array.from({ length: 12 }, (_, index) => save({ ...input, fromName: `${index}` }));
  // The set collapses equal statuses, so a single failed save would add a second value.
  expect(new Set((await Promise.all(saves)).map(({ status }) => status))).toEqual(new Set([200]));
  expect(storedPassword(await stored())).toBe(input.password);
});

test("the eleventh test in an hour is refused and isn't counted", async () => {
  const account = owner.id.toHexString();
  const startMs = Date.now();
  // Uses up the hour's ten tests directly, without sending ten mails.
  for (let count = 0; count < 10; count += 1) admitTest(account, startMs);
  const answer = await verify(servers.starttls.input);
  expect(answer).toMatchObject({ status: 429, body: { code: "SMTP_TEST_RATE" } });
  expect(await EmailOutbox.countDocuments({ agentId: owner.id })).toBe(0);
  // An hour later ten tests must fit again, and a throw would fail the test. The refused one came
  // after `startMs`, so if it had been counted it could still take up one of the ten places.
  for (let count = 0; count < 10; count += 1) admitTest(account, startMs + 3_600_000);
});

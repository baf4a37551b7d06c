import { createServer } from "node:net";
import type { AddressInfo } from "node:net";
import type { Types } from "mongoose";
import { afterAll, beforeAll, beforeEach, expect, test, vi } from "vitest";
import { EmailOutbox } from "../../records/core/emailOutbox.ts";
import { Logs } from "../../records/core/logs.ts";
import { Teams } from "../../records/accounts/teams.ts";
import { Users } from "../../records/accounts/users.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { startTestMail, type TestMail } from "../../../test/mail.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { sendSystem, sendSystemLater, type SystemMail } from "./mailService.ts";

const TOKEN = "s3cret-t0ken";
const ADDRESS = "ada@example.com";

let database: TestDatabase;
let mail: TestMail;
let ownerId: Types.ObjectId;
beforeAll(async () => {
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
  loadTestSettings(mail.settings);
  const owner = await Users.create({ firstName: "Ada", email: ADDRESS, type: "agent" });
  ownerId = owner._id;
});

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

/** All that the database knows, as text. */
async function everythingStored(): Promise<string> {
  return JSON.stringify([await EmailOutbox.find().lean(), await Logs.find().lean()]);
}

test("a mail brings its link to the person and leaves none behind", async () => {
  const { outboxId } = await sendSystem(resetMail());
  const { subject, text, html, links } = await mail.next(ADDRESS);
  expect(subject).toBe("Choose your Quorvex password");
  expect(links).toEqual([`https://site.example/#t=${TOKEN}`]);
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
  expect(await everythingStored()).not.toContain(TOKEN);
});

test("a team member's mail belongs to the member's owner", async () => {
  const member = await Teams.create({ agentId: ownerId, email: "bora@example.com" });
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
  expect(text).toContain("Ada set a new password for you on 1 July 2026 at 13:05 (UK time).");
  expect(await EmailOutbox.findOne().lean()).toMatchObject({
    agentId: ownerId,
    triggeredBy: { userId: member._id },
  });
});

test.each([
  ["MAIL_TEMPLATE_VARS", { vars: { firstName: "", resetUrl: "", expiresMinutes: 30 } }],
  ["MAIL_TEMPLATE_UNKNOWN", { template: "constructor" as "password-reset" }],
  ["MAIL_ACCOUNT_REQUIRED", { account: undefined as never }],
  ["EMAIL_RECIPIENT_INVALID", { to: " " }],
])("%s is found before anything is stored", async (code, changes) => {
  await expect(sendSystem({ ...resetMail(), ...changes })).rejects.toMatchObject({ code });
  expect(await EmailOutbox.countDocuments()).toBe(0);
});

test("a refused mail is reported at once, without what the server quotes of it, and tried once more", async () => {
  mail.refuse(`spam: https://site.example/#t=${TOKEN}`);
  const timers = vi.spyOn(globalThis, "setTimeout");

  await expect(sendSystem(resetMail())).rejects.toMatchObject({ code: "EMAIL_SEND_FAILED" });
  expect(await EmailOutbox.findOne().lean()).toMatchObject({
    status: "failed",
    attemptCount: 1,
    errorMessage: "EMESSAGE 450",
  });
  expect(await everythingStored()).not.toContain(TOKEN);

  mail.refuse();
  const [retry] = timers.mock.calls.findLast(([, delayMs]) => delayMs === 30_000) ?? [];
  timers.mockRestore();
  retry?.();
  await mail.next(ADDRESS);
  await vi.waitFor(async () => {
    expect(await EmailOutbox.find().lean()).toMatchObject([{ status: "sent", attemptCount: 2 }]);
  });
});

test("a server that never answers costs no more than the time limit", async () => {
  const silent = createServer();
  await new Promise<void>((resolve) => {
    silent.listen(0, "127.0.0.1", resolve);
  });
  const port = (silent.address() as AddressInfo).port;
  loadTestSettings({ ...mail.settings, SMTP_PORT: String(port), SMTP_TIMEOUT_MS: "200" });
  const log = vi.spyOn(console, "warn").mockImplementation(() => {});
  const started = performance.now();
  sendSystemLater(resetMail());
  await vi.waitFor(() => {
    expect(log.mock.calls).toEqual([
      ["[MailService] system mail password-reset not sent: EMAIL_SEND_FAILED"],
    ]);
  });
  expect(performance.now() - started).toBeLessThan(1_000);
  log.mockRestore();
  silent.close();
});

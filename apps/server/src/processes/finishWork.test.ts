import { Types } from "mongoose";
import { afterAll, beforeAll, expect, test } from "vitest";
import { sendSystemLater } from "../core/mail/mailService.ts";
import { AUDIT, audit } from "../phone/api/accounts/sideEffects.ts";
import { EmailOutbox } from "../records/core/emailOutbox.ts";
import { Logs } from "../records/core/logs.ts";
import { startTestDatabase, type TestDatabase } from "../../test/database.ts";
import { eventually } from "../../test/eventually.ts";
import { startTestMail, type TestMail } from "../../test/mail.ts";
import { loadTestSettings } from "../../test/settings.ts";
import { SYSTEM_MAIL_SAMPLES } from "../../test/systemMailSamples.ts";
import { finishWork } from "./finishWork.ts";

let database: TestDatabase;
let mail: TestMail;
beforeAll(async () => {
  mail = await startTestMail();
  loadTestSettings({ ...mail.settings, SHUTDOWN_TIMEOUT_MS: "60000" });
  database = await startTestDatabase();
});
afterAll(async () => {
  await mail.stop();
  await database.stop();
});

function sendLater(to: string): void {
  const account = { model: "Users", id: new Types.ObjectId() } as const;
  const vars = SYSTEM_MAIL_SAMPLES["password-reset"];
  sendSystemLater({ template: "password-reset", to, vars, account });
}

test("a stopping process sends the mails that wait, and those that its last requests ask for", async () => {
  mail.refuse("busy");
  sendLater("waiting@example.com");
  await eventually(async () => {
    expect(await EmailOutbox.countDocuments({ status: "failed" })).toBe(1);
  });
  mail.refuse();

  let answerLast: () => void = () => {};
  const requests = new Promise<void>((resolve) => {
    answerLast = resolve;
  });
  const finished = finishWork(requests);
  await mail.next("waiting@example.com");
  sendLater("last@example.com");
  answerLast();
  await finished;
  const rows = await EmailOutbox.find().sort({ _id: 1 }).lean();
  expect(rows.map(({ status, attemptCount }) => [status, attemptCount])).toEqual([
    ["sent", 2],
    ["sent", 1],
  ]);
});

test("a stopping process writes the log rows of its last requests", async () => {
  audit(AUDIT.PASSWORD_CHANGED, new Types.ObjectId());
  await finishWork(Promise.resolve());
  expect(await Logs.countDocuments({ action: AUDIT.PASSWORD_CHANGED })).toBe(1);
});

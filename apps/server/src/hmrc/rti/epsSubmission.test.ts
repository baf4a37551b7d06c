/*
 * Sends an EPS through claimAndSubmit and pollOnce against a test HMRC server and a test database,
 * and checks what remains on the EPS, the company, the inbox and the audit log. readyEps prepares
 * and stores a reviewed EPS, send claims and submits it, and hmrc.next sets how the server answers
 * the coming request. The variables at the top are shared: the server and database last for the
 * whole run, while the company is replaced before each test. The server has to start first,
 * because its settings are loaded before the database starts.
 */
import type { EpsInput } from "@quorvex/contracts/eps";
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { prepareEps } from "../eps/preparation/prepareEps.ts";
import { Companies, type CompanyRecord } from "../../records/workforce/companies.ts";
import { EpsSubmissions, type EpsSubmissionRecord } from "../../records/hmrc/epsSubmissions.ts";
import { Logs } from "../../records/core/logs.ts";
import { Notifications } from "../../records/core/notifications.ts";
import { startTestDatabase, type TestDatabase } from "../../../test/database.ts";
import { makeEps } from "../../../test/epss.ts";
import { makeEmployee, makePayRun } from "../../../test/payRuns.ts";
import { startTestHmrc, type TestHmrc } from "../../../test/hmrc.ts";
import { reportingCompany } from "../../../test/reportableRuns.ts";
import { loadTestSettings } from "../../../test/settings.ts";
import { claimAndSubmit, EPS, pollOnce } from "./epsSubmission.ts";

let hmrc: TestHmrc;
let database: TestDatabase;
let company: CompanyRecord;

beforeAll(async () => {
  hmrc = await startTestHmrc();
  loadTestSettings(hmrc.settings);
  database = await startTestDatabase();
});
afterAll(async () => {
  await Promise.all([hmrc.stop(), database.stop()]);
});
beforeEach(async () => {
  hmrc.clear();
  ({ company } = await reportingCompany());
  // Some tests load an unreachable address or another day, so the normal settings are put back
  // here.
  loadTestSettings(hmrc.settings);
});

/** A ready EPS, as the employer reviewed it. */
async function readyEps(input: Partial<EpsInput>): Promise<EpsSubmissionRecord> {
  // A test can override the year and month too, because its input is spread last.
  const choices = { taxYearStart: 2026, taxMonth: 6, ...input };
  const { content, check, status } = await prepareEps({ company, input: choices });
  // Stops a test whose input doesn't prepare cleanly, before it can fail for a misleading reason.
  expect(status).toBe("ready");
  const { resolved } = check;
  // The content and resolved values are stored because sending compares their key with that of a
  // new preparation.
  return makeEps(company, { input: choices, content, resolved, submissionStatus: status });
}

const send = (eps: EpsSubmissionRecord) =>
  claimAndSubmit(eps.id, company.id, {
    actorId: String(company.agentId),
    companyId: company.id,
    batchId: eps.id,
  });
const read = ({ _id }: EpsSubmissionRecord) => EpsSubmissions.findById(_id).orFail().lean();
/**
 * Resolved notices are left out, so a test sees what is still open in the inbox.
 */
const notices = async () => {
  const items = await Notifications.find({ companyId: company._id, resolvedAt: null }).lean();
  return items.map(({ code }) => code);
};

test("is sent to HMRC once, as reviewed, and is accepted", async () => {
  const eps = await readyEps({ noPayment: { fromMonth: 6, toMonth: 6 } });
  // Both calls race for the same claim. Either may win, so the states are sorted before they are
  // compared.
  const states = await Promise.all([send(eps), send(eps)]);
  expect(states.map(({ state }) => state).toSorted()).toEqual(["noop", "pending"]);
  expect(await pollOnce(eps.id, company.id)).toEqual({ state: "accepted" });
  // Tax month 6 of 2026 begins on 6 September, which is where the "from" date comes from.
  expect(await read(eps)).toMatchObject({
    submissionStatus: "accepted",
    epsJSON: { noPayment: { from: "2026-09-06" } },
    epsValidation: { valid: true },
    hmrc: { lastError: null },
  });
  expect(await notices()).toEqual(["epsAccepted"]);
  // The log row must carry the correlation ID of the message that the server received.
  const [row] = await Logs.find({ companyId: company._id }).lean();
  expect(row).toMatchObject({
    action: "eps.submitted",
    entity: { type: "EPS", name: `EPS ${eps.id}` },
    meta: { correlationId: hmrc.received()[0]?.correlationId },
  });
});

// The columns are the case, the end already recorded, the paydays and the end expected afterwards.
// With an end on 15 May, a payday on 29 May leaves it alone, but a further one on 28 August lets
// the reported 30 September replace it.
test.each([
  ["a running scheme gets the day that HMRC accepted", null, [], "2026-09-30"],
  ["the company's own record stays", "2026-05-15", ["2026-05-29"], "2026-05-15"],
  ["a second end replaces the first", "2026-05-15", ["2026-05-29", "2026-08-28"], "2026-09-30"],
])("of the end of the PAYE scheme: %s", async (_case, recorded, paydays, kept) => {
  // Stays null when no end is recorded, which is also what the check after sending expects.
  const date = recorded && new Date(recorded);
  if (date) await company.set({ schemeCeased: { status: true, date, reason: "merger" } }).save();
  const employee = await makeEmployee(company);
  const payrolls = [{ employee, salary: 500 }];
  for (const payDate of paydays) await makePayRun(company, { payDate, payrolls });
  const final = { forYear: false, schemeCeased: true, dateCeased: "2026-09-30" };
  const eps = await readyEps({ final });
  await send(eps);
  // Sending alone changes nothing on the company: the end is recorded on acceptance.
  expect((await Companies.findById(company._id).lean())?.schemeCeased?.date ?? null).toEqual(date);
  const sender = { actorId: String(company.agentId) };
  expect(await pollOnce(eps.id, company.id, sender)).toEqual({ state: "accepted" });
  // The settling can be repeated.
  await EPS.onAccepted(await read(eps), {});
  const stored = await Companies.findById(company._id).orFail().lean();
  expect(stored.schemeCeased).toMatchObject({ status: true, date: new Date(kept) });
  // onAccepted has run twice by now, yet a changed end has one log row, with the actor of the
  // poll. An end that was kept has none.
  const rows = await Logs.find({ companyId: company._id, action: /scheme-ceased/u }).lean();
  expect(rows.map(({ actorId }) => String(actorId))).toEqual(
    kept === recorded ? [] : [String(company.agentId)],
  );
});

test("rejected, it keeps HMRC's errors until it is sent again", async () => {
  const eps = await readyEps({ empAllce: "yes" });
  // HMRC refuses in its reply to the submission, so no poll is needed. The stored list also has
  // 3001, ahead of the error set here.
  hmrc.next({ answer: "error", errors: [{ number: "7801", text: "Wrong" }] });
  expect(await send(eps)).toMatchObject({ state: "rejected" });
  expect(await read(eps)).toMatchObject({
    submissionStatus: "rejected",
    hmrc: { lastError: "EPS_HMRC_REJECTED", hmrcErrors: [{ number: "3001" }, { number: "7801" }] },
  });
  await EpsSubmissions.updateOne({ _id: eps._id }, { submissionStatus: "ready" });
  hmrc.next({ answer: "response" });
  expect(await send(eps)).toEqual({ state: "accepted" });
  // Errors of the rejected attempt mustn't stay on an EPS that has since been accepted.
  expect((await read(eps)).hmrc).not.toHaveProperty("hmrcErrors");
});

test("what HMRC didn't get can be sent again, and says why", async () => {
  const eps = await readyEps({ empAllce: "yes" });
  // The connection is refused, so no message can have arrived and the EPS may go back to ready.
  loadTestSettings({ ...hmrc.settings, HMRC_TEST_API_URL: "http://127.0.0.1:1/" });
  expect(await send(eps)).toMatchObject({ state: "submit_error" });
  expect(await read(eps)).toMatchObject({
    submissionStatus: "ready",
    hmrc: { lastError: "EPS_SEND_FAILED", detail: expect.stringContaining("ECONNREFUSED") },
  });
  expect(await notices()).toEqual(["epsSendError"]);
});

// Each change is made between the review and the sending. The first alters the figures themselves;
// the second leaves the company unable to pass the check.
test.each<[string, string, () => unknown]>([
  [
    "on another day, for the period of inactivity moves",
    "EPS_FIGURES_CHANGED",
    () => loadTestSettings({ ...hmrc.settings, QUORVEX_TODAY: "2026-12-10" }),
  ],
  [
    "without the company's references",
    "EPS_CHECK_FAILED",
    () => Companies.updateOne({ _id: company._id }, { payeReference1: "" }),
  ],
])("it isn't sent %s", async (_why, lastError, change) => {
  const eps = await readyEps({ inactivity: { months: 3 } });
  await change();
  expect(await send(eps)).toEqual({ state: "changed" });
  expect(await read(eps)).toMatchObject({ submissionStatus: "draft", hmrc: { lastError } });
  // The refusal comes before any message goes out.
  expect(hmrc.received()).toEqual([]);
  expect(await notices()).toEqual(["epsChanged"]);
});

/*
 * Checks over HTTP how the daily count and the per-minute limit on mailed invitations work, and
 * that letters and payslips are not held up by them. A test API and a test mail server start once
 * for the whole run, while settings, database, bureau and staff are renewed before each test. The
 * helpers send requests as the bureau's owner and return the raw response, so a test can compare
 * statuses and error codes. One test also calls the phone's own invitation function directly.
 */
import { afterAll, beforeAll, beforeEach, expect, test } from "vitest";
import { startTestApi, type TestApi } from "../../../../test/api.ts";
import { type Bureau, makeBureau } from "../../../../test/bureau.ts";
import { startTestMail, type TestMail } from "../../../../test/mail.ts";
import { makeEmployee, makePayRun } from "../../../../test/payRuns.ts";
import { makeLink, switchAppsOn } from "../../../../test/phone.ts";
import { loadTestSettings } from "../../../../test/settings.ts";
import { MobileInviteGroups } from "../../../records/phone/mobileInviteGroups.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { inviteViewer } from "../../api/employer/contacts.ts";
import { countMailedInvitations } from "../../services/invitations/mailedInvitations.ts";

let api: TestApi;
let mail: TestMail;
let owner: Bureau["owner"];
let company: CompanyRecord;
let employeeIds: string[];

beforeAll(async () => {
  mail = await startTestMail();
  api = await startTestApi();
});
afterAll(() => Promise.all([api, mail].map((server) => server.stop())));
// The order matters: settings go back to their defaults first, which undoes what the previous test
// changed, and the database is emptied before the new bureau is made. The staff need the company,
// so they come last.
beforeEach(async () => {
  configure();
  await api.database.clear();
  ({ owner } = await makeBureau(api));
  ({ company } = owner);
  await switchAppsOn(company);
  const staff = await Promise.all(
    ["a", "b", "c", "d"].map((name) => makeEmployee(company, { email: `${name}@example.com` })),
  );
  employeeIds = staff.map(({ id }) => id);
});

/**
 * Needs the mail server to be running, as its settings are part of the base. The changes are
 * spread last and so win over it.
 */
function configure(changes: Record<string, string> = {}): void {
  loadTestSettings({ ...mail.settings, ...changes });
}

const invite = (employeeId = "", body = {}) =>
  owner.call("POST", `/mobile-access/employees/${employeeId}/invite`, body);
const inviteAll = () =>
  owner.call("POST", `/mobile-access/companies/${company.id}/invite-employees`, { employeeIds });
const inviteContact = () =>
  owner.call("POST", `/mobile-access/companies/${company.id}/contacts/invite`, {
    email: "viewer@example.com",
    role: "viewer",
  });

/**
 * The payslip's password is the date of birth, so the employee is given one. The employee is new
 * on each call, so the lookup by employee finds the payroll of this pay run.
 */
async function mailPayslip() {
  const employee = await makeEmployee(company, { dateOfBirth: new Date("1990-01-01") });
  await makePayRun(company, { payDate: "2026-09-30", payrolls: [{ employee }] });
  const { id } = await Payrolls.findOne({ employee: employee._id }).orFail();
  return owner.call("POST", "/emails/payslip-share", {
    to: "reader@example.com",
    subject: "Payslip",
    body: "<p>Hello</p>",
    payrollId: id,
    payslipHtml: "<p>Net pay</p>",
    passwordMethod: "dob",
    delivery: "link",
  });
}

test("the 501st invitation of a day is refused, and letters and payslips still leave", async () => {
  // Counts 497 at once, which leaves 3 of the 500 without sending hundreds of mails.
  await countMailedInvitations(company.agentId, 497);
  // Three are left, so a request for four is refused as a whole.
  const tooMany = await inviteAll();
  expect(tooMany).toMatchObject({ status: 429, body: { code: "MAIL_DAILY_LIMIT" } });
  expect(tooMany.body.message).toContain("left: 3.");
  const ofBureau = { agentId: company.agentId };
  // The refused request left no invitation behind, not even for the three people who would still
  // have fitted.
  expect(await MobileInviteGroups.countDocuments(ofBureau)).toBe(0);

  // Four requests compete for the three places. Which one loses is not fixed, so the statuses are
  // sorted before they are compared.
  const atOnce = await Promise.all(employeeIds.map((id) => invite(id)));
  expect(atOnce.map(({ status }) => `${status}`).toSorted()).toEqual(["200", "200", "200", "429"]);
  expect(await MobileInviteGroups.countDocuments(ofBureau)).toBe(3);
  // A contact's invitation draws on the same daily count as an employee's.
  expect((await inviteContact()).body.code).toBe("MAIL_DAILY_LIMIT");

  // The count is used up by now, yet a letter goes through because nothing is mailed.
  expect((await invite(employeeIds[0], { channel: "letter" })).status).toBe(200);
  expect((await mailPayslip()).status).toBe(200);
  // A company's Owner on the phone has a count of their own.
  const onPhone = await makeLink({ companyId: company._id, role: "owner" });
  await inviteViewer(onPhone, { email: "phone-viewer@example.com" });
  // The call has no HTTP status to look at, so the arrived mail is the proof.
  expect((await mail.next("phone-viewer@example.com")).subject).toContain("payroll");
});

test("invitations leave where payslips may not be mailed through Quorvex", async () => {
  // A limit of 0 stops the payslip straight away, while four invitations still leave. The two
  // kinds of mail are therefore held to different daily limits.
  configure({ MAIL_TENANT_DAILY_SYSTEM: "0" });
  expect((await mailPayslip()).body.code).toBe("MAIL_DAILY_LIMIT");
  expect((await inviteAll()).body.data).toEqual({ sent: 4, skipped: [] });
});

test("somebody who invites too quickly can still send a letter and a payslip", async () => {
  configure({ MAIL_USER_PER_MINUTE: "1" });
  // Each element is awaited before the next starts, so the requests run in this order and the
  // first one takes the single place of the minute. It mails four people but counts as one request
  // here.
  const [first, second, third] = [
    await inviteAll(),
    await invite(employeeIds[0]),
    await inviteContact(),
  ];
  expect(first.status).toBe(200);
  // Single invitations and those to contacts are both refused, since their routes share one
  // limiter with the request for several employees.
  expect([second.body.code, third.body.code]).toEqual(["MAIL_RATE_LIMIT", "MAIL_RATE_LIMIT"]);
  expect((await invite(employeeIds[0], { channel: "letter" })).status).toBe(200);
  expect((await mailPayslip()).status).toBe(200);
});

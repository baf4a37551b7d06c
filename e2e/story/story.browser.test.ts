/**
 * Two months of one company, through the screens of all four apps, from an empty database.
 * Each test continues where the one before stopped, so they only run together and in order.
 */
/* oxlint-disable vitest/expect-expect -- a step fails when the screen that it waits for doesn't appear */
import { ADMIN_PASSWORD, ADMIN_TEST_VALUES } from "@quorvex/server/test/adminProcess";
import { callerAt } from "@quorvex/server/test/httpCaller";
import { SECRET_KINDS } from "@quorvex/server/test/secrets";
import { TEST_VALUES } from "@quorvex/server/test/settings";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, beforeEach, expect, test } from "vitest";
import { cardOf } from "../../apps/desktop/test/companies.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { readPdf, unlock } from "../../apps/site/test/visitor.ts";
import { screenshot } from "@quorvex/test-kit/tour";
import * as bureau from "./bureau.ts";
import {
  AGENT,
  COMPANY,
  EMPLOYEE,
  LEAVER,
  type Month,
  NEXT_AGENT,
  NOVEMBER,
  OCTOBER,
  OWNER,
} from "./cast.ts";
import { desktopTotals, employeesNetPay, fpsEntryOf, fpsTotals, ownersTotals } from "./figures.ts";
import * as invitations from "./invitations.ts";
import * as move from "./move.ts";
import * as office from "./office.ts";
import * as payday from "./payday.ts";
import { openFromMenu, reopenPhone, sees } from "./screens.ts";
import type { Cleanups } from "./servers.ts";
import { type Stage, startStage } from "./stage.ts";

/**
 * Plays a company's October and November as a chain of tests on shared windows. `beforeAll` fills
 * `stage`; the first tests open the agent's, owner's and employee's screens and keep them in
 * module variables, so a later test depends on where the previous one left each page. HMRC's list
 * of received messages grows through the whole run, and the figures are checked against its last
 * entry. The last test searches the logs of all that went before, so it must stay at the end.
 */
const NEXT_YEARS_THRESHOLD = 13_000;

const cleanups: Cleanups = [];
let stage: Stage;
let agent: ClientWindow;
let nextAgent: ClientWindow;
let owner: Page;
let employee: Page;
let hasFailed = false;

beforeAll(async () => {
  stage = await startStage(cleanups);
});

afterAll(async () => {
  // Stops in reverse order of starting: the browser first, then the APIs, then the system they run
  // on and the web servers.
  for (const cleanUp of cleanups.toReversed()) await cleanUp();
});

// After one failure the later tests are skipped, since the screens they would continue from were
// never reached.
beforeEach(({ skip }) => skip(hasFailed, "an earlier step failed"));

afterEach(async ({ task }) => {
  // Includes pages opened by earlier tests, closed ones too, so a problem that surfaces late is
  // still reported under the page's name.
  const pages = [...stage.pages];
  if (task.result?.state === "fail") {
    hasFailed = true;
    for (const [name, { page }] of pages.filter(([, one]) => !one.page.isClosed())) {
      console.log(await screenshot(page, "story", name));
    }
  }
  const problems = pages.flatMap(([name, page]) =>
    page.takeProblems().map((problem) => `${name}: ${problem}`),
  );
  if (problems.length > 0) throw new Error(problems.join("\n"));
});

/**
 * The newest message, whatever its outcome. Comparisons with a month must come before the next run
 * is sent.
 */
const lastFps = () => stage.system.hmrc.received().at(-1)?.xml ?? "";
const hmrcOutcomes = () => stage.system.hmrc.received().map(({ outcome }) => outcome);

async function openAccount(person: typeof AGENT): Promise<ClientWindow> {
  const app = await stage.openDesktop(person.firstName);
  await bureau.register(app, person);
  await bureau.confirmMail(stage, person);
  await bureau.signIn(app, person);
  return app;
}

async function followInvitation(person: typeof OWNER): Promise<Page> {
  const link = await stage.mailed(person.email, invitations.INVITATION_LINK);
  const { page } = await stage.openPhone(person.name, link);
  await invitations.openPhoneAccount(stage, page, person);
  return page;
}

async function expectFiguresToAgree(app: ClientWindow, month: Month): Promise<void> {
  const { totals, employeeNetPence } = month;
  // Compares all sources in one object, so a failure shows the figures side by side. The desktop
  // gives three views: the list, the PDF and the payment due to HMRC, which must equal
  // `hmrcPence`.
  expect({
    desktop: await desktopTotals(app, month),
    phone: await ownersTotals(owner, month),
    fps: fpsTotals(lastFps()),
  }).toEqual({
    desktop: { list: totals, pdf: totals, hmrcPaymentPence: totals.hmrcPence },
    phone: totals,
    fps: totals,
  });
  expect({
    ...(await employeesNetPay(employee, month)),
    fps: fpsTotals(fpsEntryOf(lastFps(), EMPLOYEE)).netPence,
  }).toEqual({ screen: employeeNetPence, pdf: employeeNetPence, fps: employeeNetPence });
}

test("an agent registers, confirms the mail on the site, creates a company and imports its staff", async () => {
  agent = await openAccount(AGENT);
  await bureau.createCompany(agent);
  await bureau.importStaff(agent);
  for (const { name } of [OWNER, EMPLOYEE, LEAVER]) await sees(agent.page, name);
});

test("the owner and an employee are invited, and set up the phone app", async () => {
  await invitations.inviteOwner(agent);
  await invitations.inviteEmployee(agent);
  owner = await followInvitation(OWNER);
  await invitations.acceptAsOwner(owner);
  employee = await followInvitation(EMPLOYEE);
  await invitations.acceptAsEmployee(employee);
  for (const phone of [owner, employee]) await sees(phone, COMPANY.name);
});

test("the owner enters hours on the phone, and the agent pays them and a leaver's last salary", async () => {
  await payday.enterHours(owner);
  await payday.markLeaver(agent);
  await payday.startRun(agent);
  await payday.takeHoursFromPhone(agent);
  // This "Next" leaves the hours for the step with the final payment; `reviewAndSend` presses the
  // one after it.
  await agent.button("Next").click();
  await payday.markFinalPayment(agent);
  // The rejection is queued before the run is sent, so that it answers this submission.
  stage.system.hmrc.next({ errors: [payday.REJECTION] });
  expect(await payday.reviewAndSend(agent)).toEqual(OCTOBER.totals);
});

test("HMRC rejects the run, the agent mends it, and HMRC accepts it", async () => {
  await sees(agent.page, `[${payday.REJECTION.number}] ${payday.REJECTION.text}`);
  await payday.mendAndResend(agent);
  await payday.acceptedRun(agent, OCTOBER).waitFor();
  expect(hmrcOutcomes()).toEqual(["rejected", "accepted"]);
  // The FPS carries the address in capitals, so the typed one is converted before the search.
  expect(fpsEntryOf(lastFps(), EMPLOYEE)).toContain(payday.MENDED_ADDRESS.toUpperCase());
  expect(fpsEntryOf(lastFps(), LEAVER)).toContain("<LeavingDate>2026-10-30<");
});

test("October's net pay and amount due to HMRC agree on desktop, phone, PDF and FPS", () =>
  expectFiguresToAgree(agent, OCTOBER));

test("the employee asks about the payslip, and reads the agent's answer", async () => {
  const [question, answer] = ["Are my Saturday hours in this?", "Yes, all eight of them."];
  await office.askAboutPayslip(employee, question);
  await office.answerRequest(agent, question, answer);
  // The phone still shows the conversation that the question opened, and the answer has to appear
  // there without a reload.
  await sees(employee, answer);
});

test("the leaver's P45 opens by a protected link, and prints", async () => {
  await office.mailP45(agent);
  const link = await stage.mailed(LEAVER.email, /(http\S+)/u);
  const { page } = await stage.openSite(LEAVER.name, link);
  await sees(page, "Confirm it’s you");
  // Before unlocking, the NI number mustn't stand anywhere in the page, not even in hidden markup.
  expect(await page.content()).not.toContain(LEAVER.nino);

  await unlock(page, link, LEAVER.nino);
  const { sizeMm, pages } = readPdf(await page.pdf({ preferCSSPageSize: true }), "story-p45");
  expect([sizeMm, pages.length]).toEqual([[210, 297], 3]);
  // The `\s+` lets a value match when its parts are printed apart: the leaving date as 30, 10 and
  // 2026, and pounds away from pence.
  for (const box of [LEAVER.nino, /30\s+10\s+2026/u, /2,500\s+00/u, /290\s+20/u]) {
    expect(pages[0]).toMatch(box);
  }
});

test("an administrator publishes next year's rates, and answers the agent's ticket", async () => {
  const [subject, answer] = ["Rates for next year", "They are published now."];
  await office.openTicket(agent, subject);
  const panel = await stage.openPanel("administrator");
  await office.signInAsAdministrator(panel);
  await office.publishNextYear(panel, NEXT_YEARS_THRESHOLD);
  await office.answerTicket(panel, subject, answer);
  await sees(agent.page, answer);
  await panel.page.close();
});

test("the company moves to a second bureau, once its owner has approved", async () => {
  nextAgent = await openAccount(NEXT_AGENT);
  // The argument is evaluated first, so the code is read in the new agent's window before the
  // offer starts in the old one.
  await move.offerCompany(agent, await move.readAgentCode(nextAgent));
  await move.acceptCompany(nextAgent);
  await move.approveMove(stage, owner);
  await sees(nextAgent.page, "After the move");

  await agent.page.reload();
  await openFromMenu(agent, "Companies");
  // Waits for another card first. `count` doesn't wait, so on a list that is still loading it
  // would give 0 and prove nothing.
  await cardOf(agent, AGENT.office).waitFor();
  expect(await cardOf(agent, COMPANY.name).count()).toBe(0);
});

test("the second bureau runs November, on top of October's year-to-date figures", async () => {
  // Keeps the open pages from calling servers that are being restarted. The desktop windows can be
  // closed, as a new one is opened for November, but the phones only go to a blank page because
  // `reopenPhone` uses them again.
  await Promise.all([agent, nextAgent].map(({ page }) => page.close()));
  await Promise.all([owner, employee].map((phone) => phone.goto("about:blank")));
  await stage.moveTo(NOVEMBER.today);
  // Opened after `moveTo`, because a window takes its date from the system. The new name keeps the
  // earlier window's entry in `stage.pages`.
  nextAgent = await stage.openDesktop("Ayla in November");
  await bureau.signIn(nextAgent, NEXT_AGENT);

  await payday.startRun(nextAgent);
  await nextAgent.button("Next").click();
  expect(await payday.reviewAndSend(nextAgent)).toEqual(NOVEMBER.totals);
  await payday.acceptedRun(nextAgent, NOVEMBER).waitFor();
  expect(hmrcOutcomes()).toEqual(["rejected", "accepted", "accepted"]);
  // Figures to date cover both months, so this shows that the new bureau's run continued October's
  // instead of starting from zero.
  expect(fpsEntryOf(lastFps(), EMPLOYEE)).toContain(
    "<FiguresToDate><TaxablePay>4375.00</TaxablePay><TotalTax>455.40<",
  );
  // The leaver had the final payment in October, so November's message has no entry.
  expect(fpsEntryOf(lastFps(), LEAVER)).toBe("");
});

test("November's figures agree too, and the phone announces the new payroll team", async () => {
  await reopenPhone(owner, stage.phoneOrigin, OWNER.pin);
  await reopenPhone(employee, stage.phoneOrigin, EMPLOYEE.pin);
  await sees(employee, "New payroll team");
  await expectFiguresToAgree(nextAgent, NOVEMBER);
});

// After the restart, because the main API caches rates for a minute.
test("the main API serves the rates that the administrator published", async () => {
  const { body } = await callerAt(stage.system.apiUrl)("GET", "/tax-config/27-28");
  expect(body.data.config.nic.employee.primaryThreshold).toBe(NEXT_YEARS_THRESHOLD);
});

test("no log holds a password, token, code or NI number of the story", () => {
  const { secrets, system } = stage;
  // Adds what `watchSecrets` doesn't collect from responses: typed passwords and PINs, NI numbers,
  // server settings and secrets sent by mail.
  for (const { password, gatewayPassword } of [AGENT, NEXT_AGENT]) {
    secrets.add("password", password, gatewayPassword);
  }
  secrets.add("password", OWNER.password, EMPLOYEE.password, ADMIN_PASSWORD);
  secrets.add("PIN", OWNER.pin, EMPLOYEE.pin);
  secrets.add("NI number", OWNER.nino, EMPLOYEE.nino, LEAVER.nino);
  secrets.addFromSettings({ ...TEST_VALUES, ...ADMIN_TEST_VALUES });
  for (const mail of system.mail.messages()) secrets.addFromMail(mail);

  // The search proves nothing unless it has secrets of every kind, logs to read, and can find a leak.
  const logs = stage.serverLogs();
  expect(secrets.kinds()).toEqual(new Set(SECRET_KINDS));
  expect(Object.values(logs)).not.toContain("");
  // One sample leak on each line, neither in its plain form: an NI number in lower case with
  // spaces, and a password encoded for a URL. Both have to be found.
  const leak = `ni=ab 71 00 02 b\nGET /?p=${encodeURIComponent(AGENT.password)}`;
  expect(secrets.foundIn(leak)).toHaveLength(2);

  const found = Object.entries({ ...logs, browsers: stage.browserConsoles() }).flatMap(
    ([source, log]) => secrets.foundIn(log).map((line) => `${source}: ${line}`),
  );
  expect(found).toEqual([]);
  expect(system.databaseDenials).toEqual([]);
});

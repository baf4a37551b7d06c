import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { Page } from "playwright-core";
import { addCompany, addEmployee, PHONE_LOGINS, staffOf } from "@quorvex/demo";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { screenshot } from "@quorvex/test-kit/tour";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { formatDate } from "../src/lib/format.ts";
import { button, field, type PhoneApp, shown, startPhoneApp, unlock } from "./app.ts";
import { pickDate } from "./conversations.ts";
import { type Office, officeOf } from "./office.ts";
import {
  createAccount,
  enterMailedCode,
  finishFirstRun,
  inSheet,
  isInView,
  loseAnswers,
  reaches,
  signIn,
} from "./steps.ts";

let app: PhoneApp;
let office: Office;
beforeAll(async () => {
  app = await startPhoneApp({ settings: { MOBILE_RATE_DISABLE: "" } });
  office = await officeOf(app);
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

const loginOf = (name: string) => ({
  email: `${name}@home.example`,
  password: "a long walk in the hills",
});

async function answer(page: Page, { dob, nino }: { dob: string; nino: string }): Promise<void> {
  await pickDate(page, "Date of birth", formatDate(dob));
  await field(page, "National Insurance number").fill(nino);
  await button(page, "Confirm").click();
}

/** The button of the app that the printed letter tells people to press. */
async function buttonInLetter({ code, url }: { code: string; url: string }): Promise<string> {
  const { token } = await app.system.signIn();
  const pdf = await fetch(`${app.system.apiUrl}/mobile-access/invite-letter/pdf`, {
    method: "POST",
    headers: { authorization: `Bearer ${token}`, "content-type": "application/json" },
    body: JSON.stringify({ code, url }),
  });
  const { text } = await readPdf(Buffer.from(await pdf.arrayBuffer()));
  return /open the app and choose “([^”]+)”/u.exec(text.replaceAll(/\s+/gu, " "))?.[1] ?? "";
}

test("a link leads through a new account and the PIN back to the invitation, and links the company", async () => {
  const invitation = await office.invite("Isla");
  const login = loginOf("isla");
  const watched = await app.open(`/app/invite/${invitation.token}`);
  const { page } = watched;
  await button(page, "Create account").click();
  await createAccount(page, { ...login, email: PHONE_LOGINS.employee.email });
  await shown(page, "Email already registered").waitFor();
  await button(page, "Use another email").click();
  await field(page, "Email").fill(login.email);
  watched.allowProblem(/register/u);
  await loseAnswers(page, /\/register$/u);
  await button(page, "Create account").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  await button(page, "Create account").click();
  await shown(page, "Your account may already exist").waitFor();
  // The first try has mailed a code, too.
  await app.servers.phone(login).mailed();
  await button(page, "Sign in").click();
  await signIn(page, login);
  await enterMailedCode(app, page, login);
  await finishFirstRun(page);

  await page.setViewportSize({ width: 320, height: 568 });
  await answer(page, { ...invitation, nino: "AB000000A" });
  expect(await isInView(shown(page, "4 attempts left."))).toBe(true);
  await expect.poll(() => isInView(field(page, "National Insurance number"))).toBe(true);
  await field(page, "National Insurance number").fill(invitation.nino);
  await page.context().setOffline(true);
  await button(page, "Confirm").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  expect(await shown(page, "Details don’t match").count()).toBe(0);
  await page.context().setOffline(false);
  await button(page, "Confirm").click();
  await button(page, "Open my payslips").click();
  await reaches(page, "/employee");
  await shown(page, "Pennine Joinery Ltd").first().waitFor();
});

test("a letter's code links two companies in turn, and the person switches between them", async () => {
  const cafe = await addCompany(office.api, {
    companyName: "North Road Cafe Ltd",
    payeReference2: "NR1234",
    utrNumber: "1123456789",
  });
  await office.data("PUT", `/mobile-access/companies/${cafe.companyId}/settings`, {
    employeeApp: true,
  });
  const secondJobs = staffOf(2026).filter(
    ({ form }) => "firstName" in form && form.firstName === "Rhys",
  );
  const invitation = await office.invite(
    "Rhys",
    await Promise.all(secondJobs.map(({ form }) => addEmployee(cafe, { form }))),
  );
  const login = loginOf("rhys");
  const { page } = await app.open("/");
  await button(page, await buttonInLetter(invitation)).click();
  await field(page, "Invitation code").fill("AAAA-AAAA-AAAA");
  await button(page, "Continue").click();
  await shown(page, "Code not recognised").waitFor();
  await field(page, "Invitation code").fill(` ${invitation.code.toLowerCase()} `);
  await button(page, "Continue").click();
  await button(page, "Create account").click();
  await createAccount(page, login);
  await enterMailedCode(app, page, login);
  await finishFirstRun(page);
  await answer(page, invitation);
  await button(page, "Next company").click();
  // The second company needs a new token, and the lost answer has spent that one too.
  let sends = 0;
  await page.route(/\/accept$/u, async (route) => {
    sends += 1;
    if (sends !== 2) return route.continue();
    await route.fetch();
    return route.abort();
  });
  await answer(page, invitation);
  await button(page, "Open my payslips").click();
  await page.getByTestId("shell.company").getByText("North Road Cafe Ltd").click();
  await button(page, /Pennine Joinery Ltd Employee/u).click();
  await page.getByTestId("shell.company").getByText("Pennine Joinery Ltd").waitFor();
  await expect.poll(() => shown(page, "North Road Cafe Ltd").count()).toBe(0);
});

test("five wrong answers lock the form until the time that the server names", async () => {
  const invitation = await office.invite("Susan");
  const { page } = await app.openAs("viewer", { path: `/invite/${invitation.token}` });
  await answer(page, { ...invitation, nino: "AB000000A" });
  for (const left of ["4 attempts", "3 attempts", "2 attempts", "1 attempt"]) {
    await shown(page, `${left} left.`).waitFor();
    await button(page, "Confirm").click();
  }
  const lock = shown(page, /^Try again after \d\d:\d\d\.$/u);
  await lock.waitFor();
  await pickDate(page, "Date of birth", "15 Jan 1971");
  expect([await lock.count(), await button(page, "Confirm").isDisabled()]).toEqual([1, true]);
});

test("a person with both roles chooses where to start, and switches role by hand or by a notification", async () => {
  const { token, dob, nino } = await office.invite("Amara");
  const owner = await app.signIn("owner");
  const { items } = await owner.data<{ items: { inviteId: string }[] }>(`GET /invites/${token}`);
  await owner.data(`POST /invites/${token}/items/${items[0]?.inviteId}/accept`, {
    answers: { dob, nino },
  });
  const { links } = await owner.data<MeView>("GET /me");
  const { request } = await owner.data<{ request: { id: string } }>("POST /requests", {
    linkId: links.find(({ kind }) => kind === "employer")?.linkId,
    kind: "question",
    subject: "The Christmas payday",
    payload: { message: "Can we pay early?" },
  });
  await office.data("POST", `/requests/${request.id}/messages`, { text: "Yes, on the 23rd." });

  const watched = await app.openAs(owner);
  const { page } = watched;
  const storedRole = () => page.evaluate(() => localStorage.getItem("qv.role"));
  await button(page, /My companies.*1 linked · Owner/u).click();
  await button(page, "Pay runs").waitFor();
  await expect.poll(storedRole).toBe("employer");

  await page.goto(`${app.url}/companies`);
  await unlock(watched);
  await button(page, "Employee").click();
  await reaches(page, "/employee");
  await button(page, "Payslips").waitFor();
  expect(await storedRole()).toBe("employee");

  // The request belongs to the employer link, so the employee's list doesn't have it.
  await page.getByTestId("shell.bell").click();
  await button(page, /^Reply to your request.*Unread/u).click();
  await button(page, /^The Christmas payday/u).waitFor();
  expect(await storedRole()).toBe("employer");
});

test("a new Owner can go straight to the authenticator, with the company behind it", async () => {
  const { email } = PHONE_LOGINS.owner;
  const mill = await addCompany(office.api, {
    companyName: "Otley Mill Ltd",
    companyEmail: email,
    payeReference2: "OM1234",
  });
  const access = `/mobile-access/companies/${mill.companyId}`;
  await office.data("PUT", `${access}/settings`, { employerApp: true });
  await office.data("POST", `${access}/contacts/invite`, { email, role: "owner" });
  const token = await app.servers.phone(PHONE_LOGINS.owner).mailed(/\/invite\/([\w-]+)/u);
  const { page } = await app.openAs("owner", { path: `/invite/${token}` });
  await field(page, "Unique Taxpayer Reference (UTR)").fill(office.company.utrNumber);
  await button(page, "Confirm").click();
  await button(page, "Turn on authenticator").click();
  await shown(page, "Add a second step").waitFor();
  await button(page, "Back").click();
  const company = page.getByTestId("shell.company");
  await expect.poll(() => company.innerText()).toContain("Otley Mill Ltd");
});

test("an invitation names the account that it joins, and waits while another person signs in", async () => {
  const { token } = await office.invite("Ella");
  const [viewer, employee] = [PHONE_LOGINS.viewer, PHONE_LOGINS.employee];
  const { page } = await app.openAs("viewer", { path: `/invite/${token}` });
  await shown(page, `This will be added to ${viewer.email}`).waitFor();
  await inSheet(button(page, "Not your account? Sign out"), (sheet) =>
    sheet.getByRole("button", { name: "Sign out" }).click(),
  );
  await button(page, "Create account").waitFor();
  await button(page, "I already have an account").click();
  // The demonstration's roles share a trusted device, so no code is mailed.
  await signIn(page, employee);
  await finishFirstRun(page);
  await shown(page, `This will be added to ${employee.email}`).waitFor();
  expect(await shown(page, viewer.email).count()).toBe(0);
});

test("where only the invited address can accept, another account reads which, and the right one gets in", async () => {
  const [viewer, employee] = [PHONE_LOGINS.viewer, PHONE_LOGINS.employee];
  const mill = await addCompany(office.api, {
    companyName: "Ilkley Mill Ltd",
    companyEmail: employee.email,
    payeReference2: "IM1234",
    utrNumber: "",
  });
  const access = `/mobile-access/companies/${mill.companyId}`;
  await office.data("PUT", `${access}/settings`, { employerApp: true });
  const invitation = { email: employee.email, role: "viewer", permissions: ["view.payments"] };
  await office.data("POST", `${access}/contacts/invite`, invitation);
  const token = await app.servers.phone(employee).mailed(/\/invite\/([\w-]+)/u);
  const watched = await app.openAs("viewer", { path: `/invite/${token}` });
  const { page } = watched;
  await shown(page, `This will be added to ${viewer.email}`).waitFor();
  await shown(page, "Viewer access").waitFor();
  watched.allowProblem(/^404 /u);
  await button(page, "Confirm").click();
  await shown(page, /^Only .•+@.* can accept this\. Sign in with that address/u).waitFor();
  await screenshot(page, "phone", "invitation, for another address");
  await inSheet(button(page, "Not your account? Sign out"), (sheet) =>
    sheet.getByRole("button", { name: "Sign out" }).click(),
  );
  await button(page, "I already have an account").click();
  await signIn(page, employee);
  await finishFirstRun(page);
  await button(page, "Confirm").click();
  await button(page, "Open company").click();
  const company = page.getByTestId("shell.company");
  await expect.poll(() => company.innerText()).toContain("Ilkley Mill Ltd");
});

test("an Owner who waits for verification reads so on every employer screen, and can't open the company", async () => {
  const mill = await addCompany(office.api, {
    companyName: "Skipton Mill Ltd",
    companyEmail: "office@mill.example",
    payeReference2: "SM1234",
  });
  const access = `/mobile-access/companies/${mill.companyId}`;
  const login = loginOf("nadia");
  await office.data("PUT", `${access}/settings`, { employerApp: true });
  await office.data("POST", `${access}/contacts/invite`, { email: login.email, role: "owner" });
  const token = await app.servers.phone(login).mailed(/\/invite\/([\w-]+)/u);
  const { page } = await app.open(`/app/invite/${token}`);
  await button(page, "Create account").click();
  await createAccount(page, login);
  await enterMailedCode(app, page, login);
  await finishFirstRun(page);
  await field(page, "Unique Taxpayer Reference (UTR)").fill(office.company.utrNumber);
  await button(page, "Confirm").click();

  const waiting = shown(page, "Waiting for verification");
  await waiting.waitFor();
  await button(page, "Back to companies").click();
  await shown(page, "Skipton Mill Ltd").waitFor();
  await waiting.waitFor();
  expect(await button(page, /Skipton Mill/u).count()).toBe(0);
  await button(page, "Back").click();
  await button(page, "My companies").click();
  for (const tab of ["home", "payruns", "payments", "employees", "more"]) {
    await page.getByTestId(`tab.${tab}`).click();
    await waiting.waitFor();
    expect(await shown(page, /No company|permission/u).count()).toBe(0);
  }
});

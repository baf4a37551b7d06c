import { readFile } from "node:fs/promises";
import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { addSecondJob, PHONE_LOGINS, sendPayRun } from "@quorvex/demo";
import { DEMO_TODAY } from "@quorvex/server/test/wholeSystem/system";
import { startSystemWithSite } from "@quorvex/server/test/wholeSystem/systemWithSite";
import { screenshot } from "@quorvex/test-kit/tour";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import { button, field, type PhoneApp, shown, startPhoneApp, unlock } from "./app.ts";
import { pickDate } from "./conversations.ts";
import { PHONE_SIZE } from "./look.ts";
import { offerTransfer, type Office, officeOf } from "./office.ts";
import { isInView, loseAnswers, reaches } from "./steps.ts";

let app: PhoneApp;
let office: Office;

function useApp(today: string): void {
  beforeAll(async () => {
    app = await startPhoneApp({ start: () => startSystemWithSite({ today }) });
    office = await officeOf(app);
  });
  afterEach(() => app.closePages());
  afterAll(() => app.stop());
}

const inSheet = (page: Page, name: string) =>
  page.getByRole("dialog").getByRole("button", { name, exact: true });

/** Presses the control, checks that a PDF is saved, and returns its file name. */
async function savedPdf(control: Locator): Promise<string> {
  const [download] = await Promise.all([control.page().waitForEvent("download"), control.click()]);
  expect(await readFile(await download.path(), "latin1")).toMatch(/^%PDF-[^]{2000,}%%EOF\s*$/u);
  await control.page().getByRole("dialog").waitFor({ state: "detached" });
  return download.suggestedFilename();
}

async function downloadFromMenu(page: Page): Promise<string> {
  await button(page, "Download PDF").click();
  return savedPdf(inSheet(page, "Download PDF"));
}

/** The first bytes of what the viewer's frame shows. */
async function viewedBytes(page: Page): Promise<string> {
  const source = (await page.locator("iframe").getAttribute("src")) ?? "";
  return page.evaluate(async (url) => (await (await fetch(url)).text()).slice(0, 5), source);
}

/** Resolves once the live channel is connected. */
async function openLive(who: Parameters<PhoneApp["openLocked"]>[0], path = "/"): Promise<Page> {
  const watched = await app.openLocked(who, { path });
  const isLive = new Promise((resolve) =>
    watched.page.on("websocket", (socket) =>
      socket.on("framereceived", ({ payload }) => String(payload).startsWith("40") && resolve(0)),
    ),
  );
  await unlock(watched);
  await isLive;
  return watched.page;
}

async function openPayslip(month: string): Promise<Page> {
  const { page } = await app.openAs("employee", { path: "/employee/payslips" });
  await shown(page, month).click();
  await shown(page, "Total deductions").waitFor();
  return page;
}

async function penceBeside(page: Page, label: string): Promise<number> {
  const row = shown(page, label).last().locator("xpath=ancestor::*[contains(., '£')][1]");
  return Number((await row.innerText()).replaceAll(/\D/gu, ""));
}

describe("during the tax year", () => {
  useApp(DEMO_TODAY);

  test("a published payslip appears without a reload, adds up, and is saved as a PDF", async () => {
    const page = await openLive("employee");
    await shown(page, "September take-home pay").waitFor();
    await button(page, "Hide amount").click();
    expect(await button(page, /take-home pay/u).innerText()).not.toMatch(/£\d/u);

    const companyId = office.company._id;
    const { runs } = await office.data<{ runs: PayRunTotals[] }>(
      "GET",
      `/payroll/company/${companyId}/runs?taxYear=2026`,
    );
    const next = runs.find(({ status }) => status !== "accepted");
    await sendPayRun({ bureau: office.api, companyId }, next?._id ?? "");
    await shown(page, "October take-home pay").click();

    await page.getByRole("heading", { name: "October 2026" }).waitFor();
    expect(await penceBeside(page, "Total pay")).toBe(300_000);
    expect(
      (await penceBeside(page, "Total deductions")) + (await penceBeside(page, "Take-home pay")),
    ).toBe(300_000);
    expect(await downloadFromMenu(page)).toMatch(/\.pdf$/u);
    await shown(page, "PDF downloaded").waitFor();
    await screenshot(page, "phone", "payslip-downloaded");
  });

  test("Share warns until the box is ticked and Continue is pressed", async () => {
    const page = await openPayslip("August");
    async function share(): Promise<void> {
      await button(page, "Share").click();
      await inSheet(page, "Share").click();
    }
    await share();
    await page.getByRole("checkbox").click();
    await inSheet(page, "Cancel").click();
    await page.getByRole("dialog").waitFor({ state: "detached" });
    await share();
    await savedPdf(inSheet(page, "Continue"));
    await button(page, "Share").click();
    await savedPdf(inSheet(page, "Share"));
    expect(await shown(page, "PDF downloaded").count()).toBe(0);
  });

  test.each([
    ["a refusal", { status: 410, contentType: "application/json", body: "{}" }],
    ["a Wi-Fi sign-in page", { status: 200, contentType: "text/html", body: "<p>" }],
    ["a lost connection", null],
  ])("%s is a failure: nothing is saved, opened or shown", async (_, answer) => {
    const page = await openPayslip("July");
    const leaks: string[] = [];
    page.on("download", () => leaks.push("download")).on("popup", () => leaks.push("popup"));
    await page.route("**/v1/dl/*", (route) => (answer ? route.fulfill(answer) : route.abort()));
    await button(page, "Download PDF").click();
    await inSheet(page, "Download PDF").click();
    await shown(page, "Couldn’t get the PDF").waitFor();
    await page.keyboard.press("Escape");
    await shown(page, "View full payslip").click();
    await button(page, "Retry").waitFor();
    expect(leaks).toEqual([]);

    await page.unrouteAll();
    await button(page, "Retry").click();
    expect(await viewedBytes(page)).toBe("%PDF-");
  });

  test("a payslip with an open question leads to it, until the office closes it", async () => {
    const phone = await app.signIn("employee");
    const { defaultLinkId: linkId } = await phone.data("GET /employments");
    const { items } = await phone.data<{ items: { pubId: string }[] }>(
      `GET /employments/${linkId}/payslips`,
    );
    const { request } = await phone.data<{ request: { id: string } }>("POST /requests", {
      linkId,
      kind: "payslip_query",
      publicationId: items.at(-1)?.pubId,
      payload: { category: "hours", message: "Is this right?" },
    });
    const page = await openLive(phone, "/employee/payslips");
    await button(page, /April.*Query open/u).click();
    await button(page, "View your query").click();
    await reaches(page, `/requests/${request.id}`);
    await page.goBack();
    await button(page, "View your query").waitFor();
    await office.data("PATCH", `/requests/${request.id}`, {
      status: "resolved",
      resolution: { type: "no_change" },
    });
    await expect.poll(() => button(page, "Ask about this payslip").count()).toBe(1);
  });

  test("somebody who works their notice isn't treated as gone", async () => {
    const { page } = await app.openAs("leaver", { today: "2026-06-01" });
    await shown(page, /take-home pay/u).waitFor();
    expect(await shown(page, "Read only").count()).toBe(0);
    await screenshot(page, "phone", "employee-home-on-notice");
  });

  test.each([
    ["2027-06-19", 1],
    ["2027-06-20", 0],
  ])("a leaver can ask about a payslip for a year: %s", async (today, count) => {
    const { page } = await app.openAs("leaver", { today });
    await shown(page, /^You left on 19 Jun 2026/u).waitFor();
    expect(await shown(page, "Read only").count()).toBe(1 - count);
    await page.getByTestId("tab.payslips").click();
    await button(page, /£/u).first().click();
    await button(page, "Share").waitFor();
    expect(await button(page, "Ask about this payslip").count()).toBe(count);
  });

  test("a leaver reads and saves the P45, and opens a shared document", async () => {
    const { page } = await app.openAs("leaver");
    await shown(page, /^You left on \d+ \w+ 2026/u).waitFor();
    // The payroll team still answers.
    await page.getByTestId("tab.requests").click();
    await button(page, "New request").first().waitFor();
    await page.getByTestId("tab.home").click();
    await shown(page, "Leaving certificate").click();
    await reaches(page, "/employee/documents");
    await page.route("**/documents/*/url", (route) => route.abort(), { times: 1 });
    await button(page, /^Reference letter/u).click();
    await shown(page, "Couldn’t connect").waitFor();
    const [response] = await Promise.all([
      page.context().waitForEvent("response", (one) => !one.url().startsWith(app.url)),
      button(page, /^Reference letter/u).click(),
    ]);
    expect([response.status(), response.headers()["content-type"]]).toEqual([
      200,
      "application/pdf",
    ]);

    await button(page, "P45").click();
    expect(await viewedBytes(page)).toBe("%PDF-");
    expect(await downloadFromMenu(page)).toMatch(/P45/iu);
  });

  test("an Owner saves a staff payslip, and a Viewer without the permission sees no pay", async () => {
    const { page } = await app.openAs("owner", { path: "/employer/employees" });
    await shown(page, "Tom Bailey").click();
    await shown(page, "28 Aug 2026").click();
    await shown(page, "Total deductions").waitFor();
    expect(await button(page, "Ask about this payslip").count()).toBe(0);
    await downloadFromMenu(page);

    const { contacts } = await office.data<{ contacts: { linkId: string; role: string }[] }>(
      "GET",
      `/mobile-access/companies/${office.company._id}`,
    );
    const viewerLink = contacts.find(({ role }) => role === "viewer")?.linkId;
    await office.data("PUT", `/mobile-access/links/${viewerLink}/permissions`, {
      permissions: ["view.payments"],
    });
    const viewer = await app.openAs("viewer", { path: page.url().replace(app.url, "") });
    await shown(viewer.page, "No access").waitFor();
  });

  test("a new job is added after the right details, and each failure has its own text", async () => {
    await addSecondJob(office.api, PHONE_LOGINS.employee.email, DEMO_TODAY);
    const { page } = await app.openAs("employee");
    await shown(page, "New job found").click();
    await shown(page, "Starts October 2026").waitFor();
    await pickDate(page, "Date of birth", "2 Jul 1991");
    await field(page, "NI number").fill("ab100102bx");
    await page.route("**/confirm", (route) => route.abort(), { times: 2 });
    await button(page, "Add to my companies").click();
    await shown(page, "No answer, so this may have worked.").waitFor();
    expect(await field(page, "NI number").inputValue()).toBe("AB 10 01 02 B");

    // What a small phone's keyboard leaves.
    await page.setViewportSize({ width: 360, height: 370 });
    await field(page, "NI number").fill("ab999999a");
    await button(page, "Add to my companies").click();
    expect(await isInView(shown(page, "4 attempts left."))).toBe(true);
    await page.setViewportSize(PHONE_SIZE);
    await field(page, "NI number").fill("ab100102a");
    // The job is added, and the phone learns it only from the list.
    await loseAnswers(page, "**/confirm", 2);
    await button(page, "Add to my companies").click();
    await reaches(page, "/employee");
    await page.getByTestId("shell.company").getByText("Aire Valley Kitchens Ltd").waitFor();
    await shown(page, "No payslips yet").waitFor();
    await screenshot(page, "phone", "employee-home-empty");
  });

  // The last of this group, because the office loses the company.
  test("a new payroll team is announced until the employee presses OK", async () => {
    const { next, transferId } = await offerTransfer(app);
    await next.call("POST", `/company-transfers/${transferId}/accept`, {
      hmrcAuthorisedDeclared: true,
    });
    const phone = await app.signIn("leaver");
    const { defaultLinkId } = await phone.data("GET /employments");
    const notice = async () =>
      (await phone.data(`GET /employments/${defaultLinkId}/home`))["transferNotice"];
    await expect.poll(notice).not.toBeNull();
    const { page } = await app.openAs(phone);
    await shown(page, "New payroll team").waitFor();
    await screenshot(page, "phone", "employee-home-new-team");
    await button(page, "OK").click();
    await shown(page, "New payroll team").waitFor({ state: "detached" });
    await expect.poll(notice).toBeNull();
  });
});

describe("after the tax year", () => {
  useApp("2027-04-20");

  test("the P60 is awaited, announced on the home, previewed and saved", async () => {
    const early = await app.openAs("employee", { path: "/employee/documents" });
    await shown(early.page, "By 31 May 2027").waitFor();
    await shown(early.page, "P60 2026/27").waitFor();
    await screenshot(early.page, "phone", "documents before the P60");
    const tom = office.employees.find(({ firstName }) => firstName === "Tom");
    await office.data("POST", `/employees/${tom?._id as string}/p60`, {
      taxYear: 2026,
      channel: "copyLink",
    });
    const { page } = await app.openAs("employee");
    await button(page, "Your P60 is ready").click();
    await shown(page, "By 31 May 2028").waitFor();
    await screenshot(page, "phone", "documents-with-P60");
    await button(page, "P60 2026/27").click();
    expect(await viewedBytes(page)).toBe("%PDF-");
    expect(await downloadFromMenu(page)).toMatch(/P60.*2026/iu);
  });
});

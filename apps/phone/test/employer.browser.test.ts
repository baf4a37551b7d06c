import type {
  ContactList,
  EmployerHome,
  HoursOptions,
  HoursPeriod,
  PaymentMonth,
  PaymentYear,
} from "@quorvex/contracts/api/mobile/employerViews";
import type { TransferView } from "@quorvex/contracts/companyTransferViews";
import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { addFile, openBureau, PHONE_LOGINS } from "@quorvex/demo";
import { startSystem } from "@quorvex/server/test/wholeSystem/system";
import { LOOKS, screenshot, settle } from "@quorvex/test-kit/tour";
import { taxMonth } from "@quorvex/rules/calendar/taxCalendar";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { inDatabase } from "@quorvex/server/test/inDatabase";
import { backdateOwnerLinks } from "@quorvex/server/test/ownerLinks";
import { Types } from "mongoose";
import type { Locator } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { money } from "../src/lib/format.ts";
import {
  button,
  field,
  type PhoneApp,
  PIN,
  pressKeys,
  shown,
  startPhoneApp,
  stayAway,
  unlock,
} from "./app.ts";
import { attach } from "./conversations.ts";
import { offerTransfer, type Office, officeOf } from "./office.ts";
import { inSheet, isInView, stepUp } from "./steps.ts";

let app: PhoneApp;
let office: Office;
beforeAll(async () => {
  app = await startPhoneApp({
    start: () => startSystem({ settings: { TRANSFER_DIRECTOR_APPROVAL: "on" } }),
  });
  office = await officeOf(app);
  // A new Owner can neither start a move nor decline one alone.
  await inDatabase(app.system, () => backdateOwnerLinks(PHONE_LOGINS.owner.email));
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

const asOwner = (path: string) => app.openAs("owner", { path: `/employer/${path}` });

const confirmed = (opener: Locator) => stepUp(app, opener, PHONE_LOGINS.owner);

test("an Owner reads a pay run with the office's figures, and finds a person in it", async () => {
  const { runs } = await office.data<{ runs: PayRunTotals[] }>(
    "GET",
    `/payroll/company/${office.company._id}/runs?taxYear=2026`,
  );
  const run = runs.find(({ status }) => status === "accepted");
  const { page } = await asOwner(`payruns/${run?._id}`);
  await shown(page, money(run?.net)).first().waitFor();
  await shown(page, `Month ${taxMonth(run?.payDate)}`).waitFor();
  await button(page, "Download summary PDF").click();
  await shown(page, "Your payroll team hasn’t shared this PDF yet.").waitFor();
  expect(await button(page, /Retry|Download PDF/u).count()).toBe(0);
  await button(page, "Back").click();
  await page.getByPlaceholder("Search employees").fill("tom");
  await shown(page, "Amara Okafor").waitFor({ state: "hidden" });
  await shown(page, "Tom Bailey").click();
  await shown(page, "Last 6 payslips").waitFor();
  expect(await page.getByRole("heading", { name: "Tom Bailey" }).count()).toBe(1);
});

test("the pay runs are those of the current tax year and the one before", async () => {
  const { page } = await app.openAs("owner", { path: "/employer/payruns", today: "2027-04-06" });
  await shown(page, "No pay runs this year").waitFor();
  expect(await button(page, /^\d{4}\/\d\d$/u).allInnerTexts()).toEqual(["2027/28", "2026/27"]);
  await button(page, "2026/27").click();
  await shown(page, "Accepted").first().waitFor();
});

test("on a slow line, the rows of one list never stand under the name of another", async () => {
  const { page } = await app.openAs("owner", {
    path: "/employer/payruns",
    today: app.system.today(),
  });
  await shown(page, "Accepted").first().waitFor();
  await page.route(/\/(?:payruns|employees)\?.*(?:taxYear=2025|status=left)/u, () => {});
  await button(page, "2025/26").click();
  await expect.poll(() => shown(page, "Accepted").count()).toBe(0);
  await page.getByTestId("tab.employees").click();
  await shown(page, "Ella Shaw").waitFor();
  await button(page, /^Left/u).click();
  await expect.poll(() => shown(page, "Ella Shaw").count()).toBe(0);
  expect(await shown(page, "Nobody here").count()).toBe(0);
});

test("the lines of an HMRC payment add up to the amount due", async () => {
  const { page } = await asOwner("payments");
  await shown(page, "Month 5").click();
  const card = shown(page, "PAYE Income Tax").locator("xpath=ancestor::*[contains(., 'Levy')][1]");
  const pence = (await card.innerText())
    .match(/−?£[\d,.]+/gu)
    ?.map((text) => Number(text.replace("−", "-").replaceAll(/[£,.]/gu, "")));
  expect(pence).toHaveLength(10);
  expect(pence?.slice(0, -1).reduce((sum, line) => sum + line)).toBe(pence?.at(-1));
});

test("hours survive a lost connection, and reach the office's import", async () => {
  const watched = await asOwner("employees");
  const { page } = watched;
  await page.getByPlaceholder("Search by name").fill("ella");
  await shown(page, "Amara Okafor").waitFor({ state: "hidden" });
  await shown(page, "Ella Shaw").click();
  await button(page, "Enter hours").click();
  await pressKeys(page, "375");
  watched.allowProblem(/hours|ERR_FAILED/u);
  await page.route("**/hours", (route) => route.abort(), { times: 2 });
  await page.setViewportSize({ width: 360, height: 640 });
  await button(page, "Save").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  for (const period of [/^This month$/u, /^\d.* – .*\d$/u])
    await expect.poll(() => isInView(shown(page, period))).toBe(true);
  await button(page, "Save").click();
  await shown(page, "375 hours for this month.").waitFor();
  await button(page, "Done").click();
  await shown(page, "375 hours entered · This month").waitFor();
  const pending = `/timesheet-imports/company/${office.company._id}/mobile/pending?payDate=${app.system.today()}`;
  expect((await office.data<{ items: unknown[] }>("GET", pending)).items).toHaveLength(1);
});

test("a look at the other period loses no typed hours, and saving one period keeps the other's", async () => {
  const { page } = await asOwner("employees");
  const typed = () => page.getByTestId("hours.value").innerText();
  await shown(page, "Ella Shaw").click();
  await button(page, "Enter hours").click();
  await pressKeys(page, "120");
  await button(page, "Last month").click();
  await expect.poll(typed).toBe("0");
  await pressKeys(page, "98");
  await button(page, "This month").click();
  await expect.poll(typed).toBe("120");
  await button(page, "Save").click();
  await shown(page, "120 hours for this month.").waitFor();
  await button(page, "Done").click();
  await expect.poll(typed).toBe("98");
  await button(page, "Save").click();
  await shown(page, "98 hours for last month.").waitFor();
  await button(page, "Done").click();
  await shown(page, "120 hours entered · This month").waitFor();
  // Somebody else enters some meanwhile. Whoever adds hours to them has to enter the total.
  await page.route("**/hours", async (route) => {
    const response = await route.fetch();
    const { data: options } = (await response.json()) as { data: HoursOptions };
    for (const period of options.periods) period.hours = 80;
    return route.fulfill({ response, json: { data: options } });
  });
  await button(page, "Enter hours").click();
  await expect.poll(typed).toBe("80");
  expect(await shown(page, /instead of/u).count()).toBe(0);
  await pressKeys(page, "20");
  await shown(page, "hours instead of 80").waitFor();
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test("typed hours are there after the PIN, and are saved to the period that was shown", async () => {
  const watched = await asOwner("employees");
  const { page } = watched;
  const shownPeriods: HoursPeriod[] = [];
  // Each time that the periods are read, midnight has begun a new one.
  await page.route("**/hours", async (route) => {
    if (route.request().method() !== "GET") return route.fallback();
    const response = await route.fetch();
    const { data: options } = (await response.json()) as { data: HoursOptions };
    if (shownPeriods.length === 0) shownPeriods.push(...options.periods);
    else for (const period of options.periods) period.start = "2099-01-06";
    return route.fulfill({ response, json: { data: options } });
  });
  await shown(page, "Ella Shaw").click();
  await button(page, "Enter hours").click();
  await pressKeys(page, "12");
  await stayAway(page, 6);
  await unlock(watched);
  await expect.poll(() => page.getByTestId("hours.value").innerText()).toBe("12");
  const sent = page.waitForRequest(
    (request) => request.method() === "POST" && request.url().endsWith("/hours"),
  );
  await button(page, "Save").click();
  const { periodStart } = (await sent).postDataJSON() as { periodStart: string };
  expect(periodStart).toBe(shownPeriods.find(({ key }) => key === "this")?.start);
  await shown(page, "12 hours for this month.").waitFor();
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test.each([
  ["viewer-access?mode=invite", null, "Email", "clerk@joinery.example"],
  ["transfers", "Change agent", "Agent code", "QX-1234"],
  ["../profile/email", null, "New email", "susan@joinery.example"],
])("what was typed on %s is there again after the PIN", async (path, opener, label, text) => {
  const watched = await asOwner(path);
  const { page } = watched;
  if (opener) await button(page, opener).click();
  await field(page, label).fill(text);
  await stayAway(page, 6);
  await unlock(watched);
  await expect.poll(() => field(page, label).inputValue()).toBe(text);
});

test.each(LOOKS)(
  "the home names the payment that is due next, and no payday as paid before it ($language)",
  async (look) => {
    const watched = await app.openLocked("owner", { look, today: "2026-10-20" });
    const { page } = watched;
    const payment = (month: number, dueDate: string, amount: number): PaymentMonth => ({
      taxYear: "26-27",
      month,
      label: `Month ${month}`,
      state: "final",
      hmrc: { amount, dueDate, reference: `123PX00123456270${month}` },
      netPay: { amount: 18_240.5, payDates: ["2026-10-28"] },
      pension: { amount: 0 },
    });
    await page.route("**/v1/**/home", async (route) => {
      const response = await route.fetch();
      const { data } = (await response.json()) as { data?: EmployerHome };
      const due = {
        thisMonth: payment(7, "2026-11-20", 5_120.4),
        dueNext: payment(6, "2026-10-22", 4_960.77),
      };
      return route.fulfill({ response, json: { data: { ...data, ...due } } });
    });
    watched.allowProblem(/^401 GET /u);
    await unlock(watched);
    const isTurkish = look.language === "tr";
    await shown(page, isTurkish ? /22 Oct 2026/u : "Pay by 22 Oct 2026").waitFor();
    await shown(page, isTurkish ? "Ödeme tarihi 28 Oct 2026" : "Pay date 28 Oct 2026").waitFor();
    expect(await shown(page, "20 Nov 2026").count()).toBe(0);
    await screenshot(page, "phone", `employer home, payment due.${look.language}`);
  },
);

test("the list of payments has last year's last one while it is due, and then says that nothing is", async () => {
  const { page } = await asOwner("");
  let isPast = false;
  await page.route("**/v1/**/payments", async (route) => {
    const response = await route.fetch();
    const { items } = ((await response.json()) as { data: PaymentYear }).data;
    const dueNext = isPast ? undefined : items.at(-1);
    const data = { frequency: "monthly", taxYear: "27-28", items: [], dueNext };
    return route.fulfill({ response, json: { data } });
  });
  await button(page, "Payments").click();
  await shown(page, /^Month \d+ · 26\/27$/u).waitFor();
  expect(await shown(page, "Nothing due yet").count()).toBe(0);
  isPast = true;
  await page.reload();
  await pressKeys(page, PIN);
  await button(page, "Payments").click();
  await shown(page, "Nothing due yet").waitFor();
  await screenshot(page, "phone", "payments, nothing due");
});

test("a file that is uploaded inside a folder says where it went", async () => {
  await office.data("POST", "/file-folders", { name: "Board", company: office.company._id });
  const { page } = await asOwner("files");
  await button(page, /^Board/u).click();
  await attach(button(page, "Upload a file"), "minutes.pdf");
  await shown(page, "minutes.pdf is uploaded").waitFor();
  await screenshot(page, "phone", "company files, uploaded in a folder");
  await button(page, "Files").click();
  await button(page, /^minutes\.pdf/u).waitFor();
  expect(await shown(page, "minutes.pdf is uploaded").count()).toBe(0);
});

test("a shared file is found in the folder of a folder, beside a file that isn't shared", async () => {
  const company = office.company._id;
  const pool = "documents";
  const folder = async (name: string, parentId?: string) =>
    (await office.data<{ _id: string }>("POST", "/file-folders", { name, company, pool, parentId }))
      ._id;
  const year = await folder("2026");
  const october = await folder("October", year);
  await folder("Redundancies", year);
  const file = { pool, companyId: company, mime: "application/pdf" } as const;
  await addFile(office.api, { ...file, originalName: "Notes.pdf", folderId: year }, "%PDF");
  const summary = { ...file, originalName: "October summary.pdf", folderId: october };
  const id = await addFile(office.api, summary, "%PDF");
  await office.api.call("PUT", `/files/${id}/client-visibility`, { employer: true });

  const { page } = await asOwner("files");
  await button(page, /^2026.*1 file$/su).click();
  await button(page, /^October/u).waitFor();
  expect(await shown(page, /Redundancies|Notes/u).count()).toBe(0);
  await screenshot(page, "phone", "company files, folder on the way to a shared file");
  await button(page, /^October/u).click();
  await button(page, /^October summary\.pdf/u).waitFor();
});

test("an uploaded file is listed; a refused upload and a file that won't open say so", async () => {
  const watched = await asOwner("files");
  const { page } = watched;
  async function upload(name: string, mimeType: string): Promise<void> {
    const [chooser] = await Promise.all([
      page.waitForEvent("filechooser"),
      button(page, "Upload a file").click(),
    ]);
    await chooser.setFiles({ name, mimeType, buffer: Buffer.from("%PDF-1.4\n%%EOF\n") });
  }
  await upload("timesheet.pdf", "application/pdf");
  await shown(page, "Uploaded by you").first().waitFor();
  watched.allowProblem(/415/u);
  await upload("setup.exe", "application/x-msdownload");
  await shown(page, "Upload failed").waitFor();
  await expect
    .poll(() => shown(page, /timesheet\.pdf|setup\.exe/u).allInnerTexts())
    .toEqual(["timesheet.pdf"]);

  watched.allowProblem(/ERR_FAILED/u);
  await page.route("**/files/*/url", (route) => route.abort());
  await shown(page, "timesheet.pdf").click();
  await shown(page, "Couldn’t connect.").waitFor();
});

test("an invitation without a time, from a server of an earlier release, is listed but can't be taken back", async () => {
  const { page } = await asOwner("more");
  await page.route("**/contacts", async (route) => {
    const response = await route.fetch();
    const { data } = (await response.json()) as { data: ContactList };
    const invited = [{ inviteId: "1", email: "k•••@joinery.example", role: "viewer" }];
    return route.fulfill({ response, json: { data: { ...data, invited } } });
  });
  await shown(page, "Company team").click();
  await shown(page, "Invitation sent to k•••@joinery.example").waitFor();
  await button(page, "Invite a viewer").waitFor();
  expect(await button(page, /^Take back/u).count()).toBe(0);
});

test("an Owner invites one Viewer and restricts another", async () => {
  const { page } = await asOwner("team");
  await button(page, "Invite a viewer").click();
  await field(page, "Email").fill("clerk@joinery");
  await button(page, "Back").click();
  await shown(page, "Discard your changes?").waitFor();
  await screenshot(page, "phone", "viewer access, discard");
  await button(page, "Keep editing").click();
  await button(page, "Send invitation").click();
  await shown(page, "Enter a complete email address.").waitFor();
  const clerk = { email: "clerk@joinery.example", password: "" };
  await field(page, "Email").fill(clerk.email);
  await confirmed(button(page, "Send invitation"));
  expect(await app.servers.phone(clerk).mailed(/\/invite\/([\w-]+)/u)).not.toBe("");
  await shown(page, "Invitation sent to c••••@joinery.example").waitFor();
  await screenshot(page, "phone", "team, invited");
  await inSheet(
    button(page, /^Take back: invitation to c••••@joinery\.example, sent /u),
    async (sheet) => {
      await shown(page, "Take back this invitation?").waitFor();
      await screenshot(page, "phone", "team, take back an invitation");
      await sheet.getByRole("button", { name: "Take back" }).click();
    },
  );
  await shown(page, /^Invitation sent/u).waitFor({ state: "detached" });

  await button(page, /Viewer/u).click();
  await page.getByRole("switch", { name: "HMRC payments" }).click();
  await page.getByRole("switch", { name: "Each person’s pay" }).click();
  await confirmed(button(page, "Save"));
  await button(page, "Invite a viewer").waitFor();

  const viewer = await app.openAs("viewer", { path: "/employer/employees" });
  await shown(viewer.page, "Tom Bailey").click();
  await shown(viewer.page, "Pay is hidden").waitFor();
  await viewer.page.goBack();
  viewer.allowProblem(/^403 /u);
  await button(viewer.page, "Payments").click();
  await shown(viewer.page, "No access").waitFor();
});

test("a stale save shows the access as it now is, and the Viewer can be removed", async () => {
  const watched = await asOwner("team");
  const { page } = watched;
  await button(page, /Viewer/u).click();
  const access = (name: string) => page.getByRole("switch", { name, exact: true });
  await access("Enter hours").click();
  const viewerLinkId = new URL(page.url()).searchParams.get("contactId");
  await office.data("PUT", `/mobile-access/links/${viewerLinkId}/permissions`, {
    permissions: ["act.chat"],
  });
  watched.allowProblem(/^409 /u);
  await confirmed(button(page, "Save"));
  await shown(page, "Another Owner has changed this access").waitFor();
  await expect.poll(() => access("Chat").isChecked()).toBe(true);
  await expect.poll(() => access("Enter hours").isChecked()).toBe(false);

  await button(page, "Remove viewer").click();
  await page.getByRole("dialog").getByRole("button", { name: "Remove viewer" }).click();
  await button(page, "Invite a viewer").waitFor();
  await page.getByTestId(`team.row.${viewerLinkId}`).waitFor({ state: "detached" });
});

test("an Owner revokes a transfer code, then starts a move and cancels it; the team is paused meanwhile", async () => {
  const chosen = await openBureau(app.system.apiUrl, app.system.mailUrl, {
    email: "chosen@bureau.example",
    password: "the chosen bureau's password",
  });
  const { data } = await chosen.call<{ data: { agentCode: string } }>(
    "GET",
    "/company-transfers/agent-code",
  );
  const watched = await asOwner("more");
  const { page } = watched;
  async function teamShows(text: string): Promise<void> {
    await shown(page, "Company team").click();
    await shown(page, text).waitFor();
    await page.goBack();
  }
  await teamShows("Invite a viewer");

  await shown(page, /^Payroll agent$/u).click();
  const create = button(page, "Create transfer code");
  await create.waitFor();
  // The code can't be fetched again, so it has to outlast a failed reload of the list.
  const list = /\/v1\/employer\/transfers\?/u;
  watched.allowProblem(/ERR_FAILED/u);
  await page.route(list, (route) => route.abort());
  await confirmed(create);
  await button(page, "Retry").waitFor();
  await page.getByTestId("transfer.code").waitFor();
  await page.unroute(list);
  await confirmed(button(page, "Revoke code"));
  await shown(page, "Code revoked").waitFor();
  await expect.poll(() => page.getByTestId("transfer.code").count()).toBe(0);

  await button(page, "Change agent").click();
  await field(page, "Agent code").fill(data.agentCode);
  await button(page, "Find agent").click();
  await confirmed(button(page, "Send request"));
  await shown(page, "Request sent").waitFor();
  await page.goBack();
  await teamShows("Team changes are paused");

  await shown(page, /^Payroll agent$/u).click();
  await shown(page, "Started by you").click();
  await confirmed(button(page, "Cancel request"));
  await shown(page, /^Cancelled$/u).waitFor();
  await page.goBack();
  await settle(watched);
  await page.goBack();
  await teamShows("Invite a viewer");
});

test("an Owner declines a move, and the office reads why", async () => {
  const { transferId } = await offerTransfer(app, "declined@bureau.example");
  const { page } = await asOwner(`transfers/${transferId}`);
  await button(page, "Decline").click();
  await field(page, "Reason (required)").fill("We are happy where we are.");
  await confirmed(page.getByRole("dialog").getByRole("button", { name: "Decline" }));
  await shown(page, /^Declined$/u)
    .first()
    .waitFor();
  const { transfer } = await office.data<{ transfer: TransferView }>(
    "GET",
    `/company-transfers/${transferId}`,
  );
  expect(transfer).toMatchObject({
    status: "rejected",
    closedReason: "We are happy where we are.",
  });
});

test("an Owner approves a move, which pauses changes to the team", async () => {
  await offerTransfer(app);
  const { page } = await asOwner("more");
  await shown(page, "Company team").click();
  await shown(page, "Team changes are paused").waitFor();
  expect(await button(page, "Invite a viewer").count()).toBe(0);
  await page.goBack();
  await shown(page, "Payroll agent").click();
  await shown(page, "Needs you").click();
  await button(page, "Approve").waitFor();
  await screenshot(page, "phone", "provider-change.light");
  await confirmed(button(page, "Approve"));
  await button(page, "Decline").waitFor({ state: "hidden" });
});

test("the staff of a large employer are found by name, because the list holds only the first of them", async () => {
  const companyId = new Types.ObjectId(office.company._id);
  const staff = Array.from({ length: 500 }, (_, index) => ({
    companyId,
    firstName: "Sam",
    lastName: "Hill",
    payrollId: `LIST-${index}`,
    status: "active" as const,
  }));
  await inDatabase(app.system, () => Employees.collection.insertMany(staff));
  const { page } = await asOwner("employees");
  const note = shown(page, /^The first 500 of 5\d\d\./u);
  await note.waitFor();
  await page.getByPlaceholder("Search by name").fill("bailey tom");
  await shown(page, "Tom Bailey").waitFor();
  expect(await note.count()).toBe(0);
});

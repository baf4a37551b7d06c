import { mkdir, readFile, writeFile } from "node:fs/promises";
import type { ResponseOf } from "@quorvex/contracts/api/route";
import type { taxConfigApi } from "@quorvex/contracts/api/taxConfig";
import type { PayFrequencyPlan } from "@quorvex/contracts/payFrequencyPlan";
import type { ListedPayroll } from "@quorvex/contracts/payRunViews";
import {
  addCompany,
  addEmployee,
  createPayRun,
  sendPayRun,
  sendPayslips,
  workOut,
} from "@quorvex/demo";
import { sumPounds } from "@quorvex/rules/money/pounds";
import { payslipFigures } from "@quorvex/rules/payslip/payslipFigures";
import { config, getConfig } from "@quorvex/rules/taxYear/taxYearConfig";
import { TaxYearConfigs } from "@quorvex/server/records/admin/taxYearConfigs";
import { PayrollBatches } from "@quorvex/server/records/payRuns/payrollBatches";
import { Payrolls } from "@quorvex/server/records/payRuns/payrolls";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { companyWith, enterOnPhone, hourly, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop({ settings: { RATES_RELOAD_MS: "500" } });
const PRINTS = ".screenshots/desktop";

/** A new company with one unsent run. */
async function companyWithRun(number: number, payDay: string, bonus = 0) {
  const { api } = await desktop.session();
  const client = await addCompany(api, {
    companyName: `Mill ${number} Ltd`,
    payeReference2: `ML${number}`,
  });
  const person = personOf(number, { firstName: "Owen", lastName: "Price" });
  const employeeId = await addEmployee(client, person);
  const typed = () => ({ additionalFields: { bonus } });
  const runId = await createPayRun(client, payDay, await workOut(client, payDay, typed));
  return { ...client, employeeId, runId, path: `/payroll/${client.companyId}` };
}

async function chooseFrom(app: ClientWindow, menu: string, item: string) {
  await app.button(menu).click();
  await app.page.getByRole("menuitem", { name: item, exact: true }).click();
}

/** Keeps a copy beside the screenshots, so that somebody can look at the pages. */
async function download(app: ClientWindow, start: () => Promise<void>) {
  const [file] = await Promise.all([
    app.page.waitForEvent("download", { timeout: 120_000 }),
    start(),
  ]);
  const [name, bytes] = [file.suggestedFilename(), await readFile(await file.path())];
  await mkdir(PRINTS, { recursive: true });
  await writeFile(`${PRINTS}/${name}`, bytes);
  return { name, ...(await readPdf(bytes)) };
}

const bannerOf = ({ page }: ClientWindow) =>
  page.getByRole("region", { name: "Pay runs that HMRC doesn't have" });

test("a rejected run is mended and sent again, with its payslips", async () => {
  const { path, runId } = await companyWithRun(1, "2026-10-28");
  const app = await desktop.open(path);
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await app.button("Send to HMRC").click();
  await app.toast("HMRC rejected: The address is incomplete");
  await bannerOf(app).getByText("[7829] The address is incomplete").waitFor();
  await expect.poll(() => app.button("Send to HMRC").count()).toBe(0);
  await app.page.getByRole("tab", { name: "Payslips" }).click();
  await app.page.getByRole("row", { name: /Owen Price.*Rejected/u }).waitFor();
  await app.page.getByRole("tab", { name: "Pay runs" }).click();

  await app.button("Edit an employee").click();
  await app.enter({ "Last name": "Pryce" });
  await app.button("Finish").click();
  await app.toast("FPS is valid");
  await app.button("Send to HMRC").waitFor();
  await expect.poll(() => bannerOf(app).textContent()).not.toContain("couldn't be sent");

  await app.button("Send to HMRC").click();
  await app.toast("HMRC accepted the submission.");
  await bannerOf(app).waitFor({ state: "hidden" });
  await app.page.getByRole("row", { name: /28\/10\/2026.*Owen Pryce.*Accepted/u }).waitFor();
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain("Pryce");
  const payslip = () =>
    inDatabase(desktop.system, async () => {
      const stored = await Payrolls.findOne({ batchId: runId }).select("payslipHtml").lean();
      return stored?.payslipHtml;
    });
  await expect.poll(payslip).toContain("Owen Pryce");
});

test("a rejection that names nobody leads to the company's references, and saving them checks the run again", async () => {
  const { path } = await companyWithRun(23, "2026-10-28");
  const app = await desktop.open(path);
  const text = "The Accounts Office reference does not match the PAYE reference";
  desktop.system.hmrc.next({ errors: [{ number: "7900", text }] });
  await app.button("Send to HMRC").click();
  await app.button("Edit company").click();
  await app.enter({ "Accounts Office reference": "123PA00012345" });
  await app.button("Next").click();
  await app.button("Save changes").click();
  await app.toast("FPS is valid");
  await app.button("Send to HMRC").click();
  await app.toast("HMRC accepted the submission.");
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain("<AORef>123PA00012345<");
});

test("while HMRC's answer is awaited, the list of pay runs says so, too", async () => {
  const app = await desktop.open((await companyWithRun(24, "2026-10-28")).path);
  const run = app.page.getByRole("row", { name: /28\/10\/2026/u });
  await run.getByText("Ready to send").waitFor();
  // Neither HMRC's answer nor a reload comes.
  await app.page.route(/poll-status|\/runs/u, () => {});
  await app.button("Send to HMRC").click();
  await expect.poll(() => run.textContent()).toContain("Awaiting HMRC");
});

test("nobody is paid past a rejected run before it was checked again, and HMRC then takes both", async () => {
  const client = await companyWithRun(10, "2026-09-28", 350);
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await sendPayRun(client, client.runId);
  const app = await desktop.open(`${client.path}/new`);
  await app.page.getByText("HMRC rejected the payment of 28/09/2026").waitFor();
  expect(await app.button("Select all").isDisabled()).toBe(true);
  await app.button("Go to Payroll").click();
  await app.button("Check again").click();
  await bannerOf(app).getByText("HMRC rejected this pay run before").waitFor();

  await app.goto(`${client.path}/new`);
  await app.button("Select all").click();
  await app.button("Next").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await app.page.getByRole("row", { name: /28\/10\/2026.*Accepted/u }).waitFor();
  // September's bonus is in October's year to date.
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain(">5350.00<");
  await app.button("Send to HMRC").click();
  await app.button("Save and send").click();
  await app.page.getByRole("row", { name: /28\/09\/2026.*Accepted/u }).waitFor();
});

test("a leaver is marked after the final run was made again, and keeps the bonus", async () => {
  const client = await companyWithRun(11, "2026-10-28", 350);
  const leaving = { dateOfLeaving: "2026-10-23", reasonForLeaving: "RES" };
  const mark = () =>
    client.bureau.call("PUT", `/employees/${client.employeeId}/mark-leaver`, leaving);
  await expect(mark()).rejects.toThrow(/“Make again” for that run and close it/u);
  const app = await desktop.open(client.path);
  await chooseFrom(app, "More actions", "Make again");
  await app.button("Make again").click();
  await app.field("Bonus, Owen Price").waitFor();
  await app.goto(client.path);
  await mark();
  await app.button("Go on").click();
  await expect.poll(() => app.field("Bonus, Owen Price").inputValue()).toBe("350.00");
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await app.page.getByRole("row", { name: /28\/10\/2026.*Accepted/u }).waitFor();
  const sent = desktop.system.hmrc.received().at(-1)?.xml;
  expect(sent).toContain("LeavingDate>2026-10-23<");
  expect(sent).toContain(">2850.00<");
});

test("a late run is sent with its reason", async () => {
  const app = await desktop.open((await companyWithRun(2, "2026-10-23")).path);
  await app.button("Send to HMRC").click();
  await app.choose("Reason: Owen Price", /Reasonable excuse/u);
  await app.button("Save and send").click();
  await app.toast("HMRC accepted the submission.");
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain("<LateReason>G<");
});

test("hours that came after a run was made are asked about before it is sent", async () => {
  const client = await companyWith(desktop, [hourly("Ella", "Shaw"), hourly("Ben", "Ash")]);
  const path = `/payroll/${client.companyId}`;
  const makeRun = async () =>
    createPayRun(client, "2026-10-30", await workOut(client, "2026-10-30"));
  await makeRun();
  await enterOnPhone(desktop, client, { "Ella Shaw": 142, "Ben Ash": 160 });
  const app = await desktop.open(path);
  const asked = (hours: number) =>
    app.page
      .getByText(`after this pay run was made: Ella Shaw, ${hours} (this run pays 160).`)
      .waitFor();
  await app.button("Send to HMRC").click();
  await asked(142);
  await app.button("Make the pay run again").click();
  await app.button("Next").click();
  await app.button("Those for 06/10–05/11").click();
  await app.page
    .getByText(/entered 142 hours on the phone/u)
    .first()
    .waitFor();

  await makeRun();
  await enterOnPhone(desktop, client, { "Ella Shaw": 143, "Ben Ash": 160 });
  await app.goto(path);
  await app.button("Send to HMRC").click();
  await asked(143);
  await app.button("Send without them").click();
  await app.toast("HMRC accepted the submission.");
  await app.goto(`${path}/new`);
  await app.button("Select all").waitFor();
  expect(await app.page.getByText(/Hours from the phone/u).count()).toBe(0);
});

test("a starter who came after a run was made is named before it is sent, and can be added", async () => {
  const client = await companyWithRun(21, "2026-10-28", 250);
  const starter = { firstName: "Tom", lastName: "New", dateStarted: "2026-10-12" };
  await addEmployee(client, personOf(22, starter));
  const app = await desktop.open(client.path);
  await bannerOf(app).getByText("Tom New: added after this pay run was made").waitFor();
  await bannerOf(app).getByRole("button", { name: "Make again" }).click();
  await app.button("Make again").click();
  await expect.poll(() => app.field("Bonus, Owen Price").inputValue()).toBe("250.00");
  await app.button("Next").click();
  await app.page.getByText("Due on this payday, but not in this pay run").waitFor();
  await app.button("Add 1 person").click();
  await sendReviewedRun(app);
  await expect
    .poll(() => desktop.system.hmrc.received().at(-1)?.xml)
    .toMatch(/>Owen<[^]*>Tom<|>Tom<[^]*>Owen</u);
});

test("a run whose record has changed is made again with what was typed", async () => {
  const { bureau, employeeId, path } = await companyWithRun(6, "2026-10-28", 250);
  await bureau.call("PUT", `/employees/${employeeId}`, { taxCode: "D0" });
  const app = await desktop.open(path, { allow: [/^409 POST .*revalidate/u] });
  await bannerOf(app).getByText("it can't be sent").waitFor();
  expect(await app.button("Send to HMRC").count()).toBe(0);
  await app.button("Check again").click();
  await bannerOf(app).getByText("Owen Price (tax code): the record has changed").waitFor();
  await app.button("Make again").click();
  await app.button("Make again").click();
  await expect.poll(() => app.field("Bonus, Owen Price").inputValue()).toBe("250.00");

  // What was typed is still there after the wizard was left, and the next run says so first.
  const waiting = app.page.getByText("The pay run of 28 October 2026 hasn't been made again yet");
  await app.goto(path);
  await waiting.waitFor();
  await app.goto(`${path}/new`);
  await waiting.waitFor();
  await app.button("Go on").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await app.page.getByRole("row", { name: /28\/10\/2026.*Owen Price.*Accepted/u }).waitFor();
  expect(await app.button("Go on").count()).toBe(0);
  expect(desktop.system.hmrc.received().at(-1)?.xml).toMatch(/<TaxCode[^>]*>D0</u);
});

test("a rejected weekly run is made again as it was, although its people are paid by the month from now on", async () => {
  const weekly = { payrollType: "W1", hoursTotal: 27 };
  const client = await companyWith(desktop, [
    { ...hourly("Zoe", "Hart"), ...weekly },
    { ...hourly("Ben", "Ash"), ...weekly },
  ]);
  const payday = "2026-10-30";
  const runId = await createPayRun(client, payday, await workOut(client, payday));
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await sendPayRun(client, runId);
  const sent = () => desktop.system.hmrc.received().at(-1)?.xml ?? "";
  const figures = () =>
    sent().match(/<(?:PayFreq|TaxablePay|TotalTax|AtLELYTD|EmpeeContribnsInPd)>[^<]+/gu);
  const before = figures();
  expect(before).toContain("<PayFreq>W1");
  for (const id of client.ids) {
    const path = `/employees/${id}/pay-frequency`;
    const { plan } = await client.bureau.call<{ plan: PayFrequencyPlan }>(
      "GET",
      `${path}/plan?to=M1`,
    );
    const acknowledged = plan.warnings.map(({ code }) => code);
    await client.bureau.call("PUT", path, { to: "M1", expectedRev: plan.rev, acknowledged });
  }
  const salary = { salaryType: "fixed", fixedSalary: 25_200 };
  await client.bureau.call("PUT", `/employees/${client.ids[0]}`, salary);

  const app = await desktop.open(`/payroll/${client.companyId}`);
  await chooseFrom(app, "More actions", "Make again");
  await app.button("Make again").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
  await expect.poll(() => desktop.system.hmrc.received().length).toBeGreaterThan(1);
  await app.button("Go to Payroll").click();
  await app.page.getByRole("row", { name: /30\/10\/2026.*Accepted/u }).waitFor();
  expect(figures()).toEqual(before);
});

test("no other run pays the people of one that waits to be made again, until what was kept is deleted", async () => {
  const { bureau, companyId, runId, path } = await companyWithRun(13, "2026-10-28", 350);
  await bureau.call("POST", `/payroll/company/${companyId}/batch/${runId}/make-again`);
  const app = await desktop.open(`${path}/new`);
  await app.enter({ "Payment date": "28/10/2026" });
  const note = app.page.getByText("Entries kept for 28/10/2026");
  await note.waitFor();
  const owen = app.page.getByRole("checkbox", { name: "Owen Price" });
  expect(await owen.isEnabled()).toBe(false);
  await app.button("Delete").click();
  await app.button("Delete").click();
  await expect.poll(() => owen.isEnabled()).toBe(true);
  expect(await note.count()).toBe(0);
});

test("a run with provisional figures is made again once others are published", async () => {
  const { bureau, path } = await companyWithRun(9, "2027-04-28", 250);
  const { nic, ...year } = getConfig("27-28", config);
  const lowerEarningsLimit = (nic.lowerEarningsLimit ?? 0) + 52;
  const published = {
    ...year,
    nic: { ...nic, lowerEarningsLimit },
    taxYear: "27-28",
    status: "active",
  };
  await inDatabase(desktop.system, () => TaxYearConfigs.collection.insertOne(published));
  const limit = async () => {
    const { data } = await bureau.call<ResponseOf<typeof taxConfigApi.ofYear>>(
      "GET",
      "/tax-config/27-28",
    );
    return data.config.nic.lowerEarningsLimit;
  };
  await expect.poll(limit).toBe(lowerEarningsLimit);

  const app = await desktop.open(path);
  await bannerOf(app).getByText("The rates of 2027-28 have changed since").waitFor();
  expect(await app.button("Send to HMRC").count()).toBe(0);
  await app.button("Make again").click();
  await app.button("Make again").click();
  await expect.poll(() => app.field("Bonus, Owen Price").inputValue()).toBe("250.00");
  await app.button("Next").click();
  // Others are still to be published.
  await app.page.getByText("The figures for 2027-28 are provisional.").waitFor();
  await sendReviewedRun(app);
  const sent = () => desktop.system.hmrc.received().at(-1)?.xml;
  await expect.poll(sent).toContain("<PmtDate>2027-04-28<");
});

test("the next run names who is in a rejected one, and a replaced run is counted once", async () => {
  const client = await companyWithRun(7, "2026-09-28");
  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await sendPayRun(client, client.runId);
  const app = await desktop.open(`${client.path}/new`);
  const warning = app.page.getByRole("alert").filter({ hasText: "HMRC rejected" });
  expect(await warning.textContent()).toContain("Paid on 28/09/2026: Owen Price");
  await warning.getByRole("button", { name: "Go to Payroll" }).click();
  await bannerOf(app).getByText("HMRC rejected this pay run").waitFor();
  const sum = app.page.getByRole("button", { name: /^PAYE and NI/u });
  await sum.getByText("£").waitFor();
  const owed = await sum.textContent();

  await createPayRun(client, "2026-09-28", await workOut(client, "2026-09-28"));
  await app.page.reload();
  await app.page.getByText("Rejected and replaced: Payday 28 September 2026").waitFor();
  await expect.poll(() => sum.textContent()).toBe(owed);
  expect(await bannerOf(app).textContent()).not.toContain("HMRC rejected");
  await sum.click();
  await app.page.getByRole("tab", { name: "HMRC payments", selected: true }).waitFor();
});

test("a small laptop shows what HMRC answered, the net pay and what is due to HMRC without scrolling", async () => {
  const { companyId } = await desktop.demo();
  // 1366 px at 125%.
  const viewport = { width: 1093, height: 614 };
  const { page, goto } = await desktop.open(`/payroll/${companyId}`, { viewport });
  const spareWidth = async (text: string) => {
    const row = page.getByRole("row").filter({ hasText: text }).first();
    const menu = await row.getByRole("cell").last().boundingBox();
    const shown = await row.getByText(text, { exact: true }).last().boundingBox();
    if (!menu || !shown) throw new Error(`${text} isn't shown`);
    expect(menu.x + menu.width).toBeLessThan(viewport.width);
    return menu.x - shown.x - shown.width;
  };
  expect(await spareWidth("Accepted")).toBeGreaterThanOrEqual(0);
  await page.getByRole("tab", { name: "Payslips" }).click();
  const net = page.getByRole("row").nth(1).getByRole("cell").nth(-2);
  await net.waitFor();
  expect(await spareWidth((await net.textContent()) ?? "")).toBeGreaterThanOrEqual(0);

  await goto(`/company-details/${companyId}?tab=hmrc`);
  const due = await page.getByRole("columnheader", { name: "Amount" }).boundingBox();
  expect((due?.x ?? Infinity) + (due?.width ?? 0)).toBeLessThan(viewport.width);
});

test("a run that can't be sent says so, and one that a crash left half made keeps its bonus", async () => {
  const { path, runId } = await companyWithRun(3, "2026-10-28", 250);
  const change = (fields: object) =>
    inDatabase(desktop.system, () => PayrollBatches.updateOne({ _id: runId }, fields));
  await change({ "hmrc.sendRequest": { at: new Date(0), auditContext: {} } });
  const app = await desktop.open(path, { allow: [/409 POST/u] });
  await bannerOf(app).getByText("Our system couldn't send this pay run yet").waitFor();
  for (const name of ["Send to HMRC", "Check again"])
    expect(await app.button(name).count()).toBe(0);

  const unfinished = { token: "crashed", employeeIds: [] };
  await change({ submissionStatus: "draft", unfinished });
  await app.page.reload();
  await app.button("Check again").click();
  await app.toast("choose “Make again”");
  await chooseFrom(app, "More actions", "Discard pay run");
  await app.page.getByText("What was entered is lost, too. “Make again” keeps it.").waitFor();
  await app.button("Cancel").click();
  await chooseFrom(app, "More actions", "Make again");
  await app.button("Make again").click();
  await expect.poll(() => app.field("Bonus, Owen Price").inputValue()).toBe("250.00");
});

test("a send without an answer can only be recovered, and the server's refusal is in English", async () => {
  const { bureau, companyId, runId, path } = await companyWithRun(4, "2026-10-28");
  const run = `/payroll/company/${companyId}/batch/${runId}`;
  desktop.system.hmrc.next({ drop: "after" });
  await bureau.call("POST", `${run}/submit`);
  await expect
    .poll(() => bureau.call("GET", `${run}/poll-status`))
    .toMatchObject({ state: "submitting" });

  // By the page's clock the send is old; by the server's it has only just begun.
  const app = await desktop.open("/modules", { today: "real", allow: [/409 POST/u] });
  await app.page.clock.setSystemTime(Date.now() + 11 * 60_000);
  await app.goto(path);
  await bannerOf(app).getByText("Do NOT resend").waitFor();
  expect(await app.button("Send to HMRC").count()).toBe(0);
  await app.button("Recover").click();
  expect(await app.button("Confirm").isDisabled()).toBe(true);
  await app.page.getByRole("checkbox", { name: /did not receive/u }).check();
  await app.button("Confirm").click();
  await app.toast("This submission may still be on its way");
});

test("a run whose answer was lost counts as accepted if HMRC has it", async () => {
  const { runId, path } = await companyWithRun(12, "2026-10-28");
  // An hour ago by the page's clock, which starts at noon, and longer ago by the server's.
  const hmrc = { submittedAt: new Date(`${desktop.system.today()}T11:00Z`) };
  await inDatabase(desktop.system, () =>
    PayrollBatches.updateOne({ _id: runId }, { submissionStatus: "submitting", hmrc }),
  );
  const app = await desktop.open(path);
  await app.button("Recover").click();
  await app.page.getByRole("radio", { name: "HMRC has it" }).check();
  await app.button("Confirm").click();
  await app.toast("The pay run counts as accepted.");
  await app.page.getByRole("row", { name: /28\/10\/2026.*Accepted/u }).waitFor();
  await expect.poll(() => bannerOf(app).count()).toBe(0);
});

test("held payslips can be published once HMRC has accepted the run", async () => {
  const company = await companyWithRun(5, "2026-10-28");
  const { bureau, companyId, runId, path } = company;
  await bureau.call("PUT", `/mobile-access/companies/${companyId}/settings`, {
    employeeApp: true,
    payslipPublish: "auto",
  });
  await sendPayslips(company, runId);
  const app = await desktop.open(`${path}/run/${runId}`);
  await app.button("Hold until payday").click();
  await app.page.getByText("On hold until 28 Oct 2026").waitFor();
  expect(await app.button("Publish now").isDisabled()).toBe(true);
  await sendPayRun(company, runId);
  await app.button("Publish now").click();
  await app.page.getByText(/^Published on /u).waitFor();
});

test("a payslip is downloaded, mailed, sent by WhatsApp and revoked", async () => {
  const app = await desktop.open(`/payroll/${(await desktop.demo()).companyId}`);
  await chooseFrom(app, "Actions for the pay run of 28/09/2026", "Payslips");
  const menu = "Payslip actions: Amara Okafor";
  const pdf = await download(app, () => chooseFrom(app, menu, "Download PDF"));
  expect(pdf).toMatchObject({ name: "Payslip-Amara Okafor-2026-27_M06.pdf", pages: 1 });

  await chooseFrom(app, menu, "Send by email");
  await app.enter({ To: "amara@" });
  await app.button("Send").click();
  await app.page.getByText("amara@ is not an email address.").waitFor();
  await app.enter({ To: "amara@home.example" });
  await app.button("Send").click();
  await app.toast(/Email sent\s+amara@home\.example/u);
  const mail = await desktop.system.mail.next("amara@home.example");
  expect(mail.subject).toBe("Payslip for payday 28 September 2026");
  expect(mail.links.join(" ")).toContain("payslip");

  await chooseFrom(app, menu, "Send by email");
  await app.enter({ To: "amara@work.example" });
  await app.page.getByRole("radio", { name: "A PDF with a password" }).check();
  await app.button("Send").click();
  const [attached] = (await desktop.system.mail.next("amara@work.example")).attachments;
  const mailed = await readPdf(attached?.content ?? Buffer.of(), "AB100101A");
  expect(mailed).toMatchObject({ paper: "A4 landscape", pages: 1 });
  expect(mailed.text).toContain("£5,050.00");

  await chooseFrom(app, menu, "Send by WhatsApp");
  await app.enter({ "Mobile number": "07700 900123" });
  await app.button("Open WhatsApp").click();
  await expect
    .poll(async () => JSON.stringify(await app.shell()))
    .toMatch(/whatsapp:\/\/send\?phone=447700900123&text=.*payslip/u);

  await chooseFrom(app, menu, "Revoke links");
  await app.button("Revoke links").click();
  await app.toast(/[2-9] links revoked/u);
});

test("a stored run is printed, mailed as a PDF with a password, and linked", async () => {
  const app = await desktop.open(`/payroll/${(await desktop.demo()).companyId}`, {
    permissions: ["clipboard-read", "clipboard-write"],
  });
  const row = app.page.getByRole("row", { name: /^28\/09\/2026/u });
  const listedAmounts = (await row.textContent())?.match(/£[\d,]+\.\d\d/gu) ?? [];
  await row.getByText("28/09/2026").click();

  const pdf = await download(app, () => app.button("Download PDF").click());
  expect(pdf).toMatchObject({ name: "pay-run-2026-09-28.pdf", paper: "A4 portrait" });
  expect(listedAmounts).toHaveLength(4);
  for (const text of [...listedAmounts, "Amara Okafor", "Page 1 of 1"])
    expect(pdf.text).toContain(text);

  await chooseFrom(app, "Share", "Email the summary");
  await app.enter({ To: "accounts@pennine.example" });
  await app.page.getByRole("radio", { name: "A PDF with a password" }).check();
  await app.page.getByRole("radio", { name: "An access code" }).check();
  await app.enter({ "Access code": "oak 4711" });
  await app.button("Send").click();
  await app.toast("The access code is OAK4711");
  expect((await desktop.system.mail.next("accounts@pennine.example")).attachments).toHaveLength(1);

  await chooseFrom(app, "Share", "Copy link");
  await app.button("Create and copy link").click();
  await app.toast("Link copied");
  expect(await app.page.evaluate(() => navigator.clipboard.readText())).toBe(
    await app.field("Protected link").inputValue(),
  );
});

test("every payslip of the demonstration explains its gross and its net pay", async () => {
  const [{ api }, { companyId }] = await Promise.all([desktop.session(), desktop.demo()]);
  type Listed = { data: { payrolls: { payrolls: ListedPayroll[] }[] } };
  const { data } = await api.call<Listed>("GET", `/payroll/company/${companyId}?limit=1000`);
  const payslips = data.payrolls.flatMap(({ payrolls }) =>
    payrolls.map((payroll) => payslipFigures({ payroll })),
  );
  const labels = new Set(payslips.flatMap(({ payments }) => payments.map(({ label }) => label)));
  expect([...labels]).toEqual(expect.arrayContaining(["sspPeriod", "smpPeriod", "benefitsInKind"]));
  expect(labels).not.toContain("otherPay");
  for (const { gross, totalDeductions = 0, totalAdjustments, adjustments, net } of payslips) {
    expect(sumPounds([gross, -totalDeductions, totalAdjustments])).toBe(net);
    expect(adjustments.map(({ label }) => label)).not.toContain("otherAdjustments");
  }
});

import { readFile } from "node:fs/promises";
import {
  addCompany,
  addEmployee,
  type Client,
  createPayRun,
  type Person,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import { toYmd } from "@quorvex/rules/calendar/days";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { reviewPayOf, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Profile } from "./profile.ts";

const desktop = setUpDesktop({ site: true });
let people = 0;

async function newEmployee(details: Person["form"] = {}) {
  people += 1;
  const companyName = `Profile ${people} Ltd`;
  const client = await addCompany((await desktop.session()).api, {
    companyName,
    payeReference2: `PR${people}`,
  });
  const id = await addEmployee(
    client,
    personOf(people, { firstName: "Ivy", lastName: "Stone", ...details }),
  );
  const stored = async () =>
    (await client.bureau.call<{ data: Profile }>("GET", `/employees/${id}`)).data.employee;
  return { client, companyName, stored, path: `/employee/${id}` };
}

async function pay(client: Client): Promise<string> {
  const day = desktop.system.today();
  return createPayRun(client, day, await workOut(client, day));
}

const openTab = (app: ClientWindow, name: string) => app.page.getByRole("tab", { name }).click();

test("an allowance for somebody with a second job asks for the previous pay on HMRC's notice", async () => {
  const starter = { source: "checklist", declaration: "C" };
  const paidByHour = { salaryType: "hourly", hourlyPrice: 13, hoursTotal: 130 };
  const start = { taxCode: "BR", dateStarted: "2026-09-01", starter };
  const { path, stored } = await newEmployee({ ...paidByHour, ...start });
  const app = await desktop.open(path);
  await app.button("Edit Hours a month: 130").waitFor();
  await app.button(/^Edit Tax code:/u).click();
  await app.field("Tax code").fill("1257L");
  await app.page.keyboard.press("Enter");
  await app.toast("enter the first day here, 01/09/2026, as “Leaving date on the P45”");
  expect(await stored()).toMatchObject({ taxCode: "1257L" });
});

test("a field takes what was typed as it is shown, and a refused text stays", async () => {
  const { path, stored } = await newEmployee({ nicCategory: "" });
  const app = await desktop.open(path, { allow: [/400/u] });
  // Without a letter, NI is worked out as for A.
  const letter = app.page.locator("dt", { hasText: "NI category" }).locator("+ dd");
  expect(await letter.textContent()).toBe("A");
  async function edit(label: string, text: string) {
    await app.button(new RegExp(`^Edit ${label}:`, "u")).click();
    await app.field(label).fill(text);
    await app.page.keyboard.press("Enter");
  }
  await edit("Tax code", "1100l w1");
  await app.button("Edit Tax code: 1100L W1/M1").waitFor();
  await app.button("Edit Tax code: 1100L W1/M1").click();
  expect(await app.field("Tax code").inputValue()).toBe("1100L W1/M1");
  await app.field("Tax code").fill("1100L");
  await app.page.keyboard.press("Enter");
  await app.button("Edit Tax code: 1100L").waitFor();
  expect(await stored()).toMatchObject({ taxCode: "1100L", basisNonCumulative: false });
  await edit("Tax code", "1185L W1/M1");
  await app.button("Edit Tax code: 1185L W1/M1").waitFor();

  const salary = app.field("Annual salary");
  await edit("Annual salary", "-5");
  await app.page.getByText("Enter zero or more").waitFor();
  await salary.fill("31,500");
  await salary.press("Tab");
  await app.button("Edit Annual salary: £31,500.00").waitFor();

  await edit("Postcode", "nowhere");
  await app.page
    .getByText(/postcode/iu)
    .last()
    .waitFor();
  expect(await app.field("Postcode").inputValue()).toBe("nowhere");
  await app.page.keyboard.press("Escape");
  await app.button("Edit Postcode: LS6 4BJ").waitFor();
});

test("a student loan without a plan says so, also on an old record", async () => {
  const { path, stored } = await newEmployee({ studentLoan: "yes", studentLoanPlan: "" });
  expect(await stored()).toMatchObject({ studentLoan: "yes", studentLoanPlan: "" });
  const app = await desktop.open(path);
  await app.page.getByText("Plan not known yet").waitFor();
  await inDatabase(desktop.system, () =>
    Employees.collection.updateMany({ studentLoan: "yes" }, { $set: { studentLoanPlan: "00" } }),
  );
  await app.page.reload();
  await app.page.getByText("Plan not known yet").waitFor();
});

test("a field that the server ignored is reported as not saved", async () => {
  const { path } = await newEmployee();
  const app = await desktop.open(path);
  const city = app.button(/^Edit Town or city:/u);
  const before = await city.getAttribute("aria-label");
  await city.click();
  // The server takes every field that the page edits, so the request is changed on its way.
  await app.page.route(`**${path.replace("employee", "employees")}`, async (route) => {
    if (route.request().method() !== "PUT") return route.continue();
    const response = await route.fetch({ postData: { payrollType: "W1" } });
    const json = { ...((await response.json()) as object), ignoredKeys: ["city"] };
    return route.fulfill({ response, json });
  });
  await app.field("Town or city").fill("Whitby");
  await app.page.keyboard.press("Enter");
  await app.page.getByText("The change couldn't be saved").waitFor();
  await app.page.keyboard.press("Escape");
  expect(await city.getAttribute("aria-label")).toBe(before);
});

const FORTNIGHT = {
  "First day": "12/10/2026",
  "Last day": "25/10/2026",
  "Average weekly earnings, by hand": "500",
};
const BABY_DUE = { "Date the baby is due": "01/10/2026" };
/** Two weeks at the standard rate of £194.32. */
const STANDARD_PAY = "£388.64";

test.each([
  [
    "Statutory Maternity Pay",
    { SMP: "£630.00" },
    {
      "Date the baby is due": "20/11/2026",
      "First day of SMP": "30/10/2026",
      "Average weekly earnings": "700",
    },
  ],
  [
    "Statutory Adoption Pay",
    { SAP: "£900.00" },
    { ...FORTNIGHT, "Date of the match": "01/10/2026" },
  ],
  ["Statutory Paternity Pay", { SPP: STANDARD_PAY }, { ...FORTNIGHT, ...BABY_DUE }],
  [
    "Statutory Neonatal Care Pay",
    { SNCP: STANDARD_PAY },
    { ...FORTNIGHT, "Date neonatal care began": "01/10/2026" },
  ],
  [
    "Statutory Parental Bereavement Pay",
    { SPBP: STANDARD_PAY },
    { ...FORTNIGHT, "Date of the child's death": "01/10/2026" },
  ],
  [
    "Shared Parental Pay",
    { ShPP: STANDARD_PAY },
    { ...FORTNIGHT, ...BABY_DUE, "First name": "Öykü", "Last name": "Stone" },
  ],
])("%s is entered, and paid in the next run", async (card, line, inputs) => {
  const { client, path } = await newEmployee({ gender: "female" });
  const app = await desktop.open(path);
  await app.button("Statutory pay").click();
  await app.button(card).click();
  await app.enter(inputs);
  await app.button("Save").click();
  await app.toast("pay saved");
  expect(await reviewPayOf(app, client.companyId, "Ivy Stone")).toMatchObject(line);
  await sendReviewedRun(app);
});

test("a second block of a leave is added by its weeks", async () => {
  const { path, stored } = await newEmployee();
  const app = await desktop.open(path);
  const firstBlock = { ...FORTNIGHT, "Last day": "18/10/2026", ...BABY_DUE };
  for (const inputs of [firstBlock, { Weeks: "2" }] as Record<string, string>[]) {
    await app.button("Statutory pay").click();
    await app.button(/^Statutory Paternity Pay/u).click();
    await app.enter(inputs);
    await app.button("Save").click();
    await app.toast("Paternity pay saved");
  }
  const { startDate, endDate } = (await stored()).statutoryPaternityPay ?? {};
  expect([toYmd(startDate), toYmd(endDate)]).toEqual(["2026-10-12", "2026-10-25"]);
});

test("a last day that is cleared gives the weeks back, and a second baby has no average yet", async () => {
  const { client, path, stored } = await newEmployee({ gender: "female" });
  await client.bureau.call(
    "PUT",
    `${path.replace("employee", "employees")}/statutory-maternity-pay`,
    {
      statutoryMaternityPay: {
        status: true,
        startDate: "2026-06-01",
        endDate: "2026-08-16",
        totalWeeks: 11,
        relevantDate: "2026-06-20",
        manualAwe: 500,
      },
    },
  );
  const app = await desktop.open(path);
  await app.button("Statutory pay").click();
  await app.button(/^Statutory Maternity Pay/u).click();
  const [weeks, average] = [app.field("Weeks of pay"), app.field("Average weekly earnings")];
  const [lastDay, due] = [app.field("Last day of SMP"), app.field("Date the baby is due")];
  await lastDay.fill("");
  expect(await weeks.inputValue()).toBe("39");
  await weeks.fill("30");
  await lastDay.pressSequentially("23/08/2026");
  expect(await weeks.inputValue()).toBe("12");
  await lastDay.fill("");
  expect(await weeks.inputValue()).toBe("30");

  // While the year is typed, the date can be that of another child.
  await due.fill("");
  await due.pressSequentially("27/06/2026");
  expect(await average.inputValue()).toBe("500.00");
  // A month's pay in this field is noticed.
  await app.page.getByText("£2,166.67 a month").waitFor();
  await due.fill("20/12/2027");
  expect(await average.inputValue()).toBe("");
  await app.button("Save").click();
  await app.toast("pay saved");
  const record = (await stored()).statutoryMaternityPay;
  expect(record).toMatchObject({ endDate: null, totalWeeks: 30, manualAwe: null });
});

test("a leave after too short a service is questioned before it is saved, and until it is paid", async () => {
  const { path, stored } = await newEmployee({ gender: "female", dateStarted: "2026-08-03" });
  const app = await desktop.open(path);
  const question = app.page.getByText("This one started on 03/08/2026: give form SMP1 instead.");
  async function openLeave() {
    await app.button("Statutory pay").click();
    await app.button(/^Statutory Maternity Pay/u).click();
  }
  await openLeave();
  await app.enter({ "Date the baby is due": "22/06/2027", "First day of SMP": "01/06/2027" });
  expect(await question.count()).toBe(0);
  await app.enter({ "Date the baby is due": "22/03/2027", "First day of SMP": "22/02/2027" });
  await question.waitFor();
  await app.button("Save").click();
  await app.toast("Maternity pay saved");
  expect((await stored()).statutoryMaternityPay?.status).toBe(true);

  await openLeave();
  await question.waitFor();
  await app.enter({ "Paid elsewhere up to": "28/02/2027" });
  await question.waitFor({ state: "detached" });
});

test("a leave that couldn't be ended keeps its confirmation, and the history names the leave", async () => {
  const { path, stored } = await newEmployee();
  const app = await desktop.open(path, { allow: [/kill-progress|ERR_FAILED/u] });
  async function openLeave() {
    await app.button("Statutory pay").click();
    await app.button(/^Statutory Paternity Pay/u).click();
  }
  await openLeave();
  await app.enter({ ...FORTNIGHT, ...BABY_DUE });
  await app.button("Save").click();
  await app.toast("Paternity pay saved");

  await openLeave();
  await app.button("End SPP").click();
  const confirm = app.page
    .getByRole("dialog", { name: "End SPP for Ivy Stone?" })
    .getByRole("button", { name: "End SPP" });
  await app.page.route("**/kill-progress", (route) => route.abort(), { times: 1 });
  await confirm.click();
  await app.toast("No answer, so this may have worked");
  await confirm.click();
  await confirm.waitFor({ state: "detached" });
  expect((await stored()).statutoryPaternityPay?.status).toBe(false);

  await openTab(app, "History");
  await app.page.getByText("Statutory Paternity Pay of Ivy Stone changed").first().waitFor();
});

test("sickness before a maternity leave is entered, and paid in the next run", async () => {
  const { client, path } = await newEmployee({ gender: "female" });
  await client.bureau.call(
    "PUT",
    `${path.replace("employee", "employees")}/statutory-maternity-pay`,
    {
      statutoryMaternityPay: {
        status: true,
        startDate: "2026-11-30",
        totalWeeks: 39,
        relevantDate: "2026-12-20",
        manualAwe: 576.92,
      },
    },
  );
  const app = await desktop.open(path);
  await app.button("Statutory pay").click();
  await app.button("Statutory Sick Pay").click();
  await app.page.getByText("Statutory Maternity Pay begins on 30/11/2026.").waitFor();
  await app.enter({ "First day sick": "12/10/2026", "Last day sick": "16/10/2026" });
  await app.field("Enter the average earnings myself").check();
  await app.enter({ "Average weekly earnings": "576.92" });
  await app.button("Save").click();
  await app.toast("Sick pay saved");
  expect(await reviewPayOf(app, client.companyId, "Ivy Stone")).toMatchObject({ SSP: "£123.25" });
  await sendReviewedRun(app);
});

test("sickness that a leave has ended leaves room for a new one", async () => {
  const { client, path, stored } = await newEmployee({ gender: "female" });
  const api = path.replace("employee", "employees");
  const [sick, manualAwe] = [{ start: "2026-04-20", end: null }, 576.92];
  await client.bureau.call("PUT", `${api}/statutory-sick-pay`, {
    statutorySickPay: { absences: [{ ...sick, manualAwe }] },
  });
  const days = { startDate: "2026-05-18", endDate: "2026-08-16", relevantDate: "2026-06-07" };
  await client.bureau.call("PUT", `${api}/statutory-maternity-pay`, {
    statutoryMaternityPay: { status: true, ...days, manualAwe },
  });
  const app = await desktop.open(path);
  await app.button("Statutory pay").click();
  await app.button("Statutory Sick Pay").click();
  expect(await app.field("Last day sick").inputValue()).toBe("17/05/2026");
  await app.button("Add an absence").click();
  await app.field("First day sick").last().fill("12/10/2026");
  await app.field("Last day sick").last().fill("16/10/2026");
  await app.field("Enter the average earnings myself").last().check();
  await app.field("Average weekly earnings").last().fill("576.92");
  await app.button("Save").click();
  await app.toast("Sick pay saved");
  const { absences = [] } = (await stored()).statutorySickPay ?? {};
  expect(absences.map(({ start, end }) => [start, end])).toEqual([
    ["2026-04-20", "2026-05-17"],
    ["2026-10-12", "2026-10-16"],
  ]);
});

test("a payslip is shared by mail, as a link and as a PDF", async () => {
  const { client, path, stored } = await newEmployee();
  await sendPayRun(client, await pay(client));
  const app = await desktop.open(path);
  await openTab(app, "Payslips");
  await app.button(/^Payslip /u).click();
  await app.page.getByRole("menuitem", { name: "Send by email" }).click();
  await app.enter({ To: "ivy@home.example" });
  await app.button("Send").click();
  await app.toast("Email sent");
  const { links } = await desktop.system.mail.next("ivy@home.example");
  expect(links.join(" ")).toContain("payslip");

  await app.button(/^Payslip /u).click();
  await app.page.getByRole("menuitem", { name: "Send by email" }).click();
  await app.enter({ To: "ivy@work.example" });
  await app.page.getByRole("radio", { name: "A PDF with a password" }).check();
  await app.button("Send").click();
  const [attached] = (await desktop.system.mail.next("ivy@work.example")).attachments;
  const { text } = await readPdf(attached?.content ?? Buffer.of(), (await stored()).nicNumber);
  expect(text).toContain("Ivy Stone");
  expect(text).toContain("£2,500.00");
});

test("a contribution is paid in two parts", async () => {
  const { client, path } = await newEmployee({ workplacePension: "opt-in" });
  await pay(client);
  const app = await desktop.open(path);
  await openTab(app, "Pension");
  await app.button("Mark as paid").click();
  await app.field("Amount paid").clear();
  await app.field("Amount paid").pressSequentially("12.05");
  await app.button("Record payment").click();
  await app.page.getByRole("cell", { name: "£12.05" }).waitFor();
  await app.button("Mark as paid").click();
  await app.button("Record payment").click();
  await app.page.getByRole("cell", { name: "Paid", exact: true }).waitFor();
  expect(await app.button("Mark as paid").count()).toBe(0);
});

test("a pension payee's lump sum goes into the next pay run and is then locked", async () => {
  const { client, path } = await newEmployee({ pensionPayee: true });
  const app = await desktop.open(path);
  await openTab(app, "Pension");
  await app.button("Trivial commutation").click();
  await app.enter({ Amount: "1234" });
  await app.button("Add").click();
  await app.toast("Lump sum added");
  expect(await reviewPayOf(app, client.companyId, "Ivy Stone")).toMatchObject({
    "Cash benefits and other pay": "£1,234.00",
  });
  await sendReviewedRun(app);
  await app.goto(path);
  await openTab(app, "Pension");
  await app.button("Trivial commutation").click();
  // HMRC may have accepted it by now.
  await app.page.getByText(/^(?:In a pay run|Sent to HMRC)$/u).waitFor();
  expect(await app.page.getByText("Tax-free £308.50").count()).toBe(1);
  expect(await app.button(/^Delete/u).count()).toBe(0);
});

test("a leaver is marked in the list and reported from the profile, and the P45 is then saved", async () => {
  const { client, path } = await newEmployee();
  await sendPayRun(client, await pay(client));
  const app = await desktop.open(`/employees/${client.companyId}`);
  async function pick(name: string) {
    await app.button("Actions for Ivy Stone").click();
    await app.page.getByRole("menuitem", { name }).click();
  }
  await pick("Mark as leaver");
  await app.enter({ "Leaving date": desktop.system.today().split("-").toReversed().join("/") });
  await app.button("Mark as leaver").click();
  await app.toast("Marked as a leaver");
  await app.goto(path);
  await app.button("Create leaver FPS").click();
  await app.button("Open Payroll").waitFor();
  await app.goto(`/employees/${client.companyId}`);
  const [file] = await Promise.all([
    app.page.waitForEvent("download", { timeout: 120_000 }),
    pick("Download P45"),
  ]);
  expect(file.suggestedFilename()).toBe("Ivy_Stone_P45.pdf");
  const { text } = await readPdf(await readFile(await file.path()));
  expect(text).toMatch(/Stone/iu);
  expect(text.replaceAll(/[\s,.]/gu, "")).toContain("250000");
  await pick("Email P45");
  await expect.poll(() => app.page.getByRole("dialog").textContent()).toContain("P45");
});

test("an employee is invited by mail and by letter", async () => {
  const { client, path } = await newEmployee({ email: "ivy@stone.example" });
  await client.bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
    employeeApp: true,
  });
  const app = await desktop.open(path);
  await app.button("Invite by email").click();
  await desktop.system.mail.next("ivy@stone.example");
  const download = app.page.waitForEvent("download");
  await app.button("Invitation letter").click();
  expect((await download).suggestedFilename()).toBe("Quorvex-invite.pdf");
});

test("whoever has no address is invited in the way that the refusal names", async () => {
  const { client, path } = await newEmployee();
  await client.bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
    employeeApp: true,
  });
  const app = await desktop.open(path);
  app.allowProblem(/^400 /u);
  await app.button("Invite by email").click();
  const advice = await app.page.getByText(/^This record has no email address\./u).innerText();
  const download = app.page.waitForEvent("download");
  await app.button(/“(.+)”/u.exec(advice)?.[1] ?? "").click();
  expect((await download).suggestedFilename()).toBe("Quorvex-invite.pdf");
});

test("one invitation covers the person's records that were ticked", async () => {
  const person = { nicNumber: "AB910001A" };
  const here = await newEmployee({ ...person, email: "ivy@three-jobs.example" });
  const [ticked, appOff] = [await newEmployee(person), await newEmployee(person)];
  for (const { client } of [here, ticked]) {
    await client.bureau.call("PUT", `/mobile-access/companies/${client.companyId}/settings`, {
      employeeApp: true,
    });
  }
  const app = await desktop.open(here.path);
  await app.button("Invite by email").click();
  const box = (name: string) => app.page.getByRole("dialog").getByRole("checkbox", { name });
  await box(ticked.companyName).check();
  expect(await box(appOff.companyName).isDisabled()).toBe(true);
  await app.button("Send").click();
  await app.page.getByText("Invited", { exact: true }).waitFor();
  await app.goto(ticked.path);
  await app.page.locator("main").getByText(ticked.companyName, { exact: true }).waitFor();
  await app.page.getByText("Invited", { exact: true }).waitFor();
});

test("the NI note follows the companies' association and the owner's judgement", async () => {
  const person = { nicNumber: "AB910002A" };
  const [here, other] = [await newEmployee(person), await newEmployee(person)];
  const app = await desktop.open(here.path);
  const shown = (text: string) => app.page.locator("main").getByText(text).waitFor();
  await shown("The same NI number is at another company");
  await shown(other.companyName);

  await here.client.bureau.call("PUT", `/companies/${here.client.companyId}/ni-association`, {
    companyIds: [other.client.companyId],
  });
  await app.page.reload();
  await app.button("Not practicable").click();
  const reason = app.page.getByPlaceholder("the two payrolls are run at different sites");
  await reason.fill("Too short");
  expect(await app.button("Stop adding together").isDisabled()).toBe(true);
  await reason.fill("Paid at different sites");
  await app.button("Stop adding together").click();
  await shown("Judged not reasonably practicable: Paid at different sites");
  expect((await here.stored()).niAggregationOff).toBeTruthy();

  await app.button("Add together again").click();
  await shown("NI earnings are added together");
  expect((await here.stored()).niAggregationOff).toBeFalsy();
});

test("a team member's removal is a request, and the profile stays open", async () => {
  const { client, path, stored } = await newEmployee({
    starter: { source: "none" },
    dateStarted: "2026-10-01",
  });
  const app = await desktop.open(path, {
    as: await desktop.activate(await desktop.addMember("Max", "Field", client.companyId)),
  });
  await app.button("More actions").click();
  await app.page.getByRole("menuitem", { name: "Request removal" }).click();
  await app.button("Send request").click();
  await app.page.getByText("Removal requested").waitFor();
  expect(await stored()).toMatchObject({
    status: "active",
    deletionRequest: { status: "pending" },
  });
});

import {
  addEmployee,
  type Client,
  createPayRun,
  payrollRows,
  sendPayRun,
  workOut,
} from "@quorvex/demo";
import type { Route } from "playwright-core";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import {
  enterLateP45,
  openEditWizard,
  openPageMenuItem,
  radio,
  startPerson,
} from "../../../test/employeeForms.ts";
import { companyWith, hourly, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { formFromEmployee, isFieldName } from "./form/employeeForm.ts";
import { stepOfField } from "./form/fieldSteps.ts";
import { isFieldShown } from "./form/visibleFields.ts";
import { texts } from "./texts.ts";

const desktop = setUpDesktop();

const openStaff = ({ companyId }: Client, allow: RegExp[] = []) =>
  desktop.open(`/employees/${companyId}`, { allow });
const next = (app: ClientWindow) => app.button("Next").click();
const seen = (app: ClientWindow, text: string | RegExp) =>
  app.page.getByText(text).first().waitFor();
const lastFps = () => desktop.system.hmrc.received().at(-1)?.xml ?? "";

async function pay(client: Client, day = desktop.system.today()) {
  await sendPayRun(client, await createPayRun(client, day, await workOut(client, day)));
}

async function reviewRun({ companyId }: Client) {
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await next(app);
  return app;
}

const P45 = {
  "Leaving date on the P45": "30/09/2026",
  "Tax code on the P45": "1100l",
  "Total pay to date": "£12,000",
  "Total tax to date": "1300",
};

const STARTERS: [name: string, code: string, answer: (app: ClientWindow) => Promise<void>][] = [
  [
    "Checklist",
    "BR",
    async (app) => {
      await radio(app, "Starter checklist").check();
      await radio(app, "Statement A").check();
      await radio(app, "Statement C").check();
    },
  ],
  [
    "Leaver",
    "1100L",
    async (app) => {
      await radio(app, "P45").check();
      await app.enter(P45);
      await app.field("Student loan deductions continue").check();
      await app.choose("Student loan plan", "Plan 2");
    },
  ],
  [
    "Graduate",
    "1100L",
    async (app) => {
      await radio(app, "P45").check();
      await app.enter(P45);
      await app.field("Student loan deductions continue").check();
      await app.choose("Student loan plan", "Postgraduate loan only");
    },
  ],
  [
    "Pensioner",
    "1257L",
    async (app) => {
      await radio(app, "New pensioner").check();
      await radio(app, "No P45").check();
      await app.enter({ "Annual pension": "12000" });
    },
  ],
  [
    "Seconded",
    "1257L",
    async (app) => {
      await radio(app, "Seconded to the UK").check();
      await radio(app, "Will live here for 183 days or more").check();
    },
  ],
  [
    "Existing",
    "1000L",
    async (app) => {
      await radio(app, "No P45 or checklist").check();
      await radio(app, "Existing employee").check();
      expect(await app.field("Tax code").inputValue()).toBe("");
      await app.enter({ "Payroll ID": "OLD7", "Tax code": "1000L" });
    },
  ],
];

test("one person of each starter source is created, and paid on the code that the note showed", async () => {
  const client = await companyWith(desktop, []);
  const app = await openStaff(client);
  for (const [firstName, code, answer] of STARTERS) {
    await startPerson(app, { firstName });
    await next(app);
    await answer(app);
    if (firstName !== "Existing") await seen(app, `starter rule gives tax code ${code}`);
    await next(app);
    if (firstName !== "Pensioner") await seen(app, "The weekly hours band is missing");
    await app.enter({ "Hourly rate": "15", "Hours a month": "160" });
    await seen(app, "36.92 hours a week");
    await app.button("Finish").dblclick();
    await app.toast(`${firstName} Marsh was added`);
    await app.page.getByRole("dialog").waitFor({ state: "detached" });
  }
  await openEditWizard(app, "Checklist Marsh");
  await next(app);
  await seen(app, "starter rule gives tax code BR");
  expect(await app.button("Use this code").count()).toBe(0);
  await app.button("Cancel").click();

  // The last one, by keyboard alone: each entry is typed, or pressed if it names keys.
  async function keys(script: string[]) {
    for (const entry of script) {
      if (!entry.startsWith("+")) await app.page.keyboard.type(entry);
      else for (const key of entry.slice(1).split(" ")) await app.page.keyboard.press(key);
    }
  }
  const focusOn = (label: string) =>
    expect
      .poll(() => app.field(label).evaluate((field) => field === document.activeElement))
      .toBe(true);
  async function tabTo(label: string, script: string[]) {
    while (!(await app.field(label).evaluate((field) => field === document.activeElement))) {
      await app.page.keyboard.press("Tab");
    }
    await keys(script);
  }
  async function pick(label: string, option: string) {
    await tabTo(label, ["+Enter"]);
    await app.page.locator("[role=option]:focus").waitFor();
    await keys([option]);
    await app.page.locator("[role=option]:focus", { hasText: option }).waitFor();
    await keys(["+Enter"]);
    await focusOn(label);
  }
  await app.button("Add employee").press("Enter");
  await focusOn("First name");
  await keys(["Nothing", "+Tab Tab", "Marsh"]);
  await pick("Gender", "Female");
  await tabTo("Date of birth", ["14/05/1990"]);
  await tabTo("Address", ["8 Moor Road", "+Tab", "Leeds", "+Enter"]);
  await tabTo("Start date", ["06/10/2026"]);
  await pick("Pay frequency", "Monthly");
  await tabTo("NI number", ["+Enter"]);
  await focusOn("P45");
  await keys(["+ArrowDown ArrowDown"]);
  await seen(app, "starter rule gives tax code 0T");
  await seen(app, "They pay tax on all their pay");
  await keys(["+Enter"]);
  // The next stop is the help of the hours, which passes on what is typed.
  await tabTo("Hourly rate", ["15", "+Tab", "160"]);
  expect(await app.field("Hours a month").inputValue()).toBe("160");
  await keys(["+Enter"]);
  await app.toast("Nothing Marsh was added");

  expect(await payrollRows(client)).toHaveLength(7);
  const run = await reviewRun(client);
  await next(run);
  await sendReviewedRun(run);
  await expect.poll(lastFps).toContain("<Fore>Nothing</Fore>");
  const reported = lastFps().matchAll(/<Employee>.*?<Fore>(\w+)<\/Fore>.*?<TaxCode[^>]*>(\w+)</gu);
  expect(Object.fromEntries(Array.from(reported, ([, name, code]) => [name, code]))).toEqual({
    ...Object.fromEntries(STARTERS.map(([name, code]) => [name, code])),
    Nothing: "0T",
  });
  expect(lastFps()).toContain('PlanType="02"');
  expect(lastFps().match(/<StudentLoan>yes|<PostgradLoan>yes/gu)).toEqual([
    "<PostgradLoan>yes",
    "<StudentLoan>yes",
  ]);
});

test("a refusal stands at its field, a typed code is kept, and a removed person is restored", async () => {
  const client = await companyWith(desktop, [
    { ...hourly("Ben", "Ash"), nicNumber: "CE111111A" },
    { ...hourly("Cal", "Birch"), nicNumber: "CE222222A", starter: undefined },
  ]);
  await client.bureau.call("DELETE", `/employees/${client.ids[1]}`, {});
  const app = await openStaff(client, [/409/u]);
  await startPerson(app, { firstName: "Ada", nino: "ce 11 11 11 a" });
  await app.enter({ "Tax code": "500T" });
  await radio(app, "Type it myself").check();
  await app.enter({ "Payroll ID": "t-1" });
  await seen(app, "is or was used by Ben Ash");
  await radio(app, "Automatic").check();
  await next(app);
  await radio(app, "No P45 or checklist").check();
  await seen(app, "You entered 500T (cumulative), and that is what will be saved");
  expect(await app.page.getByText("They pay tax on all their pay").count()).toBe(0);
  await next(app);
  await app.button("Finish").click();

  await seen(app, "already belongs to Ben Ash");
  await app.button("Show who has this number").click();
  await seen(app, "This NI number is in use");
  await app.page.keyboard.press("Escape");
  await app.page.getByText("This NI number is in use").waitFor({ state: "detached" });
  await app.page.keyboard.press("Escape");
  await app.button("Keep editing").click();
  expect(await app.field("Tax code").inputValue()).toBe("500T");

  await app.enter({ "NI number": "CE222222A" });
  await next(app);
  await next(app);
  await app.button("Finish").click();
  await app.button("Restore").click();
  await app.toast("restored with the same payroll ID");
  await app.page.getByRole("row", { name: /Cal Birch.*T02/u }).waitFor();
});

test("each field of the form has its input, on the step that shows its error", async () => {
  const ben = {
    ...hourly("Ben", "Ash"),
    salaryType: "hourly",
    jobTitle: "Director",
    director: { code: "AN", appointedOn: "2021-09-01" },
    workplacePension: "opt-in",
    paidOvertime: true,
    studentLoan: "yes",
  } as const;
  const form = formFromEmployee(ben);
  const shown = Object.keys(form).filter((name) => isFieldName(name) && isFieldShown(name, form));
  const app = await openStaff(await companyWith(desktop, [ben]));
  await openEditWizard(app, "Ben Ash");
  const labelOf = (name: string) =>
    name === "hoursTotal" ? "Hours a month" : (texts.en.find(`fields.${name}`) ?? name);
  const hasInput = async (name: string) => (await app.field(labelOf(name)).count()) > 0;

  for (const step of ["info", "accounting", "terms"]) {
    const names = shown.filter((name) => stepOfField(name) === step);
    await expect
      .poll(async () => {
        const found = await Promise.all(names.map(hasInput));
        return names.filter((_, index) => !found[index]);
      })
      .toEqual([]);
    if (step !== "terms") await next(app);
  }
});

test("a typed title leads to the box for directors, and never takes a directorship away", async () => {
  // An import stores a title as the file has it.
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash"), jobTitle: "DIRECTOR" }]);
  const app = await openStaff(client);
  const title = app.field("Job title");
  const isDirector = app.field("Company director");
  await startPerson(app, { firstName: "Ada" });
  await app.enter({ "Job title": "Owner and florist" });
  await seen(app, "Is this a director of the company?");
  await isDirector.check();
  expect([await title.inputValue(), await title.isEditable()]).toEqual(["Director", false]);
  await isDirector.uncheck();
  expect(await title.inputValue()).toBe("Owner and florist");
  // On the way to "Director of music", the box mustn't close the field.
  await title.fill("");
  await title.pressSequentially("Director of music");
  expect([await title.inputValue(), await isDirector.isChecked()]).toEqual([
    "Director of music",
    false,
  ]);
  // The title ticks the box, so a click that was meant to tick it mustn't clear the title.
  await title.fill("director");
  await isDirector.click();
  expect([await title.inputValue(), await isDirector.isChecked()]).toEqual(["Director", true]);
  const isRequired = (label: string) => app.field(label).getAttribute("aria-required");
  expect(await isRequired("Director's NIC method")).toBe("true");
  await app.choose("Director's NIC method", /Annual method/u);
  await app.enter({ "Appointed on": "01/08/2026" });
  await next(app);
  await radio(app, "No P45 or checklist").check();
  await next(app);
  // The hours give the band.
  expect(await isRequired("Weekly hours band")).toBe("true");
  await app.enter({ "Hourly rate": "15", "Hours a month": "160" });
  expect(await isRequired("Weekly hours band")).toBeNull();
  await app.choose("Weekly hours band", /^A ·/u);
  await seen(app, "The hours entered give D: 30 hours or more");
  await app.choose("Weekly hours band", /^Automatic/u);
  await app.button("Finish").click();
  await app.toast("Ada Marsh was added");

  await openEditWizard(app, "Ben Ash");
  await next(app);
  expect([await title.inputValue(), await title.isEditable()]).toEqual(["Director", false]);
  await app.choose("Director's NIC method", /Alternative method/u);
  await next(app);
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  const rows = await payrollRows(client);
  const methods = rows.map((row) => [row.firstName, [row.jobTitle, row.director?.code]]);
  expect(Object.fromEntries(methods)).toEqual({
    Ada: ["Director", "AN"],
    Ben: ["Director", "AL"],
  });

  // Nobody was ever paid as a director.
  await openEditWizard(app, "Ben Ash");
  await next(app);
  await isDirector.uncheck();
  await seen(app, "If the box was ticked by mistake, leave this date empty.");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  const ben = (await payrollRows(client)).find(({ firstName }) => firstName === "Ben");
  expect(ben).toMatchObject({ jobTitle: "", director: { code: "", ceasedOn: null } });
});

test("frequency, payroll ID and director method change, a colleague's edit survives, and the next FPS says so", async () => {
  const director = { jobTitle: "Director", director: { code: "AN", appointedOn: "2021-09-01" } };
  // A rate of earlier releases, with more decimals than can be typed.
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash", 12.8205), ...director }]);
  await pay(client, "2026-09-30");
  const app = await openStaff(client);
  await openEditWizard(app, "Ben Ash");
  await app.enter({ Phone: "0113 496 0000" });
  await next(app);

  await app.button("Change pay frequency").click();
  await app.choose("New pay frequency", "Weekly");
  await seen(app, "Usual hours per pay period change");
  const boxes = await app.page.getByRole("dialog").last().getByRole("checkbox").all();
  for (const box of boxes) await box.check();
  await app.button("Change frequency").click();
  await app.toast("The pay frequency was changed");

  await app.button("Change payroll ID").click();
  await app.enter({ "New payroll ID": "NEW9", Reason: "New numbering" });
  await app.button("Change ID").click();
  await app.toast("The next FPS reports the change from T01");
  await app.settle();

  await app.choose("Director's NIC method", /Alternative method/u);
  await client.bureau.call("PUT", `/employees/${client.ids[0]}`, { taxCode: "1100L" });
  await next(app);
  expect(await app.field("Hourly rate").inputValue()).toBe("12.8205");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  expect(await payrollRows(client)).toMatchObject([
    {
      phone: "0113 496 0000",
      taxCode: "1100L",
      hoursTotal: 36.92,
      hourlyPrice: 12.8205,
      payrollId: "NEW9",
    },
  ]);

  await pay(client, "2026-10-16");
  for (const item of ["<PayFreq>W1<", "<PayId>NEW9<", "<OldPayrollId>T01<", "<DirectorsNIC>AL<"]) {
    expect(lastFps()).toContain(item);
  }
});

test("a P45 that comes after the start asks which code holds, and the answer is saved", async () => {
  const start = { taxCode: "1257L", dateStarted: "2026-09-01", starter: { source: "none" } };
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash"), ...start }]);
  const app = await openStaff(client);
  const codeOf = async () => (await payrollRows(client))[0]?.taxCode;
  await pay(client, "2026-09-30");
  const isReported = async () => (await payrollRows(client))[0]?.starterType?.isSended;
  await expect.poll(isReported, { timeout: 60_000 }).toBe(true);
  const enter = async (taxCode: string) => {
    await app.page.reload();
    await openEditWizard(app, "Ben Ash");
    await next(app);
    await app.button("Edit starter information").waitFor();
    // What the rule gave for a start that was reported is of no use any more.
    expect(await app.page.getByText("starter rule gives").count()).toBe(0);
    await enterLateP45(app, { leavingDate: "15/08/2026", taxCode });
    await seen(app, `starter rule gives tax code ${taxCode}`);
    await app.button("Use this code").waitFor();
    await app.button("Finish").click();
    await seen(app, `The P45 gives ${taxCode}, and the record has 1257L. Which one holds?`);
  };
  await enter("1100L");
  // Closing the question is no answer.
  await app.page.keyboard.press("Escape");
  await app.page.getByText("Which one holds?").waitFor({ state: "detached" });
  expect(await codeOf()).toBe("1257L");
  await app.button("Finish").click();
  await app.button("1257L, HMRC sent it later").click();
  await app.toast("The employee was saved");
  expect(await codeOf()).toBe("1257L");

  await enter("1000L");
  await app.button("1000L").click();
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  expect(await codeOf()).toBe("1000L");
});

test("starter information that comes later fills an empty tax code, and never replaces another one", async () => {
  const start = { taxCode: "", dateStarted: "2026-09-01" };
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash"), ...start }]);
  const app = await openStaff(client);
  const openAccounting = async () => {
    await openEditWizard(app, "Ben Ash");
    await next(app);
  };
  const choose = async (statement: string) => {
    await app.button("Edit starter information").click();
    await radio(app, "Starter checklist").check();
    await radio(app, `Statement ${statement}`).check();
    await app.button("Done").click();
  };
  const code = () => app.field("Tax code").inputValue();
  const finish = async () => {
    await app.button("Finish").click();
    await app.page.getByRole("dialog").waitFor({ state: "detached" });
    return (await payrollRows(client))[0];
  };
  await openAccounting();
  await choose("C");
  await seen(app, "The employee's tax code is now BR (cumulative).");
  // Whoever empties the field is typing another code.
  await app.enter({ "Tax code": "" });
  expect(await code()).toBe("");
  await choose("A");
  await expect.poll(code).toBe("1257L");
  await choose("B");
  await seen(app, "The employee's tax code is now 1257L (Week1/Month1).");
  expect(await finish()).toMatchObject({ taxCode: "1257L", basisNonCumulative: true });

  await openAccounting();
  await choose("C");
  await app.button("Use this code").waitFor();
  expect(await code()).toBe("1257L");
  expect(await finish()).toMatchObject({ taxCode: "1257L", starterType: { letter: "C" } });
});

test("a new tax code without W1, M1 or X ends Month 1, and the form says so", async () => {
  const start = { taxCode: "0T", basisNonCumulative: true, dateStarted: "2026-09-01" };
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash"), ...start }]);
  const app = await openStaff(client);
  await openEditWizard(app, "Ben Ash");
  await next(app);
  await app.enter({ "Tax code": "1257L" });
  await seen(app, "Unticked, as the new code has no W1, M1 or X");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  const [ben] = await payrollRows(client);
  expect(ben).toMatchObject({ taxCode: "1257L", basisNonCumulative: false });
});

test("the office says that nothing was paid since April, and the next payment gives back the tax of Month 1", async () => {
  const moved = { taxCode: "1257L", dateStarted: "2021-09-01", starter: { source: "existing" } };
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash", 15), ...moved }]);
  const taxOn = async (day: string) => (await workOut(client, day))[0]?.deductionDetails?.incomeTax;
  expect(await taxOn("2026-09-30")).toBeGreaterThan(0);
  await pay(client, "2026-09-30");
  const app = await reviewRun(client);
  await next(app);
  await app.page.getByRole("button", { name: "Ben Ash", exact: true }).click();
  await seen(app, /^Taxed on Month 1/u);
  await app.button("Edit starter information").click();
  await app.field("No pay in this job from 6 April until the first payday here").check();
  await app.button("Done").click();
  await app.button("Finish").click();
  await seen(app, "Income tax refund");
  expect(await taxOn("2026-10-30")).toBeLessThan(0);
});

test("opening figures are corrected as the refusal says: make again, close, correct, go on", async () => {
  const starter = {
    source: "existing",
    opening: {
      lastPayDate: "2026-09-30",
      taxablePay: 11_000,
      tax: 900,
      nic: { letter: "A", grossEarnings: 11_000, atLEL: 0, lelToPT: 0, ptToUEL: 0 },
    },
  };
  const moved = { taxCode: "1257L", dateStarted: "2021-09-01", starter };
  const client = await companyWith(desktop, [{ ...hourly("Ben", "Ash", 15), ...moved }]);
  await createPayRun(client, "2026-10-30", await workOut(client, "2026-10-30"));
  const app = await openStaff(client, [/40\d PUT/u]);
  const correct = async () => {
    await app.goto(`/employees/${client.companyId}`);
    await openEditWizard(app, "Ben Ash");
    await next(app);
    await app.button("Edit starter information").click();
    await app.enter({ "Taxable pay": "12000" });
    await app.button("Done").click();
    await app.button("Finish").click();
  };
  await correct();
  await seen(app, /^A pay run already uses these figures\. If HMRC has accepted none yet, choose/u);

  await app.goto(`/payroll/${client.companyId}`);
  await app.button("More actions").click();
  await app.page.getByRole("menuitem", { name: "Make again", exact: true }).click();
  await app.button("Make again").click();
  await app.button("Next").waitFor();
  await correct();
  await app.toast("The employee was saved");
  await app.goto(`/payroll/${client.companyId}`);
  await app.button("Go on").click();
  await next(app);
  await sendReviewedRun(app);
  await expect.poll(lastFps).toContain("<TaxablePay>14400.00<");
});

test("whoever is no off-payroll worker after all gets a student loan and a pension answer again", async () => {
  const worker = { ...hourly("Ben", "Ash"), offPayrollWorker: true };
  const client = await companyWith(desktop, [worker]);
  const app = await openStaff(client);
  await openEditWizard(app, "Ben Ash");
  await next(app);
  await app.button("Edit starter information").click();
  await app.page.getByRole("checkbox", { name: /^Off-payroll worker/u }).uncheck();
  await app.button("Done").click();
  await app.button("Finish").click();
  await seen(app, "Choose whether the employee is in the pension");
  await app.choose("Auto-enrolment status", "In the pension");
  await app.button("Finish").click();
  await seen(app, "Choose whether the employee has a student loan");
  await app.choose("Student loan", "No");
  await app.button("Finish").click();
  await app.toast("The employee was saved");
  const [ben] = await payrollRows(client);
  expect(ben).toMatchObject({ offPayrollWorker: false, workplacePension: "opt-in" });
});

test("the pay run asks for a director's method, and its data check leads to the field to fix", async () => {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", jobTitle: "Director" },
    { firstName: "Ben", lastName: "Ash", hoursBand: "" },
  ]);
  const app = await reviewRun(client);
  await app.button("Save").click();
  await seen(app, "Choose the NIC method");
  await radio(app, "Annual method").check();
  await app.enter({ "Appointed on": "01/08/2026" });
  await seen(app, "Tax week 17");
  await app.button("Save").click();
  await app.field("Bonus, Ann Reed").waitFor();
  await next(app);

  await seen(app, "1 employee · 1 error");
  await app.page.getByRole("region", { name: "Data check" }).getByRole("button").dblclick();
  const band = app.field("Weekly hours band");
  await expect.poll(() => band.evaluate((field) => field === document.activeElement)).toBe(true);
  await app.choose("Weekly hours band", /30 hours or more/u);
  await app.button("Finish").click();
  await seen(app, "All data warnings are fixed.");
  await sendReviewedRun(app);
  await expect.poll(lastFps).toContain("<TaxWkOfApptOfDirector>17<");
});

test("staff with an email address are invited to the phone app", async () => {
  const email = "ben@aire.example";
  const client = await companyWith(desktop, [
    { ...hourly("Ben", "Ash"), email },
    hourly("Cal", "Birch"),
  ]);
  const app = await openStaff(client);
  await openPageMenuItem(app, "bulkInvite");
  async function invite() {
    await app.button("Select everyone with an email").click();
    await app.button("Send invitations (1)").click();
  }
  await invite();
  await seen(app, "The company's employee app is off");

  const settings = `/mobile-access/companies/${client.companyId}/settings`;
  await client.bureau.call("PUT", settings, { employeeApp: true });
  await invite();
  await seen(app, "1 invited, 0 not invited.");
  expect((await desktop.system.mail.next(email)).links).not.toEqual([]);
});

test("somebody with the same name and birthday is asked about before a second record is made", async () => {
  const ann = { firstName: "Ann", lastName: "Marsh", nicNumber: "", payrollId: "T7" };
  const app = await openStaff(await companyWith(desktop, [ann]), [
    /ERR_FAILED POST .*employees/u,
    /^409 /u,
  ]);
  await startPerson(app, { firstName: "Ann" });
  await next(app);
  await radio(app, "No P45 or checklist").check();
  await next(app);
  await app.enter({ "Hourly rate": "15", "Hours a month": "160" });
  await app.button("Finish").click();
  await seen(app, "Ann Marsh (payroll ID T7) has the same name and date of birth.");
  await app.button("Go back").click();
  expect(await app.field("Hourly rate").inputValue()).toBe("15.00");
  await app.button("Finish").click();
  const loseAnswer = (route: Route) => route.fetch().then(() => route.abort());
  await app.page.route("**/employees", loseAnswer, { times: 1 });
  await app.button("No, add them").click();
  await seen(app, "this may have worked");
  // She was added, and isn't added twice.
  await app.button("Finish").click();
  await seen(app, "has just been added");
});

test("two people with each other's payroll ID are put right, and HMRC hears of no change", async () => {
  const client = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", payrollId: "1" },
    { firstName: "Bob", lastName: "Reed", payrollId: "2" },
    { firstName: "Eve", lastName: "Lane", payrollId: "8" },
    { firstName: "Dan", lastName: "Wood", payrollId: "5" },
  ]);
  const app = await openStaff(client, [/409/u]);
  async function correct(name: string, newId: string) {
    await openEditWizard(app, name);
    await next(app);
    await app.button("Change payroll ID").click();
    await radio(app, "The previous software's ID was typed wrong here").check();
    await app.enter({ "New payroll ID": newId, Reason: "Entered in the wrong row" });
    await app.button("Change ID").click();
  }
  async function close() {
    await app.button("Change ID").waitFor({ state: "detached" });
    await app.button("Cancel").click();
    await app.page.getByRole("dialog").waitFor({ state: "detached" });
  }
  await correct("Ann Reed", "2");
  await seen(app, "first give one of them any other ID, with this choice");
  await seen(app, /Bob Reed/u);
  await app.enter({ "New payroll ID": "X" });
  await app.button("Change ID").click();
  await close();
  await correct("Bob Reed", "1");
  await close();
  await correct("Ann Reed", "2");
  await close();

  // Eve had the next person's ID, and Dan is another client's.
  const { bureau, ids } = client;
  const toSeven = { newId: "7", mode: "correctPrevious", reason: "Entered in the wrong row" };
  await bureau.call("PUT", `/employees/${ids[2]}/payroll-id`, toSeven);
  await bureau.call("DELETE", `/employees/${ids[3]}`, { confirmHmrcKnown: true });
  await addEmployee(client, personOf(20, { firstName: "Ivy", lastName: "Ford", payrollId: "8" }));
  await addEmployee(client, personOf(21, { firstName: "Max", lastName: "Hill", payrollId: "5" }));

  await pay(client);
  const sent = lastFps().match(/<(PayId|PayIdChgd|OldPayrollId)>[^<]*/gu);
  expect(sent?.toSorted()).toEqual(["1", "2", "5", "7", "8"].map((id) => `<PayId>${id}`));
});

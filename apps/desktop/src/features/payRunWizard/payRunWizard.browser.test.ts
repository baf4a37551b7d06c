import { payrollApi } from "@quorvex/contracts/api/payroll";
import { createPayRun, LOGIN, sendPayRun, workOut } from "@quorvex/demo";
import { Companies } from "@quorvex/server/records/workforce/companies";
import { Employees } from "@quorvex/server/records/workforce/employees";
import { employeeFields } from "@quorvex/server/test/reportableRuns";
import { Types } from "mongoose";
import type { Route } from "playwright-core";
import { expect, test } from "vitest";
import { inDatabase } from "../../../test/database.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "../../../test/desktop.ts";
import {
  companyWith,
  companyWithLeaverOnLeave,
  figuresOf,
  hourly,
  openQuickRun,
  sendReviewedRun,
} from "../../../test/payRun.ts";
import type { Answer } from "../../shared/api/client.ts";

const desktop = setUpDesktop();
const ANN = { firstName: "Ann", lastName: "Reed", gender: "female", fixedSalary: 36_000 };

async function openDetails(companyId: string, allow: RegExp[] = []) {
  const app = await desktop.open(`/payroll/${companyId}/new`, { allow });
  await app.button("Select all").click();
  await app.button("Next").click();
  return app;
}

test("hours are typed down the column by keyboard, and weeks that don't add up hold the step", async () => {
  const { companyId } = await companyWith(desktop, [hourly("Ben", "Ash"), hourly("Cal", "Birch")]);
  const app = await openDetails(companyId);
  const { keyboard } = app.page;
  await app.field("Hours, Ben Ash").fill("100");
  await keyboard.press("Enter");
  await keyboard.type("120.5");
  await expect.poll(async () => (await figuresOf(app, "Cal Birch"))[0]).toBe("£1,687.00");
  await app.page.getByRole("link", { name: "Dashboard" }).click();
  await app.button("Stay here").click();
  await app.field("Hours, Cal Birch").focus();

  await keyboard.press("Alt+Enter");
  await app.enter({ "06/10–10/10": "abc" });
  await app.button("Cal Birch").click();
  await app.field("Hours, Ben Ash").press("Control+Enter");
  await app.page.getByText(/The weeks add up to/u).waitFor();
  expect(await app.field("06/10–10/10").inputValue()).toBe("abc");
  await app.button("Spread again").click();
  await app.button("Next").click();

  // The payment has no field for what was paid before, so the review opens the record, and keeps what was typed.
  await app.page.getByText(/^Everybody: No pay here since 6 April/u).waitFor();
  await app.button("Edit starter information").click();
  await app.field("No pay in this job from 6 April until the first payday here").check();
  await app.button("Done").click();
  await app.button("Finish").click();
  await app.page.getByText(/^Cal Birch: No pay here since 6 April/u).waitFor();
  expect((await figuresOf(app, "Ben Ash"))[0]).toBe("£1,400.00");
  await sendReviewedRun(app);
});

test("the review asks about a mover's earlier job, whose pay and tax then count", async () => {
  const nic = { letter: "A", grossEarnings: "7500" };
  const opening = { lastPayDate: "2026-09-30", taxablePay: "7500", tax: "1073.60", nic };
  const starter = { source: "existing", opening };
  const { companyId } = await companyWith(desktop, [
    { firstName: "Joe", lastName: "Elm", dateStarted: "2026-07-01", starter },
  ]);
  const app = await openDetails(companyId);
  await app.button("Next").click();
  await app.page.getByText(/^Joe Elm: The previous software took £831\.60 more tax/u).waitFor();
  await app.button("Edit starter information").click();
  const [pay, tax] = ["Pay in an earlier job this tax year", "Tax in that job"];
  await app.enter({ [pay]: "969", [tax]: "9000" });
  await expect.poll(() => app.button("Done").isDisabled()).toBe(true);
  await app.enter({ [pay]: "9000", [tax]: "969" });
  await app.button("Done").click();
  await app.button("Finish").click();
  await expect.poll(async () => (await figuresOf(app, "Joe Elm"))[1]).toBe("£289.80");
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await app.page.getByRole("row", { name: /Accepted/u }).waitFor();
});

test("a large run sends every payslip after its FPS, even if the user moves on at once", async () => {
  const { companyId } = await companyWith(desktop, []);
  const pay = { hoursBand: "D", salaryType: "fixed", fixedSalary: 30_000, companyId };
  const people = Array.from({ length: 101 }, (_, n) => ({ ...employeeFields(n + 1), ...pay }));
  await inDatabase(desktop.system, () => Employees.insertMany(people));
  const app = await openDetails(companyId);
  await app.button("Next").click();
  const [stored] = await Promise.all([
    app.page.waitForResponse("**/payslip-html", { timeout: 0 }),
    sendReviewedRun(app).then(() => app.button("Go to Payroll").click()),
  ]);
  expect(await stored.json()).toMatchObject({ data: { written: 101 } });
});

test("records that changed meanwhile are named before the question, and again if the server finds one", async () => {
  const { companyId, bureau, ids } = await companyWith(desktop, [ANN, hourly("Ben", "Ash")]);
  const app = await openDetails(companyId, [/422/u]);
  await app.enter({ "Bonus, Ann Reed": "500" });
  await app.button("Next").click();
  const changes = app.page.getByRole("dialog", { name: "Check these payments again" });
  const expectChange = async (gross: string, tax: string) => {
    await changes.getByText("Ann Reed").waitFor();
    expect(await changes.textContent()).not.toContain("Ben Ash");
    await app.button("Back to the pay run").click();
    expect((await figuresOf(app, "Ann Reed")).slice(0, 2)).toEqual([gross, tax]);
  };
  await bureau.call("PUT", `/employees/${ids[0]}`, { fixedSalary: 42_000 });
  await app.button("Send to HMRC").click();
  await expectChange("£4,000.00", "£590.20");

  await app.button("Send to HMRC").click();
  await app.button("Save and send").click({ trial: true });
  await bureau.call("PUT", `/employees/${ids[0]}`, { taxCode: "BR" });
  await app.button("Save and send").click();
  await expectChange("£4,000.00", "£800.00");
  await sendReviewedRun(app);
});

test("a salary that is corrected after the run was made is named, and “Make again” pays it", async () => {
  const client = await companyWith(desktop, [
    { ...ANN, fixedSalary: 30_000 },
    hourly("Ben", "Ash"),
  ]);
  const payday = "2026-10-30";
  await createPayRun(client, payday, await workOut(client, payday));
  await client.bureau.call("PUT", `/employees/${client.ids[0]}`, { fixedSalary: 36_000 });
  const app = await desktop.open(`/payroll/${client.companyId}`);
  await app.page
    .getByText(/^Ann Reed: pay, deductions or leave on the record have changed/u)
    .waitFor();
  expect(await app.button("Send to HMRC").isEnabled()).toBe(true);
  await app.button("Make again").click();
  await app.page.getByRole("dialog").getByRole("button", { name: "Make again" }).click();
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,000.00");
});

test("a sum that the review advises is added by its button, and stays if the run is made again", async () => {
  const sick = (end: string | null) => ({
    statutorySickPay: { absences: [{ start: "2026-10-26", end, manualAwe: 576.92 }] },
  });
  const onSickLeave: [string, object][] = [["statutory-sick-pay", sick(null)]];
  const client = await companyWith(desktop, [
    { ...ANN, fixedSalary: 30_000, records: onSickLeave },
    { ...ANN, firstName: "Bea", records: onSickLeave },
    { ...ANN, firstName: "Cat", records: onSickLeave },
  ]);
  const { companyId, bureau, ids } = client;
  const payday = "2026-10-30";
  await sendPayRun(client, await createPayRun(client, payday, await workOut(client, payday)));
  for (const id of ids)
    await bureau.call("PUT", `/employees/${id}/statutory-sick-pay`, sick("2026-10-28"));
  // The next run is only saved.
  await bureau.call("PUT", `/companies/${companyId}`, { accountOfficeReference: null });

  const app = await desktop.open(`/payroll/${companyId}/new`, { today: "2026-11-26" });
  const expectGross = (...pounds: string[]) =>
    expect
      .poll(async () => {
        const all = ["Ann Reed", "Bea Reed", "Cat Reed"].map((name) => figuresOf(app, name));
        return (await Promise.all(all)).map(([gross]) => gross);
      })
      .toEqual(pounds);
  await app.button("Select all").click();
  await app.button("Next").click();
  // The second click of a double click meets the next person's button.
  await app.button("Add £504.27").dblclick();
  await app.page.getByText("✓ £504.27 added").waitFor();
  await expectGross("£3,004.27", "£3,000.00", "£3,000.00");
  await app.button("Next").click();
  await app.button("Add £634.71 for each").click();
  await expectGross("£3,004.27", "£3,634.71", "£3,634.71");
  const checks = app.page.getByText(/^Check \d+ payment/u);
  await checks.waitFor({ state: "detached" });

  await app.button("Save").click();
  await app.page.getByRole("dialog").getByRole("button", { name: "Save" }).click();
  await app.button("Go to Payroll").click();
  await app.button("More actions").first().click();
  await app.page.getByRole("menuitem", { name: "Make again" }).click();
  await app.page.getByRole("dialog").getByRole("button", { name: "Make again" }).click();
  await app.page.getByText("✓ £504.27 added").waitFor();
  await app.button("Next").click();
  await expectGross("£3,004.27", "£3,634.71", "£3,634.71");
  expect(await checks.count()).toBe(0);
});

test("somebody without a tax code is corrected from the review, and then added", async () => {
  const { companyId, ids } = await companyWith(desktop, [ANN, { ...ANN, firstName: "Bea" }]);
  const _id = new Types.ObjectId(ids[1]);
  await inDatabase(desktop.system, () =>
    Employees.collection.updateOne({ _id }, { $set: { taxCode: "" } }),
  );
  const app = await openDetails(companyId);
  await app.button("Next").click();
  await app.button("Edit employee").click();
  await expect
    .poll(() => app.field("Tax code").evaluate((field) => field === document.activeElement))
    .toBe(true);
  await app.enter({ "Tax code": "1257L" });
  await app.button("Finish").click();
  await app.button("Add 1 person").click();
  expect((await figuresOf(app, "Bea Reed"))[0]).toBe("£3,000.00");
});

test("once everybody is paid ahead, the next payday is one click away, but not beside a rejected run", async () => {
  const client = await companyWith(desktop, [{ ...ANN, fixedSalary: 30_000 }]);
  const pay = async (payday: string) =>
    sendPayRun(client, await createPayRun(client, payday, await workOut(client, payday)));
  await pay("2026-10-28");
  const path = `/payroll/${client.companyId}/new`;
  const app = await desktop.open(path, { today: "2026-10-30" });
  await app.enter({ "Payment date": "30/10/2026" });
  await app.button("Use 28/11/2026").click();
  await app.button("Select all").click();
  await expect.poll(() => app.button("Next").isEnabled()).toBe(true);

  desktop.system.hmrc.next({ errors: [{ number: "7829", text: "The address is incomplete" }] });
  await pay("2026-11-28");
  await app.goto("/");
  await app.goto(path);
  await app.enter({ "Payment date": "30/10/2026" });
  await app.page.getByText("Nobody can have an ordinary payment on 30/10/2026").waitFor();
  expect(await app.button(/^Use /u).count()).toBe(0);
});

test("a run may have been sent if no answer comes, and trying again sends it once", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await openDetails(companyId, [/ERR_FAILED POST .*submit/u, /^409 POST .*submit/u]);
  await app.button("Next").click();
  const loseAnswer = (route: Route) => route.fetch().then(() => route.abort());
  await app.page.route("**/submit", loseAnswer, { times: 1 });
  await app.button("Send to HMRC").click();
  await app.button("Save and send").click();
  await app.page.getByRole("dialog", { name: "Saved, and maybe sent" }).waitFor();
  await app.button("Try again").click();
  await app.page.getByRole("dialog", { name: "The pay run is on its way to HMRC" }).waitFor();
  expect(await app.button("Try again").count()).toBe(0);
});

test("a run that may have been saved isn't called unsaved when the user leaves", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await openDetails(companyId, [/ERR_FAILED POST .*multi/u]);
  await app.button("Next").click();
  await app.page.route("**/multi", (route) => route.fetch().then(() => route.abort()), {
    times: 1,
  });
  await app.button("Send to HMRC").click();
  await app.button("Save and send").click();
  await app.page.getByText("No answer, so the run may have been saved").waitFor();
  await app.button("Back to the pay run").click();
  await app.page.getByRole("link", { name: "Dashboard" }).click();
  const question = app.page.getByRole("dialog", { name: "Leave this pay run?" });
  expect(await question.textContent()).toContain("If it wasn't saved, what you have entered");
});

test("a client that has moved to another agent meanwhile is named as the reason, and nothing is sent", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await openDetails(companyId, [/^403 /u]);
  await app.enter({ "Bonus, Ann Reed": "500" });
  await app.button("Next").click();
  const agentId = new Types.ObjectId();
  await inDatabase(desktop.system, () => Companies.updateOne({ _id: companyId }, { agentId }));
  await app.button("Send to HMRC").click();
  await app.toast("You no longer look after this client. This pay run wasn't sent");
  expect(await app.button("Save and send").count()).toBe(0);
  // What was entered can still be read.
  await app.button("Back").click();
  expect(await app.field("Bonus, Ann Reed").inputValue()).toBe("500.00");
});

test("a session that ends by itself leads back to the typed run, and a sign-out doesn't", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await openDetails(companyId, [/^401 /u]);
  const signIn = async () => {
    await app.enter({ "Email address": LOGIN.email, Password: LOGIN.password });
    await app.button("Sign in").click();
    await app.button(/^Account/u).waitFor();
  };
  await app.enter({ "Bonus, Ann Reed": "500" });
  // The planned holidays of the new payday are read.
  await app.endSession("**/planned", () => app.enter({ "Payment date": "27/10/2026" }));
  await signIn();
  expect(app.path()).toBe(`/payroll/${companyId}/new`);
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,500.00");
  expect(await app.field("Payment date").inputValue()).toBe("27/10/2026");

  await app.button(/^Account/u).click();
  await app.page.getByRole("menuitem", { name: "Sign out" }).click();
  await signIn();
  expect(app.path()).toBe("/");
});

test("a look at the guide keeps the typed run, and whoever doesn't go back to it is asked", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await openDetails(companyId);
  await app.enter({ "Bonus, Ann Reed": "500" });
  await app.page.getByRole("link", { name: "Guide", exact: true }).click();
  await app.page.getByRole("searchbox").fill("student loan");
  await app.page.getByRole("link", { name: /^Start or stop a student loan/u }).click();
  await app.page.getByRole("heading", { name: "Steps" }).waitFor();
  await app.page.getByRole("link", { name: "Companies", exact: true }).click();
  await app.button("Stay here").click();
  await app.button("Go back to it").click();
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,500.00");

  await app.page.getByRole("link", { name: "Guide", exact: true }).click();
  await app.page.getByRole("link", { name: "Companies", exact: true }).click();
  await app.button("Leave").click();
  await expect.poll(app.path).toBe("/companies");
  await app.goto(`/payroll/${companyId}/new`);
  await app.button("Next").waitFor();
  expect(await app.field("Bonus, Ann Reed").count()).toBe(0);
});

test("a missing Accounts Office reference is said in the review, stops no save, and is entered from each place", async () => {
  const { companyId, bureau } = await companyWith(desktop, [ANN]);
  const setReference = (accountOfficeReference: string | null) =>
    bureau.call("PUT", `/companies/${companyId}`, { accountOfficeReference });
  const enterReference = async () => {
    await app.button("Edit company").click();
    await app.enter({ "Accounts Office reference": "123PA00012345" });
    await app.button("Next").click();
    await app.button("Save changes").click();
  };
  await setReference(null);
  const app = await openDetails(companyId);
  await app.button("Next").click();
  const warning = app.page.getByText("Enter or correct in the company's details: Accounts Office");
  await warning.waitFor();
  await enterReference();
  await warning.waitFor({ state: "detached" });

  // A colleague empties it again, and the run is saved as it is.
  await setReference(null);
  await app.button("Send to HMRC").click();
  await app.page.getByRole("heading", { name: "Save this pay run?" }).waitFor();
  await app.button("Save").click();
  await app.page.getByText("Saved, but not sent").waitFor();
  await app.button("Go to Payroll").click();
  await enterReference();
  await app.toast("FPS is valid");
  await app.button("Send to HMRC").click();
  await app.toast("HMRC accepted the submission.");
  expect(desktop.system.hmrc.received().at(-1)?.xml).toContain("<AORef>123PA00012345<");
});

test("a run that was only to be saved isn't sent, though a colleague has entered the reference meanwhile", async () => {
  const { companyId, bureau } = await companyWith(desktop, [ANN]);
  const setReference = (accountOfficeReference: string | null) =>
    bureau.call("PUT", `/companies/${companyId}`, { accountOfficeReference });
  await setReference(null);
  const app = await openDetails(companyId);
  await app.button("Next").click();
  await app.button("Save").click();
  const question = app.page.getByRole("dialog", { name: "Save this pay run?" });
  await question.getByText("Net pay").waitFor();
  await app.settle();
  await setReference("123PA00012345");
  await question.getByRole("button", { name: "Save" }).click();
  await app.page.getByText("The run is ready, and can also be sent").waitFor();
  expect(await bureau.call("GET", `/payroll/company/${companyId}/batch`)).toMatchObject({
    data: { batches: [{ submissionStatus: "ready" }] },
  });
});

test("select all on a weekly payday names the monthly staff, and one click takes them out", async () => {
  const nic = { grossEarnings: 14_500, ptToUEL: 7_482, employeeNIC: 598.56, employerNIC: 1_757.4 };
  const opening = { lastPayDate: "2026-10-19", taxablePay: 14_500, tax: 1_500, nic };
  const weekly = {
    firstName: "Ben",
    lastName: "Ash",
    payrollType: "W1",
    fixedSalary: 26_000,
    starter: { source: "existing", opening },
  };
  const client = await companyWith(desktop, [ANN, weekly]);
  const everybody = await workOut(client, "2026-10-02");
  const monthly = everybody.filter(({ employeeId }) => employeeId === client.ids[0]);
  await sendPayRun(client, await createPayRun(client, "2026-10-02", monthly));
  const app = await openDetails(client.companyId);
  await app.button("Next").click();
  const warning = app.page.getByRole("status").filter({ hasText: "before you send" });
  await warning.getByText("Ann Reed").waitFor();
  expect(await warning.textContent()).not.toContain("Ben Ash");
  await app.button("Remove the 1 person whose payday is later").click();
  await warning.waitFor({ state: "detached" });
  expect(await app.page.getByRole("button", { name: "Ann Reed" }).count()).toBe(0);
  await sendReviewedRun(app);
});

test("the smallest window shows the net pay, and a toast covers no button of a dialog", async () => {
  const { companyId } = await companyWith(desktop, [ANN, hourly("Ben", "Ash")]);
  const path = `/payroll/${companyId}/new`;
  const app = await desktop.open(path, { viewport: SMALLEST_WINDOW, allow: [/sample/u] });
  await app.button("Import hours").click();
  await app.page.route("**/sample.csv", (route) => route.abort());
  await app.button("Sample: one row an employee").click();
  const toast = app.page.getByRole("alert").filter({ hasText: "can't be reached" });
  const covered = await toast.evaluate((element) => {
    const { top, right, bottom, left } = element.getBoundingClientRect();
    return Array.from(document.querySelectorAll("[role=dialog] button"))
      .filter((button) => {
        const box = button.getBoundingClientRect();
        return box.top < bottom && box.bottom > top && box.left < right && box.right > left;
      })
      .map(({ textContent }) => textContent);
  });
  expect(covered).toEqual([]);
  await app.button("Cancel").click();

  await app.button("Select all").click();
  await app.button("Next").click();
  const net = app.page.getByRole("cell", { name: "£1,906.44", exact: true });
  const box = await net.boundingBox();
  expect((box?.x ?? Infinity) + (box?.width ?? 0)).toBeLessThan(SMALLEST_WINDOW.width);
});

test("a refused payment has no figures, and stops the run until it is removed", async () => {
  const { companyId } = await companyWith(desktop, [ANN, hourly("Ben", "Ash")]);
  const app = await openDetails(companyId);
  await app.button("Ben Ash").click();
  await app.page.locator("summary", { hasText: "Adjustments" }).click();
  await app.enter({ "Payroll giving": "9o00" });
  // Opening another row would hide the mistyped amount, and it would count as empty.
  await app.button("Ann Reed").click();
  await app.page.getByText("Enter an amount, like").waitFor();
  await app.enter({ "Payroll giving": "9000" });
  await app.button("Next").click();
  await app.page.getByText("Incomplete: 1 payment has no figures").waitFor();
  expect(await figuresOf(app, "Ben Ash")).toEqual(Array.from({ length: 6 }, () => "—"));
  expect(await app.button("Send to HMRC").isDisabled()).toBe(true);
  // The warnings below have the same button.
  await app.button("Go to the first").first().click();
  await app.button("Remove Ben Ash from the run").click();
  await app.button("Remove").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
});

test("sickness, a top-up and a holiday are entered from the run", async () => {
  const { companyId } = await companyWith(desktop, [ANN, hourly("Ben", "Ash")]);
  const app = await openDetails(companyId);
  const openSickPay = async () => {
    await app.button("Add pay item").click();
    await app.page.getByRole("menuitem", { name: /Sick pay/u }).click();
    await app.field("First day sick").waitFor();
  };
  await app.button("Ann Reed").click();
  await openSickPay();
  await app.enter({ "First day sick": "12/10/2026", "Last day sick": "16/10/2026" });
  // The form says what the run will pay.
  await app.page.getByText("SSP for this absence: £123.25").waitFor();
  await app.button("Save").click();
  await app.button(/^Statutory Sick Pay.*£123.25/su).waitFor();
  await openSickPay();
  await app.button("Top up to full pay").click();
  await app.button("Use this amount").click();
  await app.button("Cancel").click();
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,000.00");

  await app.button("Ben Ash").click();
  await app.button("Holiday").click();
  await app.enter({
    "First day": "04/11/2026",
    "Last day": "10/11/2026",
    "Hours in a working day": "8",
  });
  await app.button("Add to the payment").click();
  await expect.poll(() => app.field("Holiday pay").inputValue()).toBe("224.00");
  await app.button("Reduce to 144 hours").click();
  await app.button("Next").click();
  await sendReviewedRun(app);
});

test("the first sickness of part-time staff asks for their working days", async () => {
  const partTime = { hoursTotal: 97.5, hoursBand: "B", holidayDays: 16.8 };
  const { companyId } = await companyWith(desktop, [{ ...ANN, fixedSalary: 15_600, ...partTime }]);
  const app = await openDetails(companyId);
  const openSickPay = async () => {
    await app.button("Add pay item").click();
    await app.page.getByRole("menuitem", { name: /Sick pay/u }).click();
    await app.field("First day sick").waitFor();
  };
  await openSickPay();
  await app.enter({ "First day sick": "12/10/2026", "Last day sick": "14/10/2026" });
  await app.button("Save").click();
  await app.page.getByText("Tick at least one qualifying day.").waitFor();
  expect(await app.page.getByText("SSP for this absence").count()).toBe(0);
  for (const day of ["Mon", "Tue", "Wed"]) await app.field(day).first().check();
  await app.page.getByText("SSP for this absence: £123.25").waitFor();
  await app.button("Save").click();
  await app.button(/^Statutory Sick Pay.*£123.25/su).waitFor();
  // £1,300.00 without 3 of 14 working days.
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£1,144.68");
  await openSickPay();
  expect(await app.field("Wed").first().isChecked()).toBe(true);
  expect(await app.field("Fri").first().isChecked()).toBe(false);
});

const OFF_SICK = { absences: [{ start: "2026-10-12", end: "2026-10-16", manualAwe: 692.31 }] };
const ON_LEAVE = {
  status: true,
  relevantDate: "2026-11-20",
  startDate: "2026-10-19",
  totalWeeks: 39,
  manualAwe: 300,
};

test.each([
  ["Sick", { statutorySickPay: OFF_SICK }, "Last day sick", "14/10/2026"],
  ["Maternity", { statutoryMaternityPay: ON_LEAVE }, "Average weekly earnings", "400"],
])(
  "a top-up beside %s pay is paid by the blue button, and follows a change of the record",
  async (kind, record, field, text) => {
    const { companyId, bureau, ids } = await companyWith(desktop, [ANN]);
    await bureau.call("PUT", `/employees/${ids[0]}/statutory-${kind.toLowerCase()}-pay`, record);
    const app = await openDetails(companyId);
    const form = app.page.getByRole("dialog").last();
    const gross = async () => (await figuresOf(app, "Ann Reed"))[0];
    async function openForm() {
      await app.button("Add pay item").click();
      await app.page.getByRole("menuitem", { name: new RegExp(`^${kind} pay`, "u") }).click();
      await app.field(field).waitFor();
    }
    await openForm();
    await app.button("Top up to full pay").click();
    await app.page.keyboard.press("Escape");
    await app.button("Keep editing").click();
    await app.button("Save").click();
    await form.waitFor({ state: "detached" });
    expect(await gross()).toBe("£3,000.00");

    await openForm();
    await app.enter({ [field]: text });
    await app.button("Save").click();
    await app.page.getByText("Check the amount below").waitFor();
    await app.button("Save").click();
    await form.waitFor({ state: "detached" });
    expect(await gross()).toBe("£3,000.00");
  },
);

test("company sick pay outlives the end of SSP, and needs no absence", async () => {
  const { companyId, bureau, ids } = await companyWith(desktop, [ANN]);
  const record = { statutorySickPay: OFF_SICK };
  await bureau.call("PUT", `/employees/${ids[0]}/statutory-sick-pay`, record);
  const app = await openDetails(companyId);
  const form = app.page.getByRole("dialog");
  async function enterSickPay(amount: string) {
    await app.button("Add pay item").click();
    await app.page.getByRole("menuitem", { name: /^Sick pay/u }).click();
    await form.waitFor();
    await app.enter({ "Company sick pay": amount });
  }
  await enterSickPay("200");
  for (const close of ["Cancel", "Close"]) {
    await app.button(close).click();
    await app.button("Keep editing").click();
  }
  await app.button("End SSP").click();
  await app.button("End SSP").click();
  await app.page.getByText("Check the amount below").waitFor();
  await app.button("Save").click();
  await form.waitFor({ state: "detached" });
  expect((await figuresOf(app, "Ann Reed"))[0]).toBe("£3,200.00");
  await enterSickPay("");
  await app.button("Save").click();
  await form.waitFor({ state: "detached" });
  expect((await figuresOf(app, "Ann Reed"))[0]).toBe("£3,000.00");
});

test("text that can't be used stays and stops the run, whatever would hide it", async () => {
  const { companyId } = await companyWith(desktop, [ANN, hourly("Ben", "Ash")]);
  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.page.getByRole("checkbox", { name: /Ann Reed/u }).check();
  await app.enter({ "Payment date": "30/11/26" });
  await app.field("Payment date").press("Enter");
  await app.page.getByText("Enter a real date").waitFor();
  await app.enter({ "Payment date": "30/10/1999" });
  await app.button("Next").click();
  await app.page.getByText(/^Enter a date from/u).waitFor();
  expect(await app.field("Payment date").inputValue()).toBe("30/10/1999");
  await app.enter({ "Payment date": "31/10/2026" });
  await app.page.getByText("No bank pays on that day, so pay people by 30/10/2026.").waitFor();
  await app.enter({ "Payment date": "30/10/2026" });
  await app.button("Next").click();

  await app.page.locator("summary", { hasText: "Adjustments" }).click();
  await app.enter({ "Payroll giving": "1o" });
  await app.choose("Add an employee", "Ben Ash");
  await app.page.getByText("Enter an amount, like").waitFor();
  await app.enter({ "Payroll giving": "10" });
  await app.choose("Add an employee", "Ben Ash");
  await app.field("Hours, Ben Ash").waitFor();
});

test("the window of a single payment asks before its Close button drops what was typed", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await desktop.open(`/employees/${companyId}`);
  await openQuickRun(app, "Ann Reed");
  await app.enter({ "Bonus, Ann Reed": "500" });
  await app.button("Close").click();
  await app.button("Keep editing").click();
  expect(await app.field("Bonus, Ann Reed").inputValue()).toBe("500.00");
});

test("after a bonus alone, the wizard names who has had no salary, and an extra payment pays it", async () => {
  const client = await companyWith(desktop, [ANN]);
  const today = desktop.system.today();
  const bonus = await workOut(client, today, () => ({
    salaryDetails: { salaryType: "fixed", fixedSalary: 0 },
    additionalFields: { bonus: 500 },
  }));
  await sendPayRun(client, await createPayRun(client, today, bonus));
  const app = await desktop.open(`/payroll/${client.companyId}/new`);
  expect(await app.field("Ann Reed").isDisabled()).toBe(true);
  const unpaid = app.page.getByText("Paid in this pay period, but without the usual basic pay");
  await unpaid.waitFor();
  await app.page.getByText(/^Ann Reed: To pay it, tick “Extra payment”/u).waitFor();
  await app.field("Extra payment").check();
  await app.button("Next").click();
  await app.enter({ "Salary, Ann Reed": "3000" });
  await app.button("Next").click();
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,000.00");
  expect(await unpaid.count()).toBe(0);
  await sendReviewedRun(app);
});

test("HMRC's answer to another run reaches the open list of employees", async () => {
  const client = await companyWith(desktop, [ANN]);
  const today = desktop.system.today();
  const runId = await createPayRun(client, today, await workOut(client, today));
  const app = await desktop.open(`/payroll/${client.companyId}/new`);
  await app.connected();
  const unsent = app.page.getByText("Already has an unsent payroll this period");
  await unsent.waitFor();
  const payAgain = app.page.getByText("To pay people again in this one, choose Extra payment.");
  expect(await payAgain.count()).toBe(0);
  await sendPayRun(client, runId);
  await app.field("Extra payment").waitFor();
  await payAgain.waitFor();
  expect(await unsent.count()).toBe(0);
});

test("a leaver on maternity pay is named until she is ticked, or until the pay has ended", async () => {
  const { companyId, ids } = await companyWithLeaverOnLeave(desktop);
  const profile = await desktop.open(`/employee/${ids[1]}`);
  const app = await openDetails(companyId);
  await app.button("Next").click();
  const goesOn = app.page.getByText(/^Eva Reed: Statutory Maternity Pay goes on unless/u);
  await goesOn.waitFor();
  await app.button("Back").click();
  await app.button("Back").click();
  await goesOn.waitFor();
  await app.field("Eva Reed").check();
  await goesOn.waitFor({ state: "detached" });
  await app.button("Next").click();
  await app.button("Eva Reed").click();
  expect(await app.field("Regular payment").isChecked()).toBe(true);
  await app.button("Next").click();
  // 13 days at 90 % of 576.92 and 18 at the standard rate.
  await expect.poll(async () => (await figuresOf(app, "Eva Reed"))[0]).toBe("£1,463.97");

  await profile.button("Statutory pay").click();
  await profile.button(/^Statutory Maternity Pay/u).click();
  await profile.enter({ "Last day of SMP": "04/10/2026" });
  await profile.button("Save").click();
  await profile.toast("pay saved");
  await profile.goto(`/payroll/${companyId}/new`);
  await profile.field("Eva Reed").waitFor();
  expect(await profile.page.getByText("Leave pay goes on after leaving").count()).toBe(0);
});

test("a director without an NI method is asked about once, and Enter goes on to the next page", async () => {
  const staff = Array.from({ length: 25 }, (_, index) =>
    hourly("Ben", `Ash${String.fromCodePoint(97 + index)}`),
  );
  const { companyId } = await companyWith(desktop, [...staff, { ...ANN, jobTitle: "Director" }]);
  const app = await openDetails(companyId);
  await app.button(/^Skip/u).click();
  await app.field("Hours, Ben Ashy").press("Enter");
  await app.field("Salary, Ann Reed").and(app.page.locator(":focus")).waitFor();
  await app.page.keyboard.type("1234");
  expect(await app.field("Salary, Ann Reed").inputValue()).toBe("1234");

  // The payment is refused until then, and what was typed stays.
  await app.button("Director settings").click();
  await app.page.getByRole("radio", { name: "Annual method" }).check();
  await app.enter({ "Appointed on": "01/09/2021" });
  await app.button("Save").click();
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£1,234.00");
});

test("the quick window opens on one employee's payment, and Escape closes the topmost dialog only", async () => {
  const { companyId } = await companyWith(desktop, [ANN]);
  const app = await desktop.open(`/employees/${companyId}`);
  await openQuickRun(app, "Ann Reed");
  await app.enter({ "Bonus, Ann Reed": "50" });
  await app.button("Back").click();
  await app.page.getByRole("heading", { name: "Go back to the employees?" }).waitFor();
  await app.button("Cancel").click();
  await app.button("Next").click();
  await app.button("Send to HMRC").click();
  // It can be answered once the records have been read.
  await app.button("Save and send").click({ trial: true });
  await app.page.keyboard.press("Escape");
  await expect.poll(async () => (await figuresOf(app, "Ann Reed"))[0]).toBe("£3,050.00");
  await sendReviewedRun(app);
  await app.button("Go to Payroll").click();
  await expect.poll(app.path).toBe(`/payroll/${companyId}`);
});

test("maternity leave, irregular dates, a final payment and a late reason all reach the stored run", async () => {
  const { companyId, bureau, ids } = await companyWith(desktop, [
    ANN,
    { ...hourly("Ben", "Ash"), payrollType: "IR" },
    { firstName: "Cal", lastName: "Birch" },
  ]);
  await bureau.call("PUT", `/employees/${ids[2]}/mark-leaver`, {
    dateOfLeaving: "2026-10-30",
    reasonForLeaving: "RES",
  });
  const app = await openDetails(companyId);
  await app.enter({ "Payment date": "23/10/2026" });
  await app.choose("Late-reporting reason for everybody", /^G/u);

  await app.button("Ann Reed").click();
  await app.button("Add pay item").click();
  await app.page.getByRole("menuitem", { name: /Maternity pay/u }).click();
  await app.enter({
    "Date the baby is due": "20/11/2026",
    "First day of SMP": "30/10/2026",
    "Average weekly earnings": "700",
  });
  await app.button("Save").click();
  await app.button(/^Statutory Maternity Pay/u).waitFor();
  // For the days before the leave.
  await app.enter({ "Salary, Ann Reed": "2500" });
  await app.button("Ben Ash").click();
  await app.enter({ From: "10/10/2026", To: "23/10/2026" });
  await app.enter({ "Overtime, Ben Ash": "96" });
  await app.enter({ "Overtime hours, Ben Ash": "6,5" });
  await app.button("Cal Birch").click();
  await app.field(/^This is the final payment/u).check();
  await app.button("Next").click();
  await sendReviewedRun(app);

  const path = `/payroll/company/${companyId}/batch`;
  const { data } = await bureau.call<Answer<typeof payrollApi.listRuns>>("GET", path);
  const run = await bureau.call<Answer<typeof payrollApi.getRun>>(
    "GET",
    `${path}/${data.batches[0]?._id}`,
  );
  const payrollOf = (index: number) =>
    run.data.payrolls.find(({ employee }) => employee?._id === ids[index]);
  expect(payrollOf(0)).toMatchObject({
    salary: 2500,
    payment: { lateReason: "G", smpPeriod: 630 },
  });
  expect(payrollOf(1)?.payment).toMatchObject({ earningsPeriod: { days: 14 }, overtimeHours: 6.5 });
  expect(payrollOf(2)?.leavingDetails).toBeDefined();
});

test("closed-year arrears, a payment after leaving and a missed period are paid in one run", async () => {
  const client = await companyWith(desktop, [
    ANN,
    { firstName: "Ben", lastName: "Ash" },
    { firstName: "Cal", lastName: "Birch" },
  ]);
  const { companyId, bureau, ids } = client;
  async function payOnly(index: number, day: string) {
    const entries = (await workOut(client, day)).filter((one) => one.employeeId === ids[index]);
    await sendPayRun(client, await createPayRun(client, day, entries));
  }
  await payOnly(0, "2026-03-27");
  await payOnly(2, "2026-08-28");
  await bureau.call("PUT", `/employees/${ids[1]}/mark-leaver`, {
    dateOfLeaving: "2026-09-30",
    reasonForLeaving: "RES",
  });
  await payOnly(1, "2026-09-30");

  const app = await desktop.open(`/payroll/${companyId}/new`);
  await app.button("Select all").click();
  await app.field("Ben Ash").check();
  await app.button("Next").click();
  await app.button("Ann Reed").click();
  await app.button("Add arrears of the closed tax year 2025/26").click();
  await app.enter({ "Amount of the arrears": "400" });
  await app.page.getByText(/at the 2025\/26 rates with code 1257L/u).waitFor();
  await app.enter({ "Bonus, Ben Ash": "300" });
  await app.button("Cal Birch").click();
  await app.page.getByRole("radio", { name: /Also the missed period/u }).check();
  await app.button("Next").click();
  // A payment after leaving is taxed on code 0T, without an allowance.
  await expect
    .poll(async () => (await figuresOf(app, "Ben Ash")).slice(0, 2))
    .toEqual(["£300.00", "£60.00"]);
  expect((await figuresOf(app, "Cal Birch"))[0]).toBe("£5,000.00");
  await app.page.getByText(/^The tax on arrears of 2025\/26 .* by 22 April 2026\.$/u).waitFor();
  await sendReviewedRun(app);

  const run = () =>
    desktop.system.hmrc.received().find(({ xml }) => xml.includes("<PmtAfterLeaving>"));
  await expect.poll(() => run()?.xml ?? "").toContain("<PeriodsCovered>2<");
  const { data } = await bureau.call<Answer<typeof payrollApi.listRuns>>(
    "GET",
    `/payroll/company/${companyId}/batch`,
  );
  expect(data.batches.filter(({ closedYearCorrection }) => closedYearCorrection)).toHaveLength(1);
});

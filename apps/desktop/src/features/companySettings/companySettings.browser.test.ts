/*
 * Runs the company settings in the desktop app against a demo system, from the click to its effect
 * on payroll IDs, pay, leave years and submissions. Most tests call openCompany for a fresh
 * company with one employee, so what one test saves doesn't disturb another. They then work the
 * dialog through its visible labels and check the result on the page or through the API. The last
 * test signs in as a team member and looks at an existing company instead.
 */
import type { HolidaySummary } from "@quorvex/contracts/holiday";
import { addCompany, addEmployee, type Client, payrollRows, type Person } from "@quorvex/demo";
import { expect, test } from "vitest";
import { personOf } from "../../../test/accounts.ts";
import { openSettings, openSettingsTab, type SettingsTab } from "../../../test/companies.ts";
import { setUpDesktop } from "../../../test/desktop.ts";
import { radio } from "../../../test/employeeForms.ts";
import { reviewPayOf, sendReviewedRun } from "../../../test/payRun.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

/**
 * Waits for the first match, since the same text may stand in several places and a locator with
 * several matches would be refused.
 */
const seen = (app: ClientWindow, text: string | RegExp) =>
  app.page.getByText(text).first().waitFor();

let companies = 0;

/** A new company that employs Ann Reed, with its settings open. */
async function openCompany(tab: SettingsTab, details: Person["form"] = {}, allow: RegExp[] = []) {
  // The counter keeps names and PAYE references apart: the first company is "Settings 1 Ltd" with
  // ST1, the second "Settings 2 Ltd" with ST2.
  companies += 1;
  const companyName = `Settings ${companies} Ltd`;
  const { api } = await desktop.session();
  const client = await addCompany(api, { companyName, payeReference2: `ST${companies}` });
  // The details come last, so a test can override Ann's name or add fields such as a payroll ID.
  const ann = personOf(companies, { firstName: "Ann", lastName: "Reed", ...details });
  const employeeId = await addEmployee(client, ann);
  // Tests that provoke a refusal pass patterns for its status here, such as 400 or 409.
  const app = await desktop.open("/companies", { allow });
  await openSettings(app, companyName, tab);
  return { app, client, companyName, employeeId, ann };
}

const payrollIdsOf = async (client: Client) =>
  (await payrollRows(client)).map(({ payrollId }) => payrollId);

test("the numbering decides the next payroll ID, and a refusal keeps the form", async () => {
  const { app, client } = await openCompany("payroll", { payrollId: "AB-007" }, [/400 P/u]);
  await app.choose("Format", "Own prefix and a number");
  await app.enter({ Prefix: "ab", "Next number": "7" });
  await app.choose("Separator", "-");
  await app.choose("Digits, at least", "3");
  // Ann holds AB-007, so the preview goes on with 008. The 7 typed as the next number plays no
  // part, because the draft preview sends the settings without it. The prefix typed as "ab" comes
  // back in capitals.
  await seen(app, "AB-008, AB-009, AB-010");
  // The next number 7 would give AB-007 again, which is Ann's, so the server refuses and the alert
  // names that ID. The typed 7 must still be there afterwards.
  await app.button("Save").click();
  await app.page
    .getByRole("alert")
    .getByText(/AB-007/u)
    .waitFor();
  expect(await app.field("Next number").inputValue()).toBe("7");

  await app.enter({ "Next number": "50" });
  await app.button("Save").click();
  await app.toast("Numbering saved.");
  await seen(app, "AB-050, AB-051, AB-052");
  // The field empties because a stored view carries no next number. The check polls, as the form
  // may update a moment after the toast.
  await expect.poll(() => app.field("Next number").inputValue()).toBe("");
  // Ben comes without an ID and in automatic mode, so the server has to number him. He must get
  // AB-050, the first ID the preview promised.
  const automatic = {
    payrollId: undefined,
    payrollIdMode: "auto",
    dateStarted: "2026-10-05",
    starter: { source: "checklist", declaration: "A" },
  };
  await addEmployee(client, personOf(50, { firstName: "Ben", lastName: "Ash", ...automatic }));
  expect(await payrollIdsOf(client)).toContain("AB-050");

  // Resetting drops the company's own settings, and the badge then names the built-in default as
  // the source.
  await app.button("Use the default").click();
  await seen(app, "Built-in default");
});

test("an unsaved setting outlives another tab, and closing the dialog asks first", async () => {
  const { app } = await openCompany("payroll");
  await app.enter({ "Next number": "7" });
  await openSettingsTab(app, "holiday");
  // This leaves a second unsaved change, in another tab than the typed number, before the test
  // returns to the first one.
  await radio(app, "On the same day for everybody").check();
  await openSettingsTab(app, "payroll");
  expect(await app.field("Next number").inputValue()).toBe("7");

  // Escape and the Close button must both lead to the question. "Keep editing" leaves the dialog
  // open with its changes, so the second way can be tried on the same dialog.
  for (const close of [
    () => app.page.keyboard.press("Escape"),
    () => app.button("Close").click(),
  ]) {
    await close();
    await app.button("Keep editing").click();
  }
  await app.button("Save").click();
  await app.toast("Numbering saved.");
  // The payroll change is saved, but the holiday tab still has its own. Choosing the original
  // option again makes it equal to the stored value, so Escape now closes the dialog without a
  // question.
  await openSettingsTab(app, "holiday");
  await radio(app, "On each employee's start date").check();
  await app.page.keyboard.press("Escape");
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
});

test("relief at source takes 80% of the contribution from the pay", async () => {
  const member = { workplacePension: "opt-in", employeeRate: 5, employerRate: 3 };
  const { app, client } = await openCompany("payroll", member);
  // A second window reviews the pay, so the settings dialog in the first one stays open between
  // the two measurements.
  const other = await desktop.open("/modules");
  async function reviewedPension() {
    // Going to the page again starts a new review, so that the second reading reflects the method
    // saved in between.
    await other.goto("/modules");
    await reviewPayOf(other, client.companyId, "Ann Reed");
    const line = other.page
      .getByRole("table")
      .locator("dt", { hasText: /pension/iu })
      .first();
    // The amount stands in the dd right after the matching dt. Dropping all but digits and dots
    // turns a text such as "£1,234.50" into 1234.5.
    return Number((await line.locator("+ dd").innerText()).replaceAll(/[^\d.]/gu, ""));
  }
  // Taken before the method is changed, as the base for the comparison. It must be above zero,
  // since 80% of nothing would match anything that is also nothing.
  const netPay = await reviewedPension();
  expect(netPay).toBeGreaterThan(0);

  expect(await app.button("Save method").isDisabled()).toBe(true);
  await radio(app, "Relief at source").check();
  await app.button("Save method").click();
  await app.toast("Relief method saved");
  // Under relief at source the employee pays 80% from net pay and the pension provider claims the
  // basic-rate 20%. A contribution of 50 would thus take 40 from the pay. Comparing to two
  // decimals allows for floating-point error.
  expect(await reviewedPension()).toBeCloseTo(netPay * 0.8, 2);
});

test("an association brings its group along and adds a person's NI earnings together", async () => {
  const { api } = await desktop.session();
  const north = await addCompany(api, { companyName: "North Ltd", payeReference2: "N1" });
  const south = await addCompany(api, { companyName: "South Ltd", payeReference2: "S1" });
  // North and South are linked before the new company comes in, so that ticking North alone can
  // show whether South follows.
  await api.call("PUT", `/companies/${north.companyId}/ni-association`, {
    companyIds: [south.companyId],
  });
  const { app, employeeId, ann } = await openCompany("association");
  // The same person now works for two companies, which is what makes adding the earnings together
  // matter.
  await addEmployee(south, ann);
  const box = (name: string) => app.page.getByRole("checkbox", { name });

  await box("North Ltd").check();
  await app.button("Save association").click();
  await app.toast("Association saved");
  // South was never ticked here. Its box can be checked only because the stored list contains it
  // and the form took that list over after the save.
  await expect.poll(() => box("South Ltd").isChecked()).toBe(true);
  // The choice equals the stored links again, so there is nothing left to save.
  await expect.poll(() => app.button("Save association").isDisabled()).toBe(true);
  await app.goto(`/employee/${employeeId}`);
  await seen(app, "NI earnings are added together");
});

test("the holiday year moves everybody's leave year, and back", async () => {
  const { app, client, employeeId } = await openCompany("holiday");
  async function leaveYearAfterSave() {
    await app.button("Save").click();
    await app.toast("Holiday year saved");
    // The leave year is read through the API, so the test sees what the setting does to Ann's
    // leave and not just what the form shows.
    const path = `/holiday/company/${client.companyId}/employees/${employeeId}/summary`;
    return (await client.bureau.call<{ data: HolidaySummary }>("GET", path)).data.leaveYear;
  }
  await radio(app, "On the same day for everybody").check();
  // The day has to be picked first: the form starts at 1 January, which offers 31, while February
  // would stop at 29. Choosing February then cuts 31 to 29.
  await app.choose("Day", "31");
  await app.choose("Month", "February");
  expect(await app.field("Day").innerText()).toBe("29");
  // 2026 isn't a leap year, so a holiday year set to start on 29 February begins on the 28th.
  expect(await leaveYearAfterSave()).toMatchObject({ basis: "company", start: "2026-02-28" });

  await radio(app, "On each employee's start date").check();
  expect(await leaveYearAfterSave()).toMatchObject({ basis: "startDate", start: "2026-09-01" });
});

test("a ceased scheme goes out with the next FPS, and can't be withdrawn after that", async () => {
  const { app, client, companyName, employeeId } = await openCompany("scheme", {}, [
    /40[09] (PUT|DELETE)/u,
  ]);
  // The dialog's confirm button has the same name as the one on the page. Waiting for the heading
  // that ends in a question mark makes sure the dialog is open, and last() then picks the button
  // inside it.
  const confirmed = async (name: string) => {
    await app.button(name).click();
    await app.page.getByRole("heading", { name: /\?$/u }).waitFor();
    await app.page.getByRole("button", { name, exact: true }).last().click();
  };
  const day = "Date the scheme ceased";
  await app.enter({ [day]: "01/01/2027" });
  await confirmed("Record as ceased");
  // A day still to come passes the form's own check, which asks only that a date is given, and is
  // refused after the confirmation. The date stays in the field for correction.
  await app.toast(/future|after today|later than today/u);
  expect(await app.field(day).inputValue()).toBe("01/01/2027");

  await app.enter({ [day]: "20/10/2026" });
  await confirmed("Record as ceased");
  // Before anything has been submitted, a record can still be made and withdrawn freely.
  await seen(app, "Ceased on 20/10/2026");
  await confirmed("Withdraw");
  await seen(app, "Scheme running");
  // The system's day has the form 2026-10-20 and the field takes 20/10/2026, so the parts are
  // reversed.
  await app.enter({ [day]: desktop.system.today().split("-").toReversed().join("/") });
  await app.choose("Reason", "Business closed");
  await confirmed("Record as ceased");
  await seen(app, /^Ceased on/u);

  // Ann leaves on the day the scheme ceases, and her pay is then reviewed and sent so that a
  // submission goes out.
  const leaving = { dateOfLeaving: desktop.system.today() };
  await client.bureau.call("PUT", `/employees/${employeeId}/mark-leaver`, leaving);
  await reviewPayOf(app, client.companyId, "Ann Reed");
  await sendReviewedRun(app);
  // The submission arrives some time after the run is sent, so the last message received is polled
  // for up to a minute. It must carry the same day as the record.
  await expect
    .poll(() => desktop.system.hmrc.received().at(-1)?.xml, { timeout: 60_000 })
    .toContain(`<DateSchemeCeased>${desktop.system.today()}<`);

  await app.goto("/companies");
  await openSettings(app, companyName, "scheme");
  // The page was opened afresh, so the record comes from the server. The withdrawal is now
  // refused, and the badge must still say ceased because a failed write leaves the saved copy
  // alone.
  await confirmed("Withdraw");
  await app.toast("the record can no longer be changed or removed");
  await seen(app, /^Ceased on/u);
});

test("a team member reads the owner's settings, and may still record a ceased scheme", async () => {
  const app = await desktop.open("/companies", { as: "member" });
  async function expectReadOnly(setting: string) {
    // Waiting for the note comes first because it shows that the card has loaded. Counting buttons
    // earlier would find none on an empty card and prove nothing.
    await seen(app, `Only the account owner can change the ${setting}.`);
    expect(await app.button(/^Save/u).count()).toBe(0);
    const enabled = app.page.getByRole("dialog").getByRole("radio", { disabled: false });
    expect(await enabled.count()).toBe(0);
  }
  await openSettings(app, "Pennine Joinery Ltd", "payroll");
  // The payroll tab holds two settings, each with its own note. The checks for buttons and radios
  // look at more than one card, so neither card may offer a way to edit.
  await expectReadOnly("relief method");
  await expectReadOnly("numbering");
  await openSettingsTab(app, "association");
  await expectReadOnly("association");
  await openSettingsTab(app, "holiday");
  await expectReadOnly("holiday year");
  await openSettingsTab(app, "scheme");
  // The scheme form has no ownership check, so its button is enabled for a member too.
  expect(await app.button("Record as ceased").isEnabled()).toBe(true);
});

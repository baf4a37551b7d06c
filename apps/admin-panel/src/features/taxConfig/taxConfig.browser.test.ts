/*
 * Drives the tax year pages in a real browser against running APIs and checks the outcome both on
 * screen and through the API. The first test follows a year from clone to publish and on to a pay
 * run. The others cover a document that the payroll would ignore, changes to an active year with
 * corrected schema versions, and an id that doesn't exist. Steps within a test build on each
 * other, including which tab the editor was left on.
 */
import { addCompany, addEmployee, createPayRun, staffOf, workOut } from "@quorvex/demo";
import { SUPPORTED_TAX_YEARS, taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";
import type { Tab } from "../../../test/tab.ts";

const panel = setUpPanel();
/**
 * Falls in tax year 26-27, the year that the first test replaces, so the changed rates apply to
 * it.
 */
const PAYDAY = "2026-10-28";

const openTab = (tab: Tab, name: string) => tab.page.getByRole("tab", { name }).click();

test("a year is cloned, changed and published, and the main API pays by it", async () => {
  const client = await addCompany((await panel.system.signIn()).api, {
    companyName: "Rates Ltd",
    payeReference2: "RT1",
  });
  const [, person] = staffOf(2026);
  await addEmployee(client, { form: { ...person?.form, email: "rates@example.com" } });
  // Kept from before the change, to show later that the same payday gives other figures and that
  // these are no longer accepted.
  const byOldRates = await workOut(client, PAYDAY);

  const tab = await panel.open("/tax-years");
  await tab.button("New tax year").click();
  // The form should suggest the year after the newest supported one.
  const next = taxYearFromStart(Math.max(...SUPPORTED_TAX_YEARS) + 1);
  expect(await tab.field("New year").inputValue()).toBe(next.label);
  await tab.choose("Copy from", "26-27");
  // Overwrites the suggestion with a year that already has an active document, so the preview
  // compares the two and says "replacing".
  await tab.enter({ "New year": "26-27" });
  await tab.button("Create draft").click();
  await openTab(tab, "NIC");

  // The field is emptied and its tab left. The save must then name the field by its full path and
  // reopen its tab, which is why the fill after the error needs no openTab.
  await tab.field("Primary Threshold").fill("");
  await openTab(tab, "Pension");
  await tab.button("Save").click();
  await tab.sees("Enter a number for NIC › Employee › Primary Threshold.");
  // The thousands separator is accepted; the table of changes below shows 13000.
  await tab.field("Primary Threshold").fill("13,000");
  await openTab(tab, "Student Loan");
  await tab.field("Rate").clear();
  // Typed key by key, so that the input has to cope with unfinished numbers such as "0." on the
  // way.
  await tab.field("Rate").pressSequentially("0.085");
  await tab.button("Save").click();
  await tab.sees("Saved.");

  await tab.button("Publish…").click();
  await tab.sees("replacing the live config for this year");
  // Takes the cells of all body rows as one flat list, four to a change. Comparing the whole list
  // proves that nothing else differs from the baseline.
  const changes = tab.page.getByRole("table", { name: "Changes" }).locator("tbody tr > *");
  await expect
    .poll(() => changes.allTextContents())
    .toEqual(
      [
        ["nic.employee.primaryThreshold", "12570", "13000", "changed"],
        ["studentLoan.rate", "0.09", "0.085", "changed"],
      ].flat(),
    );
  await tab.row("£1,360.00").waitFor();
  await tab.button("Publish").click();
  await tab.row("Cloned from 26-27").getByText("active").waitFor();
  await tab.menu("Audit Log");
  // Newest first. The single update shows that the save with the empty threshold stored nothing.
  await expect
    .poll(() => tab.row("TaxYearConfig").locator("td:nth-child(3)").allTextContents())
    .toEqual(["publish", "update", "clone"]);

  // The panel asks the main API every 30 seconds.
  await tab.page.close();
  await panel.system.restart();
  const byNewRates = await workOut(client, PAYDAY);
  expect(byNewRates).not.toEqual(byOldRates);
  // The server refuses a pay run whose figures differ from its own, so the old result fails here
  // and the new one passes below.
  await expect(createPayRun(client, PAYDAY, byOldRates)).rejects.toThrow(/MISMATCH/u);
  await expect(createPayRun(client, PAYDAY, byNewRates)).resolves.toBeTypeOf("string");
});

test("the editor and the dialog say when the payroll would ignore a document", async () => {
  const { id } = await panel.admins.call("POST", "/tax-years/clone", {
    sourceYear: "25-26",
    newYear: "24-25",
  });
  // The first save below is meant to be refused, so its 400 answer is allowed.
  const tab = await panel.open(`/tax-years/${id}`, { allow: [/400 PUT/u] });
  await openTab(tab, "Student Loan");
  // Entered as 9 where a fraction such as 0.09 is stored elsewhere. It can be saved, but the
  // payroll won't accept it.
  await tab.enter({ Rate: "9" });
  await openTab(tab, "RTI / FPS");
  // An emptied version number is held as 0. The editor marks it, and the server refuses the save.
  await tab.enter({ "RTI Namespace Version": "", "Effective From": "06/04/2024" });
  // Leaves the tab with the wrong field, so the message seen after the save proves that the editor
  // went back to it.
  await openTab(tab, "NIC");
  await tab.button("Save").click();
  await tab.sees("Validation failed");
  await tab.sees("Enter 1 or more.");
  await tab.enter({ "RTI Namespace Version": "1" });
  await tab.button("Save").click();
  await tab.sees("The payroll won't use this document");
  // A day typed as 06/04/2024 is stored as midnight UTC of that day.
  expect((await panel.admins.call("GET", `/tax-years/${id}`)).effectiveFrom).toBe(
    "2024-04-06T00:00:00.000Z",
  );
  await tab.button("Publish…").click();
  // The dialog repeats the warning and names the value that is refused.
  await tab.page.getByRole("dialog").getByRole("alert").getByText("studentLoan.rate").waitFor();
});

test("an active year shows what a save changes, and its schema versions are put right", async () => {
  const years: { id: string; taxYear: string }[] = await panel.admins.call(
    "GET",
    "/tax-years?status=active",
  );
  const id = years.find(({ taxYear }) => taxYear === "27-28")?.id;
  const tab = await panel.open(`/tax-years/${id}`);
  await openTab(tab, "Statutory Pay");
  await tab.sees("Provisional: not published by HMRC yet.");
  await tab.enter({ "Weekly Standard Rate": "1943.2" });
  // dispatchEvent returns false when a listener prevents the default, which is how a page asks the
  // browser to warn about unsaved changes.
  const mayReload = await tab.page.evaluate(() =>
    window.dispatchEvent(new Event("beforeunload", { cancelable: true })),
  );
  expect(mayReload).toBe(false);
  await tab.button("Save").click();
  const dialog = tab.page.getByRole("dialog");
  await dialog.getByRole("row").getByText("1943.2", { exact: true }).waitFor();
  await dialog.getByRole("button", { name: "Cancel" }).click();
  // Cancelling the dialog must leave the stored rate as it was.
  expect(
    (await panel.admins.call("GET", `/tax-years/${id}`)).statutory.weeklyStandardRate,
  ).not.toBe(1943.2);

  // The cancelled edit is still in the editor, and 200 replaces it.
  await openTab(tab, "Statutory Pay");
  await tab.enter({ "Weekly Standard Rate": "200" });
  await openTab(tab, "RTI / FPS");
  // Sets a version that this year's schema doesn't have, so the dialog announces the right one.
  await tab.enter({ "RTI Namespace Version": "1" });
  await tab.button("Save").click();
  await dialog.getByText("needs RTI Namespace Version 2 and FPS Schema Version v2").waitFor();
  await dialog.getByRole("button", { name: "Save and use" }).click();
  await tab.sees("Saved.");
  // The field shows the corrected 2 without a reload, because the editor takes up the answer to
  // the save.
  expect(await tab.field("RTI Namespace Version").inputValue()).toBe("2");
  const stored = await panel.admins.call("GET", `/tax-years/${id}`);
  expect(stored).toMatchObject({
    statutory: { weeklyStandardRate: 200 },
    rtiNamespaceVersion: 2,
  });

  // The copy brings along versions that don't fit 27-28, so publishing has to correct them too.
  const copied = { sourceYear: "26-27", newYear: "27-28" };
  const draft = await panel.admins.call("POST", "/tax-years/clone", copied);
  await tab.goto(`/tax-years/${draft.id}`);
  await tab.button("Publish…").click();
  await dialog.getByText("The RTI versions will be put right").waitFor();
  await dialog.getByRole("button", { name: "Publish" }).click();
  // A successful publish leads back to the list.
  await expect.poll(() => tab.path()).toBe("/tax-years");
  const published = await panel.admins.call("GET", `/tax-years/${draft.id}`);
  expect(published).toMatchObject({ status: "active", rtiNamespaceVersion: 2 });
});

test("a document that can't be loaded says why", async () => {
  // No document has this id, so the 404 is expected and allowed.
  const tab = await panel.open(`/tax-years/${"a".repeat(24)}`, { allow: [/404 GET/u] });
  await tab.sees("Tax year config not found");
  // Back must work although no document was loaded.
  await tab.button("Back").click();
  await expect.poll(() => tab.path()).toBe("/tax-years");
});

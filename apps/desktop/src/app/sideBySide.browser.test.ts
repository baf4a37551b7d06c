/** Two people edit the same record at the same time, and both keep what they changed. */
import type { DocumentSummary, DocumentView } from "@quorvex/contracts/api/documents";
import type { NumberingView } from "@quorvex/contracts/api/payrollIds";
import type { EventView } from "@quorvex/contracts/calendarEvent";
import { addCompany, addEmployee, type Person } from "@quorvex/demo";
import { expect, test } from "vitest";
import { personOf } from "../../test/accounts.ts";
import { cardOf, menuItem, openCardMenu, openSettings } from "../../test/companies.ts";
import { setUpDesktop } from "../../test/desktop.ts";
import { editorOf } from "../../test/documentEditor.ts";
import type { ClientWindow } from "../../test/window.ts";
import type { CompanyRecord } from "../features/companies/companyFields.ts";
import type { Profile } from "../features/employeeProfile/profile.ts";

const desktop = setUpDesktop();
/**
 * The benefits and sick pay tests wait for this as text on the page. The document test uses it as
 * the name of a dialog, so a change of the wording breaks all three.
 */
const CHANGED = "Somebody has changed this meanwhile";

/**
 * Counts the clients made so far in this file. newClient raises it, and openProfileTwice reads it
 * afterwards to make its person.
 */
let companies = 0;

/**
 * Each call gives a company of its own: the first is "Side 1 Ltd" with the reference SB1, the
 * second "Side 2 Ltd" with SB2. The tests find a company's card by its name, so two clients of one
 * name would be mistaken for each other.
 */
async function newClient() {
  companies += 1;
  const companyName = `Side ${companies} Ltd`;
  const { api } = await desktop.session();
  return addCompany(api, { companyName, payeReference2: `SB${companies}` });
}

/**
 * Asks the API and not a window, so an expectation built on it checks what was stored, whatever
 * either window happens to show. It takes the answer out of its `data` envelope.
 */
async function read<Data>(path: string): Promise<Data> {
  return (await (await desktop.session()).api.call<{ data: Data }>("GET", path)).data;
}

/** Both have the page open before either of them changes anything. */
function openTwice(path: string, allow: RegExp[] = []): Promise<[ClientWindow, ClientWindow]> {
  // Resolves when both windows are open. Both get the same `allow` patterns, because either one
  // may be the window whose save meets a conflict.
  return Promise.all([desktop.open(path, { allow }), desktop.open(path, { allow })]);
}

/**
 * Makes a new client with one employee, and opens that employee's profile in two windows at the
 * same tab. `details` is spread after the name, so a test can add fields or replace the name.
 */
async function openProfileTwice(tab: string, details: Person["form"] = {}) {
  const client = await newClient();
  // This has to follow newClient: `companies` already holds the number of the client just made,
  // and the person gets the same number.
  const id = await addEmployee(
    client,
    personOf(companies, { firstName: "Ivy", lastName: "Stone", ...details }),
  );
  const windows = await openTwice(`/employee/${id}`, [/409 PUT/u]);
  for (const { page } of windows) {
    await page.getByRole("tab", { name: tab }).click();
  }
  // A function and not a value, so each call reads the employee again after the latest save.
  const stored = async () => (await read<Profile>(`/employees/${id}`)).employee;
  return { id, windows, stored };
}

// Goes through three ways to edit: the dialog with several steps, single fields on the details
// page, and the reference, which is stored in two fields but edited as one.
test("a company", async () => {
  const { companyId } = await newClient();
  // The name is optional in the record's type, hence the default. The card is looked up by it
  // below.
  const { companyName = "" } = await read<CompanyRecord>(`/companies/${companyId}`);
  const [mine, theirs] = await openTwice("/companies");
  // Both dialogs are open and one step in before either saves, so each holds the company as it was
  // at the start.
  for (const app of [mine, theirs]) {
    await openCardMenu(app, companyName);
    await menuItem(app, "Edit").click();
    await app.button("Next").click();
  }
  // Theirs changes only the employer reference, and the wait for the card makes sure that it is
  // stored before mine goes on.
  await theirs.enter({ "Employer reference": "CORRECT1" });
  await theirs.button("Next").click();
  await theirs.button("Save changes").click();
  await cardOf(theirs, companyName).getByText("CORRECT1").waitFor();

  // Mine passes the step with the reference without touching it. Its form was opened with the old
  // SB reference, and it changes nothing but the city.
  await mine.button("Next").click();
  await mine.enter({ City: "Otley" });
  await mine.button("Save changes").click();
  await cardOf(mine, companyName).getByText("Otley").waitFor();
  // CORRECT1 has to survive mine's later save. If the dialog sent its whole form, the old SB
  // reference would come back together with Otley.
  expect(await read(`/companies/${companyId}`)).toMatchObject({
    payeReference2: "CORRECT1",
    companyCity: "Otley",
  });

  // Mine opens the City field while it still says Otley, and leaves it open while theirs changes
  // the city to Ilkley.
  await mine.goto(`/company-details/${companyId}`);
  await mine.button(/^Edit City/u).click();
  await theirs.goto(`/company-details/${companyId}`);
  await theirs.button(/^Edit City/u).click();
  await theirs.field("City").fill("Ilkley");
  await theirs.page.keyboard.press("Enter");
  // Without this wait, mine's Enter could come before Ilkley is stored, and the check below would
  // prove nothing.
  await theirs.toast("Saved");
  // Leaving the field unchanged saves nothing.
  await mine.page.keyboard.press("Enter");
  await mine.button(/^Edit Postcode/u).click();
  await mine.field("Postcode").fill("LS21 1AA");
  await mine.page.keyboard.press("Enter");
  await mine.toast("Saved");
  // Mine's field still held Otley when Enter was pressed, so a write of it would have undone
  // Ilkley. By now the later save of the postcode has finished too.
  expect(await read(`/companies/${companyId}`)).toMatchObject({ companyCity: "Ilkley" });

  // A reference is one value: nobody's office number goes with another's reference.
  for (const [app, reference] of [
    [theirs, "456/THEIRS1"],
    [mine, "123/MINE1"],
  ] as const) {
    // Theirs saves first and mine second. Mine's page was loaded before 456/THEIRS1 existed.
    await app.button(/^Edit PAYE reference/u).click();
    await app.field("PAYE reference").fill(reference);
    await app.page.keyboard.press("Enter");
    await app.toast("Saved");
  }
  // Both halves have to come from mine's 123/MINE1. A save that sent only the half that differs
  // from the loaded page could leave a mixture such as 456/MINE1.
  expect(await read(`/companies/${companyId}`)).toMatchObject({
    payeReference1: "123",
    payeReference2: "MINE1",
  });
});

// Both change the prefix, but only theirs changes the digits. So one save meets a field that both
// have changed and a field that only the other has.
test("settings", async () => {
  const { companyId } = await newClient();
  const { companyName = "" } = await read<CompanyRecord>(`/companies/${companyId}`);
  const [mine, theirs] = await openTwice("/companies");
  // Both forms are open before the first save, so mine never sees the four digits that theirs
  // chooses.
  await openSettings(mine, companyName, "payroll");
  await openSettings(theirs, companyName, "payroll");
  await mine.choose("Format", "Own prefix and a number");
  await mine.enter({ Prefix: "AB" });
  await theirs.choose("Format", "Own prefix and a number");
  await theirs.enter({ Prefix: "CD" });
  await theirs.choose("Digits, at least", "4");
  // The order matters: mine saves last, so its prefix is the one expected to stay.
  for (const app of [theirs, mine]) {
    await app.button("Save").click();
    await app.toast("Numbering saved.");
  }
  const { own } = await read<NumberingView>(`/companies/${companyId}/payroll-id-settings`);
  // For the prefix the later save wins, AB over CD. Mine left the digits alone, so the 4 from
  // theirs stays.
  expect(own).toMatchObject({ prefix: "AB", digits: 4 });
});

// Two rates of one pension are changed from two windows, and then a pension that was off is
// switched on with a rate of zero.
test("pension settings", async () => {
  const { id, windows, stored } = await openProfileTwice("Pension", { workplacePension: "opt-in" });
  const [mine, theirs] = windows;
  // Theirs saves the employee rate before mine even opens its form, but mine's page was loaded
  // before that save and isn't reloaded.
  for (const [app, label, rate] of [
    [theirs, "Employee rate", "7"],
    [mine, "Employer rate", "4"],
  ] as const) {
    await app.button("Pension settings").click();
    await app.enter({ [label]: rate });
    await app.button("Save").click();
    await app.toast("Pension settings saved");
  }
  // Each save has to leave the other's rate alone: 7 from theirs and 4 from mine.
  expect(await stored()).toMatchObject({ employeeRate: 7, employerRate: 4 });

  // The form shows the rate of a pension that was off, and saves what it shows.
  const { api } = await desktop.session();
  // This pension isn't active but does have a rate, so the form has a 3 to show once the box is
  // ticked.
  const occupationalPension = { status: "passive", employerRate: 3 };
  await api.call("PUT", `/employees/${id}/pension-settings`, { occupationalPension });
  // The change above went straight to the API, so the window has to load the employee again. The
  // reload also means that the tab has to be chosen again.
  await mine.page.reload();
  await mine.page.getByRole("tab", { name: "Pension" }).click();
  await mine.button("Pension settings").click();
  await mine.page.getByLabel("The employer pays into an occupational pension").check();
  await mine.enter({ "Occupational employer rate": "0" });
  await mine.button("Save").click();
  await mine.toast("Pension settings saved");
  // The zero has to replace the 3. Code that took 0 for an empty field would leave the 3 in place.
  expect(await stored()).toMatchObject({ occupationalPension: { status: true, employerRate: 0 } });
});

// Here a conflict is not settled silently. The first save is refused and the list on screen takes
// in the colleague's row, so the person sees it before saving again.
test("benefits: a list shows the colleague's changes, and the next save keeps both", async () => {
  const { windows, stored } = await openProfileTwice("Benefits");
  const [mine, theirs] = windows;
  // Gives the names in their stored order, or undefined if the employee has no list of vans.
  const vans = async () => (await stored()).companyVans?.map(({ vanID }) => vanID);
  // Both open the list before there is a van in it, so mine knows nothing of the Vito when it
  // saves.
  for (const app of [mine, theirs]) {
    await app.button("Company vans").click();
  }
  await theirs.enter({ "Registration or name": "Vito", "Available from": "06/04/2026" });
  await theirs.button("Save").click();
  await theirs.toast("Saved");

  await mine.enter({ "Registration or name": "Transit", "Available from": "06/05/2026" });
  await mine.button("Save").click();
  // The notice and the Vito's own group both have to appear: mine is told of the change and also
  // shown it, with its own Transit still waiting to be saved.
  await mine.page.getByText(CHANGED).waitFor();
  await mine.page.getByRole("group", { name: "Vito" }).waitFor();
  // The refused save has stored nothing, so the Transit isn't there yet.
  expect(await vans()).toEqual(["Vito"]);
  await mine.button("Save").click();
  await mine.toast("Saved");
  // The second save keeps both vans. The saver's own row comes first and the colleague's after it,
  // which is why the order here is Transit, Vito.
  expect(await vans()).toEqual(["Transit", "Vito"]);

  // The other window still shows the list of its own save.
  await theirs.button("Company vans").click();
  // Theirs now edits a row that is already stored, from a list that lacks the Transit. This covers
  // a changed row beside an added one, where the steps above had two added rows.
  await theirs.page.getByRole("group", { name: "Vito" }).getByLabel("Zero emission").check();
  await theirs.button("Save").click();
  await theirs.page.getByText(CHANGED).waitFor();
  await theirs.button("Save").click();
  await theirs.toast("Saved");
  // The tick has gone to the Vito alone, and the Transit came along unchanged. The Vito is first
  // this time because theirs is the window that saved. An array has to match in length too, so a
  // doubled row would fail.
  expect((await stored()).companyVans).toMatchObject([
    { vanID: "Vito", zeroEmission: true },
    { vanID: "Transit", zeroEmission: false },
  ]);
});

// The same conflict as with the vans, but in the sick pay form, where each window adds one absence
// to a list that was empty when it opened.
test("absences", async () => {
  const { windows, stored } = await openProfileTwice("Details", { fixedSalary: 30_000 });
  const [mine, theirs] = windows;
  for (const app of [mine, theirs]) {
    await app.button("Statutory pay").click();
    await app.button("Statutory Sick Pay").click();
  }
  // Dates are typed with the day first: 07/09/2026 is 7 September and is stored as 2026-09-07.
  await theirs.enter({ "First day sick": "07/09/2026", "Last day sick": "11/09/2026" });
  await theirs.button("Save").click();
  await theirs.toast("Sick pay saved");
  await mine.enter({ "First day sick": "12/10/2026", "Last day sick": "16/10/2026" });
  await mine.button("Save").click();
  await mine.page.getByText(CHANGED).waitFor();
  // After the notice this form needs one step back before it can be saved again. In the list of
  // vans the second Save follows at once.
  await mine.button("Back").click();
  await mine.button("Save").click();
  await mine.toast("Sick pay saved");
  // Both absences are kept, September before October. The earlier one was also saved first, so
  // this doesn't tell an order by date from an order of saving.
  expect((await stored()).statutorySickPay?.absences).toMatchObject([
    { start: "2026-09-07" },
    { start: "2026-10-12" },
  ]);
});

// One window is enough here, because the API plays the colleague. For events and tasks the
// colleague's change lands while the dialog is open, and for the note just before it is opened.
test("notes, events and tasks: a colleague's names stay, and a note opens as it is now", async () => {
  // The three modules are switched on before anything is made or opened, since the test uses the
  // pages of all three.
  await desktop.switchOn(["note", "calendar", "task"]);
  const { api } = await desktop.session();
  // Makes a record of any of the three kinds and returns its id, which the colleague's changes
  // need later.
  const create = async (path: string, fields: object) =>
    (await api.call<{ data: { _id: string } }>("POST", path, fields)).data._id;
  const startDate = "2026-10-26T09:00:00.000Z";
  const eventId = await create("/events", { title: "Audit", startDate, attendees: ["Al", "Bo"] });
  const taskId = await create("/tasks", { title: "Audit", tags: ["tax", "old"] });
  const noteId = await create("/notes", { title: "Audit", description: "Begun" });

  // The colleague's change makes the window's PATCH meet a conflict, which the window is allowed
  // to run into here.
  const app = await desktop.open(`/calendar`, { allow: [/409 PATCH/u] });
  await app.page.getByTitle("Audit").press("Enter");
  await app.button("Edit").click();
  // Against the Al and Bo that the dialog opened with, this removes Al and adds Cy.
  await app.enter({ Attendees: "Bo, Cy" });
  // The colleague adds Di after the dialog has read the names and before it saves.
  await api.call("PATCH", `/events/${eventId}`, { attendees: ["Al", "Bo", "Di"] });
  await app.button("Save").click();
  // One Save is enough: the dialog closes by itself, without a notice to answer as with the vans.
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  const { attendees } = await read<EventView>(`/events/${eventId}`);
  // The person's own changes are applied to the colleague's list: Al, Bo, Di without Al is Bo, Di,
  // and Cy goes at the end. Saving the typed text as it stood would have lost Di.
  expect(attendees.map(({ userName }) => userName)).toEqual(["Bo", "Di", "Cy"]);

  await app.goto("/tasks");
  await app.button("Actions for Audit").click();
  await menuItem(app, "Edit").click();
  // The same rule for tags. From tax, old the person takes away "old" and adds "new".
  await app.enter({ Tags: "tax, new" });
  await api.call("PATCH", `/tasks/${taskId}`, { tags: ["tax", "old", "urgent"] });
  await app.button("Save").click();
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  // The stored list was tax, old, urgent. Without "old" and with "new" at the end it is tax,
  // urgent, new.
  expect(await read(`/tasks/${taskId}`)).toMatchObject({ tags: ["tax", "urgent", "new"] });

  await app.goto("/notes");
  // The list has to be loaded before the colleague changes the note, or the page would fetch the
  // new text anyway and the test would show nothing.
  await app.button("Actions for Audit").waitFor();
  await api.call("PATCH", `/notes/${noteId}`, { description: "Done" });
  await app.button("Actions for Audit").click();
  await menuItem(app, "Edit").click();
  await app.field("Note").waitFor();
  // The list was loaded when the note said "Begun". "Done" shows that the editor takes the note as
  // it is when it opens.
  expect(await app.field("Note").inputValue()).toBe("Done");
});

// Two texts can't be merged like lists of names, so the second person is asked. The first half
// saves a copy, and the second half replaces the other text.
test("a document: the second text becomes a copy, or replaces the first only when told to", async () => {
  await desktop.switchOn(["document"]);
  const { api } = await desktop.session();
  const { data } = await api.call<{ data: DocumentView }>("POST", "/documents", {
    title: "Offer",
    html: "<p>Terms</p>",
  });
  const path = `/documents/${data._id}`;
  // Reads the stored text again at each call, apart from what either editor shows.
  const textOf = async () => (await read<DocumentView>(path)).html;
  const [mine, theirs] = await openTwice(`/document-editor?id=${data._id}`, [/409 PUT/u]);
  // Saving takes two clicks on buttons of the same name. The first leads to a step with the title,
  // and the second, in that step, stores the document.
  async function save(app: ClientWindow) {
    await app.button("Save").click();
    // Without this wait the second click could hit the first Save button again, before the step
    // with the title is there.
    await app.field("Title").waitFor();
    await app.button("Save").click();
  }
  await editorOf(theirs).fill("<p>Their terms|</p>");
  await save(theirs);
  await theirs.toast("Document saved");
  await editorOf(mine).fill("<p>My terms|</p>");
  await save(mine);
  // Mine opened the document before theirs saved, so its save is stopped by a question.
  await mine.page.getByRole("dialog", { name: CHANGED }).waitFor();
  // While the question is open, the colleague's text is still the stored one.
  expect(await textOf()).toContain("Their terms");
  await mine.button("Save as a copy").click();
  await mine.toast("Document saved");
  // The editor closes after the copy is made. The list is read only after that.
  await editorOf(mine).content.waitFor({ state: "detached" });
  // Other documents may be in the list too, so only the titles that begin with "Offer" count.
  const copies = (await read<DocumentSummary[]>("/documents")).filter(({ title }) =>
    title.startsWith("Offer"),
  );
  // The copy has the second text and a title of its own, and the original keeps the first text.
  // The copy comes first in the list.
  expect(copies).toMatchObject([
    { title: "Offer (copy)", preview: "My terms" },
    { title: "Offer", preview: "Their terms" },
  ]);

  await mine.goto(`/document-editor?id=${data._id}`);
  // The editor has to have loaded this text before it is changed behind its back. Otherwise it
  // could open with the newer text, and there would be no conflict.
  await editorOf(mine).content.getByText("Their terms").waitFor();
  // This time the API plays the colleague, and the open editor doesn't know of the newer text.
  await api.call("PUT", path, { html: "<p>Newer terms</p>" });
  await editorOf(mine).fill("<p>Final terms|</p>");
  await save(mine);
  await mine.button("Replace the other text").click();
  await mine.toast("Document saved");
  // The newer text gives way only because the person has chosen to replace it.
  expect(await textOf()).toContain("Final terms");
});

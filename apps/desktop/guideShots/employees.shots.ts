/*
 * Describes the guide's pictures of employees, from adding and importing them to leavers and phone
 * invitations, and hands them to `takeShots`. Small helpers walk the wizards to a given step, and
 * each shot's `act` goes on from there. Shots that need two associated companies or a fresh leaver
 * build them with `addBakeries` as their `prepare`, and the others find their people by name in
 * the data already there. Step order matters, because each helper presses Next a fixed number of
 * times.
 */
import { addCompany, addEmployee } from "@quorvex/demo";
import { personOf } from "../test/accounts.ts";
import { menuItem, openSettings } from "../test/companies.ts";
import type { Desktop } from "../test/desktop.ts";
import {
  openEditWizard,
  openPageMenuItem,
  radio,
  radioCard,
  startPerson,
} from "../test/employeeForms.ts";
import { openImport } from "../test/employeeImport.ts";
import type { ClientWindow } from "../test/window.ts";
import { takeShots } from "./takeShots.ts";

const route = "/employees/:companyId";
/**
 * The rows start at the margin because leading spaces would become part of the file. The third row
 * has no "Works No", so the import meets people with and without one.
 */
const CSV = `Works No,Forename,Surname,NINO,DOB,Sex,Address,Town,Postcode,Pay Freq,Salary,Weekly Hours,Tax Code,Start Date,Locker
2001,Siân,Price,AB777001A,12/04/1990,F,8 Moor Road,Leeds,LS6 4BJ,Monthly,32000,37.5,1257L,01/09/2026,5
2002,Owen,Hughes,AB777002A,03/09/1985,M,3 Mill Lane,Otley,LS21,Monthly,28000,37.5,1257L,01/09/2026,9
,Mei,Lin,AB777003A,21/01/1998,F,14 High Street,Leeds,LS1 4AP,Monthly,30000,37.5,1257L,01/09/2026,4`;

/**
 * Shared by the add and edit wizards and the new pay run, which label this button alike.
 */
const next = (app: ClientWindow) => app.button("Next").click();
const openRowMenu = (app: ClientWindow, name: string) => app.button(`Actions for ${name}`).click();

/**
 * `startPerson` ends on the step with the start date and tax code, as "emp-accounting" shows, so
 * one Next reaches the starter step. `source` is the label of the radio to choose there, and the
 * wizard stays on that step.
 */
async function toStarterStep(app: ClientWindow, source: string) {
  await startPerson(app, { firstName: "Ada", nino: "AB123456C" });
  await next(app);
  await radio(app, source).check();
}

/**
 * The edit wizard opens one step earlier, so a single Next reaches the tax code and pay frequency.
 * The default name serves the ordinary cases, and the director's shot passes another.
 */
async function editAccounting(app: ClientWindow, name = "Tom Bailey") {
  await openEditWizard(app, name);
  await next(app);
}

/** Two associated companies. Ben works for both, and Cal is about to leave. */
async function addBakeries(desktop: Desktop) {
  const { api } = await desktop.session();
  const bakery = await addCompany(api, { companyName: "Aire Bakery Ltd", payeReference2: "AB1" });
  const cafe = await addCompany(api, { companyName: "Aire Café Ltd", payeReference2: "AB2" });
  // Ben and Dean are given an email here and Cal is not, which matters to the shot that selects
  // everyone with an email.
  const ben = personOf(1, { firstName: "Ben", lastName: "Ash", email: "ben@aire.example" });
  const cal = personOf(2, { firstName: "Cal", lastName: "Birch" });
  const dean = personOf(3, { firstName: "Dean", lastName: "Cole", email: "dean@aire.example" });
  const employeeId = await addEmployee(bakery, ben);
  const leaverId = await addEmployee(bakery, cal);
  await addEmployee(bakery, dean);
  // The second job uses the same number and name as the first, in the other company.
  await addEmployee(cafe, personOf(1, { firstName: "Ben", lastName: "Ash" }));
  const { companyId } = bakery;
  // Cal alone is marked as a leaver. Dean stays employed, so that "emp-leaver-mark" can still open
  // "Mark as leaver" for him.
  await api.call("PUT", `/employees/${leaverId}/mark-leaver`, {
    dateOfLeaving: "2026-11-06",
    reasonForLeaving: "RES",
  });
  await api.call("PUT", `/companies/${companyId}/ni-association`, { companyIds: [cafe.companyId] });
  await api.call("PUT", `/mobile-access/companies/${companyId}/settings`, { employeeApp: true });
  // The names match `:companyId` and `:employeeId` in the routes, so a shot of an employee's page
  // gets Ben's record at the bakery.
  return { params: { companyId, employeeId } };
}

/**
 * Searching first narrows the list before the leaver is ticked. The pay run is left on its first
 * step, so a caller that wants the amounts presses Next itself.
 */
async function findLeaver(app: ClientWindow) {
  await app.field("Search by name").fill("Price");
  await app.page.getByRole("checkbox", { name: "Daniel Price" }).check();
}

takeShots([
  { name: "emp-add", route, height: 560, marks: (app) => [app.button("Add employee")] },
  {
    name: "emp-accounting",
    route,
    height: 860,
    // No Next here: the fields to be marked are on the step where `startPerson` stops.
    act: (app) => startPerson(app, { firstName: "Ada", nino: "AB123456C" }),
    marks: (app) => ["Start date", "Pay frequency", "NI number", "Tax code"].map(app.field),
  },
  {
    name: "emp-starter-p45",
    route,
    height: 980,
    // The source has to be chosen first, since the fields that follow are about the P45.
    async act(app) {
      await toStarterStep(app, "P45");
      await app.enter({
        "Leaving date on the P45": "30/09/2026",
        "Tax code on the P45": "1257L",
        "Total pay to date": "15000",
        "Total tax to date": "1742",
      });
    },
    marks: (app) => [
      radioCard(app, "P45"),
      app.field("Leaving date on the P45"),
      app.field("Total pay to date"),
    ],
  },
  {
    name: "emp-starter-checklist",
    route,
    height: 980,
    // The statement is chosen after the checklist, because it answers a question of that choice.
    async act(app) {
      await toStarterStep(app, "Starter checklist");
      await radio(app, "Statement B").check();
    },
    marks: (app) => [
      radioCard(app, "Starter checklist"),
      app.page.getByRole("radiogroup", { name: "Employee's statement" }),
      radioCard(app, "No P45 or checklist"),
    ],
  },
  {
    name: "emp-terms",
    route,
    // The starter step is answered in full before Next leads on to pay. There the pay type goes
    // before the annual salary, which belongs to "Fixed salary". `/^D/u` finds the band by its
    // letter, whatever the rest of its label says.
    async act(app) {
      await toStarterStep(app, "Starter checklist");
      await radio(app, "Statement A").check();
      await next(app);
      await app.choose("Pay type", "Fixed salary");
      await app.enter({ "Annual salary": "30000" });
      await app.choose("Weekly hours band", /^D/u);
    },
    marks: (app) => [app.field("Pay type"), app.field("Weekly hours band"), app.button("Finish")],
  },
  {
    name: "emp-ir35",
    route,
    height: 860,
    // It stays on the starter step, where the off-payroll box is, so Next is not pressed after the
    // statement.
    async act(app) {
      await toStarterStep(app, "Starter checklist");
      await radio(app, "Statement C").check();
      await app.field("Off-payroll worker").check();
    },
    marks: (app) => [app.page.getByText("Off-payroll worker", { exact: true })],
  },
  {
    name: "emp-import-menu",
    route,
    height: 560,
    act: (app) => app.button("More actions").click(),
    marks: (app) => [menuItem(app, "Import employees")],
  },
  {
    name: "emp-import-columns",
    route,
    // `upTo` stops the import at the matching of columns. The next shot leaves it out and goes on
    // to the question of who is in the file.
    act: (app) => openImport(app, "CSV", CSV, { upTo: "mapping" }),
  },
  {
    name: "emp-import-ids",
    route,
    height: 860,
    async act(app) {
      await openImport(app, "CSV", CSV);
      await radio(app, "New employees").check();
    },
    marks: (app) => [
      app.page.getByRole("radiogroup", { name: "Who is in this file?" }),
      app.button("Import"),
    ],
  },
  {
    name: "emp-edit",
    route,
    act: (app) => openRowMenu(app, "Priya Nair"),
    marks: (app) => [menuItem(app, "Edit")],
  },
  {
    name: "emp-tax-code",
    route,
    height: 860,
    // Finish is marked but not pressed, so the new tax code is typed and not stored.
    async act(app) {
      await editAccounting(app);
      await app.enter({ "Tax code": "1185L" });
    },
    marks: (app) => [
      app.field("Tax code"),
      app.page.getByText("Week 1 / month 1 basis", { exact: true }),
      app.button("Finish"),
    ],
  },
  {
    name: "emp-student-loan",
    route,
    // The student loan comes one step after the tax code, hence a second Next on top of the one in
    // `editAccounting`.
    async act(app) {
      await editAccounting(app);
      await next(app);
    },
    marks: (app) => [
      app.field("Student loan"),
      app.field("Student loan plan"),
      app.page.getByText("Postgraduate loan", { exact: true }),
    ],
  },
  {
    name: "emp-change-buttons",
    route,
    height: 600,
    // The arrow passes the window alone. Given directly, `editAccounting` would take a second
    // argument, if there were one, as the employee's name.
    act: (app) => editAccounting(app),
    marks: (app) => [app.button("Change pay frequency"), app.button("Change payroll ID")],
  },
  {
    name: "emp-frequency",
    route,
    height: 860,
    // The new frequency is chosen but "Change frequency" is left unpressed, so the dialog is still
    // open for the marks.
    async act(app) {
      await editAccounting(app);
      await app.button("Change pay frequency").click();
      await app.choose("New pay frequency", "Four-weekly");
    },
    marks: (app) => [app.field("New pay frequency"), app.button("Change frequency")],
  },
  {
    name: "emp-payroll-id",
    route,
    height: 860,
    async act(app) {
      await editAccounting(app);
      await app.button("Change payroll ID").click();
      await app.enter({ "New payroll ID": "PJ-102", Reason: "New numbering" });
    },
    marks: (app) => [app.field("New payroll ID"), app.field("Reason"), app.button("Change ID")],
  },
  {
    name: "emp-director-job",
    route,
    height: 660,
    // The director's fields are on the same step as the tax code, so the helper is enough once it
    // has the director's name.
    act: (app) => editAccounting(app, "Amara Okafor"),
    marks: (app) => [
      app.page.getByText("Company director", { exact: true }),
      app.field("Director's NIC method"),
      app.field("Appointed on"),
    ],
  },
  {
    name: "emp-director-settings",
    route: "/employee/:employeeId",
    // Waiting for "Appointed on" makes sure the dialog is there before the shot goes on, as
    // nothing is typed that would wait for it.
    async act(app) {
      await app.button("More actions").click();
      await menuItem(app, "Director settings").click();
      await app.field("Appointed on").waitFor();
    },
    marks: (app) => [app.field("Directorship ended on")],
  },
  {
    name: "emp-two-jobs-association",
    route: "/companies",
    prepare: addBakeries,
    height: 860,
    // The company looked for here exists only because `prepare` has run.
    act: (app) => openSettings(app, "Aire Bakery Ltd", "association"),
    marks: (app) => [
      app.page.getByRole("group", { name: "In association with" }),
      app.button("Save association"),
    ],
  },
  {
    name: "emp-two-jobs-profile",
    route: "/employee/:employeeId",
    prepare: addBakeries,
    height: 560,
    // Without an `act` the page is shown as it opens, on the record of Ben, who works for both
    // companies.
    marks: (app) => [app.button("Not practicable")],
  },
  {
    name: "emp-leaver-mark",
    route,
    prepare: addBakeries,
    // The menu item and the dialog's button have the same name. The mark asks for a button, and
    // the dialog is left unconfirmed.
    async act(app) {
      await openRowMenu(app, "Dean Cole");
      await menuItem(app, "Mark as leaver").click();
      await app.enter({ "Leaving date": "06/11/2026" });
      await app.choose("Reason for leaving", "Resignation");
    },
    marks: (app) => [app.field("Leaving date"), app.button("Mark as leaver")],
  },
  {
    name: "emp-leaver-final",
    route: "/payroll/:companyId/new",
    prepare: addBakeries,
    // `addBakeries` has given Cal a leaving date, and the box for the final payment is on the step
    // after the choice of people.
    async act(app) {
      await app.page.getByRole("checkbox", { name: "Cal Birch" }).check();
      await next(app);
      await app.field(/^This is the final payment/u).check();
    },
    marks: (app) => [app.page.getByText(/^This is the final payment/u)],
  },
  {
    name: "emp-leaver-p45",
    route,
    // The list is searched first to bring up the leaver's row, whose menu has the P45 items.
    async act(app) {
      await app.field("Search name, payroll ID or NI number").fill("Price");
      await openRowMenu(app, "Daniel Price");
    },
    marks: (app) => [menuItem(app, "Download P45"), menuItem(app, "Email P45")],
  },
  {
    name: "emp-after-leaving-choose",
    route: "/payroll/:companyId/new",
    height: 620,
    act: findLeaver,
    marks: (app) => [app.page.getByRole("checkbox", { name: "Daniel Price" })],
  },
  {
    name: "emp-after-leaving-kind",
    route: "/payroll/:companyId/new",
    // The bonus is typed on the second step, so `findLeaver` is followed by Next. The pattern for
    // the salary field allows for words between "Salary" and the name.
    async act(app) {
      await findLeaver(app);
      await next(app);
      await app.field("Bonus, Daniel Price").fill("300");
    },
    marks: (app) => [
      app.field(/^Salary.*Daniel Price/u),
      app.page.getByRole("radiogroup", { name: "Kind of payment after leaving" }),
    ],
  },
  {
    name: "emp-phone-switch",
    route: "/company-details/:companyId",
    prepare: addBakeries,
    act: (app) => app.page.getByRole("tab", { name: "Phone app" }).click(),
    marks: ({ page }) =>
      ["Employee app", "Publish payslips automatically"].map((name) =>
        page.getByRole("switch", { name }),
      ),
  },
  {
    name: "emp-phone-invite",
    route,
    prepare: addBakeries,
    // This menu item is given by its key, not by its label. Selecting people does not send
    // anything, and the button that does is only marked.
    async act(app) {
      await openPageMenuItem(app, "bulkInvite");
      await app.button("Select everyone with an email").click();
    },
    marks: (app) => [app.button("Select everyone with an email"), app.button(/^Send invitations/u)],
  },
]);

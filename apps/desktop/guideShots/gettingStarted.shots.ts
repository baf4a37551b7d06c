/*
 * Describes the guide's pictures for getting started: the agent's details, a company and its HMRC
 * references, an employee taken on in mid-year, and the dashboard. Each entry gives `takeShots` a
 * route, the steps to take there and the elements to mark, and some crop the picture to one region
 * or card. The two shots with `as: "employer"` use an employer's own company, and the company list
 * is filled by `prepare`. Forms are left unsaved.
 */
import { addMoreClients } from "@quorvex/demo";
import { stops as dashboard } from "../src/features/dashboard/dashboard.tour.ts";
import { cardOf, menuItem, openCardMenu, openSettings } from "../test/companies.ts";
import type { Desktop } from "../test/desktop.ts";
import { radio, radioCard, startPerson } from "../test/employeeForms.ts";
import type { ClientWindow } from "../test/window.ts";
import { takeShots } from "./takeShots.ts";

const JOINERY = "Pennine Joinery Ltd";
/**
 * The keys are the labels of the form's fields. They serve both to fill the form and, through
 * `referenceFields`, to mark it, so a renamed label is changed here once.
 */
const REFERENCES = {
  "Tax office number": "123",
  "Employer reference": "AB456",
  "Accounts Office reference": "123PA00012345",
};

/**
 * `map` hands over the index as well and calls `field` without its object, so `field` must not
 * depend on either.
 */
const referenceFields = (app: ClientWindow) => Object.keys(REFERENCES).map(app.field);
const prepare = async (desktop: Desktop) => addMoreClients((await desktop.session()).api);
const region = (app: ClientWindow, name: string) => app.page.getByRole("region", { name });

/**
 * The start date lies before the current tax year, as suits somebody already employed. It is
 * entered before Next, and the choice of "Existing employee" comes before the payroll ID and tax
 * code.
 */
async function chooseExistingEmployee(app: ClientWindow) {
  await startPerson(app, { firstName: "Ada" });
  await app.enter({ "Start date": "01/09/2021" });
  await app.button("Next").click();
  await radio(app, "Existing employee").check();
  await app.enter({ "Payroll ID": "E0042", "Tax code": "1257L" });
}

takeShots([
  {
    name: "gs-agent-details",
    route: "/settings",
    height: 1000,
    act: (app) => app.choose("Gender", "Female"),
    crop: (app) => region(app, "Profile"),
    marks: (app) => [
      app.field("Agent name"),
      app.field("HMRC agent ID"),
      app.button("Save profile"),
    ],
  },
  {
    name: "gs-own-company",
    route: "/companies",
    as: "employer",
    height: 620,
    act: (app) => openCardMenu(app, "Harbour Bakery Ltd"),
    marks: (app) => [menuItem(app, "Edit"), menuItem(app, "Settings")],
  },
  {
    name: "gs-own-references",
    route: "/companies",
    as: "employer",
    // The company type is on the first step of the edit form and the references are on the second.
    async act(app) {
      await openCardMenu(app, "Harbour Bakery Ltd");
      await menuItem(app, "Edit").click();
      await app.choose("Company type", "Limited company");
      await app.button("Next").click();
      await app.enter(REFERENCES);
    },
    marks: referenceFields,
  },
  {
    name: "gs-company-new",
    route: "/companies",
    prepare,
    marks: (app) => [app.button("New company"), app.button("Import and export")],
  },
  {
    name: "gs-company-references",
    route: "/companies",
    // Two steps come before the references: the type of company, then its name.
    async act(app) {
      await app.button("New company").click();
      await radio(app, "Limited company").check();
      await app.button("Next").click();
      await app.enter({ "Company name": "Kirkstall Forge Ltd" });
      await app.button("Next").click();
      await app.enter(REFERENCES);
    },
    marks: referenceFields,
  },
  {
    name: "gs-company-pension",
    route: "/companies",
    act: (app) => openSettings(app, JOINERY, "payroll"),
    marks: (app) => [
      app.page.getByRole("radiogroup", { name: "Relief method" }),
      app.button("Save method"),
    ],
  },
  {
    name: "gs-company-card",
    route: "/companies",
    height: 1100,
    crop: (app) => cardOf(app, JOINERY),
    // The links are looked for inside one card, because other cards may have links with the same
    // names. `exact` keeps longer names out.
    marks: (app) =>
      ["Employees", "Payroll"].map((name) =>
        cardOf(app, JOINERY).getByRole("link", { name, exact: true }),
      ),
  },
  {
    name: "gs-mid-year-existing",
    route: "/employees/:companyId",
    height: 850,
    act: chooseExistingEmployee,
    marks: (app) => [
      radioCard(app, "Existing employee"),
      app.field("Payroll ID"),
      app.field("Tax code"),
    ],
  },
  {
    name: "gs-mid-year-figures",
    route: "/employees/:companyId",
    // The box is ticked before the figures are entered. They agree with each other: 3,354 + 2,934
    // + 8,712 make the gross 15,000, and 8% of 8,712 is the employee's 696.96. Change one and the
    // others have to follow.
    async act(app) {
      await chooseExistingEmployee(app);
      await app.field("Enter this tax year's figures to date").check();
      await app.enter({
        "Last payday there": "28/09/2026",
        "Taxable pay": "15000",
        Tax: "1742",
        "Gross earnings for NICs": "15000",
        "Earnings at the LEL": "3354",
        "Earnings LEL to PT": "2934",
        "Earnings PT to UEL": "8712",
        "Employee NICs": "696.96",
        "Employer NICs": "1874.70",
      });
    },
    marks: (app) => ["Last payday there", "Taxable pay", "Gross earnings for NICs"].map(app.field),
  },
  {
    name: "gs-dashboard",
    route: "/",
    prepare: dashboard[0]?.prepare,
    height: 860,
    // Each heading is sought within the region of the same name, so the same words elsewhere on
    // the page do not match.
    marks: (app) =>
      ["Pay runs to do", "HMRC dates", "Recent activity"].map((name) =>
        region(app, name).getByRole("heading", { name }),
      ),
  },
  {
    name: "gs-bell",
    route: "/",
    // Only the start of the name is fixed, so text after "Notifications" does not matter.
    act: (app) => app.button(/^Notifications/u).click(),
    height: 560,
    marks: (app) => [app.button("Mark all as read")],
  },
]);

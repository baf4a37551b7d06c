/*
 * Describes the guide's pictures of pensions and benefits and hands them to `takeShots`. In each
 * entry `act` brings the window into the state to be shown and `marks` returns the elements to
 * point out. Marks are locators, looked up when they are used, so they can name fields that exist
 * only once `act` has opened a dialog. The dialogs are filled in but not saved.
 */
import type { ClientWindow } from "../test/window.ts";
import { takeShots } from "./takeShots.ts";

const route = "/employee/:employeeId";
const tab = (app: ClientWindow, name: string) => app.page.getByRole("tab", { name });

/**
 * The tab comes first because the button is looked for on the tab's panel.
 */
async function openDialog(app: ClientWindow, tabName: string, button: string): Promise<void> {
  await tab(app, tabName).click();
  await app.button(button).click();
}

takeShots([
  {
    name: "sta-pension-1",
    route,
    act: (app) => openDialog(app, "Pension", "Pension settings"),
    marks: (app) =>
      ["Member of the workplace pension", "Employee rate", "Tax relief method"].map((label) =>
        app.field(label),
      ),
  },
  {
    name: "sta-pension-2",
    route: "/pension-contributions/:companyId",
    act: (app) => app.page.locator("tbody").getByRole("checkbox").first().check(),
    // The pattern fixes only the start of the button's name, so whatever follows it may change.
    marks: (app) => [
      app.page.locator("tbody").getByRole("checkbox").first(),
      app.button(/^Mark selected paid/u),
    ],
  },
  {
    name: "sta-benefits-tab",
    route,
    act: (app) => tab(app, "Benefits").click(),
    marks: (app) => [
      tab(app, "Benefits"),
      ...["Company cars", "Company vans", "Add a benefit"].map((name) => app.button(name)),
    ],
  },
  {
    name: "sta-car-1",
    route,
    height: 900,
    // "New car" is chosen before the fields are filled, and dates are typed as day, month, year.
    async act(app) {
      await openDialog(app, "Benefits", "Company cars");
      await app.page.getByRole("radio", { name: "New car" }).check();
      await app.enter({
        "Make and model": "Kia Ceed",
        "First registered": "01/03/2026",
        "CO2 emissions": "120",
        "List price": "25000",
        "Available from": "06/04/2027",
      });
    },
    marks: (app) =>
      ["Make and model", "List price", "Available from"].map((label) => app.field(label)),
  },
  {
    name: "sta-benefit-1",
    route,
    // The benefit is chosen before its amount and first day are entered.
    async act(app) {
      await openDialog(app, "Benefits", "Add a benefit");
      await app.choose("Benefit", "Gym membership");
      await app.enter({ Amount: "30", "First day": "01/11/2026" });
    },
    marks: (app) =>
      ["Benefit", "Amount", "First day", "Include in the payroll"].map((label) => app.field(label)),
  },
]);

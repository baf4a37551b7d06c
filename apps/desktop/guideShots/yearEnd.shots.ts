import { menuItem, openSettings } from "../test/companies.ts";
import { checkbox, scene, select, toPayments } from "./payRunScenes.ts";
import { takeShots } from "./takeShots.ts";

const LAST_PAYDAY = "2027-03-26";
const WIZARD = "/payroll/:companyId/new";

const beforeLastRun = scene("Aire Valley Bakery Ltd", ["2027-02-26"]);
const newYear = { prepare: scene("Wharfe Print Ltd", [LAST_PAYDAY]), today: "2027-04-28" };

takeShots(
  [
    {
      name: "ye-final-1",
      route: WIZARD,
      prepare: beforeLastRun,
      height: 660,
      async act(app) {
        await toPayments(app);
        await app.choose("Final submission", "Final submission of the tax year");
      },
      marks: (app) => [select(app, "Final submission")],
    },
    {
      name: "ye-final-2",
      route: "/eps/:companyId",
      prepare: newYear.prepare,
      height: 820,
      async act(app) {
        await checkbox(app, /final submission/u).check();
        await app.page.getByText("Passes HMRC's checks.").waitFor();
      },
      marks: (app) => [
        select(app, "Tax month"),
        app.page.getByText("This is the final submission"),
        app.button("Create EPS"),
      ],
    },
    {
      ...newYear,
      name: "ye-p60-1",
      route: "/employees/:companyId",
      act: (app) =>
        app.page
          .getByRole("button", { name: /^Actions for/u })
          .first()
          .click(),
      marks: (app) => [menuItem(app, "Download P60"), menuItem(app, "Email P60")],
    },
    {
      ...newYear,
      name: "ye-p60-2",
      route: "/employees/:companyId",
      async act(app) {
        await app.button("Actions for Hannah Reed").click();
        await menuItem(app, "Download P60").click();
      },
      marks: (app) => [select(app, "Tax year"), app.button("Download P60")],
    },
    {
      ...newYear,
      name: "ye-new-year-1",
      route: "/eps/:companyId",
      height: 1020,
      act: (app) => app.page.getByRole("tab", { name: "Settings" }).click(),
      marks: (app) => [
        select(app, "HMRC is paid"),
        app.page.getByText(/^Small Employers' Relief applies/u),
        app.button("Save settings"),
      ],
    },
    {
      ...newYear,
      name: "ye-arrears-1",
      route: WIZARD,
      height: 820,
      async act(app) {
        await toPayments(app, "Hannah Reed");
        await app.button(/^Add arrears/u).click();
        await app.enter({ "Amount of the arrears": "420" });
      },
      marks: (app) => [app.button("Hannah Reed"), app.field("Amount of the arrears")],
    },
    {
      name: "ye-close-scheme-1",
      route: "/companies",
      async act(app) {
        await openSettings(app, "Pennine Joinery Ltd", "scheme");
        await app.field(/^Date the scheme ceased/u).fill("26/03/2027");
        await app.choose("Reason", "Business closed");
      },
      marks: (app) => [
        app.page.getByRole("tab", { name: "PAYE scheme" }),
        app.field(/^Date the scheme ceased/u),
        app.button("Record as ceased"),
      ],
    },
  ],
  // The page checks the token against its own day, which is months ahead.
  { today: LAST_PAYDAY, settings: { JWT_EXPIRES_IN: "365d" } },
);

import { type Client, sendPayRun } from "@quorvex/demo";
import { expect } from "vitest";
import { cardOf, menuItem } from "../test/companies.ts";
import type { Desktop } from "../test/desktop.ts";
import { uploadCsv } from "../test/payRun.ts";
import type { ClientWindow } from "../test/window.ts";
import { checkbox, pay, scene, select, toPayments } from "./payRunScenes.ts";
import { takeShots } from "./takeShots.ts";

const TODAY = "2026-10-26";
const PAYROLL = "/payroll/:companyId";
const WIZARD = "/payroll/:companyId/new";

async function rejectRun(client: Client, desktop: Desktop) {
  desktop.system.hmrc.next({
    errors: [{ number: "7829", text: "At least two address lines must be present" }],
  });
  await sendPayRun(client, await pay(client, TODAY));
}

async function loseAnswer(client: Client, desktop: Desktop) {
  const { bureau, companyId } = client;
  const run = `/payroll/company/${companyId}/batch/${await pay(client, TODAY)}`;
  desktop.system.hmrc.next({ drop: "after" });
  await bureau.call("POST", `${run}/submit`);
  await expect
    .poll(() => bureau.call("GET", `${run}/poll-status`), { timeout: 60_000 })
    .toMatchObject({ state: "submitting" });
}

const bakery = scene("Aire Valley Bakery Ltd", ["2026-09-28"]);
const paid = scene("Wharfe Print Ltd", ["2026-09-28", TODAY]);
const missed = scene("Nidd Garden Centre Ltd", ["2026-08-28"]);
const late = scene("Ure Bookshop Ltd", ["2026-09-23"]);
const unsent = scene("Holme Dairy Ltd", [], (client) => pay(client, "2026-10-23"));
const rejected = scene("Calder Glass Ltd", [], rejectRun);
const stuck = scene("Colne Cycles Ltd", [], loseAnswer);
const readyEps = scene("Swale Farm Shop Ltd", [], ({ bureau, companyId }) =>
  bureau.call("POST", `/eps/company/${companyId}`, {
    taxYearStart: 2026,
    taxMonth: 7,
    empAllce: "yes",
    noPayment: { fromMonth: 6, toMonth: 6 },
  }),
);

const wizard = { route: WIZARD, prepare: bakery } as const;

const banner = ({ page }: ClientWindow) =>
  page.getByRole("region", { name: "Pay runs that HMRC doesn't have" });

async function toColumns(app: ClientWindow) {
  await app.button("Import hours").click();
  await uploadCsv(app, [
    "Payroll ID,Name,Normal hours,Overtime hours x1.5,Holiday hours,Sick hours",
    "T02,Ben Ashworth,150,4,8,",
    "T03,Carys Birch,132,,,8",
  ]);
  await app.button("Check the hours").waitFor();
}

/** A send counts as stuck after ten minutes of real time. */
async function waitUntilStuck(app: ClientWindow) {
  const path = app.path();
  await app.goto("/modules");
  await app.page.clock.setSystemTime(Date.now() + 11 * 60_000);
  await app.goto(path);
}

takeShots([
  {
    name: "pay-open-payroll",
    route: "/companies",
    height: 560,
    marks: (app) => [
      app.page.getByRole("link", { name: "Companies", exact: true }),
      cardOf(app, "Pennine Joinery Ltd").getByRole("link", { name: "Payroll", exact: true }),
    ],
  },
  {
    name: "pay-run-1",
    route: PAYROLL,
    prepare: bakery,
    height: 560,
    marks: (app) => [app.button("New pay run")],
  },
  {
    ...wizard,
    name: "pay-run-2",
    height: 620,
    act: (app) => app.button("Select all").click(),
    marks: (app) => [
      app.field("Payment date"),
      app.page.getByRole("row", { name: /Ben Ashworth/u }),
      app.button("Next"),
    ],
  },
  {
    ...wizard,
    name: "pay-run-3",
    height: 700,
    async act(app) {
      await toPayments(app);
      await app.enter({
        "Hours, Ben Ashworth": "152",
        "Overtime, Ben Ashworth": "84",
        "Bonus, Hannah Reed": "250",
      });
      await app.enter({ "Overtime hours, Ben Ashworth": "4" });
    },
    marks: (app) => [
      app.field("Hours, Ben Ashworth"),
      app.field("Bonus, Hannah Reed"),
      app.button("Carys Birch"),
      app.button("Next"),
    ],
  },
  {
    ...wizard,
    name: "pay-run-4",
    height: 840,
    async act(app) {
      await toPayments(app);
      await app.button("Next").click();
      await app.button("Send to HMRC").waitFor();
    },
    marks: (app) => [app.button("Hannah Reed"), app.button("Send to HMRC")],
  },
  {
    name: "pay-hours-1",
    route: WIZARD,
    prepare: bakery,
    height: 680,
    act: (app) => app.button("Import hours").click(),
    marks: (app) => [
      select(app, "The hours were worked in"),
      app.page.getByText("A timesheet as CSV"),
      app.button("Sample: one row an employee"),
    ],
  },
  {
    name: "pay-hours-2",
    route: WIZARD,
    prepare: bakery,
    act: toColumns,
    marks: (app) => [
      app.page.getByRole("columnheader", { name: "Import as" }),
      app.field("Save this mapping as"),
      app.button("Check the hours"),
    ],
  },
  {
    name: "pay-hours-3",
    route: WIZARD,
    prepare: bakery,
    height: 620,
    async act(app) {
      await toColumns(app);
      await app.button("Check the hours").click();
      await app.button("Add to the pay run").waitFor();
    },
    marks: (app) => [
      app.page.getByRole("columnheader", { name: "Notes" }).last(),
      app.button("Add to the pay run"),
    ],
  },
  {
    ...wizard,
    name: "pay-holiday-1",
    act: (app) => toPayments(app, "Ben Ashworth"),
    marks: (app) => [app.button("Ben Ashworth"), app.button("Holiday")],
  },
  {
    name: "pay-holiday-2",
    route: WIZARD,
    prepare: bakery,
    async act(app) {
      await toPayments(app, "Ben Ashworth");
      await app.button("Holiday").click();
      await app.enter({
        "First day": "02/11/2026",
        "Last day": "10/11/2026",
        "Hours in a working day": "8",
      });
    },
    marks: (app) => [
      app.field("First day"),
      app.field("Hours in a working day"),
      app.button("Add to the payment"),
    ],
  },
  {
    ...wizard,
    name: "pay-adjustments-1",
    height: 900,
    async act(app) {
      await toPayments(app, "Hannah Reed");
      await app.page.locator("summary", { hasText: "Adjustments" }).click();
      await app.button("Add a line").first().click();
      await app.enter({ Description: "Mileage", Amount: "45.50" });
    },
    marks: (app) => [
      app.field("Description"),
      app.button("Add a line").last(),
      app.field("Payroll giving"),
    ],
  },
  {
    ...wizard,
    name: "pay-extra-1",
    prepare: paid,
    height: 660,
    act: (app) => app.field("Extra payment").first().check(),
    marks: (app) => [
      app.page.getByText("Extra payment", { exact: true }).first(),
      app.button("Next"),
    ],
  },
  {
    ...wizard,
    name: "pay-missed-1",
    prepare: missed,
    height: 820,
    async act(app) {
      await app.button(/^Use \d/u).click();
      await toPayments(app, "Hannah Reed");
      await app.page.getByRole("radio", { name: /^Also the missed/u }).check();
    },
    marks: (app) => [
      app.button("Hannah Reed"),
      app.page.getByRole("radiogroup", { name: "Periods that this payment covers" }),
    ],
  },
  {
    name: "pay-payslips-1",
    route: PAYROLL,
    prepare: paid,
    height: 660,
    async act(app) {
      await app.page.getByRole("tab", { name: "Payslips" }).click();
      await app.page
        .getByRole("button", { name: /^Payslip actions/u })
        .first()
        .click();
    },
    marks: (app) => [
      app.page.getByText("Payslips", { exact: true }).first(),
      menuItem(app, "Download PDF"),
      menuItem(app, "Send by email"),
    ],
  },
  {
    name: "pay-payslips-2",
    route: PAYROLL,
    prepare: paid,
    height: 860,
    async act(app) {
      await app.page.getByRole("tab", { name: "Payslips" }).click();
      await app.button("Payslip actions: Hannah Reed").first().click();
      await menuItem(app, "Send by email").click();
      await app.enter({ To: "hannah.reed@home.example" });
    },
    marks: (app) => [
      app.field("To"),
      app.page.getByRole("radiogroup", { name: "Send it as" }),
      app.button("Send"),
    ],
  },
  {
    name: "sub-fps-1",
    route: PAYROLL,
    prepare: unsent,
    height: 560,
    marks: (app) => [
      app.button("Check again"),
      app.button("Send to HMRC"),
      app.button("More actions"),
    ],
  },
  {
    name: "sub-late-2",
    route: PAYROLL,
    prepare: unsent,
    async act(app) {
      await app.button("Send to HMRC").click();
      await app.choose("Reason for everybody", /^G/u);
    },
    marks: (app) => [select(app, "Reason for everybody"), app.button("Save and send")],
  },
  {
    ...wizard,
    name: "sub-late-1",
    prepare: late,
    height: 660,
    async act(app) {
      await toPayments(app);
      await app.enter({ "Payment date": "23/10/2026" });
      await app.choose("Late-reporting reason for everybody", /^G/u);
    },
    marks: (app) => [app.field("Payment date"), select(app, "Late-reporting reason for everybody")],
  },
  {
    name: "sub-mistake-1",
    route: PAYROLL,
    prepare: unsent,
    height: 600,
    act: (app) => app.button("More actions").click(),
    marks: (app) => [menuItem(app, "Discard pay run")],
  },
  {
    name: "sub-rejected-1",
    route: PAYROLL,
    prepare: rejected,
    crop: banner,
    marks: (app) => [
      banner(app).getByText(/^\[7829\]/u),
      app.button("Edit an employee"),
      app.button("Check again"),
    ],
  },
  {
    name: "sub-eps-1",
    route: "/eps/:companyId",
    prepare: bakery,
    height: 900,
    async act(app) {
      await app.choose("Employment Allowance", "Claim it");
      await app.page.getByText("Passes HMRC's checks.").waitFor();
    },
    marks: (app) => [
      select(app, "Tax month"),
      select(app, "Employment Allowance"),
      select(app, "Nobody was paid from"),
      app.button("Create EPS"),
    ],
  },
  {
    name: "sub-eps-2",
    route: "/eps/:companyId",
    prepare: readyEps,
    height: 560,
    marks: (app) => [app.button("Send to HMRC")],
  },
  {
    name: "sub-paying-1",
    route: "/company-details/:companyId",
    prepare: paid,
    async act(app) {
      await app.page.getByRole("tab", { name: "HMRC payments" }).click();
      await app.button("Breakdown of month 6").click();
    },
    marks: (app) => [
      app.page.getByRole("tab", { name: "HMRC payments" }),
      app.page.getByRole("columnheader", { name: "Payment reference" }),
      app.button("Breakdown of month 6"),
    ],
  },
  {
    name: "sub-stuck-1",
    route: PAYROLL,
    prepare: stuck,
    today: "real",
    crop: banner,
    act: waitUntilStuck,
    marks: (app) => [app.button("Recover")],
  },
  {
    name: "sub-stuck-2",
    route: PAYROLL,
    prepare: stuck,
    today: "real",
    async act(app) {
      await waitUntilStuck(app);
      await app.button("Recover").click();
      await checkbox(app, /did not receive/u).check();
    },
    marks: (app) => [
      app.page.getByRole("radiogroup", { name: "What should happen?" }),
      app.page.getByText(/did not receive/u),
      app.button("Confirm"),
    ],
  },
]);

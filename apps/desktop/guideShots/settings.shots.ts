import { stops as transferStops } from "../src/features/transfers/transfers.tour.ts";
import type { ClientWindow } from "../test/window.ts";
import { takeShots } from "./takeShots.ts";

const tab = (app: ClientWindow, name: string) => app.page.getByRole("tab", { name });
const offer = transferStops.find(({ name }) => name === "detail");

takeShots([
  {
    name: "set-team-1",
    route: "/my-team",
    marks: (app) => [
      app.button("Add member"),
      app.button("Assign companies"),
      app.button(/^Actions for/u).first(),
    ],
  },
  {
    name: "set-mail-1",
    route: "/settings",
    height: 800,
    async act(app) {
      await tab(app, "Mail server").click();
      await app.enter({
        Server: "mail.hill.example",
        "User name": "payroll",
        "Sender address": "payroll@hill.example",
        "Sender name": "Hill Payroll",
      });
    },
    marks: (app) => [app.field("Server"), app.field("Sender address"), app.button("Test and save")],
  },
  {
    name: "set-mail-2",
    route: "/settings",
    async act(app) {
      await tab(app, "Email templates").click();
      await app.button("New template").first().click();
      await app.enter({ "Template name": "Monthly payslip", Subject: "Your payslip" });
    },
    marks: (app) => [app.field("Template name"), app.button("Insert variable")],
  },
  {
    name: "set-calculators-1",
    route: "/tools",
    act: (app) => app.field("Tax code").fill("1257L"),
    marks: (app) => [
      app.field("Gross pay").first(),
      app.field("Tax code"),
      app.button("Rates and thresholds"),
    ],
  },
  {
    name: "set-support-1",
    route: "/support",
    async act(app) {
      await app.button("New ticket").click();
      await app.enter({ Subject: "October's FPS was rejected" });
      await app.choose("Category", "RTI and FPS");
    },
    marks: (app) => [app.field("Subject"), app.field("Category")],
  },
  {
    name: "set-support-2",
    route: "/support",
    act: (app) => app.button(/TKT-/u).first().click(),
    marks: (app) => [app.field("Your answer"), app.button("Close ticket")],
  },
  {
    name: "set-transfers-1",
    route: "/companies",
    async act(app) {
      await app.button(/Actions.*Pennine/u).click();
      await app.page.getByRole("menuitem", { name: "Transfer to another agent" }).click();
    },
    marks: (app) => [app.field("The new agent's code")],
  },
  {
    ...offer,
    name: "set-transfers-2",
    route: "/transfers",
    height: 900,
    marks: (app) => [app.field(/^We are authorised/u), app.button("Accept")],
  },
]);

/*
 * Lists the states of the settings page that a tour visits, each with its route, the account to
 * use and, where needed, data to store first and a step to take in the window. The prepare
 * functions write through the API in the default session, so their data belongs to the account
 * used by stops without "as". The act functions find controls by their translated names.
 */
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

const route = "/settings";

/**
 * The "template" stop finds its card by the title "Monthly payslip" and waits for the link text in
 * its body, so a change to either must be made there too.
 */
const TEMPLATES = [
  {
    title: "Hours reminder",
    category: "reminder",
    subject: "Hours for {{currentMonth}}",
    body: "<p>Please send us the hours by Friday.</p>",
  },
  {
    title: "Monthly payslip",
    category: "payslip",
    subject: "Your payslip from {{companyName}}",
    body: '<p>Hello {{employeeFirstName}},</p><p><a href="{{documentLink}}">Open your payslip</a></p>',
  },
];

async function addTemplates(desktop: Desktop) {
  const { api } = await desktop.session();
  await Promise.all(TEMPLATES.map((template) => api.call("POST", "/email-templates", template)));
}

/** An untested server is never used for sending, so other stops are not affected. */
async function addMailServer(desktop: Desktop) {
  const { api } = await desktop.session();
  await api.call("PUT", "/mail-settings/smtp", {
    enabled: true,
    host: "mail.hill.example",
    port: 587,
    username: "payroll",
    password: "made up",
    fromEmail: "payroll@hill.example",
    fromName: "Hill Payroll",
  });
}

/**
 * Takes the tab first and returns the function a stop runs later. The label is looked up in the
 * language of that run, so one stop works in each language.
 */
const openTab = (tab: "email" | "smtp" | "about") => (app: ClientWindow, language: Language) =>
  app.page.getByRole("tab", { name: texts[language](`settings.tabs.${tab}`) }).click();

/**
 * "templates-empty" uses another account than the one addTemplates fills, so its list stays empty
 * even when the other stops have run.
 */
export const stops: Stop[] = [
  { name: "agent", route },
  { name: "member", route, as: "member" },
  { name: "employer", route, as: "employer" },
  { name: "templates", route, prepare: addTemplates, act: openTab("email") },
  { name: "templates-empty", route, as: "newAgent", act: openTab("email") },
  {
    name: "template",
    route,
    prepare: addTemplates,
    // Title and body are stored data and read the same in each language, while the button's name
    // is translated. The body is read only after the dialog is asked for, hence the wait for its
    // text.
    async act(app, language) {
      await openTab("email")(app, language);
      await app.page
        .getByRole("article", { name: "Monthly payslip" })
        .getByRole("button", { name: texts[language]("settings.emailTab.card.edit") })
        .click();
      await app.page.getByText("Open your payslip").waitFor();
    },
  },
  { name: "mail-server", route, prepare: addMailServer, act: openTab("smtp") },
  { name: "about", route, act: openTab("about") },
];

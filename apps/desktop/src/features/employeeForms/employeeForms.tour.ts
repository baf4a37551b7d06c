/*
 * Defines stops in the employee and pay run pages, each with a route, a company to prepare and the
 * clicks that bring the window to the wanted state. `prepare` builds the data and returns the
 * company ID that the route needs, and `act` then works the page through the labels of the chosen
 * language. Longer paths are put together from shorter ones, such as going to the next step,
 * choosing a starter source or opening an employee's accounting step. The prepared staff and the
 * clicks depend on each other, because the edit stops look for Ben Ash by name.
 */
import { createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import type { Desktop } from "../../../test/desktop.ts";
import {
  enterLateP45,
  openCreateWizard,
  openEditWizard,
  openPageMenuItem,
  radio,
  startPerson,
} from "../../../test/employeeForms.ts";
import { companyWith, hourly } from "../../../test/payRun.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { type T, texts } from "./texts.ts";

/**
 * The texts are passed in with the window so that buttons and fields are found by their label in
 * the language on show.
 */
type Act = (app: ClientWindow, t: T) => Promise<unknown>;

async function withPaidStaff(desktop: Desktop) {
  const ben = { ...hourly("Ben", "Ash"), email: "ben@aire.example" };
  const client = await companyWith(desktop, [ben, hourly("Cal", "Birch")]);
  const today = desktop.system.today();
  // The awaits resolve from the inside out: the figures are worked out, the run is created from
  // them, and only then is it sent.
  await sendPayRun(client, await createPayRun(client, today, await workOut(client, today)));
  return { params: { companyId: client.companyId } };
}

/**
 * Without a third argument a stop gets the company with a finished pay run. The route is fixed
 * here, so a stop on another page has to override it.
 */
function stop(name: string, act: Act, prepare: Stop["prepare"] = withPaidStaff): Stop {
  return {
    name,
    route: "/employees/:companyId",
    prepare,
    act: (app, language) => act(app, texts[language]),
  };
}

const next: Act = (app, t) => app.button(t("common.next")).click();

/**
 * Ends on the starter step with the source chosen but the step not yet left, so a caller can fill
 * in more or move on.
 */
async function chooseStarter(
  app: ClientWindow,
  t: T,
  source: "checklist" | "existing" | "none" | "p45",
) {
  await startPerson(app, { firstName: "Ada" }, t.language);
  await next(app, t);
  await radio(app, t(`starterInfo.sources.${source}`)).check();
}

const editAccounting: Act = async (app, t) => {
  await openEditWizard(app, "Ben Ash", t.language);
  await next(app, t);
};

async function withStarter(desktop: Desktop) {
  // The start on 1 September comes after the leaving date of 15 August that the late P45 stop
  // enters, and the code 0T differs from that P45's 1100L.
  const start = { dateStarted: "2026-09-01", starter: { source: "none" } };
  const { companyId } = await companyWith(desktop, [
    { firstName: "Ben", lastName: "Ash", taxCode: "0T", basisNonCumulative: true, ...start },
  ]);
  return { params: { companyId } };
}

async function withFaultyRecords(desktop: Desktop) {
  // Ann is a director with no appointment date, which is what the pay run stops are asked for
  // first. Ben's hours band is left empty.
  const { companyId } = await companyWith(desktop, [
    { firstName: "Ann", lastName: "Reed", jobTitle: "Director" },
    { firstName: "Ben", lastName: "Ash", hoursBand: "", taxCode: "BR" },
  ]);
  return { params: { companyId } };
}

function payRunStop(name: string, act: Act): Stop {
  const selectAndAct: Act = async (app, t) => {
    // Matches the English and the Turkish label directly, unlike the other buttons, whose labels
    // are looked up in `t`.
    await app.button(/^(Select all|Tümünü seç)$/u).click();
    await next(app, t);
    // Waiting for the field makes sure that the question about the director is open before the
    // stop's own clicks begin.
    await app.field(t("fields.appointedOn")).waitFor();
    await act(app, t);
  };
  // The route has to come after the spread, or the one set by `stop` would win.
  return { ...stop(name, selectAndAct, withFaultyRecords), route: "/payroll/:companyId/new" };
}

export const stops: Stop[] = [
  stop(
    "role",
    (app, t) => openCreateWizard(app, t.language),
    async (desktop) => ({ params: { companyId: (await desktop.demo()).ownCompanyId } }),
  ),
  stop("information", async (app, t) => {
    await openCreateWizard(app, t.language);
    await next(app, t);
  }),
  stop("accounting", async (app, t) => {
    await startPerson(app, { firstName: "Ada" }, t.language);
    await app.enter({ [t("fields.jobTitle")]: "Managing director" });
    await app.choose(t("fields.workplacePension"), t("form.optOut"));
  }),
  stop("director-fields", async (app, t) => {
    await startPerson(app, { firstName: "Ada" }, t.language);
    await app.field(t("form.isDirector")).check();
  }),
  stop("checklist", async (app, t) => {
    await chooseStarter(app, t, "checklist");
    await radio(app, t("starterInfo.statementName", { letter: "B" })).check();
  }),
  stop("no-form", (app, t) => chooseStarter(app, t, "none")),
  stop("opening", async (app, t) => {
    await chooseStarter(app, t, "existing");
    await app.field(t("starterInfo.opening.enter")).check();
    await app.page.getByText(t("starterInfo.opening.more")).click();
  }),
  stop("no-earlier-pay", async (app, t) => {
    await editAccounting(app, t);
    await app.button(t("starterInfo.edit")).click();
    await radio(app, t("starterInfo.sources.existing")).check();
    await app.field(t("starterInfo.opening.noEarlierPay")).check();
  }),
  stop(
    "late-p45",
    async (app, t) => {
      await editAccounting(app, t);
      await enterLateP45(app, { leavingDate: "15/08/2026", taxCode: "1100L" }, t.language);
      await app.button(t("createEmployeeModal.finish")).click();
      await app.button("1100L").waitFor();
    },
    withStarter,
  ),
  stop("terms", async (app, t) => {
    await chooseStarter(app, t, "p45");
    await next(app, t);
    // The label of the hours field depends on the pay frequency, so this works only while the new
    // person is on M1.
    await app.enter({ [t("fields.hourlyPrice")]: "12.80", [t("hoursOfPeriod.M1")]: "40" });
    await app.choose(t("fields.hoursBand"), /^D/u);
  }),
  stop("edit", editAccounting),
  stop(
    "tax-code",
    async (app, t) => {
      await editAccounting(app, t);
      await app.enter({ [t("fields.taxCode")]: "1100L" });
    },
    withStarter,
  ),
  stop("frequency", async (app, t) => {
    await editAccounting(app, t);
    await app.button(t("payFrequency.title")).click();
    await app.choose(t("payFrequency.target"), t("frequency.M3"));
  }),
  stop("payroll-id", async (app, t) => {
    await editAccounting(app, t);
    await app.button(t("payrollId.title")).click();
  }),
  stop("invite", (app, t) => openPageMenuItem(app, "bulkInvite", t.language)),
  payRunStop("director", (app, t) => app.enter({ [t("fields.appointedOn")]: "01/08/2026" })),
  payRunStop("data-check", async (app, t) => {
    // The question about the director stands in the way, so it is skipped before going on.
    await app.button(t("directorEditModal.skip")).click();
    await next(app, t);
  }),
];

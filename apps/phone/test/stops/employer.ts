/*
 * Lists the tour's stops on the employer's side, from pay runs and payments to employees, team and
 * transfers. Stops for a single pay run or employee open the list and get there by a press, so
 * they need no id in advance. The two stops of the hours sheet change the traffic of the page: one
 * puts hours into the server's answer, the other cuts the connection when they are saved.
 */
import { DEMO_TODAY } from "@quorvex/server/test/wholeSystem/system";
import type { Page, Route } from "playwright-core";
import { button, shown } from "../app.ts";
import type { Stop } from "../stop.ts";

const AREA = "(app)/employer";
/**
 * Several rows can carry the same text, such as a status, so the first match is pressed.
 */
const open = (page: Page, name: string | RegExp) => shown(page, name).first().click();

export const stops: Stop[] = [
  { name: "employer home, for a Viewer", route: AREA, as: "viewer" },
  { name: "pay runs", route: `${AREA}/payruns`, as: "owner", today: DEMO_TODAY },
  {
    name: "pay run",
    route: `${AREA}/payruns/[batchId]`,
    as: "owner",
    path: "/employer/payruns",
    today: DEMO_TODAY,
    // Starts from the list and opens the first accepted run; the employer's cost appears only once
    // the run itself is shown.
    async act({ page, t }) {
      await open(page, t("employer.statusAccepted"));
      await shown(page, t("employer.employerCost")).waitFor();
    },
  },
  { name: "HMRC payments", route: `${AREA}/payments`, as: "owner" },
  {
    name: "HMRC payment",
    route: `${AREA}/payments/[taxYear]/[month]`,
    as: "owner",
    path: "/employer/payments/26-27/5",
  },
  { name: "employer's menu", route: `${AREA}/more`, as: "owner" },
  { name: "employees", route: `${AREA}/employees`, as: "owner", endsWithButton: true },
  {
    name: "employee card",
    route: `${AREA}/employees/[id]`,
    as: "owner",
    path: "/employer/employees",
    async act({ page, t }) {
      await open(page, "Ella Shaw");
      await button(page, t("employer.hoursTitle")).waitFor();
    },
  },
  {
    name: "hours sheet",
    route: `${AREA}/employees/[id]`,
    as: "owner",
    path: "/employer/employees",
    async act({ page, t }) {
      // They are read when the card opens, and again with the sheet.
      const withHours = async (route: Route) => {
        // The real answer is fetched and only empty hours are filled in, so "hours":null reaches
        // the page as 162.75. The sheet then has an earlier value to compare with the newly typed
        // 8.
        const response = await route.fetch();
        const body = (await response.text()).replaceAll('"hours":null', '"hours":162.75');
        return route.fulfill({ response, body });
      };
      // Two answers are changed, one for the card and one for the sheet. Later requests pass
      // unchanged.
      await page.route("**/hours", withHours, { times: 2 });
      await open(page, "Ella Shaw");
      await button(page, t("employer.hoursTitle")).click();
      await button(page, "8").click();
      await shown(page, t("employer.hoursInstead", { before: 162.75 })).waitFor();
    },
  },
  {
    name: "hours sheet, no answer",
    route: `${AREA}/employees/[id]`,
    as: "owner",
    path: "/employer/employees",
    async act({ page, t, ...watched }) {
      // The aborted requests below are reported as failed, which this stop expects.
      watched.allowProblem(/ERR_FAILED/u);
      await open(page, "Ella Shaw");
      await button(page, t("employer.hoursTitle")).click();
      await button(page, "8").click();
      // Set up only after the sheet is open and a figure is typed, so that reading the hours works
      // and saving them fails. The screen can't know whether the server got them, and has to say
      // so.
      await page.route("**/hours", (route) => route.abort(), { times: 2 });
      await button(page, t("employer.hoursSave")).click();
      await shown(page, t("common.maybeDone")).waitFor();
    },
  },
  { name: "company files", route: `${AREA}/files`, as: "owner" },
  { name: "company team", route: `${AREA}/team`, as: "owner" },
  {
    name: "invite a Viewer",
    route: `${AREA}/viewer-access`,
    as: "owner",
    path: "/employer/viewer-access?mode=invite",
  },
  {
    name: "payroll agent",
    route: `${AREA}/transfers`,
    as: "owner",
    act: ({ page, t }) => button(page, t("transfers.changeAgent")).click(),
  },
  // An open change would freeze the team for the other stops: the employer's journey takes that picture.
  {
    name: "provider change, for a Viewer",
    route: `${AREA}/transfers/[id]`,
    as: "viewer",
    path: "/employer/transfers/1",
  },
];

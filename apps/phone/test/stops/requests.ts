/*
 * Lists the phone screens for requests, staff changes and chat as stops: a route, the person
 * signed in and, where opening the address isn't enough, an act that brings the screen into the
 * wanted state. The tour opens a stop's path, or one made from its route without the leading
 * group, runs the act and then inspects whatever is on the screen. Helpers shared by several stops
 * tap through to a request, a form step or a lost answer. In tour.ts, stops with comesLast follow
 * the others, in both looks.
 */
import type { Page } from "playwright-core";
import { button, field, shown } from "../app.ts";
import { attach, openMessageMenu, picker, select, tick } from "../conversations.ts";
import { inSheet, loseAnswers } from "../steps.ts";
import type { Stop } from "../stop.ts";

/** A form that may have been sent: neither answer to its request has arrived. */
async function loseLeaver({ page, t, ...watched }: Parameters<NonNullable<Stop["act"]>>[0]) {
  // Must come before the requests fail, or their errors would count as problems of the page. In
  // tour.ts it also keeps the next stop from going on in this page.
  watched.allowProblem(/ERR_FAILED/u);
  await select(page, t("staff.employee"), "Tom Bailey");
  await inSheet(picker(page, t("staff.lastWorkingDay")), async (sheet) => {
    // The list of months starts at 0, so index 10 is the eleventh, and the day picked is 15
    // November 2026. Without exact, a short name could also match a longer one that contains it.
    for (const name of ["15", t("common.monthsShort")[10] ?? "", "2026"])
      await sheet.getByRole("button", { name, exact: true }).click();
  });
  await select(page, t("staff.reason"), t("staff.reasonResigned"));
  // Set up before the tap on the send button, since it can only affect requests that are still to
  // come.
  await loseAnswers(page, "**/v1/requests", 2);
  await page.getByTestId("w10.send").click();
  await shown(page, t("common.maybeDone")).waitFor();
}

const LIST = "(app)/requests";
const STAFF = "(app)/employer/staff";
const CONVERSATION = "(app)/chat/[conversationId]";
/**
 * Spread first in a stop, so that keys written after it win: "request kinds, for an Owner" keeps
 * the route but replaces the employee.
 */
const FORM = { route: `${LIST}/new`, as: "employee" } as const;
/**
 * The route names the screen that is inspected, while the path opens the list, because the id of a
 * request isn't known here. The act has to tap its way from one to the other.
 */
const DETAIL = { route: `${LIST}/[id]`, as: "employee", path: "/requests" } as const;
const STARTER = { route: `${STAFF}/starter`, as: "owner" } as const;

/**
 * The title must already be on the open screen. Where it occurs more than once, the last one is
 * tapped. Waiting for the RQ- heading keeps the tour from inspecting the list instead of the
 * request.
 */
async function openRequest(page: Page, title: string): Promise<void> {
  await shown(page, title).last().click();
  await page.getByRole("heading", { name: /^RQ-/u }).waitFor();
}

/**
 * Expects the form at its first step and taps once for each step in between: step 4 takes three
 * taps, step 1 none. The pattern covers both test ids that the button to the next step can have.
 */
async function goToStep(page: Page, step: number): Promise<void> {
  for (let at = 1; at < step; at += 1) await page.getByTestId(/^w09\.(?:next|check)$/u).click();
}

export const stops: Stop[] = [
  { name: "requests", route: LIST, as: "employee" },
  { name: "requests, for a leaver", route: LIST, as: "leaver" },
  { name: "request kinds", ...FORM },
  { name: "request kinds, for an Owner", ...FORM, as: "owner" },
  {
    name: "request form, payslip question",
    ...FORM,
    path: "/requests/new?kind=payslip_query",
    // Any payslip with a pound sign will do. The wait at the end makes sure that the finished
    // attachment is inspected, not one still on its way.
    async act({ page, t }) {
      await select(page, t("requests.payslip"), /£/u);
      await attach(button(page, t("requests.attachFile")), "timesheet.pdf");
      await shown(page, t("requests.attachDone")).waitFor();
    },
  },
  { name: "request form, details", ...FORM, path: "/requests/new?kind=details_change" },
  { name: "request form, problem", ...FORM, as: "owner", path: "/requests/new?kind=correction" },
  {
    name: "request form, discard",
    ...FORM,
    path: "/requests/new?kind=document_request",
    // Going back with a subject typed in brings up the question whether to discard it, and that
    // question is what the stop shows.
    async act({ page, t }) {
      await field(page, t("requests.subject")).fill("P60");
      await button(page, "Back").click();
      await button(page, t("requests.discard")).waitFor();
    },
  },
  {
    name: "request, waiting",
    ...DETAIL,
    act: ({ page }) => openRequest(page, "Saturday overtime"),
  },
  {
    name: "request, resolved",
    ...DETAIL,
    // A resolved request is under the closed tab, so the tab has to be changed before the title
    // can be found.
    async act({ page }) {
      await page.getByTestId("requests.tab.closed").click();
      await openRequest(page, "Letter for my mortgage");
    },
  },
  {
    name: "request, starter",
    ...DETAIL,
    as: "owner",
    act: ({ page }) => openRequest(page, "Hannah Reid"),
  },
  {
    name: "request, change",
    ...DETAIL,
    as: "owner",
    path: "/employer/staff",
    // Starts from the staff page instead of the requests, and finds the change by its translated
    // status, so the last resolved entry is opened.
    act: ({ page, t }) => openRequest(page, t("requests.statusResolved")),
  },

  { name: "staff changes", route: STAFF, as: "owner" },
  { name: "starter form, person", ...STARTER },
  { name: "starter form, address", ...STARTER, act: ({ page }) => goToStep(page, 2) },
  { name: "starter form, job", ...STARTER, act: ({ page }) => goToStep(page, 3) },
  {
    name: "starter form, tax",
    ...STARTER,
    async act({ page, t }) {
      await goToStep(page, 4);
      await page.getByRole("radio", { name: t("staff.declB") }).click();
      await tick(page, t("staff.studentLoan"));
    },
  },
  {
    name: "starter form, summary",
    ...STARTER,
    // The names are filled in before the four taps, while the first step with their fields is
    // still open.
    async act({ page, t }) {
      await field(page, t("staff.firstName")).fill("Noah");
      await field(page, t("staff.lastName")).fill("Clarke");
      await goToStep(page, 5);
    },
  },
  {
    name: "leaver form",
    route: `${STAFF}/leaver`,
    as: "owner",
    act: ({ page, t }) => select(page, t("staff.reason"), t("staff.reasonDeath")),
  },
  {
    name: "change form",
    route: `${STAFF}/change`,
    as: "owner",
    act: ({ page, t }) => tick(page, t("staff.changePay")),
  },

  {
    name: "chat",
    route: CONVERSATION,
    as: "employee",
    path: "/chat",
    comesLast: true,
    // The path has no conversation id, so the wait for a known message shows that the conversation
    // itself has opened.
    act: ({ page }) => shown(page, "the 28th").waitFor(),
  },
  {
    name: "chat, read-only",
    route: "(app)/chat",
    as: "leaver",
    act: ({ page, t }) => shown(page, t("chat.noConversation")).waitFor(),
  },
  {
    name: "chat, message menu",
    route: CONVERSATION,
    as: "owner",
    path: "/chat",
    comesLast: true,
    act: ({ page }) => openMessageMenu(page, "hours are all in"),
  },
  {
    name: "chat, a message without an answer",
    route: CONVERSATION,
    as: "owner",
    path: "/chat",
    comesLast: true,
    // The problem is allowed and the route blocked before anything is sent. The pattern matches
    // addresses that end in /messages or go on with a query, so sending and reading both fail, and
    // the message is left marked as maybe sent.
    async act({ page, t, ...watched }) {
      watched.allowProblem(/ERR_FAILED/u);
      // Nothing can be read either: a later read would tell.
      await page.route(/\/messages(?:\?|$)/u, (route) => route.abort());
      await field(page, t("chat.writeMessage")).fill("P45");
      await button(page, t("requests.send")).click();
      await shown(page, t("chat.maybeSent")).waitFor();
    },
  },
  { name: "chat, earlier conversations", route: "(app)/chat/earlier", as: "employee" },
  {
    name: "leaver, leaving a form that may have been sent",
    route: `${STAFF}/leaver`,
    as: "owner",
    comesLast: true,
    // Once the form may have been sent, Back asks first, and the button for staying proves that
    // the question is open.
    async act(context) {
      await loseLeaver(context);
      await button(context.page, "Back").click();
      await button(context.page, context.t("requests.stay")).waitFor();
    },
  },
  {
    name: "leaver, earlier version",
    route: `${STAFF}/leaver`,
    as: "owner",
    comesLast: true,
    // The notes are changed after the first attempt, so the second tap sends a form that differs
    // from the one that may have arrived. The app then offers to send this one too.
    async act(context) {
      const { page, t } = context;
      await loseLeaver(context);
      await page.getByTestId("w10.notes").fill("Two days of holiday are left.");
      await page.getByTestId("w10.send").click();
      await button(page, t("requests.earlierSendToo")).waitFor();
    },
  },
];

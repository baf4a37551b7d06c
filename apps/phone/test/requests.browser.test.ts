/*
 * Drives the request forms and conversations of employees and employers in a browser, with the
 * payroll office answering through the API. One app and one signed-in `office` serve all the
 * tests, so requests made in one are still there in the next. A typical test fills in a form,
 * sends it, and uses `received` to compare what the office got with what was typed. Others cut off
 * or refuse calls to see what the page keeps, or lock the app to see whether unsent work comes
 * back.
 */
import type { StaffRequestDetail } from "@quorvex/contracts/serviceRequest";
import { idText } from "@quorvex/rules/rti/fieldText";
import { screenshot } from "@quorvex/test-kit/tour";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, field, type PhoneApp, shown, startPhoneApp, stayAway, unlock } from "./app.ts";
import {
  attach,
  openedRequest,
  PDF,
  pickDate,
  picker,
  restrictViewer,
  select,
  tick,
  visit,
} from "./conversations.ts";
import { type Office, officeOf } from "./office.ts";
import { inSheet, isInView, loseAnswers, reaches } from "./steps.ts";

let app: PhoneApp;
let office: Office;
beforeAll(async () => {
  app = await startPhoneApp();
  // Read once for all the tests. The employees' names and ids come from this snapshot, even after
  // a test has changed somebody's status on the server.
  office = await officeOf(app);
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

/**
 * Finds the first employee with that first name, so a test has to use a name that is unique in the
 * demonstration.
 */
const idOf = (firstName: string) =>
  idText(office.employees.find((one) => one.firstName === firstName)?._id);
/**
 * The button that leads on has one of two test ids, depending on the step. The pattern takes
 * either, so the caller needn't know which step is open.
 */
const next = (page: Page) => page.getByTestId(/^w09\.(?:next|check)$/u).click();

/** The request that the page shows, as the office reads it. */
async function received(page: Page): Promise<StaffRequestDetail> {
  return (await office.data<{ request: StaffRequestDetail }>("GET", await openedRequest(page)))
    .request;
}

test("a question with an attachment is answered, closed, reopened and withdrawn", async () => {
  const watched = await app.openAs("employee", { path: "/requests" });
  const { page } = watched;
  watched.allowProblem(/415|400|messages|ERR_FAILED/u);
  await button(page, "New request").first().click();
  await page.getByTestId("request.kind.question").click();
  await field(page, "Subject").fill("My tax code");
  // A program isn't accepted as an attachment. The failed file is removed before the right one is
  // attached.
  await attach(button(page, "File"), "setup.exe", "application/x-msdownload");
  await shown(page, "Upload failed").waitFor();
  await button(page, "Remove attachment").click();
  await attach(button(page, "File"), "letter.pdf");
  await shown(page, "Uploaded").waitFor();
  await button(page, "Send").click();
  await shown(page, "Fill this in.").waitFor();
  // Types without choosing a field first. The text arrives only if the refusal has moved the focus
  // to the empty message field.
  await page.keyboard.type("Is this code right?");
  await button(page, "Send").click();

  const path = await openedRequest(page);
  expect(await received(page)).toMatchObject({
    subject: "My tax code",
    payload: { message: "Is this code right?" },
    attachments: [{ name: "letter.pdf" }],
  });
  // The wait starts together with the click. If it started afterwards, a quick response could be
  // missed and the wait would run out.
  const [address] = await Promise.all([
    page.waitForResponse(/attachments\/\w+\/url/u),
    button(page, /^letter\.pdf/u).click(),
  ]);
  const { data } = (await address.json()) as { data: { url: string } };
  expect(await (await fetch(data.url)).text()).toBe(PDF);
  await page.bringToFront();

  await office.data("POST", `${path}/messages`, { text: "Please send the second page." });
  await shown(page, "Please send the second page.").waitFor();
  await button(page, "Attach").click();
  await attach(button(page, "File"), "page2.pdf");
  await shown(page, "Uploaded").waitFor();
  await button(page, "Send").click();
  // An attachment alone isn't a reply: some text has to go with it.
  await shown(page, "Write a few words").waitFor();
  await field(page, "Write a reply").fill("Here it is.");
  // One press of Send makes two attempts, so two aborted calls use up the first press and the
  // second press gets through. The text and the attachment have to survive in between.
  await page.route("**/messages", (route) => route.abort(), { times: 2 });
  await button(page, "Send").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  await button(page, "Send").click();
  await shown(page, "In progress").waitFor();
  expect((await received(page)).thread.at(-1)).toMatchObject({
    text: "Here it is.",
    attachments: [{ name: "page2.pdf" }],
  });
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("");
  // Once the request is in progress, it can't be withdrawn any more. Reopening it below brings the
  // button back.
  expect(await button(page, "Withdraw").count()).toBe(0);

  await office.data("PATCH", path, {
    status: "resolved",
    resolution: { type: "no_change", note: "The code is right." },
  });
  await shown(page, "The code is right.").waitFor();
  await button(page, "Reopen").click();
  // The old result has to disappear before the office reads the request, or the read could come
  // ahead of the reopening.
  await shown(page, "No change needed").waitFor({ state: "hidden" });
  const reopened = await received(page);
  // Reopening sets the status back to open and leaves a message of its own, "Reopen", at the end
  // of the thread.
  expect([reopened.status, reopened.thread.at(-1)?.text]).toEqual(["open", "Reopen"]);

  await button(page, "Withdraw").click();
  await page.getByRole("dialog").getByRole("button", { name: "Withdraw" }).click();
  await shown(page, "Closed. Send a new request if needed.").waitFor();
  await button(page, "Back").click();
  // The withdrawn request leaves the open list and is found under the closed tab.
  await shown(page, "My tax code").waitFor({ state: "hidden" });
  await page.getByTestId("requests.tab.closed").click();
  await button(page, /^My tax code.*Withdrawn/u).waitFor();
});

test("a request that was answered behind another screen is up to date on the way back", async () => {
  const phone = await app.signIn("employee");
  const { defaultLinkId: linkId } = await phone.data("GET /employments");
  const { items } = await phone.data<{ items: { pubId: string }[] }>(
    `GET /employments/${linkId}/payslips`,
  );
  const { request } = await phone.data<{ request: { id: string } }>("POST /requests", {
    linkId,
    kind: "payslip_query",
    publicationId: items.at(-1)?.pubId,
    payload: { category: "hours", message: "Is this right?" },
  });
  // Starts behind the lock, which leaves time to set up the socket route before the request's page
  // is loaded.
  const watched = await app.openLocked(phone);
  const { page } = watched;
  watched.allowProblem(/^401 GET /u);
  // No live event arrives.
  await page.routeWebSocket(/socket\.io/u, () => {});
  // Playwright routes only sockets that are opened after the route is set, so the page is loaded
  // here and not earlier.
  await page.goto(`${app.url}/requests/${request.id}`);
  await unlock(watched);
  await button(page, /^View payslip/u).click();
  await shown(page, "View your query").waitFor();
  await office.data("POST", `/requests/${request.id}/messages`, { text: "It is." });
  // The reply is on the server, but the page can't know yet. This rules out that a live event
  // brought it, so its arrival after Back comes from a fresh load.
  expect(await page.getByText("It is.").count()).toBe(0);
  await button(page, "Back").click();
  await shown(page, "It is.").waitFor();
});

test("a list whose reload gets no answer stays, and says so; after a refusal it goes", async () => {
  const phone = await app.signIn("employee");
  const { defaultLinkId: linkId } = await phone.data("GET /employments");
  const { request } = await phone.data<{ request: { id: string } }>("POST /requests", {
    linkId,
    kind: "question",
    subject: "Parking",
    payload: { message: "Is there any?" },
  });
  const watched = await app.openAs("employee", { path: "/requests" });
  const { page } = watched;
  watched.allowProblem(/ERR_FAILED|403/u);
  const row = button(page, /^Parking/u);
  await row.waitFor();
  // The question mark limits the route to the list with its query. A call for a single request
  // doesn't match.
  const list = /\/v1\/requests\?/u;
  await page.route(list, (route) => route.abort());
  // Its live event makes the list reload.
  await office.data("POST", `/requests/${request.id}/messages`, { text: "Behind the workshop." });
  await shown(page, "Couldn’t refresh.").waitFor();
  // A missing answer says nothing about the rows already shown, so they stay. The 403 below does:
  // access is gone, and the rows have to go with it.
  expect(await row.count()).toBe(1);
  await screenshot(page, "phone", "requests.not-reloaded");

  await page.unroute(list);
  await page.route(list, (route) => route.fulfill({ status: 403, json: { success: false } }));
  await button(page, "Retry").click();
  await shown(page, "No access").waitFor();
  expect(await row.count()).toBe(0);
});

test("an error without a field shows above the button, and a started form asks before it is dropped", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new" });
  const { page } = watched;
  watched.allowProblem(/400/u);
  await page.getByTestId("request.kind.details_change").click();
  // Nothing is filled in, and no single field is to blame, so the message belongs to the form as a
  // whole.
  await button(page, "Send").click();
  await shown(page, "Fill in at least one new detail.").waitFor();
  await field(page, "Phone").fill("call me");
  await button(page, "Send").click();
  await shown(page, "Enter a phone number like").waitFor();
  await button(page, "Back").click();
  await button(page, "Keep editing").click();
  expect(await field(page, "Phone").inputValue()).toBe("call me");
  await button(page, "Back").click();
  // Discarding leads back to the choice of kinds, where the test starts a different form.
  await button(page, "Discard").click();
  await page.getByTestId("request.kind.payslip_query").click();

  await select(page, "Category", "Overtime");
  // Any payslip with an amount will do. Its id is read from the received request below, and the
  // link has to lead to that same payslip.
  await select(page, "Payslip", /£/u);
  await field(page, "Message").fill("Six hours are missing.");
  await button(page, "Send").click();
  const { publicationId, category } = await received(page);
  expect(category).toBe("overtime");
  await button(page, /^View payslip/u).click();
  await reaches(page, `/employee/payslips/${publicationId}`);
});

test("a request whose two answers got lost is in the list on the way back", async () => {
  const watched = await app.openAs("employee", { path: "/requests" });
  const { page } = watched;
  watched.allowProblem(/ERR_FAILED/u);
  await button(page, "New request").first().click();
  await page.getByTestId("request.kind.question").click();
  await field(page, "Subject").fill("Night shifts");
  await field(page, "Message").fill("Are they paid extra?");
  // Both attempts of the one press go without an answer, so the page can't tell whether the
  // request exists.
  await loseAnswers(page, "**/v1/requests", 2);
  await button(page, "Send").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  await button(page, "Back").click();
  await button(page, "Leave").click();
  await page.getByTestId("request.kind.question").waitFor();
  await button(page, "Back").click();
  // Exactly one row: the request did arrive, and the second attempt didn't create another.
  await expect.poll(() => button(page, /^Night shifts/u).count()).toBe(1);
});

test("however often a send fails, the form stays where the first failure has moved it", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new" });
  const { page } = watched;
  watched.allowProblem(/ERR_FAILED/u);
  await page.getByTestId("request.kind.question").click();
  await field(page, "Message").fill("Are night shifts paid extra?");
  // With the keyboard open.
  await page.setViewportSize({ width: 375, height: 407 });
  // Counts the aborted calls. Each press makes two, so the total is 2 after the first round and 8
  // after the fourth.
  let lost = 0;
  await page.route("**/v1/requests", (route) => {
    lost += 1;
    return route.abort();
  });
  for (const times of [1, 2, 3, 4]) {
    await button(page, "Send").click();
    // From the second round on, the message may still be there from the round before. The count
    // shows that this press has really failed too.
    await expect.poll(() => lost).toBe(2 * times);
    await shown(page, "No answer, so this may have worked.").waitFor();
  }
  expect(await isInView(field(page, "Subject"))).toBe(true);
});

test("typed work is there again after the PIN, and a reply also on the way back", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new" });
  const { page } = watched;
  await page.getByTestId("request.kind.question").click();
  await field(page, "Message").fill("Is this code right?");
  await attach(button(page, "File"), "letter.pdf");
  await shown(page, "Uploaded").waitFor();
  // An absence of 6 is long enough for the lock, so the form has to be restored after the PIN, its
  // attachment included.
  await stayAway(page, 6);
  await unlock(watched);
  await expect.poll(() => field(page, "Message").inputValue()).toBe("Is this code right?");
  await shown(page, "letter.pdf").waitFor();
  await button(page, "Send").click();

  const request = await openedRequest(page);
  await field(page, "Write a reply").fill("I have found");
  await button(page, "Back").click();
  // Waits until the request is really left. Otherwise the text could simply still be standing in
  // the field, and the test would show nothing about the saved draft.
  await page.waitForURL((url) => url.pathname !== request);
  await visit(page, request);
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("I have found");
  await button(page, "Send").click();
  // An empty field means that the reply was sent and its draft dropped.
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("");
  // What was sent doesn't wait in the next form.
  await visit(page, "/requests/new?kind=question");
  await expect.poll(() => field(page, "Message").inputValue()).toBe("");
});

test("a half-filled starter form is there again after the PIN, on the same step", async () => {
  const watched = await app.openAs("owner", { path: "/employer/staff/starter" });
  const { page } = watched;
  await field(page, "First name").fill("Noah");
  await next(page);
  await field(page, "Address line 1").fill("4 Mill Lane");
  await stayAway(page, 6);
  await unlock(watched);
  await expect.poll(() => field(page, "Address line 1").inputValue()).toBe("4 Mill Lane");
  // The first Back goes to the previous step, where the name has to be intact too. The second
  // leaves the form and therefore asks first.
  await button(page, "Back").click();
  expect(await field(page, "First name").inputValue()).toBe("Noah");
  await button(page, "Back").click();
  await button(page, "Discard").click();
  await reaches(page, "/employer");
});

test("a double tap presses nothing in the next step", async () => {
  const watched = await app.openAs("owner", { path: "/employer/staff/starter" });
  const { page } = watched;
  watched.allowProblem(/^400 /u);
  // A step can be left with its fields empty. What is missing comes up when the form is sent.
  await next(page);
  await field(page, "Address line 2").fill("Leeds");
  await next(page);
  await inSheet(picker(page, "Start date"), async (sheet) => {
    // The picker goes from day to month to year. The second tap on "15" must not choose a month
    // that has just appeared under the finger.
    await sheet.getByRole("button", { name: "15", exact: true }).dblclick();
    await sheet.getByRole("button", { name: "Nov", exact: true }).click();
    await sheet.getByRole("button", { name: "2026", exact: true }).click();
  });
  await shown(page, "15 Nov 2026").waitFor();
  await next(page);
  let sends = 0;
  // Counts every POST from here on. The double tap opens the summary, and its second tap must not
  // press Send there, so the one POST expected below is the deliberate press.
  page.on("request", (request) => request.method() === "POST" && sends++);
  await page.getByTestId("w09.check").dblclick();
  await button(page, "Send to payroll team").click();
  await shown(page, "Fill this in.").first().waitFor();
  expect(sends).toBe(1);
});

test("a new address and name reach the office; half an address is refused", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=details_change" });
  const { page } = watched;
  watched.allowProblem(/400/u);
  await field(page, "Last name").fill("Bailey-Shaw");
  // A postcode alone counts as the start of an address, so the form then asks for both lines, one
  // refusal at a time. It is typed without a space in small letters and reaches the office as "LS1
  // 4AP".
  await field(page, "Postcode").fill("ls14ap");
  await button(page, "Send").click();
  await shown(page, "Fill this in.").waitFor();
  await field(page, "Address line 1").fill("4 Mill Lane");
  await button(page, "Send").click();
  await shown(page, "Enter a second line, such as the town.").waitFor();
  await field(page, "Address line 2").fill("Leeds");
  await button(page, "Send").click();
  // `toEqual` allows no further fields, so details that were left empty must not be sent as
  // blanks.
  expect((await received(page)).payload).toEqual({
    fields: {
      address: { line1: "4 Mill Lane", line2: "Leeds", postcode: "LS1 4AP" },
      name: { last: "Bailey-Shaw" },
    },
  });
  await shown(page, "4 Mill Lane, Leeds, LS1 4AP").waitFor();
});

test("a problem reported from a pay run is linked to it; a Viewer without the right can only read it", async () => {
  const { page } = await app.openAs("owner", {
    path: "/employer/payruns",
    today: app.system.today(),
  });
  await shown(page, "Accepted").first().click();
  await button(page, "Report a problem").click();
  await picker(page, "Pay run (optional)")
    .getByText(/^Month \d/u)
    .waitFor();
  // The pay run is fixed by the place the form was opened from, so it is filled in and can't be
  // changed.
  expect(await picker(page, "Pay run (optional)").isDisabled()).toBe(true);
  await select(page, "Employee (optional)", "Tom Bailey");
  await field(page, "Message").fill("His overtime is missing.");
  await button(page, "Send").click();
  // The ids come from the request itself. `batchId` then tells which pay run the link has to open.
  const { id, batchId, employeeId } = await received(page);
  expect(employeeId).toBe(idOf("Tom"));
  await button(page, /^Pay run Paid/u).click();
  await reaches(page, `/employer/payruns/${batchId}`);

  // The right is taken away before the Viewer's page opens, so the page loads with the reduced
  // access from the start.
  await restrictViewer(office);
  // As a notification opens it: an employer has no Requests tab, so the way back is the arrow.
  const { page: viewer } = await app.openAs("viewer", { path: "/requests" });
  await viewer.getByTestId("shell.back").waitFor();
  expect(await button(viewer, "New request").count()).toBe(0);
  await viewer.getByTestId(`requests.row.${id}`).click();
  await shown(viewer, "Replying isn’t part of your access.").waitFor();
  expect(await button(viewer, "Withdraw").count()).toBe(0);
});

test("a starter returns to the step of each refusal, and arrives with the P45", async () => {
  const watched = await app.openAs("owner", {
    path: "/employer/employees",
    timezoneId: "Pacific/Auckland",
  });
  const { page } = watched;
  watched.allowProblem(/400/u);
  await button(page, "New employee").click();
  await field(page, "First name").fill("Noah");
  await field(page, "Last name").fill("Clarke");
  await pickDate(page, "Date of birth", "15 Jul 1998");
  await button(page, "Male").click();
  await field(page, "National Insurance number").fill("not sure");
  // The tick has to outweigh the text typed above it: none of the refusals below is about this
  // field.
  await tick(page, "I don’t know it");
  // An address without the tick would be sent to nobody.
  expect(await field(page, "Email (optional)").count()).toBe(0);
  await tick(page, "Invite them to the app");
  await field(page, "Email (optional)").fill("noah@home.example");
  await next(page);
  await field(page, "Address line 1").fill("4 Mill Lane");
  // The first of three planted mistakes. The others are the salary, which is left out, and the
  // P45, which is promised without a file.
  await field(page, "Postcode").fill("Leeds");
  await next(page);
  await pickDate(page, "Start date", "2 Nov 2026");
  await pickDate(page, "First pay date", "28 Nov 2026");
  await field(page, "Job title").fill("Joiner");
  await select(page, "Pay frequency", "Monthly");
  await next(page);
  await button(page, "Yes").click();
  await next(page);
  // One press finds all three mistakes. The form goes back to the earliest, and after each
  // correction the next button stops at the following one, until the summary appears.
  await button(page, "Send to payroll team").click();

  await shown(page, "Enter a UK postcode").waitFor();
  await field(page, "Address line 2").fill("Leeds");
  await field(page, "Postcode").fill("ls14ap");
  await next(page);
  await shown(page, "Enter an amount in pounds").waitFor();
  await field(page, "Annual salary").fill("£30,000");
  await next(page);
  await shown(page, "Upload the P45").waitFor();
  await attach(button(page, "File"), "p45.pdf");
  await shown(page, "Uploaded").waitFor();
  await next(page);
  await shown(page, "£30,000.00 a year").waitFor();
  await button(page, "Send to payroll team").click();

  const { subject, payload, attachments } = await received(page);
  expect([subject, attachments[0]?.name]).toEqual(["Noah Clarke", "p45.pdf"]);
  // The typed "£30,000" arrives as a plain number. The P45's id has to be that of the attachment,
  // so the office can tell which file it is.
  expect(payload).toMatchObject({
    dateOfBirth: "1998-07-15",
    email: "noah@home.example",
    address: { line2: "Leeds", postcode: "LS1 4AP" },
    pay: { type: "salary", annual: 30_000 },
    p45FileId: attachments[0]?.fileId,
  });
  await button(page, /^p45\.pdf/u).waitFor();
  await button(page, "Back").click();
  await reaches(page, "/employer/employees");
});

test("a leaver, a change and a question are sent from an employee's card", async () => {
  const watched = await app.openAs("owner", {
    path: `/employer/employees/${idOf("Ella")}`,
  });
  const { page } = watched;
  watched.allowProblem(/requests|ERR_FAILED|400/u);
  await button(page, "Report leaving").click();
  await picker(page, "Ella Shaw").waitFor();
  await pickDate(page, "Last working day", "30 Nov 2026");
  // The button stays disabled while the reason is missing, so here there is no refusal to wait
  // for.
  expect(await button(page, "Send").isDisabled()).toBe(true);
  await select(page, "Reason", "Resigned");
  await button(page, "Back").click();
  await button(page, "Keep editing").click();
  // These two calls never reach the server. The request that arrives comes from the second press,
  // with the values that were kept.
  await page.route("**/v1/requests", (route) => route.abort(), { times: 2 });
  await button(page, "Send").click();
  await shown(page, "No answer, so this may have worked.").waitFor();
  await button(page, "Send").click();
  const leaver = await received(page);
  // The test never touches the question about payment after leaving, so `false` is what the form
  // sends by itself.
  expect([leaver.employeeId, leaver.payload]).toEqual([
    idOf("Ella"),
    { lastWorkingDay: "2026-11-30", reason: "resigned", paymentAfterLeaving: false },
  ]);
  await button(page, "Back").click();

  // The card leads to the request instead of a second report, and the form says that there is one.
  await button(page, /^Leaving reported/u).click();
  expect((await received(page)).id).toBe(leaver.id);
  await visit(page, `/employer/staff/leaver?id=${idOf("Ella")}`);
  await button(page, "View request").click();
  expect((await received(page)).id).toBe(leaver.id);
  // Withdrawing the request makes the card offer "Report leaving" again. While the request was
  // open, the card led to it instead.
  await inSheet(button(page, "Withdraw"), (sheet) =>
    sheet.getByRole("button", { name: "Withdraw" }).click(),
  );
  await visit(page, `/employer/employees/${idOf("Ella")}`);
  await button(page, "Report leaving").waitFor();

  await button(page, /^Report a change/u).click();
  await tick(page, "Pay");
  await button(page, "Hourly rate").click();
  // A comma isn't taken as a decimal point. The amount is refused, not guessed as 12.5 or 125, and
  // the same figure with a point arrives as a number.
  await field(page, "Hourly rate").fill("12,5");
  await pickDate(page, "Effective date", "1 Dec 2026");
  await field(page, "Note (optional)").fill("Agreed at her review.");
  await button(page, "Send").click();
  await shown(page, "Enter an amount in pounds").waitFor();
  await field(page, "Hourly rate").fill("12.5");
  await button(page, "Send").click();
  expect((await received(page)).payload).toEqual({
    fields: { pay: { type: "hourly", hourly: 12.5 } },
    effectiveDate: "2026-12-01",
    note: "Agreed at her review.",
  });
  await shown(page, "Agreed at her review.").waitFor();
  await button(page, "Back").click();

  await button(page, "Ask about Ella").click();
  // The form already shows the employee whose card it was opened from, so the test doesn't choose
  // one. The id in the received request confirms it.
  await page.getByTestId("request.questionEmployee").getByText("Ella Shaw").waitFor();
  await field(page, "Message").fill("How much holiday has she left?");
  await button(page, "Send").click();
  expect((await received(page)).employeeId).toBe(idOf("Ella"));
});

test("a person who is beyond the end of the employee list still shows as chosen", async () => {
  // The list has only active employees, so a leaver stands in for the 501st.
  const person = office.employees.find(
    ({ status, firstName }) => status === "active" && !["Amara", "Ella", "Tom"].includes(firstName),
  );
  const id = idText(person?._id);
  // Done before the page opens, so the list it loads no longer has this person. The form has to
  // find the name through the id in its address.
  await office.data("PUT", `/employees/${id}/mark-leaver`, {
    dateOfLeaving: "2026-11-20",
    reasonForLeaving: "RES",
  });
  const { page } = await app.openAs("owner", { path: `/employer/staff/change?id=${id}` });
  // The name may load after the form, so the text is polled. The expected name comes from the
  // snapshot, which the change above doesn't touch.
  await expect
    .poll(() => picker(page, "Employee").innerText())
    .toContain(`${person?.firstName} ${person?.lastName}`);
});

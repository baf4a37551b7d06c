/** What the screens show when the line loses answers: always what the server has. */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import { PHONE_LOGINS } from "@quorvex/demo";
import { startSystem } from "@quorvex/server/test/wholeSystem/system";
import { backdateOwnerLinks } from "@quorvex/server/test/ownerLinks";
import { inDatabase } from "@quorvex/server/test/inDatabase";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, field, type PhoneApp, shown, startPhoneApp, stayAway, unlock } from "./app.ts";
import { offerTransfer, type Office, officeOf } from "./office.ts";
import { inSheet, loseAnswers, stepUp } from "./steps.ts";

let app: PhoneApp;
let office: Office;
beforeAll(async () => {
  app = await startPhoneApp({
    start: () => startSystem({ settings: { TRANSFER_DIRECTOR_APPROVAL: "on" } }),
  });
  office = await officeOf(app);
  // A new Owner can neither start a move nor decline one alone.
  await inDatabase(app.system, () => backdateOwnerLinks(PHONE_LOGINS.owner.email));
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

const confirmed = (opener: Locator) => stepUp(app, opener, PHONE_LOGINS.owner);
const LOST = /ERR_FAILED|ERR_EMPTY_RESPONSE|ERR_CONNECTION|WebSocket/u;

async function asOwner(path: string): Promise<Page> {
  const watched = await app.openAs("owner", { path: `/employer/${path}` });
  watched.allowProblem(LOST);
  return watched.page;
}

test("a transfer code and a move end as the server has them, although each answer is lost", async () => {
  const { next, transferId } = await offerTransfer(app, "offered@bureau.example");
  await office.data("POST", `/company-transfers/${transferId}/cancel`);
  const { data } = await next.call<{ data: { agentCode: string } }>(
    "GET",
    "/company-transfers/agent-code",
  );
  const page = await asOwner("transfers");
  // Nobody can read a code that got lost. The next one replaces it.
  await loseAnswers(page, "**/v1/employer/transfers/code");
  await confirmed(button(page, "Create transfer code"));
  await shown(page, "Couldn’t connect").waitFor();
  await confirmed(button(page, "Create transfer code"));
  await page.getByTestId("transfer.code").waitFor();
  await loseAnswers(page, "**/v1/employer/transfers/code/revoke");
  await confirmed(button(page, "Revoke code"));
  await shown(page, "Code revoked").waitFor();

  await button(page, "Change agent").click();
  await field(page, "Agent code").fill(data.agentCode);
  await button(page, "Find agent").click();
  await loseAnswers(page, "**/v1/employer/transfers");
  await confirmed(button(page, "Send request"));
  await shown(page, "Request sent").waitFor();
  await shown(page, "Started by you").click();
  await loseAnswers(page, "**/cancel");
  await confirmed(button(page, "Cancel request"));
  await shown(page, /^Cancelled$/u).waitFor();
  expect(await shown(page, "Couldn’t connect").count()).toBe(0);
});

test("a changed e-mail address is a success, whichever answer is lost", async () => {
  const phone = await app.signIn("leaver");
  const watched = await app.openAs(phone, { path: "/profile/email" });
  watched.allowProblem(LOST);
  const { page } = watched;
  await field(page, "New email").fill("Priya@New.example");
  await loseAnswers(page, "**/v1/me/email-change");
  await stepUp(app, button(page, "Continue"), phone.login);
  const code = await phone.mailed(undefined, "priya@new.example");
  await shown(page, "We sent a code to").waitFor();
  await loseAnswers(page, "**/v1/me/email-change/verify");
  await field(page, "Code from your email").fill(code);
  await button(page, "Verify").click();
  await page.getByRole("dialog").getByRole("button", { name: "Not now" }).click();
  expect((await phone.data<MeView>("GET /me")).account.email).toBe("priya@new.example");
});

test("a request is sent, answered and withdrawn once, and the screen follows", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  watched.allowProblem(LOST);
  const { page } = watched;
  await field(page, "Message").fill("Are night shifts paid extra?");
  await loseAnswers(page, "**/v1/requests");
  await button(page, "Send").click();
  await page.waitForURL(/\/requests\/\w{24}$/u);
  const path = new URL(page.url()).pathname;

  await field(page, "Write a reply").fill("From 10 pm.");
  await loseAnswers(page, "**/messages");
  await button(page, "Send").click();
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("");
  await shown(page, "From 10 pm.").waitFor();

  await office.data("PATCH", path, { status: "resolved", resolution: { type: "no_change" } });
  await loseAnswers(page, "**/reopen");
  await button(page, "Reopen").click();
  await button(page, "Withdraw").click();
  // Also the repeated send gets no answer, so the screen has to read what has happened.
  await loseAnswers(page, "**/withdraw", 2);
  await page.getByRole("dialog").getByRole("button", { name: "Withdraw" }).click();
  await shown(page, "Closed. Send a new request if needed.").waitFor();
  expect(await shown(page, "Couldn’t connect").count()).toBe(0);
  const { request } = await office.data<{ request: { thread: { text: string }[] } }>("GET", path);
  expect(request.thread.map(({ text }) => text)).toEqual(["From 10 pm.", "Reopen"]);
});

test("a reply that is answered after the lock leaves the text field empty", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  const { page } = watched;
  await field(page, "Message").fill("When is payday?");
  await button(page, "Send").click();
  await field(page, "Write a reply").fill("In October.");
  let answer = (): void => {};
  const isLocked = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(
    "**/messages",
    async (route) => {
      const response = await route.fetch();
      await isLocked;
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  const isAnswered = page.waitForResponse("**/messages");
  await button(page, "Send").click();
  await stayAway(page, 6);
  answer();
  await isAnswered;
  await unlock(watched);
  await shown(page, "In October.").waitFor();
  expect(await field(page, "Write a reply").inputValue()).toBe("");
});

test("a Viewer's new access and removal need no second try", async () => {
  const page = await asOwner("team");
  await button(page, /Viewer/u).click();
  await page.getByRole("switch", { name: "HMRC payments" }).click();
  const loseChange = () =>
    page.route(
      (url) => /\/contacts\/\w+$/u.test(url.pathname),
      (route) => route.fetch().then(() => route.abort()),
      { times: 1 },
    );
  await loseChange();
  await confirmed(button(page, "Save"));
  await button(page, "Invite a viewer").waitFor();

  await button(page, /Viewer/u).click();
  await loseChange();
  await button(page, "Remove viewer").click();
  await page.getByRole("dialog").getByRole("button", { name: "Remove viewer" }).click();
  await button(page, "Invite a viewer").waitFor();
  expect(await button(page, /Viewer/u).count()).toBe(0);
});

test("the last of two languages that were chosen in a hurry stays", async () => {
  const phone = await app.signIn("employee");
  const { page } = await app.openAs(phone, { path: "/profile" });
  const choose = (row: string, language: string) =>
    inSheet(shown(page, row), (sheet) => sheet.getByText(language, { exact: true }).click());
  let release = (): void => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  await page.route("**/v1/me", (route) => held.then(() => route.continue()), { times: 1 });
  await choose("Language", "Türkçe");
  await choose("Dil", "English");
  const lastSave = page.waitForResponse(
    (response) => response.request().postData()?.includes('"en"') ?? false,
  );
  release();
  await lastSave;
  expect((await phone.data<MeView>("GET /me")).account.locale).toBe("en");
});

const ROUNDS = 3;

test("an evening on a line that keeps breaking never empties a tab that was full", async () => {
  const phone = await app.signIn("employee");
  const { defaultLinkId: linkId } = await phone.data("GET /employments");
  const { request } = await phone.data<{ request: { id: string } }>("POST /requests", {
    linkId,
    kind: "question",
    subject: "Parking",
    payload: { message: "Is there any?" },
  });
  const { conversation } = await phone.data<{ conversation: { id: string } }>(
    "POST /conversations/open",
    { linkId },
  );
  const text = "Good evening";
  await phone.data(`POST /conversations/${conversation.id}/messages`, { text, clientId: "e1" });
  const watched = await app.openAs(phone);
  watched.allowProblem(LOST);
  const { page } = watched;
  const tabs = [
    ["payslips", /^August/u],
    ["documents", "P60"],
    ["requests", "Parking"],
    ["chat", text],
    ["home", /take-home pay/u],
  ] as const;
  async function visitTabs(): Promise<void> {
    for (const [tab, content] of tabs) {
      await page.getByTestId(`tab.${tab}`).click();
      await shown(page, content).first().waitFor();
      expect(await shown(page, "Couldn’t connect").count()).toBe(0);
      // A conversation has no tab bar.
      if (tab === "chat") await button(page, "Back").click();
    }
  }
  await visitTabs();
  for (let round = 1; round <= ROUNDS; round += 1) {
    // Its event makes every tab's data old. The home reads its own again at once.
    const isReadAgain = page.waitForRequest(/\/home$/u);
    await office.data("POST", `/requests/${request.id}/messages`, { text: `Round ${round}` });
    await isReadAgain;
    app.line.cut();
    await visitTabs();
    app.line.mend();
  }
  await page.getByTestId("tab.requests").click();
  await button(page, /^Parking.*Waiting/u).click();
  await shown(page, `Round ${ROUNDS}`).waitFor();
});

test("an app that was started without a line comes back by itself", async () => {
  const watched = await app.openLocked("employee");
  watched.allowProblem(LOST);
  watched.allowProblem(/^401 GET /u);
  const { page } = watched;
  app.line.cut();
  await unlock(watched);
  await shown(page, "Couldn’t connect").first().waitFor();
  app.line.mend();
  await shown(page, /take-home pay/u).waitFor();
  expect(await shown(page, "Couldn’t connect").count()).toBe(0);
});

// The last test, because the office loses the company.
test("a declined move, an approved one and the end of an old agent's access need no second try", async () => {
  const first = await offerTransfer(app, "first@bureau.example");
  let page = await asOwner(`transfers/${first.transferId}`);
  await button(page, "Decline").click();
  await field(page, "Reason (required)").fill("We are happy where we are.");
  await loseAnswers(page, "**/reject");
  await confirmed(page.getByRole("dialog").getByRole("button", { name: "Decline" }));
  await shown(page, /^Declined$/u)
    .first()
    .waitFor();

  const { next, transferId } = await offerTransfer(app, "second@bureau.example");
  page = await asOwner(`transfers/${transferId}`);
  // The line stays dead for the screen's own readings too, until the person presses again.
  await loseAnswers(page, "**/approve");
  await page.route(/\/v1\/employer\/transfers\/\w+\?/u, (route) => route.abort());
  await confirmed(button(page, "Approve"));
  await shown(page, "Couldn’t connect").waitFor();
  await page.unrouteAll({ behavior: "ignoreErrors" });
  await button(page, "Approve").click();
  await button(page, "Approve").waitFor({ state: "detached" });
  expect(await page.getByRole("dialog").count()).toBe(0);
  await shown(page, "In review").first().waitFor();
  expect(await shown(page, "Needs you").count()).toBe(0);

  await next.call("POST", `/company-transfers/${transferId}/accept`, {
    hmrcAuthorisedDeclared: true,
  });
  await shown(page, "End their access").click();
  await loseAnswers(page, "**/archive-access/*");
  await confirmed(page.getByRole("dialog").getByRole("button", { name: "End their access" }));
  await shown(page, "Access ended").waitFor();
});

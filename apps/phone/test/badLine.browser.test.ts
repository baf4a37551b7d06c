/** What the screens show when the line loses answers: always what the server has. */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { ClientRequestDetail } from "@quorvex/contracts/serviceRequest";
import { PHONE_LOGINS } from "@quorvex/demo";
import { startSystem } from "@quorvex/server/test/wholeSystem/system";
import { backdateOwnerLinks } from "@quorvex/server/test/ownerLinks";
import { inDatabase } from "@quorvex/server/test/inDatabase";
import type { Locator, Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { currentStep, fromBase32, hotp } from "@quorvex/server/phone/api/accounts/totpCodes";
import { UNREACHABLE } from "@quorvex/test-kit/browser";
import { screenshot } from "@quorvex/test-kit/tour";
import {
  button,
  field,
  type PhoneApp,
  pressKeys,
  shown,
  startPhoneApp,
  stayAway,
  unlock,
} from "./app.ts";
import { attach, openedRequest, pickDate, select, visit } from "./conversations.ts";
import { join, offerTransfer, type Office, officeOf } from "./office.ts";
import { inSheet, loseAnswers, stepUp } from "./steps.ts";

/**
 * All tests here share one system and its data, and what one of them changes stays for the next.
 * That is why some compare with a count taken before, and some make a person of their own with
 * `join`.
 */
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

/**
 * Passes the step-up with the Owner's login, so it fits only pages that `asOwner` or the Owner's
 * `openAs` has opened.
 */
const confirmed = (opener: Locator) => stepUp(app, opener, PHONE_LOGINS.owner);
/**
 * What the app says when neither an answer nor a later reading could settle the outcome. Where a
 * reading can settle it, the tests expect the plain result instead.
 */
const UNKNOWN = "No answer, so this may have worked.";

/**
 * `allInnerTexts` doesn't wait and would return an empty list before the codes are drawn, so
 * "Done" has to be there first.
 */
async function shownCodes(page: Page): Promise<string[]> {
  await button(page, "Done").waitFor();
  return page.getByRole("listitem").allInnerTexts();
}

/**
 * Allows the failed requests that a lost answer leaves behind. It returns only the page, so a test
 * that must unlock again or allow other problems opens its own.
 */
async function asOwner(path: string): Promise<Page> {
  const watched = await app.openAs("owner", { path: `/employer/${path}` });
  watched.allowProblem(UNREACHABLE);
  return watched.page;
}

// The offered transfer is cancelled at once. What the test needs from it is `next`, whose agent
// code the Owner types in further down.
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
  // The lost code can't be shown later, so the first try ends as unknown. The same press again
  // gives a code that can be read.
  await confirmed(button(page, "Create transfer code"));
  await shown(page, UNKNOWN).waitFor();
  await confirmed(button(page, "Create transfer code"));
  await page.getByTestId("transfer.code").waitFor();
  // Unlike a new code, a revoked one has nothing to hand over. The lost answer must therefore end
  // in the plain success, without a second press. The same holds for sending and cancelling below.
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
  // The test keeps this client to read the mailed code and to ask the server at the end. `openAs`
  // hands its refresh token to the page, so its tokens mustn't be refreshed here.
  const phone = await app.signIn("leaver");
  const watched = await app.openAs(phone, { path: "/profile/email" });
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  // Typed with capitals on purpose: the mail and the account are both looked up in lower case
  // below.
  await field(page, "New email").fill("Priya@New.example");
  await loseAnswers(page, "**/v1/me/email-change");
  await stepUp(app, button(page, "Continue"), phone.login);
  const code = await phone.mailed(undefined, "priya@new.example");
  await shown(page, "We sent a code to").waitFor();
  await loseAnswers(page, "**/v1/me/email-change/verify");
  await field(page, "Code from your email").fill(code);
  await button(page, "Verify").click();
  // This dialog comes after a single press of "Verify", so the app has taken the lost answer for a
  // success.
  await page.getByRole("dialog").getByRole("button", { name: "Not now" }).click();
  expect((await phone.data<MeView>("GET /me")).account.email).toBe("priya@new.example");
});

test("a request is sent, answered and withdrawn once, and the screen follows", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  await field(page, "Message").fill("Are night shifts paid extra?");
  await loseAnswers(page, "**/v1/requests");
  await button(page, "Send").click();
  // Reaching the request's own address shows that the app learned the id, although the answer that
  // carried it was lost.
  await page.waitForURL(/\/requests\/\w{24}$/u);
  // The office's API has the same path for a request as the app's screen, so `path` serves for
  // both from here on.
  const path = new URL(page.url()).pathname;

  await field(page, "Write a reply").fill("From 10 pm.");
  await loseAnswers(page, "**/messages");
  await button(page, "Send").click();
  // The box is emptied only when the reply is known to have arrived. `inputValue` reads once, so
  // the check has to poll.
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("");
  await shown(page, "From 10 pm.").waitFor();

  // The office closes the request first, as the app offers "Reopen" only for one that is settled.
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
  // Each text stands there once, so no repeated send was stored as a second message. Reopening
  // leaves an entry of its own, and the first question isn't part of the thread.
  expect(request.thread.map(({ text }) => text)).toEqual(["From 10 pm.", "Reopen"]);
});

test("a reply that is answered after the lock leaves the text field empty", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  const { page } = watched;
  await field(page, "Message").fill("When is payday?");
  await button(page, "Send").click();
  await field(page, "Write a reply").fill("In October.");
  // The empty function only gives the variable a value for the compiler. The promise's executor
  // runs at once and puts the real `resolve` in its place before anyone calls it.
  let answer = (): void => {};
  const isLocked = new Promise<void>((resolve) => {
    answer = resolve;
  });
  await page.route(
    "**/messages",
    async (route) => {
      // The server gets the reply straight away. Only the answer is held back until the app is
      // locked.
      const response = await route.fetch();
      await isLocked;
      await route.fulfill({ response });
    },
    { times: 1 },
  );
  // Begun before the press, so that the answer can't slip by unseen.
  const isAnswered = page.waitForResponse("**/messages");
  await button(page, "Send").click();
  // Six minutes by the page's clock are enough for the app to lock. The answer is let go while the
  // lock is up, and only then is the PIN entered.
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
  // The server carries out the change and the page sees a broken connection. The pattern fits both
  // the saving of permissions and the removal of the contact. It works for one request, so it has
  // to be set again before each of the two presses.
  const loseChange = () =>
    page.route(
      (url) => /\/contacts\/\w+(?:\/permissions)?$/u.test(url.pathname),
      (route) => route.fetch().then(() => route.abort()),
      { times: 1 },
    );
  await loseChange();
  await confirmed(button(page, "Save"));
  // This button belongs to the team's list, so the app has left the Viewer's screen as after an
  // ordinary save.
  await button(page, "Invite a viewer").waitFor();

  await button(page, /Viewer/u).click();
  await loseChange();
  await button(page, "Remove viewer").click();
  await page.getByRole("dialog").getByRole("button", { name: "Remove viewer" }).click();
  await button(page, "Invite a viewer").waitFor();
  // The absence of an error isn't enough: the Viewer must also be gone from the list.
  expect(await button(page, /Viewer/u).count()).toBe(0);
});

test("the last of two languages that were chosen in a hurry stays", async () => {
  const phone = await app.signIn("employee");
  const { page } = await app.openAs(phone, { path: "/profile" });
  // The row is found by its label in the language of the moment, which is why the second choice
  // looks for "Dil".
  const choose = (row: string, language: string) =>
    inSheet(shown(page, row), (sheet) => sheet.getByText(language, { exact: true }).click());
  let release = (): void => {};
  const held = new Promise<void>((resolve) => {
    release = resolve;
  });
  // Holds the first request before it reaches the server, unlike the tests that lose an answer. If
  // the second choice overtook it, the older language would be stored last and win.
  await page.route("**/v1/me", (route) => held.then(() => route.continue()), { times: 1 });
  await choose("Language", "Türkçe");
  await choose("Dil", "English");
  // Recognises the save of the second choice by its body. The listener has to be in place before
  // `release`.
  const lastSave = page.waitForResponse(
    (response) => response.request().postData()?.includes('"en"') ?? false,
  );
  release();
  await lastSave;
  // Asks the server, because the screen would show English even if the stored value were wrong.
  expect((await phone.data<MeView>("GET /me")).account.locale).toBe("en");
});

async function fillLeaver(page: Page): Promise<void> {
  await select(page, "Employee", "Tom Bailey");
  await pickDate(page, "Last working day", "15 Nov 2026");
  await select(page, "Reason", "Resigned");
}

/**
 * Counts on the server, through the office. The screen alone couldn't tell a repeated send from a
 * second request.
 */
const leavers = async () => {
  const { items } = await office.data<{ items: { kind: string }[] }>("GET", "/requests");
  return items.filter(({ kind }) => kind === "leaver").length;
};

// Three versions of one form differ only in the last working day: the 15th, the 16th and the 17th.
// The day on a screen therefore tells which version it shows.
test("leaving doesn't take a request back, and the person decides about a second version", async () => {
  const page = await asOwner("staff/leaver");
  const before = await leavers();
  await fillLeaver(page);
  let lose = (): void => {};
  const isLeaving = new Promise<void>((resolve) => {
    lose = resolve;
  });
  // Both the send and its repeat reach the server, and both lose their answer. They wait for
  // `lose`, so that "Back" can be pressed while the outcome is still open.
  await page.route(
    "**/v1/requests",
    async (route) => {
      await route.fetch();
      await isLeaving;
      await route.abort();
    },
    { times: 2 },
  );
  await button(page, "Send").click();
  await button(page, "Back").click();
  await shown(page, "This may already have been sent, and leaving doesn’t take it back.").waitFor();
  await screenshot(page, "phone", "bad line, leaving a sent form");
  await button(page, "Stay").click();
  lose();
  await shown(page, UNKNOWN).waitFor();

  // A changed day makes this another version, not a repeat of the first. The app must ask before
  // it sends it as well.
  await pickDate(page, "Last working day", "16 Nov 2026");
  await button(page, "Send").click();
  await shown(page, "An earlier version has already arrived.").waitFor();
  await screenshot(page, "phone", "bad line, earlier version");
  // Two sends have arrived but only one request exists, and the 16th hasn't been stored yet: it
  // still waits for the person's decision.
  expect(await leavers()).toBe(before + 1);
  await button(page, "Open it").click();
  await shown(page, "15 Nov 2026").waitFor();
  // Looking at the earlier request must not cost the newer entry, so the form still has the 16th
  // after the way back.
  await button(page, "Back").click();
  await shown(page, "16 Nov 2026").waitFor();
  // The 16th is stored here although both answers are lost. The next version must then again be
  // held against an earlier one.
  await loseAnswers(page, "**/v1/requests", 2);
  await button(page, "Send").click();
  await button(page, "Send this one too").click();
  await shown(page, UNKNOWN).waitFor();
  await pickDate(page, "Last working day", "17 Nov 2026");
  await button(page, "Send").click();
  await button(page, "Send this one too").click();
  await shown(page, "17 Nov 2026").waitFor();
  await page.waitForURL(/\/requests\/\w{24}$/u);
  // One each for the 15th, the 16th and the 17th. The repeats have added none.
  expect(await leavers()).toBe(before + 3);
});

test("the same short reply to two questions arrives twice", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  await field(page, "Message").fill("May I work on Sunday?");
  await button(page, "Send").click();
  const path = await openedRequest(page);
  await field(page, "Write a reply").fill("Yes");
  // The thread can't be read either, so the box keeps its text until the person empties it.
  app.line.cut();
  await button(page, "Send").click();
  await shown(page, UNKNOWN).waitFor();
  // Emptying the box ends the first reply. The same word typed afterwards is a new message and
  // mustn't be taken for a repeat of the old one.
  await field(page, "Write a reply").fill("");
  app.line.mend();
  await office.data("POST", `${path}/messages`, { text: "And on Monday?" });
  await shown(page, "And on Monday?").waitFor();
  await field(page, "Write a reply").fill("Yes");
  await button(page, "Send").click();
  await expect.poll(() => field(page, "Write a reply").inputValue()).toBe("");
  const { request } = await office.data<{ request: { thread: { text: string }[] } }>("GET", path);
  // The first "Yes" stands before the office's question, so it had arrived although its answer was
  // lost. A thread with a single "Yes" would mean that the second was swallowed as a duplicate.
  expect(request.thread.map(({ text }) => text)).toEqual(["Yes", "And on Monday?", "Yes"]);
});

test("a request waits for its file, and takes it along when its answer comes to another screen", async () => {
  const watched = await app.openAs("employee", { path: "/requests/new?kind=question" });
  const { page } = watched;
  watched.allowProblem(UNREACHABLE);
  await field(page, "Subject").fill("My mileage");
  await field(page, "Message").fill("The receipt is attached.");
  // Has no limit on its uses, so each upload fails until `unroute` takes it away. "Retry" can only
  // work after that.
  await page.route("**/uploads/presign", (route) => route.abort());
  await attach(button(page, "File"), "receipt.pdf");
  await shown(page, "A file hasn’t been uploaded.").waitFor();
  expect(await button(page, "Send").isDisabled()).toBe(true);
  await page.unroute("**/uploads/presign");
  await button(page, "Retry").click();
  await shown(page, "Uploaded").waitFor();

  // The request is held before it reaches the server, so that its answer comes when the form is no
  // longer the shown screen.
  let goOn = (): void => {};
  const isElsewhere = new Promise<void>((resolve) => {
    goOn = resolve;
  });
  const isStored = page.waitForResponse("**/v1/requests");
  await page.route("**/v1/requests", (route) => isElsewhere.then(() => route.continue()));
  await button(page, "Send").click();
  // Signs in as another device. `app.signIn` would use the demonstration's device and take over
  // from the open page. The sign-in raises the banner whose button leads away from the form.
  await app.servers.phone(PHONE_LOGINS.employee).signIn();
  await page.getByTestId("shell.banner").getByRole("button", { name: "New sign-in" }).click();
  await page.waitForURL((url) => url.pathname !== "/requests/new");
  goOn();
  const { data } = (await (await isStored).json()) as { data: { request: ClientRequestDetail } };
  expect(data.request.attachments).toMatchObject([{ name: "receipt.pdf" }]);
  await button(page, "Back").click();
  // The answer came while another screen was shown, yet the form behind it has to be emptied, file
  // included. Otherwise the person could send the same request again.
  await expect.poll(() => field(page, "Subject").inputValue()).toBe("");
  await shown(page, "receipt.pdf").waitFor({ state: "hidden" });
});

test("hours whose answers were lost are saved once, and corrected ones after them", async () => {
  const page = await asOwner("employees");
  await shown(page, "Ella Shaw").click();
  await button(page, "Enter hours").click();
  await pressKeys(page, "142");
  await loseAnswers(page, "**/hours", 2);
  await button(page, "Save").click();
  await shown(page, UNKNOWN).waitFor();
  // Takes the last digit away, so 142 becomes 14, and the 0 then makes it 140.
  await button(page, "Delete").click();
  await pressKeys(page, "0");
  // Listening starts only now, so the two lost sends of 142 aren't in the list.
  const sent: unknown[] = [];
  page.on("request", (request) => {
    if (request.method() === "POST" && request.url().endsWith("/hours"))
      sent.push((request.postDataJSON() as { hours: number }).hours);
  });
  await button(page, "Save").click();
  await shown(page, "140 hours for this month.").waitFor();
  // The first send finds the 142 hours, and the second replaces them.
  expect(sent).toEqual([140, 140]);
});

test("devices and files wait for the line, and say so", async () => {
  // Gives the Owner a second device. Without one there would be nothing to sign out.
  await app.servers.phone(PHONE_LOGINS.owner).signIn();
  const watched = await app.openAs("owner", { path: "/profile/devices" });
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  // Takes the browser itself off the network, where `app.line` breaks the way between the pages
  // and the API.
  const setOffline = (isOffline: boolean) => page.context().setOffline(isOffline);
  const all = "Sign out all other devices";
  await page.getByTestId("devices.signOutAll").click();
  const confirm = page.getByRole("dialog").getByRole("button", { name: all });
  await confirm.waitFor();
  await setOffline(true);
  await confirm.click();
  await shown(page, UNKNOWN).waitFor();
  await setOffline(false);
  // The dialog has stayed open after the failure, so the same button serves for the second try.
  await confirm.click();
  await page.getByTestId("devices.signOutAll").waitFor({ state: "detached" });

  await visit(page, "/employer/files");
  await button(page, "Upload a file").waitFor();
  await setOffline(true);
  await attach(button(page, "Upload a file"), "rota.pdf");
  await shown(page, "Couldn’t connect.").waitFor();
  await setOffline(false);
  // The list of files can have lost the line, too, and then has a "Retry" of its own.
  const retry = page.getByTestId("files.retryUpload");
  await retry.click();
  await shown(page, "rota.pdf").waitFor();
  expect(await retry.count()).toBe(0);
});

test("a reset link whose answer was lost leads to the sign-in, also when it is used again", async () => {
  // A person of their own, because the test changes the password and the shared logins must keep
  // working.
  const { login } = await join(app, "Isla");
  const watched = await app.open("/forgot");
  watched.allowProblem(UNREACHABLE);
  // The server may answer 400 to a link that has already been used.
  watched.allowProblem(/^400 /u);
  const { page } = watched;
  await field(page, "Email").fill(login.email);
  await button(page, "Send reset link").click();
  const link = await app.servers.phone(login).mailed(/(\/app\/reset-password#t=[\w-]+)/u);
  await page.goto(app.url + link);
  const password = "a brand new long password";
  await field(page, "Password").fill(password);
  await field(page, "Repeat password").fill(password);
  await loseAnswers(page, "**/password/reset");
  // The link is used up by the first send that arrives. The app must not call it invalid
  // afterwards, as the refusal may come from its own earlier success. Both presses therefore end
  // in the same message.
  for (let press = 1; press <= 2; press += 1) {
    await button(page, "Save password").click();
    await shown(page, "No answer, so your new password may already be saved.").waitFor();
    await button(page, "Save password").waitFor();
  }
  expect(await shown(page, "Link not valid").count()).toBe(0);
});

test("a changed password and a deleted account explain the sign-out", async () => {
  const phone = await join(app, "Rhys");
  const opened = await app.openAs(phone, { path: "/profile/password" });
  opened.allowProblem(UNREACHABLE);
  opened.allowProblem(/^401 /u);
  const password = "a brand new long password";
  await field(opened.page, "Current password").fill(phone.login.password);
  await field(opened.page, "New password").fill(password);
  await field(opened.page, "Repeat new password").fill(password);
  await loseAnswers(opened.page, "**/v1/auth/password");
  await button(opened.page, "Change password").click();
  await shown(opened.page, "Your new password may already be saved").waitFor();
  await screenshot(opened.page, "phone", "bad line, signed out after a password");

  // This sign-in works only if the new password was really saved, so it also checks the first half
  // of the test.
  const login = { ...phone.login, password };
  const again = await app.openAs(await app.servers.phone(login).signIn(), {
    path: "/profile/data",
  });
  again.allowProblem(UNREACHABLE);
  again.allowProblem(/^401 /u);
  // The `$` keeps the loss to `/v1/me` itself. Longer paths below it aren't touched.
  await loseAnswers(again.page, /\/v1\/me$/u);
  await again.page.getByTestId("mydata.delete").click();
  await stepUp(app, again.page.getByRole("dialog").getByText("Delete account").last(), login);
  await shown(again.page, "Your account may already be deleted").waitFor();
  expect(await phone.outcome("POST /auth/login", phone.credentials())).toMatch(/^401/u);
});

test("the authenticator's set-up outlasts five minutes elsewhere, and lost codes are made again", async () => {
  const phone = await join(app, "Susan");
  const watched = await app.openAs(phone, { path: "/employer/totp-setup" });
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  await button(page, "Continue").click();
  // Read before the absence and compared after it. A new key would make the entry already added to
  // the authenticator useless.
  const key = await page.getByTestId("totp.key").innerText();
  await stayAway(page, 6);
  await unlock(watched);
  expect(await page.getByTestId("totp.key").innerText()).toBe(key);
  await button(page, "I’ve added it").click();
  // The key is shown in groups with spaces, which have to go before it is decoded.
  const secret = fromBase32(key.replaceAll(" ", ""));
  await loseAnswers(page, "**/totp/enable");
  await field(page, "Authenticator code").fill(hotp(secret, currentStep()));
  await shown(page, "Your authenticator is on. Make your backup codes now.").waitFor();
  await screenshot(page, "phone", "bad line, backup codes not seen");
  await button(page, "New backup codes").click();
  await field(page, "Password").fill(phone.login.password);
  // Takes the code of the next time step, because the current one was spent on switching the
  // authenticator on and a one-time code shouldn't be used twice.
  await page
    .getByRole("dialog")
    .getByLabel("Authenticator code")
    .fill(hotp(secret, currentStep() + 1));
  await button(page, "Share codes").waitFor();
  const codes = await page.getByRole("listitem").allInnerTexts();
  expect(codes).toHaveLength(10);
  await stayAway(page, 6);
  await unlock(watched);
  // The codes must survive the lock unchanged, since the person may not have noted them down yet.
  expect(await page.getByRole("listitem").allInnerTexts()).toEqual(codes);
  await page.getByRole("checkbox").click();
  await button(page, "Finish").click();

  await visit(page, "/profile/security");
  // Each call spends one backup code and asks for a new set. The caller therefore passes a code
  // from the newest set, first `codes[0]` and then `renewed[0]`.
  async function renewCodes(code = ""): Promise<void> {
    await button(page, /^New backup codes/u).click();
    await button(page, "Use a backup code").click();
    await field(page, "Password").fill(phone.login.password);
    await field(page, "Backup code").fill(code);
    await button(page, "Confirm").click();
  }
  await renewCodes(codes[0]);
  const renewed = await shownCodes(page);
  await stayAway(page, 6);
  await unlock(watched);
  expect(await shownCodes(page)).toEqual(renewed);
  await button(page, "Done").click();
  // Here the new codes are lost with the answer. The app can't show them, so it has to warn that
  // the old set may be void.
  await loseAnswers(page, "**/backup-codes");
  await renewCodes(renewed[0]);
  await shown(page, "No answer, so your old codes may no longer work.").waitFor();
});

const ROUNDS = 3;

test("an evening on a line that keeps breaking never empties a tab that was full", async () => {
  const phone = await app.signIn("employee");
  const { defaultLinkId: linkId } = await phone.data("GET /employments");
  // The request and the chat message are made before the page opens, so that their tabs have
  // something that could be lost. Afterwards the session belongs to the page.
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
  watched.allowProblem(UNREACHABLE);
  const { page } = watched;
  // Each tab with a text that only its filled state shows. The order is that of the visits, which
  // end at the home.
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
  // Fills each tab once over a good line. The rounds then test that this content stays.
  await visitTabs();
  for (let round = 1; round <= ROUNDS; round += 1) {
    // Its event makes every tab's data old. The home reads its own again at once.
    const isReadAgain = page.waitForRequest(/\/home$/u);
    await office.data("POST", `/requests/${request.id}/messages`, { text: `Round ${round}` });
    await isReadAgain;
    // Cut only after the home has asked again, so the event has surely arrived and the tabs are
    // visited with old data and no way to renew it.
    app.line.cut();
    await visitTabs();
    app.line.mend();
  }
  await page.getByTestId("tab.requests").click();
  await button(page, /^Parking.*Waiting/u).click();
  // The final check needs a good line: what is kept during a break must still give way to the
  // newest message, here "Round 3".
  await shown(page, `Round ${ROUNDS}`).waitFor();
});

test("an app that was started without a line comes back by itself", async () => {
  // Not `openAs`, which would unlock over a working line. The line has to be cut between the lock
  // and the first readings, so the 401 is allowed by hand here.
  const watched = await app.openLocked("employee");
  watched.allowProblem(UNREACHABLE);
  watched.allowProblem(/^401 GET /u);
  const { page } = watched;
  app.line.cut();
  await unlock(watched);
  await shown(page, "Couldn’t connect").first().waitFor();
  app.line.mend();
  // Nothing is pressed after the line is mended. The app has to try again by itself.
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
  // Also blocks the reading of the transfer, so the app can't find out what became of the approval
  // and has to say so. The pattern asks for a query straight after the id, so it doesn't catch
  // `/approve`.
  await page.route(/\/v1\/employer\/transfers\/\w+\?/u, (route) => route.abort());
  await confirmed(button(page, "Approve"));
  await shown(page, UNKNOWN).waitFor();
  // Removes both routes at once. Handlers that are still running may fail after that, and such
  // errors are ignored.
  await page.unrouteAll({ behavior: "ignoreErrors" });
  // Pressed without `confirmed`: the server already has the approval, so no second step-up may be
  // asked for. The count of dialogs below checks that.
  await button(page, "Approve").click();
  await button(page, "Approve").waitFor({ state: "detached" });
  expect(await page.getByRole("dialog").count()).toBe(0);
  await shown(page, "In review").first().waitFor();
  expect(await shown(page, "Needs you").count()).toBe(0);

  await next.call("POST", `/company-transfers/${transferId}/accept`, {
    hmrcAuthorisedDeclared: true,
  });
  // Offered once the new agent has accepted, and the page shows it without being reloaded.
  await shown(page, "End their access").click();
  await loseAnswers(page, "**/archive-access/*");
  await confirmed(page.getByRole("dialog").getByRole("button", { name: "End their access" }));
  await shown(page, "Access ended").waitFor();
});

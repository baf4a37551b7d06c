/*
 * Drives the phone app's profile pages in a browser: address, password, devices, personal data,
 * notifications, access, language, auto-lock and authenticator. One app serves all the tests and
 * nothing here resets its data, so a change to a demonstration login lasts for the tests that
 * follow. Tests that use up or delete an account therefore take a new one from `join`. A test acts
 * on the page and then checks the result on the screen, in the browser's local storage, or through
 * a phone client that calls the API with a session of its own.
 */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import { PHONE_LOGINS } from "@quorvex/demo";
import { screenshot, settle } from "@quorvex/test-kit/tour";
import type { TestPhone } from "@quorvex/server/test/testPhone";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, field, type PhoneApp, PIN, shown, startPhoneApp, stayAway } from "./app.ts";
import { join } from "./office.ts";
import { reaches, stepUp } from "./steps.ts";

let app: PhoneApp;
beforeAll(async () => {
  // Two instances, because the password test sends its calls to them in turn.
  app = await startPhoneApp({ instances: 2 });
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

/**
 * The button that opens a dialog can have the same name as the one that confirms it, as with
 * "Remove", so the search stays inside the dialog. Without `exact`, Playwright would also accept a
 * longer name that contains this one.
 */
const inDialog = (page: Page, name: string) =>
  page.getByRole("dialog").getByRole("button", { name, exact: true });
const confirm = (page: Page, name: string) => inDialog(page, name).click();
const stored = (page: Page, key: string) =>
  page.evaluate((name) => localStorage.getItem(name), key);
/**
 * Asks the server, so a test sees what was saved and not just what the page shows.
 */
const accountOf = async (phone: TestPhone) => (await phone.data<MeView>("GET /me")).account;

test("a malformed address and a taken one each get their own line, and stay in the field", async () => {
  const phone = await join(app, "Isla");
  const { page } = await app.openAs(phone, { path: "/profile/email" });
  // This address is refused without a step-up. The next one is well formed, so the step-up comes
  // first and the refusal after it.
  await field(page, "New email").fill("isla@nodot");
  await button(page, "Continue").click();
  await shown(page, "Enter a valid email address").waitFor();
  await field(page, "New email").fill(PHONE_LOGINS.employee.email);
  await stepUp(app, button(page, "Continue"), phone.login);
  await shown(page, "Another account uses that address").waitFor();
  expect(await field(page, "New email").inputValue()).toBe(PHONE_LOGINS.employee.email);
});

test("a changed address needs its code, and can be passed on to the payroll team", async () => {
  const phone = await join(app, "Ella");
  const { page } = await app.openAs(phone, { path: "/profile/email" });
  // The spaces are there on purpose: the code has to arrive at the trimmed address, and the
  // account has to store it trimmed.
  await field(page, "New email").fill(" ella@new.example ");
  await stepUp(app, button(page, "Continue"), phone.login);
  const code = await phone.mailed(undefined, "ella@new.example");
  await shown(page, "We sent a code to").waitFor();
  const boxes = field(page, "Code from your email");
  // Picks a code that is sure to be wrong: "000000", or "111111" if the mailed code happens to be
  // "000000".
  await boxes.fill(code === "000000" ? "111111" : "000000");
  await button(page, "Verify").click();
  await shown(page, "Wrong code · 4 tries left").waitFor();
  expect(await boxes.inputValue()).toBe("");
  await screenshot(page, "phone", "profile-e-mail-code");

  await boxes.fill(code);
  await button(page, "Verify").click();
  await confirm(page, "Ask my payroll team");
  // Asking the payroll team opens a new request, whose path ends in an id of 24 characters. The
  // account already has the new address by then.
  await page.waitForURL(/\/requests\/\w{24}$/u);
  expect((await accountOf(phone)).email).toBe("ella@new.example");
  await shown(page, "ella@new.example").waitFor();
});

test("a new password keeps this device signed in on both instances, and signs the others out", async () => {
  const login = PHONE_LOGINS.leaver;
  // Signs in before the password changes, so that this session is one of those the change has to
  // end.
  const other = await app.servers.phone(login).signIn();
  const { page } = await app.openAs("leaver", { path: "/profile/security" });
  let calls = 0;
  // Sends the page's API calls to the two instances in turn: the first to `urls[0]`, the second to
  // `urls[1]`, the third to `urls[0]` again. The answer is handed back under the address the page
  // asked for, so the page notices nothing. A session that just one instance accepted would soon
  // fail here.
  await page.route("**/v1/**", async (route) => {
    const url = route
      .request()
      .url()
      .replace(app.url, app.servers.urls[calls++ % 2] ?? "");
    await route.fulfill({ response: await route.fetch({ url }) });
  });
  await button(page, "Change password").click();
  async function submit(current: string, next: string): Promise<void> {
    await page.getByTestId("sec.cur").fill(current);
    await page.getByTestId("sec.new").fill(next);
    await page.getByTestId("sec.new2").fill(next);
    await page.getByTestId("sec.submit").click();
  }
  const password = "nine orange lorries";
  await submit("not my password", password);
  await shown(page, "Your current password is wrong").waitFor();
  // The current password is right this time, so the refusal is about the new one, which is the
  // same as the old.
  await submit(login.password, login.password);
  await shown(page, "new and hard to guess").waitFor();
  // Playwright tries the newest matching route first, so this one cuts off a single password call
  // before it reaches a server. After that it is used up, and the second press goes through the
  // alternating route with the fields still filled.
  await page.route("**/v1/auth/password", (route) => route.abort(), { times: 1 });
  await submit(login.password, password);
  await shown(page, "No answer, so this may have worked.").waitFor();
  await page.getByTestId("sec.submit").click();
  await reaches(page, "/profile/security");

  // Loads pages that need new data, which shows that this device is still signed in after the
  // change.
  await button(page, "Back").click();
  await shown(page, "take-home pay").click();
  await shown(page, "Total deductions").waitFor();
  // The other session may go on working for a while, so its refusal is awaited for up to a minute.
  await expect.poll(() => other.outcome("GET /me"), { timeout: 60_000 }).toMatch(/^401/u);
  await app.servers.phone({ ...login, password }).signIn();
  // A call may still be in the handler when the test ends. `ignoreErrors` keeps its failure from
  // being reported.
  await page.unrouteAll({ behavior: "ignoreErrors" });
});

test("one device is removed, then all the others", async () => {
  const second = await app.servers.phone(PHONE_LOGINS.owner).signIn();
  await app.servers.phone(PHONE_LOGINS.owner).signIn();
  const { page } = await app.openAs("owner", { path: "/profile/devices" });
  await screenshot(page, "phone", "profile-devices-three");
  // The last row has to be `second`, the earlier of the two extra sign-ins, because that is the
  // session expected to be refused below.
  await button(page, "Remove").last().click();
  // The removal gets no answer while the browser is offline. The dialog stays open, so the same
  // button can be pressed again once the network is back.
  await page.context().setOffline(true);
  await confirm(page, "Remove");
  await shown(page, "No answer, so this may have worked.").waitFor();
  await page.context().setOffline(false);
  await confirm(page, "Remove");
  // Three devices less the removed one leave two, and the one in use has no Remove button, so one
  // button is left.
  await expect.poll(() => page.getByTestId(/^devices\.remove/u).count()).toBe(1);
  await expect.poll(() => second.outcome("GET /me"), { timeout: 60_000 }).toMatch(/^401/u);

  await page.getByTestId("devices.signOutAll").click();
  await confirm(page, "Sign out all other devices");
  await page.getByTestId("devices.signOutAll").waitFor({ state: "detached" });
  await shown(page, "This device").first().waitFor();
});

test("the data is exported by e-mail, and the deleted account ends on sign-in", async () => {
  const phone = await join(app, "Priya");
  const { page } = await app.openAs(phone, { path: "/profile/data" });
  await stepUp(app, page.getByTestId("mydata.download"), phone.login);
  await shown(page, "We’re preparing your data").waitFor();
  // The mail holds a link to the archive. A ZIP file that has entries starts with the letters
  // "PK", so two characters are enough to tell it from an error page.
  const archive = await fetch(await phone.mailed(/(http\S+)/u));
  expect((await archive.text()).slice(0, 2)).toBe("PK");

  await page.getByTestId("mydata.delete").click();
  await stepUp(app, inDialog(page, "Delete account"), phone.login);
  await reaches(page, "/login");
  // Deleting the account must also clear what the device has stored. `getItem` gives null for a
  // key that isn't there.
  const secrets = ["qv.refreshToken", "qv.pinHash", "qv.signedIn"];
  expect(await Promise.all(secrets.map((key) => stored(page, key)))).toEqual([null, null, null]);
  expect(await phone.outcome("POST /auth/login", phone.credentials())).toMatch(/^401/u);
});

test("two switches flipped during one save both survive, under the sender's type names", async () => {
  const phone = await app.signIn("employee");
  const watched = await app.openAs(phone, { path: "/profile/notifications" });
  const { page } = watched;
  const toggle = (name: string) => page.getByRole("switch", { name });
  let release = (): void => {};
  // The promise runs its function at once, so `release` is the real resolver before anything can
  // call it. Until then every call to `/v1/me` waits, which keeps the first save open while the
  // second switch is flipped.
  const held = new Promise<void>((resolve) => (release = resolve));
  await page.route("**/v1/me", (route) => held.then(() => route.continue()));
  await toggle("New payslip").click();
  await toggle("P60 and P45").click();
  release();
  // Two switches give three entries, because "P60 and P45" stands for both `p60_ready` and
  // `p45_ready`.
  await expect
    .poll(async () => (await accountOf(phone)).notificationPrefs)
    .toEqual({ payslip_published: false, p60_ready: false, p45_ready: false });
  await settle(watched);

  // This newer route takes over from the held one, so the save fails. The switch has to go back to
  // on, while the one saved earlier stays off.
  await page.route("**/v1/me", (route) => route.abort());
  await toggle("Chat messages").click();
  await shown(page, "Couldn’t connect").waitFor();
  expect(await toggle("Chat messages").isChecked()).toBe(true);
  expect(await toggle("New payslip").isChecked()).toBe(false);
});

test("a Viewer reads their access, changes the language, and signs out without a network", async () => {
  const phone = await app.signIn("viewer");
  const { page } = await app.openAs(phone, { path: "/profile" });
  const granted = (await phone.data<MeView>("GET /me")).links[0]?.permissions ?? [];
  const rows = page.getByTestId(/^m13\.access/u);
  // The page lists ten rights whether granted or not. The number of rows that end in "Yes" has to
  // match the permissions the server gives for the first link.
  await expect
    .poll(async () => [await rows.count(), await rows.filter({ hasText: /Yes$/u }).count()])
    .toEqual([10, granted.length]);

  await shown(page, "Language").click();
  await page.getByRole("radio", { name: "Türkçe" }).click();
  await expect.poll(async () => (await accountOf(phone)).locale).toBe("tr");
  // From here no API call gets through, so signing out has to clear the stored token without the
  // server's help. The buttons have Turkish names because the language has just changed.
  await page.route("**/v1/**", (route) => route.abort());
  await button(page, "Çıkış yap").click();
  await confirm(page, "Çıkış yap");
  await reaches(page, "/login");
  expect(await stored(page, "qv.refreshToken")).toBeNull();
});

test("auto-lock changes only after the PIN", async () => {
  const { page } = await app.openAs("employee", { path: "/profile/security" });
  // Stops at the PIN prompt, so the caller decides whether the choice is confirmed.
  async function chooseNever(): Promise<void> {
    await button(page, /^Auto-lock/u).click();
    await page.getByRole("radio", { name: "Never" }).click();
    await field(page, "Current PIN").waitFor();
  }
  await chooseNever();
  await field(page, "Current PIN").fill("000000");
  await page.getByRole("alert").waitFor();
  await button(page, "Close").click({ position: { x: 5, y: 5 } });
  // Nothing was stored, so neither the choice nor the wrong PIN has changed the setting.
  expect(await stored(page, "qv.autoLockMs")).toBeNull();

  await chooseNever();
  await field(page, "Current PIN").fill(PIN);
  await button(page, /^Auto-lock.*Never/u).waitFor();
  // With "Never" chosen, the page answers straight after the absence, with no unlocking in
  // between.
  await stayAway(page, 10);
  await button(page, "Change PIN").click();
  await field(page, "Current PIN").waitFor();
});

test("backup codes are renewed, and one of them turns the authenticator off", async () => {
  const phone = await join(app, "Amara");
  await phone.enableAuthenticator();
  const { page } = await app.openAs(phone, { path: "/profile/security" });
  // The code can be undefined when an index finds nothing. The default then turns it into an empty
  // string.
  async function withBackupCode(row: RegExp, code = ""): Promise<void> {
    await button(page, row).click();
    await button(page, "Use a backup code").click();
    await field(page, "Password").fill(phone.login.password);
    await field(page, "Backup code").fill(code);
    await button(page, "Confirm").click();
  }
  await screenshot(page, "phone", "profile-security-authenticator");
  await withBackupCode(/^New backup codes/u, phone.backupCodes[0]);
  await button(page, "Done").waitFor();
  // Reads the new codes from the page, since `phone.backupCodes` still holds the old set. Turning
  // the authenticator off with the first of them shows that the new set works.
  const codes = await page.getByRole("listitem").allInnerTexts();
  expect(codes).toHaveLength(10);
  await screenshot(page, "phone", "profile-backup-codes");
  await button(page, "Done").click();
  await withBackupCode(/^Turn off/u, codes[0]);
  await button(page, "Turn on authenticator").waitFor();
});

/*
 * Drives the phone app in a browser, with its server behind it, to check how a session starts,
 * gets locked and ends. The first group goes through the sign-in form, a mailed code and a first
 * PIN until a home page is reached; the second starts with a stored session, at the lock or past
 * it, or with storage prepared by hand. Failures are made by going offline, by intercepting
 * requests or by breaking a storage write, and are set up before the step that has to meet them.
 * The tests share one app, so a change to an account on the server can outlast its test.
 */
import { PHONE_LOGINS } from "@quorvex/demo";
import { currentStep, fromBase32, hotp } from "@quorvex/server/phone/api/accounts/totpCodes";
import type { Route } from "playwright-core";
import { afterAll, afterEach, beforeAll, describe, expect, test } from "vitest";
import {
  button,
  field,
  type PhoneApp,
  PIN,
  pressKeys,
  setVisible,
  shown,
  startPhoneApp,
  stayAway,
  unlock,
} from "./app.ts";
import { choosePin, enterMailedCode, finishFirstRun, isInView, reaches, signIn } from "./steps.ts";

let app: PhoneApp;
beforeAll(async () => {
  app = await startPhoneApp({ settings: { MOBILE_RATE_DISABLE: "" } });
});
// Only the pages go after each test; the app itself is started once and stopped after the last
// one.
afterEach(() => app.closePages());
afterAll(() => app.stop());

describe("signing in", () => {
  test("says what went wrong, mails a new code on request, and asks for the PIN after a reload", async () => {
    const login = PHONE_LOGINS.employee;
    const watched = await app.open("/");
    const { page } = watched;
    await signIn(page, { ...login, password: "not the password" });
    await shown(page, "Email or password is incorrect").waitFor();
    expect(await field(page, "Password").inputValue()).toBe("");
    await page.context().setOffline(true);
    await signIn(page, login);
    await shown(page, "Can’t reach Quorvex").waitFor();
    await page.context().setOffline(false);
    // The form still holds the right login from the offline attempt, so pressing the button is
    // enough.
    await button(page, "Sign in").click();

    const firstCode = await app.servers.phone(login).mailed();
    // The typed code has to be wrong whatever was mailed: 000000 is typed, unless that is the
    // mailed code, and then 111111.
    await pressKeys(page, firstCode === "000000" ? "111111" : "000000");
    await shown(page, "Wrong code · 4 tries left").waitFor();
    // Long enough to trip the lock, which must not happen without a session.
    await stayAway(page, 6);
    // The resend is known to be through when the address changes. The text that enterMailedCode
    // waits for is on the screen already, so without this wait it could go on too early.
    const firstAddress = page.url();
    await button(page, "Send a new code").click();
    await page.waitForURL((url) => url.href !== firstAddress);
    // The server accepts the code, but its answer gets lost.
    await page.route("**/device/verify", (route) => route.fetch().then(() => route.abort()), {
      times: 1,
    });
    await enterMailedCode(app, page, login);
    await shown(page, "Couldn’t connect").waitFor();
    // The same code is sent again without retyping. The interception was good for one request, so
    // this one gets its answer, and the server has to accept a code that it has already accepted
    // once.
    await button(page, "Verify").click();
    await finishFirstRun(page);
    await reaches(page, "/employee");

    await page.reload();
    await unlock(watched);
    await button(page, "Payslips").waitFor();
  });

  test("a forgotten password is reset through the mailed link", async () => {
    // The new password replaces the old one in this copy, so the signIn below proves that the
    // reset took effect.
    const login = { ...PHONE_LOGINS.leaver, password: "a brand new long password" };
    const { page } = await app.open("/forgot");
    await field(page, "Email").fill(login.email);
    await page.context().setOffline(true);
    await button(page, "Send reset link").click();
    await shown(page, "No answer").waitFor();
    await page.context().setOffline(false);
    await button(page, "Send reset link").click();
    // Only the path and the token behind the # are taken from the mail; the host is that of the
    // app under test.
    await page.goto(
      app.url + (await app.servers.phone(login).mailed(/(\/app\/reset-password#t=[\w-]+)/u)),
    );
    await field(page, "Password").fill(login.password);
    await field(page, "Repeat password").fill(login.password);
    await button(page, "Save password").click();
    await button(page, "Sign in").click();
    await signIn(page, login);
    await enterMailedCode(app, page, login);
    await finishFirstRun(page);
    await button(page, "Documents").waitFor();
    expect(new URL(page.url()).pathname).toBe("/employee");
  });

  test("with the authenticator on, a backup code signs in, and an employer is asked again when the window ends", async () => {
    const login = PHONE_LOGINS.viewer;
    const first = (await app.openAs("viewer", { path: "/employer/totp-setup" })).page;
    await button(first, "Continue").click();
    // The key is shown with spaces for reading, which have to go before it is decoded.
    const secret = fromBase32(
      (await first.getByTestId("totp.key").innerText()).replaceAll(" ", ""),
    );
    await button(first, "I’ve added it").click();
    // A code from ten time steps ahead is well formed but must be refused. Filling in the last
    // digit sends it, so no button is pressed.
    await field(first, "Authenticator code").fill(hotp(secret, currentStep() + 10));
    await shown(first, "That code didn’t work").waitFor();
    await field(first, "Authenticator code").fill(hotp(secret, currentStep()));
    await first.getByRole("checkbox").waitFor();
    const codes = await first.getByRole("listitem").allInnerTexts();
    // Ten backup codes are listed, and Finish stays disabled until the box is ticked.
    expect([codes.length, await button(first, "Finish").isDisabled()]).toEqual([10, true]);
    await first.getByRole("checkbox").click();
    await button(first, "Finish").click();
    await reaches(first, "/employer");

    const { page } = await app.open("/");
    // Each call is given another of the codes saved above, because a backup code is good for one
    // sign-in step only.
    async function useBackupCode(code = ""): Promise<void> {
      await button(page, "Use a backup code").click();
      await field(page, "Backup code").fill(code);
      await button(page, "Verify").click();
    }
    await signIn(page, login);
    await enterMailedCode(app, page, login);
    // What a small phone's keyboard leaves.
    await page.setViewportSize({ width: 360, height: 370 });
    await field(page, "Authenticator code").fill(hotp(secret, currentStep() + 10));
    // Being in the page is not enough: the message must be visible in the 370 pixels of height
    // without scrolling.
    expect(await isInView(shown(page, "That code didn’t work"))).toBe(true);
    await useBackupCode(codes[0]);
    // The twelve hours can't be waited for, so the server's refusal is put in the way.
    await page.route("**/v1/companies/**", (route) =>
      route.fulfill({ status: 403, json: { success: false, code: "MOBILE_MFA_REQUIRED" } }),
    );
    await finishFirstRun(page);
    await shown(page, "Employer access").waitFor();
    // Whoever leaves without a code is told what is missing, and can ask again.
    await button(page, "Back").click();
    await button(page, "Retry").click();
    await shown(page, "Employer access").waitFor();
    // From here the requests reach the server again, so the next code can really open the
    // employer's side.
    await page.unrouteAll();
    // The wait is set up before the code is sent, or a quick answer could be missed. It counts
    // only a successful read, not a refusal.
    const readAgain = page.waitForResponse(
      (response) => response.url().endsWith("/home") && response.ok(),
    );
    await useBackupCode(codes[1]);
    await readAgain;
    await reaches(page, "/employer");
  });
});

describe("the lock", () => {
  test.each(["/employee", "/notifications", "/setup-lock"])(
    "a link to %s waits for the PIN",
    async (path) => {
      const watched = await app.openLocked("employee", { path });
      await shown(watched.page, "Enter your 6-digit PIN").waitFor();
      // Nothing may have failed behind the lock, such as a screen that loads its data before the
      // PIN is entered.
      expect(watched.takeProblems()).toEqual([]);
      await unlock(watched);
      await reaches(watched.page, path);
    },
  );

  test("covers the app in the background, trips after five minutes, and can't be left with Back", async () => {
    const watched = await app.openAs("employee", { path: "/notifications" });
    const { page } = watched;
    await setVisible(page, false);
    await page.getByTestId("shell.cover").waitFor();
    // Four minutes stay under the limit, so the cover goes and the same screen is back without a
    // PIN. The five minutes further down reach the limit.
    await stayAway(page, 4);
    await page.getByTestId("shell.cover").waitFor({ state: "detached" });
    await page.getByRole("heading", { name: "Notifications", exact: true }).waitFor();
    await stayAway(page, 5);
    await shown(page, "Enter your 6-digit PIN").waitFor();
    // textContent includes hidden elements too, so content that is merely hidden behind the lock
    // would fail here.
    expect(await page.locator("body").textContent()).not.toContain("Joinery");
    // pushState changes the address without telling the router. The popstate event is sent by
    // hand, so that the app sees what a press of Back would give it.
    await page.evaluate(() => {
      history.pushState({}, "", "/employee");
      dispatchEvent(new PopStateEvent("popstate"));
    });
    await reaches(page, "/lock");
    await unlock(watched);
    await reaches(page, "/employee");
  });

  test.each([
    ["no network", (route: Route) => route.abort(), "Couldn’t connect"],
    [
      "a server that can't renew the token",
      (route: Route) =>
        route.request().url().endsWith("/auth/refresh")
          ? route.fulfill({ status: 503, json: { success: false } })
          : route.continue(),
      "Something went wrong",
    ],
  ] as const)("with %s, an Owner still lands on the employer's side", async (_, answer, line) => {
    // With every call to the API failing, as in the first row, the employer's side can only be
    // chosen from what the device has stored.
    const { page } = await app.openLocked("owner", { stored: { "qv.role": "employer" } });
    await page.route("**/v1/**", answer);
    await pressKeys(page, PIN);
    await reaches(page, "/employer");
    await shown(page, line).first().waitFor();
    // The account view names the company, so without it the other tabs can't load either.
    for (const tab of ["payruns", "home"]) {
      await page.getByTestId(`tab.${tab}`).click();
      await button(page, "Retry").waitFor();
    }
    await page.unrouteAll();
    await button(page, "Retry").click();
    await shown(page, "Next pay run").waitFor();
    expect(new URL(page.url()).pathname).toBe("/employer");
  });

  test("a network that never answers delays neither the PIN nor the home, and the screen says so", async () => {
    const { page } = await app.openLocked("owner", { stored: { "qv.role": "employer" } });
    // Requests are collected here and neither answered nor aborted, so to the page they stay
    // pending. The reload makes the app start under these conditions too.
    const held: Route[] = [];
    await page.route("**/v1/**", (route) => void held.push(route));
    await page.reload();
    await pressKeys(page, PIN);
    await reaches(page, "/employer");
    await shown(page, "No connection yet").waitFor();
    // Playwright asks the route that was added last first, so this one takes over from the holding
    // one for new requests.
    await page.route("**/v1/**", (route) => route.continue());
    // The reload has ended the requests of the first page.
    await Promise.all(held.map((route) => route.abort().catch(() => {})));
    await button(page, "Retry").click();
    await shown(page, "Next pay run").waitFor();
    expect(await shown(page, "No connection yet").count()).toBe(0);
  });

  test("whoever chose a side that they have lost starts on the other one", async () => {
    // The stored choice names a side that this login cannot open. It is passed over for this start
    // but stays in storage, as the last line checks.
    const { page } = await app.openAs("employee", { stored: { "qv.startRole": "employer" } });
    await reaches(page, "/employee");
    expect(await page.evaluate(() => localStorage.getItem("qv.startRole"))).toBe("employee");
  });

  test("five wrong PINs end the session here and on the server", async () => {
    // The test keeps its own handle on the session that the page uses, so that it can ask the
    // server about it after the page has wiped its copy.
    const phone = await app.signIn("employee");
    const { page } = await app.openLocked(phone, { stored: { "qv.startRole": "employee" } });
    for (const line of [
      "4 attempts left",
      "3 attempts left",
      "2 attempts left",
      "1 attempt left",
      "Wrong PIN 5 times",
    ]) {
      await pressKeys(page, "000000");
      await shown(page, line).waitFor();
    }
    // getItem gives null for a key that is gone. The chosen side goes too, although it is no
    // secret.
    expect(
      await page.evaluate(() =>
        ["qv.refreshToken", "qv.pinHash", "qv.signedIn", "qv.startRole"].map((key) =>
          localStorage.getItem(key),
        ),
      ),
    ).toEqual([null, null, null, null]);
    // The server may hear of the end a little after the screen has changed, so the outcome is
    // polled.
    await expect.poll(() => phone.outcome("GET /me")).toBe("401 MOBILE_SESSION_REVOKED");
  });

  test("a PIN is changed only with the old one, and a failed write is reported", async () => {
    const { page } = await app.openAs("owner", { path: "/setup-lock" });
    await field(page, "Current PIN").fill("000000");
    await shown(page, "That isn’t your current PIN").waitFor();
    await field(page, "Current PIN").fill(PIN);
    // The replacement puts the real setItem back before it throws, so exactly one write fails. The
    // second press of Continue then saves the PIN that is still in the form.
    await page.evaluate(`{
      const { setItem } = Storage.prototype;
      Storage.prototype.setItem = () => {
        Storage.prototype.setItem = setItem;
        throw new Error("the store is full, once");
      };
    }`);
    await choosePin(page, "135791");
    await shown(page, "Couldn’t save your PIN").waitFor();
    await button(page, "Continue").click();
    await reaches(page, "/employer");
    await page.reload();
    // After the reload only the stored PIN counts, so this shows that the second attempt was
    // really written.
    await pressKeys(page, "135791");
    await expect.poll(() => button(page, "Pay runs").count()).toBe(1);
  });

  test("a restored backup, which has no secrets, ends on sign-in", async () => {
    // Storage says that somebody is signed in, but holds neither a refresh token nor a PIN hash.
    // The app must go to sign-in, not to a lock that no PIN could open.
    const { page } = await app.open("/", { stored: { "qv.signedIn": "1" } });
    await shown(page, "Your session has ended").waitFor();
    expect(new URL(page.url()).pathname).toBe("/login");
  });
});

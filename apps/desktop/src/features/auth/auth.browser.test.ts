/*
 * Plays the account pages through in a browser window, against a system that also accepts sign-ins
 * and hands over mail directly. The helpers at the top find fields and buttons by their English
 * labels, so a changed text can break many tests at once. Most flows start as a visitor, while
 * some begin with a session made outside the window. The checks look at what a person would
 * notice: the page, the focus, the messages and what is read out.
 */
import { LOGIN, type Login } from "@quorvex/demo";
import type { Route } from "playwright-core";
import { expect, test } from "vitest";
import { confirmEmail, PASSWORD } from "../../../test/accounts.ts";
import { setUpDesktop, SMALLEST_WINDOW } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();
/**
 * Tests spread this and add their own options. The allow patterns name the failed requests that a
 * test brings about on purpose.
 */
const VISITOR = { as: "visitor", viewport: SMALLEST_WINDOW } as const;

/**
 * Signed-in pages have this button, so waiting for it tells that a sign-in went through.
 */
const account = (app: ClientWindow) => app.button(/^Account/u);
/**
 * Runs inside the page, where document exists, and looks at one moment only. Where the focus moves
 * after a delay, callers poll it.
 */
const hasFocus = (app: ClientWindow, label: string) =>
  app.field(label).evaluate((field) => field === document.activeElement);

/**
 * Returns right after the click, without waiting for an answer, as callers may expect success or
 * refusal.
 */
async function signIn(app: ClientWindow, { email, password }: Login): Promise<void> {
  await app.enter({ "Email address": email, Password: password });
  await app.button("Sign in").click();
}

/**
 * Goes through steps 1 and 2. The type has to be chosen first, because choosing it empties the
 * form. The password can be replaced to provoke a refusal.
 */
async function enterPerson(app: ClientWindow, type: string, email: string, password = PASSWORD) {
  await app.field(type).check();
  await app.button("Next").click();
  await app.choose("Title", "Mrs");
  await app.enter({ "First name": "Ayla", "Last name": "Demir", "Email address": email });
  await app.enter({ Password: password, "Repeat password": password });
  await app.button("Next").click();
}

// Details are keyed by visible label, and stored is what the account must contain afterwards. The
// employer's "123/a 246" covers the split at the slash, the dropped space and the capital letter:
// 123 and A246. For the agent, the account only reports that a gateway password is set.
test.for([
  {
    type: "Agent",
    details: {
      "Agent name": "Demir & Co",
      "HMRC agent ID": "HR1234",
      "Government Gateway user ID": "123456789012",
      "Government Gateway password": "gateway secret",
    },
    stored: { type: "agent", agentName: "Demir & Co", agentGatewayPasswordSet: true },
  },
  {
    type: "Employer",
    details: { "Company name": "Demir Textiles Ltd", "Employer PAYE reference": "123/a 246" },
    stored: { type: "employer", payeReference1: "123", payeReference2: "A246" },
  },
])("$type: register, confirm by the mailed token, sign in", async ({ type, details, stored }) => {
  // Built from the type, so the two runs register different addresses.
  const login = { email: `${stored.type}@demir.example`, password: PASSWORD };
  const app = await desktop.open("/register", VISITOR);
  await enterPerson(app, type, login.email);
  await app.enter(details as unknown as Record<string, string>);
  await app.button("Create account").click();
  await app.page.getByText(login.email).waitFor();
  await app.button("Back to sign in").click();

  // A correct password isn't enough before the address is confirmed: the page must say so and
  // offer the link again.
  await signIn(app, login);
  await app.page.getByRole("alert").getByText("Confirm your email address first").waitFor();
  await app.button("Send the link again").waitFor();
  // Confirms outside the window, so the same sign-in page can be used for the second try.
  await confirmEmail(desktop.system, login.email);
  await signIn(app, login);
  await account(app).waitFor();
  // Signs in once more without the window, to compare what the server holds rather than what the
  // page shows.
  expect((await desktop.system.signIn(login)).user).toMatchObject(stored);
});

test("a refused password leads back to its field, and a lost answer to the same account", async () => {
  // One pattern is for the refused password, the other for the request whose answer is dropped
  // below.
  const allow = [/^400 POST .*register/u, /ERR_FAILED POST .*register/u];
  const app = await desktop.open("/register", { ...VISITOR, allow });
  const email = "same.as.password@demir.example";
  // Uses the address as the password too, which passes the form's check but is refused on sending.
  // The page must then return from step 3 to step 2.
  await enterPerson(app, "Employer", email, email);
  await app.field("Company name").fill("Demir Textiles Ltd");
  await app.button("Create account").click();
  await app.page.getByText("Don't use your name or email address").waitFor();
  await expect.poll(() => hasFocus(app, "Password")).toBe(true);
  await app.enter({ Password: PASSWORD, "Repeat password": PASSWORD });
  await app.button("Next").click();
  // The details typed before the refusal must still be there after the way back.
  expect(await app.field("Company name").inputValue()).toBe("Demir Textiles Ltd");

  // The request reaches the server first and is aborted only afterwards, so the account is created
  // but the page gets no answer. With times set to 1, the next try goes through untouched.
  const loseAnswer = (route: Route) => route.fetch().then(() => route.abort());
  await app.page.route("**/auth/register", loseAnswer, { times: 1 });
  await app.button("Create account").click();
  await app.page.getByText("No answer, so your account may already exist.").waitFor();
  // Sending the same registration again has to end at the mail card, not at a complaint that the
  // address is taken.
  await app.button("Create account").click();
  await app.page.getByText(email).waitFor();
});

test("each page before the sign-in takes the focus, and is read out", async () => {
  const app = await desktop.open("/login", VISITOR);
  const readOut = () => app.page.locator("[aria-live]").first().textContent();
  await expect.poll(() => hasFocus(app, "Email address")).toBe(true);
  await app.page.getByRole("link", { name: "Create an account" }).press("Enter");
  // The type step has no text field to start in, so the first radio button is expected to have the
  // focus.
  await expect.poll(() => hasFocus(app, "Agent")).toBe(true);
  expect(await readOut()).toBe("Create your account: Account type");

  await enterPerson(app, "Employer", "focus@demir.example");
  expect(await readOut()).toBe("Create your account: Details");
  // Another language has another heading, but is no new page.
  await app.page.getByRole("radio", { name: "Türkçe" }).click();
  // Back to English, as the labels below are English. Both switches change the title of the
  // heading, yet its focus effect must not run again.
  await app.page.getByRole("radio", { name: "English" }).click();
  expect(await hasFocus(app, "Company name")).toBe(false);
  await app.field("Company name").fill("Demir Textiles Ltd");
  await app.button("Create account").press("Enter");
  // The mail card has no form, so the heading itself must take the focus.
  const heading = app.page.getByRole("heading", { name: "Check your email" });
  await expect
    .poll(() => heading.evaluate((element) => element === document.activeElement))
    .toBe(true);
  expect(await readOut()).toBe("Check your email");
});

test("by keyboard alone: sign in, reach the page that was asked for, and switch a module", async () => {
  // A visitor may not open this page and lands on the sign-in page; the path asked for must
  // survive until after the sign-in.
  const app = await desktop.open("/modules", VISITOR);
  const { keyboard } = app.page;
  // Checks before each press, so a field that already has the focus costs none. It gives up after
  // 41 presses and names the label, instead of circling the page for good.
  async function tabTo(label: string): Promise<void> {
    for (let presses = 0; !(await hasFocus(app, label)); presses++) {
      if (presses > 40) throw new Error(`Tab never reaches ${label}`);
      await keyboard.press("Tab");
    }
  }
  await expect.poll(app.path).toBe("/login");

  await tabTo("Password");
  // Submits with both fields empty; the focus must jump back to the first one that is wrong.
  await keyboard.press("Enter");
  await expect.poll(() => hasFocus(app, "Email address")).toBe(true);
  await keyboard.type(LOGIN.email);
  await tabTo("Remember me");
  await keyboard.press("Space");
  await tabTo("Password");
  // The line break at the end is typed as Enter and submits the form.
  await keyboard.type(`${LOGIN.password}\n`);

  await expect.poll(app.path).toBe("/modules");
  await tabTo("Calendar");
  await keyboard.press("Space");
  // Takes either state, since the test doesn't fix whether the module was on before.
  await app.toast(/Calendar is switched (on|off)/u);
  // Switching must leave the focus on the switch, or a keyboard user would lose their place.
  expect(await hasFocus(app, "Calendar")).toBe(true);
  expect(await app.page.evaluate(() => localStorage["rememberedEmail"])).toBe(LOGIN.email);
});

test("a member replaces a temporary password, and the page behind works", async () => {
  const login = await desktop.addMember("Nina", "Cole");
  // The wrong tries below are expected to be refused by the server.
  const app = await desktop.open("/modules", { ...VISITOR, allow: [/^40\d PUT .*password/u] });
  await signIn(app, login);
  const dialog = app.page.getByRole("dialog", { name: "Choose your own password" });
  await dialog.waitFor();
  // Escape must not close the dialog; if it did, the fields used next would be gone.
  await app.page.keyboard.press("Escape");

  // Fills all three fields anew, as each try uses another pair of passwords.
  async function change(current: string, next: string): Promise<void> {
    await app.enter({ "Temporary password": current, "New password": next });
    await app.field("Repeat new password").fill(next);
    await app.button("Change password").click();
  }
  // First the same password again, then a wrong current one, each with its own message, and last a
  // valid change.
  await change(login.password, login.password);
  await dialog.getByText("Choose a password that differs").waitFor();
  await change("not the temporary one", PASSWORD);
  await dialog.getByText("The current password is incorrect").waitFor();
  await change(login.password, PASSWORD);
  await dialog.waitFor({ state: "detached" });

  // Shows that the session carries on after the change: a module can be switched, and the member
  // counts as online.
  await app.field("Notes").click();
  await app.toast("Notes is switched on");
  const presence = app.page.getByRole("region", { name: "Who is online" });
  await expect.poll(() => presence.textContent()).toContain("1 online");
});

test("the next person to sign in sees nothing of the last", async () => {
  await desktop.switchOn(["task"]);
  await desktop.session("employer");
  const app = await desktop.open("/modules", { as: await desktop.system.signIn() });
  // Opens the notifications first, so that the page has really loaded data of the first person
  // before they sign out.
  await app.button(/^Notifications, \d+ unread/u).click();
  await app.page.getByText("Pennine Joinery Ltd").first().waitFor();
  await app.page.keyboard.press("Escape");
  await account(app).click();
  await app.page.getByRole("menuitem", { name: "Sign out" }).click();

  await app.page.getByRole("heading", { name: "Sign in" }).waitFor();
  // Signing out by choice must not show the message about an ended session.
  expect(await app.page.getByRole("status").count()).toBe(0);
  await signIn(app, { email: "priya@harbour.example", password: PASSWORD });
  await account(app).waitFor();
  // The first person was on "/modules", but the next one starts at the home page.
  expect(app.path()).toBe("/");
  await app.button("Notifications").click();
  await app.page.getByText("You're all caught up").waitFor();
  // Searches the HTML rather than the visible text, so hidden leftovers count too.
  expect(await app.page.locator("body").innerHTML()).not.toMatch(/Pennine|Grace|Who is online/u);
  expect(String(await app.page.locator("nav").allInnerTexts())).not.toMatch(/Tasks|Transfers/u);
});

test("a revoked token leads to the sign-in page, which says so", async () => {
  const login = await desktop.addMember("Omar", "Aziz");
  // This token is taken before the account is activated, and the window then starts with it
  // although it no longer counts.
  const revoked = await desktop.system.signIn(login);
  await desktop.activate(login);
  const app = await desktop.open("/modules", { as: revoked, allow: [/^401 /u] });
  await app.page.getByRole("heading", { name: "Sign in" }).waitFor();
  await app.page.getByRole("status").getByText("Your session has ended").waitFor();
  // The token must be gone from storage as well, not just from the page.
  expect(await app.page.evaluate(() => localStorage["token"])).toBeUndefined();
});

test("an expired sign-in with a temporary password leaves the sign-in page usable", async () => {
  const login = await desktop.addMember("Ida", "Frost");
  const { user } = await desktop.system.signIn(login);
  // Only the middle part of the token has content. An exp of 1 means one second after the start of
  // 1970, so it expired long ago.
  const storage = { user: JSON.stringify(user), token: `x.${btoa('{"exp":1}')}.x` };
  const app = await desktop.open("/login", { ...VISITOR, allow: [/authcontrol|ERR_FAILED/u] });
  // The token check is left unanswered: its refusal would also close the dialog.
  await app.page.route("**/auth/authcontrol", (route) => route.abort());
  // Object.assign returns the storage object itself; void drops it, so nothing has to be passed
  // back out of the page. The reload below then starts the app with these values.
  await app.page.evaluate((values) => void Object.assign(localStorage, values), storage);
  await app.page.reload();
  await app.page.getByRole("heading", { name: "Sign in" }).waitFor();
  // A count doesn't wait for anything, so the page has to settle first, or a dialog that opens
  // late would be missed.
  await app.settle();
  expect(await app.page.getByRole("dialog").count()).toBe(0);
  await app.page.getByRole("status").getByText("Your session has expired").waitFor();
});

test("a forgotten password is mailed a link", async () => {
  const app = await desktop.open("/login", VISITOR);
  await app.button("Forgot password?").click();
  await app.field("Email address").fill(LOGIN.email);
  await app.button("Send the link").click();
  await app.page.getByText("If this address belongs to an account").waitFor();
  // The token follows the #, a part of the link that browsers don't send to the server.
  expect((await desktop.system.mail.next(LOGIN.email)).links[0]).toContain("#t=");
});

test("the server's rate limit locks the form, also after a restart", async () => {
  const app = await desktop.open("/login", { ...VISITOR, allow: [/^4(?:00|29) /u] });
  const timer = app.page.getByRole("timer");
  // As many as a whole office may send from one address.
  await app.page.evaluate(async (url) => {
    // Posts without a body, so the tries are answered with 400 until the limit turns them into
    // 429; the allow pattern covers both. They come from the page itself, like the sign-in that
    // follows.
    const tries = Array.from({ length: 200 }, () => fetch(url, { method: "POST" }));
    await Promise.all(tries);
  }, `${desktop.system.apiUrl}/auth/login`);
  await signIn(app, { email: "nobody@hill.example", password: "wrong" });
  await timer.waitFor();
  // Matches any time from 10:00 to 19:59, as the countdown is already running when it is read.
  expect(await timer.textContent()).toMatch(/^1\d:\d\d$/u);
  // The lockout has to outlast the page: after the reload the timer returns and the button stays
  // disabled.
  await app.page.reload();
  await timer.waitFor();
  expect(await app.button("Sign in").isDisabled()).toBe(true);
});

test("a computer whose clock is a month ahead says so, and keeps what was typed", async () => {
  // Adds 31 days in milliseconds and keeps the date part of the ISO text, in the order year,
  // month, day.
  const ahead = new Date(Date.now() + 31 * 24 * 3_600_000).toISOString().slice(0, 10);
  const app = await desktop.open("/login", { ...VISITOR, today: ahead });
  await signIn(app, LOGIN);
  // Turns that order round, to day/month/year, as the message prints it.
  const text = `This computer's clock is wrong. It says ${ahead.split("-").toReversed().join("/")}, `;
  await app.page.getByRole("alert").getByText(text).waitFor();
  // The failed sign-in must not empty the form.
  expect(await app.field("Email address").inputValue()).toBe(LOGIN.email);
});

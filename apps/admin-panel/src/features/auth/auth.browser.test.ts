/*
 * Tests signing in, session renewal and role limits in a real browser, starting from an empty data
 * set. The first test keeps two tabs open past the life of their access tokens. The second creates
 * a viewer, switches to that account in the same tab and checks what remains visible and what is
 * refused.
 */
import { ADMIN_PASSWORD } from "@quorvex/server/test/adminProcess";
import type { Page } from "playwright-core";
import { expect, test } from "vitest";
import type { Login } from "../../../test/admins.ts";
import { setUpPanel } from "../../../test/panel.ts";
import type { Tab } from "../../../test/tab.ts";

/**
 * Access tokens last only ten seconds here, so a test can wait for one to expire.
 */
const panel = setUpPanel({ data: "empty", adminSettings: { JWT_ACCESS_TTL: "10s" } });

async function signIn(tab: Tab, { email, password }: Login): Promise<void> {
  await tab.enter({ Email: email, Password: password });
  await tab.button("Sign in").click();
}

/**
 * Counts only links in the main navigation, which is how the tests compare what each role is
 * offered.
 */
const menuOf = (page: Page) => page.getByRole("navigation", { name: "Main" }).getByRole("link");

test("sign in, reload, and outlive the access token in two tabs", async () => {
  const login = await panel.admins.loginOf("super_admin");
  // An unknown address opened by a visitor must end at the login page. The failed sign-ins below
  // are expected to answer with 400 or 401.
  const tab = await panel.open("/nowhere", { as: "visitor", allow: [/^40[01] /u] });
  await expect.poll(() => tab.path()).toBe("/login");
  await signIn(tab, { ...login, password: "short" });
  await tab.sees("Password must be at least 8 characters");
  await signIn(tab, { ...login, password: "a wrong password" });
  await tab.sees("Invalid email or password");
  await signIn(tab, login);
  await tab.sees("Super Admin (super_admin)");
  expect(await menuOf(tab.page).count()).toBe(15);

  await tab.menu("Tax Year Config");
  // The reload discards everything in memory, so seeing the row again means the session was
  // restored and the page kept.
  await tab.page.reload();
  await tab.row("26-27").waitFor();
  const second = await tab.page.context().newPage();
  // Listening starts before the navigation, because the refresh happens during loading and its
  // response could otherwise be missed.
  const restored = second.waitForResponse("**/auth/refresh");
  await second.goto(tab.page.url());
  const { accessToken } = (await (await restored).json()).data;

  // The second tab's token is the newer one: once it has expired, both have.
  const headers = { authorization: `Bearer ${accessToken}` };
  // Asks the server directly rather than through a tab, so checking the token can't cause a tab to
  // renew it.
  const statusOfToken = async () =>
    (await fetch(`${panel.adminApi.url}/auth/me`, { headers })).status;
  await expect.poll(statusOfToken, { interval: 500 }).toBe(401);
  // Both tabs act at the same time with expired tokens and share one set of cookies, so each must
  // still get its data while the other is renewing.
  await Promise.all(
    [tab.page, second].map(async (page) => {
      await menuOf(page).getByText("Admin Users").click();
      await page.getByRole("row").filter({ hasText: login.email }).waitFor();
    }),
  );
  // The three lengths add up to 0 only if all are empty, so no token is left where page scripts
  // can read it. An HttpOnly cookie doesn't appear in document.cookie and so isn't counted.
  expect(
    await tab.page.evaluate(
      () => localStorage.length + sessionStorage.length + document.cookie.length,
    ),
  ).toBe(0);
});

test("a new viewer sees nothing of the previous person, and may change only their own password", async () => {
  const tab = await panel.open("/admins", { allow: [/^40[13] /u] });
  const viewer = { email: "vera@quorvex.example", password: ADMIN_PASSWORD };
  await tab.button("New administrator").click();
  await tab.enter({ Name: "Vera Okafor", Email: viewer.email, Password: viewer.password });
  await tab.button("Create").click();
  await tab.sees(`Created ${viewer.email}.`);
  // Loads the log as the first administrator, so there is earlier data in memory that the next
  // person must not see.
  await tab.menu("Audit Log");
  await tab.row("create").waitFor();

  await tab.button("Logout").click();
  await signIn(tab, viewer);
  await tab.sees("Vera Okafor (viewer)");
  // Four links fewer than the 15 a super admin gets.
  expect(await menuOf(tab.page).count()).toBe(11);
  // Changes the address without a reload, which would clear the memory this test is about.
  // pushState fires no event of its own, so popstate is dispatched by hand to make the router
  // notice.
  await tab.page.evaluate(() => {
    history.pushState(null, "", "/admins");
    dispatchEvent(new PopStateEvent("popstate"));
  });
  await tab.sees("Insufficient permissions");
  // Not a single row may remain from the list the previous administrator had open.
  expect(await tab.page.getByRole("row").count()).toBe(0);

  await tab.menu("Tax Year Config");
  await tab.row("26-27").getByRole("link").click();
  // The viewer can open the form and press Save, but the change itself is refused.
  await tab.button("Save").click();
  await tab.sees("Insufficient permissions");

  await tab.goto("/audit");
  await tab.sees("Insufficient permissions");

  await tab.page.getByRole("link", { name: "Vera Okafor (viewer)" }).click();
  await tab.sees("Change your password");
  // The viewer reaches the password form without the table of administrators.
  expect(await tab.page.getByRole("table").count()).toBe(0);
  await tab.enter({
    "Current password": viewer.password,
    "New password": "a new password",
    "Confirm new password": "another password",
  });
  // The first try uses two different new passwords to bring up the mismatch message, and
  // correcting only the confirmation is then enough.
  await tab.button("Update password").click();
  await tab.sees("New passwords do not match.");
  await tab.enter({ "Confirm new password": "a new password" });
  await tab.button("Update password").click();
  await tab.sees("Password changed successfully.");
  // Staying on the dashboard shows that the password change didn't end the session, which would
  // have led to the login page.
  await tab.goto("/dashboard");
  expect(tab.path()).toBe("/dashboard");
});

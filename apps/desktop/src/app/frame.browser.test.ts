/*
 * Checks the client's frame in a real browser: which menu and pages each account type gets, what
 * survives a reload, where the focus goes, and how the window buttons and banners behave. Tests
 * open a window through the shared desktop fixture and find controls by their visible labels, so a
 * changed text can fail them. Navigation and redirects settle late, so such results are polled
 * rather than read once.
 */
import { openBureau } from "@quorvex/demo";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../test/desktop.ts";
import type { ClientWindow } from "../../test/window.ts";

const desktop = setUpDesktop();

/**
 * This finds the menu by its English name, so it works only while the client is in English.
 */
const menu = (app: ClientWindow) => app.page.getByRole("navigation", { name: "Main menu" });
const isDark = (app: ClientWindow) => app.page.locator("html.dark").isVisible();

test.for([
  { as: "owner", offered: ["Transfers", "My team"], refused: "/team-chat" },
  { as: "employer", offered: ["My team"], refused: "/Transfers" },
  { as: "member", offered: ["Team chat"], refused: "/my-team" },
] as const)("$as has the menu and the pages of that type", async ({ as, offered, refused }) => {
  // The test starts on a page that this account may not see and expects to end at the dashboard.
  const app = await desktop.open(refused, { as });
  await expect.poll(app.path).toBe("/");
  // The pattern matches the three links that differ between accounts. Comparing the whole list
  // also proves that the others are absent: an owner, for one, must not see "Team chat".
  const links = menu(app).getByRole("link", { name: /Transfers|My team|Team chat/u });
  await expect
    .poll(async () => (await links.allInnerTexts()).map((text) => text.trim()))
    .toEqual(offered);

  // Someone who is signed in is sent away from the sign-in page too.
  await app.goto("/login");
  await expect.poll(app.path).toBe("/");
});

test("with nothing stored the client is Turkish and follows the system's theme; choices last", async () => {
  const app = await desktop.open("/modules", { colorScheme: "dark" });
  // Clearing both keys and reloading gives a start without choices, whatever was stored when the
  // window opened.
  await app.page.evaluate(() =>
    ["language", "theme"].forEach((key) => localStorage.removeItem(key)),
  );
  await app.page.reload();
  await app.page.getByRole("heading", { name: "Modüller" }).waitFor();
  expect(await isDark(app)).toBe(true);
  // Following the system must not store a theme, or a later change of the system's theme would be
  // ignored.
  expect(await app.page.evaluate(() => localStorage["theme"])).toBeUndefined();

  await app.button(/^Hesap/u).click();
  await app.page.getByRole("menuitemcheckbox", { name: "English" }).click();
  // The button is now found by its English name, so the language has changed without a reload.
  await app.button(/^Account/u).click();
  await app.page.getByRole("menuitemcheckbox", { name: "Dark theme" }).click();
  await app.button("Collapse the menu").click();
  await app.page.reload();
  // One label proves two stored choices: the menu is still collapsed, and the text is still
  // English.
  await app.button("Expand the menu").waitFor();
  // The system still asks for dark, so a light page shows that the stored choice wins.
  expect(await isDark(app)).toBe(false);
  expect(await menu(app).locator("[aria-current=page]").textContent()).toMatch(/^Modules/u);
});

test("a page that is opened from the old page's own row takes the focus without a frame, and names the window", async () => {
  const { companyId } = await desktop.demo();
  const app = await desktop.open(`/employees/${companyId}`);
  await app.page.getByRole("row", { name: /^Amara Okafor/u }).press("Enter");
  await expect.poll(() => app.page.title()).toBe("Amara Okafor | Quorvex");
  await expect.poll(() => app.page.evaluate(() => document.activeElement?.tagName)).toBe("MAIN");
  // The function runs inside the browser, so it can use nothing from this test's scope.
  const outlineOf = (element: Element) => getComputedStyle(element).outlineStyle;
  expect(await app.page.locator("main").evaluate(outlineOf)).toBe("none");
});

test("the window buttons reach the shell, and the transfer banner closes", async () => {
  const app = await desktop.open("/modules");
  await app.button(/^Notifications/u).click();
  const drawer = app.page.getByRole("dialog");
  await drawer.waitFor();
  // The open drawer hides the rest of the page from the accessibility tree, so the lookup has to
  // include hidden elements.
  await app.page.getByRole("button", { name: "Minimise window", includeHidden: true }).click();
  // Using a window button must not count as a click outside that dismisses the drawer.
  expect(await drawer.isVisible()).toBe(true);
  await app.page.keyboard.press("Escape");
  await drawer.waitFor({ state: "detached" });
  await app.button("Close window").click();
  expect((await app.shell()).windowCommands).toEqual(["minimize", "close"]);

  // The event is raised by hand, so the banner can be tested without a real transfer.
  await app.page.evaluate(() => dispatchEvent(new Event("qv:company-transferring")));
  const banner = app.page.getByRole("status").filter({ hasText: "being moved" });
  await banner.getByRole("button", { name: "Close" }).click();
  await banner.waitFor({ state: "detached" });
});

test("old addresses of a company that has left the office say so", async () => {
  const { companyId } = await desktop.demo();
  const { apiUrl, mailUrl } = desktop.system;
  // This second bureau is signed in while the company belongs to the demo's, so its addresses lead
  // to a company that isn't its own.
  const login = { email: "former@bureau.example", password: "the former bureau's password" };
  await openBureau(apiUrl, mailUrl, login);
  const as = await desktop.system.signIn(login);
  for (const page of ["payroll", "company-details"]) {
    const app = await desktop.open(`/${page}/${companyId}`, { as, allow: [/403/u] });
    await app.page.getByText("This company is no longer with your office").waitFor();
    // Counting doesn't wait, so it comes after the message has appeared. Before that, a missing
    // button would prove nothing.
    expect(await app.page.getByRole("button", { name: "New pay run" }).count()).toBe(0);
  }
});

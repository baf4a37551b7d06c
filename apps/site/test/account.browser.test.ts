import { apiAt, LOGIN, signIn } from "@quorvex/demo";
import { launchBrowser } from "@quorvex/test-kit/browser";
import {
  startSystemWithSite,
  type SystemWithSite,
} from "@quorvex/server/test/wholeSystem/systemWithSite";
import type { Browser, Page } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { register, resetLink } from "./accounts.ts";
import { openVisitor } from "./visitor.ts";

let system: SystemWithSite;
let browser: Browser;

beforeAll(async () => {
  [system, browser] = await Promise.all([startSystemWithSite(), launchBrowser()]);
});
afterAll(() => Promise.all([browser.close(), system.stop()]));

const press = (page: Page, name: string) => page.getByRole("button", { name }).click();
const sees = (page: Page, text: string) => page.getByRole("main").getByText(text).waitFor();

async function choosePassword(page: Page, password: string, repeated = password): Promise<void> {
  await page.getByLabel("New password", { exact: true }).fill(password);
  await page.getByLabel("Repeat the new password").fill(repeated);
  await press(page, "Change password");
}

test("a new account is confirmed by the button only, once, and can then sign in", async () => {
  const login = { email: "nora@weir.example", password: "four quiet harbours" };
  const link = await register(system, login);
  const { page } = await openVisitor(browser);
  await page.goto(link);
  await sees(page, "Nothing is confirmed until you press it.");
  expect(await signIn(system.apiUrl, login)).toBeNull();

  await press(page, "Confirm my email address");
  await sees(page, "Your email address is confirmed.");
  expect(page.url()).toBe(`${system.site.url}/verify-email`);
  expect(await signIn(system.apiUrl, login)).not.toBeNull();
  await page.goto(link);
  await sees(page, "This confirmation link is invalid");
  expect(system.site.logs() + system.logs()).not.toContain(link.split("#t=")[1]);
});

test("a forgotten password is reset, with a second link opened in the same tab", async () => {
  const { page } = await openVisitor(browser);
  await page.goto(`${system.site.url}/reset-password`);
  await sees(page, "This link is invalid or has expired.");
  const link = await resetLink(system, LOGIN.email);
  await page.goto(link);
  await choosePassword(page, "elevenchars");
  await sees(page, "The password must be at least 12 characters.");
  expect(page.url()).toBe(`${system.site.url}/reset-password`);
  await choosePassword(page, "nine green ledgers", "nine green ledger");
  await sees(page, "The two passwords are not the same.");
  await choosePassword(page, LOGIN.password);
  await sees(page, "The new password cannot be the same as the old one.");
  await choosePassword(page, "nine green ledgers");
  await sees(page, "Your password has been changed.");

  expect(await signIn(system.apiUrl, { ...LOGIN, password: "nine green ledgers" })).not.toBeNull();
  const old = await apiAt(system.apiUrl).ask<{ token?: string }>("POST", "/auth/login", LOGIN);
  expect(old.body.token).toBeUndefined();
  await page.goto(link);
  await sees(page, "This link is invalid or has expired.");
  expect(system.site.logs() + system.logs()).not.toContain(link.split("#t=")[1]);
});

test("a new password whose answer is lost leads to the sign-in, also at the second press", async () => {
  const { page } = await openVisitor(browser);
  await page.goto(await resetLink(system, LOGIN.email));
  await page.route("**/password-reset/reset", (route) => route.fetch().then(() => route.abort()), {
    times: 1,
  });
  await choosePassword(page, "ten green ledgers");
  await sees(page, "No answer, so your new password may already be saved.");
  await press(page, "Change password");
  await sees(page, "This link no longer works. Your new password may already be saved");
  expect(await signIn(system.apiUrl, { ...LOGIN, password: "ten green ledgers" })).not.toBeNull();
});

test("with the main API stopped, “Try again” repeats the step that failed", async () => {
  const login = { email: "omar@weir.example", password: "five tall lanterns" };
  const link = await register(system, login);
  const { page } = await openVisitor(browser);
  await page.goto(link);
  await sees(page, "Nothing is confirmed until you press it.");
  await system.stopProcesses();
  await press(page, "Confirm my email address");
  await sees(page, "The server could not be reached.");

  const { page: reset } = await openVisitor(browser);
  await reset.goto(`${system.site.url}/reset-password#t=${"a".repeat(43)}`);
  await sees(reset, "This link is invalid or has expired.");

  await system.restart();
  await press(page, "Try again");
  await sees(page, "Your email address is confirmed.");
  expect(await signIn(system.apiUrl, login)).not.toBeNull();
});

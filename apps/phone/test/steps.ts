/** What a person does on the way into the app. */
import type { PhoneLogin } from "@quorvex/server/test/testPhone";
import type { Page } from "playwright-core";
import { button, field, type PhoneApp, PIN, pressKeys, shown } from "./app.ts";

export const reaches = (page: Page, path: string) =>
  page.waitForURL((url) => url.pathname === path);

export async function signIn(page: Page, { email, password }: PhoneLogin): Promise<void> {
  await field(page, "Email").fill(email);
  await field(page, "Password").fill(password);
  await button(page, "Sign in").click();
}

export async function enterMailedCode(app: PhoneApp, page: Page, login: PhoneLogin): Promise<void> {
  await shown(page, "We sent a code to").waitFor();
  await pressKeys(page, await app.servers.phone(login).mailed());
}

export async function choosePin(page: Page, pin = PIN): Promise<void> {
  await field(page, "New PIN").fill(pin);
  await field(page, "Repeat PIN").fill(pin);
  await button(page, "Continue").click();
}

export async function finishFirstRun(page: Page): Promise<void> {
  await choosePin(page);
  await shown(page, "Know when you’re paid").waitFor();
  await button(page, "Continue").click();
}

export async function createAccount(page: Page, { email, password }: PhoneLogin): Promise<void> {
  await field(page, "Email").fill(email);
  await field(page, "Password").fill(password);
  await field(page, "Repeat password").fill(password);
  await page.getByRole("checkbox").click();
  await button(page, "Create account").click();
}

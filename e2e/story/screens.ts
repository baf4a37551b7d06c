/** Moving about in the desktop and the phone app, and reading amounts from them. */
import { readFile } from "node:fs/promises";
import { readPdf } from "@quorvex/server/test/pdfFiles";
import type { Locator, Page } from "playwright-core";
import { cardOf } from "../../apps/desktop/test/companies.ts";
import type { ClientWindow } from "../../apps/desktop/test/window.ts";
import { button, pressKeys, shown } from "../../apps/phone/test/app.ts";
import { COMPANY } from "./cast.ts";

/** The first PDF waits for the server to start its printer. */
const PRINT_TIMEOUT_MS = 180_000;

export const sees = (page: Page, text: string | RegExp) => shown(page, text).first().waitFor();

export async function openFromMenu(app: ClientWindow, name: string): Promise<void> {
  await app.page.getByRole("navigation").getByRole("link", { name }).first().click();
  await app.settle();
}

export async function openCompany(app: ClientWindow, page: "Employees" | "Payroll" | "Details") {
  await openFromMenu(app, "Companies");
  const name = page === "Details" ? COMPANY.name : page;
  await cardOf(app, COMPANY.name).getByRole("link", { name }).click();
  await app.settle();
}

export const openTab = (page: Page, name: string) => button(page, name).last().click();

export function toPence(pounds: string): number {
  const amount = /\d[\d,]*\.\d\d/u.exec(pounds)?.[0];
  if (!amount) throw new Error(`no amount in "${pounds}"`);
  return Number(amount.replaceAll(/\D/gu, ""));
}

/** The amount in the smallest element that holds both the label and an amount. */
export async function penceBeside(label: Locator): Promise<number> {
  return toPence(await label.locator("xpath=ancestor::*[contains(., '£')][1]").innerText());
}

export function amountsIn(text: string): number[] {
  return (text.match(/£[\d,]+\.\d\d/gu) ?? []).map(toPence);
}

/** A PDF prints its totals as a row of headings above a row of amounts. */
export function amountsUnder(text: string, headings: string[]): number[] {
  const [, below = ""] = text.split(new RegExp(headings.join(String.raw`\s+`), "u"));
  return amountsIn(below).slice(0, headings.length);
}

export async function downloadPdf(control: Locator) {
  const [file] = await Promise.all([
    control.page().waitForEvent("download", { timeout: PRINT_TIMEOUT_MS }),
    control.click(),
  ]);
  return readPdf(await readFile(await file.path()));
}

/** Starts the phone app again, which asks for the PIN. */
export async function reopenPhone(page: Page, origin: string, pin: string): Promise<void> {
  await page.goto(origin);
  await pressKeys(page, pin);
  await page.waitForURL((url) => url.pathname !== "/lock");
}

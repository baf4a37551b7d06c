/** Steps that the tests and the tour of requests, staff changes and chat share. */
import type { LinkedContact } from "@quorvex/contracts/phoneAccess";
import { demonstrateConversations, openSecondBureau, SECOND_LOGIN } from "@quorvex/demo";
import { DEMO_TODAY } from "@quorvex/server/test/wholeSystem/system";
import type { Locator, Page } from "playwright-core";
import type { PhoneApp } from "./app.ts";
import { type Office, officeOf } from "./office.ts";
import { inSheet } from "./steps.ts";

export const PDF = "%PDF-1.4\n%%EOF\n";

export async function addDemoConversations(app: PhoneApp): Promise<void> {
  const { api: bureau, company } = await officeOf(app);
  await demonstrateConversations({ bureau, companyId: company._id }, app.servers.url, DEMO_TODAY);
}

export const picker = (page: Page, label: string) =>
  page.getByRole("button").filter({ has: page.getByText(label, { exact: true }) });

export async function select(page: Page, label: string, option: string | RegExp): Promise<void> {
  await inSheet(picker(page, label), (sheet) =>
    sheet.getByRole("radio", { name: option }).first().click(),
  );
}

/** `date` is written like "15 Jul 2026". */
export async function pickDate(page: Page, label: string, date: string): Promise<void> {
  await inSheet(picker(page, label), async (sheet) => {
    for (const name of date.split(" "))
      await sheet.getByRole("button", { name, exact: true }).click();
  });
}

export const tick = (page: Page, name: string) =>
  page.getByRole("checkbox", { name, exact: true }).click();

export async function attach(
  opener: Locator,
  name: string,
  mimeType = "application/pdf",
  content = PDF,
): Promise<void> {
  const [chooser] = await Promise.all([opener.page().waitForEvent("filechooser"), opener.click()]);
  await chooser.setFiles({ name, mimeType, buffer: Buffer.from(content) });
}

/** Holds the press until the menu has opened. */
export async function openMessageMenu(page: Page, text: string): Promise<void> {
  await page.getByTestId("chat.bubble").filter({ hasText: text }).hover();
  await page.mouse.down();
  await page.getByRole("dialog").waitFor();
  await page.mouse.up();
}

/** Opens a screen without loading the page again, which would empty the app's memory. */
export const visit = (page: Page, path: string) =>
  page.evaluate((address) => {
    history.pushState({}, "", address);
    dispatchEvent(new PopStateEvent("popstate"));
  }, path);

/** Waits for a request's own screen, and returns the request's path on the main API. */
export async function openedRequest(page: Page): Promise<string> {
  await page.waitForURL(/\/requests\/[\da-f]{24}/u);
  return new URL(page.url()).pathname;
}

/** Takes every permission from the demonstration's Viewer. */
export async function restrictViewer({ data, company }: Office): Promise<void> {
  const { contacts } = await data<{ contacts: LinkedContact[] }>(
    "GET",
    `/mobile-access/companies/${company._id}`,
  );
  const viewer = contacts.find(({ role }) => role === "viewer");
  await data("PUT", `/mobile-access/links/${viewer?.linkId}/permissions`, { permissions: [] });
}

/** Moves the joinery to a second bureau, in a system where the director's approval is off. */
export async function moveToNextAgent(
  { system }: PhoneApp,
  { data, company }: Office,
): Promise<void> {
  const { agentCode } = await openSecondBureau(system.apiUrl, system.mailUrl);
  const { transfer } = await data<{ transfer: { id: string } }>("POST", "/company-transfers", {
    companyId: company._id,
    agentCode,
    clientInstruction: true,
    yearEndHandedOver: true,
  });
  const { api } = await system.signIn(SECOND_LOGIN);
  await api.call("POST", `/company-transfers/${transfer.id}/accept`, {
    hmrcAuthorisedDeclared: true,
  });
}

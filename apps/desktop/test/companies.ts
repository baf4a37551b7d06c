/** The steps that journeys and the tour take on the companies page. */
import { texts } from "../src/features/companies/texts.ts";
import { texts as settingsTexts } from "../src/features/companySettings/texts.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import type { ClientWindow } from "./window.ts";

export type SettingsTab = "payroll" | "association" | "holiday" | "timesheets" | "scheme";

export function cardOf(app: ClientWindow, name: string) {
  // The exact match keeps "Wharfe" from also finding the card of "Wharfe Print".
  return app.page.getByRole("article", { name, exact: true });
}

export function menuItem(app: ClientWindow, name: string) {
  return app.page.getByRole("menuitem", { name, exact: true });
}

/** Searches first, because the company may be on a later page. */
export async function openCardMenu(app: ClientWindow, name: string, language: Language = "en") {
  const t = texts[language];
  await app.field(t("companies.search")).fill(name);
  // nth(1) is the second card, so this waits until at most one is left, which shows that the
  // search has taken effect. A search that still leaves two companies would run into the timeout.
  // With one card or none to begin with, it passes at once.
  await app.page.getByRole("article").nth(1).waitFor({ state: "detached" });
  await app.button(t("companyCard.actionsOf", { name })).click();
}

export async function openSettings(
  app: ClientWindow,
  name: string,
  tab: SettingsTab,
  language: Language = "en",
) {
  // The app must already be on the companies page. To change tabs in settings that are already
  // open, call openSettingsTab alone.
  await openCardMenu(app, name, language);
  await menuItem(app, texts[language]("companyCard.buttons.settings")).click();
  await openSettingsTab(app, tab, language);
}

export function openSettingsTab(app: ClientWindow, tab: SettingsTab, language: Language = "en") {
  const name = settingsTexts[language](`companySettingsModal.tabs.${tab}`);
  return app.page.getByRole("tab", { name }).click();
}

/** Leaves the company import on its mapping step. A buffer is an Excel workbook. */
export async function openCompanyImport(
  app: ClientWindow,
  content: string | Buffer,
  language: Language = "en",
) {
  const t = texts[language];
  // The type of the content picks both the menu entry and the file name: text gives "CSV" and
  // clients.csv, a buffer gives "Excel" and clients.xlsx.
  const [format, extension] = typeof content === "string" ? ["CSV", "csv"] : ["Excel", "xlsx"];
  await app.button(t("companiesPage.importExport")).click();
  await menuItem(app, t("companiesPage.importFrom", { format })).click();
  await app.page.locator("input[type=file]").setInputFiles({
    name: `clients.${extension}`,
    mimeType: "application/octet-stream",
    buffer: Buffer.from(content),
  });
  // Both steps have a button with the same label, so the wait for the table between the clicks
  // makes sure that the second one acts on the step that shows the data.
  await app.button(t("common.next")).click();
  await app.page.getByRole("dialog").getByRole("table").waitFor();
  await app.button(t("common.next")).click();
}

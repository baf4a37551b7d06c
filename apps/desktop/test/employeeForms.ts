/** The steps that the journeys and the tour take through the employee wizards. */
import { texts } from "../src/features/employeeForms/texts.ts";
import { texts as pageTexts } from "../src/features/employees/texts.ts";
import type { Language } from "../src/shared/i18n/dictionary.ts";
import type { ClientWindow } from "./window.ts";

export interface NewPerson {
  firstName: string;
  nino?: string;
}

export function radio(app: ClientWindow, name: string) {
  return app.page.getByRole("radio", { name, exact: true });
}

/** The whole card around a radio button. */
export function radioCard(app: ClientWindow, name: string) {
  // Starts from the labels and keeps the one that contains the radio button, so the button has to
  // sit inside its label.
  return app.page.locator("label").filter({ has: radio(app, name) });
}

export async function openCreateWizard(app: ClientWindow, language: Language = "en") {
  await app.button(pageTexts[language]("employees.add")).click();
  await app.page.getByRole("dialog").waitFor();
}

export async function fillInformation(
  app: ClientWindow,
  firstName: string,
  language: Language = "en",
) {
  const t = texts[language];
  // Everything but the first name is fixed, so people made here share a surname, birthday and
  // address, and a test has to tell them apart by first name. Dates are typed day first.
  await app.enter({
    [t("fields.firstName")]: firstName,
    [t("fields.lastName")]: "Marsh",
    [t("fields.dateOfBirth")]: "14/05/1990",
    [t("fields.fullAddress")]: "8 Moor Road",
    [t("fields.city")]: "Leeds",
  });
  await app.choose(t("fields.gender"), t("form.female"));
  await app.button(t("common.next")).click();
}

/** Opens the create wizard and leaves it on the accounting step, with a monthly starter filled in. */
export async function startPerson(app: ClientWindow, person: NewPerson, language: Language = "en") {
  const t = texts[language];
  await openCreateWizard(app, language);
  await fillInformation(app, person.firstName, language);
  // These fields belong to the step that fillInformation has just moved on to. Without a `nino`
  // the number is entered as empty text.
  await app.enter({
    [t("fields.dateStarted")]: "06/10/2026",
    [t("fields.nicNumber")]: person.nino ?? "",
  });
  // Doesn't press Next, so the caller can still change this step or add to it.
  await app.choose(t("fields.payrollType"), t("frequency.M1"));
}

export async function openEditWizard(app: ClientWindow, name: string, language: Language = "en") {
  const t = pageTexts[language];
  await app.button(t("employees.actions.of", { name })).click();
  await app.page.getByRole("menuitem", { name: t("employees.actions.edit"), exact: true }).click();
  // The menu's labels come from the employees page and this field's label from the wizard. Seeing
  // the field shows that the wizard is ready for input.
  await app.field(texts[language]("fields.firstName")).waitFor();
}

/** On the accounting step of the edit wizard. */
export async function enterLateP45(
  app: ClientWindow,
  p45: { leavingDate: string; taxCode: string },
  language: Language = "en",
) {
  const t = texts[language];
  await app.button(t("starterInfo.edit")).click();
  // The P45 is chosen as the source before its fields are filled, because they belong to that
  // choice.
  await radio(app, t("starterInfo.sources.p45")).check();
  await app.enter({
    [t("starterInfo.p45.leavingDate")]: p45.leavingDate,
    [t("starterInfo.p45.taxCode")]: p45.taxCode,
  });
  // Only finishes the starter details. Moving the wizard on or saving it is left to the caller.
  await app.button(t("starterInfo.done")).click();
}

export async function openPageMenuItem(
  app: ClientWindow,
  item: "bulkInvite" | "pbuProcessorTitle",
  language: Language = "en",
) {
  // Both allowed items are keys under `employees.`, so the argument completes the key:
  // "bulkInvite" looks up `employees.bulkInvite`. Each is expected to open a dialog.
  const t = pageTexts[language];
  await app.button(t("employees.more")).click();
  await app.page.getByRole("menuitem", { name: t(`employees.${item}`) }).click();
  await app.page.getByRole("dialog").waitFor();
}

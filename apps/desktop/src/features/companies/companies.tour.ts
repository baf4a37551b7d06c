/*
 * Lists the states of the companies page that a tour visits, each with a name, a route and, where
 * needed, an account and the steps that lead there. Labels are looked up in the texts of the
 * language being toured, so the steps work in each one, while the company name is data and stays
 * the same.
 */
import type { Stop } from "../../../test/stop.ts";
import { menuItem, openCardMenu, openCompanyImport } from "../../../test/companies.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

const route = "/companies";
const JOINERY = "Pennine Joinery Ltd";
/**
 * One complete row, one with a UTR that is too short and one without a name, so the import ends
 * with a partial result.
 */
const CLIENTS = [
  "companyName,companyType,payeReferenceFull,utrNumber",
  "Kirkstall Forge Ltd,Ltd,123/KF100,",
  "Bramley Books,Sole trader,123/BB200,12345",
  ",Partnership,123/NN300,",
].join("\n");

/**
 * Waits for the dialog because its code is loaded on first use.
 */
async function openFromCard(app: ClientWindow, language: Language, item: "edit" | "forms") {
  await openCardMenu(app, JOINERY, language);
  await menuItem(app, texts[language](`companyCard.buttons.${item}`)).click();
  await app.page.getByRole("dialog").waitFor();
}

export const stops: Stop[] = [
  { name: "list", route },
  { name: "employer", route, as: "employer" },
  {
    name: "none-deactivated",
    route,
    as: "newAgent",
    act: (app, language) =>
      app.page.getByRole("radio", { name: texts[language]("companies.status.inactive") }).click(),
  },
  { name: "card-menu", route, act: (app, language) => openCardMenu(app, JOINERY, language) },
  { name: "employee-panel", route, act: (app, language) => openFromCard(app, language, "forms") },
  {
    name: "create",
    route,
    act: (app, language) => app.button(texts[language]("companies.addNew.button")).click(),
  },
  { name: "edit", route, act: (app, language) => openFromCard(app, language, "edit") },
  {
    name: "edit-references",
    route,
    async act(app, language) {
      const t = texts[language];
      await openFromCard(app, language, "edit");
      await app.button(t("common.next")).click();
      // The UTR is too short, so the second Next stays on this step and brings up the field's
      // error.
      await app.enter({ UTR: "12345" });
      await app.button(t("common.next")).click();
    },
  },
  {
    name: "import-columns",
    route,
    act: (app, language) => openCompanyImport(app, CLIENTS, language),
  },
  {
    name: "import-result",
    route,
    allow: [/400 POST/u],
    // Runs the import to its end, where the two faulty rows are refused. That is why this stop
    // allows a 400 answer.
    async act(app, language) {
      await openCompanyImport(app, CLIENTS, language);
      await app.button(texts[language]("importWizard.start")).click();
      await app.page
        .getByText(texts[language]("importWizard.companyResult.partialTitle"))
        .waitFor();
    },
  },
];

/*
 * Lists the states of the editor that a tour visits, each as a stop with a name, a route and
 * mostly an action. A stop built by `stop` first stores a letter through the API and opens it,
 * then does its own clicks with the labels of the language it is given. The letter is deleted
 * again as soon as it is on screen, so the stops leave no documents behind.
 */
import type { DocumentView } from "@quorvex/contracts/api/documents";
import type { Desktop } from "../../../test/desktop.ts";
import { variableHtml } from "../../../test/documentEditor.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import { type T, texts } from "./texts.ts";

const CLAUSE =
  "<p>We run the payroll from the details that you give us, and report each payment to HMRC on or before payday.</p><p><br></p>";
/**
 * `replace` changes only the first "highlight", which adds the class of an own-company variable.
 * The repeated clause makes the letter long, as the "page-break" stop needs a page number to hover
 * over.
 */
const LETTER = `<p><br></p><h1>Letter of engagement</h1><p>Dear ${variableHtml("directorName", "Ann Lee")}, thank you for choosing ${variableHtml("ownCompanyName", "Harbour Payroll").replace("highlight", "highlight own-variable")}.</p><ol><li>Monthly payroll</li><li>Pensions</li></ol>${CLAUSE.repeat(14)}`;

async function openLetter(app: ClientWindow, desktop: Desktop): Promise<void> {
  const { api } = await desktop.session();
  const letter = { title: "Letter of engagement", html: LETTER, editorMeta: { cardType: "basic" } };
  const { data } = await api.call<{ data: DocumentView }>("POST", "/documents", letter);
  await app.goto(`/document-editor?id=${data._id}`);
  // The text must be visible before the document is deleted below, or the editor could ask for a
  // document that is gone.
  await app.page.getByText("Monthly payroll").filter({ visible: true }).first().waitFor();
  // The other stops list this account's documents.
  await api.call("DELETE", `/documents/${data._id}`, {});
}

async function addCard(app: ClientWindow, t: T): Promise<void> {
  await app.button(t("documentEditor.toolbar.company")).click();
  await app.button(/Pennine/u).click();
  // Later clicks are meant for the page, so the dialog has to be gone first.
  await app.page.getByRole("dialog").waitFor({ state: "hidden" });
}

/**
 * Wraps the clicks of one stop: `act` starts with the letter already open and gets the texts of
 * the language in use.
 */
function stop(name: string, act: (app: ClientWindow, t: T) => Promise<unknown>): Stop {
  return {
    name,
    route: "/document-editor",
    async act(app, language, desktop) {
      await openLetter(app, desktop);
      await act(app, texts[language]);
    },
  };
}

export const stops: Stop[] = [
  { name: "new", route: "/document-editor" },
  stop("letter", addCard),
  stop("page-break", async (app, t) => {
    await addCard(app, t);
    await app.page.locator(".page-number").hover();
  }),
  ...(["font", "color", "table", "variables", "company", "link"] as const).map((tool) =>
    stop(tool, (app, t) =>
      app.button(new RegExp(`^${t(`documentEditor.toolbar.${tool}`)}(:|$)`, "u")).click(),
    ),
  ),
  stop("card-types", async (app, t) => {
    await app.button(t("documentEditor.toolbar.company")).click();
    await app.button(new RegExp(t("documentEditor.company.templateButton"), "u")).click();
  }),
  stop("table-style", async (app, t) => {
    await app.button(t("documentEditor.toolbar.table")).click();
    // The numbers fill the label of the grid's button for that size. The style button is looked
    // for only after the table is in.
    await app.button(t("documentEditor.table.pickerTitle", { rows: 2, cols: 3 })).click();
    await app.button(t("documentEditor.table.styleTitle")).click();
  }),
  stop("save", (app, t) => app.button(t("common.save")).click()),
  stop("leave", async (app, t) => {
    // The card is an unsaved change, so going back asks first.
    await addCard(app, t);
    await app.button(t("documentEditor.back")).click();
  }),
];

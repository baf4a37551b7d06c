/*
 * Lists the states of the documents page to visit, each with its route and, where needed, the
 * clicks that lead to it. Menu labels are taken from the texts of the language in use, so one stop
 * serves both languages.
 */
import { fillLibrary, pick } from "../../../test/library.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts as sharingTexts } from "../sharing/texts.ts";
import { texts } from "./texts.ts";

const page = { route: "/documents", prepare: fillLibrary, today: "real" } as const;
const LETTER = { title: "Engagement letter" };

/**
 * Opens the letter's menu and picks one entry. `itemOf` is a function because the language is
 * known only when `act` runs.
 */
function dialogStop(name: string, itemOf: (language: "en" | "tr") => string): Stop {
  return {
    ...page,
    name,
    act: (app, language) =>
      pick(app, texts[language]("documentsModule.page.actionsOf", LETTER), itemOf(language)),
  };
}

/**
 * The `empty` stop leaves out `page`, and with it the step that fills the library.
 */
export const stops: Stop[] = [
  { ...page, name: "cards" },
  { ...page, name: "list", storage: { "documents.viewMode": '"list"' } },
  { name: "empty", route: "/documents", as: "newAgent" },
  { ...page, name: "folder", act: (app) => app.button(/^Standard letters/u).click() },
  {
    ...page,
    name: "menu",
    act: (app, language) =>
      app.button(texts[language]("documentsModule.page.actionsOf", LETTER)).click(),
  },
  dialogStop("share", (language) => texts[language]("documentsModule.page.share")),
  dialogStop("file", (language) => texts[language]("documentsModule.page.file")),
  dialogStop("email", (language) => sharingTexts[language]("documentsModule.sendEmail.title")),
  dialogStop("whatsapp", (language) =>
    sharingTexts[language]("documentsModule.sendWhatsapp.title"),
  ),
];

/*
 * Lists the states of the files page that a tour visits, each with a route and, where needed, an
 * action that brings the page there. Actions find controls by their translated labels, so one stop
 * works in every language it is given.
 */
import { fillLibrary } from "../../../test/library.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

/**
 * Spread into the stops that need a filled library; the "empty" stop leaves out `prepare`.
 */
const page = { route: "/files", prepare: fillLibrary } as const;

async function openCompany(app: ClientWindow, language: Language) {
  await app.page.getByRole("tab", { name: texts[language]("filesModule.pools.documents") }).click();
  await app.button("Pennine Joinery Ltd").click();
}

export const stops: Stop[] = [
  { ...page, name: "general" },
  { name: "empty", route: "/files", as: "newAgent" },
  { ...page, name: "company", act: openCompany },
  {
    ...page,
    name: "new-folder",
    act: (app, language) => app.button(texts[language]("filesModule.folders.new")).click(),
  },
  {
    ...page,
    name: "upload",
    async act(app, language) {
      // The company has to be open before the upload button is pressed, unlike in the "uploaded"
      // stop, which starts from the general page.
      await openCompany(app, language);
      await app.button(texts[language]("filesModule.upload.title")).click();
    },
  },
  {
    ...page,
    name: "uploaded",
    async act(app, language) {
      const t = texts[language];
      await app.button(t("filesModule.upload.title")).click();
      const file = {
        name: "Bank holidays.txt",
        mimeType: "text/plain",
        buffer: Buffer.from("25 December"),
      };
      await app.field(t("filesModule.upload.files")).setInputFiles(file);
      // Choosing the file only starts the upload; without this wait the stop could end while it is
      // still running.
      await app.page.getByRole("heading", { name: t("filesModule.uploads.done") }).waitFor();
    },
  },
];

/*
 * Drives the app to the states of the backup dialog that are worth a stop: empty, and once for
 * each of the four result tabs. Each tab stop opens the dialog itself, so none depends on another
 * having run.
 */
import { backupOf, EPS, FPS, upload, workbookOf } from "../../../test/backups/backups.ts";
import { openPageMenuItem } from "../../../test/employeeForms.ts";
import type { Stop } from "../../../test/stop.ts";
import type { ClientWindow } from "../../../test/window.ts";
import type { Language } from "../../shared/i18n/dictionary.ts";
import { texts } from "./texts.ts";

const open = (app: ClientWindow, language: Language) =>
  openPageMenuItem(app, "pbuProcessorTitle", language);

function reading(tab: "submissions" | "employees" | "guesses" | "bytes"): Stop {
  return {
    name: tab,
    route: "/employees/:companyId",
    // Button and tab names come from the texts of the current language. The workbook is only
    // listed; the tabs appear for the backup that is read.
    async act(app, language) {
      const t = texts[language];
      await open(app, language);
      await app.page
        .locator("input[type=file]")
        .setInputFiles([
          upload("october.pbu", backupOf(FPS, EPS)),
          upload("staff.xlsx", workbookOf([["Name"]])),
        ]);
      await app.button(t("backup.readFile", { name: "october.pbu" })).click();
      await app.page.getByRole("tab", { name: t(`backup.tabs.${tab}`) }).click();
    },
  };
}

export const stops: Stop[] = [
  { name: "empty", route: "/employees/:companyId", act: open },
  ...(["submissions", "employees", "guesses", "bytes"] as const).map((tab) => reading(tab)),
];

import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

export const stops: Stop[] = [
  { name: "list", route: "/notes" },
  { name: "empty", route: "/notes", as: "newAgent" },
  {
    name: "new",
    route: "/notes",
    query: "?open=new",
    async act(app, language) {
      const t = texts[language];
      await app.page
        .getByRole("checkbox", { name: t("notesModule.createModal.reminder.enable") })
        .click();
      await app.enter({ [t("notesModule.createModal.reminder.dateLabel")]: "06/11/2026" });
    },
  },
];

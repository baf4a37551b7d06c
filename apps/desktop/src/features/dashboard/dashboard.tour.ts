import { addMoreClients } from "@quorvex/demo";
import { addNewsAndPoll } from "@quorvex/server/test/platformContent";
import { inDatabase } from "../../../test/database.ts";
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

async function prepare(desktop: Desktop): Promise<void> {
  await addMoreClients((await desktop.session()).api);
  await inDatabase(desktop.system, addNewsAndPoll);
}

export const stops: Stop[] = [
  { name: "home", route: "/", prepare },
  {
    name: "news",
    route: "/",
    prepare,
    act: (app, language) =>
      app.page.getByText(texts[language]("newsUpdates.hmrcNews.read")).first().click(),
  },
  { name: "empty", route: "/", as: "newAgent" },
  { name: "employer", route: "/", as: "employer" },
];

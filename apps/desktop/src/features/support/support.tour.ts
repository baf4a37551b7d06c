/*
 * Defines two stops on the support page: an opened ticket and the new ticket dialog, found in
 * either case by button text.
 */
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

export const stops: Stop[] = [
  { name: "ticket", route: "/support", act: (app) => app.button(/TKT-/u).first().click() },
  {
    name: "new",
    route: "/support",
    as: "newAgent",
    act: (app, language) => app.button(texts[language]("support.new")).click(),
  },
];

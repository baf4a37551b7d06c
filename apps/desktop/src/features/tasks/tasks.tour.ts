/*
 * Lists the states of the task board that a tour visits, finding controls by their translated
 * labels so that the steps work in whichever language is passed in.
 */
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

export const stops: Stop[] = [
  { name: "board", route: "/tasks" },
  { name: "empty", route: "/tasks", as: "newAgent" },
  {
    name: "new",
    route: "/tasks",
    query: "?open=new",
    // A lone "@" opens the list with everyone in it.
    act: (app, language) => app.field(texts[language]("tasks.addModal.assignee")).fill("@"),
  },
  {
    name: "comments",
    route: "/tasks",
    act: (app, language) =>
      app
        .button(texts[language]("tasks.card.comments", { count: 0 }))
        .first()
        .click(),
  },
];

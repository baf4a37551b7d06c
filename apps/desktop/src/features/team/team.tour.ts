import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

const pressing =
  (key: "add" | "assign" | "activity"): Stop["act"] =>
  (app, language) =>
    app
      .button(texts[language](`myTeam.${key}`))
      .last()
      .click();

export const stops: Stop[] = [
  { name: "members", route: "/my-team" },
  { name: "empty", route: "/my-team", as: "newAgent" },
  { name: "add", route: "/my-team", act: pressing("add") },
  { name: "assign", route: "/my-team", act: pressing("assign") },
  { name: "timeline", route: "/my-team", act: pressing("activity") },
];

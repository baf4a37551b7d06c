/*
 * Lists the chat's stops for a tour; the last one clicks a button found by its translated label.
 */
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

export const stops: Stop[] = [
  { name: "page", route: "/my-team", query: "?tab=chat", today: "real" },
  { name: "member", route: "/team-chat", as: "member" },
  {
    name: "bubble",
    route: "/modules",
    act: (app, language) => app.button(texts[language]("chat.open")).click(),
  },
];

import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

export const stops: Stop[] = [
  { name: "page", route: "/tools" },
  {
    name: "rates",
    route: "/tools",
    act: (app, language) => app.button(texts[language]("tools.rates.open")).click(),
  },
];

/*
 * Lists the calendar screens a tour visits: each stop gives a route and may add events through the
 * API first, then act on the page to reach its state. Stops that show events share one seed, so an
 * act can find them by title.
 */
import type { Desktop } from "../../../test/desktop.ts";
import type { Stop } from "../../../test/stop.ts";
import { texts } from "./texts.ts";

/**
 * All fall in the week of Monday 26 October 2026, and six share one start on the 27th, which shows
 * a crowded slot.
 */
const EVENTS = [
  ["2026-10-26T09:00:00Z", "meeting", "Payday check-in"],
  ["2026-10-26T09:05:00Z", "client", "Call about overtime"],
  ["2026-10-28T11:30:00Z", "task", "Send the October FPS"],
  ...["Acorn", "Birch", "Cedar", "Elm", "Hazel", "Oak"].map((client) => [
    "2026-10-27T10:00:00Z",
    "client",
    `${client} Ltd: year-end call`,
  ]),
];

async function addEvents(desktop: Desktop): Promise<void> {
  const { api } = await desktop.session("owner");
  const details = {
    description: "Hours and starters",
    attendees: ["Tom Ray", "Ann Lee", "Sam Fox"],
  };
  await Promise.all(
    EVENTS.map(([startDate, type, title]) =>
      api.call("POST", "/events", { startDate, type, title, ...details }),
    ),
  );
}

const inView = (view: "week" | "day"): Stop => ({
  name: view,
  route: "/calendar",
  prepare: addEvents,
  act: (app, language) =>
    app.page
      .getByRole("radio", { name: texts[language](`calendar.view.${view}`), exact: true })
      .click(),
});

export const stops: Stop[] = [
  { name: "month", route: "/calendar", prepare: addEvents },
  inView("week"),
  inView("day"),
  { name: "new", route: "/calendar", query: "?open=new" },
  {
    name: "preview",
    route: "/calendar",
    prepare: addEvents,
    // The text must match a title in EVENTS.
    act: (app) => app.button("Payday check-in").dblclick(),
  },
];

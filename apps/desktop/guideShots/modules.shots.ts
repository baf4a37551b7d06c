/*
 * Describes the guide's pictures of the optional modules, such as notes, tasks, the calendar,
 * documents and files, and hands them to `takeShots`. Shots of the same page share a base object
 * that is spread into each entry. Several open their form through the query `?open=new` instead of
 * a click, so their `act` has only to fill it in. Nothing typed into these forms is saved.
 */
import { stops as calendarStops } from "../src/features/calendar/calendar.tour.ts";
import { fillLibrary, pick } from "../test/library.ts";
import { takeShots } from "./takeShots.ts";

/**
 * The calendar is filled the way its tour does it. If the tour had no stops, `prepare` would be
 * undefined. `as const` keeps the literal types when the object is spread.
 */
const calendar = { route: "/calendar", prepare: calendarStops[0]?.prepare } as const;
const documents = { route: "/documents", prepare: fillLibrary, today: "real" } as const;
const LETTER_MENU = "Actions for Engagement letter";

takeShots([
  {
    name: "set-modules-switch",
    route: "/modules",
    marks: ({ page }) => [
      page.getByRole("link", { name: "Modules" }),
      page.getByRole("switch").first(),
    ],
  },
  { name: "not-write-1", route: "/notes", marks: (app) => [app.button("New note")] },
  {
    name: "not-write-2",
    route: "/notes",
    query: "?open=new",
    act: (app) =>
      app.enter({ Title: "Christmas bonus", Note: "£150 each, to be paid with December's wages." }),
    marks: (app) => [app.field("Title"), app.field("Note"), app.button("Save")],
  },
  {
    name: "not-reminder-1",
    route: "/notes",
    query: "?open=new",
    height: 960,
    // The box is ticked before the due date is entered, and "First alert" is marked beside them.
    async act(app) {
      await app.enter({ Title: "Ask Pennine Joinery for the overtime" });
      await app.field("Remind me").check();
      await app.enter({ "Due date": "20/11/2026" });
    },
    marks: (app) => ["Remind me", "Due date", "First alert"].map((label) => app.field(label)),
  },
  {
    name: "flow-task-1",
    route: "/tasks",
    query: "?open=new",
    height: 860,
    // Typing "@" brings up the people to choose from. The last option is taken, so no name has to
    // be known here.
    async act(app) {
      await app.enter({ Title: "Chase the new starter's P45", "Assigned to": "@" });
      await app.page.getByRole("option").last().click();
      await app.enter({ "Due date": "30/10/2026" });
    },
    marks: (app) => ["Title", "Assigned to", "Due date"].map((label) => app.field(label)),
  },
  {
    name: "flow-board-1",
    route: "/tasks",
    // Each task may have buttons like these, so `first` narrows the match to a single one.
    marks: (app) => [
      app.button("New task"),
      app.button(/^Actions for/u).first(),
      app.button(/^Comments: /u).first(),
    ],
  },
  {
    ...calendar,
    name: "cal-event-1",
    marks: (app) => [app.button("New event"), app.page.getByRole("radiogroup", { name: "View" })],
  },
  {
    ...calendar,
    name: "cal-event-2",
    query: "?open=new",
    act: (app) => app.enter({ Title: "Pay HMRC for October", Date: "20/11/2026" }),
    marks: (app) => ["Title", "Date", "Reminder"].map((label) => app.field(label)),
  },
  {
    ...documents,
    name: "doc-share-1",
    height: 860,
    act: (app) => app.button(LETTER_MENU).click(),
    marks: ({ page }) =>
      ["Share with the team", "Send by email"].map((name) => page.getByRole("menuitem", { name })),
  },
  {
    ...documents,
    name: "doc-share-2",
    height: 900,
    act: (app) => pick(app, LETTER_MENU, "Send by email"),
    // The choice may be a radio group or a plain group, and either is accepted. `first` keeps it
    // to one element if both are found.
    marks: (app) => [
      app.field("To"),
      app.page
        .getByRole("radiogroup", { name: "Send it as" })
        .or(app.page.getByRole("group", { name: "Send it as" }))
        .first(),
    ],
  },
  {
    name: "files-upload-1",
    route: "/files",
    prepare: fillLibrary,
    marks: (app) => [
      app.page.getByRole("tablist"),
      app.button("Upload files"),
      app.button("New folder"),
    ],
  },
  {
    name: "doc-write-1",
    route: "/document-editor",
    // The click puts the cursor into the text, since `keyboard.type` writes to whatever has the
    // focus.
    async act(app) {
      await app.field("Document text").click();
      await app.page.keyboard.type("Thank you for choosing us to run your payroll.");
    },
    marks: (app) => ["Choose company", "Variables", "Save"].map((name) => app.button(name)),
  },
  {
    name: "doc-write-2",
    route: "/document-editor",
    // The first Save asks for a title and company. The shot stops there, with the title filled in.
    async act(app) {
      await app.button("Save").click();
      await app.enter({ Title: "Welcome letter" });
    },
    marks: (app) => [app.field("Title"), app.field("Company")],
  },
]);

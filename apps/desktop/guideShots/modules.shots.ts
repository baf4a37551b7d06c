import { takeShots } from "./takeShots.ts";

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
]);

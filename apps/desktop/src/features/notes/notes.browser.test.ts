import { formatDate } from "../../shared/formats/dates.ts";
import { localDay, localTime } from "../../shared/formats/localTime.ts";
import { beforeAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();
beforeAll(() => desktop.switchOn(["note"], "owner"));

test("a note is written, found, edited and deleted; a missing company keeps what was typed", async () => {
  const app = await desktop.open("/notes?open=new");
  await app.enter({ Title: "Bonus in November" });
  await app.page.getByRole("radio", { name: "A company" }).click();
  await app.button("Save").click();
  await app.page.getByText("Choose a company").waitFor();
  await app.choose("Company", "Pennine Joinery Ltd");
  await app.button("Save").click();
  await app.toast("Note added");
  expect(app.page.url()).not.toContain("open=new");

  await app.page.getByRole("searchbox").fill("bonus in");
  await expect.poll(() => app.page.getByRole("article").count()).toBe(1);
  await app.button("Actions for Bonus in November").click();
  await app.page.getByRole("menuitem", { name: "Edit" }).click();
  await app.page.getByRole("radio", { name: "General" }).click();
  await app.button("Save").click();
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  await app.page.getByRole("article").getByText("Pennine").waitFor({ state: "detached" });

  await app.button("Actions for Bonus in November").click();
  await app.page.getByRole("menuitem", { name: "Delete" }).click();
  await app.button("Delete").click();
  await app.page.getByText("No note matches your search").waitFor();
});

test("Escape and a change of page ask before a typed note is lost", async () => {
  const app = await desktop.open("/modules");
  await app.page.getByRole("link", { name: "Open Notes" }).click();
  await app.button("New note").first().click();
  await app.enter({ Note: "She starts on Monday" });
  await app.page.keyboard.press("Escape");
  await app.button("Keep editing").click();
  await app.page.goBack();
  await app.button("Keep editing").click();
  expect(await app.field("Note").inputValue()).toBe("She starts on Monday");
  expect(app.path()).toBe("/notes");

  await app.page.goBack();
  await app.button("Close without saving").click();
  await expect.poll(app.path).toBe("/modules");
});

test("a reminder is sent as an instant, and rings the bell with a link back", async () => {
  // Within a day, and at an hour that no change of the clocks repeats: 2:00 or 14:00 in UTC.
  const due = new Date(Date.now() + 2 * 3_600_000);
  due.setUTCHours(due.getUTCHours() < 12 ? 14 : 26, 0, 0, 0);
  const app = await desktop.open("/notes?open=new", { today: "real" });
  await app.enter({ Title: "Ring HMRC" });
  await app.page.getByRole("checkbox", { name: "Remind me" }).click();
  await app.enter({ "Due date": formatDate(localDay(due)) });
  await app.choose("Hour", localTime(due).slice(0, 2));
  // The alert of a day before would have passed.
  await app.button("Save").click();
  await app.button("Change the reminder").click();
  await app.choose("First alert", "1 hour before");
  const sent = app.page.waitForRequest(
    (request) => request.method() === "POST" && request.url().endsWith("/notes"),
  );
  await app.button("Save").click();
  expect((await sent).postDataJSON().reminder.date).toBe(due.toISOString());

  await app.toast("Note added");
  await app.goto("/modules");
  // The dialog's earliest alert is minutes away, so the API brings it forward.
  const { api } = await desktop.session("owner");
  const { data } = await api.call<{ data: { _id: string }[] }>("GET", "/notes?search=Ring+HMRC");
  const date = new Date(Date.now() + 15 * 60_000 + 15_000).toISOString();
  await api.call("PATCH", `/notes/${data[0]?._id}`, {
    reminder: { enabled: true, date, offset: "15m", repeat: 1 },
  });
  await app.page.getByRole("button", { name: /^Notifications/u }).click();
  await app.page
    .getByRole("dialog")
    .getByText(/Ring HMRC/u)
    .first()
    .click();
  await expect.poll(() => app.path()).toBe("/notes");
});

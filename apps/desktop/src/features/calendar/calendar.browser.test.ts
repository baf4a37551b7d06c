/*
 * Drives the calendar in a real browser against a running API, and checks the stored events as
 * well as the page. The tests share one desktop set-up, in which the calendar module is switched
 * on first. They cover an event's whole life through the three views, a reminder's notification,
 * edits that collide with a colleague's, and a crowded hour in the week view. Where the page and
 * the server can be out of step, a test polls or waits for the page to settle before its next
 * step.
 */
import { beforeAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { holdRequests } from "../../../test/holdRequests.ts";

const desktop = setUpDesktop();
beforeAll(() => desktop.switchOn(["calendar"], "newAgent"));

test("an event is created, dragged in each view, given a note and deleted", async () => {
  const { api } = await desktop.session("newAgent");
  // Reads the events from the API, so the checks below don't depend on what the page happens to
  // show.
  const stored = async () =>
    (await api.call<{ data: { startDate: string; reminder: object }[] }>("GET", "/events")).data;
  const start = async () => (await stored())[0]?.startDate;
  const app = await desktop.open("/calendar", { as: "newAgent" });
  const { page } = app;
  // A locator is looked up anew on each use, so this one keeps working after the view changes and
  // the block is drawn again.
  const block = page.getByTitle("Year-end review");

  await app.button("New event").click();
  await app.enter({ Title: "Year-end review", Date: "20/10/2026" });
  await app.choose("Hour", "09");
  await app.choose("Reminder", "At the start");
  await app.button("Save").click();
  // The day has passed.
  await app.button("Change the reminder").click();
  // Saving asks about the alert, since a reminder at the start of a past event can't ring. The
  // first answer goes back to the form; this second save asks again and is then let through.
  await app.button("Save").click();
  await app.button("Save it as it is").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // Nine o'clock British summer time is 08:00 UTC.
  expect(await stored()).toMatchObject([
    { startDate: "2026-10-20T08:00:00.000Z", reminder: { offsetMinutes: 0 } },
  ]);

  // Summer time ends on the 25th, and the event stays at nine o'clock.
  await block.dragTo(page.locator('[data-day="2026-10-27"]'));
  // After the change to winter time local time equals UTC. A move that kept the instant instead of
  // the time of day would have ended at 08:00.
  await expect.poll(start).toBe("2026-10-27T09:00:00.000Z");
  // The server has the move before the page shows it.
  await app.settle();

  // The week and day views open around the selected day, so the 27th has to be selected before the
  // switch.
  await app.button("27 October 2026").click();
  await page.getByRole("radio", { name: "Week" }).click();
  await block.dragTo(page.locator('[data-slot="2026-10-29 10:30"]'));
  await expect.poll(start).toBe("2026-10-29T10:30:00.000Z");
  await app.settle();

  await page.getByRole("radio", { name: "Day" }).click();
  // With labels an hour apart, the half-hour slot used in the next step must still be there.
  await app.choose("Row length", "60 min");
  await block.dragTo(page.locator('[data-slot="2026-10-29 09:30"]'));
  await expect.poll(start).toBe("2026-10-29T09:30:00.000Z");
  await app.settle();

  await block.click({ button: "right" });
  await page.getByRole("menuitem", { name: "Add note" }).click();
  await app.enter({ Note: "Bring the P60 list" });
  // Clicks outside the dialog while the note is unsaved. The page has to ask first, and "Keep
  // editing" must leave the typed note in place for the save.
  await page.mouse.click(5, 300);
  await app.button("Keep editing").click();
  await app.button("Save").click();
  await page.getByRole("dialog").waitFor({ state: "detached" });
  // Enter on the block opens the preview, where the saved note should be listed.
  await block.press("Enter");
  await page.getByText("Bring the P60 list").waitFor();
  await app.button("Delete").click();
  await page.getByText("Delete this event?").waitFor();
  // The first "Delete" just opens the question, so the event must still be stored until the second
  // one confirms it.
  expect(await stored()).toHaveLength(1);
  await app.button("Delete").click();
  await expect.poll(stored).toEqual([]);
});

test("an event's reminder rings the bell, and its link leads back", async () => {
  // Uses the real date because the reminder falls due by the actual clock.
  const app = await desktop.open("/modules", { as: "newAgent", today: "real" });
  const { api } = await desktop.session("newAgent");
  // The event starts in an hour and 15 seconds and its reminder is set 60 minutes ahead, so it
  // falls due about 15 seconds from now, shortly after the event is created.
  const startDate = new Date(Date.now() + 3_600_000 + 15_000).toISOString();
  await api.call("POST", "/events", {
    title: "Client visit",
    startDate,
    reminder: { enabled: true, offsetMinutes: 60 },
  });
  await app.page.getByRole("button", { name: /^Notifications/u }).click();
  await app.page
    .getByRole("dialog")
    .getByText(/Client visit/u)
    .first()
    .click();
  await expect.poll(() => app.path()).toBe("/calendar");
});

test("a colleague's description isn't replaced unasked, and their deletion takes no text", async () => {
  const { api } = await desktop.session("newAgent");
  const create = { title: "Audit", startDate: "2026-10-30T10:00:00Z", description: "Ring first" };
  const { data } = await api.call<{ data: { _id: string } }>("POST", "/events", create);
  // The pattern covers the answers 404 and 409 to a PATCH, for the two saves in this test that are
  // meant to be refused.
  const app = await desktop.open("/calendar", { as: "newAgent", allow: [/40[49] PATCH/u] });
  await app.page.getByTitle("Audit").press("Enter");
  await app.button("Edit").click();
  await app.enter({ Description: "Ring on Tuesday" });
  // Changes the description behind the open dialog, so the text the form started from is no longer
  // the stored one.
  await api.call("PATCH", `/events/${data._id}`, { description: "Done already" });
  await app.button("Save").click();
  await app.button("Save as a copy").click();
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
  const events = await api.call<{ data: object[] }>("GET", "/events");
  // Both texts must survive: the colleague's in the original event and the user's in the copy.
  // Other events may be in the list too.
  expect(events.data).toEqual(
    expect.arrayContaining([
      expect.objectContaining({ title: "Audit", description: "Done already" }),
      expect.objectContaining({ title: "Audit (copy)", description: "Ring on Tuesday" }),
    ]),
  );

  // The next month shows this day too, and its list comes late.
  const release = await holdRequests(app.page, /\/events\?/u);
  // The list for the new month is held back, so the page still shows the event from before and it
  // can be opened for editing.
  await app.button("Next").click();
  await app.page.getByTitle("Audit", { exact: true }).press("Enter");
  await app.button("Edit").click();
  await app.enter({ Description: "Ring on Friday" });
  await api.call("DELETE", `/events/${data._id}`);
  // The late list now arrives without the deleted event. Its block leaves the grid while the
  // dialog must stay open with the text in it.
  release();
  await app.page.getByTitle("Audit", { exact: true }).waitFor({ state: "detached" });
  await app.button("Save").click();
  await app.page.getByText(/found/u).waitFor();
  // The save fails because the event is gone, and the typed description must still be in the field
  // to be copied or kept.
  expect(await app.field("Description").inputValue()).toBe("Ring on Friday");
});

test("in the week view, six events at the same hour stay in their day", async () => {
  const { api } = await desktop.session("newAgent");
  for (const title of ["One", "Two", "Three", "Four", "Five", "Six"]) {
    await api.call("POST", "/events", { title, startDate: "2026-10-27T10:00:00Z" });
  }
  // A narrow window makes the seven columns tight, which is where blocks side by side would spill
  // into the next day.
  const app = await desktop.open("/calendar", {
    as: "newAgent",
    viewport: { width: 800, height: 600 },
  });
  const { page } = app;
  await app.button("27 October 2026").click();
  await page.getByRole("radio", { name: "Week" }).click();
  // Six events less the one that is drawn leaves five behind the link.
  const more = page.getByRole("button", { name: "+5 more" });
  const [day, rest, first] = await Promise.all(
    [page.locator('[data-slot="2026-10-27 10:00"]'), more, page.getByTitle("One")].map((one) =>
      one.boundingBox(),
    ),
  );
  // A bounding box is null for an element that isn't visible; this also narrows the types for the
  // comparisons below.
  if (!day || !rest || !first) throw new Error("the events are not shown");
  // The first block must not start left of the slot, and the link must not end right of it, so the
  // whole row lies within its day.
  expect(first.x).toBeGreaterThanOrEqual(day.x);
  expect(rest.x + rest.width).toBeLessThanOrEqual(day.x + day.width);

  // Selects an empty day first, so that the list showing "Six" afterwards can come just from the
  // click on the link, which selects the 27th again. "Six" has no block of its own in the grid.
  await app.button("28 October 2026").click();
  await page.getByText("Nothing on this day").waitFor();
  await more.click();
  await page.getByRole("listitem").getByText("Six").waitFor();
});

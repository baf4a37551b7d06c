/*
 * Drives the announcements page in a real browser against running servers. The first test follows
 * one urgent announcement from the composer to a connected desktop, through being read, to being
 * cancelled. The others cover an incomplete end date and what a viewer may see and do, the last of
 * these also for news and polls.
 */
import type { Success } from "@quorvex/contracts/api/route";
import { openSecondBureau, SECOND_LOGIN } from "@quorvex/demo";
import { eventually } from "@quorvex/server/test/eventually";
import { connect, disconnectAll } from "@quorvex/server/test/live";
import { afterEach, expect, test } from "vitest";
import { setUpPanel } from "../../../test/panel.ts";

const panel = setUpPanel();
afterEach(disconnectAll);

test("an urgent announcement reaches its account's desktop and no other, is read, and is cancelled", async () => {
  const { system } = panel;
  await openSecondBureau(system.apiUrl, system.mailUrl);
  // Two accounts are signed in so that delivery to one can be told apart from delivery to all.
  const [hill, dale] = await Promise.all([system.signIn(), system.signIn(SECOND_LOGIN)]);
  const target = await connect(system.apiUrl, hill.token);
  const other = await connect(system.apiUrl, dale.token);
  const tab = await panel.open("/announcements", { as: "admin", allow: [/400 POST/u] });
  // The first button opens the confirmation and the second one sends.
  async function send() {
    await tab.button("Send announcement").click();
    await tab.button("Send").click();
  }

  // The outer spaces and the tags are deliberate: the title must come back trimmed and be shown as
  // plain text, which the row lookup further down relies on.
  await tab.enter({ Title: " Gateway <b>down</b> ", Text: "Wait", Link: "http://example.com" });
  await tab.page.getByRole("radio", { name: "Urgent" }).check();
  await tab.sees("Urgent announcement");
  await tab.page.getByRole("radio", { name: "One account" }).check();
  await tab.enter({ Account: "no such bureau" });
  await tab.sees("No account found.");
  await tab.enter({ Account: "hill pay" });
  await tab.button("Hill Payroll Bureau · agent").click();
  await send();
  await tab.sees("Link: an in-app path (/…) or an https:// address");
  await tab.enter({ Link: "/payroll" });
  await send();
  await tab.sees("Sent — connected desktops show it now.");
  // An emptied title shows that the form was reset after the successful send.
  expect(await tab.field("Title").inputValue()).toBe("");

  const [{ _id: id, audience }] = await panel.admins.call("GET", "/announcements");
  await eventually(() => expect(target.events("announcement:new")).toEqual([{ id }]));
  // Checked only after the target has its event and the other connection is flushed, so an empty
  // list isn't just the result of looking too early.
  await other.flush();
  expect(other.events("announcement:new")).toEqual([]);
  // Asks the user-facing API what an account can see, which covers desktops that load the list
  // rather than receive the event.
  const shownTo = async ({ api }: typeof hill) =>
    (await api.call<Success<object>>("GET", "/announcements")).data;
  expect(await shownTo(dale)).toEqual({ items: [] });
  expect(await shownTo(hill)).toMatchObject({ items: [{ id, level: "urgent", link: "/payroll" }] });

  const row = tab.row("Gateway <b>down</b>").filter({ hasText: "Hill Payroll Bureau" });
  await row.getByText(`0 of ${audience}`).waitFor();
  await hill.api.call("POST", `/announcements/${id}/read`);
  // Opening the page again fetches the new count at once instead of waiting for the next poll.
  await tab.goto("/announcements");
  await row.getByText(`1 of ${audience}`).waitFor();
  // One reader out of the audience gives 100 / audience, so an audience of 3 would show 33%.
  await row.getByText(`${Math.round(100 / audience)}%`).waitFor();

  await row.getByRole("button", { name: "Cancel" }).click();
  await tab.button("Cancel announcement").click();
  await row.getByText("cancelled").waitFor();
  expect(await shownTo(hill)).toEqual({ items: [] });
});

// A browser gives a half-filled date field the same empty value as a blank one, so the form has to
// tell the two apart. The missing dialog proves that sending stopped before the confirmation.
test("a half-typed end date is not sent as no end date", async () => {
  const tab = await panel.open("/announcements");
  await tab.enter({ Title: "Closed on Friday" });
  await tab.field("End date").pressSequentially("11");
  await tab.button("Send announcement").click();
  await tab.sees("Enter both a date and a time, or clear the field.");
  expect(await tab.page.getByRole("dialog").count()).toBe(0);
});

// Each row pairs a page with a body its endpoint accepts, and every body contains the text the
// test looks for.
test.each([
  ["/announcements", { title: "Seen by all", level: "info", target: { kind: "all" } }],
  ["/news", { title: "Seen by all", category: "HMRC", body: "Text" }],
  ["/polls", { question: "Seen by all", options: [{ label: "Yes" }, { label: "No" }] }],
])("a viewer sees %s, is offered no change, and is refused one", async (path, body) => {
  await panel.admins.call("POST", path, body);
  const tab = await panel.open(path, { as: "viewer" });
  await tab.sees("Seen by all");
  // The count is limited to the main region, so controls elsewhere in the layout don't affect it.
  expect(await tab.page.getByRole("main").locator("button, input").count()).toBe(0);
  // The same body was accepted a moment ago from an administrator, so the refusal comes from the
  // role and not from the content.
  const refusal = await panel.admins.send("POST", path, body, "viewer");
  expect([refusal.status, refusal.body.error.code]).toEqual([403, "FORBIDDEN_ROLE"]);
});

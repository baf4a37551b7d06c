/*
 * Runs the task board in a browser against a server, often with two people or with direct API
 * calls standing in for a colleague. The tests act through visible labels and roles, then check
 * what the other person sees or what the server has stored. Changes have to arrive through live
 * updates, so the tests wait for elements to appear or go instead of reloading.
 */
import { beforeAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();
// The owner and the member share one setup here. The tests that use "newAgent" switch tasks on for
// it themselves.
beforeAll(async () => {
  await desktop.switchOn(["task"], "owner");
  await desktop.switchOn(["task"], "member");
});

test("a task is assigned, dragged, commented on and cancelled while its assignee watches", async () => {
  const [owner, member] = [
    await desktop.open("/tasks"),
    await desktop.open("/tasks", { as: "member" }),
  ];
  // Both pages must be listening before anything changes, or the member could miss the update that
  // the test waits for.
  await Promise.all([owner.connected(), member.connected()]);
  const title = "Chase the P45";
  // A column is found by its exact region name, which is the translated status that `TaskColumn`
  // sets as its `aria-label`.
  const column = (app: typeof owner, name: string) =>
    app.page.getByRole("region", { name, exact: true });
  const card = (app: typeof owner, name: string) =>
    column(app, name).getByRole("listitem", { name: title });

  await owner.button("New task").click();
  // The tag text has stray commas and spaces on purpose: the card must still show the tag
  // "#leavers".
  await owner.enter({ Title: title, Tags: " , leavers,", "Assigned to": "@Tom" });
  // Enter picks the highlighted person, so the list has to be showing first.
  await owner.page.getByRole("option", { name: "Tom Reed" }).waitFor();
  await owner.page.keyboard.press("Enter");
  await owner.button("Save").click();
  await card(member, "To do").getByText("#leavers").waitFor();
  // The open dialog would be in the way of the drag that follows.
  await owner.page.getByRole("dialog").waitFor({ state: "detached" });

  await card(owner, "To do")
    .getByRole("heading")
    .dragTo(column(owner, "In progress").getByRole("heading", { level: 2 }));
  // The member hasn't reloaded, so finding the card in its new column shows that the move arrived
  // live.
  await card(member, "In progress").getByRole("button", { name: "Comments: 0" }).click();
  await member.field("Comment").pressSequentially("Asked twice, @Gra");
  await member.page.getByRole("option", { name: "Grace Hill" }).click();
  await member.button("Add comment").click();
  // The owner's count goes from 0 to 1 without a reload.
  await card(owner, "In progress").getByRole("button", { name: "Comments: 1" }).click();
  await owner.page.getByRole("dialog").getByText("Grace Hill", { exact: true }).waitFor();
  await owner.page.keyboard.press("Escape");

  await owner.page.getByRole("dialog").waitFor({ state: "detached" });
  await owner.button(`Actions for ${title}`).click();
  await owner.page.getByRole("menuitem", { name: "Cancelled" }).click();
  await owner.enter({ "Reason (optional)": "It arrived" });
  await owner.button("Cancel task").click();
  // The reason has to show on the member's card as well as in the owner's dialog.
  await expect
    .poll(() => card(member, "Cancelled").getByText("Reason: It arrived").count())
    .toBe(1);
});

test("a colleague's description isn't replaced unasked, and their deletion takes no text", async () => {
  const { api } = await desktop.session();
  const { data } = await api.call<{ data: { _id: string } }>("POST", "/tasks", {
    title: "Call HMRC",
    description: "Ring on Monday",
    tags: ["tax"],
  });
  // The refused save and the reading of a deleted task are expected here, so these failed requests
  // are allowed.
  const app = await desktop.open("/tasks", { allow: [/409 PATCH/u, /404/u] });
  await app.connected();
  // The dialog reads the task before it shows the form, hence the wait for a field.
  const openTask = async () => {
    await app.button("Actions for Call HMRC").click();
    await app.page.getByRole("menuitem", { name: "Edit" }).click();
    await app.field("Description").waitFor();
  };
  await openTask();
  await app.enter({ Description: "Ring on Tuesday", Tags: "tax, phone" });
  // Comes after the form was loaded, so the description the form started from is no longer the
  // stored one.
  await api.call("PATCH", `/tasks/${data._id}`, { description: "Done already", tags: ["hmrc"] });
  await app.button("Save").click();
  // "Keep editing" saves nothing, and the next attempt has to ask again. The copy then takes the
  // user's text.
  await app.button("Keep editing").click();
  await app.button("Save").click();
  await app.button("Save as a copy").click();
  await app.page.getByRole("listitem", { name: "Call HMRC (copy)" }).waitFor();
  const stored = await api.call<{ data: object }>("GET", `/tasks/${data._id}`);
  // The original keeps the colleague's description and tags.
  expect(stored.data).toMatchObject({ description: "Done already", tags: ["hmrc"] });

  await openTask();
  await app.enter({ Description: "Ring on Friday" });
  // The deletion happens while text is being typed: the warning must appear and the text must
  // still be in the field.
  await api.call("DELETE", `/tasks/${data._id}`);
  await app.page.getByText(/^This task was deleted/u).waitFor();
  expect(await app.field("Description").inputValue()).toBe("Ring on Friday");
});

test("an old open task stays on the board behind 200 newer finished ones", async () => {
  const { api } = await desktop.session("newAgent");
  await desktop.switchOn(["task"], "newAgent");
  // Created before all the others, so a limit that counted open tasks too would push it off the
  // board.
  const { data: oldest } = await api.call<{ data: { _id: string } }>("POST", "/tasks", {
    title: "Oldest",
  });
  // One after the other: the board shows the newest first.
  for (let index = 0; index < 200; index++) {
    await api.call("POST", "/tasks", { title: `Task ${index}`, status: "done" });
  }

  const app = await desktop.open("/tasks", { as: "newAgent" });
  await app.page.getByRole("listitem", { name: "Oldest" }).waitFor();
  // 200 finished tasks less the 50 loaded leave 150, and another 50 leave 100.
  await app.button("Show older (150)").click();
  await app.button("Show older (100)").waitFor();
  // Only the cards near the visible ones are rendered.
  const card = (name: string | RegExp) => app.page.getByRole("listitem", { name, exact: true });
  // 100 finished tasks are loaded by now, yet fewer than 50 may be in the page.
  expect(await card(/^Task \d/u).count()).toBeLessThan(50);
  await expect
    .poll(async () => {
      // With the newest first, the 100 loaded tasks run from Task 199 down to Task 100, so Task
      // 100 is the last card, just above this button. The scroll is repeated until that card has
      // been rendered.
      await app.button("Show older (100)").scrollIntoViewIfNeeded();
      return card("Task 100").isVisible();
    })
    .toBe(true);

  // A colleague finishes the task that is open here: it leaves the board, but nobody has deleted it.
  await app.page.reload();
  await app.button("Actions for Oldest").click();
  await app.page.getByRole("menuitem", { name: "Edit" }).click();
  await app.enter({ Description: "Ring on Monday" });
  await api.call("PATCH", `/tasks/${oldest._id}/status`, { status: "done" });
  // The open dialog hides the board from role queries. Without `includeHidden` the card would seem
  // detached from the start and the wait would prove nothing.
  const hidden = app.page.getByRole("listitem", { name: "Oldest", includeHidden: true });
  await hidden.waitFor({ state: "detached" });
  // Gives a wrong warning time to appear before the test checks that there is none.
  await app.settle();
  expect(await app.page.getByText(/^This task was deleted/u).count()).toBe(0);
  // Being off the board must not keep the task from being saved.
  await app.button("Save").click();
  await app.page.getByRole("dialog").waitFor({ state: "detached" });
});

test("the search finds the end of a long description, which the list leaves out", async () => {
  const { api } = await desktop.session("newAgent");
  await desktop.switchOn(["task"], "newAgent");
  // The sentence repeated 200 times is 3,400 characters long, which puts the searched words far
  // beyond the start. The dotted capital "İ" must also match a plain "i".
  const description = `${"Read the letter. ".repeat(200)}Then ask about İzin.`;
  await api.call("POST", "/tasks", { title: "Long text", description });
  await api.call("POST", "/tasks", { title: "Short text" });

  const app = await desktop.open("/tasks", { as: "newAgent" });
  const card = (name: string) => app.page.getByRole("listitem", { name, exact: true });
  // Seen before the search, so that its disappearance can be put down to the filter.
  await card("Short text").waitFor();
  await app.page.getByRole("searchbox").fill("about izin");
  await card("Short text").waitFor({ state: "detached" });
  await expect.poll(() => card("Long text").count()).toBe(1);
});

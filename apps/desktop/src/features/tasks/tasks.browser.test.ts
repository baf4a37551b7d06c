import { beforeAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();
beforeAll(async () => {
  await desktop.switchOn(["task"], "owner");
  await desktop.switchOn(["task"], "member");
});

test("a task is assigned, dragged, commented on and cancelled while its assignee watches", async () => {
  const [owner, member] = [
    await desktop.open("/tasks"),
    await desktop.open("/tasks", { as: "member" }),
  ];
  await Promise.all([owner.connected(), member.connected()]);
  const title = "Chase the P45";
  const column = (app: typeof owner, name: string) =>
    app.page.getByRole("region", { name, exact: true });
  const card = (app: typeof owner, name: string) =>
    column(app, name).getByRole("listitem", { name: title });

  await owner.button("New task").click();
  await owner.enter({ Title: title, Tags: " , leavers,", "Assigned to": "@Tom" });
  await owner.page.getByRole("option", { name: "Tom Reed" }).waitFor();
  await owner.page.keyboard.press("Enter");
  await owner.button("Save").click();
  await card(member, "To do").getByText("#leavers").waitFor();
  await owner.page.getByRole("dialog").waitFor({ state: "detached" });

  await card(owner, "To do")
    .getByRole("heading")
    .dragTo(column(owner, "In progress").getByRole("heading", { level: 2 }));
  await card(member, "In progress").getByRole("button", { name: "Comments: 0" }).click();
  await member.field("Comment").pressSequentially("Asked twice, @Gra");
  await member.page.getByRole("option", { name: "Grace Hill" }).click();
  await member.button("Add comment").click();
  await card(owner, "In progress").getByRole("button", { name: "Comments: 1" }).click();
  await owner.page.getByRole("dialog").getByText("Grace Hill", { exact: true }).waitFor();
  await owner.page.keyboard.press("Escape");

  await owner.page.getByRole("dialog").waitFor({ state: "detached" });
  await owner.button(`Actions for ${title}`).click();
  await owner.page.getByRole("menuitem", { name: "Cancelled" }).click();
  await owner.enter({ "Reason (optional)": "It arrived" });
  await owner.button("Cancel task").click();
  await expect
    .poll(() => card(member, "Cancelled").getByText("Reason: It arrived").count())
    .toBe(1);
});

test("an old open task stays on the board behind 200 newer finished ones", async () => {
  const { api } = await desktop.session("newAgent");
  await desktop.switchOn(["task"], "newAgent");
  await api.call("POST", "/tasks", { title: "Oldest" });
  // One after the other: the board shows the newest first.
  for (let index = 0; index < 200; index++) {
    await api.call("POST", "/tasks", { title: `Task ${index}`, status: "done" });
  }

  const app = await desktop.open("/tasks", { as: "newAgent" });
  await app.page.getByRole("listitem", { name: "Oldest" }).waitFor();
  await app.button("Show older (150)").click();
  await app.button("Show older (100)").waitFor();
  // Only the cards near the visible ones are rendered.
  const card = (name: string | RegExp) => app.page.getByRole("listitem", { name, exact: true });
  expect(await card(/^Task \d/u).count()).toBeLessThan(50);
  await expect
    .poll(async () => {
      await app.button("Show older (100)").scrollIntoViewIfNeeded();
      return card("Task 100").isVisible();
    })
    .toBe(true);
});

test("the search finds the end of a long description, which the list leaves out", async () => {
  const { api } = await desktop.session("newAgent");
  await desktop.switchOn(["task"], "newAgent");
  const description = `${"Read the letter. ".repeat(200)}Then ask about İzin.`;
  await api.call("POST", "/tasks", { title: "Long text", description });
  await api.call("POST", "/tasks", { title: "Short text" });

  const app = await desktop.open("/tasks", { as: "newAgent" });
  const card = (name: string) => app.page.getByRole("listitem", { name, exact: true });
  await card("Short text").waitFor();
  await app.page.getByRole("searchbox").fill("about izin");
  await card("Short text").waitFor({ state: "detached" });
  await expect.poll(() => card("Long text").count()).toBe(1);
});

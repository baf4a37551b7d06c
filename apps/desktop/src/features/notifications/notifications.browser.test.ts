import { createPayRun, sendPayRun, workOut } from "@quorvex/demo";
import { announce } from "@quorvex/server/test/announce";
import { UNREACHABLE } from "@quorvex/test-kit/browser";
import { expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import { addTeamClient, requestRemoval } from "../../../test/removalRequest.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();
const REAL_CLOCK = { today: "real" };

const bell = (app: ClientWindow) => app.button(/^Notifications/u);
const row = (app: ClientWindow, text: string) =>
  app.page.getByRole("listitem").filter({ hasText: text });
const presence = (app: ClientWindow) => app.page.getByRole("region", { name: "Who is online" });

async function openConnected(): Promise<ClientWindow> {
  const app = await desktop.open("/modules", REAL_CLOCK);
  await presence(app)
    .getByRole("listitem")
    .filter({ hasText: /YouOnline/u })
    .waitFor();
  return app;
}

async function unreadCount(app: ClientWindow): Promise<number> {
  return Number(/\d+/u.exec((await bell(app).getAttribute("aria-label")) ?? "")?.[0] ?? 0);
}

async function askToRemove(number: number, name: string): Promise<string> {
  const client = { bureau: (await desktop.session()).api, ...(await desktop.demo()) };
  return requestRemoval(client, await desktop.session("member"), number, name);
}

async function isListed(employeeId: string): Promise<boolean> {
  const { api } = await desktop.session();
  const { data } = await api.call<{ data: { _id: string }[] }>("GET", "/employees?limit=100");
  return data.some(({ _id }) => _id === employeeId);
}

test("a member's removal request rings the owner's bell and is decided there", async () => {
  await desktop.session("member");
  const app = await openConnected();
  const before = await unreadCount(app);

  const ivy = await askToRemove(1, "Ivy North");
  await app.toast("Request to remove Ivy North");
  const max = await askToRemove(2, "Max Lowe");
  await expect.poll(() => unreadCount(app)).toBeGreaterThanOrEqual(before + 2);

  await bell(app).click();
  await row(app, "Ivy North").getByRole("button", { name: "Approve" }).click();
  await row(app, "Ivy North").waitFor({ state: "detached" });
  await row(app, "Max Lowe").getByRole("button", { name: "Reject" }).click();
  await row(app, "Max Lowe").waitFor({ state: "detached" });
  expect([await isListed(ivy), await isListed(max)]).toEqual([false, true]);

  const member = await desktop.open("/modules", { as: "member", language: "tr" });
  await member.button(/^Bildirimler/u).click();
  await row(member, "Ivy North silindi").waitFor();
  await row(member, "Max Lowe silinmedi").waitFor();
});

test("removing somebody reported to HMRC since the request asks again; a request decided elsewhere is dropped", async () => {
  const { client, member } = await addTeamClient(desktop);
  const paid = await requestRemoval(client, member, 3, "Liam Frost");
  const payDay = "2026-10-28";
  await sendPayRun(client, await createPayRun(client, payDay, await workOut(client, payDay)));
  const decided = await askToRemove(4, "Eve Stone");
  const app = await desktop.open("/modules", { allow: [/^4\d\d POST .*delete-request/u] });
  await bell(app).click();

  await row(app, "Eve Stone").waitFor();
  const { api } = await desktop.session();
  await api.call("POST", `/employees/${decided}/delete-request/reject`);
  await row(app, "Eve Stone").getByRole("button", { name: "Approve" }).click();
  await row(app, "Eve Stone").waitFor({ state: "detached" });

  await row(app, "remove Liam Frost").getByRole("button", { name: "Approve" }).click();
  await app.page.getByRole("dialog", { name: "HMRC knows this employee" }).waitFor();
  expect(await isListed(paid)).toBe(true);
  await app.button("Remove anyway").click();
  await expect.poll(() => isListed(paid)).toBe(false);
});

test("rows are read, opened and dismissed", async () => {
  const app = await desktop.open("/modules");
  await bell(app).click();
  const accepted = row(app, "HMRC accepted the FPS");
  await accepted.first().waitFor();
  const count = await accepted.count();

  await accepted.first().getByRole("button", { name: "Dismiss" }).click();
  await expect.poll(() => accepted.count()).toBe(count - 1);
  const markRead = accepted.first().getByRole("button", { name: "Mark as read" });
  await markRead.click();
  await markRead.waitFor({ state: "detached" });
  await app.button("Mark all as read").click();
  await app.page.getByText("Nothing unread").waitFor();
  // The drawer lists announcements too.
  await announce(desktop.system, { level: "info", title: "New rates" });
  await app.page.reload();
  await bell(app).click();
  await row(app, "New rates").waitFor();
  // Another notice can have arrived meanwhile.
  await app.page.getByText(/^[1-9]\d* unread/u).waitFor();
  await app.button("Mark all as read").click();
  await app.page.getByText("Nothing unread").waitFor();

  await accepted.first().getByText("HMRC accepted the FPS").click();
  await expect.poll(app.path).toMatch(/^\/payroll\//u);
});

test("presence, urgent announcements and the counters follow live, also after an API restart", async () => {
  const owner = await openConnected();
  const tom = presence(owner).getByRole("listitem").filter({ hasText: "Tom Reed" });
  const strip = owner.page.getByRole("alert").filter({ hasText: "Urgent" });

  async function followsLive(round: number): Promise<void> {
    const member = await desktop.open("/modules", { as: "member", ...REAL_CLOCK });
    await tom.getByText("Online").waitFor();
    await presence(owner).getByText("2 online").waitFor();
    await member.page.goto("about:blank");
    await tom.getByText(/Last seen/u).waitFor();

    const title = `Gateway closed ${round}`;
    await announce(desktop.system, { level: "urgent", title, link: "/guide" });
    await strip.getByText(title).waitFor();
    await strip.getByRole("button", { name: "Open" }).click();
    await expect.poll(owner.path).toBe("/guide");
    await strip.getByRole("button", { name: "I've read it" }).click();
    await strip.waitFor({ state: "detached" });

    const before = await unreadCount(owner);
    await Promise.all([
      owner.page.waitForRequest("**/requests/counts"),
      owner.page.waitForRequest("**/company-transfers/summary"),
      askToRemove(10 + round, `Sam ${"BD"[round]}ell`),
    ]);
    await expect.poll(() => unreadCount(owner)).toBeGreaterThanOrEqual(before + 1);
  }

  await followsLive(0);
  owner.allowProblem(UNREACHABLE);
  await desktop.system.stopProcesses();
  await presence(owner).getByText("Not connected").waitFor();
  await desktop.system.restart();
  await presence(owner).getByText("Not connected").waitFor({ state: "detached", timeout: 120_000 });
  await followsLive(1);
});

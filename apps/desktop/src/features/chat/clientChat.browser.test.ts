/*
 * Drives real desktop windows against a running system, with a phone client writing from the other
 * side. The phone servers are started once on the desktop's own system, so what the phone posts is
 * what the windows read. The tests follow a client's message from the unread counts to the answer,
 * including an answer whose response is lost, and then a conversation list that can't be loaded.
 * Requests are broken on purpose through page routes, and the matching console errors are allowed
 * when the window is opened.
 */
import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { PhoneMessagePage } from "@quorvex/contracts/phoneChat";
import { DEMO_INSTALL_ID, PHONE_LOGINS } from "@quorvex/demo";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { screenshot } from "@quorvex/test-kit/tour";
import type { Locator } from "playwright-core";
import { afterAll, beforeAll, expect, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";
import type { ClientWindow } from "../../../test/window.ts";

const desktop = setUpDesktop();

let servers: Awaited<ReturnType<typeof startPhoneServers>>;
beforeAll(async () => {
  servers = await startPhoneServers(desktop.system);
});
afterAll(() => servers.stop());

/**
 * Signs in the demo employee, takes the first link from `/me` and opens its conversation. The path
 * comes back without a method, so a test can both post to it and read from it.
 */
async function employeePhone() {
  // The install id has to be on the phone before `signIn` runs.
  const phone = await Object.assign(servers.phone(PHONE_LOGINS.employee), {
    installId: DEMO_INSTALL_ID,
  }).signIn();
  const linkId = (await phone.data<MeView>("GET /me")).links[0]?.linkId;
  const { conversation } = await phone.data<{ conversation: { id: string } }>(
    "POST /conversations/open",
    { linkId },
  );
  return { phone, path: `/conversations/${conversation.id}/messages` };
}

test("a message that came while the office was closed waits until somebody has read it", async () => {
  const { phone, path } = await employeePhone();
  // Both messages are sent before a window exists, so the windows can learn of them only by
  // reading, not from a live event.
  await phone.data(`POST ${path}`, { text: "Am I paid before Christmas?" });
  await phone.data(`POST ${path}`, { text: "It is on a Friday." });

  const [app, colleague] = [
    await desktop.open("/modules", { today: "real" }),
    await desktop.open("/modules", { today: "real" }),
  ];
  const bell = (window: ClientWindow) => window.button(/^Notifications/u);
  // Two messages from one client count as one chat: the number is 2 with the colleague's, and
  // falls to 1 once the client's chat has been opened.
  const chatNumber = () => colleague.page.getByRole("complementary", { name: "Chat" }).innerText();
  // A colleague has written too.
  await expect.poll(chatNumber).toBe("2");
  // The dashboard counts as the bell does. The number itself changes whenever a deadline is found.
  await colleague.goto("/dashboard");
  // Without digits this gives NaN, which equals nothing, itself included. The comparison below
  // therefore can't pass while both numbers are still absent.
  const numberIn = async (button: Locator) =>
    Number(/\d+/u.exec(await button.innerText())?.[0] ?? NaN);
  const dashboardNumber = () => numberIn(colleague.button(/^Unread notifications/u));
  await expect
    .poll(async () => (await numberIn(bell(colleague))) === (await dashboardNumber()))
    .toBe(true);
  // Only a message that comes now is announced.
  expect(await app.page.getByText("New message from a client").count()).toBe(0);

  await bell(app).click();
  await screenshot(app.page, "desktop", "bell, waiting client");
  await app.button(/^1 chat with an unread message from a client/u).click();
  await screenshot(app.page, "desktop", "chat, waiting client");
  await app.button(/^Tom/u).click();
  await app.page.getByRole("log").getByText("Am I paid before Christmas?").waitFor();
  await expect.poll(chatNumber).toBe("1");
  // The read happened in the other window, so this shows that it counts for the whole office.
  // `count` doesn't wait, hence the wait for the dialog first: before it opens, zero would prove
  // nothing.
  await bell(colleague).click();
  await colleague.page.getByRole("dialog", { name: "Notifications" }).waitFor();
  expect(await colleague.button(/^1 chat with an unread message/u).count()).toBe(0);
});

test("a client's message is signalled on any page, and answered", async () => {
  const { phone, path } = await employeePhone();

  const app = await desktop.open("/modules", { today: "real", allow: [/ERR_FAILED POST .*chat/u] });
  // The message must come while the window is connected, since one that came earlier isn't
  // announced.
  await app.page.getByText("1 online").waitFor();
  await phone.data(`POST ${path}`, { text: "Is my overtime in?" });
  await app.page.getByText("New message from a client").click();
  await app.button(/^Tom/u).click();
  await app.page.getByRole("log").getByText("Is my overtime in?").waitFor();
  await app.field("Message").fill("Yes, all six hours.");
  // The message arrives, but its answer is lost.
  await app.page.route(
    /\/messages$/u,
    async (route) => {
      // `fetch` lets the request reach the server and `abort` then withholds the response. With
      // `times: 1` the second send goes through untouched.
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await app.button("Send").click();
  await app.page.getByText("No answer, so this may have worked.").waitFor();
  // The text waits in its conversation, and sending it again stores it once.
  await app.button("Back").click();
  // Waits until the conversation has really closed, so the field used next belongs to the reopened
  // one.
  await app.field("Message").waitFor({ state: "detached" });
  await app.button(/^Tom/u).click();
  await app.button("Send").click();
  await expect.poll(() => app.field("Message").inputValue()).toBe("");
  await app.page.getByRole("log").getByText("Yes, all six hours.").waitFor();

  const { items } = await phone.data<PhoneMessagePage>(`GET ${path}`);
  // A message stored twice would fill both of the last places with the answer. Looking at two
  // items only keeps earlier messages in this conversation out of the check.
  expect(items.map(({ text }) => text).slice(-2)).toEqual([
    "Is my overtime in?",
    "Yes, all six hours.",
  ]);
});

test("a conversation list that fails to load says so, and can be read again", async () => {
  const app = await desktop.open("/team-chat", { as: "member", allow: [/ERR_FAILED GET .*chat/u] });
  // The end anchor limits the broken route to the list itself; addresses that go on after it still
  // work.
  const list = /\/chat\/conversations$/u;
  // In place before the reload, so that the page's first read of the list fails.
  await app.page.route(list, (route) => route.abort());
  await app.page.reload();
  await app.button("Try again").waitFor();
  await app.settle();
  // Lifted before the button is pressed, or the new read would fail as well.
  await app.page.unroute(list);
  // A reconnection reads the list too, and may take the button away first.
  await app.page.evaluate(() =>
    document.querySelector<HTMLElement>("main [role=alert] button")?.click(),
  );
  await app.page.locator("main").getByText("Grace Hill").first().waitFor();
  await expect.poll(() => app.button("Try again").count()).toBe(0);
});

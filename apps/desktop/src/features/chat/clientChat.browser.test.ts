import type { MeView } from "@quorvex/contracts/api/mobile/me";
import type { PhoneMessagePage } from "@quorvex/contracts/phoneChat";
import { DEMO_INSTALL_ID, PHONE_LOGINS } from "@quorvex/demo";
import { startPhoneServers } from "@quorvex/server/test/wholeSystem/phoneServers";
import { expect, onTestFinished, test } from "vitest";
import { setUpDesktop } from "../../../test/desktop.ts";

const desktop = setUpDesktop();

test("a client's message is signalled on any page, and answered", async () => {
  const servers = await startPhoneServers(desktop.system);
  onTestFinished(() => servers.stop());
  const phone = await Object.assign(servers.phone(PHONE_LOGINS.employee), {
    installId: DEMO_INSTALL_ID,
  }).signIn();
  const linkId = (await phone.data<MeView>("GET /me")).links[0]?.linkId;
  const { conversation } = await phone.data<{ conversation: { id: string } }>(
    "POST /conversations/open",
    { linkId },
  );
  const path = `/conversations/${conversation.id}/messages`;

  const app = await desktop.open("/modules", { today: "real", allow: [/ERR_FAILED POST .*chat/u] });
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
      await route.fetch();
      await route.abort();
    },
    { times: 1 },
  );
  await app.button("Send").click();
  await app.page.getByText("No answer, so this may have worked.").waitFor();
  // The text waits in its conversation, and sending it again stores it once.
  await app.button("Back").click();
  await app.field("Message").waitFor({ state: "detached" });
  await app.button(/^Tom/u).click();
  await app.button("Send").click();
  await expect.poll(() => app.field("Message").inputValue()).toBe("");
  await app.page.getByRole("log").getByText("Yes, all six hours.").waitFor();

  const { items } = await phone.data<PhoneMessagePage>(`GET ${path}`);
  expect(items.map(({ text }) => text)).toEqual(["Is my overtime in?", "Yes, all six hours."]);
});

test("a conversation list that fails to load says so, and can be read again", async () => {
  const app = await desktop.open("/team-chat", { as: "member", allow: [/ERR_FAILED GET .*chat/u] });
  const list = /\/chat\/conversations$/u;
  await app.page.route(list, (route) => route.abort());
  await app.page.reload();
  await app.button("Try again").waitFor();
  await app.settle();
  await app.page.unroute(list);
  // A reconnection reads the list too, and may take the button away first.
  await app.page.evaluate(() =>
    document.querySelector<HTMLElement>("main [role=alert] button")?.click(),
  );
  await app.page.locator("main").getByText("Grace Hill").first().waitFor();
  await expect.poll(() => app.button("Try again").count()).toBe(0);
});

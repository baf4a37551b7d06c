import { PHONE_LOGINS } from "@quorvex/demo";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, type PhoneApp, shown, startPhoneApp, unlock } from "./app.ts";

const TOKEN_TTL_SEC = 12;

let app: PhoneApp;
beforeAll(async () => {
  app = await startPhoneApp({ settings: { MOBILE_JWT_TTL_SEC: String(TOKEN_TTL_SEC) } });
});
afterEach(() => app.closePages());
afterAll(() => app.stop());

/** Counts the handshakes that the live channel has accepted. */
function countConnections(page: Page): () => number {
  let count = 0;
  page.on("websocket", (socket) =>
    socket.on("framereceived", ({ payload }) => String(payload).startsWith("40") && count++),
  );
  return () => count;
}

test("an open app outlives its access token, and still gets a banner for a notification", async () => {
  const watched = await app.openLocked("employee", { path: "/notifications" });
  const { page } = watched;
  const connections = countConnections(page);
  await unlock(watched);
  await expect.poll(connections).toBeGreaterThan(1);
  expect(new URL(page.url()).pathname).toBe("/notifications");

  await app.servers.phone(PHONE_LOGINS.employee).signIn();
  await page.getByTestId("shell.banner").getByRole("button", { name: "New sign-in" }).click();
  await page.getByTestId("shell.banner").waitFor({ state: "detached" });
  await page.goto(`${app.url}/notifications`);
  await unlock(watched);
  await button(page, /^New sign-in.*Unread/u)
    .first()
    .waitFor();
  await button(page, "Read all").click();
  await expect.poll(() => page.getByRole("img", { name: "Unread" }).count()).toBe(0);
});

test("a handshake that is refused for its token is tried again, and signs nobody out", async () => {
  const watched = await app.openLocked("viewer");
  const { page } = watched;
  // Socket.IO packets: "40" asks for or accepts a handshake, and "44" refuses it.
  const answers: string[] = [];
  await page.routeWebSocket(/socket\.io/u, (socket) => {
    const server = socket.connectToServer();
    socket.onMessage((message) =>
      server.send(answers.length > 0 ? message : String(message).replace('"token":"', "$&x")),
    );
    server.onMessage((message) => {
      const type = String(message).slice(0, 2);
      if (type === "40" || type === "44") answers.push(type);
      socket.send(message);
    });
  });
  await page.reload();
  await unlock(watched);
  await expect.poll(() => answers).toContain("40");
  expect([answers[0], new URL(page.url()).pathname]).toEqual(["44", "/employer"]);
});

test("a device that was removed elsewhere ends on sign-in", async () => {
  const { page } = await app.openAs("owner");
  const other = await app.servers.phone(PHONE_LOGINS.owner).signIn();
  const { items } = await other.data<{ items: { id: string; current: boolean }[] }>(
    "GET /me/devices",
  );
  await other.data(`DELETE /me/devices/${items.find(({ current }) => !current)?.id}`);
  await shown(page, "Your session has ended").waitFor();
  expect(await page.evaluate(() => localStorage.getItem("qv.refreshToken"))).toBeNull();
});

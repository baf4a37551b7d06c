import { PHONE_LOGINS } from "@quorvex/demo";
import { settle } from "@quorvex/test-kit/tour";
import type { Page } from "playwright-core";
import { afterAll, afterEach, beforeAll, expect, test } from "vitest";
import { button, type PhoneApp, setVisible, shown, startPhoneApp, unlock } from "./app.ts";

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

test("a notification that arrived in the background is listed after the return", async () => {
  const watched = await app.openAs("leaver", { path: "/notifications" });
  const { page } = watched;
  await page.getByRole("heading", { name: "Notifications", exact: true }).waitFor();
  // The list has to be loaded before: its first load would show the notification anyway.
  await settle(watched);
  expect(await button(page, /^New sign-in/u).count()).toBe(0);

  await setVisible(page, false);
  const other = await app.servers.phone(PHONE_LOGINS.leaver).signIn();
  const newest = async () =>
    (await other.data<{ items: { type: string }[] }>("GET /notifications")).items[0]?.type;
  await expect.poll(newest).toBe("security_new_device");
  await setVisible(page, true);
  await button(page, /^New sign-in/u).waitFor();
});

test("an open conversation keeps the person online, so that its messages aren't pushed too", async () => {
  const watched = await app.openLocked("employee", { path: "/chat" });
  const { page } = watched;
  let pings = 0;
  page.on("websocket", (socket) =>
    socket.on("framesent", ({ payload }) => String(payload).includes("presence:ping") && pings++),
  );
  await page.addInitScript(() => {
    const start = window.setInterval.bind(window);
    window.setInterval = ((run: () => void, ms: number) => start(run, ms / 20)) as typeof start;
  });
  await page.reload();
  await unlock(watched);
  await expect.poll(() => pings).toBeGreaterThan(1);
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

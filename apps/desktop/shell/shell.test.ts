/*
 * Runs the real start-up, bridge and notice code against the recording toolkit, without starting
 * Electron. The launch helper starts the shell, takes its first window and publishes the bridge
 * into a plain object that plays the page's globals. A call on the api then travels through the
 * handlers that startShell registered, and its answer comes back the same way. Tests drive one
 * side, often by emitting events, and read what the other side recorded. Each launch has its own
 * toolkit, so no records carry over.
 */
import { afterEach, describe, expect, test, vi } from "vitest";
import { createNotices } from "./nativeNotices.ts";
import { contentSecurityPolicy, readAddresses } from "./pagePolicy.ts";
import { type Bridge, CHANNELS } from "./protocol.ts";
import { publishBridge } from "./publishBridge.ts";
import { recordingToolkit } from "./recordingToolkit.ts";
import { startShell } from "./startShell.ts";
import type { Host } from "./toolkit.ts";

const PAGE = "file:///opt/quorvex/out/renderer/index.html";

/** Starts the main process and publishes the real bridge into its first window. */
async function launch({
  isPackaged = true,
  ...host
}: Partial<Host> & { isPackaged?: boolean } = {}) {
  const recorded = recordingToolkit({ isPackaged });
  await startShell(recorded.toolkit, {
    platform: "win32",
    mainModuleUrl: "file:///opt/quorvex/out/main.js",
    fileOrigins: [],
    ...host,
  });
  // startShell opens the window before it resolves, so the first one exists here.
  const window = recorded.windows[0]!;
  const globals = {} as Bridge;
  const exposeInMainWorld = (name: string, value: unknown) =>
    Object.assign(globals, { [name]: value });
  // Passing true takes the contextBridge path. With false the bridge would land on the globalThis
  // that the tests share.
  publishBridge(
    {
      contextBridge: { exposeInMainWorld },
      ipcRenderer: recorded.ipcRendererOf(window.webContents),
    },
    true,
  );
  return { ...recorded, ...globals, window, page: window.webContents };
}

// The fake clock of the ten-minute test must not outlive it, or later timers would stand still.
afterEach(() => vi.useRealTimers());

describe("the window", () => {
  test.each([
    { platform: "win32", transparent: false, quits: 1 },
    { platform: "darwin", transparent: true, quits: 0 },
  ] as const)("on $platform", async ({ platform, transparent, quits }) => {
    const { app, window, windows } = await launch({ platform });
    expect(window.options).toMatchObject({
      frame: false,
      transparent,
      webPreferences: { contextIsolation: true, preload: "/opt/quorvex/out/preload.cjs" },
    });
    // The window stays hidden until its page is ready to show.
    expect(window.state.shown).toBe(false);
    window.emit("ready-to-show");
    expect(window.state.shown).toBe(true);

    // With a window open, activating the app adds none.
    app.emit("activate");
    expect(windows).toHaveLength(1);
    window.close();
    // Closing the last window quits on win32 and not on darwin. The recorded quit is a mock, so
    // the shell keeps running and the next activation opens a window on both platforms.
    expect(app.quit).toHaveBeenCalledTimes(quits);
    app.emit("activate");
    expect(windows).toHaveLength(1);
  });

  test.each([
    { isPackaged: true, url: PAGE, blockedReloads: 1, devTools: 0 },
    { isPackaged: false, url: "http://localhost:5173/", blockedReloads: 0, devTools: 1 },
  ])("packaged: $isPackaged", async ({ isPackaged, url, blockedReloads, devTools }) => {
    // Both rows pass the development server's address, so the packaged row also proves that it is
    // ignored there.
    const { page } = await launch({ isPackaged, devServerUrl: "http://localhost:5173/" });
    const preventDefault = vi.fn();
    // The expected counts cover the three presses together: a packaged app blocks one of them, and
    // an unpackaged one toggles the developer tools once.
    for (const key of [{ code: "KeyR", control: true }, { code: "KeyR" }, { code: "F12" }]) {
      page.emit("before-input-event", { preventDefault }, { type: "keyDown", ...key });
    }
    expect(page.url).toBe(url);
    expect(preventDefault).toHaveBeenCalledTimes(blockedReloads);
    expect(page.toggleDevTools).toHaveBeenCalledTimes(devTools);
  });

  test("commands reach only the focused window, and maximize toggles", async () => {
    const { api, window, windows } = await launch();
    // Nothing has the focus yet, so the shell finds no window to control and the close has no
    // effect.
    api.window.close();
    expect(windows).toHaveLength(1);
    window.focus();
    api.window.maximize();
    expect(window.state.maximized).toBe(true);
    api.window.maximize();
    expect(window.state.maximized).toBe(false);
    api.window.close();
    expect(windows).toHaveLength(0);
  });
});

describe("links", () => {
  // The second value is the link that should reach the system, or null for none. The first row
  // shows that it is the normalised address, with scheme and host in lower case and the space
  // encoded, and the row with PAGE shows that merely starting like the client's own address isn't
  // enough.
  test.each([
    ["HTTPS://Example.com/a b", "https://example.com/a%20b"],
    ["mailto:ada@example.com", "mailto:ada@example.com"],
    ["whatsapp://send?text=hi", "whatsapp://send?text=hi"],
    ["whatsapp://call?phone=1", null],
    ["http://example.com/", null],
    ["file:///etc/passwd", null],
    [`${PAGE}.evil`, null],
    ["javascript:alert(1)", null],
    ["not an address", null],
  ])("%s as a message, a new window and a navigation", async (url, opened) => {
    const { shellIpc, page, openedLinks } = await launch();
    const preventDefault = vi.fn();
    shellIpc.send(CHANNELS.openLink, url);
    // The answer is "deny" even for a link that is opened outside: the shell never gets a second
    // window this way.
    expect(page.openHandler?.({ url })).toEqual({ action: "deny" });
    page.emit("will-navigate", { url, preventDefault });
    expect(preventDefault).toHaveBeenCalledOnce();
    // One address takes three routes, so an allowed link is recorded three times.
    expect(openedLinks).toEqual(opened ? [opened, opened, opened] : []);
  });

  test.each([
    ["https://files.example.com/a?signature=b", true],
    ["http://store.local:9000/bucket/a", true],
    ["https://eu.cdn.example.com/a", true],
    ["https://files.example.com.evil.com/a", false],
    ["https://evil.com/#.cdn.example.com", false],
  ])("%s is downloaded in the window: %s", async (url, isDownloaded) => {
    // The mixed list goes through the real parser: commas and spaces both separate, and the slash
    // after files.example.com is dropped, which leaves three origins.
    const { fileOrigins } = readAddresses({
      QUORVEX_FILE_ORIGINS:
        "https://files.example.com/, http://store.local:9000 https://*.cdn.example.com",
    });
    const { page, openedLinks } = await launch({ fileOrigins });
    const preventDefault = vi.fn();
    page.emit("will-navigate", { url, preventDefault });
    expect(preventDefault).toHaveBeenCalledOnce();
    expect(page.downloadURL.mock.calls).toEqual(isDownloaded ? [[url]] : []);
    expect(openedLinks).toEqual(isDownloaded ? [] : [url]);
  });

  test("the client may reload its own page", async () => {
    const { page } = await launch();
    const preventDefault = vi.fn();
    // The address differs from the loaded page only in its fragment, so the navigation goes ahead.
    page.emit("will-navigate", { url: `${PAGE}#/login`, preventDefault });
    expect(preventDefault).not.toHaveBeenCalled();
  });
});

describe("native notices", () => {
  test("every failure is an answer", async () => {
    const { api, isSupported } = await launch();
    expect(await api.notifications.show({ title: "" })).toEqual({
      ok: false,
      reason: "missing-title",
    });
    // The same empty title now gives another reason, which pins the order of the checks: support
    // first, title second.
    isSupported.mockReturnValue(false);
    expect(await api.notifications.isSupported()).toBe(false);
    expect(await api.notifications.show({ title: "" })).toEqual({
      ok: false,
      reason: "unsupported",
    });
    // The throw happens inside show's try block, so its message becomes the reason and the promise
    // still resolves.
    isSupported.mockImplementation(() => {
      throw new Error("no session bus");
    });
    expect(await api.notifications.show({ title: "Hi" })).toEqual({
      ok: false,
      reason: "no session bus",
    });
  });

  test("a click restores the window and tells the page, until the handler is removed", async () => {
    const { api, window, notices } = await launch();
    const clicks: unknown[] = [];
    const unbind = api.notifications.onClicked((id) => clicks.push(id));
    await api.notifications.show({ id: "ann-1", title: "Payday" });
    // A notice without an id is clicked as null, not undefined.
    await api.notifications.show({ title: "No id" });
    expect(notices[0]?.options).toEqual({
      title: "Payday",
      body: "",
      silent: false,
      urgency: "normal",
    });
    // Minimising also takes the focus away, and the window was never shown. The final state can
    // therefore come only from the click's restore, show and focus.
    window.minimize();
    for (const notice of notices) notice.emit("click");
    unbind();
    // This third click comes after the handler is gone, so the list stays at two entries.
    notices[0]?.emit("click");
    expect(clicks).toEqual(["ann-1", null]);
    expect(window.state).toMatchObject({ minimized: false, shown: true, focused: true });
  });

  // On darwin the shell outlives its last window, so a notice can be clicked when none is open.
  test("a click after the window has closed opens a new one and tells nobody", async () => {
    const { api, window, windows, notices } = await launch({ platform: "darwin" });
    const onClicked = vi.fn();
    api.notifications.onClicked(onClicked);
    await api.notifications.show({ title: "Payday" });
    window.close();
    // The page is destroyed and no window is left, so the click opens one. The id is not sent to
    // the new page, which never asked for the notice.
    notices[0]?.emit("click");
    expect(windows).toHaveLength(1);
    expect(onClicked).not.toHaveBeenCalled();
  });

  test("a notice is held until it closes, fails or is ten minutes old", () => {
    // The fake clock has to be in place before a notice is held, or its timer would be a real one.
    vi.useFakeTimers();
    const { toolkit, notices } = recordingToolkit();
    const { show, live } = createNotices(toolkit, vi.fn());
    // An empty object will do as the page, because show passes it on to the click handler without
    // touching it.
    for (const title of ["a", "b", "c"]) show({} as Electron.WebContents, { title });
    notices[0]?.emit("close");
    notices[1]?.emit("failed");
    // One millisecond short of ten minutes, only "c" is still held, as "a" closed and "b" failed.
    // The last millisecond releases it.
    vi.advanceTimersByTime(599_999);
    expect(live.size).toBe(1);
    vi.advanceTimersByTime(1);
    expect(live.size).toBe(0);
  });
});

test("a release's page may connect only to the build's addresses, and run no inline script", () => {
  const addresses = readAddresses({
    QUORVEX_API_URL: "https://api.example.com/",
    QUORVEX_FILE_ORIGINS: "https://*.files.example.com",
  });
  // Split into whole directives, so one extra source in a directive would fail the comparison. The
  // API's https address also gives a wss one, because its leading "http" is replaced with "ws".
  const policy = contentSecurityPolicy(addresses, { isRelease: true, hotReload: false }).split(
    "; ",
  );
  expect(policy).toContain("script-src 'self'");
  expect(policy).toContain(
    "connect-src 'self' https://api.example.com wss://api.example.com https://*.files.example.com",
  );
});

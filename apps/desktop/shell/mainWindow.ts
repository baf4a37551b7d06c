import { fileURLToPath } from "node:url";
import { allowedLink } from "./allowedLink.ts";
import { isFileAddress } from "./pagePolicy.ts";
import type { Host, Toolkit } from "./toolkit.ts";

export function openLink({ shell }: Toolkit, address: unknown): void {
  const link = allowedLink(address);
  if (link === null) return;
  // The address isn't logged: a share link is a secret.
  shell.openExternal(link).catch(() => console.error("[shell] a link could not be opened"));
}

function windowOptions({
  platform,
  mainModuleUrl,
}: Host): Electron.BrowserWindowConstructorOptions {
  // On Windows, text inputs in a transparent window can't be clicked.
  const transparent = platform === "darwin";
  return {
    width: 1620,
    height: 1100,
    show: false,
    autoHideMenuBar: true,
    frame: false,
    titleBarStyle: "hidden",
    titleBarOverlay: { color: "#00000000", symbolColor: "#ffffff", height: 30 },
    transparent,
    backgroundColor: transparent ? "#00000000" : "#111827",
    webPreferences: {
      preload: fileURLToPath(new URL("preload.cjs", mainModuleUrl)),
      contextIsolation: true,
      sandbox: false,
    },
  };
}

function withoutHash(address: string): string {
  return address.split("#", 1)[0] ?? "";
}

/**
 * Only the client's page may run beside the bridge. A link to a stored file downloads it: for the
 * window that is a navigation too, because the file has another origin than the page. Every other
 * address goes to the allow-list.
 */
function keepOnPage(toolkit: Toolkit, host: Host, page: Electron.WebContents): void {
  page.setWindowOpenHandler(({ url }) => {
    openLink(toolkit, url);
    return { action: "deny" };
  });
  page.on("will-navigate", (event) => {
    if (withoutHash(event.url) === withoutHash(page.getURL())) return;
    event.preventDefault();
    if (isFileAddress(event.url, host)) page.downloadURL(event.url);
    else openLink(toolkit, event.url);
  });
}

export function createMainWindow(toolkit: Toolkit, host: Host): void {
  const window = new toolkit.BrowserWindow(windowOptions(host));
  window.center();
  window.setMinimumSize(800, 600);
  if (host.platform === "darwin") window.setWindowButtonPosition({ x: 16, y: 16 });
  window.setBackgroundColor("#1a1a1a");
  window.once("ready-to-show", () => window.show());
  keepOnPage(toolkit, host, window.webContents);

  const loading =
    host.devServerUrl && !toolkit.app.isPackaged
      ? window.loadURL(host.devServerUrl)
      : window.loadFile(fileURLToPath(new URL("renderer/index.html", host.mainModuleUrl)));
  loading.catch((error: unknown) => console.error("[shell] the page could not be loaded:", error));
}

/** In development F12 toggles the developer tools. In a release a reload would lose a half-typed pay run. */
export function attachShortcuts({ webContents }: Electron.BrowserWindow, isRelease: boolean): void {
  webContents.on("before-input-event", (event, { type, code, control, meta }) => {
    if (type !== "keyDown") return;
    if (isRelease && code === "KeyR" && (control || meta)) event.preventDefault();
    if (!isRelease && code === "F12") webContents.toggleDevTools();
  });
}

export function controlWindow(window: Electron.BrowserWindow | null, command: unknown): void {
  if (!window) return;
  if (command === "minimize") window.minimize();
  else if (command === "close") window.close();
  else if (command === "maximize" && window.isMaximized()) window.unmaximize();
  else if (command === "maximize") window.maximize();
}

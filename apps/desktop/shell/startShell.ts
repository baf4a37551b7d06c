/*
 * Starts the main process: it waits for the app, connects the page's channels to the code that
 * serves them, opens the first window and then follows the app's life cycle. The toolkit and host
 * are passed in, so the same path runs under Electron and in tests. Notices get the same window
 * opener as start-up, for a click that finds no window.
 */
import { attachShortcuts, controlWindow, createMainWindow, openLink } from "./mainWindow.ts";
import { createNotices } from "./nativeNotices.ts";
import { CHANNELS, type NativeNotice } from "./protocol.ts";
import type { Host, Toolkit } from "./toolkit.ts";

const APP_USER_MODEL_ID = "com.quorvexdesktop.app";

export async function startShell(toolkit: Toolkit, host: Host): Promise<void> {
  const { app, BrowserWindow, ipcMain, Notification } = toolkit;
  await app.whenReady();
  const openWindow = () => createMainWindow(toolkit, host);
  const notices = createNotices(toolkit, openWindow);

  if (host.platform === "win32") app.setAppUserModelId(APP_USER_MODEL_ID);
  // This listener has to be in place before openWindow below, or the first window would get no
  // shortcuts.
  app.on("browser-window-created", (_event, window) => attachShortcuts(window, app.isPackaged));

  ipcMain.on(CHANNELS.windowControl, (_event, command) =>
    controlWindow(BrowserWindow.getFocusedWindow(), command),
  );
  ipcMain.on(CHANNELS.openLink, (_event, address) => openLink(toolkit, address));
  // A call without a notice becomes an empty one, which show answers with a reason instead of
  // failing.
  ipcMain.handle(CHANNELS.showNotice, ({ sender }, notice?: Partial<NativeNotice>) =>
    notices.show(sender, notice ?? {}),
  );
  ipcMain.handle(CHANNELS.noticeSupport, () => Notification.isSupported());

  openWindow();
  app.on("activate", () => {
    if (BrowserWindow.getAllWindows().length === 0) openWindow();
  });
  app.on("window-all-closed", () => {
    if (host.platform !== "darwin") app.quit();
  });
}

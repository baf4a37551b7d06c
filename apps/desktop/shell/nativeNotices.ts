/*
 * Shows native notifications for a page and routes a click on one back to that page. A request is
 * checked, built into a notification, given its click handler, held in a shared set and then
 * shown. A click brings a window forward, or opens one, before the notice's id is sent to the
 * page. The set is returned beside the show function, so a caller can see what is still held.
 */
import { CHANNELS, type NativeNotice, type ShowResult } from "./protocol.ts";
import type { Toolkit } from "./toolkit.ts";

const HOLD_MS = 10 * 60_000;

export function createNotices({ BrowserWindow, Notification }: Toolkit, openWindow: () => void) {
  /** A notification that is garbage-collected loses its click handler, so each is held for a while. */
  const live = new Set<Electron.Notification>();

  function hold(notification: Electron.Notification): void {
    const timer = setTimeout(release, HOLD_MS);
    // Close, failure and timeout share this release. It may run again after a first time, since
    // clearing a spent timer and deleting an absent entry do nothing.
    function release(): void {
      clearTimeout(timer);
      live.delete(notification);
    }
    live.add(notification);
    notification.on("close", release);
    notification.on("failed", release);
  }

  function onClick(page: Electron.WebContents, id: string | null): void {
    // Read once, before the window lookup: a destroyed page can be neither looked up nor sent a
    // message. A window opened below therefore gets no click message.
    const pageExists = !page.isDestroyed();
    const window =
      (pageExists ? BrowserWindow.fromWebContents(page) : null) ?? BrowserWindow.getAllWindows()[0];
    if (window) {
      if (window.isMinimized()) window.restore();
      window.show();
      window.focus();
    } else {
      openWindow();
    }
    if (pageExists) page.send(CHANNELS.noticeClicked, id);
  }

  /** Never throws: the page gets every failure as an answer. */
  function show(page: Electron.WebContents, notice: Partial<NativeNotice>): ShowResult {
    try {
      // Support is checked before the title, so an untitled notice on an unsupported system is
      // answered with "unsupported".
      if (!Notification.isSupported()) return { ok: false, reason: "unsupported" };
      const { id = null, title, body = "", urgency = "normal", silent = false } = notice;
      if (!title) return { ok: false, reason: "missing-title" };
      const notification = new Notification({ title, body, silent, urgency });
      notification.on("click", () => onClick(page, id));
      hold(notification);
      notification.show();
      return { ok: true };
    } catch (error) {
      console.error("[notification:show] error:", error);
      return { ok: false, reason: error instanceof Error ? error.message : String(error) };
    }
  }

  return { show, live };
}

/** Plays the shell in an ordinary browser, and records what it was asked in `window.shellRecord`. */
import { allowedLink } from "../../shell/allowedLink.ts";
import {
  type ChannelListener,
  CHANNELS,
  createBridge,
  type NativeNotice,
  type ShowResult,
} from "../../shell/protocol.ts";

/**
 * What the page has asked of the shell since it was loaded, in the order of asking. Nothing here
 * is ever cleared.
 */
export interface ShellRecord {
  windowCommands: unknown[];
  openedLinks: string[];
  /** `click` does what a click on the notice does. */
  notices: (NativeNotice & { click: () => void })[];
}

const record: ShellRecord = { windowCommands: [], openedLinks: [], notices: [] };
/**
 * A set, so a listener that is added twice is called once for a click, and one removal is enough.
 */
const clickListeners = new Set<ChannelListener>();

function openLink(address: unknown): void {
  // A link that isn't allowed is neither recorded nor opened. `openedLinks` therefore holds the
  // links that passed, as allowedLink returned them, and not every request.
  const link = allowedLink(address);
  if (link === null) return;
  record.openedLinks.push(link);
  window.open(link, "_blank", "noopener,noreferrer");
}

/** Until the person has answered the browser's question, notices fall back to toasts. */
function canShowNotices(): boolean {
  if (!("Notification" in window)) return false;
  // The question isn't waited for, so the next line still sees "default" and this notice is
  // answered as unsupported. A later notice is shown if the person has agreed by then.
  if (Notification.permission === "default") void Notification.requestPermission();
  return Notification.permission === "granted";
}

function showNotice(notice: NativeNotice): ShowResult {
  // Permission is checked before the title, so a notice without a title gives "missing-title" only
  // where notices can be shown at all.
  if (!canShowNotices()) return { ok: false, reason: "unsupported" };
  if (!notice.title) return { ok: false, reason: "missing-title" };
  // One function serves the real notice and the record, so a test can call it from there without
  // having to click on anything outside the page.
  const click = () => {
    window.focus();
    // A notice without an id still reaches the listeners, with null in its place.
    for (const listener of clickListeners) listener(notice.id ?? null);
  };
  const { title, body, silent } = notice;
  new Notification(title, { body, silent }).addEventListener("click", click);
  record.notices.push({ ...notice, click });
  return { ok: true };
}

export function installBridgeStandIn(): void {
  const bridge = createBridge({
    // Only links and window commands are handled. A message on another channel is dropped without
    // an error.
    send(channel, argument) {
      if (channel === CHANNELS.openLink) openLink(argument);
      if (channel === CHANNELS.windowControl) record.windowCommands.push(argument);
    },
    // Any channel other than showNotice is answered with whether notices can be shown. Even that
    // may bring up the browser's question about permission.
    invoke: (channel, notice) =>
      Promise.resolve(
        channel === CHANNELS.showNotice ? showNotice(notice as NativeNotice) : canShowNotices(),
      ),
    // The channel is ignored: a click on a notice is the only thing this bridge reports back, so
    // every listener is taken to be waiting for it.
    on: (_channel, listener) => void clickListeners.add(listener),
    removeListener: (_channel, listener) => void clickListeners.delete(listener),
  });
  // The bridge's members go straight onto `window`, where the page looks for them. The record is
  // the same object that the functions above add to, so a test sees later entries without fetching
  // it again.
  Object.assign(window, bridge, { shellRecord: record });
}

/** The one way to tell the user about something that happened outside the current screen. */
import { notice as toasts } from "@quorvex/ui/toast.ts";
import type { NativeNotice, ShowResult, Urgency } from "../../../shell/protocol.ts";
import { combine, createSignal, type Unsubscribe } from "../observable.ts";
import { bridge } from "../shell/bridge.ts";

export type Transport = "desktop" | "toast";
export type ToastType = "success" | "error" | "info" | "warning";

export interface NotifyOptions extends NativeNotice {
  transports?: Transport[];
  toastType?: ToastType;
}

export type Notice = Required<NativeNotice> & { transports: Transport[] };

interface Results {
  desktop?: ShowResult & { fallback?: "toast" };
  toast?: { ok: true };
}

export type NotifyResult =
  | { ok: true; id: string; results: Results }
  | { ok: false; reason: "missing-title" };

const DEFAULTS: Record<Urgency, { transports: Transport[]; toastType: ToastType }> = {
  critical: { transports: ["desktop", "toast"], toastType: "error" },
  normal: { transports: ["desktop"], toastType: "success" },
  low: { transports: ["toast"], toastType: "info" },
};

const notices = createSignal<Notice>("[NotificationCenter] subscriber error:");
const toastClicks = createSignal<string>();

async function showOnDesktop(notice: NativeNotice): Promise<Results["desktop"]> {
  const native = bridge().api?.notifications;
  const isSupported = await native?.isSupported().catch(() => false);
  if (!native || !isSupported) return { ok: false, reason: "unsupported", fallback: "toast" };
  try {
    return await native.show(notice);
  } catch (error) {
    return { ok: false, reason: error instanceof Error ? error.message : String(error) };
  }
}

async function notify(options: NotifyOptions): Promise<NotifyResult> {
  const { title, body = "", urgency = "normal" } = options;
  if (!title) {
    console.warn("[NotificationCenter] notify() çağrıldı ama title yok — bildirim gönderilmedi.");
    return { ok: false, reason: "missing-title" };
  }
  const notice: Notice = {
    id: options.id ?? crypto.randomUUID(),
    channel: options.channel ?? "system.generic",
    title,
    body,
    urgency,
    silent: options.silent ?? false,
    data: options.data ?? null,
    transports: options.transports ?? DEFAULTS[urgency].transports,
  };
  const { id, channel, transports } = notice;
  console.debug(`[NotificationCenter] ${channel} ${id}`);
  notices.emit(notice);

  const results: Results = {};
  if (transports.includes("desktop")) results.desktop = await showOnDesktop(notice);
  if (transports.includes("toast") || results.desktop?.fallback) {
    const toastType = options.toastType ?? DEFAULTS[urgency].toastType;
    toasts[toastType](body ? `${title}\n${body}` : title, { onClick: () => toastClicks.emit(id) });
    results.toast = { ok: true };
  }
  return { ok: true, id, results };
}

/** `pattern` is a channel, or the start of one followed by "*". */
function subscribe(pattern: string, handler: (notice: Notice) => void): Unsubscribe {
  const matches = (channel: string) =>
    pattern.endsWith("*") ? channel.startsWith(pattern.slice(0, -1)) : channel === pattern;
  return notices.subscribe((notice) => matches(notice.channel) && handler(notice));
}

/** Every handler hears of every clicked notice, native or toast, and picks its own by the id. */
function bindClickHandler(handler: (id: string | null) => void): Unsubscribe {
  const stopNative = bridge().api?.notifications.onClicked(handler);
  return combine(toastClicks.subscribe(handler), () => stopNative?.());
}

export const NotificationCenter = { notify, subscribe, bindClickHandler };

/** A toast for somebody who is looking at the window, otherwise a native notice. */
export function transportsByFocus(): Transport[] {
  return document.hasFocus() ? ["toast"] : ["desktop"];
}

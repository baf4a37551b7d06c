/** Follows the person's inbox: keeps the bell's count current and raises alerts for new items. */
import type {
  NotificationPreferences,
  NotificationView,
} from "@quorvex/contracts/api/notifications";
import { categoryOf } from "@quorvex/rules/notifications/categories";
import { toFailure } from "../api/failure.ts";
import { notificationsAPI } from "../api/services/inbox.ts";
import { sharedT } from "../i18n/translate.ts";
import { combine, every, type Unsubscribe } from "../observable.ts";
import { realtime } from "../realtime/realtime.ts";
import {
  fetchInbox,
  fetchNotificationPrefs,
  inboxSynced,
  markNotificationRead,
  setDrawerOpen,
} from "../state/slices/notifications.ts";
import { store } from "../state/store.ts";
import { getItem, removeItem, setItem } from "../storage.ts";
import { NotificationCenter, transportsByFocus } from "./notificationCenter.ts";
import { type NoticeState, noticeTarget } from "./noticeTarget.ts";
import { takeUnseen } from "./seenIds.ts";

export interface InboxPollerOptions {
  /** The item's text in the user's language. */
  describe: (item: NotificationView) => { title: string; body?: string };
  navigate: (path: string, options: { state: NoticeState }) => unknown;
}

const MOST_ALERTS = 3;
const MOST_PAGES = 20;
/** Live signals do the real work. This catches resolved items, which send no signal. */
const SYNC_INTERVAL_MS = 5 * 60_000;
/** The server resolves a pay run's reminder within this time after HMRC's answer. */
const RESOLVED_AFTER_MS = 5_000;
const SUMMARY_ID = "inbox-summary";
const TOAST_TYPES = { info: "info", warning: "warning", critical: "error" } as const;

function wantsAlert(
  item: NotificationView,
  userId: string,
  prefs: NotificationPreferences,
): boolean {
  const switches: Partial<Record<string, boolean>> = prefs.categories;
  const isWanted = prefs.desktop && switches[categoryOf(item.channel)] !== false;
  return isWanted && !item.read && item.actorId !== userId;
}

export function openInbox(): void {
  store.dispatch(setDrawerOpen(true));
  void store.dispatch(fetchInbox());
}

/** Runs `task` now, or once more after the current run if it is running. */
function oneAtATime(task: () => Promise<void>): () => void {
  let isRunning = false;
  let isWanted = false;
  async function run(): Promise<void> {
    isRunning = true;
    while (isWanted) {
      isWanted = false;
      await task();
    }
    isRunning = false;
  }
  return () => {
    isWanted = true;
    if (!isRunning) void run();
  };
}

function afterSubmissions(run: () => void): Unsubscribe {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const stop = realtime.on("submission:update", () => {
    clearTimeout(timer);
    timer = setTimeout(run, RESOLVED_AFTER_MS);
  });
  return combine(stop, () => clearTimeout(timer));
}

export function startInboxPoller(
  userId: string,
  { describe, navigate }: InboxPollerOptions,
): Unsubscribe {
  const cursorKey = `notif.cursor.${userId}`;
  const stopping = new AbortController();
  const { signal } = stopping;
  const alerted = new Map<string | null, NotificationView>();

  /** `items` are oldest first. The newest get an alert each, the others one summary. */
  function raiseAlerts(items: NotificationView[], prefs: NotificationPreferences): void {
    const wanted = items.filter((item) => wantsAlert(item, userId, prefs));
    const common = { silent: !prefs.sound, transports: transportsByFocus() };
    for (const item of wanted.slice(-MOST_ALERTS)) {
      const id = `inbox-${item._id}`;
      alerted.set(id, item);
      const urgency = item.severity === "critical" ? "critical" : "normal";
      const toastType = TOAST_TYPES[item.severity];
      void NotificationCenter.notify({
        ...describe(item),
        ...common,
        id,
        channel: item.channel,
        urgency,
        toastType,
      });
    }
    const count = wanted.length - MOST_ALERTS;
    if (count <= 0) return;
    const title = sharedT()("notifications.moreAlerts", { count });
    void NotificationCenter.notify({ ...common, id: SUMMARY_ID, title, toastType: "info" });
  }

  async function readNewItems(cursor: string | null) {
    const items: NotificationView[] = [];
    let since = cursor ?? undefined;
    for (let page = 1; ; page++) {
      const { data } = await notificationsAPI.sync({ since }, { signal });
      items.push(...data.items);
      since = data.nextCursor;
      if (!data.more || page === MOST_PAGES) return { ...data, items };
    }
  }

  async function sync(): Promise<void> {
    if (!signal.aborted && !store.getState().notifications.prefs)
      await store.dispatch(fetchNotificationPrefs());
    const cursor = getItem<string>(cursorKey);
    const answer = await readNewItems(cursor);
    const { prefs } = store.getState().notifications;
    if (signal.aborted) return;
    store.dispatch(inboxSynced(answer));
    // Without the preferences the cursor stays, so the next sync brings the same items again.
    if (!prefs) return;
    setItem(cursorKey, answer.nextCursor);
    const unseen = takeUnseen(
      `notif.seen.${userId}`,
      answer.items,
      ({ _id, seq }) => `${_id}:${seq}`,
    );
    // The first sync on a device brings the backlog.
    if (cursor !== null) raiseAlerts(unseen, prefs);
  }

  function onClick(id: string | null): void {
    const item = alerted.get(id);
    if (item) void store.dispatch(markNotificationRead(item._id));
    const target = item && noticeTarget(item);
    if (target) navigate(target.path, { state: target.state });
    else if (item || id === SUMMARY_ID) openInbox();
  }

  const requestSync = oneAtATime(() =>
    sync().catch((error: unknown) => {
      if (toFailure(error).code === "NOTIF_BAD_CURSOR") removeItem(cursorKey);
    }),
  );
  requestSync();
  return combine(
    realtime.onNotification(requestSync),
    realtime.onConnected(requestSync),
    every(SYNC_INTERVAL_MS, requestSync),
    afterSubmissions(requestSync),
    NotificationCenter.bindClickHandler(onClick),
    () => stopping.abort(),
  );
}

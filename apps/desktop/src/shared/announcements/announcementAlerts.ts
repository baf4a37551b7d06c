import type { AnnouncementView } from "@quorvex/contracts/api/announcements";
import { useEffect } from "react";
import { openInbox } from "../notices/inboxPoller.ts";
import { NotificationCenter, transportsByFocus } from "../notices/notificationCenter.ts";
import { combine, type Unsubscribe } from "../observable.ts";
import { useActiveUserId } from "../session/useSession.ts";
import { store } from "../state/store.ts";
import { announcements } from "./announcements.ts";

const ID_PREFIX = "ann-";
const MOST_ALERTS = 3;
const BODY_LENGTH = 200;

function raiseAlert({ id, title, body, level }: AnnouncementView, silent: boolean): void {
  const isUrgent = level === "urgent";
  void NotificationCenter.notify({
    id: ID_PREFIX + id,
    channel: "system.announcement",
    title,
    body: body.slice(0, BODY_LENGTH),
    urgency: isUrgent ? "critical" : "normal",
    silent,
    transports: transportsByFocus(),
    data: { announcementId: id },
    toastType: isUrgent ? "error" : "warning",
  });
}

/** An urgent announcement is already on screen as the strip; any other is in the bell's drawer. */
function onClick(noticeId: string | null): void {
  const clicked = announcements.get().items.find(({ id }) => ID_PREFIX + id === noticeId);
  if (clicked && clicked.level !== "urgent") openInbox();
}

/** Starts the announcement store and alerts what is new, as soon as the preferences are known. */
export function startAnnouncementCenter(userId: string): Unsubscribe {
  const waiting: AnnouncementView[] = [];
  function alertWaiting(): void {
    const { prefs } = store.getState().notifications;
    if (!prefs) return;
    const due = waiting.splice(0).filter(({ level }) => prefs.desktop && level !== "info");
    for (const announcement of due.slice(0, MOST_ALERTS)) raiseAlert(announcement, !prefs.sound);
  }
  const stopArrivals = announcements.onNew((arrived) => {
    waiting.unshift(...arrived);
    alertWaiting();
  });
  announcements.start(userId);
  return combine(
    stopArrivals,
    store.subscribe(alertWaiting),
    NotificationCenter.bindClickHandler(onClick),
    announcements.stop,
  );
}

/** Runs the announcement centre while somebody is signed in. For the layout. */
export function useAnnouncementAlerts(): void {
  const userId = useActiveUserId();
  useEffect(() => (userId ? startAnnouncementCenter(userId) : undefined), [userId]);
}

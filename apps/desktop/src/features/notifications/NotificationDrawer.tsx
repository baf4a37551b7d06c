import { Button } from "@quorvex/ui/Button";
import { DataView } from "@quorvex/ui/DataView";
import { Drawer } from "@quorvex/ui/Dialog";
import { EmptyState } from "@quorvex/ui/EmptyState";
import { BellOff, CheckCheck } from "lucide-react";
import { useEffect } from "react";
import { announcements, useAnnouncements } from "../../shared/announcements/announcements.ts";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { useAction } from "../../shared/hooks/useAction.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useUnreadCount } from "../../shared/notices/useUnreadCount.ts";
import { useWaitingChats } from "../../shared/notices/waitingChats.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import {
  fetchInbox,
  fetchNotifications,
  markAllNotificationsRead,
} from "../../shared/state/slices/notifications.ts";
import { AnnouncementList } from "../announcements/AnnouncementList.tsx";
import { WaitingChats } from "../chat/WaitingChats.tsx";
import { NotificationRow } from "./NotificationRow.tsx";
import { sectionsOf } from "./sections.ts";
import { texts } from "./texts.ts";
import { useDeleteRequestDecision } from "./useDeleteRequestDecision.tsx";

export function NotificationDrawer({ onClose }: { onClose: () => void }) {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const inbox = useAppSelector((state) => state.notifications);
  const { nextCursor } = inbox;
  const unreadCount = useUnreadCount();
  const listed = useAnnouncements().items;
  const waitingChats = useWaitingChats().length;

  const load = useAction(() => dispatch(fetchInbox()).unwrap(), { onError: "inline" });
  const loadOlder = useAction((before: string) =>
    dispatch(fetchNotifications({ before })).unwrap(),
  );
  const markAllRead = useAction(async () => {
    const unread = listed.filter(({ read }) => !read);
    await Promise.all([
      dispatch(markAllNotificationsRead()).unwrap(),
      ...unread.map(({ id }) => announcements.markRead(id)),
    ]);
  });
  // The server resolves the item of a decided request, so a reload drops its row.
  const decision = useDeleteRequestDecision({ onDone: () => void dispatch(fetchInbox()) });
  const { run: reload } = load;
  useEffect(() => reload(), [reload]);

  const toolbar = (
    <div className="-my-1 -mr-2 flex items-center justify-between text-sm text-muted">
      {unreadCount > 0
        ? t("notifications.drawer.unread", { count: unreadCount })
        : t("notifications.drawer.allRead")}
      <Button
        variant="ghost"
        size="sm"
        icon={CheckCheck}
        disabled={unreadCount === waitingChats}
        onClick={markAllRead.attempt}
      >
        {t("notifications.drawer.markAllRead")}
      </Button>
    </div>
  );
  const empty = listed.length === 0 && waitingChats === 0 && (
    <EmptyState
      icon={BellOff}
      title={t("notifications.drawer.emptyTitle")}
      description={t("notifications.drawer.emptyText")}
    />
  );

  return (
    <Drawer
      title={t("notifications.title")}
      toolbar={inbox.items.length > 0 && toolbar}
      onClose={onClose}
      flush
    >
      <WaitingChats onOpen={onClose} />
      <AnnouncementList onOpen={onClose} />
      <DataView
        data={inbox.loaded ? inbox.items : undefined}
        error={serverErrorText(load.error, t)}
        onRetry={load.attempt}
        empty={empty}
      >
        {(items) =>
          sectionsOf(items).map(({ name, rows }) => (
            <section key={name} aria-label={t(`notifications.sections.${name}`)}>
              <h3 className="border-b bg-sunken px-5 py-2 text-xs font-semibold text-muted">
                {t(`notifications.sections.${name}`)}
              </h3>
              <ul>
                {rows.map((item) => (
                  <NotificationRow
                    key={item._id}
                    item={item}
                    decision={decision}
                    onOpen={onClose}
                  />
                ))}
              </ul>
            </section>
          ))
        }
      </DataView>
      {nextCursor && (
        <Button className="m-4 self-center" onClick={() => loadOlder.attempt(nextCursor)}>
          {t("notifications.drawer.loadMore")}
        </Button>
      )}
      {decision.confirmModal}
    </Drawer>
  );
}

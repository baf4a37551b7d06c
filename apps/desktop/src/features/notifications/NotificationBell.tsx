import { CountBadge } from "@quorvex/ui/Badge";
import { IconButton } from "@quorvex/ui/Button";
import { Bell } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import { useUnreadCount } from "../../shared/notices/useUnreadCount.ts";
import { useAppDispatch, useAppSelector } from "../../shared/state/hooks.ts";
import { setDrawerOpen } from "../../shared/state/slices/notifications.ts";
import { NotificationDrawer } from "./NotificationDrawer.tsx";
import { texts } from "./texts.ts";

export function NotificationBell() {
  const t = useT(texts);
  const dispatch = useAppDispatch();
  const drawerOpen = useAppSelector((state) => state.notifications.drawerOpen);
  const count = useUnreadCount();

  return (
    <>
      <IconButton
        label={count > 0 ? t("notifications.bell", { count }) : t("notifications.title")}
        icon={Bell}
        onClick={() => dispatch(setDrawerOpen(true))}
      >
        <CountBadge
          count={count}
          tone="danger"
          className="absolute top-0 left-4.5 h-4 min-w-4 px-1"
        />
      </IconButton>
      {drawerOpen && <NotificationDrawer onClose={() => dispatch(setDrawerOpen(false))} />}
    </>
  );
}

import { useAnnouncements } from "../announcements/announcements.ts";
import { useAppSelector } from "../state/hooks.ts";

/** The unread notifications and announcements, as the bell counts them. */
export function useUnreadCount(): number {
  const notifications = useAppSelector((state) => state.notifications.unreadCount);
  return notifications + useAnnouncements().items.filter(({ read }) => !read).length;
}

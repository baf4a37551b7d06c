import { useAnnouncements } from "../announcements/announcements.ts";
import { useAppSelector } from "../state/hooks.ts";
import { useWaitingChats } from "./waitingChats.ts";

/** The unread notifications and announcements and the clients' chats that wait, as the bell counts them. */
export function useUnreadCount(): number {
  const notifications = useAppSelector((state) => state.notifications.unreadCount);
  const announcements = useAnnouncements().items.filter(({ read }) => !read).length;
  return notifications + announcements + useWaitingChats().length;
}

import { getNotifications } from "../api/notifications";
import { useQuery } from "./useQuery";

/** The newest 50, and the number of unread ones for the homes' bell. */
export const useNotifications = () =>
  useQuery("notifications", () => getNotifications({ limit: 50 }));

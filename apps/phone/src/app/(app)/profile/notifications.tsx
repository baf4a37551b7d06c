export { NotificationPrefsScreen as default } from "../../../features/profile/NotificationPrefsScreen";

import { announcementsApi } from "@quorvex/contracts/api/announcements";
import { notificationsApi } from "@quorvex/contracts/api/notifications";
import { presenceApi } from "@quorvex/contracts/api/presence";
import { service } from "../service.ts";

const { preferences, setPreferences, ...inbox } = service(notificationsApi);
export const notificationsAPI = { ...inbox, getPrefs: preferences, savePrefs: setPreferences };

export const announcementsAPI = service(announcementsApi);

export const presenceAPI = service(presenceApi);

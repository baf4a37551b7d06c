import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  presence: {
    title: "Kimler çevrimiçi",
    badge: "{count} çevrimiçi",
    self: "Siz",
    notConnected: "Bağlı değil",
  },
};

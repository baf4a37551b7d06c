/*
 * Turkish announcement texts; the English ones are imported for their type only.
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  announcements: {
    title: "Duyurular",
    urgent: "Acil",
    important: "Önemli",
    more: "{n} duyuru daha",
    open: "Aç",
    readIt: "Okudum",
  },
};

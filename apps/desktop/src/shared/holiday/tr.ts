import type { Translation } from "../i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  withoutDays:
    "{date} tarihine kadar, günleri girilmeden izin ücreti ödendi. “Şimdiye dek kullanılan” bunu saymaz.",
  takenElsewhere: "Önceki yazılımda {date} tarihine kadar kullanılan izin burada sayılmaz.",
  dueSince: "O tarihten sonrası için {days} gün izin hakkı var.",
  fewerDays:
    "Kayıtta yılda {record} gün izin var, ama yasa haftada {count} iş günü için {legal} gün verir. Daha fazlası kararlaştırılmadıysa kaydı düzeltin.",
};

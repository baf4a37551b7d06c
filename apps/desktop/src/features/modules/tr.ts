/*
 * Holds the Turkish texts of the modules feature, in the same structure as the English ones.
 * English is imported as a type alone, so it guides the checking without being loaded from here.
 * The names in braces have to stay as they are in English because callers fill them by name, but
 * their place in the sentence is free: activeCount reads "2 / 5 açık" for 2 of 5.
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * A Turkish noun takes endings that depend on its sounds, which a placeholder can't adapt to.
 * These sentences leave {name} without an ending: "Aç: Notlar" puts it after a colon, and "Notlar
 * modülü açıldı" puts the ending on the word after it.
 */
export const tr: Translation<typeof en> = {
  modulesPage: {
    title: "Modüller",
    description:
      "Kullandığınız çalışma alanlarını açın. Yalnızca sizin menünüzde görünürler; kapattığınızda verileri silinmez.",
    activeCount: "{active} / {total} açık",
    on: "Açık",
    off: "Kapalı",
    open: "Aç: {name}",
    switchedOn: "{name} modülü açıldı",
    switchedOff: "{name} modülü kapatıldı",
    turnedOff: "Bu modül kapalı. Kullanmak için buradan açın.",
    emptyTitle: "Modül yok",
    emptyText: "Hesabınız için isteğe bağlı bir çalışma alanı bulunmuyor.",
    items: {
      note: {
        name: "Notlar",
        description: "Müşterinin söylediklerini ödeme günü bulacağınız yerde tutun.",
        features: ["Kendiniz, şirket veya çalışan için notlar", "Hatırlatmalar", "Arama"],
      },
      task: {
        name: "Görevler",
        description: "Büronun işlerini planlayın, kimin ne yaptığını görün.",
        features: [
          "Görev oluşturma ve atama",
          "Son tarihler ve öncelikler",
          "Ekip üyelerini etiketleyen yorumlar",
        ],
      },
      document: {
        name: "Belgeler",
        description: "Kayıtlarınızdan doldurulan mektup ve sözleşmeler yazın.",
        features: ["Şablonlu düzenleyici", "Ortak kütüphane", "Ekiple veya bağlantıyla paylaşım"],
      },
      calendar: {
        name: "Takvim",
        description: "Toplantıları ve müşteriler için önemli tarihleri takip edin.",
        features: ["Ay, hafta ve gün görünümleri", "Şirkete bağlı etkinlikler", "Etkinlik notları"],
      },
      files: {
        name: "Dosyalar",
        description: "Şirket ve çalışan dosyalarını saklayın ve paylaşın.",
        features: [
          "Genel dosyalar, belgeler ve maaş pusulaları",
          "Şirket ve çalışan klasörleri",
          "Paylaşım ve depolama kotası",
        ],
      },
    },
  },
};

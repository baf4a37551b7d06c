import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  notesModule: {
    page: {
      title: "Notlar",
      description:
        "Notlarınızı yalnızca siz okursunuz. Çalışma arkadaşlarınız başlıklarını hareket listelerinde görür.",
      add: "Yeni not",
      search: "Notlarda ara",
      pageSize: "Sayfa başına not",
      perPage: "Sayfada {size}",
      emptyTitle: "Henüz not yok",
      emptyText:
        "Müşterinizin söylediklerini ödeme gününde bulacağınız yerde saklayın; isterseniz hatırlatıcı ekleyin.",
      noMatch: "Aramanızla eşleşen not yok",
    },
    card: {
      actions: "{title} için işlemler",
      copyTitle: "Başlığı kopyala",
      copyText: "Metni kopyala",
      reminder: "Hatırlatıcı",
    },
    deleteTitle: "Bu not silinsin mi?",
    added: "Not eklendi",
    deleted: "Not silindi",
    createModal: {
      newTitle: "Yeni not",
      editTitle: "Notu düzenle",
      title: "Başlık",
      titleRequired: "Bir başlık girin",
      description: "Not",
      employee: "Çalışan",
      noEmployee: "Belirli bir çalışan yok",
      status: {
        label: "Durum",
        normal: "Normal",
        important: "Önemli",
        attention: "Dikkat",
      },
      reminder: {
        enable: "Bana hatırlat",
        dateLabel: "Son tarih",
        dateRequired: "Hatırlatılacak tarihi girin",
        offset: "İlk uyarı",
        repeat: "Uyarı sayısı",
        summaryPrefix: "Şu zamanlarda uyarılacaksınız:",
        summaryDeadline: "son tarih",
        offsetOptions: {
          "15m": "15 dakika önce",
          "30m": "30 dakika önce",
          "1h": "1 saat önce",
          "2h": "2 saat önce",
          "5h": "5 saat önce",
          "12h": "12 saat önce",
          "1d": "1 gün önce",
        },
      },
    },
  },
};

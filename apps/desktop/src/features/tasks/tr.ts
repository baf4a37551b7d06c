/*
 * Holds the Turkish texts of the task board, its dialogs and its comments. The type ties their
 * shape to the English dictionary, and components reach a text by its dotted path, such as
 * `tasks.column.empty`.
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * Names in braces are filled in by the caller and must stay as they are, though they may move
 * within the sentence: `tasks.column.older` with a count of 150 reads "Eskileri göster (150)". The
 * keys under `status`, `priority` and `people` match data values, because components build those
 * paths at run time, as in `tasks.status.${status}`. A search for the full path therefore won't
 * find their use, and a renamed key would break the lookup. A status text is also put into other
 * texts: adding to "Yapılacak" gives "Yapılacak sütununa görev ekle".
 */
export const tr: Translation<typeof en> = {
  tasks: {
    gone: "Bu görev silindi veya başka birine verildi. Yazdıklarınız hâlâ burada; pencereyi kapatmadan önce kopyalayın.",
    header: {
      title: "Görevler",
      description:
        "Büronun ortak işleri. Durumunu değiştirmek için kartı sürükleyin veya menüsünü kullanın.",
      add: "Yeni görev",
      search: "Görevlerde ara",
    },
    status: {
      todo: "Yapılacak",
      inProgress: "Devam ediyor",
      done: "Tamamlandı",
      canceled: "İptal edildi",
    },
    priority: {
      low: "Düşük",
      medium: "Orta",
      high: "Yüksek",
    },
    column: {
      add: "{column} sütununa görev ekle",
      empty: "Görev yok",
      older: "Eskileri göster ({count})",
    },
    card: {
      actions: "{title} için işlemler",
      moveTo: "Taşı",
      comments: "Yorumlar: {count}",
      due: "Son gün {date}",
      overdue: "Gecikti: {date}",
      reason: "Neden: {reason}",
    },
    addModal: {
      newTitle: "Yeni görev",
      editTitle: "Görevi düzenle",
      title: "Başlık",
      titleRequired: "Bir başlık girin",
      description: "Açıklama",
      priority: "Öncelik",
      dueDate: "Son gün",
      tags: "Etiketler",
      tagsHint: "Etiketleri virgülle ayırın.",
      assignee: "Atanan kişi",
      assigneeHint: "Birini seçmek için @ yazın. Boş bırakırsanız görev size atanır.",
      assigneeUnknown: "@ yazıp listeden birini seçin veya alanı boşaltın",
      assigneeNotFound: "Bu adda kimse yok",
    },
    people: {
      label: "Kişiler",
      agent: "Hesap sahibi",
      employer: "Hesap sahibi",
      team: "Ekip üyesi",
    },
    comments: {
      title: "Yorumlar",
      none: "Henüz yorum yok.",
      label: "Yorum",
      hint: "Bir iş arkadaşınıza bildirmek için @ yazın. Yalnızca görevi görebilenlere bildirilir.",
      required: "Bir yorum yazın",
      send: "Yorum ekle",
      delete: "Yorumu sil",
      deleteTitle: "Bu yorum silinsin mi?",
    },
    cancelModal: {
      title: "Bu görev iptal edilsin mi?",
      message: "Görev İptal edildi sütununa taşınır; nedeniniz kartında görünür.",
      placeholder: "Neden artık gerekmiyor?",
      confirm: "Görevi iptal et",
      keep: "Vazgeç",
    },
    deleteConfirm: {
      title: "Bu görev silinsin mi?",
      message: "Görev ve yorumları herkes için silinir.",
    },
  },
};

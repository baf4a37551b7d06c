/*
 * Gives the chat its Turkish texts, under the same keys as the English ones and typed from them,
 * so a lookup such as `chat.you` works in either language. Where English needs `one` and `other`,
 * as for `typing` and `linksOnly`, a single string is enough here, because a Turkish noun stays
 * singular after a number: "3 bağlantı paylaştı".
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * Names in braces must stay exactly as in English, though their place in the sentence may move:
 * "Seen by {count}" becomes "{count} kişi gördü". The keys under `serverErrors` are codes and
 * aren't translated. `noticeBody` tells the reader to choose "Müşteriler", the wording of
 * `clients.title`, so the two have to change together; the same holds for "Clients" in English.
 */
export const tr: Translation<typeof en> = {
  "navigation": {
    "teamchat": "Ekip sohbeti"
  },
  "chat": {
    "title": "Sohbet",
    "open": "Sohbeti aç veya kapat",
    "close": "Sohbeti kapat",
    "expand": "Tam sayfada aç",
    "unavailable": "Sohbet, ofis sahibi ve aktif ekip üyeleri içindir",
    "side": "Kiminle sohbet edilecek",
    "colleagues": "Ekip",
    "team": "Tüm ekip",
    "about": {
      "team": "Ofisteki herkes",
      "direct": "Yalnızca ikiniz"
    },
    "you": "Siz",
    "formerMember": "Eski üye",
    "choose": "Bir sohbet seçin",
    "start": "Sohbet başlat",
    "search": "Mesajlarda ara",
    "noResults": "Eşleşen mesaj yok",
    "noMessages": "Henüz mesaj yok",
    "messages": "Mesajlar",
    "message": "Mesaj",
    "placeholder": "Mesaj yazın",
    "older": "Eski mesajları göster",
    "newer": "Yeni mesajları göster",
    "typing": "{names} yazıyor…",
    "seen": "Görüldü",
    "seenBy": "{count} kişi gördü",
    "sending": "Gönderiliyor…",
    "notSent": "Gönderilemedi.",
    "edited": "Düzenlendi",
    "deleted": "Mesaj silindi",
    "messageActions": "Mesaj işlemleri",
    "editTitle": "Mesajı düzenle",
    "deleteTitle": "Bu mesaj herkes için silinsin mi?",
    "tooLong": "Bir mesaj en fazla {n} karakter olabilir.",
    "linksOnly": "{count} bağlantı paylaştı",
    "notifTitleTeam": "{name} ekibe yazdı",
    "ref": {
      "add": "Şirket veya çalışan bağla",
      "company": "Şirket",
      "employee": "Çalışan",
      "search": "Ada göre ara",
      "none": "Sonuç yok",
      "remove": "Bağlantıyı kaldır",
      "locked": "erişim yok",
      "moved": "devredildi",
      "missing": "silinmiş",
      "lockedHint": "Bu şirket size atanmamış.",
      "lockedHintEmployee": "Bu çalışanın şirketi size atanmamış.",
      "movedHint": "Şirket başka bir acenteye devredildi.",
      "missingHint": "Bu kayıt artık yok."
    },
    "clients": {
      "title": "Müşteriler",
      "client_employee": "Çalışan",
      "client_employer": "İşveren",
      "colleague": "Bir ekip arkadaşınız",
      "showArchived": "Arşivlenmiş sohbetler",
      "none": "Bu şirketle sohbet yok",
      "noneText": "İşveren veya bir çalışan telefon uygulamasından yazdığında sohbet burada görünür.",
      "notice": "Bir müşteriden yeni mesaj",
      "noticeBody": "Yanıtlamak için sohbeti açıp Müşteriler'i seçin.",
      "sendFailed": "Mesaj gönderilemedi"
    }
  },
  "serverErrors": {
    "CHAT_ARCHIVED": "Bu sohbet arşivlendi; yalnızca okunabilir.",
    "CHAT_EDIT_WINDOW_PASSED": "Bir mesaj gönderildikten sonra 15 dakika içinde değiştirilebilir.",
    "CHAT_MESSAGE_DELETED": "Bu mesaj silinmiş.",
    "CHAT_NOT_AVAILABLE": "Hesabınızda sohbet kullanılamıyor.",
    "CHAT_NOT_FOUND": "Bu sohbet artık yok.",
    "CHAT_PEER_INACTIVE": "Bu kişi ekipten ayrıldığı için ona yazamazsınız.",
    "CHAT_RATE_LIMITED": "Çok hızlı gönderiyorsunuz. Biraz bekleyin.",
    "CHAT_REF_FORBIDDEN": "Yalnızca görebildiğiniz kayıtları bağlayabilirsiniz.",
    "CHAT_TEXT_INVALID": "Mesajda gönderilemeyen karakterler var.",
    "CHAT_TEXT_REQUIRED": "Önce bir mesaj yazın.",
    "CHAT_TEXT_TOO_LONG": "Mesaj çok uzun."
  }
};

import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  pensionContributions: {
    title: "Emeklilik katkı payları",
    stats: {
      total: "Toplam katkı payı",
      paid: "Sağlayıcıya ödenen",
      unpaid: "Ödenecek",
      employees: "Çalışanlar",
    },
    unpaidTitle: "Sağlayıcıya henüz ödenmeyenler",
    unpaidText: "Bu yalnızca sizin kaydınızdır: para göndermez, HMRC'ye bildirim yapmaz.",
    empty: "{taxYear} için ödenecek katkı payı yok",
    emptyText: "Bordroda kesilen katkı payları burada görünür.",
    recorded: "{count} ödeme kaydedildi",
    notRecorded: "{count} katkı payı değiştirilmedi. Bu arada başkası ödemiş olabilir.",
    table: {
      employee: "Çalışan",
      date: "Ödeme tarihi",
      employeeShare: "Çalışan payı",
      employerShare: "İşveren payı",
      total: "Toplam",
      paid: "Ödenen",
      unpaid: "Ödenmeyen",
      status: "Durum",
      markPaid: "Ödendi işaretle",
    },
    status: {
      pending: "Bekliyor",
      partial: "Kısmen ödendi",
      paid: "Ödendi",
      failed: "Başarısız",
      cancelled: "İptal edildi",
    },
    confirmMarkPaid: {
      title: "Ödendi olarak işaretlensin mi?",
      message:
        "{name} için {amount}, bugün havaleyle ödenmiş olarak kaydedilir. Bu işlem geri alınamaz.",
      cancel: "Vazgeç",
      confirm: "Ödemeyi kaydet",
    },
    batch: {
      open: "Seçilenleri ödendi işaretle ({count})",
      title: "Sağlayıcıya ödemeyi kaydet",
      summary: "{count} katkı payı, toplam {amount}. Bu işlem geri alınamaz.",
      method: "Ödeme yöntemi",
      reference: "Referans (isteğe bağlı)",
    },
    methods: {
      bank_transfer: "Havale",
      direct_debit: "Otomatik ödeme",
      cheque: "Çek",
      other: "Diğer",
    },
  },
};

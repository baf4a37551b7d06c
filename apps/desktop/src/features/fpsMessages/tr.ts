import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  fps: {
    currently: "(şu an: “{value}”)",
    category: { data: "Düzeltin", system: "Sistem sorunu" },
    notChecked: "FPS denetlenemedi. Yeniden kontrol edin; sorun sürerse destek ekibine başvurun.",
    problems: "FPS sorunları",
    editEmployee: "Çalışanı düzenle",
    editCompany: "Şirketi düzenle",
  },
  companyRefs: { fpsWarningsTitle: "FPS'e dahil edilmeyenler", fpsNoticesTitle: "Bilginize" },
  finalChoice: {
    title: "Son gönderim",
    none: "Son gönderim değil",
    year: "Vergi yılının son gönderimi",
    ceased: "PAYE kaydı kapandı",
  },
  lateReasons: {
    none: "Neden yok",
    A: "A – Notional payment: expat çalışana üçüncü tarafın ya da yurt dışı işverenin ödemesi",
    B: "B – Varsayımsal ödeme: istihdama bağlı menkul kıymet",
    C: "C – Varsayımsal ödeme: diğer",
    D: "D – Class 1 NIC'e tabi, vergisi P11D ile bildirilen ödeme",
    D_2027: "D – Class 1 NIC'e tabi, bordroda vergilenmeyen ödeme",
    F: "F – Yapılan işi aynı gün bildirmek mümkün değildi",
    G: "G – Makul mazeret",
    H: "H – Önceki bir gönderimin düzeltmesi",
  },
};

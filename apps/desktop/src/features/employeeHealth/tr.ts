import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  healthCheck: {
    title: "Veri kontrolü",
    employee: "Adsız çalışan",
    employees: "çalışan",
    error: "hata",
    warning: "uyarı",
    severity: { error: "Hata", warning: "Uyarı", info: "Not" },
    allFixed: "Tüm veri uyarıları giderildi.",
    edit: "Düzenle",
    editTitle: "Çalışanın kaydını düzeltilecek alanda aç",
    editDirector: "Direktör ayarları",
    editCompany: "Şirket ayarları",
    noBlockSave: "Bunlar kaydetmeyi engellemez; ancak hataları sonraki bordrodan önce giderin.",
    noBlockPayroll: "Uyarılar bordroyu durdurmaz. Hata varsa bordro ya da FPS'i reddedilir.",
  },
};

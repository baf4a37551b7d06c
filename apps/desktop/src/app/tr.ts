/*
 * Holds the Turkish words for the app's frame: the error page, the notice about a lost company,
 * the navigation, the sidebar and the layout. It is data only, and takes its shape from the
 * English texts, which are imported as a type and so add nothing at run time.
 */
import type { Translation } from "../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * The type ties this object to the English one, so a key is added or renamed in both. Names in
 * braces, such as {used} and {total}, are places for values and stay untranslated.
 */
export const tr: Translation<typeof en> = {
  routerError: {
    title: "Bu sayfa gösterilemedi",
    message: "Quorvex'te bir sorun oluştu. Kaydettiğiniz her şey güvende.",
    reload: "Yeniden yükle",
    home: "Panele dön",
  },
  lostCompany: {
    owner: "Bu şirket artık büronuzda değil",
    member: "Bu şirket size atanmamış",
  },
  navigation: {
    dashboard: "Ana sayfa",
    companies: "Şirketler",
    requests: "Talepler",
    transfers: "Devirler",
    myteam: "Ekibim",
    teamchat: "Ekip sohbeti",
    tools: "Araçlar",
    modules: "Modüller",
    guide: "Rehber",
    support: "Destek",
    settings: "Ayarlar",
  },
  sidebar: {
    main: "Ana menü",
    myModules: "Modüllerim",
    collapse: "Menüyü daralt",
    expand: "Menüyü genişlet",
    account: "Hesap",
    signOut: "Çıkış yap",
    language: "Dil",
    darkTheme: "Koyu tema",
    storage: "Depolama",
    storageUsed: "{used} / {total}",
  },
  layout: {
    skip: "Sayfaya geç",
    version: "Sürüm 1.0",
  },
  companyTransfer: {
    errors: {
      COMPANY_TRANSFERRING:
        "Bir şirket başka bir büroya devrediliyor. Bu şirkette değişiklikler kısa süreliğine durduruldu.",
    },
  },
};

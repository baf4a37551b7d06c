import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  companyFilesModal: {
    title: "Şirket dosyaları",
    upload: "Dosya yükle",
    uploading: "{name} yükleniyor",
    uploadFailed: "Yükleme başarısız",
    emptyTitle: "Burada dosya yok",
    emptyText: "Sözleşmeleri, HMRC yazılarını ve bu şirket için sakladığınız diğer belgeleri yükleyin.",
    name: "Ad",
    size: "Boyut",
    uploaded: "Yüklenme",
    actions: "İşlemler",
    actionsOf: "{name} için işlemler",
    shared: "Paylaşıldı",
    deleteTitle: "Bu dosya silinsin mi?",
    deleteText: "Dosya şirketin dosyalarından kaldırılır.",
    menu: {
      download: "İndir",
      sendEmail: "E-postayla gönder",
      sendWhatsapp: "WhatsApp ile gönder",
      share: "Paylaş",
      rename: "Yeniden adlandır",
      move: "Klasöre taşı",
      delete: "Sil"
    }
  },
  linkProtection: {
    revokeMenu: "Bağlantıları iptal et"
  },
  filesModule: {
    rename: {
      title: "Dosyayı yeniden adlandır",
      current: "Şu anki ad",
      placeholder: "Yeni ad",
      extensionLocked: "Uzantı değiştirilemez",
      hintWithExt: "Uzantı olduğu gibi kalır.",
      hint: "Dosyanın yeni adını girin.",
      save: "Yeniden adlandır"
    },
    move: {
      title: "Dosyayı taşı",
      hint: "{name} dosyasının taşınacağı klasörü açın.",
      here: "Buraya taşı",
      done: "Dosya taşındı"
    },
    share: {
      title: "Dosyayı paylaş",
      company: "Şirket",
      employee: "Çalışan",
      addCompany: "Şirketle paylaş",
      addEmployee: "Çalışanla paylaş",
      current: "Paylaşılanlar",
      nobody: "Henüz kimseyle paylaşılmadı.",
      remove: "{name} ile paylaşımı kaldır",
      types: {
        company: "Şirket",
        employee: "Çalışan",
        team: "Ekip üyesi",
        user: "Kullanıcı"
      }
    }
  },
  folderNav: {
    path: "Klasör yolu",
    root: "Tüm dosyalar",
    openFolder: "{name} klasörünü aç",
    actionsOf: "{name} klasörü için işlemler",
    newFolder: "Yeni klasör",
    name: "Klasör adı",
    rename: "Yeniden adlandır",
    delete: "Sil",
    dropToMove: "Taşımak için dosyayı buraya bırakın",
    deleteTitle: "Bu klasör silinsin mi?",
    deleteText: "Alt klasörleri de silinir. İçlerindeki dosyalar silinmez, en üst düzeye taşınır."
  }
};

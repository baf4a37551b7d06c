/*
 * Holds the Turkish texts of the company files feature, under the dotted keys that components pass
 * to the translation function. The English texts are imported for their type alone, so nothing of
 * them is loaded through this import. Placeholders keep their English names but may move within
 * the sentence: "Uploading {name}" becomes "{name} yükleniyor".
 */
import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

/**
 * Some texts lean on others or on behaviour, and have to change with them. The "noted" text quotes
 * the menu entry "E-postayla gönder", so it must follow companyFilesModal.menu.sendEmail. The
 * rename hint shows {extension}, which RenameFileDialog passes under that name. The folder's
 * deleteText promises that subfolders go while their files are kept at the top level. The share
 * types say that a company or an employee is only noted, in line with the longer explanation
 * beside them.
 */
export const tr: Translation<typeof en> = {
  companyFilesModal: {
    title: "Şirket dosyaları",
    upload: "Dosya yükle",
    uploading: "{name} yükleniyor",
    uploadFailed: "Yükleme başarısız",
    emptyTitle: "Burada dosya yok",
    emptyText:
      "Sözleşmeleri, HMRC yazılarını ve bu şirket için sakladığınız diğer belgeleri yükleyin.",
    name: "Ad",
    size: "Boyut",
    uploaded: "Yüklenme",
    fromPhone: "telefon uygulamasından",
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
      delete: "Sil",
    },
  },
  linkProtection: {
    revokeMenu: "Bağlantıları iptal et",
  },
  filesModule: {
    rename: {
      title: "Dosyayı Yeniden Adlandır",
      current: "Mevcut",
      label: "Yeni ad",
      placeholder: "Yeni dosya adı...",
      extensionLocked: "Uzantı korunur",
      hintWithExt: "Uzantı ({extension}) otomatik korunur. Sadece görünen ad değişir.",
      hint: "Sadece görünen ad değişir. İndirme/paylaşım linki aynı kalır.",
      save: "Kaydet",
    },
    move: {
      title: "Dosyayı taşı",
      hint: "{name} dosyasının taşınacağı klasörü açın.",
      here: "Buraya taşı",
      done: "Dosya taşındı",
    },
    share: {
      title: "Dosyayı paylaş",
      team: "Ekip arkadaşı",
      teamHint: "Ekip arkadaşınız bundan sonra dosyayı açabilir.",
      company: "Şirket",
      employee: "Çalışan",
      addTeam: "Ekip arkadaşıyla paylaş",
      addCompany: "Şirket ekle",
      addEmployee: "Çalışan ekle",
      noted:
        "Şirket ve çalışan yalnızca not edilir, onlara hiçbir şey gönderilmez. Göndermek için “E-postayla gönder” seçeneğini kullanın.",
      current: "Paylaşılanlar",
      nobody: "Henüz kimseyle paylaşılmadı.",
      remove: "{name} ile paylaşımı kaldır",
      types: {
        company: "Şirket, yalnızca not",
        employee: "Çalışan, yalnızca not",
        team: "Ekip arkadaşı",
        user: "Kullanıcı",
      },
    },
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
    othersFiles: {
      title: "Görebileceğiniz dosya yok",
      text: "İş arkadaşlarınızın dosyaları size gösterilmez.",
      companyText:
        "İş arkadaşlarınızın dosyaları size gösterilmez. Hesap sahibi onları sizinle paylaşabilir.",
    },
    dropToMove: "Taşımak için dosyayı buraya bırakın",
    deleteTitle: "Bu klasör silinsin mi?",
    deleteText: "Alt klasörleri de silinir. İçlerindeki dosyalar silinmez, en üst düzeye taşınır.",
  },
};

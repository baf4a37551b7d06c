import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  companySettingsModal: {
    title: "Şirket ayarları",
    tabs: {
      payroll: "Emeklilik ve NI",
      numbering: "Bordro numaraları",
      holiday: "İzin yılı",
      timesheets: "Puantaj",
      scheme: "PAYE kaydı"
    },
    holidayYear: {
      title: "İzin yılı",
      description: "Bir izin gününün hangi izin yılına sayılacağını belirler.",
      starts: "İzin yılının başlangıcı",
      startDate: "Her çalışanın işe başlama tarihinde",
      fixed: "Herkes için aynı günde",
      day: "Gün",
      month: "Ay",
      ownerOnly: "İzin yılını yalnızca hesap sahibi değiştirebilir.",
      saved: "İzin yılı kaydedildi",
      loadFailed: "İzin yılı yüklenemedi",
      saveFailed: "İzin yılı kaydedilemedi"
    },
    schemeCeased: {
      title: "PAYE kaydının kapanması",
      description: "Şirketin çalışan istihdam etmeyi bıraktığı günü kaydedin. Bordronun son bildirimi bunu HMRC'ye iletir.",
      running: "Kayıt açık",
      ceasedOn: "{date} tarihinde kapandı",
      lockNote: "Bir FPS veya EPS ile HMRC'ye bildirilene kadar bunu değiştirebilir veya geri alabilirsiniz.",
      form: {
        date: "Kapanış tarihi",
        dateRequired: "Kaydın kapandığı tarihi girin",
        reason: "Neden",
        noReason: "Belirtilmedi",
        save: "Kapandı olarak kaydet",
        recover: "Geri al",
        success: "PAYE kaydının durumu kaydedildi",
        error: "PAYE kaydının durumu kaydedilemedi"
      },
      confirm: {
        saveTitle: "PAYE kaydı kapandı olarak kaydedilsin mi?",
        saveText: "{name} için sonraki bordro, kaydın {date} tarihinde kapandığını HMRC'ye bildirmeyi önerecek.",
        recoverTitle: "PAYE kaydının kapanışı geri alınsın mı?",
        recoverText: "{name} yeniden açık bir kayıt sayılacak."
      },
      reasons: {
        closure: "İşletme kapandı",
        merger: "Birleşme",
        acquisition: "Devralma",
        insolvency: "İflas",
        other: "Diğer"
      }
    }
  },
  pensionScheme: {
    title: "Emeklilik vergi indirimi",
    description: "Kendi kaydında yöntem seçilmemiş tüm işyeri emekliliği üyeleri için geçerlidir. Hangi yöntemin kullanıldığını emeklilik sağlayıcısı bildirir.",
    method: "İndirim yöntemi",
    notSet: "Yöntem seçilmedi. Siz seçene kadar emeklilik katkısı içeren bordro reddedilir.",
    netPay: "Net pay arrangement",
    netPayHelp: "Katkının tamamı vergi hesaplanmadan önce kesilir.",
    reliefAtSource: "Relief at source",
    reliefAtSourceHelp: "Katkının %80'i vergiden sonra kesilir. Kalan %20'yi sağlayıcı HMRC'den talep eder.",
    ownerOnly: "İndirim yöntemini yalnızca hesap sahibi değiştirebilir.",
    save: "Yöntemi kaydet",
    saved: "İndirim yöntemi kaydedildi",
    loadFailed: "İndirim yöntemi yüklenemedi",
    saveFailed: "İndirim yöntemi kaydedilemedi"
  },
  niAssociation: {
    title: "İlişkili şirketler",
    description: "Şirketler birlikte iş yürütüyorsa, bir kişinin bu şirketlerden kazançları National Insurance için toplanır.",
    companies: "İlişkili olduğu şirketler",
    linkedCount: "{count} başka şirketle ilişkili.",
    none: "Başka bir şirketle ilişkili değil.",
    ownerOnly: "İlişkiyi yalnızca hesap sahibi değiştirebilir.",
    noOtherCompanies: "Hesapta ilişkilendirilecek başka şirket yok.",
    checkTitle: "İşletmeler ilişkili mi? (HMRC rehberi CWG2, 3.4.1)",
    check: {
      q1: "İşletmeler ortak bir amaca mı hizmet ediyor?",
      q2: "Kârı veya zararı paylaşıyorlar mı?",
      q3: "İşyerini önemli ölçüde paylaşıyorlar mı?",
      q4: "Personeli paylaşıyorlar mı?",
      q5: "Ekipmanı paylaşıyorlar mı?",
      q6: "Müşterileri paylaşıyorlar mı?"
    },
    checkNotEnough: "Sahiplerin veya yöneticilerin aynı olması tek başına yeterli değildir. Karar sizindir; buradaki hiçbir şey kaydedilmez.",
    help: "Bir şirketi işaretlemek, onun ilişkili olduğu şirketleri de bağlar.",
    eaNote: "Employment Allowance'ın bağlı şirketler için ayrı bir kuralı vardır. Bu ayar onu değiştirmez.",
    save: "İlişkiyi kaydet",
    saved: "İlişki kaydedildi",
    loadFailed: "İlişki yüklenemedi",
    saveFailed: "İlişki kaydedilemedi"
  },
  numbering: {
    title: "Bordro numaralandırması",
    description: "Yeni çalışanların nasıl numaralandırılacağı. Mevcut bordro numaraları değişmez.",
    auto: "Yeni çalışanları otomatik numaralandır",
    autoHint: "Kapalıyken her yeni çalışan için bordro numarası yazılmalıdır.",
    format: "Biçim",
    formats: {
      detected: "Mevcut seriyi sürdür",
      numbers: "Yalnızca rakam",
      initials: "Şirket baş harfleri ve numara",
      custom: "Özel önek ve numara"
    },
    letters: "Harf sayısı",
    prefix: "Önek",
    separator: "Ayırıcı",
    separators: {
      none: "Yok"
    },
    digits: "En az basamak",
    nextNumber: "Sonraki numara",
    nextNumberHint: "Sayım sürsün istiyorsanız boş bırakın.",
    next: "Sonraki bordro numaraları",
    highestUsed: "Şimdiye kadarki en yüksek: {id}",
    ambiguous: "Birden fazla seri eşit sıklıkta kullanılıyor. Başka bir biçim seçin.",
    tooLong: "Bu numaralar 35 karakterden uzun olur.",
    from: {
      company: "Şirket ayarı",
      agent: "Hesap varsayılanı",
      builtin: "Yerleşik varsayılan"
    },
    reset: "Varsayılanı kullan",
    ownerOnly: "Numaralandırmayı yalnızca hesap sahibi değiştirebilir.",
    saved: "Numaralandırma kaydedildi.",
    loadFailed: "Numaralandırma ayarı alınamadı.",
    saveFailed: "Kaydedilemedi.",
    defaults: {
      title: "Varsayılan bordro numaralandırması",
      description: "Kendi numaralandırması ve henüz bordro numarası olmayan şirketler için.",
      saved: "Varsayılan numaralandırma kaydedildi."
    }
  }
};

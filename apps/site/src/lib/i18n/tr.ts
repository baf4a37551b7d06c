import type { en } from "./en.ts";

export const tr: typeof en = {
  brand: "Quorvex",
  skipToContent: "Belgeye geç",
  themeLight: "Açık tema",
  themeDark: "Koyu tema",
  themeSystem: "Sistem teması",
  backToHome: "Quorvex web sitesine git",
  getHelp: "Yardım alın",

  landingTitle: "Bordro belgeleriniz, güvenle paylaşılır",
  landingDescription:
    "Quorvex üzerinden paylaşılan maaş pusulaları, P45, P60 ve diğer belgeler burada açılır. Bir belgeyi yalnızca bağlantının güvenlik sorusunu yanıtlayabilen kişi okuyabilir.",
  landingHint: "Belgenizi görmek için size gönderilen e-postadaki veya mesajdaki bağlantıyı açın.",
  landingMetaTitle: "Quorvex belgeleri",

  secureDocTitle: "Güvenli belge",
  docTypeLabels: {
    contract: "Sözleşme",
    payslip: "Maaş pusulası",
    invoice: "Fatura",
    offer: "Teklif",
    p60: "P60",
    p45: "P45",
    document: "Belge",
  },
  download: "İndir",
  downloadPdf: "PDF",
  downloadDocx: "Word",
  downloadHtml: "Web sayfası",
  print: "Yazdır",
  company: "Şirket: {name}",
  sharedOn: "Paylaşım tarihi: {date}",
  viewCount: "Görüntülenme: {count}",
  expiresOn: "Son geçerlilik tarihi: {date}",
  footerNotice: "© {year} Quorvex. Bu belge gizlidir ve yalnızca alıcısı içindir.",

  unlock: {
    title: "Kimliğinizi doğrulayın",
    description: "Bu belge korumalıdır. Açmak için tek bir soruyu yanıtlayın.",
    descriptionEmployee:
      "Bu belge korumalıdır. Açmak için işvereninizde kayıtlı bilgilerinizden birini girin.",
    descriptionCompany: "Bu belge korumalıdır. Açmak için gönderenin seçtiği bilgiyi girin.",
    niTab: "NI numarası",
    dobTab: "Doğum tarihi",
    niLabel: "National Insurance numarası",
    niHint:
      "Maaş pusulanızda veya P60 belgenizde yazar. Örneğin QQ\u00a012\u00a034\u00a056\u00a0C.",
    dobLabel: "Doğum tarihiniz",
    dobDay: "Gün",
    dobMonth: "Ay",
    dobYear: "Yıl",
    dobInvalid: "Geçerli bir tarih girin, örneğin 27 3 1990.",
    companyNumberLabel: "Şirket numarası",
    companyNumberHint: "Companies House’un verdiği 8 karakterli numara. Örneğin 01234567.",
    utrLabel: "Vergi numarası (UTR)",
    utrHint: "Şirketin 10 haneli numarası. HMRC’den gelen mektuplarda yazar.",
    codeLabel: "Erişim kodu",
    codeHint: "Gönderen bu kodu size bağlantıdan ayrı olarak iletti.",
    submit: "Belgeyi aç",
    submitting: "Kontrol ediliyor…",
    unlocked: "Teşekkürler. Belge açılıyor…",
    privacyNote:
      "Yanıtınız yalnızca bu bağlantıyı açmak için kullanılır. Bağlantı bu tarayıcıda en fazla bir saat açık kalır.",
    errorWrong: "Girdiğiniz bilgi kayıtlarımızla eşleşmiyor. Kalan deneme hakkı: {remaining}.",
    errorLocked: "Çok fazla yanlış yanıt verildi. Bağlantının yeniden açılacağı saat: {time}.",
    errorRateLimited: "Ağınızdan çok fazla deneme yapıldı. Birkaç dakika bekleyip yeniden deneyin.",
    errorNoMethod:
      "Kimliğinizi doğrulamak için gereken bilgiler kayıtlı değil. Gönderenden kaydınızı güncelleyip belgeyi yeniden paylaşmasını isteyin.",
    errorCookies:
      "Tarayıcınız çerezleri engellediği için bu belge açılamıyor. Tarayıcı ayarlarında bu siteye çerez izni verin, ardından bu sayfayı yenileyin.",
    errorGeneric: "Yanıtınızı kontrol edemedik. Lütfen yeniden deneyin.",
  },

  fileReady: {
    title: "Dosyanız hazır",
    description: "Bu dosya sizinle Quorvex üzerinden güvenle paylaşıldı.",
    download: "Dosyayı indir",
  },

  mobileApp: {
    openHint:
      "Uygulama zaten yüklü mü? Bu bağlantıyı telefonunuzda, doğrudan e-postadan yeniden açın.",
    getTheApp: "Uygulamayı indirin",
    appStore: "App Store",
    googlePlay: "Google Play",
    invite: {
      title: "Quorvex uygulamasına davet edildiniz",
      description:
        "Maaş pusulalarınızı ve vergi belgelerinizi telefonunuzdan görün, bordro büronuzla iletişimde kalın.",
      hint: "Uygulamayı yükleyin, ardından daveti kabul etmek için davetinizdeki bağlantıya yeniden dokunun.",
    },
    reset: {
      title: "Şifrenizi uygulamada sıfırlayın",
      description:
        "Bu bağlantı Quorvex telefon uygulamasında açılır; yeni şifrenizi orada belirleyebilirsiniz.",
      emailWarning:
        "Quorvex şifrenizi hiçbir zaman e-postayla istemez. Sıfırlama talebinde bulunmadıysanız iletiyi dikkate almayın.",
    },
    deleteAccount: {
      title: "Hesabınızı silin",
      intro:
        "Quorvex uygulama hesabınızı dilediğiniz zaman silebilirsiniz. Bu işlem geri alınamaz.",
      inAppTitle: "Uygulamadan",
      inAppText:
        "Profilinizde “Verilerim” bölümünü açın, hesabı silmeyi seçin ve kimliğinizi doğrulayın. Hesap hemen silinir. Öncesinde aynı yerden verilerinizin bir kopyasını isteyebilirsiniz.",
      emailTitle: "E-postayla",
      emailText:
        "Giriş yapamıyorsanız hesabınızın e-posta adresinden {email} adresine yazarak silinmesini isteyin.",
      dataTitle: "Verilerinize ne olur?",
      dataText:
        "E-posta adresinizi, telefon numaranızı, şifrenizi, iki adımlı doğrulamanızı, tercihlerinizi ve bildirimlerinizi sileriz. Cihazlarınızdaki oturumlar kapanır, işverenlerle bağlantılarınız sona erer ve açık talepleriniz geri çekilir. Gönderdiğiniz sohbet mesajları ve kapanmış talepler bordro bürosunda kalır. İşvereniniz, maaş pusulalarınız dahil bordro kayıtlarını yasa gereği saklar.",
    },
    support: {
      title: "Quorvex uygulama desteği",
      intro:
        "Quorvex telefon uygulaması için yardım. Ücretiniz veya verginizle ilgili soruları işvereninize ya da bordro büronuza sorun.",
      contactTitle: "Bize ulaşın",
      contactText:
        "{email} adresine yazıp sorunu anlatın. Şifrenizi veya giriş kodunuzu bize asla göndermeyin.",
      faqTitle: "Sık sorulan sorular",
      faq: {
        signIn: {
          q: "Giriş yapamıyorum. Ne yapmalıyım?",
          a: "Kayıt olduğunuz e-posta adresini kullanın. Şifrenizi unuttuysanız giriş ekranından sıfırlama isteyin ve bağlantıyı telefonunuzda açın. Kod gelmezse istenmeyen posta klasörüne bakın.",
        },
        lock: {
          q: "Uygulama neden kendini kilitliyor?",
          a: "Kilit, telefonunuz başkasının elindeyken ücret bilgilerinizi gizli tutar. PIN’iniz, yüzünüz veya parmak izinizle açın. Açamıyorsanız çıkış yapıp şifrenizle yeniden giriş yapın.",
        },
        invite: {
          q: "Davetim çalışmıyor.",
          a: "Önce uygulamayı yükleyin, sonra bağlantıyı aynı telefonda açın. Davet bir kez ve sınırlı bir süre için geçerlidir. Süresi dolduysa işvereninizden ya da bordro büronuzdan yenisini isteyin.",
        },
        delete: {
          q: "Hesabımı nasıl silerim?",
          a: "Uygulamadaki profilinizden silin veya hesabınızın e-posta adresinden bize yazın. İşvereninizin bordro kayıtları bundan etkilenmez.",
        },
      },
      legalTitle: "Yasal bilgiler",
      privacy: "Gizlilik bildirimi",
      terms: "Kullanım koşulları",
    },
  },

  errors: {
    expired: {
      title: "Bu bağlantının süresi dolmuş",
      description: "Gönderenden belgeyi yeniden paylaşmasını isteyin.",
    },
    "not-found": {
      title: "Bu belgeyi bulamadık",
      description:
        "Bağlantı eksik olabilir veya gönderen paylaşımı kaldırmış olabilir. Adresin tamamını açtığınızdan emin olun ya da yeni bir bağlantı isteyin.",
    },
    "type-mismatch": {
      title: "Bu adres belgeyle eşleşmiyor",
      description: "Bağlantıyı değiştirmeden, size geldiği haliyle açın.",
    },
    revoked: {
      title: "Bu bağlantı iptal edilmiş",
      description:
        "Gönderen bu belgeyi paylaşmayı durdurdu. Hâlâ ihtiyacınız varsa kendisine başvurun.",
    },
    "rate-limited": {
      title: "Çok fazla istek gönderildi",
      description: "Birkaç dakika bekleyin, ardından bağlantınızı yeniden açın.",
    },
    "server-error": {
      title: "Bir sorun oluştu",
      description: "Sorun bizden kaynaklanıyor. Birkaç dakika sonra bağlantınızı yeniden açın.",
    },
  },
};

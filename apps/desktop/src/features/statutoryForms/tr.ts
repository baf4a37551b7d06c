import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  howItWorks: "Nasıl işler",
  awe: "Ortalama haftalık kazanç",
  aweMonthly: "Ayda {amount}",
  weekdays: ["Paz", "Pzt", "Sal", "Çar", "Per", "Cum", "Cmt"],
  savedCheckAmount: "Kayıt kaydedildi. Aşağıdaki tutarı kontrol edin ve yeniden kaydedin.",
  statutoryHmrc: {
    saveFailed: "Bilgiler kaydedilemedi",
  },
  shortService: {
    giveForm:
      "{type} yalnızca en geç {latest} tarihinde işe başlamış çalışanlara ödenir. Bu çalışan {started} tarihinde başladı: ödeme yerine {form} formunu verin. Daha önceki çalışma da sayılabilir, örneğin devraldığınız bir işletmedeki.",
    noForm:
      "{type} yalnızca en geç {latest} tarihinde işe başlamış çalışanlara ödenir. Bu çalışan {started} tarihinde başladı, bu yüzden ödeme yapılmaz. Daha önceki çalışma da sayılabilir, örneğin devraldığınız bir işletmedeki.",
  },
  end: {
    action: "{type} kaydını sonlandır",
    title: "{name} için {type} sonlandırılsın mı?",
    message:
      "Çalışan işe döndüyse “Vazgeç”i seçip son günü girin. Bu işlem bütün kaydı siler: henüz ödenmemiş günler ödenmez.",
  },
  names: {
    ssp: "Yasal hastalık ödeneği (SSP)",
    smp: "Yasal doğum ödeneği (SMP)",
    sap: "Yasal evlat edinme ödeneği (SAP)",
    spp: "Yasal babalık ödeneği (SPP)",
    shpp: "Paylaşımlı ebeveyn ödeneği (ShPP)",
    spbp: "Yasal ebeveyn yas ödeneği (SPBP)",
    sncp: "Yasal yenidoğan bakım ödeneği (SNCP)",
  },
  info: {
    ssp: [
      "SSP, çalışanın normalde çalıştığı günler için en çok 28 hafta ödenir.",
      "6 Nisan 2026'dan itibaren hastalığın ilk gününden başlar; sabit haftalık tutar ya da ortalama haftalık kazancın %80'i, hangisi düşükse o ödenir.",
      "Daha önceki hastalıklarda üç ücretsiz bekleme günü vardır ve kazanç alt kazanç sınırına ulaşmalıdır.",
      "Aralarında en çok sekiz hafta olan hastalık izinleri bağlantılıdır ve tek sayılır.",
      "İşveren SSP'yi HMRC'den geri alamaz.",
    ],
    smp: [
      "SMP en çok 39 hafta ödenir.",
      "İlk altı hafta ortalama haftalık kazancın %90'ı ödenir. Kalan haftalarda {statYear} için haftalık {statRate} ya da kazancın %90'ı, hangisi düşükse o ödenir.",
      "Beklenen doğumdan önceki 15. haftaya kadar 26 haftalık hizmet ve haftada en az {statLel} ortalama kazanç gerekir.",
      "İşveren tutarın çoğunu ya da tamamını EPS ile geri alır.",
    ],
    sap: [
      "SAP, evlat edinenlerden birine en çok 39 hafta ödenir.",
      "İlk altı hafta ortalama haftalık kazancın %90'ı ödenir. Kalan haftalarda {statYear} için haftalık {statRate} ya da kazancın %90'ı, hangisi düşükse o ödenir.",
      "Eşleşme haftasına kadar 26 haftalık hizmet ve haftada en az {statLel} ortalama kazanç gerekir.",
    ],
    spp: [
      "SPP, doğum ya da evlat edinmeden sonra bir veya iki hafta ödenir.",
      "{statYear} için haftalık {statRate} ya da ortalama haftalık kazancın %90'ı, hangisi düşükse o ödenir.",
      "26 haftalık hizmet ve haftada en az {statLel} ortalama kazanç gerekir.",
    ],
    shpp: [
      "Doğum ya da evlat edinme ödeneği erken bitirildiğinde ebeveynler en çok 37 haftalık ödemeyi paylaşabilir.",
      "{statYear} için haftalık {statRate} ya da ortalama haftalık kazancın %90'ı, hangisi düşükse o ödenir.",
      "FPS'te çalışanın partneri belirtilmelidir.",
    ],
    spbp: [
      "SPBP, 18 yaşından küçük bir çocuğun ölümü ya da ölü doğum sonrasında bir veya iki hafta ödenir.",
      "Haftalar ölümden sonraki 56 hafta içinde kullanılmalıdır.",
      "{statYear} için haftalık {statRate} ya da ortalama haftalık kazancın %90'ı, hangisi düşükse o ödenir.",
      "Kuzey İrlanda'nın kendi kuralları vardır; FPS'te iş yeri posta kodu gerekir.",
    ],
    sncp: [
      "Bebeğin yenidoğan bakımında geçirdiği her kesintisiz yedi gün için bir hafta, en çok 12 hafta ödenir.",
      "Haftalar doğumdan sonraki 68 hafta içinde kullanılmalıdır.",
      "{statYear} için haftalık {statRate} ya da ortalama haftalık kazancın %90'ı, hangisi düşükse o ödenir.",
    ],
  },
  sspWarnings: {
    SSP_AWE_MISSING:
      "Ortalama haftalık kazanç eksik olduğu için bazı günler henüz ödenmiyor. Kazancı girin.",
    SSP_REG5_EXCLUDED:
      "Hastalık izni 6 Nisan 2026'dan önce başladı; geçiş kuralları SSP ödenmesine izin vermiyor.",
    SSP_LEL_BEFORE_6_APRIL_2026:
      "Kazanç alt kazanç sınırının altında olduğu için 6 Nisan 2026'dan önceki günlere SSP ödenmez.",
    SSP_LIMIT_REACHED: "28 haftalık sınıra ulaşıldı. Henüz vermediyseniz SSP1 formunu şimdi verin.",
    SSP_RATE_YEAR_ESTIMATED:
      "Bu vergi yılının SSP oranı henüz belli olmadığı için bilinen son oran kullanıldı.",
    SSP_NO_PERIOD: "Ödeme dönemi belirlenemedi.",
    SSP_NOT_IN_THIS_PAYMENT: "Bu tür ödemede SSP olmaz.",
    SSP_OPEN_ABSENCE_ASSUMED:
      "Hastalık izninin son günü yok; çalışan dönem sonuna kadar hasta sayıldı.",
  },
  sspModal: {
    qualifyingDays: "Çalışanın normalde çalıştığı günler",
    absence: "Hastalık izni {number}",
    add: "Hastalık izni ekle",
    remove: "{number}. hastalık iznini kaldır",
    start: "İlk hastalık günü",
    end: "Son hastalık günü",
    open: "Hâlâ hasta",
    manual: "Ortalama kazancı kendim gireceğim",
    payMode: "Hastalık izni sırasında ücret",
    payModes: {
      deduct: "Hastalık günlerini kes, SSP öde",
      company: "Tam ücret sürsün, SSP dahil",
    },
    more: "Diğer seçenekler",
    ownPattern: "Bu hastalık iznindeki çalışma günleri (farklıysa)",
    ineligible: "SSP ödenmeme nedeni",
    ineligibleHint: "SSP ödenecekse boş bırakın.",
    notPiw: "Bu hastalık izni SSP için çok kısa.",
    notKnown: "Hastalık ödeneği henüz belli değil.",
    ssp: "Bu hastalık izninin SSP'si:",
    sspToDate: "Bugüne kadarki SSP:",
    days: "Gün: {sick} hastalık, {qds} iş günü, {waiting} bekleme, {paid} ödenen",
    weekly: "haftalık {rate} ({year} kuralları)",
    problems: {
      start: "İlk günü girin.",
      end: "Son günü girin ya da “Hâlâ hasta”yı işaretleyin.",
      order: "Son gün ilk günden önce olamaz.",
      pattern: "En az bir çalışma günü işaretleyin.",
    },
    reasons: {
      INELIGIBLE: "SSP'ye uygun değil olarak işaretlendi.",
      REG5_EXCLUDED: "Nisan 2026 geçiş kuralları gereği kapsam dışı.",
      BELOW_LEL: "Kazanç alt kazanç sınırının altında.",
      THREE_YEARS: "Bağlantılı hastalık izinleri üç yılı aştı.",
      LIMIT_REACHED: "28 haftalık sınıra ulaşıldı.",
    },
    awe: {
      manual: "sizin girdiğiniz tutar",
      notYet: "henüz belli değil",
      method: {
        weekly: "haftalık ücret",
        monthly: "aylık ücret",
        "changed-pattern": "değişen ödeme sıklığı",
        "new-starter-days": "yeni çalışan",
        "new-starter-weeks": "yeni çalışan",
        "new-starter-months": "yeni çalışan",
        "history-short": "kısa ücret geçmişinden tahmin",
        contractual: "sözleşme ücreti",
        manual: "elle girildi",
      },
      divisor: {
        months: "{n} ay",
        weeks: "{n} hafta",
        days: "{n} gün",
      },
    },
  },
  smpModal: {
    relevantDate: "Beklenen doğum tarihi",
    relevantDateHint: "MATB1 belgesindeki tarih",
    startDate: "SMP'nin ilk günü",
    endDate: "SMP'nin son günü",
    endDateHint: "Yalnızca erken bitecekse",
    totalWeeks: "Ödeme haftası sayısı",
    manualAweHint: "Buradaki ücret geçmişi kısaysa",
    paidBefore: "Başka yerde ödenen son gün",
    paidBeforeHint: "Önceki haftaları başka yazılım ödediyse",
    awePending:
      "Ortalama haftalık kazanç henüz hesaplanamıyor. Hak kazanma haftasından sonra yeniden kaydedin ya da tutarı girin.",
    problems: {
      relevantDate: "Beklenen doğum tarihini girin.",
      startDate: "SMP'nin ilk gününü girin.",
      totalWeeks: "1 ile {max} arasında bir sayı girin.",
    },
  },
};

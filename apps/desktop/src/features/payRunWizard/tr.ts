import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  createPayrollPage: {
    title: "Yeni bordro",
    back: "Bordro",
    stepsLabel: "Bordro adımları",
    steps: {
      employees: "Çalışanlar",
      details: "Ödemeler",
      review: "Kontrol et ve gönder",
    },
    send: "HMRC'ye gönder",
    openRow: "Bu ödemenin ayrıntılarını göster ya da gizle",
    ratesMissing:
      "{year} vergi yılının oranları yok. Ödeme tarihini kontrol edin. Tarih doğruysa destek ekibine yazın: oranlar gelene kadar o yılda kimseye ödeme yapılamaz.",
    filter: {
      allFrequencies: "Tüm sıklıklar",
      withNotes: "Yalnızca notu olanlar",
    },
    period: {
      weeks: "Hafta {from}–{to}",
      months: "Ay {from}–{to}",
      freq: {
        M3: "üç aylık",
        M6: "altı aylık",
        MA: "yıllık",
      },
    },
    table: {
      choose: "Seç",
      employee: "Çalışan",
      payments: "Ödemeler",
      frequency: "Sıklık",
      taxCode: "Vergi kodu",
      ni: "NI harfi",
      periodPay: "Dönem ücreti",
      notes: "Notlar",
      moreNotes: "Bir not daha var",
      none: "Bu filtrelere uyan çalışan yok",
      noRate: "Saatlik ücret girilmemiş",
      noHours: "Olağan saat girilmemiş",
      hourlyAt: "{hours} saat × {rate}",
      salaried: "Maaş",
      salariedAnd: "Maaş + {amount}",
      noSalary: "Maaş girilmemiş",
      gross: "Brüt",
      tax: "Vergi",
      niAmount: "NI",
      pension: "Emeklilik",
      loans: "Krediler",
      adjustments: "Masraf ve kesintiler",
      net: "Net",
      total: "Toplam",
      incomplete: "Eksik: {count} ödeme hesaplanamadı",
    },
    kpi: {
      employees: "Çalışan",
      gross: "Brüt ücret",
      tax: "Gelir vergisi",
      ni: "Çalışan NI",
      employerNi: "İşveren NI",
      pension: "Çalışan emeklilik payı",
      net: "Net ücret",
      hmrc: "PAYE ve NI",
      hmrcNote: "HMRC'ye ödenecek tutar şirketin sayfasında, “HMRC ödemeleri” sekmesindedir.",
      class1A: "PAYE ve NI tutarında yan hakların {class1A} Class 1A NI'si de vardır.",
      arrearsTax:
        "{year} yılına ait gecikmiş ödemenin vergisi 12. ayla birlikte ödenir. Son ödeme: {due}.",
      arrearsTaxLate:
        "{year} yılına ait gecikmiş ödemenin vergisi 12. aya eklenir. Son ödeme tarihi {due} idi.",
    },
    submission: {
      title: "Gönderim",
      period: "Vergi dönemi",
      fps: "FPS",
      late: "Geç bildirim",
      onTime: "Zamanında",
      lateNoReason: "Geç; neden belirtilmedi",
      sameReason: "Herkes: {reason}",
    },
  },
  createPayrollModal: {
    title: "Hızlı bordro",
    paymentDate: "Ödeme tarihi",
    paymentDateOutside: "{start} ile {end} arasında bir tarih girin",
    paymentDateHint:
      "Ödeme günü; para hafta sonu veya resmî tatil yüzünden daha erken ya da gün kaçırıldığı için daha geç ödense de bu tarih girilir. Vergi dönemini belirler; FPS en geç bu gün HMRC'ye ulaşmalıdır.",
    closedBanks: "O gün bankalar kapalı: ödemeyi en geç {payBy} günü yapın.",
    earlyPayday:
      "Noel, hafta sonu veya resmî tatil yüzünden erken mi ödüyorsunuz? HMRC olağan ödeme gününü ister.",
    missedPayday:
      "{date} için bordro hazırlanmadı. Bu tarihi seçerseniz {next} ödemesini ek ödeme olarak yapmanız gerekir.",
    skippedPayday:
      "Sıradaki ödeme günü {date}. Bu bordro oluştuktan sonra içindeki kimseye o gün için ödeme yapılamaz.",
    latePayday: "Bu ödeme günü kaçırıldıysa para ancak şimdi ödense de tarihi değiştirmeyin.",
    unpaidPayday: "Bu ödeme günü için kimseye ödeme yapılmayacak mı? Öyleyse sonrakine geçin.",
    usePayday: "{date} tarihini kullan",
    lateReasonDialog: {
      hint: "Ödeme tarihi geçtiği için bu FPS HMRC'ye geç ulaşacak. Bir nedeni yalnızca gerçekten geçerliyse seçin. Neden bildirilmezse HMRC ceza uygulayabilir.",
    },
    payFrequencyMissing: "Ödeme sıklığı yok",
    payFrequencyMissingWhy: "Önce çalışan kaydında bir ödeme sıklığı seçin.",
    error: {
      loadingEmployees: "Çalışanlar yüklenemedi",
      noEmployees: "Bu şirkette ödeme yapılacak çalışan yok",
      noEmployeesWhy: "Çalışanlar sayfasından ekleyip bordroyu yeniden başlatın.",
      goToEmployees: "Çalışanlar sayfasına git",
    },
    preselect: {
      cannot: "{name} için {date} tarihinde normal ödeme yapılamaz. Nedeni aşağıdaki notta.",
      notFound: "Bu çalışan, şirketin ödeme yapabileceği kişiler arasında değil.",
    },
    employeeSearch: {
      placeholder: "Ada göre ara",
      selected: "{count} / {total} çalışan seçili",
      selectAll: "Tümünü seç",
      deselectAll: "Seçimi kaldır",
      runLimit: "Bir bordroda en çok {max} çalışan olabilir. Kalanları ikinci bir bordroda ödeyin.",
    },
    employeeSelection: {
      nobody:
        "{date} tarihinde kimseye normal ödeme yapılamaz; nedenleri notlarda. Sonraki dönemi ödemek için daha geç bir ödeme tarihi seçin.",
      payAgain: "Bu dönemde yeniden ödemek için Ek ödeme'yi seçin.",
      pageSize: "Sayfadaki çalışan sayısı",
      perPage: "Sayfada {n}",
    },
    p11: {
      taxCodeMissing: "Vergi kodu yok",
      taxCodeMissingWhy: "Önce çalışan kaydına geçerli bir vergi kodu girin.",
      niLetterNotAllowed: "NI harfi {letter} kullanılamaz",
      niLetterNotAllowedWhy:
        "{letter} harfi yalnızca 5 Nisan 1961 ve öncesinde doğan kadınlar içindir. Çalışan kaydında düzeltin.",
    },
    p51: {
      openRun: "Bağlı bordro henüz kabul edilmedi",
      openRunWhy: "{reason}",
      other: "NI birleştirilemiyor",
      otherWhy: "{reason}",
      badge: "NI birleştiriliyor",
      badgeWhy:
        "NI, bu kişinin buradaki ya da ilişkili şirketlerdeki diğer ücretiyle birlikte hesaplanır.",
      refundDue: "NI iadesi: çalışan {ee}, işveren {er}",
      refundDueWhy:
        "Bağlı bir ödeme iadenin tamamını karşılayamadı. Tarihi {from} – {to} arasında olan £0.00 tutarında bir ek ödeme kalanı iade eder. Bunu bir sonraki maaştan önce yapın: sonrasında mümkün değildir.",
      refundDueLate: "Geç bildirim nedeni olarak “{reason}” seçin.",
      elsewhere: "Başka şirkette de çalışıyor",
      elsewhereWhy:
        "Bu NI numarası başka bir şirkette de kayıtlı. Şirketler ilişkiliyse NI'nin birleştirilmesi gerekebilir.",
      elsewhereWhyNamed:
        "Bu NI numarası şurada da kayıtlı: {companies}. Şirketler ilişkiliyse NI'nin birleştirilmesi gerekebilir.",
    },
    pal: {
      badge: "{date} tarihinde ayrıldı",
      badgeWhy:
        "Son ödeme {final} tarihinde yapıldı. Sonraki ödeme döneminden itibaren yapılacak her ödeme, ayrılış sonrası ödemedir.",
      badgeWhyCasual:
        "Son ödeme {final} tarihinde yapıldı. Sonraki ödeme gününden itibaren yapılacak her ödeme, ayrılış sonrası ödemedir.",
      badgeNotSent: "{date} tarihinde ayrıldı; son FPS kabul edilmedi",
      badgeNotSentWhy:
        "Ayrılış sonrası ödeme için önce HMRC'nin {final} tarihli son ödemeyi kabul etmesi gerekir.",
      type: "Ayrılış sonrası ödemenin türü",
      irregular: "Düzensiz ödeme",
      irregularWhy:
        "Birikmiş izin ücreti, beklenmeyen prim ya da geriye dönük ödeme. NI bir haftalık dönemle hesaplanır.",
      regular: "Düzenli ödeme",
      regularWhy: "Son maaş, beklenen prim ya da süren izin ödeneği. NI olağan dönemle hesaplanır.",
    },
    extra: {
      offer: "Ek ödeme",
      why: {
        none: "Ek ödeme yapılamaz.",
        laterPayroll: "Ek ödeme yapılamaz: bu vergi yılında daha sonraki bir ödeme var.",
        beforeEarlier: "Ek ödeme yapılamaz: dönemin ilk ödemesinden önceki bir tarih seçilemez.",
        notNeeded: "Bu dönemde henüz ödeme yok. Normal ödeme yapın.",
        openRun: "HMRC dönemin önceki ödemelerini kabul edene kadar ek ödeme yapılamaz.",
        freqChanged: "Ek ödeme yapılamaz: dönem başka bir sıklıkla ödendi.",
        changeBack:
          "Ek ödeme yapılamaz: dönem başka bir sıklıkla ödendi. Şimdi ödemek için sıklığı eski hâline getirin, ödeyin ve sonra tekrar değiştirin.",
        wasOneOff:
          "Ek ödeme yapılamaz: dönem başka bir sıklıkla ödendi. Şimdi ödemek için sıklığı “Düzensiz” yapın, ödeyin ve sonra tekrar değiştirin.",
        multiPeriod: "Ek ödeme yapılamaz: önceki ödeme birden çok dönemi kapsıyor.",
        noBasis: "Ek ödeme yapılamaz: önceki ödemenin rakamları saklanmamış.",
        statutory: "Ek ödeme yapılamaz: bu dönemde yasal izin var. Sonraki dönemde ödeyin.",
        director: "Direktöre ek ödeme yapılamaz. Sonraki dönemde ödeyin.",
        basisChanged: "Ek ödeme yapılamaz: vergi esası önceki ödemeden sonra değişti.",
        letters: "Ek ödeme yapılamaz: dönemin ödemelerinde farklı NI harfleri olur.",
        linkedLetter:
          "Ek ödeme yapılamaz: önceki ödemenin NI harfi farklı olduğundan NI birleştirilemez. Hesap sahibi, çalışanın profilinde “Uygulanabilir değil” seçeneğini, HMRC ek ödemeyi kabul ettikten sonra da “Yeniden birleştir” seçeneğini seçebilir.",
      },
    },
    coverage: {
      title: "Bu ödemenin kapsadığı dönemler",
      single: "Yalnızca bu dönem: {label}",
      withMissed: "Atlanan {count} dönem de ({range}): toplam {total}",
      splitNote: "Maaş {total} dönem içindir; NI her dönem için ayrı hesaplanır.",
      splitNoteHourly: "{total} dönemin toplam saatini girin. NI her dönem için ayrı hesaplanır.",
      singleOnlyShort: "Atlanan {count} dönem bu ödemeye eklenemez",
      why: {
        rejected:
          "{range} döneminin bordrosunu HMRC reddetti. Dönemi yeniden ödemek yerine Bordro sayfasında o bordro için “Yeniden kontrol et”i seçin.",
        tooMany:
          "Tek ödeme için çok fazla dönem atlanmış ({range}). Bunları kendi tarihleriyle ödeyin.",
        extraWeek:
          "53, 54 ya da 56. haftadaki ödeme yalnızca kendi dönemini kapsar. {range} için ayrı ödeme yapın.",
        director: "Direktör ödemesi yalnızca bir dönemi kapsar. {range} için ayrı ödeme yapın.",
        statutory:
          "Yasal ödeme içeren bordro yalnızca bir dönemi kapsar. {range} için ayrı ödeme yapın.",
        pensionPayee: "Emekli maaşı yalnızca bir dönemi kapsar. {range} için ayrı ödeme yapın.",
        between:
          "{next} ödemesi bundan sonra yapılacak. {range} ücretini şimdi ödemek için ödeme tarihi olarak {payday} seçin.",
      },
      priorYearShort: "Geçen vergi yılının {count} dönemi ödenmedi",
      priorYearWhy:
        "Bu ödeme onları kapsamaz. Çalışanın alacağı varsa kapanmış yılın gecikmiş ödemesi olarak ödeyin.",
    },
    irregular: {
      coveredLabel: "Bu ödemenin kapsadığı günler",
      coveredWhy:
        "Düzensiz ödemede NI eşikleri, ödemenin kapsadığı sürenin uzunluğuna göre belirlenir.",
      employmentLabel: "Tek seferlik işin tarihleri",
      employmentWhy: "NI eşikleri çalışma süresinin uzunluğuna göre belirlenir.",
      from: "Başlangıç",
      to: "Bitiş",
      defaultWeek: "Kazanç dönemi: tarih bilinmediği için bir hafta",
      period: {
        weeks: "Kazanç dönemi: {n} hafta ({days} gün)",
        months: "Kazanç dönemi: {n} ay ({days} gün)",
        days: "Kazanç dönemi: {days} gün",
      },
      problem: {
        BAD_DATE: "Geçerli tarihler girin.",
        END_BEFORE_START: "Bitiş, başlangıçtan önce.",
        TOO_LONG: "Dönem çok uzun.",
        IO_ENDS_AFTER_PAYDAY: "İş en geç ödeme tarihinde bitmelidir.",
      },
    },
    finalPayment: {
      label: "Bu, {date} tarihindeki ayrılıştan önceki son ödeme",
      why: "Son ödemenin FPS'i ayrılış tarihini ({date}) HMRC'ye bildirir.",
      tooFar: "{date} tarihine 30 günden fazla var; HMRC bu tarihi henüz kabul etmez.",
      deferred: "{date} sonraki vergi yılında olduğu için daha sonraki bir gönderimle bildirilir.",
    },
    arrears: {
      add: "Kapanmış vergi yılı {year} için gecikmiş ödeme ekle",
      title: "Kapanmış vergi yılı {year} için gecikmiş ödeme",
      why: "Geçen vergi yılında ödenmesi gereken ücret. O yılın kodu ve rakamlarıyla vergilendirilir; o yılın düzeltmesi bu bordronun ardından HMRC'ye kendiliğinden gider.",
      remove: "Gecikmiş ödemeyi kaldır",
      amount: "Gecikmiş ödeme tutarı",
      hint: "Brüt tutarı girin.",
      p60: "Çalışanın {year} P60'ı varsa: HMRC bunu kabul edince ona “replacement” diye işaretlenmiş yeni P60'ı ya da değişikliği bildiren bir mektup verin.",
      result: "Vergi {tax}; {year} oranları ve {code} koduyla",
      err: {
        ARREARS_BAD_AMOUNT: "£0'dan büyük, en çok £1,000,000 olan bir tutar girin.",
        ARREARS_COMBINATION: "Gecikmiş ödeme yalnızca tek dönemlik normal bir ödemeye eklenebilir.",
        ARREARS_YEAR_OPEN: "HMRC geçen vergi yılının tüm bordrolarını henüz kabul etmedi.",
        ARREARS_NO_CODE: "Geçen vergi yılının son bordrosunda vergi kodu yok.",
        ARREARS_NO_YEAR: "Bu çalışanın geçen vergi yılında bordrosu yok.",
        ARREARS_NO_CONFIG: "Geçen vergi yılının oranları yok.",
      },
    },
    adjustments: {
      title: "Masraf ve kesintiler",
      nonTaxOrNIC: "Vergi ve NI dışı ödemeler",
      nonTaxOrNICHint:
        "Net ücrete eklenir; örneğin yol ya da masraf iadesi. Sizin dağıttığınız bahşişler vergilidir: Prim sütununa girin.",
      fromNetPay: "Net ücretten kesintiler",
      fromNetPayHint:
        "Vergi, NI ve kredilerden sonra kesilir; örneğin mahkeme kararıyla kesinti (attachment of earnings), sendika aidatı ya da avans.",
      payrollGiving: "Bordrodan bağış",
      payrollGivingHint:
        "Onaylı bir payroll giving kuruluşu aracılığıyla yapılan bağış. Vergiden önce kesilir, ancak NI'ye tabidir. Diğer bağışları net ücretten kesinti olarak girin.",
      onStrike: "Grevde",
      onStrikeHint: "Ücretin grev nedeniyle azaldığını HMRC'ye bildirir.",
      label: "Açıklama",
      amount: "Tutar",
      add: "Satır ekle",
      remove: "Satırı kaldır",
      err: {
        ADJ_LABEL_REQUIRED: "Her satıra bir açıklama yazın.",
        ADJ_AMOUNT_INVALID: "Her satıra £0'dan büyük bir tutar girin.",
        ADJ_TOO_MANY: "Her türden en çok 10 satır olabilir.",
        ADJ_NET_NEGATIVE: "Kesintiler net ücreti eksiye düşürüyor.",
        PAYROLL_GIVING_EXCEEDS_PAY: "Bağış, vergiye tabi ücretten fazla olamaz.",
      },
    },
    hoursByWeek: {
      title: "Haftalara göre saatler",
      spread:
        "Yıllık izin ücreti hesabı için çalışılan günlere dağıtıldı. Hiç çalışılmayan haftaya 0 yazın.",
      changed: "Siz değiştirdiniz",
      respread: "Yeniden dağıt",
      odd: "{week} haftasındaki {h} saat, o haftanın iş günleri için fazla görünüyor.",
      mismatch:
        "Haftaların toplamı {sum} saat, ödeme ise {hours} saat için. Bir haftayı değiştirin ya da saatleri yeniden dağıtın.",
    },
    holiday: {
      title: "Yıllık izin",
      change: "İzni değiştir",
      apply: "Ödemeye ekle",
      remove: "İzni kaldır",
      mode: "İzin giriş şekli",
      modes: {
        dates: "Tarihler",
        days: "Gün",
        hours: "Saat",
      },
      from: "İlk gün",
      to: "Son gün",
      dayHours: "Günlük çalışma saati",
      weekdays: "Normalde çalıştığı günler",
      uncounted: "{day} işaretli değil, bu yüzden sayılmıyor. Normal bir iş günüyse işaretleyin.",
      weekdaysHint:
        "Hastalık ödeneği ve ayın bir bölümü için ödenen maaş da bu günlere göre hesaplanır.",
      shortDay:
        "Bir iş günü, ücret ödenen son haftalara göre {average} saat, kayda göre {usual} saat. Artık her hafta kayıttaki saat kadar çalışılıyorsa kayıttaki süreyi kullanın.",
      useDay: "{hours} saati kullan",
      tooMany: "Bu izinle {all} günün {taken} günü kullanılmış oluyor.",
      period: "Bu ödeme {range} içindir. Sonraki günler ilerideki bordrolara planlanır.",
      earlier:
        "Bu ödeme döneminden önceki {count} gün dahil değil. Önceki bir ödemede ödenmediyse iznin tamamını gün olarak girin.",
      sickDays:
        "{count} hastalık günü izinden sayılmadı. Çalışan o günler için yıllık izin istediyse izni gün olarak girin.",
      leftOut: "Bir ödemede tek izin olur. Bu tarihlerle şu izin ödenmez: {holiday}.",
      payBoth: "İkisini de öde: {length}",
      losesPlan:
        "Tarih girilmezse {end} sonrasındaki günler planlanmaz. Onları sonraki bordroda kendiniz ekleyin.",
      regularExtras:
        "Fazla mesai ve komisyon bu tutara dahil değil. Düzenli ödeniyorlarsa yasa gereği yılın ilk dört haftalık iznine katılmaları gerekir: çalışanın kaydında “Yıllık izin ücretine düzenli ek ödemeler dahil” kutusunu işaretleyin.",
      missing: {
        kind: "Bu iznin kullanılıp kullanılmadığını seçin.",
        weekdays: "Normalde çalıştığı günleri işaretleyin.",
        dates:
          "{range} içinde, normalde çalıştığı günlerden en az birini kapsayan tarihler girin. Bu ödeme başka günler içinse izni gün olarak girin.",
        sick: "Çalışan bu günlerde hasta.",
        days: "Gün sayısını girin.",
        hours: "Saat sayısını girin.",
        dayHours: "Normal bir iş gününde kaç saat çalışıldığını girin.",
        salary: "Kayıtta maaş yok. Tutarı “{add}” düğmesinden “{item}” seçerek girin.",
      },
      leaveYear: "İzin yılı",
      taken: "Şimdiye dek kullanılan",
      takenOf: "{taken} / {all} gün",
      avgWeek: "Ortalama haftalık saat",
      inThisPayment: "Bu ödemede",
      later: "Sonraki bordrolara planlanan",
      withoutExtras: "Komisyon ve fazla mesai olmadan ödenen",
      salaryShare: "Maaştaki payı",
      amount: "Eklenecek yıllık izin ücreti",
      newAmount: "Yıllık izin ücreti ({before} yerine)",
      rate: {
        plain: "Saat ücreti",
        nmw: "Saat ücreti (asgari ücrete yükseltildi)",
        record: "Saat ücreti (çalışanın kendi ücretine yükseltildi)",
      },
      dayCount: "{count} gün",
      hourCount: "{count} saat",
      methods: {
        weekly52: "Ücret ödenen son 52 haftanın ortalama saat ücretiyle ödenir.",
        monthly52: "Ücret ödenen son 52 haftanın ortalama saat ücretiyle ödenir.",
        recordRate: "Ortalaması alınacak hafta oluşana kadar çalışanın kendi ücretiyle ödenir.",
        salaryContinues: "Maaş devam ettiği için ek tutar ödenmez.",
        fixedAddOn: "Maaş devam eder; ortalama komisyon ve fazla mesai eklenir.",
        rolledUp: "Yıllık izin ücreti her ödemeye dahil olduğu için ek tutar ödenmez.",
        manual: "Kullanılmadığı için maaşa ek olarak ödenir.",
      },
      kind: {
        title: "Bu izin kullanıldı mı?",
        taken: "Evet",
        owed: "Hayır, ayrılırken ödenecek",
        owedWhy: "Maaşa ek olarak ödenir. Kullanılmış ama buraya girilmemiş günleri çıkarın.",
      },
      plannedCardOne: "Planlı izin, {range}: 1 gün",
      plannedCard: "Planlı izin, {range}: {n} gün",
      plannedCardLater: "sonraki dönemlerde {n} gün daha",
      notAdded:
        "{range} için izin planlandı, ama bu ödemede yok. Günlerin kullanılmış sayılması için ödemeye ekleyin; izin kullanılmayacaksa çalışanın profilinden kaldırın.",
      plannedCardAdd: "Bu izni ekle",
      hoursOver:
        "{worked} saat çalışma ve {hol} saat izin toplam {total} saat ediyor; olağan süre {normal} saat. Gerçekten fazla çalışılmadıysa çalışma saatini {target} yapın.",
      owedHoursOver:
        "{worked} saat çalışma ve {hol} saat izin var. İzin, ayrılırken ödenmesi gereken kullanılmamış izinse saatleri koruyun. Bu ödemenin ait olduğu sürede kullanıldıysa çalışma saatini {target} yapın.",
      sickHoursOver:
        "Bu ödeme {days} içinse çalışma saatini {worked} yerine {target} yapın: hastalık günleri için hastalık ödeneği ödenir. Başka günler içinse o günlerde çalışılan saati girin.",
      earlierSickHoursOver:
        "{days} için SSP şimdi ödeniyor. O günlerin saatleri de bu ödemede ya da daha önceki bir ödemede varsa çalışma saatini {worked} yerine {target} yapın.",
      sickHolidayHoursOver:
        "Hastalık günleri ve izin ayrıca ödenir. O günlerin saatleri de ödeniyorsa çalışma saatini {worked} yerine {target} yapın.",
      hoursRestore:
        "İzin ve hastalık günleri için çalışma saati {before} yerine {worked} yapılmıştı. Günlerin son durumuna göre {target} olmalı.",
      reduceTo: "{h} saate düşür",
      setWorkedTo: "{h} saat yap",
      keepHours: "Saatleri koru",
    },
    statMenu: {
      ssp: "Hastalık ödeneği (SSP)",
      sspHint: "Hastalık izni ekleyin ya da değiştirin",
      smp: "Doğum ödeneği (SMP)",
      smpHint: "Doğum izni ekleyin ya da değiştirin",
      offPayroll: "Off-payroll çalışanlara yasal ödeme yapılmaz.",
      otherActiveNamed: "{what} sürüyor: {from} – {to}.",
      types: {
        statutorySickPay: "Yasal hastalık ödeneği (SSP)",
        statutoryMaternityPay: "Yasal doğum ödeneği (SMP)",
        statutoryAdoptionPay: "Yasal evlat edinme ödeneği (SAP)",
        statutoryPaternityPay: "Yasal babalık ödeneği (SPP)",
        sharedParentalPay: "Paylaşımlı ebeveyn ödeneği (ShPP)",
        statutoryParentalBereavementPay: "Yasal ebeveyn yas ödeneği (SPBP)",
        statutoryNeonatalCarePay: "Yasal yenidoğan bakım ödeneği (SNCP)",
      },
    },
    topUp: {
      title: "Bu ödemede şirketin ödediği fark",
      sspNote:
        "SSP'nin üzerine ödenen şirket hastalık ücreti. Diğer ücretler gibi vergilendirilir.",
      smpNote:
        "SMP'nin üzerine ödenen şirket doğum izni ücreti. Diğer ücretler gibi vergilendirilir.",
      sspNone: "Bu ödemede henüz SSP yok. Hastalık izni kaydedilince burada bir öneri çıkar.",
      smpNone: "Bu ödemede henüz SMP yok. İzin kaydedilince burada bir öneri çıkar.",
      aweMissing:
        "SSP şimdilik {paid}; ortalama haftalık kazanç eksik olduğu için fark önerilemiyor.",
      smpEarlier:
        "{paid} tutarındaki SMP önceki dönemin günlerini de içerdiği için fark önerilemiyor.",
      noBase: "Yasal ödeme {paid}. Temel ücretten kesinti yapılmadığı için farkı kendiniz girin.",
      sspSum:
        "Hastalık günleri için {base} kesiliyor, SSP {paid} ödüyor. Tam ücret için {full} gerekir.",
      smpSum: "İzin için {base} kesiliyor, SMP {paid} ödüyor. Tam ücret için {full} gerekir.",
      full: "Tam ücrete tamamla",
      use: "Bu tutarı kullan",
      done: "Fark {amount} olarak ayarlandı.",
    },
    submit: {
      confirm: {
        title: "Bu bordro HMRC'ye gönderilsin mi?",
        text: "Bordro kaydedilir ve FPS'i gönderilir. HMRC'deyken değiştirilemez.",
        send: "Kaydet ve gönder",
      },
      saveOnly: {
        confirm: {
          title: "Bu bordro kaydedilsin mi?",
          text: "Şirketin referansları girildikten sonra Bordro sayfasından gönderilebilir.",
        },
        loading: { title: "Kaydediliyor…" },
      },
      loading: {
        title: "Kaydediliyor ve gönderiliyor…",
      },
      changed: {
        title: "Bu ödemeleri yeniden kontrol edin",
        text: "Bordroyu açtığınızdan beri bu çalışanların kayıtları değişti. Rakamlar güncellendi. Hiçbir şey gönderilmedi.",
        net: "Net ücret {before} idi, şimdi {now}",
        sameNet: "Net ücret aynı: son kontrole bakın",
        refused: "Ödenemez: son kontrole bakın",
      },
      success: {
        title: "Bordro HMRC'ye gönderiliyor",
        text: "HMRC'nin yanıtı Bordro sayfasında görünecek.",
      },
      draft: {
        title: "Kaydedildi, ancak gönderilmedi",
        text: "FPS kontrollerden geçmedi. Bilgileri düzeltip bordroyu Bordro sayfasından gönderin.",
      },
      sendFailed: {
        title: "Kaydedildi, ancak gönderilmedi",
        text: "Bordro hazır; Bordro sayfasından da gönderilebilir.",
        message: "FPS gönderime verilemedi",
      },
      sendUnknown: {
        title: "Kaydedildi, belki gönderildi de",
        text: "Yanıt gelmedi; bordro HMRC'ye gidiyor olabilir. Tekrar deneyin: yalnızca bir kez gönderilir.",
      },
      error: {
        title: "Bordro gönderilmedi",
        otherFigures: "Sunucu hâlâ başka rakamlar hesaplıyor: programı güncelleyin.",
        nothingSaved: "Hiçbir şey kaydedilmedi; girdikleriniz duruyor.",
        runExists: "Başka bir bordro buna engel oluyor. Onu Bordro sayfasında bulabilirsiniz.",
        uncertain:
          "Yanıt gelmedi; bordro kaydedilmiş olabilir. Yeniden göndermeden önce Bordro sayfasına bakın.",
      },
      lateNoReason:
        "Ödeme tarihi geçti ve bazı ödemelerde geç bildirim nedeni yok. Bir nedeni yalnızca gerçekten geçerliyse seçin. Neden bildirilmezse HMRC ceza uygulayabilir.",
      toPayroll: "Bordro sayfasına git",
      backToRun: "Bordroya dön",
    },
  },
  blocked: {
    rejected: "{date} ödemesini HMRC reddetti",
    rejectedWhy:
      "Hatası henüz düzeltilmemiş olsa da önce Bordro sayfasında reddedilen bordro için “Yeniden kontrol et”i seçin. Kimseye ödeme yapılmadıysa o bordroyu silin.",
    partlyReplacedWhy:
      "Reddedilen bordrodaki bazı kişilere yeniden ödeme yapıldığı için o bordro gönderilemez. Bordro sayfasında diğerleri için yeniden yapın: girdikleriniz korunur.",
    overtakenWhy:
      "HMRC'de daha sonraki bir ödeme olduğu için reddedilen bordro artık gönderilemez. Başka bir bordroda kapatılmadıysa brüt ücretini burada prim olarak ekleyin ve ödenmiş olanı net ücretten düşün. Bundan sonra o bordroyu Bordro sayfasında silin.",
    opening: "Önceki yazılım {date} tarihine kadar ödedi",
    openingWhy:
      "Önceki bordro yazılımı bu çalışana bu tarihe kadar ödeme yapmış (devreden yıl toplamları o güne kadar). Daha sonraki bir ödeme tarihi seçin.",
    firstPeriod: "Yeni frekans {date} itibarıyla",
    firstPeriodWhy:
      "Ödeme frekansı değiştiği için yeni frekansla ilk bordro bu tarihte başlayan dönemden itibaren kesilebilir.",
    laterPayroll: "Daha sonra tarihli bordrosu var ({date})",
    laterPayrollWhy:
      "Yıl başından beri toplamlar tarih sırasıyla ilerler: bu vergi yılındaki mevcut bir bordrodan önceki bir ödeme tarihi kullanılamaz.",
    laterThanKeptWhy:
      "Sonraki bordro henüz HMRC'ye gitmediyse Bordro sayfasında onda “Yeniden yap”ı seçip kapatın ve sonra bu bordro için “Devam et”i seçin. Gittiyse bu brüt ücreti sonraki bordroya prim olarak ekleyin, ödenmiş olanı net ücretten düşün ve sonra bu bordrodan saklananları Bordro sayfasında silin.",
    kept: "{date} için girilenler saklanıyor",
    keptWhy:
      "Bordro sayfasında, henüz yeniden yapılmamış bordro için “Devam et”i seçin: girilenler saklanıyor. Artık gerekmiyorsa onları orada silin.",
    paid: "Bu dönem bordrosu kesildi (gönderildi)",
    paidWhy:
      "Bu çalışana bu ödeme dönemi için bordro zaten kesildi ve HMRC kabul etti. Aynı dönemde ikinci normal bordro kesilmez.",
    atHmrc: "Bu dönemin bordrosu gönderildi, HMRC'den yanıt bekleniyor",
    atHmrcWhy:
      "Bu çalışanın bu ödeme dönemine ait bordrosu gönderildi, HMRC henüz yanıt vermedi. Yanıt gelince Bordro sayfasında görünür.",
    unsent: "Bu dönemde bordrosu var (gönderilmemiş)",
    unsentWhy:
      "Bu çalışanın bu ödeme dönemi için gönderilmemiş bir bordrosu zaten var. Onu Bordro sayfasından gönderin. Değiştirmek için orada “Yeniden yap”ı seçin: girdikleriniz korunur.",
  },
  fields: {
    salary: "Maaş",
    workingHours: "Saat",
    hourlyPrice: "Saat ücreti",
    bonus: "Prim",
    overtimePay: "Fazla mesai",
    overtimeHours: "Fazla mesai saati",
    commission: "Komisyon",
    holidayPay: "Yıllık izin ücreti",
    sickPay: "Şirket hastalık ücreti",
    maternity: "Doğum izni ücret farkı",
  },
  details: {
    keys: "Enter ya da ↓ sonraki çalışan · Alt+Enter ayrıntılar · Ctrl+Enter sonraki adım",
    basic: "Maaş ya da saat × ücret",
    hoursShort: "saat",
    overtimeHours: "Maaş pusulası için fazla mesai saati",
    overtimeHour: "Bir saat fazla mesai ({rate}) {pounds} eder.",
    salaryType: "Ücret türü",
    fixed: "Maaşlı",
    hourly: "Saatlik",
    addField: "Kalem ekle",
    statutory: "Yasal ödemeler",
    addEmployee: "Çalışan ekle",
    removeRow: "{name} bordrodan çıkarılsın",
    removeTyped: "{names} bordrodan çıkarılsın mı?",
    removeTypedText: "Yazdıklarınız kaybolacak.",
    removeField: "{field} kalemini kaldır",
    removeFieldText: "{amount} bu ödemeden çıkarılacak.",
    editPayment: "Bu ödemeyi değiştir",
    editDirector: "Direktör ayarları",
  },
  rejectedRuns: {
    title: "HMRC bir bordroyu reddetti; içindeki kişiler ödeme almamış sayılıyor",
    of: "{date} ödemesi",
  },
  warnings: {
    title: "Göndermeden önce {count} ödemeyi kontrol edin",
    others: "ve {count} kişi daha",
    everybody: "Herkes",
    marked: "Kontrol edilecek: tablonun üstüne bakın",
    removeTooSoon: "Ödeme günü henüz gelmeyen {count} kişiyi çıkar",
    netBefore:
      "Bu bordro yeniden yapılmadan önce net ücret {before} idi ({difference}). Bu tutar ödendiyse değişeni eski haline getirin ya da farkı sonraki bordroda kapatın.",
    moreThanNow: "şimdikinden {amount} fazla",
    lessThanNow: "şimdikinden {amount} az",
    netBeforeOfMany:
      "Bu bordro yeniden yapılmadan önce net ücretler farklıydı. Önceki tutarlar ödendiyse değişeni eski haline getirin ya da farkları sonraki bordroda kapatın.",
    netToTakeOff:
      "{date} ödemesinin net ücreti, bordrosu yeniden yapılmadan önce {amount} fazlaydı. O tutar ödendiyse ve fark henüz kapatılmadıysa farkı bu net ücretten kesin.",
    netToTakeOffOfMany:
      "{date} ödemesinin net ücreti, bordrosu yeniden yapılmadan önce daha fazlaydı. O tutarlar ödendiyse ve fark henüz kapatılmadıysa farkı net ücretten kesin.",
    netToAdd:
      "{date} ödemesinin net ücreti, bordrosu yeniden yapılmadan önce {amount} azdı. Yalnızca o tutar ödendiyse ve kalanı henüz kapatılmadıysa bu net ücrete ekleyin.",
    netToAddOfMany:
      "{date} ödemesinin net ücreti, bordrosu yeniden yapılmadan önce daha azdı. Yalnızca o tutarlar ödendiyse ve kalanı henüz kapatılmadıysa farkı ekleyin.",
    netPayOf: "{date} net ücreti",
    tooSoon: "Son ödeme {date}: ödeme tarihini kontrol edin ya da bu satırı kaldırın.",
    rejectedThisPeriod:
      "HMRC bu dönemin {date} tarihli ödemesini reddetti; bu ödeme onun yerine geçer. Para ödendiyse o ödeme tarihini kullanın ya da bu satırı kaldırın.",
    rejectedPayday:
      "Bu ödeme, HMRC'nin reddettiği bir ödemenin yerine geçer. Onun net ücreti {before} idi ({difference}). Orada bir şey girildiyse yeniden girin ya da Bordro sayfasında reddedilen bordro için “Yeniden yap”ı seçin: girilenler korunur.",
    rejectedPaydayOfMany:
      "Bu ödemeler, HMRC'nin reddettiği ve net ücreti farklı olan ödemelerin yerine geçer. Orada bir şey girildiyse yeniden girin ya da Bordro sayfasında reddedilen bordro için “Yeniden yap”ı seçin: girilenler korunur.",
    missed:
      "{range} arasında ödeme yapılmadı. O süre için alacağı varsa bu ödemeye ekleyin ya da önce o dönemin bordrosunu yapın.",
    missedBetween:
      "{range} arasında ödeme yapılmadı. O süre için alacağı varsa ödeme tarihi olarak {date} seçin.",
    missedLastYear:
      "Geçen vergi yılının {count} döneminde ödeme yapılmadı. O süre için alacağı varsa gecikmiş ödeme olarak ekleyin.",
    forSeveral:
      "Girilen maaş, {count} dönemin toplamı sayılır. Kayda göre toplam {salary}; eksik girdiyseniz düzeltin.",
    paidTwice:
      "Bu bordro aynı kişiye başka bir kaydıyla da ödeme yapıyor; her biri ayrı bir bordro ister. Bu satırı kaldırın ve HMRC diğer ödemeyi kabul ettikten sonra ödeyin.",
    otherRecord: "NI, bu kişinin bu şirketteki diğer kaydının ücreti katılmadan hesaplandı.",
    sameExtra: "{date} tarihinde zaten {amount} ({name}) ödendi. Bu aynı ödemeyse buradan kesin.",
    paidSameDay: "Bu tarihte zaten {amount} ödendi. Bu aynı ücretse satırı kaldırın.",
    irregularDays:
      "NI ve emeklilik katkı payı {days} günlük çalışma için hesaplandı: {from} – {to}. Bu ödeme daha az gün içinse ödemeyi açıp günleri girin.",
    irregularDaysOf: "{days} gün, {from} – {to}",
    irregularDaysOfMany:
      "NI ve emeklilik katkı payı bu çalışma günleri için hesaplandı. Bir ödeme daha az gün içinse açıp günleri girin.",
    onlyPayment:
      "{date} tarihine kadar süren bu ödeme döneminde ikinci bir ödeme yapılamaz. O tarihe kadar ödenecek başka ücret varsa buraya ekleyin.",
    onlyFinalPayment:
      "Bu ödemede temel ücret yok ve başka ödeme yapılmayacak. Temel ücret de ödenecekse ikisini birlikte ödeyin.",
    leftOpen:
      "{range} arasında olağan temel ücretin tamamı ödenmedi. Kalanı hâlâ ödenecekse buraya ekleyin.",
    payAgain:
      "{date} tarihli ödemede temel ücret yoktu, bu ödemede ise yine olağan ücret var: ödenmesi gerektiğinden emin olun.",
    emptyExtra: "Bu ek ödemede tutar yok. Tutarı girin ya da bu satırı kaldırın.",
    earlierPayUnknown:
      "6 Nisan'dan beri burada ödeme yapılmadı. Bu iş için başka bir yazılımla ödeme yapıldıysa o tutarları şimdi girin: bu bordrodan sonra girilemez.",
    directorYear:
      "Direktörün NI'si tüm yılın ücreti üzerinden hesaplanır; bu rakamlar olmadan yanlış çıkar.",
    directorSettled:
      "Bu ödeme, direktörün vergi yılında bugüne kadarki National Insurance hesabını kapatır: {nic}. Yalnızca bu ödeme üzerinden {alone} olurdu.",
    directorSettledOf: "{nic}, yalnızca bu ödeme üzerinden {alone}",
    directorSettledOfMany:
      "Bu ödemeler, direktörlerin vergi yılında bugüne kadarki National Insurance hesabını kapatır.",
    directorOpen:
      "Direktörün bu yılki National Insurance hesabı kapatılmadı: 6 Nisan'dan {date} tarihine kadarki ücret bilinmiyor.",
    directorOpenTick: "Bu sürede ücret ödenmediyse bunu başlangıç bilgilerinde işaretleyin.",
    earlierPayBasis:
      "Yapılmadıysa ödeme almadığını işaretleyin: aksi halde vergi 5 Nisan'a kadar {basis} esasıyla hesaplanır.",
    oddOpeningTax:
      "Devreden toplamlarda {pay} vergiye tabi ücret için {tax} vergi var. Vergi koduna göre {usual} olurdu.",
    oddOpeningNics: "Devreden toplamlardaki {amount} NIC, yanındaki kazançla uyuşmuyor.",
    checkOpening: "Şimdi kontrol edin: bu bordrodan sonra değiştirilemezler.",
    checkOpeningOfMany:
      "Bu devreden toplamları şimdi kontrol edin: bu bordrodan sonra değiştirilemezler.",
    noOpeningBenefits:
      "Devreden toplamlarda “Bordroya alınan yan haklar” yok; bu yüzden yan haklar burada önceki aylar için de vergilendiriliyor. Önceki yazılım vergilendirdiyse önce o tutarı girin: bu bordrodan sonra girilemez.",
    started: "{date} tarihinde işe başladı: ne kadar ödeneceğini kontrol edin.",
    neverPaid: "{date} tarihinde işe başladı, ama burada hiç ödeme almadı: tarihi kontrol edin.",
    startedOn: "{date} tarihinde işe başladı",
    neverPaidMany:
      "Bazı çalışanlar uzun süre önce işe başladı, ama burada hiç ödeme almadı: tarihleri kontrol edin.",
    paidElsewhere:
      "Önceki bordro yazılımı ödeme yaptıysa başlangıç bilgilerinde “Mevcut çalışan” seçeneğini seçin ve oradaki bordro numarasını girin.",
    startsLater:
      "{date} tarihinde, bu ödeme gününden sonra işe başlıyor: bu satırı kaldırın ya da ödenecek tutarı girin.",
    left: "Son iş günü {date}: ödenecek ücreti ve kalan yıllık izni kontrol edin.",
    paidUpToLeaving:
      "Son iş günü {date}, son temel ücret {payday} tarihinde ödendi. Başka ücret alacağı yoksa maaşı ya da saati 0 yapın ve kalan yıllık izin varsa ücretini ekleyin.",
    paidForLaterDays:
      "{payday} tarihli ödeme {date} sonrasındaki günleri de kapsıyorsa o günlerin ücretini alacağından düşün: rehberdeki “İşten çıkış ve P45 verme” konusuna bakın.",
    leftHoliday: "Son iş günü {date}: kalan yıllık izin varsa ücretini ekleyin.",
    leaves:
      "Başka ödeme yapılmayacaksa bu ödemeyi açıp “{label}” kutusunu işaretleyin ve kalan yıllık iznin ücretini ekleyin.",
    emptyAfterLeaving:
      "{date} tarihinde ayrıldığı için olağan ücreti eklenmedi. Hâlâ ödenecek tutar varsa girin, yoksa bu satırı kaldırın.",
    paidAgain: "{date} tarihinde ayrıldı. Ücret alacağı yoksa maaşı ya da saati 0 yapın.",
    wagesOwed: "Hâlâ ücret alacağı varsa bu ödemeyi açıp “Düzenli ödeme” seçeneğini işaretleyin.",
    newFrequency:
      "{date} tarihli son ödeme eski ödeme sıklığındaydı. Hiçbir günün açıkta kalmadığını ya da iki kez ödenmediğini kontrol edin.",
    newFrequencyDays: "Tarihlere göre açıkta kalmış olabilir: {days}.",
    recordPay:
      "Bu ödemede daha önce girilen ücret duruyor. Kayıttaki ücret {pay}; doğrusu buysa ödemeyi düzeltin.",
    recordHolidayPay: "Kayıttaki ücret değişti. Bu ödemedeki yıllık izin ücretini kontrol edin.",
    newPay: "Olağan ücret: önce {before}, şimdi {now}.",
    enrolmentDue: "Yasa gereği, bu ücreti alanların çoğu emeklilik planında olmalıdır.",
    newRate: "Saat ücreti: önce {before}, şimdi {now}.",
    newPayOf: "önce {before}, şimdi {now}",
    newPayOfMany: "Olağan ücret son ödemeden sonra değişti.",
    newPension: {
      employeeRate: "Çalışanın emeklilik katkı payı: önce %{before}, şimdi %{now}.",
      employerRate: "İşverenin emeklilik katkı payı: önce %{before}, şimdi %{now}.",
    },
    newLetter: "NI harfi: önce {before}, şimdi {now}.",
    niNotDueNow: "National Insurance: önce kesiliyordu, şimdi kesilmiyor.",
    niDueNow: "National Insurance: önce kesilmiyordu, şimdi kesiliyor.",
    earlierNi:
      "Önceki ödemelerin NI'si olduğu gibi kalır. Yanlışsa rehberdeki “Bordro hatasını düzeltme” konusuna bakın.",
    newCode: "Yeni vergi kodu {now}, önceki {before}: vergi {taxBefore} yerine {tax}.",
    earlierJobTax:
      "Önceki iş için girilen {pay} ücret ve {paidTax} vergiyle vergi {usual} yerine {tax}.",
    openingTax: "Önceki yazılım bu işin ücretinden gerekenden {tax} fazla vergi kesmiş.",
    previousPay: {
      p45: "HMRC'nin yazısında önceki ücret ve vergi varsa önce onları girin: “P45” seçin, ayrılış tarihi olarak buradaki ilk günü yazın.",
      existing:
        "HMRC'nin yazısında önceki ücret ve vergi varsa önce onları “Mevcut çalışan” altına girin.",
      earlierJob:
        "Bu vergi yılında daha önce başka bir iş varsa önce onun ücretini ve vergisini girin.",
    },
    earlyCode: "Yeni vergi kodu {now}, önceki {before}: HMRC'nin yazısı {taxYear} için mi?",
    endedDeductions:
      "{date} tarihli ödemede {amount} kesilmişti ({names}), bu ödemede kesilmiyor. Hâlâ geçerliyse yeniden girin.",
    allowance: "{name}: {entered} değil, {paid}.",
    allowanceSpread:
      "{from} – {to} arasındaki toplamından burada ödenen düşülür, kalanı geri kalan ödeme günlerine bölünür.",
    allowancesSpread:
      "Bir ödeneğin {from} – {to} arasındaki toplamından burada ödenen düşülür, kalanı geri kalan ödeme günlerine bölünür.",
    allowanceElsewhere: "Önceki aylar başka yerde ödendiyse ilk gününü değiştirin.",
    oneOffAgain: "{name}: {entered} değil, {due}; çünkü {before} önceki bir ödemede vardı.",
    pensionBenefits:
      "Emekli maaşıyla birlikte verilen şirket aracı, van ve sağlık sigortası burada vergilendirilmez. Nasıl bildirileceğini HMRC'ye sorun.",
    medicalUnticked:
      "6 Nisan 2027'den itibaren sağlık sigortası bordrodan geçer: “Bordroya dahil et” kutusunu işaretleyin.",
    leaveOnTop:
      "{code} tam ücrete ekleniyor. İkisi birden ödenmeyecekse izin günlerini maaştan ya da saatten çıkarın; her günü yalnızca bir kez.",
    loweredBefore: "{date} ödemesi zaten {amount} daha düşüktü.",
    sickOnLeave:
      "Hastalık ödeneği alınan bir hafta için {code} ödenmez. O haftayı izinden çıkarın; çalışan hasta değildiyse hastalık kaydını düzeltin.",
    payBesideLeave:
      "Temel ücret, izin günleri hariç {days} için. Bu ödeme başka günler içinse ücreti düzeltin.",
    noPayBesideLeave:
      "İzin nedeniyle {days} için temel ücret yok. Bu ödeme başka günler içinse o günlerin ücretini girin.",
    weekdays:
      "İzin günleri dışındaki temel ücret, pazartesiden cumaya çalışıldığı varsayılarak hesaplandı. Başka çalışma günleri için çalışanın profilinde “Yıllık izin”, “Normalde çalıştığı günler” bölümünü açın.",
    orLateLeave: "Değilse {payday} tarihli ödemede izin günleri için ne ödendiğini kontrol edin.",
    lateLeave: {
      one: "{type} {from} tarihinden başlıyor: {payday} tarihli ödemede izin günleri için ne ödendiğini kontrol edin.",
      other:
        "{type} {from} tarihinden başlıyor: {first}–{payday} arasındaki {count} ödemede izin günleri için ne ödendiğini kontrol edin.",
    },
    afterLeave: "Fazla ödendiyse farkı bu maaştan kesin, kalanını da izinden sonraki maaştan.",
    notTakenOff: "Fazla ödendiyse farkın henüz kesilmemiş kısmını bu maaştan kesin.",
    overpaidLeave:
      "{payday} tarihli ödemede {days} için {amount} {type} ödendi. Kayda göre bu günler artık {type} günü değil: tutarı temel ücretten kesin ya da izni düzeltin.",
    payForOtherDays: "{otherDays} için olağan ücreti ekleyin.",
    payIfTakenOff: "{otherDays} için olağan ücret izin nedeniyle düşüldüyse ekleyin.",
    leaveGoesOn:
      "{type} {from} tarihinden itibaren ödeniyor; çünkü önceki yazılım son olarak {payday} tarihinde ödeme yaptı. İzni başka bir güne kadar ödediyse o günü izin kaydındaki “Başka yerde ödenen son gün” alanına girin.",
    shortEarnings:
      "{type} buradaki ilk ücretten tahmin edildi. Ondan önceki ücret farklıysa ortalama haftalık kazancı GOV.UK'de hesaplayıp izin kaydına girin.",
    leaveFromStart: "{type}: {from} tarihinden itibaren {amount} ödeniyor.",
    leavePaidUpTo:
      "Bir kısmını önceki yazılım ödediyse ödediği son günü izin kaydındaki “Başka yerde ödenen son gün” alanına girin.",
    leavePaidToDate:
      "Bir kısmını önceki yazılım ödediyse önce o tutarı devreden toplamlara girin: bu bordrodan sonra girilemez.",
    leavePaidBefore:
      "{date} tarihine kadar olan kısmını önceki yazılım ödedi: önce o güne kadar ödenen tutarı devreden toplamlara girin, çünkü bu bordrodan sonra girilemez.",
    leaveEnded:
      "{type} {date} tarihine kadar ödenir. Çalışan ondan sonra dönmediyse maaşı ya da saati azaltın.",
    leaveEndedEarly:
      "{type} {date} tarihine kadar ödenir. Çalışan ondan sonra dönmediyse hafta sayısını artırın: en fazla {weeks} hafta ödenir.",
    leaveEndedSickness:
      "{type} {date} tarihine kadar ödenir; önceki hastalık {lastSick} tarihine kadar sayılır. Çalışan hâlâ hastaysa yeni bir hastalık izni ekleyin.",
    noHours: "Saat girilmedi. Çalışılan saati girin; hiç çalışılmadıysa 0 yazın.",
    noRate: "Saat ücreti girilmediği için bu saatlerin ücreti ödenmiyor. Saat ücretini girin.",
    tooManyHours:
      "{hours} saat, hafta sonları dahil her gün 12 saatten fazla çalışmak demektir. Saatleri kontrol edin.",
    noSalary: "Maaş girilmedi. Maaşı girin; ödenecek maaş yoksa 0 yazın.",
    lowRate:
      "Saat ücreti {rate}. {since} ve sonrasında başlayan ödeme dönemleri için asgari ücret saatte {minimum}.",
    shortOvertime: "{count} saat fazla mesai ({rate}) {due} eder, ama {paid} girildi.",
    overtimeInPounds:
      "Fazla mesai saat olarak değil, sterlin olarak girilir: {paid} bir saate bile yetmez.",
    hoursBeforeLeaving:
      "Bu saatler {end} tarihine kadar, son iş günü ise {last}. Kalanı sonra ödenecekse ayrılışı şimdi iptal edin ve o bordrodan hemen önce yeniden işaretleyin.",
    notInFile:
      "{file} dosyasından saat alınmadığı için olağan {hours} saat ödeniyor. Saati kontrol edin.",
  },
  advice: {
    add: {
      salary: "{amount} ekle",
      workingHours: "{count} saat ekle",
      netPay: "Net ücrete {amount} ekle",
    },
    takeOff: {
      salary: "{amount} kes",
      workingHours: "{count} saat çıkar",
      netPay: "Net ücretten {amount} kes",
    },
    forAll: "{count} kişi için yap",
    forEach: "{change} (her biri için)",
    settled: "Değişiklik gerekmiyor",
    done: "Tamam",
    askAgain: "Yeniden sor",
    outdated: "Burada “{change}” seçildi, ama nedeni o zamandan beri değişti. Onu geri alın.",
    added: { salary: "{amount} eklendi", workingHours: "{count} saat eklendi" },
    takenOff: { salary: "{amount} kesildi", workingHours: "{count} saat çıkarıldı" },
  },
  sickness: {
    assumed:
      "Hastalığın son günü girilmemiş; bu ödeme, hastalığın {date} tarihine kadar sürdüğünü varsayıyor. Daha önce bittiyse son günü girin.",
    waits: "{date} tarihinden itibaren olan hastalık bir sonraki ödemede hesaba katılır.",
    waitsForSalary: "{days} hastalık günleri, maaşın yettiği bir sonraki ödemede hesaba katılır.",
    recordedLate:
      "Geç kaydedilen {days} hastalık günleri için bu maaştan {amount} kesiliyor. Önce çalışanla anlaşın.",
    lateHours:
      "{days} için SSP şimdi ödeniyor. O günler için çalışma saati ödendiyse bu saatleri kesin.",
    keptHours:
      "{days} hastalık günlerinin saatlerinin tümüyle kesilip kesilmediğini kontrol edin. Bu ödeme ya da önceki bir ödeme o günler içinse kalanını kesin.",
    byHand: "{days} için {ssp} SSP.",
    byHandAdvice:
      "Bu hastalık günlerini elle düzeltin: o günlerin ücretini kesin ve SSP'yi şirket hastalık ücreti olarak girin.",
    newWorkingDays:
      "{days} için SSP ödenmiyor: çalışanın çalışma günleri o zamandan beri değişti. O günler çalışma günüyse hastalık iznini açıp o izindeki çalışma günlerini işaretleyin.",
    atMove:
      "Önceki yazılım {days} için SSP ödemediyse o günler için ödenen ücreti kesin ve SSP'yi şirket hastalık ücreti olarak girin.",
    notPaid:
      "{days} için {amount} SSP hiç ödenmedi; sonraki ödemelere de eklenmez. Hâlâ ödenmesi gerekiyorsa o günler için ödenen ücreti kesin ve SSP'yi şirket hastalık ücreti olarak girin.",
    offTypedSalary: "Hastalık günleri için elle girilen maaştan {off} kesiliyor, {left} ödeniyor.",
    typeInstead: "{typed} ödemek için {amount} ekleyin.",
    removedOwed:
      "Şu günler bu bordroda artık hastalık sayılmıyor: {days}. O günler için yalnızca SSP ödendi: tam ücret için olağan ücrete ek olarak {amount} ödenmeli.",
    removed:
      "Şu günler bu bordroda artık hastalık sayılmıyor: {days}. O günlerin ücretini kontrol edin.",
    onHoliday:
      "Hastalık günleri çıkınca {range} izni {days} değil, {count} gün. “{change}” düğmesine tıklayıp izni yeniden kaydedin.",
    allHoliday: "Çalışan {range} izninin bütün günlerinde hastaydı. “{remove}” düğmesine tıklayın.",
  },
  marks: {
    missed: "Atlanan dönem var",
    plannedHoliday: "Planlı izin var",
    leaving: "Yakında ayrılıyor",
    benefits: "Yan haklar",
    afterLeaving: "Ayrılış sonrası",
    final: "Son ödeme",
    periods: "{n} dönem",
    hoursFor: "Saatler {days} için",
    basicPayFor: "Temel ücret {days} için",
    noBasicPayFor: "{days} için temel ücret yok",
  },
  leftOut: {
    title: "Ödeme günü gelen, ama bu bordroda olmayanlar",
    notTicked: "Şimdi ödemek için ekleyin.",
    openDirector:
      "Bu son gönderim, direktörlerin National Insurance hesabını kapatır. Bu kişileri ekleyin; ücret ödenmeyecekse £0.00 girin.",
    unpaidDirector:
      "Bu son gönderim, direktörlerin National Insurance hesabını kapatır. Bu kişileri £0.00 ile ekleyin; ücreti yalnızca ödenecekse girin.",
    add: { one: "{count} kişiyi ekle", other: "{count} kişiyi ekle" },
    hasHours: "{file} dosyasında ödemesi var. Bu ödeme için çalışan listesinde işaretleyin.",
    noHours: "Saat gelmedi. Ödenecek ücret varsa işaretleyip girin.",
    onPhone: "İşveren telefondan saat girdi.",
    owed: "Ödenecek ücret varsa listede işaretleyip girin.",
    noRecord:
      "{file} dosyasında ödemesi var, ama çalışan kaydı bulunamadı. Yeniden içe aktarıp doğru çalışanı seçin ya da dosyayı düzeltin. Yalnızca işe yeni başlayanları ekleyin.",
  },
  unpaidBasicPay: {
    title: "Bu ödeme döneminde ödeme aldı, ancak olağan temel ücreti ödenmedi",
    extra:
      "Ödemek için çalışan listesinde adın yanındaki “{label}” kutusunu işaretleyip tutarı girin.",
    laterRun: "{date} tarihli yeni bir bordro yapıp “{label}” kutusunu işaretleyin.",
  },
  leavePayGoesOn: {
    title: "Ayrıldıktan sonra da ödenecek izin ödeneği",
    maternity:
      "{type} ödenmeye devam eder. Yalnızca, doğumdan sonra hak kazanma haftasında (beklenen doğumdan önceki 15. hafta) işvereni olmayan biri için çalışırsa sona erer.",
    other:
      "{type} ödenmeye devam eder. Yalnızca, hak kazandığı sırada işvereni olmayan biri için çalışırsa sona erer.",
    text: "Ödemek için çalışan listesinde adı işaretleyin. Ödenek sona erdiyse son gününü çalışanın profiline girin: yeni işin başladığı hafta için ödenek ödenmez.",
  },
  refusals: {
    title: "{count} ödeme hesaplanamıyor",
    text: "Toplamlar eksik. Göndermeden önce kırmızıyla işaretli ödemeleri düzeltin ya da çıkarın.",
    showFirst: "İlkine git",
    employeeGone: "Bu şirket bu çalışana artık ödeme yapamaz. Ödemeyi çıkarın.",
    calculationFailed:
      "Bu ödeme hesaplanamıyor. Çalışan kaydını kontrol edin ya da ödemeyi çıkarın.",
  },
  breakdown: {
    pay: "Ücret",
    deductions: "Brütten nete",
    employer: "İşveren",
    basic: "Temel ücret",
    hoursAt: "{hours} saat × {rate}",
    benefits: "Bordroda vergilenen yan haklar",
    otherPay: "Nakit yan haklar ve diğer ödemeler",
    incomeTax: "Gelir vergisi",
    taxRefund: "Gelir vergisi iadesi",
    ni: "National Insurance",
    pension: "Emeklilik",
    studentLoan: "Öğrenim kredisi",
    pgLoan: "Lisansüstü kredisi",
    arrears: "Geçen vergi yılından gecikmiş ödeme",
    arrearsTax: "Gecikmiş ödemenin vergisi",
    notPaidOut: "Nakit ödenmeyen yan haklar",
    employerPension: "İşveren emeklilik payı",
    cost: "Toplam maliyet",
    month1:
      "{basis} esasıyla vergilendirildi: 6 Nisan'dan buradaki ilk ödeme gününe kadar bu işte ödeme yapılıp yapılmadığı bilinmiyor. Yapılmadıysa bunu çalışanın başlangıç bilgilerinde işaretleyin; fazla kesilen vergi iade edilir.",
  },
  finalChoice: {
    title: "Son gönderim",
    month12Note:
      "Son vergi ayındasınız. Başka bordro olmayacaksa ve HMRC'ye henüz son gönderim yapılmadıysa bunu yılın son gönderimi olarak işaretleyin.",
  },
  late: {
    mark: "Geç bildirim",
    reason: "Geç bildirim nedeni",
    forAll: "Herkes için geç bildirim nedeni",
    mixed: "Farklı nedenler",
  },
  goBack: {
    title: "Çalışanlara dönülsün mü?",
    message:
      "Çalışanlar adımından yeniden ilerlediğinizde ödemeler baştan hazırlanır ve değiştirdiğiniz tutarlar kaybolur. Çalışan eklemek için ödemelerin altındaki alanı da kullanabilirsiniz.",
    confirm: "Geri dön",
  },
  leave: {
    title: "Bu bordrodan çıkılsın mı?",
    message: "Bordro gönderilene kadar kaydedilmez; girdikleriniz kaybolacak.",
    uncertain: "Kaydedilmediyse girdikleriniz kaybolacak.",
    confirm: "Çık",
    stay: "Burada kal",
  },
  clientMoved:
    "Bu müşteriyle artık siz ilgilenmiyorsunuz. Bu bordro gönderilmedi: girdiklerinizi artık ilgilenen kişiye bildirin.",
  missingReferences: {
    title: "Bu bordro henüz HMRC'ye gönderilemez",
    text: "Şirket bilgilerinde girin ya da düzeltin: {names}. Bordroyu şimdi kaydedip sonra da gönderebilirsiniz.",
  },
  provisionalFigures: "{taxYear} rakamları geçicidir. Değişirlerse bu bordroyu yeniden yapın.",
  lastYearsFigures:
    "{taxYear} için bazı rakamlar hâlâ geçen yılınki. Bu bordroyu göndermeden önce destek ekibine yazın.",
  annualScheme:
    "EPS ayarlarına göre burada herkese yılda bir kez, {month}. vergi ayında ödeme yapılır. Bu değiştiyse oradaki “Yıllık kaydın ödeme ayı” ayarını değiştirin ya da kaldırın: ödeme günü hatırlatıcıları buna göre gelir.",
  farDate: {
    title: "Ödeme {date} tarihinde mi yapılsın?",
    future:
      "Bu tarihe {days} gün var. Bordro oluştuktan sonra içindeki çalışanlara aynı vergi yılında daha erken bir tarihle ödeme yapılamaz.",
    past: "Bu tarihin üzerinden {days} gün geçti; {taxYear} vergi yılında kalıyor. HMRC'ye ulaşan bir bordro geri alınamaz.",
    confirm: "Bu tarihi kullan",
  },
  phoneHours: {
    title: "Telefondan {count} kişinin saatleri geldi",
    text: "İşveren bu saatleri {range} için girdi: {names}",
    more: "ve {count} kişi daha",
    blocked: "Bu ödeme tarihinde ödenemez: {names}",
    review: "Bu saatleri kullan",
    replaces:
      "Bu saatler dosyadakilerin yerine geçer; dosyadaki fazla mesai ve izin ücretleri de silinir: {names}. Bunlardan ödenmesi gerekenleri ödemeye kendiniz girin.",
    failed: "İşverenin telefondan saat girip girmediği kontrol edilemedi.",
    whichDays: "Bu ödeme gününde hangi saatler ödeniyor?",
    whichDaysWhy:
      "Bazı işverenler yeni çalışılan saatleri, bazıları önceki dönemin saatlerini öder. Bu yalnızca bir kez sorulur.",
    daysOf: "{range} dönemi",
    daysPaid: "Bu ödeme gününde {range} döneminin saatleri ödeniyor.",
    changeDays: "{range} olarak değiştir",
    unused:
      "İşveren, {range} için telefondan {hours} saat girdi, ama bu ödemede {paid} saat var. Yanlış değilse işverenin girdiği saati kullanın.",
    unusedEarlier:
      "İşveren, önceki {range} dönemi için telefondan {hours} saat girdi. Henüz ödenmemiş saat varsa ücretini bu ödemeye ekleyin.",
    paidTwice:
      "İşveren, {range} için telefondan {hours} saat girdi; {paid} saat daha önce ödendi. Bu ödemede {paying} saat daha var.",
    paidBefore:
      "İşveren önceki {range} dönemi için telefondan {hours} saat girdi; {paid} saat ödendi.",
    add: "Bu ödemeye {count} saat ekleyin.",
    ask: "Bu saatlerin öncekilere ek olup olmadığını sorun. Ekse bu ödemeye {hours} saat ekleyin. Toplamsa {difference} saat çıkarın.",
    takeOff: "Bu ödemeden {count} saat çıkarın.",
  },
  imported: {
    open: "Saatleri içe aktar",
    badge: "Aktarılan saatler",
    title: "{count} çalışan için aktarıldı: {file}",
    skipped: "Dahil edilmeyenler: {names}",
    remove: "Bu aktarımı kaldır",
    both: "İkisini de öde",
    samePeople: "{before} dosyasında da aynı kişilere ücret var",
  },
  timesheetImport: {
    badge: {
      edited: "düzenlendi",
    },
    lines: {
      title: "Aktarılan saatler",
      readOnly: "Yukarıdaki saat ve tutarlar bu satırlardan gelir.",
      edit: "Satırları düzenle",
      hoursAt: "{hours} saat × {rate}",
      hoursAria: "Satırın saati",
      rateAria: "Satırın saat ücreti",
      kinds: {
        normal: "Normal saat",
        overtime: "Fazla mesai",
        holiday: "Yıllık izin",
        rolledUpHoliday: "Ücrete dahil izin ücreti (rolled-up)",
        bonus: "Prim",
        commission: "Komisyon",
      },
    },
  },
  sspCards: {
    period: "Dönem",
    paidDays: "Ödenen gün",
    deductedDays: "Kesilen günler",
    daysOff: "{range} dönemindeki {all} iş gününden {days} gün",
    deduction: "Hastalık günü kesintisi",
    notInThisPayment: "Bu tür ödemede SSP olmaz; dönemin normal ödemesiyle ödenir.",
    grossEffect: "Brüt ücrete etkisi: {amount}",
    grossEffectDeduct: "Kesintiden sonra brüt ücrete etkisi: {amount}",
    beforePeriod: "Bu dönemden önceki günler: {days}",
  },
  leaveCards: {
    standard: "Haftalık {weekly} × {weeks} hafta",
    split: "İlk altı hafta: {first} + standart tutar: {standard}",
    paidDays: "Bu ödemedeki günler",
    awe: "Ortalama haftalık kazanç",
    used: "Önceden ödenen hafta",
    remaining: "Bu ödeme dahil kalan hafta",
    week: "Ödeme haftası",
    dates: "Tarihler",
    weeklyRate: "Haftalık tutar",
    amount: "Tutar",
  },
};

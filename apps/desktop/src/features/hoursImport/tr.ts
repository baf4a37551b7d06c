import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  timesheetImport: {
    title: "Saatleri içe aktar",
    forPayday: "{date} tarihli bordro için",
    stages: {
      file: "Dosya",
      mapping: "Sütunlar",
      preview: "Önizleme",
      applied: "Sonuç",
    },
    inColumn: "“{column}” sütunu",
    inFile: "dosyada: {number}",
    worksAt: "bu kişi {company} şirketinde kayıtlı",
    fixedByFileRates: "dosyadaki ücretler yeterli olur",
    notBooked: "bu günlerin izinden düşülmesi için ödemede “Yıllık izin” seçin",
    file: {
      freq: "Ödeme sıklığı",
      period: "Saatlerin ait olduğu dönem",
      thisPeriod: "Bu ödeme dönemi",
      previousPeriod: "Önceki ödeme dönemi",
      label: "Puantaj dosyası",
      types:
        "CSV, XLSX ya da JSON puantaj dosyası, en çok 30 MB; herkesin bordro numarası, NI numarası ya da adıyla",
      again: "“{file}” ile devam et",
      reading: "Dosya okunuyor…",
      sampleSummary: "Örnek: çalışan başına bir satır",
      sampleShift: "Örnek: vardiya başına bir satır",
    },
    phone: {
      name: "Telefon uygulamasından gelen saatler",
      waiting: "Telefondan {count} kişi için girilen saatler sıradaki bordroyu bekliyor",
      more: "ve {count} kişi daha",
      failed: "İşverenin telefondan saat girip girmediği kontrol edilemedi.",
      discard: "Bu saatleri sil",
      discardTitle: "Telefondan gelen saatler silinsin mi?",
      discardText:
        "Hiçbir bordro bu saatleri bir daha önermez. İşverene haber verilmez, ama saatleri yeniden girebilir.",
    },
    otherSheets: {
      title: "Aktarılmayan saatler: {sheets}",
      text: "Tek bir sayfa okunur ve ikinci bir aktarım ilkinin yerine geçer. Bu saatler de bu bordroya aitse hepsini tek sayfada toplayıp dosyayı yeniden aktarın.",
    },
    applied: {
      selected: "{count} çalışan bordroya eklendi",
      rates: "{count} ücret çalışan kayıtlarına kaydedildi.",
      skipped: "Ödenmeyen ya da eksik ödenen",
      more: "Dosyadaki her şey ödenmiyor. Kontrol adımı neyin eksik olduğunu gösterir.",
    },
    replaced: {
      hours:
        "{before} dosyasındaki saatlerin yerine {now} dosyasındakiler geçti. İkisi de ödenecekse 1. adımda “İkisini de öde” kutusunu işaretleyin.",
      amounts:
        "{before} dosyasındaki ek ödemelerin yerine {now} dosyasındakiler geçti. İkisi de ödenecekse 1. adımda “İkisini de öde” kutusunu işaretleyin.",
    },
    howTo: {
      title: "Saatler başka yazılımdan nasıl alınır",
      quorvex: {
        name: "Hesap tablosu",
        text: "İki örnekten birini başlıklarını değiştirmeden doldurun. Sütunlar tanınır; çalışanlar bordro ya da NI numarasıyla eşleştirilir.",
      },
      deputy: {
        name: "Deputy",
        text: "Onaylı puantajları CSV olarak dışa aktarın; her çalışanın dışa aktarma kodu bordro numarası olmalı. “Vardiya başına bir satır”ı seçip kodu, tarihi ve saati elle eşleyin.",
      },
      rotacloud: {
        name: "RotaCloud",
        text: "Dönemin puantajını bordro numaralarıyla CSV olarak dışa aktarın. Bordro numarasını ve her saat sütununu elle eşleyip eşlemeyi kaydedin.",
      },
      planday: {
        name: "Planday",
        text: "Bordro raporunu CSV ya da XLSX olarak dışa aktarın. “Ödeme kalemi başına bir satır”ı seçin; maaş kimliğini bordro numarasına, maaş kodunu ödeme koduna eşleyip her kodun türünü belirtin.",
      },
      brightpay: {
        name: "BrightPay",
        text: "Bu program için hazırlanan saatlik ödeme CSV dosyasını kullanın. Sütunları tanınır; devam etmeden önce kontrol edin.",
      },
      sage: {
        name: "Sage",
        text: "Başlık satırı olan ödeme puantaj dosyasını kullanın. “Ödeme kalemi başına bir satır”ı seçip çalışan referansını, ödeme referansını, saati ve ücreti elle eşleyin.",
      },
    },
    mapping: {
      run: "Saatleri kontrol et",
      noIds:
        "Saatlerin kime ait olduğu hangi sütunda yazıyor? Bordro ya da NI numaralarını seçin; dosyada yoksa adları seçin.",
      beta: "Bu düzen deneme amaçlı tanınıyor. Her sütunu kontrol edin.",
      start: "Çalışma başlangıcı",
      end: "Çalışma bitişi",
      dateRequired: "Tarihi girin.",
      saveAs: "Bu eşlemeyi şu adla kaydet",
      saveAsHint: "İsteğe bağlı: sonraki sefer bu adım atlanır",
      sheet: "Çalışma sayfası",
      layout: "Düzen",
      layouts: {
        shift: "Vardiya başına bir satır",
        lines: "Ödeme kalemi başına bir satır",
        summary: "Çalışan başına bir satır",
      },
      dateFormat: "Tarih biçimi",
      hoursFormat: "Saat biçimi",
      hoursFormats: {
        decimal: "Saat (7.5 ya da 7:30)",
        hhmm: "Yalnızca saat ve dakika (7:30)",
        minutes: "Dakika (450)",
      },
      decimal: "Ondalık ayracı",
      decimals: {
        dot: "Nokta",
        comma: "Virgül",
      },
      column: "Dosyadaki sütun",
      sample: "İlk değerler",
      target: "Aktarılacağı alan",
      kind: "Tür",
      multiplier: "Çarpan",
      multiplierHint: "örn. 1.5",
      multiplierRequired: "Çarpanı girin; normal ücret için 1 yazın",
      isIncluded: "“{total}” bu saatleri de içeriyor",
      asksIncluded: "“{total}” bu saatleri de içeriyor mu?",
      answerRequired: "Bir yanıt seçin",
      kindRequired: "Nasıl ödeneceğini seçin",
      payCodes: "Ödeme kodları",
      codesOpen: "Dosyadaki her ödeme kodunun anlamını aşağıda seçin.",
      payCodeRows: "{n} satır",
      targets: {
        payrollId: "Bordro numarası",
        nino: "NI numarası",
        displayName: "Ad",
        date: "Tarih",
        periodStart: "Dönem başı",
        periodEnd: "Dönem sonu",
        start: "Başlama saati",
        end: "Bitiş saati",
        breakMinutes: "Mola",
        hours: "Saat",
        payCode: "Ödeme kodu",
        rate: "Saat ücreti",
        multiplier: "Çarpan",
        amount: "Tutar",
        flag: "Evet ya da hayır",
        ignore: "Aktarılmasın",
      },
      kinds: {
        normal: "Normal",
        overtime: "Fazla mesai",
        overtimePay: "Fazla mesai",
        holiday: "Yıllık izin",
        sick: "Hastalık",
        bonus: "Prim",
        commission: "Komisyon",
        ignore: "Aktarılmasın",
      },
      problems: {
        MAPPING_INVALID: "Eşleme okunamıyor",
        MAPPING_LAYOUT: "Düzen bu sütunlara uymuyor",
        MAPPING_DATE_FORMAT: "Bir tarih biçimi seçin",
        MAPPING_HOURS_FORMAT: "Bir saat biçimi seçin",
        MAPPING_DECIMAL: "Bir ondalık ayracı seçin",
        MAPPING_HEADER_ROW: "Başlıklar ilk 20 satırda olmalı",
        MAPPING_COLUMNS: "En az bir sütunu eşleyin",
        MAPPING_SOURCE: "Eşlenen bir sütun dosyada yok",
        MAPPING_TARGET: "Bir sütunun hedefi bilinmiyor",
        MAPPING_KIND: "Bir sütunun türü bilinmiyor",
        MAPPING_FLAG: "Bir evet/hayır sütununun anlamı bilinmiyor",
        MAPPING_MULTIPLIER: "Çarpanları 1.5 gibi bir sayı ya da 4/3 gibi bir kesir olarak girin",
        MAPPING_SLOT: "Bir sütun grubu geçersiz",
        MAPPING_DUPLICATE_TARGET: "İki sütun aynı alana aktarılıyor",
        MAPPING_NO_KEY: "Bordro numarasının, NI numarasının ya da adın bulunduğu sütunu seçin",
        MAPPING_NO_DATE: "Vardiya tarihinin bulunduğu sütunu seçin",
        MAPPING_NO_HOURS:
          "Saat, başlama ve bitiş saati ya da prim gibi bir tutar içeren bir sütun seçin. Diğer her şey bordroda girilir: maaşlar için kişileri işaretleyin, ücretsiz izin için daha düşük bir ücret yazın, geri ödenen masraflarla kesintileri “Masraf ve kesintiler” bölümüne girin",
        MAPPING_PAY_CODES: "Her ödeme koduna bir tür verin",
        MAPPING_PEOPLE: "Bir ad için seçilen kişi artık bu şirkette değil. Dosyayı yeniden aktarın",
      },
    },
    people: {
      title: "Bu saatler kimin?",
      text: "Dosyada adlar var, ama bordro numaraları yok. Her adın yanında doğru çalışanın olduğunu kontrol edin.",
      open: "{count} ad ödenmeyecek",
      again: "Adları gözden geçirin, sonra yeniden “Saatleri kontrol et” seçin.",
      name: "Dosyadaki ad",
      nobody: "Kimse: ödenmez",
      hasLeft: "ayrıldı",
      twice: "“{name}” için de seçildi",
    },
    preview: {
      applicable: "Hazır çalışan",
      rows: "Okunan satır",
      unmatched: "Eşleşmeyen satır",
      errors: "Hata",
      tooMany: "Bir bordroda en çok {max} çalışan olabilir. Kalanları ikinci bir bordroda ödeyin.",
      employee: "Çalışan",
      employees: "Çalışanlar",
      notes: "Notlar",
      pay: "Ücret",
      included: "{kind} dahil: {amount}",
      salary: "Maaş",
      onTop: "Maaş + {amount}",
      twoDecimals: "Saatler iki ondalıkla ödenir: 20 dakika 0,33 saattir.",
      row: "Satır",
      none: "Ödenebilecek saati olan çalışan yok",
      onlyBlocked: "Yalnızca hatalı çalışanları göster",
      noneBlocked: "Hatası olan çalışan yok",
      errorRows: "Hatalı olduğu için alınmayan satırlar",
      unmatchedRows: "Hiçbir çalışanla eşleşmeyen satırlar",
      useFileRates: "Dosyadaki ücretlerle öde",
      saveRates: "Bu ücretleri çalışan kayıtlarına kaydet",
      ratesOnce: "Dosyadaki ücretler yalnızca bu kez ödenir. Kalıcıysa kayıtlara da kaydedin.",
      useHolidayRates: "İzni 52 haftalık ortalamayla öde",
      override: "Neden belirt",
      otherFrequency: "Yine de ekle",
      addAbsence: "Hastalık iznini ekle",
      report: "Sorunları indir",
      apply: "Bordroya ekle",
    },
    override: {
      title: "Asgari ücretin altında ödeme",
      text: "{name}, saatlik {rate} olan asgari ücretten ({band}) toplam {short} daha az alacak. Bu yalnızca birkaç durumda yasaldır. {name} çıraksa bunun yerine çalışan kaydında “Çıraklık başlangıcı” tarihini girin. Nedeniniz denetim kaydında saklanır.",
      reason: "Neden",
      reasons: {
        ACCOMMODATION_OFFSET: "Konaklama mahsubu",
        FAMILY_WORKER: "İşverenle yaşayan aile üyesi",
        OTHER: "Başka bir neden",
      },
      note: "Açıklama",
      noteHint: "10 ile 500 karakter arası",
      save: "Nedeni kaydet",
    },
    nmwReasons: {
      OFF_PAYROLL: "off-payroll çalışan",
      PENSION_PAYEE: "emekli maaşı alıyor",
      DIRECTOR_NO_CONTRACT: "sözleşmesiz direktör",
      UNDER_16: "16 yaşından küçük",
      NO_RATES: "bu dönem için oran yok",
    },
    issues: {
      UNMATCHED: "Bu bordro ya da NI numarasına sahip çalışan yok",
      UNMATCHED_NO_ID: "Satırda bordro ya da NI numarası yok",
      UNMATCHED_NAME: "Bu ad için çalışan seçilmedi",
      ID_AMBIGUOUS: "Bu bordro numarası iki çalışanda var",
      NINO_AMBIGUOUS: "Bu NI numarası iki çalışanda var",
      ID_NINO_CONFLICT: "Bordro ve NI numarası farklı kişilere ait",
      NAME_DIFFERS:
        "Dosyada bu bordro numarasının yanında “{name}” adı var. Saatlerin kime ait olduğunu kontrol edin",
      NAME_DIFFERS_BOTH:
        "Dosyada hem “{other}” hem “{name}” için saat var ve hepsi bu kişiye ödeniyor. Saatlerin kime ait olduğunu kontrol edin",
      NAME_DIFFERS_SHARED:
        "{name} adında bir çalışan daha var ve bu adın yanındaki bütün saatler bu kişiye ödeniyor. Saatlerin kime ait olduğunu kontrol edin",
      ID_INVALID: "Bordro numarası okunamıyor",
      NINO_INVALID: "NI numarası geçersiz",
      VALUE_INVALID: "Bir sayı okunamıyor",
      HOURS_INVALID: "Saat, seçilen saat biçimine ya da ondalık ayracına uymuyor",
      HOURS_INVALID_TEXT: "“{text}” bir saat sayısı değil. Dosyaya sayıyı yazın, örneğin 7.5",
      HOURS_INVALID_TEXT_REVIEW: "“{text}” bir saat sayısı değil",
      BREAK_IN_HOURS: "Mola saat olarak yazılmış görünüyor. Dakika ya da 0:30 yazın",
      HOURS_MISSING: "Saat eksik",
      MERGED_CELLS:
        "Hücre birkaç satır için birleştirilmiş, bu yüzden toplam olabilir. Dosyada her satıra bir sayı girin",
      HOURS_IMPOSSIBLE: "{hours} saat mümkün değil",
      HOURS_IMPOSSIBLE_MANY:
        "{days} gün için {hours} saat ödeniyor. Dosyada daha uzun bir sürenin saatleri mi var?",
      NORMAL_HOURS_MISSING:
        "Dosyada bu kişinin normal saatleri yok. Başka bir dosyada da yoksa ve olağan {hours} saat ödenecekse bordroda girin",
      NEGATIVE_HOURS:
        "Eksi değerler aktarılamaz. Kesintiyse “Aktarılmasın” seçin ve bordroda girin",
      AMOUNT_MISSING: "Tutar eksik",
      MULTIPLIER_INVALID: "Çarpan okunamıyor",
      MULTIPLIER_MISSING:
        "Fazla mesainin çarpanı olmadığı için bu kişinin saatleri dahil edilmiyor. Çarpanı dosyanın sütunlarında girin; ücret çarpanı içeriyorsa 1 yazın",
      MULTIPLIER_MISSING_REVIEW:
        "Fazla mesainin çarpanı olmadığı için bu kişinin saatleri dahil edilmiyor. Saatleri çalışan için girin",
      OVERTIME_RATE:
        "{rate} çarpanla çarpıldığı için fazla mesainin saati {pay} ile ödenir. {rate} ücretin tamamıysa çarpan olarak 1 girin",
      DATE_INVALID: "Tarih okunamıyor",
      DATE_MISSING: "Tarih eksik",
      TIME_INVALID: "Saat bilgisi okunamıyor",
      TIME_INVALID_TEXT: "“{text}” bir saat değil",
      TIME_MISSING: "Başlama ya da bitiş saati eksik",
      TIME_HALF_UNCLEAR:
        "{start} – {end}: Öğleden sonra mı, gece mi bitiyor? Bitişi 5pm ya da 5am gibi yazın",
      OUTSIDE_PERIOD: "Tarihler çalışma döneminin dışında",
      OUTSIDE_PERIOD_PART:
        "{start} – {end} arasındaki saatlerin hepsi ödenir, ama günlerin bir kısmı çalışma döneminden sonra. Bunları bir sonraki dosyaya koymayın",
      PAY_CODE_UNKNOWN: "“{payCode}” ödeme kodunun türü yok; geri dönüp tür seçin",
      PAYMENT_NOT_TAXED: "Vergi ya da NI dışı ödeme aktarılamaz",
      ROW_TOO_LONG: "Satırda dosyanın sütunlarından fazla hücre var",
      ROWS_LEFT_OUT: "Dosyada hata nedeniyle ödenmeyen satır: {rows}",
      ROWS_LEFT_OUT_DAYS:
        "Dosyadaki {days} saatleri çalışma döneminin dışında olduğu için ödenmez. Ödenmeleri gerekiyorsa dosyayı o günler için yeniden aktarın",
      ROWS_ADDED: "{rows} satır toplandı. Biri öbürünün düzeltmesiyse eskisini dosyadan silin",
      ROWS_ADDED_NAME:
        "Bu adla {rows} satır toplandı. Biri öbürünün düzeltmesiyse eskisini silin. İki ayrı kişiyse dosyaya bordro numaralarını ekleyin",
      ROWS_ADDED_TOTAL:
        "Son satırdaki {hours} saat öbür satırların toplamı kadar ve ayrıca ödenir. Toplam satırıysa dosyadan silin",
      HOURS_FROM_CLOCK:
        "Başlama ve bitiş saatlerinden bulunan {hours} saat, {amount} yanında ayrıca ödenir. Yalnızca {amount} ödenecekse dosyada saate 0 yazın",
      HOURS_FROM_CLOCK_ALONE:
        "Saat sütunu boş bırakılan satırlarda {hours} saat, başlama ve bitiş saatlerinden hesaplandı. Ödenmeyecekse dosyada saate 0 yazın",
      HOURS_OR_MINUTES: "{hours} ondalık sayı olarak okunur. {clock} demekse dosyada {clock} yazın",
      SHIFT_REPEATED: "Aynı saatler dosyada iki kez var ve iki kez ödenir: {days}",
      SHIFT_LONG:
        "Vardiya ertesi gün bitiyor ve 14 saatten uzun: {days}. Başlama ve bitiş saatleri doğru mu?",
      SHIFTS_AT_ONCE:
        "Bu satırdaki iki vardiya aynı saatlerde. Dosyada yalnızca çalışılan saatleri bırakın",
      CLOCKS_CHANGED: "Bu gece saatler değişti; gerçekten çalışılan saatler ödenir: {days}",
      ROWS_HIDDEN: "Tabloda gizli olan satırlar da alındı: {rows}",
      ROWS_CROSSED_OUT:
        "Üstü çizili hücreleri olan satırlar da alındı: {rows}. Ödenmeyeceklerse dosyadan silin",
      REMARK:
        "Dosyada bu kişi için “{text}” yazıyor. Ücreti değiştiriyorsa çalışan için elle girin",
      REMARK_OUTSIDE:
        "Dosyada ya da adında ayrıca şunlar yazıyor: {words}. Ücreti değiştiren bir şey olup olmadığına bakın",
      REMARK_PAY_DATE:
        "Dosyadaki ödeme tarihi {words}, ama bu ödemenin tarihi {payDate}. Doğru dosya mı?",
      TOO_MANY_LINES: "{max} adetten fazla farklı ödeme satırı",
      DAY_OVER_24_HOURS: "{days} tarihinde 24 saatten fazla",
      EMPLOYEE_LEFT: "{leftOn} tarihinde ayrıldı",
      OPEN_PAYROLL: "Bu günlerin saatleri daha önce ödendi: yalnız yeni olanı ödeyin",
      OPEN_PAYROLL_FILE: "Aynı dosya daha önce ödendi",
      OTHER_FREQUENCY:
        "İçe aktarılan saatler başka bir ödeme sıklığına ait. Dosyayı yeniden aktarın ve “Ödeme sıklığı” alanında bu çalışanınkini seçin",
      RATE_DIFFERS: "Dosyadaki {file} değil, kayıttaki {record} saat ücreti ödenir",
      RATE_DIFFERS_REVIEW:
        "Dosyadaki {file} değil, kayıttaki {record} saat ücreti ödenir. Dosya doğruysa ücreti bordroya yazın. Kalıcıysa kaydı değiştirin",
      RATE_DIFFERS_KIND: "{kind}: dosyadaki {file} değil, kayıttaki {record} saat ücreti ödenir",
      RATE_DIFFERS_PAID: "Kayıttaki {record} değil, dosyadaki {file} saat ücreti ödenir",
      RATE_DIFFERS_KIND_PAID:
        "{kind}: kayıttaki {record} değil, dosyadaki {file} saat ücreti ödenir",
      NO_RATE:
        "Bu saatler için saat ücreti yok ({kind}). Dosyaya ücret sütunu ekleyin ya da ödemeyi bordroda girin",
      BONUS_EQUALS_PAY:
        "{amount}, maaşa ya da saatlerin ücretine ek olarak prim sayılıp ödenecek. Bu tutar zaten o ücretse sütunu aktarmayın",
      BONUS_EQUALS_PAY_DROPPED:
        "{amount} zaten bu saatlerin ücreti olduğu için eklenmez. Primse bordroda elle girin",
      BONUS_EQUALS_PAY_DROPPED_MORE:
        "{amount} toplam ücrete benzediği için eklenmez. Kayda göre ücret {pay}, yani {difference} daha az. Ücreti kontrol edin; primse bordroda girin",
      COLUMN_NOT_IMPORTED:
        "“{header}” sütununda sayılar var ama aktarılmıyor. Saat ya da sterlin olarak ödenecek tutarsa dosyanın sütunlarında “Saat” ya da “Tutar” seçin. Gece sayısı ya da kesinti gibi başka bir şeyse bordroda girin",
      COLUMN_NOT_IMPORTED_REVIEW:
        "“{header}” sütununda sayılar var ama aktarılmıyor. Bu sayılar ücreti değiştiriyorsa ödemeye girin; kesintiler “Masraf ve kesintiler” bölümüne yazılır",
      COLUMN_NOT_IMPORTED_TEXT:
        "“{text}” aktarılmıyor ({header}), bu yüzden ücreti değiştirmez. Değiştirmesi gerekiyorsa çalışan için elle girin",
      COLUMN_NOT_IMPORTED_ADVICE:
        "“{header}” sütunu aktarılmaz, bu yüzden orada yazan ücreti değiştirmez. Değiştirmesi gerekiyorsa çalışan için girin",
      COLUMN_NOT_IMPORTED_WORDS:
        "“{header}” sütunu aktarılmıyor, bu yüzden ücreti değiştirmez. İçinde şunlar yazıyor: {words}. Ücreti değiştirmesi gereken bir şey olup olmadığına bakın",
      COLUMN_NOT_IMPORTED_BREAKS:
        "“{header}” saatlerden düşülmez. Saatlerin içinde ücretsiz molalar varsa saatleri düzeltin",
      COLUMN_NOT_IMPORTED_BASIC_PAY:
        "Saat ücretiyle çalışanlara “{header}” ödenmez. Çalıştıkları saatleri bordroda girin",
      COLUMN_NOT_IMPORTED_ROLLED_UP:
        "“{header}” aktarılmıyor. İzin günleri içinse bordroda “Yıllık izin ücreti” olarak girin. Her ödemeyle birlikte ödeniyorsa çalışanın kaydında yıllık izin ücreti için “Ücrete dahil (rolled-up)” seçin ve dosyayı yeniden aktarın",
      COLUMN_NOT_IMPORTED_COUNTED:
        "“{paidOnce}” bir kez ödenir. “{header}” sütunundaki her biri için ayrı ödeniyorsa çalışan için toplam tutarı girin",
      COLUMN_NOT_IMPORTED_PAY:
        "Dosyadaki “{kind}” ({amount}) ödenmiyor. Ödenmesi gerekiyorsa çalışan için girin",
      COLUMN_NOT_IMPORTED_PAY_HOURS:
        "Dosyadaki “{kind}” ({hours} saat) ödenmiyor. Ödenmesi gerekiyorsa çalışan için girin",
      COLUMN_NOT_IMPORTED_EXTRA_HOURS:
        "Bu {hours} ek saat dosyadan ödenmiyor, çünkü maaşlı çalışanın saat ücreti yok. Ücretini bordroda girin",
      COLUMN_NOT_IMPORTED_EXPENSES:
        "“{header}” aktarılmıyor. Geri ödenen masrafları bordronun “Masraf ve kesintiler” bölümünde “Vergi ve NI dışı ödemeler” alanına, vergiye tabi tutarı prim olarak girin",
      COLUMN_NOT_IMPORTED_UNIT:
        "“{header}” sütunu saat olarak yazılmadığı için aktarılmıyor. Saatleri bordroda girin",
      COLUMN_NOT_IMPORTED_TAKEN_OFF:
        "“{header}” ücretten düşüldüğü için aktarılmıyor. Bordronun “Masraf ve kesintiler” bölümünde “Net ücretten kesintiler” alanına girin",
      COLUMN_NOT_IMPORTED_UNPAID_TIME:
        "“{header}” ücretten düşülmüyor. Ücret bu süreyi hâlâ içeriyorsa bordroda daha düşük ücret yazın",
      COLUMN_NOT_IMPORTED_HOLIDAY:
        "“{text}” aktarılmıyor ({header}). Dosyada bu izin için saat varsa diğerleriyle birlikte ödenir. Yalnızca yoksa iznin saatlerini bordroda girin",
      COLUMN_NOT_IMPORTED_SICK:
        "“{text}” aktarılmıyor ({header}), bu yüzden yanındaki saatler çalışılmış gibi ödenir. Çalışılmadıysa bordroda saatleri azaltın. Hastalık ödeneği için hastalık iznini kaydedin",
      COLUMN_NOT_IMPORTED_LEAVING:
        "“{text}” aktarılmıyor ({header}). İşten ayrılan kişi kaydında ayrılan olarak işaretlenir; HMRC'ye ancak o zaman bildirilir",
      COLUMN_NOT_IMPORTED_TIMES:
        "“{header}” sütununda saatler (10:00 gibi) var ama aktarılmıyor. O saatlerde çalışıldıysa dosyanın sütunlarında “Başlama saati” ve “Bitiş saati” seçin",
      COLUMN_NOT_IMPORTED_TIMES_REVIEW:
        "“{header}” sütununda saatler (10:00 gibi) var ama aktarılmadı. O saatlerde çalışıldıysa bu süreyi ödemeye ekleyin",
      HOURS_DIFFER: "{hours} saat aktarılıyor, ama dosyadaki toplam {other}",
      HOURS_DIFFER_CLOCK:
        "{hours} saat aktarılıyor, ama başlama, bitiş ve mola {other} ediyor. Molalar ücretli değilse saatleri düzeltin",
      HOURS_DIFFER_COLUMN: "{hours} saat aktarılıyor, ama “{header}” sütununda {other} yazıyor",
      HOURS_INCLUDED:
        "“{total}” sütununun “{header}” saatlerini de içerdiği varsayıldı; bu saatler bir kez ödenir. İçermiyorsa dosyanın sütunlarında belirtin",
      HOURS_NOT_INCLUDED:
        "Bu saatler “{total}” sütunundan fazla, yani onun içinde olamaz. Dosyanın sütunlarında belirtin",
      HOURS_OLDER: "Dosyada “{text}” yazıyor. Bu saatlerin daha önce ödenmediğini kontrol edin",
      HOURS_OLDER_PERIOD:
        "Dosyada “{text}” yazıyor, ama saatler {start} – {end} dönemi için ödeniyor. Doğru dosya mı, bütün haftalar var mı?",
      AMOUNT_UNCLEAR:
        "“{header}” sterlin olarak ücrete eklenir. Adet ya da kesintiyse “Aktarılmasın” seçin ve tutarı bordroda girin",
      AMOUNT_UNCLEAR_EXPENSES:
        "“{header}” tutarından primde olduğu gibi vergi kesilir. Geri ödenen masraflarsa “Aktarılmasın” seçin ve bordronun “Masraf ve kesintiler” bölümünde “Vergi ve NI dışı ödemeler” alanına girin",
      AMOUNT_UNCLEAR_TAKEN_OFF:
        "“{header}” ücretten düşülmesi gerekirken prim gibi ödenir. “Aktarılmasın” seçin ve tutarı bordronun “Masraf ve kesintiler” bölümünde “Net ücretten kesintiler” alanına girin",
      AMOUNT_UNCLEAR_HOURS:
        "“{header}” aynı türdeki saatlerin ücretine eklenir. O saatlerin ücretiyse iki sütundan yalnızca birini aktarın",
      AMOUNT_UNCLEAR_RATE:
        "“{header}” kullanılmıyor: hangi saatler için? Dosyada o saatlerin sütunu gibi, hepsi içinse “Rate” olarak adlandırın",
      AMOUNT_UNCLEAR_TRONC:
        "“{header}” tutarından primde olduğu gibi NI kesilir. Troncmaster'ın dağıttığı paradan NI kesilmez; o para bu bordroda ödenemez",
      NOTES: "Dosyadaki not: {notes}",
      OTHER_TABLE:
        "Burada başka bir tablo başlıyor ({headings}) ve satırları aktarılmıyor. Ayrı bir dosya olarak aktarın ya da bordroda girin",
      HOURS_OR_MONEY:
        "“{header}” sütunundaki sayılar saat olarak ödenir. Sterlin ise sütunu tutar olarak aktarın. Gün gibi başka bir şeyse “Aktarılmasın” seçin ve ücreti bordroda girin",
      HOURS_IN_SALARY:
        "Bu {hours} saat maaşın içindedir. Ek saatler yalnızca fazla mesai olarak ödenir",
      SALARY_NOT_ADDED:
        "Maaş eklenmiyor. Bu ödeme gününde ödenecekse bu kişiyi bordroda işaretleyin",
      HOURS_OR_MONEY_SUM:
        "“{header}” günlerin toplamı olduğu için aynı saatler iki kez ödenir. Bu sütun için “Aktarılmasın” seçin",
      HOURS_OR_MONEY_EXTRA:
        "“{header}” saatleri olağan ücretle ödenir. Bu saatler için ek ücret varsa bordroda girin",
      HOURS_OR_MONEY_TIME:
        "“{header}” sütunundaki saatler tüm çalışma döneminin saati olarak ödenir. Değilse doğru saati bordroda girin",
      PAY_DIFFERS:
        "Dosyada “{header}” {file}, ama saatlerin ücreti {pay} ve bu tutar ödenir. Saat ücretini kontrol edin ya da eksik kalanı bordroda girin",
      PAY_DIFFERS_PAID: "Kayıttaki {pay} değil, dosyadaki “{header}” ({file}) ödenir",
      PAY_DIFFERS_RISE:
        "Dosyada “{header}” {file}, ama çalışanın kaydına göre {pay}. Yeni maaşı ödemek için “Dosyadaki ücretlerle öde” kutusunu işaretleyin",
      PAY_DIFFERS_SALARY:
        "Dosyada “{header}” {file}, ama çalışanın kaydına göre {pay}. Dosya doğruysa tutarı bordroya yazın. Kalıcıysa kaydı değiştirin",
      OTHER_PAY: "dosyada {file}, kayıtta {record}",
      OTHER_PAY_ADVICE:
        "Dosyada başka bir maaş ya da saat ücreti var, ama kayıttaki ödenir. Dosya doğruysa tutarı bordroya yazın. Kalıcıysa kaydı değiştirin",
      PAY_LEFT_OUT: "“{kind}” ({amount})",
      PAY_LEFT_OUT_HOURS: "“{kind}” ({hours} saat)",
      PAY_LEFT_OUT_ADVICE:
        "Dosyada ödenmeyen tutarlar var. Ödenmeleri gerekiyorsa çalışan için girin",
      KIND_UNCLEAR:
        "“{header}” saatleri normal saat olarak ödenir. Yanlışsa dosyanın sütunlarında türünü seçin",
      SICK_NO_ABSENCE: "Hasta ({days}), ancak hastalık izni kaydı yok",
      SICK_NO_ABSENCE_PAID:
        "Hasta ({days}), ancak bu sürenin {hours} saati çalışılmış gibi ödenir. Çalışılmadıysa hastalık iznini ekleyin: bu saatler o zaman ödenmez",
      SICK_NO_ABSENCE_PAID_REVIEW:
        "Hasta ({days}), ancak bu sürenin {hours} saati çalışılmış gibi ödenir. Çalışılmadıysa saatleri azaltın ve hastalık iznini kaydedin",
      SICK_NO_DATES:
        "Hasta, ancak tarihler aktarılmıyor. Hastalık ödeneği için hastalık iznini ekleyin",
      SICK_NO_DATES_REVIEW:
        "Hasta, ancak tarihler aktarılmıyor. Hastalık ödeneği için “Kalem ekle”, sonra “Hastalık ödeneği (SSP)” seçin",
      ROLLED_UP_HOLIDAY:
        "%{statRolledUpHoliday} oranında ücrete dahil izin ücreti (rolled-up) eklenir",
      HOLIDAY_ROLLED_UP: "Yıllık izin ücreti ücrete dahil olduğu halde izin saati var",
      HOURS_BAND_HINT: "Kayıtta saat bandı yok; haftada {hours} saat {band} bandına girer",
      HOLIDAY_RATE: "52 haftalık ortalama, 52 haftanın {weeksUsed} haftasına dayanıyor",
      HOLIDAY_RATE_CHECK:
        "İzin saati {used} ile ödenecek; 52 haftalık ortalama ise daha yüksek: {rate}",
      HOLIDAY_RATE_PAID: "Yıllık izin, 52 haftalık ortalama saat ücretiyle ödenir: {rate}",
      BELOW_NMW: "Bu saatlerin toplam ücreti {short} eksik: asgari ücret saatlik {rate}",
      BELOW_NMW_FILE_RATES:
        "Dosyadaki ücretlerle bu saatlerin toplam ücreti {short} eksik: asgari ücret saatlik {rate}",
      BELOW_NMW_SALARIED:
        "Bu saatlerin toplamı için maaş {short} eksik: asgari ücret saatlik {rate}",
      NMW_RATES_MISSING: "Asgari ücret kontrol edilmedi: bu dönem için oran yok",
      NMW_NOT_CHECKED: "Asgari ücret kontrol edilmedi: {reason}",
      DOB_MISSING: "Doğum tarihi olmadığı için en yüksek asgari ücret kullanıldı",
      EMPLOYEE_CHANGED: "Kayıt önizlemeden sonra değişti. Saatleri yeniden aktarın",
      EMPLOYEE_NOT_FOUND: "Çalışan artık yok",
      NOT_APPLICABLE: "Saatlerde hata var",
      NO_HOURS: "Ödenecek bir şey yok",
      NOT_TICKED: "Şimdi ödemek için çalışan listesinde işaretleyin",
      NOT_SELECTABLE: "Bu şirketin ödeme yapabileceği kişiler arasında değil",
      NOT_SELECTABLE_WHY: "Bordroya eklenemez: {why}",
    },
    errors: {
      generic: "İşlem yapılamadı. Lütfen yeniden deneyin.",
      TIMESHEET_TOO_LARGE: "Dosya 30 MB'tan büyük.",
      TIMESHEET_TOO_MANY_FILES:
        "Kısa sürede çok fazla dosya gönderildi. {time} itibarıyla devam edebilirsiniz.",
      TIMESHEET_TYPE: "CSV, XLSX ya da JSON dosyası seçin.",
      TIMESHEET_ENCRYPTED: "Çalışma kitabı şifreli. Şifresiz bir kopya kaydedin.",
      TIMESHEET_LIMIT: "Dosyada çok fazla satır ya da sütun var. Daha küçük dosyalara bölün.",
      TIMESHEET_PARSE: "Dosya okunamıyor.",
      TIMESHEET_PARSE_TIMEOUT: "Dosyanın okunması çok uzun sürdü. Daha küçük bir dosya deneyin.",
      TIMESHEET_EMPTY: "Dosyada satır yok.",
      TIMESHEET_NO_FILE: "Bir dosya seçin.",
      TIMESHEET_UPLOAD_INVALID: "Yükleme eksik ulaştı. Yeniden deneyin.",
      TIMESHEET_PAYDATE_INVALID: "Ödeme tarihi geçersiz.",
      TIMESHEET_FREQ_INVALID: "Bu ödeme sıklığı için saat aktarılamaz.",
      TIMESHEET_PERIOD_INVALID: "Bitişi başlangıcından sonra olan bir çalışma dönemi girin.",
      TIMESHEET_PERIOD_LENGTH:
        "Çalışma dönemi tam bir ödeme dönemi uzunluğunda olmalı. Aylık ödemede bu bütün bir aydır, örneğin ayın 26'sından sonraki ayın 25'ine kadar.",
      TIMESHEET_MAPPING_INVALID: "Sütun eşlemesi eksik.",
      TIMESHEET_MAPPING_NAME: "En çok 60 karakterlik bir ad girin.",
      TIMESHEET_MAPPING_NAME_TAKEN: "Bu ad başka bir eşlemede kullanılıyor.",
      TIMESHEET_MAPPING_NOT_FOUND: "Bu eşleme artık yok.",
      TIMESHEET_IMPORT_NOT_FOUND: "Bu aktarım artık yok. Dosyayı yeniden yükleyin.",
      TIMESHEET_IMPORT_STATE:
        "Bu aktarım kullanılmış ya da değiştirilmiş. Dosyayı yeniden yükleyin.",
    },
    settings: {
      title: "Kayıtlı puantaj eşlemeleri",
      description: "Aynı başlıklara sahip dosyalar kayıtlı eşlemeyle aktarılır.",
      none: "Henüz kayıtlı eşleme yok",
      name: "Ad",
      lastUsed: "Son kullanım",
      rename: "Yeniden adlandır",
    },
    history: {
      title: "Önceki 52 haftanın ücretleri",
      description:
        "Yıllık izin ücreti, ücret ödenen son 52 haftaya dayanır. Bu haftaların bir kısmını başka yazılım ödediyse onları bir kez aktarın.",
      template: "Şablonu indir",
      label: "Haftalık ücret dosyası",
      types: "Haftalık ücretler, CSV, en çok 2 MB",
      counts: "{weeks} hafta · {employees} çalışan",
      hasErrors: "{n} satırda sorun var. Dosyayı düzeltip yeniden seçin.",
      line: "Satır {line}",
      save: "{n} haftayı kaydet",
      saved: "{employees} çalışan için {weeks} hafta kaydedildi",
      errors: {
        generic: "Dosya kontrol edilemedi ya da kaydedilemedi. Lütfen yeniden deneyin.",
        HOLIDAY_HISTORY_TOO_LARGE: "Dosya 2 MB'tan büyük.",
        HOLIDAY_HISTORY_EMPTY: "Dosyada hafta yok.",
        HOLIDAY_HISTORY_TOO_MANY_ROWS: "Dosyada 60,000'den fazla satır var.",
        HOLIDAY_HISTORY_PARSE: "Dosya CSV olarak okunamıyor.",
        HOLIDAY_HISTORY_COLUMNS:
          "Dosyada Payroll ID ya da NINO, Week starting, Hours ve Pay sütunları olmalı.",
        HOLIDAY_HISTORY_INVALID: "Bazı satırlarda sorun olduğu için hiçbir şey kaydedilmedi.",
      },
      rowErrors: {
        HOLIDAY_HISTORY_ID_AMBIGUOUS: "bu bordro numarası iki çalışanda var",
        HOLIDAY_HISTORY_NINO_AMBIGUOUS: "bu NI numarası iki çalışanda var",
        HOLIDAY_HISTORY_ID_NINO: "bordro ve NI numarası farklı kişilere ait",
        HOLIDAY_HISTORY_NO_EMPLOYEE: "bu bordro ya da NI numarasına sahip çalışan yok",
        HOLIDAY_HISTORY_NO_KEY: "bordro ya da NI numarası gerekli",
        HOLIDAY_HISTORY_DATE: "haftanın ilk günü geçerli bir tarih değil",
        HOLIDAY_HISTORY_NOT_SUNDAY: "hafta pazar günü başlamalı",
        HOLIDAY_HISTORY_DATE_RANGE: "hafta geçmişte ve en çok 106 hafta önce olmalı",
        HOLIDAY_HISTORY_NUMBER: "saat ve ücret en çok iki ondalıklı sayı olmalı",
        HOLIDAY_HISTORY_NO_HOURS: "ücret var, ancak saat yok",
        HOLIDAY_HISTORY_EXCLUDED: "Excluded boş, “sick” ya da “statutory” olmalı",
        HOLIDAY_HISTORY_DUPLICATE: "bu çalışanın haftası dosyada iki kez geçiyor",
      },
    },
  },
};

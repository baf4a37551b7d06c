import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  "timesheetImport": {
    "title": "Saatleri içe aktar",
    "forPayday": "{date} tarihli bordro için",
    "stages": {
      "file": "Dosya",
      "mapping": "Sütunlar",
      "preview": "Önizleme",
      "applied": "Sonuç"
    },
    "inColumn": "“{column}” sütunu",
    "worksAt": "bu kişi {company} şirketinde kayıtlı",
    "fixedByFileRates": "dosyadaki ücretler yeterli olur",
    "file": {
      "freq": "Ödeme frekansı",
      "period": "Saatlerin ait olduğu dönem",
      "thisPeriod": "Bu ödeme dönemi",
      "previousPeriod": "Önceki ödeme dönemi",
      "label": "Puantaj dosyası",
      "types": "CSV, XLSX ya da JSON puantaj dosyası, en çok 30 MB",
      "reading": "Dosya okunuyor…",
      "sampleSummary": "Örnek: çalışan başına bir satır",
      "sampleShift": "Örnek: vardiya başına bir satır"
    },
    "phone": {
      "name": "Telefon uygulamasından gelen saatler",
      "text": "İşveren {start} – {end} için {count} çalışanın saatini girdi.",
      "review": "İncele",
      "failed": "Telefon uygulamasından gelen saatlere bakılamadı."
    },
    "applied": {
      "selected": "{count} çalışan bordroya eklendi",
      "rates": "{count} saat ücreti çalışan kayıtlarına kaydedildi.",
      "skipped": "Dahil edilmeyenler"
    },
    "howTo": {
      "title": "Saatler başka yazılımdan nasıl alınır",
      "quorvex": {
        "name": "Hesap tablosu",
        "text": "İki örnekten birini başlıklarını değiştirmeden doldurun. Sütunlar tanınır; çalışanlar bordro ya da NI numarasıyla eşleştirilir."
      },
      "deputy": {
        "name": "Deputy",
        "text": "Onaylı puantajları CSV olarak dışa aktarın; her çalışanın dışa aktarma kodu bordro numarası olmalı. “Vardiya başına bir satır”ı seçip kodu, tarihi ve saati elle eşleyin."
      },
      "rotacloud": {
        "name": "RotaCloud",
        "text": "Dönemin puantajını bordro numaralarıyla CSV olarak dışa aktarın. Bordro numarasını ve her saat sütununu elle eşleyip eşlemeyi kaydedin."
      },
      "planday": {
        "name": "Planday",
        "text": "Bordro raporunu CSV ya da XLSX olarak dışa aktarın. “Ödeme kalemi başına bir satır”ı seçin; maaş kimliğini bordro numarasına, maaş kodunu ödeme koduna eşleyip her kodun türünü belirtin."
      },
      "brightpay": {
        "name": "BrightPay",
        "text": "Bu program için hazırlanan saatlik ödeme CSV dosyasını kullanın. Sütunları tanınır; devam etmeden önce kontrol edin."
      },
      "sage": {
        "name": "Sage",
        "text": "Başlık satırı olan ödeme puantaj dosyasını kullanın. “Ödeme kalemi başına bir satır”ı seçip çalışan referansını, ödeme referansını, saati ve ücreti elle eşleyin."
      }
    },
    "mapping": {
      "run": "Saatleri kontrol et",
      "beta": "Bu düzen deneme amaçlı tanınıyor. Her sütunu kontrol edin.",
      "start": "Çalışma başlangıcı",
      "end": "Çalışma bitişi",
      "dateRequired": "Tarihi girin.",
      "saveAs": "Bu eşlemeyi şu adla kaydet",
      "saveAsHint": "İsteğe bağlı: sonraki sefer bu adım atlanır",
      "sheet": "Çalışma sayfası",
      "layout": "Düzen",
      "layouts": {
        "shift": "Vardiya başına bir satır",
        "lines": "Ödeme kalemi başına bir satır",
        "summary": "Çalışan başına bir satır"
      },
      "dateFormat": "Tarih biçimi",
      "hoursFormat": "Saat biçimi",
      "hoursFormats": {
        "decimal": "Ondalık (7.5)",
        "hhmm": "Saat ve dakika (7:30)",
        "minutes": "Dakika (450)"
      },
      "decimal": "Ondalık ayracı",
      "decimals": {
        "dot": "Nokta",
        "comma": "Virgül"
      },
      "column": "Dosyadaki sütun",
      "sample": "İlk değerler",
      "target": "Aktarılacağı alan",
      "kind": "Tür",
      "multiplier": "Çarpan",
      "payCodes": "Ödeme kodları",
      "payCodeRows": "{n} satır",
      "targets": {
        "payrollId": "Bordro numarası",
        "nino": "NI numarası",
        "displayName": "Ad",
        "date": "Tarih",
        "periodStart": "Dönem başı",
        "periodEnd": "Dönem sonu",
        "start": "Başlama saati",
        "end": "Bitiş saati",
        "breakMinutes": "Mola (dakika)",
        "hours": "Saat",
        "payCode": "Ödeme kodu",
        "rate": "Saat ücreti",
        "multiplier": "Çarpan",
        "amount": "Tutar",
        "flag": "Evet/hayır işareti",
        "ignore": "Aktarma"
      },
      "kinds": {
        "normal": "Normal",
        "overtime": "Fazla mesai",
        "holiday": "Tatil",
        "sick": "Hastalık",
        "bonus": "Prim",
        "commission": "Komisyon",
        "ignore": "Aktarma"
      },
      "problems": {
        "MAPPING_INVALID": "Eşleme okunamıyor",
        "MAPPING_LAYOUT": "Düzen bu sütunlara uymuyor",
        "MAPPING_DATE_FORMAT": "Bir tarih biçimi seçin",
        "MAPPING_HOURS_FORMAT": "Bir saat biçimi seçin",
        "MAPPING_DECIMAL": "Bir ondalık ayracı seçin",
        "MAPPING_HEADER_ROW": "Başlıklar ilk 20 satırda olmalı",
        "MAPPING_COLUMNS": "En az bir sütunu eşleyin",
        "MAPPING_SOURCE": "Eşlenen bir sütun dosyada yok",
        "MAPPING_TARGET": "Bir sütunun hedefi bilinmiyor",
        "MAPPING_KIND": "Bir sütunun türü bilinmiyor",
        "MAPPING_FLAG": "Bir evet/hayır sütununun anlamı bilinmiyor",
        "MAPPING_MULTIPLIER": "Çarpanları 1.5 gibi bir sayı ya da 4/3 gibi bir kesir olarak girin",
        "MAPPING_SLOT": "Bir sütun grubu geçersiz",
        "MAPPING_DUPLICATE_TARGET": "İki sütun aynı alana aktarılıyor",
        "MAPPING_NO_KEY": "Bordro ya da NI numarasının bulunduğu sütunu seçin",
        "MAPPING_NO_DATE": "Vardiya tarihinin bulunduğu sütunu seçin",
        "MAPPING_NO_HOURS": "Saat, başlama ve bitiş saati ya da tutar içeren bir sütun seçin",
        "MAPPING_PAY_CODES": "Her ödeme koduna bir tür verin"
      }
    },
    "preview": {
      "applicable": "Hazır çalışan",
      "rows": "Okunan satır",
      "unmatched": "Eşleşmeyen satır",
      "errors": "Hata",
      "tooMany": "Bir bordroda en çok {max} çalışan olabilir. Kalanları ikinci bir bordroda ödeyin.",
      "employee": "Çalışan",
      "employees": "Çalışanlar",
      "notes": "Notlar",
      "row": "Satır",
      "none": "Hiçbir satır bir çalışanla eşleşmedi",
      "onlyBlocked": "Yalnızca hatalı çalışanları göster",
      "noneBlocked": "Hatası olan çalışan yok",
      "errorRows": "Hatalı olduğu için alınmayan satırlar",
      "unmatchedRows": "Hiçbir çalışanla eşleşmeyen satırlar",
      "useFileRates": "Dosyadaki ücretlerle öde",
      "saveRates": "Bu ücretleri çalışan kayıtlarına kaydet",
      "useHolidayRates": "Tatili 52 haftalık ortalamayla öde",
      "override": "Neden belirt",
      "addAbsence": "Devamsızlığı ekle",
      "report": "Sorunları indir",
      "apply": "Bordroya ekle"
    },
    "override": {
      "title": "Asgari ücretin altında ödeme",
      "text": "{name}, saatlik {rate} olan asgari ücretten ({band}) {short} daha az alacak. Bu yalnızca birkaç durumda yasaldır. Nedeniniz denetim kaydında saklanır.",
      "reason": "Neden",
      "reasons": {
        "ACCOMMODATION_OFFSET": "Konaklama mahsubu",
        "FAMILY_WORKER": "İşverenle yaşayan aile üyesi",
        "OTHER": "Başka bir neden"
      },
      "note": "Açıklama",
      "noteHint": "10 ile 500 karakter arası",
      "save": "Nedeni kaydet"
    },
    "nmwReasons": {
      "OFF_PAYROLL": "off-payroll çalışan",
      "PENSION_PAYEE": "emekli aylığı alıyor",
      "DIRECTOR_NO_CONTRACT": "sözleşmesiz direktör",
      "UNDER_16": "16 yaşından küçük",
      "NO_RATES": "bu dönem için oran yok"
    },
    "issues": {
      "UNMATCHED": "Bu bordro ya da NI numarasına sahip çalışan yok",
      "ID_AMBIGUOUS": "Bu bordro numarası iki çalışanda var",
      "NINO_AMBIGUOUS": "Bu NI numarası iki çalışanda var",
      "ID_NINO_CONFLICT": "Bordro ve NI numarası farklı kişilere ait",
      "ID_INVALID": "Bordro numarası okunamıyor",
      "NINO_INVALID": "NI numarası geçersiz",
      "VALUE_INVALID": "Bir sayı okunamıyor",
      "HOURS_INVALID": "Saat okunamıyor",
      "HOURS_MISSING": "Saat eksik",
      "HOURS_IMPOSSIBLE": "{hours} saat mümkün değil",
      "NEGATIVE_HOURS": "Eksi değerler aktarılamaz",
      "AMOUNT_MISSING": "Tutar eksik",
      "MULTIPLIER_INVALID": "Çarpan okunamıyor",
      "MULTIPLIER_MISSING": "Fazla mesainin çarpanı yok",
      "DATE_INVALID": "Tarih okunamıyor",
      "DATE_MISSING": "Tarih eksik",
      "TIME_INVALID": "Saat bilgisi okunamıyor",
      "TIME_MISSING": "Başlama ya da bitiş saati eksik",
      "OUTSIDE_PERIOD": "Tarihler çalışma döneminin dışında",
      "PAY_CODE_UNKNOWN": "“{payCode}” ödeme kodunun türü yok; geri dönüp tür seçin",
      "PAYMENT_NOT_TAXED": "Vergi ya da NI dışı ödeme aktarılamaz",
      "ROW_TOO_LONG": "Satırda dosyanın sütunlarından fazla hücre var",
      "ROWS_LEFT_OUT": "Hata nedeniyle alınmayan satır: {rows}",
      "TOO_MANY_LINES": "{max} adetten fazla farklı ödeme satırı",
      "DAY_OVER_24_HOURS": "{days} tarihinde 24 saatten fazla",
      "EMPLOYEE_LEFT": "{leftOn} tarihinde ayrıldı",
      "OPEN_PAYROLL": "Bu dönemde zaten bordrosu var",
      "RATE_DIFFERS": "Dosyadaki ücret {file}, kayıttaki {record}",
      "NO_RATE": "Bu saatler için saat ücreti yok ({kind})",
      "BONUS_EQUALS_PAY": "{amount} tutarındaki prim, saatlerin ücretine eşit. Sütun doğru eşlendi mi?",
      "SICK_NO_ABSENCE": "{days} tarihinde hasta, ancak devamsızlık kaydı yok",
      "SICK_NO_DATES": "Tarihsiz hastalık saati: SSP için devamsızlığı kaydedin",
      "ROLLED_UP_HOLIDAY": "%12,07 oranında tatil payı eklenir",
      "HOLIDAY_ROLLED_UP": "Tatil ücreti ücrete dahil olduğu halde tatil saati var",
      "HOURS_BAND_HINT": "Kayıtta saat bandı yok; haftada {hours} saat {band} bandına girer",
      "HOLIDAY_RATE": "52 haftalık tatil ücreti: {rate} ({weeksUsed} haftadan)",
      "HOLIDAY_RATE_CHECK": "Tatil {used} ile ödenecek; bu, 52 haftalık {rate} ücretinin altında",
      "HOLIDAY_RATE_PAID": "Tatil, 52 haftalık {rate} ücretiyle ödenir",
      "BELOW_NMW": "Saatlik {rate} asgari ücretin {short} altında",
      "BELOW_NMW_FILE_RATES": "Dosyadaki ücretlerle saatlik {rate} asgari ücretin {short} altında",
      "BELOW_NMW_SALARIED": "Bu saatler için maaş, saatlik {rate} asgari ücretin {short} altında",
      "NMW_RATES_MISSING": "Asgari ücret kontrol edilmedi: bu dönem için oran yok",
      "NMW_NOT_CHECKED": "Asgari ücret kontrol edilmedi: {reason}",
      "DOB_MISSING": "Doğum tarihi olmadığı için en yüksek asgari ücret kullanıldı",
      "EMPLOYEE_CHANGED": "Kayıt önizlemeden sonra değişti. Saatleri yeniden aktarın",
      "EMPLOYEE_NOT_FOUND": "Çalışan artık yok",
      "NOT_APPLICABLE": "Saatlerde hata var",
      "NO_HOURS": "Ödenecek bir şey yok",
      "NOT_SELECTABLE": "Bu ödeme tarihinde normal ödeme yapılamaz"
    },
    "errors": {
      "generic": "İşlem yapılamadı. Lütfen yeniden deneyin.",
      "TIMESHEET_TOO_LARGE": "Dosya 30 MB'tan büyük.",
      "TIMESHEET_TYPE": "CSV, XLSX ya da JSON dosyası seçin.",
      "TIMESHEET_ENCRYPTED": "Çalışma kitabı parolalı. Parolasız bir kopya kaydedin.",
      "TIMESHEET_LIMIT": "Dosyada çok fazla satır ya da sütun var. Daha küçük dosyalara bölün.",
      "TIMESHEET_PARSE": "Dosya okunamıyor.",
      "TIMESHEET_PARSE_TIMEOUT": "Dosyanın okunması çok uzun sürdü. Daha küçük bir dosya deneyin.",
      "TIMESHEET_EMPTY": "Dosyada satır yok.",
      "TIMESHEET_NO_FILE": "Bir dosya seçin.",
      "TIMESHEET_UPLOAD_INVALID": "Yükleme eksik ulaştı. Yeniden deneyin.",
      "TIMESHEET_PAYDATE_INVALID": "Ödeme tarihi geçersiz.",
      "TIMESHEET_FREQ_INVALID": "Bu ödeme frekansı için saat aktarılamaz.",
      "TIMESHEET_PERIOD_INVALID": "Bitişi başlangıcından sonra olan bir çalışma dönemi girin.",
      "TIMESHEET_PERIOD_LENGTH": "Çalışma dönemi tam bir ödeme dönemi uzunluğunda olmalı.",
      "TIMESHEET_MAPPING_INVALID": "Sütun eşlemesi eksik.",
      "TIMESHEET_MAPPING_NAME": "En çok 60 karakterlik bir ad girin.",
      "TIMESHEET_MAPPING_NAME_TAKEN": "Bu ad başka bir eşlemede kullanılıyor.",
      "TIMESHEET_MAPPING_NOT_FOUND": "Bu eşleme artık yok.",
      "TIMESHEET_IMPORT_NOT_FOUND": "Bu aktarım artık yok. Dosyayı yeniden yükleyin.",
      "TIMESHEET_IMPORT_STATE": "Bu aktarım kullanılmış ya da değiştirilmiş. Dosyayı yeniden yükleyin."
    },
    "settings": {
      "title": "Kayıtlı puantaj eşlemeleri",
      "description": "Aynı başlıklara sahip dosyalar kayıtlı eşlemeyle aktarılır.",
      "none": "Henüz kayıtlı eşleme yok",
      "name": "Ad",
      "lastUsed": "Son kullanım",
      "rename": "Yeniden adlandır"
    },
    "history": {
      "title": "Önceki 52 haftanın ücretleri",
      "description": "Tatil ücreti, ücret ödenen son 52 haftaya dayanır. Bu haftaların bir kısmını başka yazılım ödediyse onları bir kez aktarın.",
      "template": "Şablonu indir",
      "label": "Haftalık ücret dosyası",
      "types": "Haftalık ücretler, CSV, en çok 2 MB",
      "counts": "{weeks} hafta · {employees} çalışan",
      "hasErrors": "{n} satırda sorun var. Dosyayı düzeltip yeniden seçin.",
      "line": "Satır {line}",
      "save": "{n} haftayı kaydet",
      "saved": "{employees} çalışan için {weeks} hafta kaydedildi",
      "errors": {
        "generic": "Dosya kontrol edilemedi ya da kaydedilemedi. Lütfen yeniden deneyin.",
        "HOLIDAY_HISTORY_TOO_LARGE": "Dosya 2 MB'tan büyük.",
        "HOLIDAY_HISTORY_EMPTY": "Dosyada hafta yok.",
        "HOLIDAY_HISTORY_TOO_MANY_ROWS": "Dosyada 60.000'den fazla satır var.",
        "HOLIDAY_HISTORY_PARSE": "Dosya CSV olarak okunamıyor.",
        "HOLIDAY_HISTORY_COLUMNS": "Dosyada Payroll ID ya da NINO, Week starting, Hours ve Pay sütunları olmalı.",
        "HOLIDAY_HISTORY_INVALID": "Bazı satırlarda sorun olduğu için hiçbir şey kaydedilmedi."
      },
      "rowErrors": {
        "HOLIDAY_HISTORY_ID_AMBIGUOUS": "bu bordro numarası iki çalışanda var",
        "HOLIDAY_HISTORY_NINO_AMBIGUOUS": "bu NI numarası iki çalışanda var",
        "HOLIDAY_HISTORY_ID_NINO": "bordro ve NI numarası farklı kişilere ait",
        "HOLIDAY_HISTORY_NO_EMPLOYEE": "bu bordro ya da NI numarasına sahip çalışan yok",
        "HOLIDAY_HISTORY_NO_KEY": "bordro ya da NI numarası gerekli",
        "HOLIDAY_HISTORY_DATE": "haftanın ilk günü geçerli bir tarih değil",
        "HOLIDAY_HISTORY_NOT_SUNDAY": "hafta pazar günü başlamalı",
        "HOLIDAY_HISTORY_DATE_RANGE": "hafta geçmişte ve en çok 106 hafta önce olmalı",
        "HOLIDAY_HISTORY_NUMBER": "saat ve ücret en çok iki ondalıklı sayı olmalı",
        "HOLIDAY_HISTORY_NO_HOURS": "ücret var, ancak saat yok",
        "HOLIDAY_HISTORY_EXCLUDED": "Excluded boş, “sick” ya da “statutory” olmalı",
        "HOLIDAY_HISTORY_DUPLICATE": "bu çalışanın haftası dosyada iki kez geçiyor"
      }
    }
  },
  "frequency": {
    "W1": "Haftalık",
    "W2": "İki haftalık",
    "W4": "Dört haftalık",
    "M1": "Aylık",
    "M3": "Üç aylık",
    "M6": "Altı aylık",
    "MA": "Yıllık",
    "IR": "Düzensiz",
    "IO": "Tek seferlik"
  }
};

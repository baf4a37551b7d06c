import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
 "payroll": {
  "title": "Bordro",
  "company": "Şirket",
  "eps": "EPS",
  "pensions": "Emeklilik katkıları",
  "newRun": "Yeni bordro",
  "firstRun": "İlk bordroyu başlat",
  "payslips": "Maaş bordroları",
  "actions": "İşlemler",
  "runs": {
   "title": "Bordrolar",
   "taxYear": "Vergi yılı",
   "month": "Vergi ayı",
   "all": "Tümü",
   "monthChip": "A{n}",
   "noRuns": "Bu vergi ayında bordro yok",
   "count": "Bordro sayısı",
   "payDate": "Ödeme tarihi",
   "employees": "Çalışanlar",
   "gross": "Brüt ücret",
   "net": "Net ücret",
   "employerCost": "İşveren maliyeti",
   "hmrc": "HMRC'ye ödenecek",
   "fps": "FPS",
   "open": "Bordroyu aç",
   "actionsOf": "{date} bordrosu için işlemler",
   "noneHere": "Bu dönemde bordro yok",
   "empty": "Henüz bordro yok",
   "emptyText": "Bordro herkesin ücretini hesaplar, maaş bordrolarını hazırlar ve HMRC'ye bildirir."
  },
  "records": {
   "employee": "Çalışan",
   "gross": "Brüt",
   "tax": "Vergi",
   "ni": "NI",
   "pension": "Emeklilik",
   "net": "Net",
   "actionsOf": "Maaş bordrosu işlemleri: {name}",
   "ofRun": "{date} bordrosu",
   "showAll": "Tümünü göster",
   "empty": "Henüz maaş bordrosu yok",
   "emptyText": "Bordrodaki her ödeme için bir maaş bordrosu oluşur."
  },
  "card": {
   "title": "Çalışan hakkında",
   "position": "Görev",
   "email": "E-posta",
   "phone": "Telefon",
   "location": "Konum",
   "salary": "Maaş ya da saat ücreti",
   "joined": "İşe başlama",
   "left": "Ayrıldı",
   "inactive": "Pasif"
  }
 },
 "banner": {
  "label": "HMRC'ye ulaşmamış bordrolar",
  "title": "{count} bordro henüz HMRC'ye ulaşmadı",
  "loadFailed": "Tüm bordroların HMRC'ye ulaşıp ulaşmadığı denetlenemedi.",
  "inFlight": "{count} bordro HMRC'nin yanıtını bekliyor. Sayfa kendiliğinden güncellenir.",
  "paid": "{date} ödemesi",
  "net": "{amount} net",
  "employees": "{count} çalışan",
  "employeeCount": "{count} çalışan",
  "andMore": "ve {count} kişi daha",
  "recheck": "Yeniden kontrol et",
  "send": "HMRC'ye Gönder",
  "more": "Diğer işlemler",
  "editEmployee": "Çalışan düzenle",
  "waiting": "HMRC'nin yanıtı bekleniyor…",
  "answerLater": "HMRC henüz yanıt vermedi. Yanıt burada görünecek; bordroyu tekrar göndermeyin.",
  "valid": "FPS doğrulandı — gönderilmeye hazır.",
  "stillIssues": "Yeniden kontrol edildi — düzeltilmesi gereken noktalar var.",
  "recheckFailed": "Kontrol başarısız",
  "unreadable": "Çalıştırma okunamadı",
  "submitted": "HMRC'ye gönderildi; yanıt bekleniyor…",
  "accepted": "HMRC gönderimi kabul etti.",
  "rejected": "HMRC reddetti: {error}",
  "rejectedTitle": "HMRC bu bordroyu reddetti",
  "rejectedText": "Kayıtları düzeltin, bordroyu yeniden kontrol edip gönderin. Bunu sonraki bordrodan önce yapın: o zamana kadar bu ödemeler sayılmaz.",
  "backToDraft": "Bordro gönderilmedi: son kontrolde sorun bulundu.",
  "notSent": "FPS HMRC'ye gönderilemedi. Tekrar gönderebilirsiniz.",
  "submitUnknown": "HMRC yanıtı alınamadı; gönderilmiş OLABİLİR. TEKRAR GÖNDERMEYİN.",
  "submitError": "Gönderim başarısız; batch tekrar \"hazır\".",
  "statusChanged": "Batch durumu değişti.",
  "notReady": "Batch hazır değil.",
  "submitFailed": "Gönderim başarısız",
  "actionFailed": "İşlem başarısız",
  "correction": "Bu bordro kapanmış bir vergi yılının farkını bildirir. Farkı ödeyen bordroyu HMRC kabul edince kendiliğinden gönderilir ve yalnız o bordroyla birlikte silinebilir.",
  "discard": "Bordroyu sil",
  "discardTitle": "Bu bordro silinsin mi?",
  "discardText": "{run}. Maaş bordroları silinir ve çalışanlara bu dönem için yeniden ödeme yapılabilir. Bu işlem geri alınamaz.",
  "discarded": "Taslak silindi",
  "discardFailed": "Taslak silinemedi",
  "stuck": {
   "open": "Kurtar",
   "title": "Takılı gönderimi kurtar",
   "text": "Bu FPS gönderilirken HMRC ile bağlantı koptu. Önce işverenin HMRC hesabından ulaşıp ulaşmadığına bakın.",
   "choice": "Ne yapılsın?",
   "resend": "Yeniden gönderime hazırla",
   "resendHint": "HMRC'ye zaten ulaştıysa ödemeler iki kez bildirilir.",
   "abandon": "Taslağa geri al",
   "abandonHint": "Hiçbir şey gönderilmez.",
   "notReceived": "HMRC'nin bu FPS'i almadığını kontrol ettim",
   "done": {
    "resend": "Bordro yeniden gönderilmeye hazır.",
    "abandon": "Bordro taslağa geri alındı."
   },
   "acknowledged": "HMRC bu gönderimi aldığını bildirdi; geri alınamaz ya da tekrar gönderilemez. Durumu kendiliğinden güncellenir.",
   "tooSoon": "Bu gönderim hâlâ işleniyor olabilir. Birkaç dakika bekleyip tekrar deneyin."
  }
 },
 "createPayrollModal": {
  "lateReasonDialog": {
   "title": "Neden geç bildiriliyor?",
   "description": "Ödeme günü geçti. Her ödeme için neden verilmezse HMRC ceza uygulayabilir.",
   "reason": "Neden",
   "forAll": "Herkes için neden",
   "mixed": "Farklı nedenler",
   "cancel": "İptal",
   "saveAndSend": "Kaydet ve gönder",
   "saveFailed": "Nedenler kaydedilemedi."
  }
 },
 "companySettingsModal": {
  "schemeCeased": {
   "finalChoice": {
    "saved": "Son gönderim seçimi kaydedildi",
    "changeFailed": "Son gönderim seçimi kaydedilemedi."
   }
  }
 },
 "companyTransfer": {
  "carried": {
   "markReviewed": "İncelendi olarak işaretle",
   "reviewedDone": "İncelendi olarak işaretlendi"
  },
  "errors": {
   "BATCH_CARRIED_REVIEW": "Bu bordroyu şirketin önceki temsilcisi hazırladı. Göndermeden önce inceleyin.",
   "TRANSFER_SERVER_ERROR": "İnceleme kaydedilemedi. Lütfen tekrar deneyin."
  }
 },
 "createPayrollPage": {
  "kpi": {
   "gross": "Brüt ücret",
   "net": "Net ücret",
   "hmrc": "HMRC'ye ödenecek"
  },
  "table": {
   "employee": "Çalışan",
   "gross": "Brüt",
   "tax": "Vergi",
   "niAmount": "NI",
   "pension": "Emeklilik",
   "loans": "Krediler",
   "net": "Net",
   "total": "Toplam"
  }
 },
 "payRun": {
  "title": "Bordro",
  "downloadPdf": "PDF indir",
  "makingPdf": "PDF hazırlanıyor",
  "pdfFailed": "PDF oluşturulamadı.",
  "share": {
   "title": "Paylaş",
   "preparing": "Özet hazırlanıyor",
   "moment": "Bu işlem biraz sürebilir.",
   "failed": "Özet hazırlanamadı.",
   "emailSubject": "Bordro özeti: {company}, {date}",
   "emailBody": "<p>Merhaba,</p><p>{company} için {date} tarihli bordronun özetini iletiyoruz.</p><p>Saygılarımızla,</p>"
  },
  "publish": {
   "title": "Telefon uygulamasındaki maaş bordroları",
   "published": "Yayımlandı",
   "publishedOn": "{date} tarihinde yayımlandı",
   "seen": "Çalışan gördü",
   "onHold": "Bekletiliyor",
   "onHoldUntil": "{date} tarihine kadar bekletiliyor",
   "notPublished": "Yayımlanmadı",
   "seenCount": "{total} kişiden {seen} kişi gördü",
   "publish": "Şimdi yayımla",
   "hold": "Ödeme gününe kadar beklet",
   "release": "Bekletmeyi kaldır",
   "notAcceptedHint": "Maaş bordroları HMRC bordroyu kabul ettikten sonra yayımlanabilir.",
   "failed": "Yayın durumu değiştirilemedi.",
   "done": {
    "publish": "Maaş bordroları yayımlandı",
    "hold": "Maaş bordroları ödeme gününe kadar bekletiliyor",
    "release": "Bekletme kaldırıldı"
   }
  },
  "pdf": {
   "heading": "Bordro özeti",
   "payeRef": "PAYE referansı",
   "period": "Dönem",
   "payDate": "Ödeme tarihi",
   "employees": "Çalışanlar",
   "fps": "FPS",
   "totalCost": "Toplam maliyet",
   "employeesTitle": "Çalışanlar",
   "employerTitle": "İşverene maliyeti",
   "employerNi": "İşveren NI",
   "employerPension": "İşveren emeklilik payı",
   "hmrcTitle": "HMRC'ye ödeme",
   "payeTax": "PAYE vergisi",
   "employeeNi": "Çalışan NI",
   "studentLoans": "Öğrenci ve lisansüstü kredileri",
   "employerMissing": "Bazı ödemelerde işveren tutarları yok; işveren toplamları gösterilemiyor.",
   "generatedOn": "Oluşturulma tarihi: {date}",
   "footer": "Gizli: kişisel ücret bilgisi içerir",
   "page": "Sayfa {page} / {pages}"
  }
 }
};

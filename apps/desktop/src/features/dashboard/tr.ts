import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  "dashboard": {
    "morning": "Günaydın",
    "afternoon": "İyi günler",
    "evening": "İyi akşamlar",
    "context": "{date} · {taxYear} vergi yılı"
  },
  "cards": {
    "companies": "Aktif şirketler",
    "inactive": "{number} pasif",
    "nextDeadline": "Sıradaki HMRC tarihi",
    "unread": "Okunmamış bildirimler",
    "seeBell": "Okumak için zili açın",
    "allRead": "Hepsi okundu"
  },
  "due": {
    "today": "Bugün",
    "inDays": "{count} gün sonra",
    "late": "{count} gün gecikti"
  },
  "pendingPayrolls": {
    "title": "Bekleyen bordrolar",
    "viewAll": "Tümünü gör",
    "empty": "Hazırlanmayı bekleyen bordro yok",
    "failed": "Bekleyen bordrolar yüklenemedi",
    "card": {
      "employees": "{count} çalışan",
      "due": "Son gün {date}",
      "role": {
        "team": "Ekip üyesi",
        "agent": "Acente",
        "employer": "İşveren"
      },
      "companyType": {
        "privateLimited": "Limited şirket",
        "soloTrader": "Şahıs işletmesi",
        "socialEnterprise": "Sosyal girişim",
        "partnership": "Ortaklık",
        "freelancer": "Serbest çalışan",
        "other": "Diğer"
      }
    }
  },
  "activityFlow": {
    "title": "Son etkinlikler",
    "failed": "Etkinlikler yüklenemedi",
    "older": "Daha eskileri göster",
    "system": "Quorvex",
    "payday": "Ödeme günü {date}",
    "payrollId": "Bordro no {id}",
    "taxMonth": "{month}. vergi ayı",
    "recipients": "{count} alıcı",
    "payroll": {
      "paymentOverview": "Ödemeler",
      "employerOverview": "İşveren",
      "gross": "Brüt ücret",
      "net": "Net ücret",
      "employerNic": "İşveren NIC",
      "employerPension": "İşveren emeklilik payı",
      "employerCost": "Toplam maliyet"
    },
    "files": {
      "uploadedFiles": "Dosya",
      "sharedWith": "Paylaşılanlar",
      "revokedFrom": "Paylaşımı kaldırılanlar",
      "moreTargets": "ve {count} diğer",
      "movedLabel": "Taşındı",
      "noFolder": "Klasör yok",
      "kind": {
        "company": "Bir şirket",
        "employee": "Bir çalışan",
        "team": "Bir ekip üyesi",
        "user": "Bir kullanıcı"
      }
    }
  },
  "dashboardEmpty": {
    "title": "Henüz bir etkinlik yok",
    "text": "Bir şirket ve çalışanlarını ekleyin, ardından ilk bordronuzu hazırlayın. Ofisinizin yaptığı işler burada görünür.",
    "companies": "Şirketlere git",
    "employees": "Çalışan ekle",
    "guide": "Kılavuzu oku"
  },
  "newsUpdates": {
    "hmrcDates": {
      "title": "HMRC tarihleri",
      "rows": {
        "fps": "FPS gönderimi",
        "payePayment": "PAYE ve NIC ödemesi",
        "eps": "EPS gönderimi",
        "newTaxYear": "Yeni vergi yılı",
        "p60": "P60 dağıtımı",
        "p11d": "P11D ve P11D(b) gönderimi",
        "class1a": "Class 1A NIC ödemesi"
      }
    },
    "hmrcNews": {
      "title": "Haberler",
      "read": "Devamını oku",
      "details": "Bağlantıyı aç",
      "failed": "Bu haber yüklenemedi",
      "relativeTime": {
        "justNow": "Az önce",
        "minutes": "{count} dakika önce",
        "hours": "{count} saat önce",
        "days": "{count} gün önce",
        "weeks": "{count} hafta önce",
        "months": "{count} ay önce"
      }
    },
    "poll": {
      "title": "Hızlı anket",
      "vote": "Oy ver",
      "change": "Oyu değiştir",
      "votes": "{count} oy",
      "voteFailed": "Oyunuz gönderilemedi",
      "ended": "Sona erdi",
      "timeLeftMinutes": "{count} dakika kaldı",
      "timeLeftHours": "{count} saat kaldı",
      "timeLeftDays": "{count} gün kaldı"
    }
  }
};

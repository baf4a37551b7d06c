import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  notifications: {
    title: "Bildirimler",
    bell: "Bildirimler, {count} okunmamış",
    unknown: "Yeni bildirim",
    drawer: {
      unread: "{count} okunmamış",
      allRead: "Okunmamış bildirim yok",
      isUnread: "Okunmadı",
      markAllRead: "Tümünü okundu say",
      markRead: "Okundu say",
      dismiss: "Kaldır",
      approve: "Onayla",
      reject: "Reddet",
      loadMore: "Daha eskileri göster",
      emptyTitle: "Bekleyen bildirim yok",
      emptyText: "HMRC yanıtları, son tarihler ve ekibinizin talepleri burada görünür.",
    },
    sections: { work: "Son tarihler ve HMRC sorunları", news: "Diğer bildirimler" },
    severity: { info: "Bilgi", warning: "Uyarı", critical: "Acil" },
    reasons: {
      noPayment: "bordro hazırlanmadı",
      noPaymentInfrequent: "bordro hazırlanmadı",
      recovery: "geri alınacak yasal ödeme",
      levy: "Apprenticeship Levy",
      final: "yılın son gönderimi",
    },
    freq: {
      W1: "haftalık",
      W2: "iki haftalık",
      W4: "dört haftalık",
      M1: "aylık",
      M3: "üç aylık",
      M6: "altı aylık",
      MA: "yıllık",
      IO: "tek seferlik",
      IR: "düzensiz",
    },
    statTypes: {
      statutoryMaternityPay: "Doğum ödeneği (SMP)",
      statutoryPaternityPay: "Babalık ödeneği (SPP)",
      statutoryAdoptionPay: "Evlat edinme ödeneği (SAP)",
      sharedParentalPay: "Paylaşımlı ebeveyn ödeneği (ShPP)",
      statutoryNeonatalCarePay: "Yenidoğan bakım ödeneği (SNCP)",
      statutoryParentalBereavementPay: "Ebeveyn yas ödeneği (SPBP)",
      statutorySickPay: "Hastalık ödeneği (SSP)",
    },
    unnamedOffice: {
      transferIncoming: { title: "Diğer büro size bir şirket devretmek istiyor" },
      transferNeedsApproval: { title: "Diğer büro {companyName} şirketini devralmak istiyor" },
      transferAccepted: { title: "Diğer büro devri onayladı" },
      transferCompletedOut: { title: "{companyName} diğer büroya devredildi" },
      transferCompletedIn: { body: "{ref} numaralı devir tamamlandı." },
      transferRevertRequested: { title: "Diğer büro devrin geri alınmasını istiyor" },
      transferDirectorStarted: {
        body: "{ref} numaralı devri {dueDate} tarihine kadar yanıtlayın.",
      },
    },
    unpaidMonth: {
      epsMonthDue: {
        body: "O ay için bordro hazırlanmadı. Ödeme yapıldıysa şimdi hazırlayın. Yapılmadıysa EPS'i en geç {due} günü gönderin.",
      },
      epsMonthOverdue: {
        body: "O ay için bordro hazırlanmadı. Ödeme yapıldıysa şimdi hazırlayın. Yapılmadıysa EPS'i gönderin; son gün {due} idi.",
      },
    },
    unpaidMonthInfrequent: {
      epsMonthDue: {
        body: "O ay için bordro hazırlanmadı. Ödeme yapıldıysa şimdi hazırlayın. Yapılmadıysa EPS'i en geç {due} günü gönderin. EPS'te ödeme yapılmayacak süreyi de bildirebilirsiniz.",
      },
      epsMonthOverdue: {
        body: "O ay için bordro hazırlanmadı. Ödeme yapıldıysa şimdi hazırlayın. Yapılmadıysa EPS'i gönderin; son gün {due} idi. EPS'te ödeme yapılmayacak süreyi de bildirebilirsiniz.",
      },
    },
    annualScheme: {
      payrollRunDue: { title: "Yıllık bordro {payDate} tarihine kadar hazırlanmalı" },
    },
    closedBanks: {
      payrollRunDue: {
        body: "Bu {freq} bordroyu hazırlayıp HMRC'ye gönderin. O gün bankalar kapalı: ödemeyi en geç {payBy} günü yapın.",
      },
    },
    missedPayday: {
      payrollRunDue: {
        title: "{payDate} için bordro hazırlanmadı",
        body: "Ödeme yapılacaksa {freq} bordroyu şimdi hazırlayıp HMRC'ye gönderin.",
      },
    },
    items: {
      fpsAccepted: {
        title: "HMRC, FPS'i kabul etti",
        body: "{payDate} tarihli bordro bildirildi.",
      },
      fpsRejected: {
        title: "HMRC, FPS'i reddetti",
        body: "{payDate} ödeme günü için ne yapılacağı Bordro sayfasında yazar. {errorText}",
      },
      fpsUncertain: {
        title: "FPS'in sonucu bilinmiyor",
        body: "{payDate} tarihli bordro HMRC'ye ulaşmış olabilir. Yeniden göndermeden önce kontrol edin.",
      },
      fpsChanged: {
        title: "FPS gönderilmedi: veriler değişti",
        body: "{payDate} tarihli bordro sıraya alındıktan sonra değişti. İnceleyip yeniden gönderin.",
      },
      fpsSendError: {
        title: "FPS gönderilemedi",
        body: "{payDate} tarihli bordro HMRC'ye ulaşmadı. {errorText}",
      },
      epsAccepted: {
        title: "HMRC, EPS'i kabul etti",
        body: "{taxYear} yılının {taxMonth}. vergi ayı bildirildi.",
      },
      epsRejected: {
        title: "HMRC, EPS'i reddetti",
        body: "{taxYear} yılının {taxMonth}. vergi ayı için ne yapılacağı EPS sayfasında yazar. {errorText}",
      },
      epsUncertain: {
        title: "EPS'in sonucu bilinmiyor",
        body: "{taxYear} yılı {taxMonth}. vergi ayının EPS'si HMRC'ye ulaşmış olabilir. Yeniden göndermeden önce kontrol edin.",
      },
      epsChanged: {
        title: "EPS gönderilmedi: veriler değişti",
        body: "{taxYear} yılı {taxMonth}. vergi ayının tutarları değişti. EPS'i inceleyip yeniden gönderin.",
      },
      epsSendError: {
        title: "EPS gönderilemedi",
        body: "{taxYear} yılı {taxMonth}. vergi ayının EPS'si HMRC'ye ulaşmadı. {errorText}",
      },
      epsMonthDue: {
        title: "{taxMonth}. vergi ayı için EPS gerekiyor",
        body: "Son gün {due}. Nedeni: {reasons}.",
      },
      epsMonthOverdue: {
        title: "{taxMonth}. vergi ayının EPS'si gecikti",
        body: "Son gün {due} idi. Nedeni: {reasons}.",
      },
      epsMonthRecoveryLate: {
        title: "Yasal ödemeler henüz geri alınmadı",
        body: "{taxMonth}. vergi ayının tutarı {due} tarihine kadar bildirilmedi. Sonraki bir EPS ile hâlâ geri alabilirsiniz. Bu ay bir ödeme varsa bu tutar düşülmeden yapılır.",
      },
      epsInactivityHint: {
        title: "{taxMonth}. vergi ayı ve sonraki ay için bordro yok",
        body: "Bir süre kimseye ödeme yapılmayacaksa EPS'te “Ödeme yapılmayacak süre” alanını doldurun.",
      },
      payePaymentDue: {
        title: "PAYE ödemesinin son günü {payBy}",
        body: "{taxMonth}. vergi ayının vergi ve National Insurance tutarını HMRC'ye ödeyin.",
      },
      payePaymentDueQuarter: {
        title: "Üç aylık PAYE ödemesinin son günü {payBy}",
        body: "{taxMonth}. vergi ayıyla biten çeyreğin tutarını HMRC'ye ödeyin.",
      },
      fpsDueSoon: {
        title: "FPS {payDate} tarihine kadar gönderilmeli",
        body: "Bordro henüz gönderilmedi. En geç ödeme günü HMRC'ye ulaşmalı.",
      },
      fpsLate: {
        title: "FPS gecikti",
        body: "Ödeme günü {payDate} idi. Bordroyu hemen gönderin. Geç bildirim nedenini yalnızca gerçekten geçerliyse seçin.",
      },
      fpsLateEasement: {
        title: "FPS üç günden fazla gecikti",
        body: "Ödeme günü {payDate} idi; HMRC ceza uygulayabilir. Bordroyu hemen gönderin.",
      },
      correctionNotSent: {
        title: "Bir düzeltme gönderilmedi",
        body: "{taxYear} yılının düzeltmesi HMRC'ye gönderilmeyi bekliyor.",
      },
      payrollRunDue: {
        title: "{payDate} için bordro hazırlanmalı",
        body: "Bu {freq} bordroyu hazırlayıp HMRC'ye gönderin.",
      },
      finalPrompt: {
        title: "Bu, {taxYear} yılının son bordrosu mu?",
        body: "Öyleyse {payDate} tarihli bordroyu yılın son gönderimi olarak işaretleyin.",
      },
      finalMissing: {
        title: "{taxYear} için son gönderim gerekiyor",
        body: "{due} tarihine kadar HMRC'ye gönderin.",
      },
      finalMissingLate: {
        title: "{taxYear} son gönderimi gecikti",
        body: "Son gün {due} idi. Hemen gönderin.",
      },
      finalMissingCeased: {
        title: "Son gönderim gerekiyor",
        body: "PAYE kaydı {date} tarihinde sona erdi. Son gönderimle HMRC'ye bildirin.",
      },
      newYearCodes: {
        title: "{taxYear} vergi kodlarını kontrol edin",
        body: "İlk bordrodan önce HMRC'nin vergi kodu bildirimlerini uygulayın.",
      },
      rtiSettingsNewYear: {
        title: "{taxYear} ayarlarını onaylayın",
        body: "Şirketin bu yıl Small Employers' Relief alıp almadığını belirtin.",
      },
      eaClaimReminder: {
        title: "{taxYear} için Employment Allowance talep edin",
        body: "Geçen yıl talep edilmişti; her yıl yeniden talep edilmesi gerekir.",
      },
      p60Due: {
        title: "P60 için son gün {due}",
        body: "5 Nisan'da çalışan herkese {taxYear} yılının P60'ını verin.",
      },
      p11dDue: {
        title: "P11D(b) için son gün {due}",
        body: "{taxYear} yılının yan haklarını HMRC'ye bildirin.",
      },
      class1aDue: {
        title: "Class 1A National Insurance için son gün {due}",
        body: "{taxYear} yılı yan haklarının primini HMRC'ye ödeyin.",
      },
      extraWeekPayday: {
        title: "{taxYear} yılında fazladan bir ödeme günü var",
        body: "{payDate} tarihli {freq} ödeme 52. haftadan sonraya denk geliyor ve Week 1 esasıyla vergilendirilir.",
      },
      ageCategoryUpcoming: {
        title: "{employee}, {date} tarihinde {age} yaşına giriyor",
        body: "NI kategorisinin değişmesi gerekecek: {from} yerine {to}.",
      },
      ageCategoryChange: {
        title: "NI kategorisini değiştirin: {employee}",
        body: "{date} tarihinde {age} yaşına girdi. Kategori {from} yerine {to} olmalı.",
      },
      statePensionCheck: {
        title: "{employee} State Pension yaşına ulaştı",
        body: "NI kategorisi hâlâ {category}. Yaş belgesini kontrol edip değiştirin.",
      },
      statutoryEnding: {
        title: "{type} sona eriyor: {employee}",
        body: "{date} gününe kadar ödenir.",
      },
      leaverNoP45: {
        title: "P45 verilmeli: {employee}",
        body: "{date} tarihinde ayrıldı, P45 henüz düzenlenmedi. Son bordrodan sonra hazırlanabilir.",
      },
      notPaidRecently: {
        title: "{employee} bir süredir ödeme almadı",
        body: "HMRC'ye {date} gününden beri bu çalışana ödeme bildirilmedi. Eksik ödeme varsa bordrosunu şimdi hazırlayın ya da gönderin. Yoksa düzensiz ödeme alan veya ayrılan olarak işaretleyin.",
      },
      emergencyCode: {
        title: "{employee} hâlâ {taxCode} vergi kodunda",
        body: "Bu kod çoğu zaman geçicidir. HMRC'nin yeni kod gönderip göndermediğini kontrol edin. Göndermediyse çalışan, kodun doğru olup olmadığını HMRC'ye sorabilir.",
      },
      missingDob: {
        title: "Doğum tarihi eksik: {employee}",
        body: "FPS için gereklidir ve NI kategorisini belirler.",
      },
      missingNino: {
        title: "National Insurance numarası eksik: {employee}",
        body: "Öğrenir öğrenmez ekleyin.",
      },
      aeAssess: {
        title: "İş yeri emeklilik planı için değerlendirin: {employee}",
        body: "22. doğum günü {date}; otomatik katılım gerekebilir.",
      },
      noteReminder: { title: "Hatırlatma: {title}", body: "Notunuzun zamanı: {at}." },
      eventReminder: { title: "Etkinlik: {title}", body: "Zamanı: {at}." },
      taskDueTomorrow: { title: "Görevin süresi doluyor: {title}", body: "Son gün {due}." },
      taskOverdue: { title: "Görev gecikti: {title}", body: "Son gün {due} idi." },
      transferIncoming: {
        title: "{officeName} size bir şirket devretmek istiyor",
        body: "{ref} numaralı devri kabul edin veya reddedin.",
      },
      transferNeedsApproval: {
        title: "{officeName}, {companyName} şirketini devralmak istiyor",
        body: "{ref} numaralı devri {dueDate} tarihine kadar yanıtlayın.",
      },
      transferDraft: {
        title: "{companyName} için devir taslağı hazırlandı",
        body: "{ref} numaralı devri bir ekip üyesi hazırladı. İnceleyip gönderin.",
      },
      transferAccepted: {
        title: "{officeName} devri onayladı",
        body: "Durumunu görmek için {ref} numaralı devri açın.",
      },
      transferBlocked: {
        title: "{ref} numaralı devir henüz tamamlanamıyor",
        body: "Önce nelerin bitirilmesi gerektiğini görmek için devri açın.",
      },
      transferRejected: {
        title: "{ref} numaralı devir reddedildi",
        body: "Şirket mevcut bürosunda kalıyor.",
      },
      transferCancelled: {
        title: "{ref} numaralı devir iptal edildi",
        body: "Şirket mevcut bürosunda kalıyor.",
      },
      transferExpired: {
        title: "{ref} numaralı devrin süresi doldu",
        body: "Devir zamanında tamamlanmadı.",
      },
      transferReminder: {
        title: "{ref} numaralı devir sizi bekliyor",
        body: "{dueDate} tarihine kadar yanıtlayın.",
      },
      transferCompletedOut: {
        title: "{companyName}, {officeName} adlı büroya devredildi",
        body: "{ref} numaralı devir tamamlandı.",
      },
      transferCompletedIn: {
        title: "{companyName} artık sizin müşteriniz",
        body: "{officeName} adlı bürodan gelen {ref} numaralı devir tamamlandı.",
      },
      transferRevertRequested: {
        title: "{officeName} devrin geri alınmasını istiyor",
        body: "Yanıtlamak için {ref} numaralı devri açın.",
      },
      transferReverted: {
        title: "{ref} numaralı devir geri alındı",
        body: "Şirket önceki bürosuna döndü.",
      },
      transferDirectorApproved: {
        title: "Şirket direktörü {ref} numaralı devri onayladı",
        body: "Sonraki adımı görmek için devri açın.",
      },
      transferDirectorStarted: {
        title: "{companyName} direktörü bir devir başlattı",
        body: "Diğer büro: {officeName}. {ref} numaralı devri {dueDate} tarihine kadar yanıtlayın.",
      },
      transferAdminReview: {
        title: "Quorvex {ref} numaralı devri inceliyor",
        body: "Devir, inceleme bitene kadar bekler.",
      },
      supportReply: {
        title: "Destek ekibi {ticketNo} numaralı talebi yanıtladı",
        body: "{subject}",
      },
      taskAssigned: { title: "{author} size bir görev atadı", body: "{title}" },
      taskMention: { title: "{author} bir görevde sizden bahsetti: {title}", body: "{text}" },
      company_disabled_by_team: {
        title: "{companyName} devre dışı bırakıldı",
        body: "Değişikliği yapan: {memberEmail}.",
      },
      company_enabled_by_team: {
        title: "{companyName} yeniden etkinleştirildi",
        body: "Değişikliği yapan: {memberEmail}.",
      },
      employee_delete_request: {
        title: "Çalışan silme talebi: {employeeName}",
        body: "{memberEmail} onayınızı bekliyor.",
      },
      employee_delete_approved: {
        title: "{employeeName} silindi",
        body: "Hesap sahibi talebinizi onayladı.",
      },
      employee_delete_rejected: {
        title: "{employeeName} silinmedi",
        body: "Hesap sahibi talebinizi reddetti.",
      },
      request: {
        new: { title: "{kind}: yeni talep {ref}", body: "Telefon uygulamasından gönderildi." },
        reply: {
          title: "{ref} talebinde yeni mesaj",
          body: "Müşteri telefon uygulamasından yanıt verdi.",
        },
        withdrawn: { title: "{ref} talebi geri çekildi", body: "Başka bir işlem gerekmiyor." },
        reopened: {
          title: "{ref} talebi yeniden açıldı",
          body: "Müşteri bu konuda yeniden yardım istiyor.",
        },
        reminder: {
          title: "{kind}: {ref} talebi hâlâ bekliyor",
          body: "Müşteri henüz yanıt almadı.",
        },
      },
      mobile: {
        viewer_invited: {
          title: "Bir görüntüleyici davet edildi",
          body: "Şirket sahibi, telefon uygulamasına bir kişiyi davet etti.",
        },
      },
    },
  },
  employees: {
    deleteRequest: {
      approved: "Çalışan silindi",
      rejected: "Talep reddedildi",
      decisionError: "Karar kaydedilemedi",
      hmrcKnownTitle: "HMRC bu çalışanı tanıyor",
      removeAnyway: "Yine de sil",
    },
  },
};

import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  requests: {
    title: "Talepler",
    description: "İşverenlerin ve çalışanların telefon uygulamasından gönderdiği sorular ve değişiklikler.",
    emptyTitle: "Talep yok",
    emptyText: "Telefon uygulamasından gelen talepler burada görünür. Talep bekliyorsanız filtreleri kontrol edin.",
    more: "Daha fazla göster",
    unread: "Yeni",
    choose: "Okumak ve yanıtlamak için bir talep seçin",
    backToList: "Tüm talepler",
    filters: {
      status: "Durum",
      open: "Açık",
      closed: "Kapalı",
      source: "Gönderen",
      anySource: "Tüm gönderenler",
      kind: "Tür",
      anyKind: "Tüm türler",
      company: "Şirket",
      anyCompany: "Tüm şirketler",
      assigned: "Atama"
    },
    assigned: {
      any: "Herkesin",
      me: "Bana atanan",
      none: "Atanmamış"
    },
    source: {
      employee: "Çalışan",
      employer: "İşveren"
    },
    status: {
      open: "Açık",
      in_progress: "İşlemde",
      waiting_client: "Müşteri bekleniyor",
      resolved: "Çözüldü",
      rejected: "Reddedildi",
      withdrawn: "Geri çekildi"
    },
    kind: {
      payslip_query: "Bordro sorusu",
      details_change: "Bilgi değişikliği",
      document_request: "Belge talebi",
      question: "Soru",
      correction: "Düzeltme",
      support: "Destek",
      starter: "Yeni çalışan",
      leaver: "İşten ayrılma",
      change: "Ücret veya görev değişikliği"
    },
    category: {
      hours: "Saatler",
      overtime: "Fazla mesai",
      missing_pay: "Eksik ödeme",
      tax_code: "Vergi kodu",
      ni: "National Insurance",
      pension: "Emeklilik",
      deduction: "Kesinti",
      statutory_pay: "Yasal ödeme",
      other: "Diğer"
    },
    docType: {
      employment_letter: "Çalışma belgesi",
      p60_copy: "P60 kopyası",
      p45_copy: "P45 kopyası",
      other: "Diğer"
    },
    reason: {
      resigned: "İstifa",
      dismissed: "İşten çıkarıldı",
      redundancy: "Kadro fazlası",
      retired: "Emekli oldu",
      death: "Vefat",
      end_of_contract: "Sözleşme sonu",
      other: "Diğer"
    },
    resolution: {
      no_change: "Değişiklik gerekmedi",
      next_payroll: "Sonraki bordroya eklenecek",
      corrected: "Düzeltildi",
      applied: "Uygulandı",
      declined: "Kabul edilmedi"
    },
    move: {
      in_progress: "İşleme al",
      waiting_client: "Müşteriyi bekle",
      resolved: "Çöz",
      rejected: "Reddet"
    },
    frequency: {
      W1: "Haftalık",
      W2: "2 haftada bir",
      W4: "4 haftada bir",
      M1: "Aylık"
    },
    gender: {
      male: "Erkek",
      female: "Kadın"
    },
    pay: {
      salary: "Yıllık {amount}",
      hourly: "Saatlik {amount}",
      hours: "{hours} saat",
      hoursPerWeek: "haftada {hours} saat"
    },
    loanPlan: "Plan {plan}",
    fields: {
      name: "Ad",
      address: "Adres",
      phone: "Telefon",
      email: "E-posta",
      pay: "Ücret",
      jobTitle: "Görev",
      payFrequency: "Ödeme sıklığı",
      dateOfBirth: "Doğum tarihi",
      gender: "Cinsiyet",
      nino: "National Insurance numarası",
      firstPayDate: "İlk ödeme günü",
      leavingDate: "P45 ayrılış tarihi",
      taxCode: "P45 vergi kodu",
      previousPay: "P45 toplam ücret",
      previousTax: "P45 toplam vergi",
      starterDeclaration: "Starter declaration",
      studentLoan: "Öğrenci kredisi",
      postgradLoan: "Lisansüstü kredisi",
      isDirector: "Yönetici (director)",
      note: "Not",
      finalPayNotes: "Son ödeme notları",
      paymentAfterLeaving: "Ayrıldıktan sonra ödeme"
    },
    panel: {
      category: "Konu",
      message: "Mesaj",
      wholeMessage: "Mesajın tamamını oku",
      docType: "Belge",
      effectiveDate: "Geçerlilik tarihi",
      lastWorkingDay: "Son çalışma günü",
      reason: "Neden",
      startDate: "Başlama tarihi",
      jobTitle: "Görev",
      employee: "Çalışan",
      changeInProfile: "Bu değişikliği çalışanın profilinde yapın, ardından talebi çözün.",
      openProfile: "Profili aç",
      assignedTo: "Atanan",
      apply: "Uygula",
      conversation: "Yazışma",
      noMessages: "Henüz mesaj yok.",
      author: {
        client: "Müşteri",
        staff: "Bordro ekibi",
        system: "Quorvex"
      },
      previousTeam: "Önceki ajans",
      ownerOpens: "Ekleri yalnızca hesap sahibi açabilir.",
      reply: "Yanıt",
      replyHint: "Gönderen bunu telefon uygulamasında görür.",
      sendReply: "Yanıtı gönder",
      closeTitle: {
        resolved: "{ref} talebini çöz",
        rejected: "{ref} talebini reddet"
      },
      outcome: "Sonuç",
      outcomeRequired: "Bir sonuç seçin",
      note: "Gönderene not",
      replyFailed: "Yanıt gönderilemedi",
      actionFailed: "Talep değiştirilemedi",
      applyBadDraft: "Yeni çalışanın bilgileri eksik. Eksikleri işverenden isteyin veya çalışanı elle ekleyin."
    }
  }
};

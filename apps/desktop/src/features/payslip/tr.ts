import type { Translation } from "../../shared/i18n/dictionary.ts";
import type { en } from "./en.ts";

export const tr: Translation<typeof en> = {
  payslipModal: {
    labels: {
      title: "Maaş bordrosu", details: "Çalışan", payments: "Ödemeler", deductions: "Kesintiler", yearToDate: "Yıl başından beri", adjustments: "Net ücret düzeltmeleri",
      payrollId: "Bordro no", department: "Bölüm", niNumber: "NI numarası", niLetter: "NI harfi", taxCode: "Vergi kodu", paymentDate: "Ödeme tarihi", paymentMethod: "Ödeme yöntemi",
      basicPay: "Temel ücret", normal: "Normal saatler", overtime: "Fazla mesai", holiday: "İzin ücreti", rolledUpHoliday: "Ücrete dahil izin ücreti", bonus: "İkramiye", commission: "Komisyon", overtimePay: "Fazla mesai", holidayPay: "İzin ücreti",
      sickPay: "Şirket hastalık ödemesi", maternity: "Şirket doğum ödemesi", sickAbsence: "Hastalık devamsızlığı",
      sspPeriod: "Hastalık ödemesi (SSP)", smpPeriod: "Doğum ödemesi (SMP)", sapPeriod: "Evlat edinme ödemesi (SAP)", sncpPeriod: "Yenidoğan bakım ödemesi (SNCP)", shPPPeriod: "Ortak ebeveyn ödemesi (ShPP)", spbpPeriod: "Ebeveyn yas ödemesi (SPBP)", sppPeriod: "Babalık ödemesi (SPP)",
      cashBenefits: "Nakdi yan haklar", benefitsInKind: "Ayni yan haklar", lumpSum: "Toplu emeklilik ödemesi", flexDefault: "Esnek emeklilik ödemesi", otherPay: "Diğer ödemeler",
      incomeTax: "Gelir vergisi", employeeNi: "National Insurance", pension: "Emeklilik", studentLoan: "Öğrenci kredisi", pgLoan: "Lisansüstü kredisi", priorYearTax: "Geçen yılın fark vergisi",
      taxablePay: "Vergiye tabi ücret", niEarnings: "NI'ya tabi kazanç", employerNi: "İşveren NI", employerPension: "İşveren emeklilik payı", paidByEmployer: "İşverenin ödedikleri",
      arrears: "Geçen vergi yılının farkı", benefitsNotPaid: "Ayni yan haklar (vergilenir, ödenmez)", payrollGiving: "Bordrodan bağış", dednsFromNetPay: "HMRC'ye bildirilen net ücret kesintileri: £{amount}",
      grossPay: "Brüt ücret", totalDeductions: "Toplam kesinti", netPay: "Net ücret",
    },
    flexLabels: {
      flexiblyAccessingPensionRights: "Emeklilik haklarına esnek erişim", pensionDeathBenefit: "Emeklilik vefat ödemesi", seriousIllHealthLumpSum: "Ağır hastalık toplu ödemesi",
      pensionCommencementExcessLumpSum: "Emeklilik başlangıcı fazla toplu ödemesi", standAloneLumpSum: "Bağımsız toplu ödeme", definedBenefitSurplus: "Tanımlı fayda fazlası ödemesi",
    },
    missing: "Kayıtlı değil",
    notApplicable: "Uygulanmaz",
    inPounds: "Tutarlar sterlin cinsindendir.",
    pdf: "PDF indir",
    jpg: "Resim indir",
  },
  payrollModal: { downloadDone: "Maaş bordrosu indirildi" },
};

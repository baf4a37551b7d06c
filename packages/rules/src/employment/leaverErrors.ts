/** Every refusal about a leaver: its status and its text. */
import type { StatusRefusal } from "@quorvex/contracts/refusal";

export const LEAVER_ERRORS = {
  LEAVING_DATE_INVALID: {
    status: 400,
    tr: "Ayrılış tarihi YYYY-AA-GG biçiminde gerçek bir tarih olmalı.",
    en: "The leaving date must be a real date written YYYY-MM-DD.",
  },
  LEAVING_DATE_BEFORE_START: {
    status: 400,
    tr: "Ayrılış tarihi işe başlama tarihinden önce olamaz.",
    en: "The leaving date cannot be before the start date.",
  },
  DEATH_DATE_FUTURE: {
    status: 400,
    tr: "Ölüm nedeniyle ayrılışta tarih ölüm tarihidir; bugünden sonra olamaz.",
    en: "When an employee has died, the leaving date is the date of death and cannot be after today.",
  },
  LEAVING_DATE_TOO_FAR: {
    status: 400,
    tr: "HMRC ayrılış tarihini en fazla 30 gün önceden kabul eder; daha sonra işaretleyin.",
    en: "HMRC takes a leaving date at most 30 days ahead; mark the employee as a leaver later.",
  },
  FINAL_PAYMENT_LEAVING_TOO_FAR: {
    status: 400,
    tr: "Ayrılış tarihi bugünden 30 günden fazla ileride; bu ödeme henüz son ödeme olarak bildirilemez.",
    en: "The leaving date is more than 30 days ahead; this payment cannot be reported as the final one yet.",
  },
  LEAVER_NOT_MARKED: {
    status: 409,
    tr: "Çalışan ayrılan olarak işaretli değil.",
    en: "The employee is not marked as a leaver.",
  },
  LEAVER_PAYROLL_RECREATE: {
    status: 409,
    tr: "Ayrılış tarihinde ya da sonrasında ödenen bir bordro bu tarihi taşımıyor. Bordro sayfasında o bordro için “Yeniden yap”ı seçin ve kapatın. Sonra ayrılışı işaretleyin ve “Devam et”i seçin.",
    en: "A pay run on or after the leaving date doesn't have it. On the Payroll page, choose “Make again” for that run and close it. Then mark the leaver, and choose “Go on”.",
  },
  LEAVER_PAYROLL_PENDING: {
    status: 409,
    tr: "Ayrılış tarihinde ya da sonrasında ödenen bir bordro HMRC'den yanıt bekliyor. Yanıt gelince yeniden deneyin.",
    en: "A payroll paid on or after the leaving date is awaiting HMRC's answer. Try again once it has come.",
  },
  LEAVER_ALREADY_REPORTED: {
    status: 409,
    tr: "Ayrılış tarihi HMRC'ye gönderildi; işaret artık kaldırılamaz. Çalışan dönerse yeni çalışan olarak kaydedin.",
    en: "The leaving date has gone to HMRC, so the mark stays. An employee who comes back is a new starter.",
  },
  LEAVER_FINAL_DRAFT: {
    status: 409,
    tr: "Ayrılış tarihi HMRC'de olmayan bir bordroda. Bordro sayfasında o bordro için “Yeniden yap”ı seçin ve kapatın. Sonra ayrılışı iptal edin ve “Devam et”i seçin.",
    en: "The leaving date is in a pay run that HMRC doesn't have. On the Payroll page, choose “Make again” for that run and close it. Then cancel the leaving, and choose “Go on”.",
  },
  LEAVER_FPS_TOO_EARLY: {
    status: 409,
    tr: "Ayrılış bildirimi ayrılış tarihinden en fazla 30 gün önce yapılabilir.",
    en: "The leaving can be reported at most 30 days before the leaving date.",
  },
  LEAVER_FPS_PREV_NOT_ACCEPTED: {
    status: 409,
    tr: "Çalışanın son bordrosu HMRC tarafından kabul edilmedi; ayrılış bildirimi ondan sonra yapılabilir.",
    en: "HMRC has not accepted the employee's last payroll; the leaving can be reported after that.",
  },
  LEAVER_FPS_NOT_NEEDED: {
    status: 409,
    tr: "Ayrılış tarihi zaten bir bordroyla bildiriliyor; ayrı bildirim gerekmez.",
    en: "A payroll already reports the leaving date; no separate submission is needed.",
  },
  LEAVER_FPS_NO_PAYROLL: {
    status: 409,
    tr: "Çalışana burada hiç ödeme yapılmamış; bildirilecek bir bordro yok.",
    en: "The employee has never been paid here; there is no payroll to report the leaving with.",
  },
  P45_NOT_FOR_DECEASED: {
    status: 409,
    tr: "Ölen çalışan için P45 verilmez.",
    en: "No P45 is given for an employee who has died.",
  },
  PAL_NOT_LEAVER: {
    status: 409,
    tr: "Çalışan ayrılan olarak işaretli değil; ayrıldıktan sonra ödeme yapılamaz.",
    en: "The employee is not marked as a leaver, so there is no payment after leaving.",
  },
  PAL_NO_FINAL: {
    status: 409,
    tr: "Ayrılış tarihi henüz hiçbir bordroyla bildirilmedi; bu ödemeyi son ödeme olarak yapın.",
    en: "No payroll has reported the leaving date yet; make this payment the final one.",
  },
  PAL_FINAL_NOT_ACCEPTED: {
    status: 409,
    tr: "Ayrılışı bildiren bordro HMRC tarafından henüz kabul edilmedi; ödemeyi ondan sonra yapın.",
    en: "HMRC has not accepted the payroll that reports the leaving yet; make the payment after that.",
  },
  PAL_BEFORE_FINAL: {
    status: 400,
    tr: "Ayrıldıktan sonra ödeme, ayrılışı bildiren ödemeden önceki bir tarihte olamaz.",
    en: "A payment after leaving cannot be dated before the payment that reported the leaving.",
  },
  PAL_SAME_PERIOD: {
    status: 409,
    tr: "Bu ödeme döneminde çalışana zaten ödeme yapıldı; ayrıldıktan sonraki ödemeyi bir sonraki dönemde yapın.",
    en: "The employee was already paid in this pay period; make the payment after leaving in the next one.",
  },
  PAL_REQUIRED: {
    status: 409,
    tr: "Ayrılış HMRC'ye bildirildi; bundan sonraki her ödeme ayrıldıktan sonra ödeme olarak yapılmalı.",
    en: "The leaving was reported to HMRC; every later payment has to be a payment after leaving.",
  },
} as const satisfies Record<string, Omit<StatusRefusal, "code">>;

export type LeaverErrorCode = keyof typeof LEAVER_ERRORS;

/** The refusal for a code. Clients get the Turkish and English messages in separate fields. */
export function leaverError(code: LeaverErrorCode): StatusRefusal {
  return { code, ...LEAVER_ERRORS[code] };
}

/** Why a leave record isn't stored, and why a payroll with statutory pay isn't made. */
import type { Refusal } from "@quorvex/contracts/refusal";

/**
 * The keys are the refusal codes, and `LeaveRefusalCode` is derived from them, so a new entry here
 * is all that a new code needs, and removing one breaks each typed use of it. `satisfies` requires
 * both languages for each code without widening the keys to plain strings. The text of
 * `STATUTORY_START_LOCKED` spells out the rule of `isStartLocked`, so the two have to change
 * together.
 */
const TEXTS = {
  STATUTORY_RELEVANT_DATE_REQUIRED: {
    tr: "Yasal ödeme için HMRC tarihi gerekli (beklenen doğum haftası, eşleşme bildirimi, ölüm ya da neonatal bakım başlangıcı).",
    en: "The statutory payment needs its HMRC date (expected week of childbirth, matching notification, date of death or start of neonatal care).",
  },
  STATUTORY_AWE_NEEDED: {
    tr: "İlgili dönemden önce bu çalışana ait bordro yok; ortalama haftalık kazancı elle girin.",
    en: "There are no payrolls before the relevant period; enter the average weekly earnings manually.",
  },
  STATUTORY_BELOW_LEL: {
    tr: "Ortalama haftalık kazanç alt kazanç sınırının (LEL) altında; bu yasal ödemeye hak yok.",
    en: "Average weekly earnings are below the Lower Earnings Limit; the employee is not entitled to this statutory payment.",
  },
  STATUTORY_INPUT_INVALID: {
    tr: "Yasal ödeme bilgileri geçersiz (tarih, tür ya da tutar).",
    en: "Invalid statutory payment details (date, basis or amount).",
  },
  STATUTORY_START_LOCKED: {
    tr: "Bu iznin günleri bordroda ödenmeye başlandı; aynı çocuk için başlangıç daha erken bir güne alınamaz. Daha geç bir güne de ancak ilk günde veya sonrasında bir ödeme günü izni ödeyene kadar alınabilir (ödeme haftaları ve en çok hafta ilk günden sayılır). Başka bir çocuk için yeni izinse o çocuğun HMRC tarihini (beklenen doğum haftası, eşleşme, ölüm ya da neonatal bakım) girin ve başlangıcı ödenen son günden sonraya koyun. Günleri ödeyen bordro henüz HMRC'ye gitmediyse Bordro sayfasında onun için “Yeniden yap”ı seçip kapatın, buradaki tarihi değiştirin ve sonra “Devam et”i seçin.",
    en: "Days of this leave have already been paid, so for the same child its start date can't move to an earlier day. It can move to a later one only until a payday on or after the first day has paid the leave (pay weeks and the maximum weeks count from the first day). For a new leave for another child, enter that child's HMRC date (expected week of childbirth, matching, death or start of neonatal care) and a start after the last paid day. If HMRC doesn't have the pay run that paid these days yet, choose “Make again” for it on the Payroll page and close it, change the date here, and then choose “Go on”.",
  },
  STATUTORY_AWE_PENDING: {
    tr: "Çalışanın yasal ödemesi için ortalama haftalık kazanç henüz hesaplanmadı; izin kaydını açıp tamamlayın.",
    en: "The average weekly earnings of the employee's statutory payment have not been worked out yet; open the leave record and complete it.",
  },
  STATUTORY_NO_RATE: {
    tr: "Bu izin haftalarının yasal ödeme oranı henüz sistemde yok.",
    en: "The statutory rate for these weeks of leave is not in the system yet.",
  },
  SPBP_NI_DETAILS_REQUIRED: {
    tr: "Kuzey İrlanda ebeveyn yas ödeneği için düşük (gebelik kaybı) yanıtı ve iş yerinin posta kodu gerekli.",
    en: "Northern Ireland parental bereavement pay needs the miscarriage answer and the workplace postcode.",
  },
  WORKPLACE_POSTCODE_NI_INVALID: {
    tr: "İş yerinin posta kodu bir Kuzey İrlanda posta kodu olmalı (ör. BT1 5GS).",
    en: "The workplace postcode must be a Northern Ireland postcode (e.g. BT1 5GS).",
  },
} as const satisfies Record<string, Pick<Refusal, "tr" | "en">>;

/**
 * Taken from the table, so a code without texts doesn't compile.
 */
export type LeaveRefusalCode = keyof typeof TEXTS;

/**
 * Narrows the code of the shared refusal to the leave codes, so a caller that switches on it can
 * be checked for completeness.
 */
export interface LeaveRefusal extends Refusal {
  code: LeaveRefusalCode;
}

/**
 * Builds the refusal from its code alone, so callers such as `refused` in the leave record code
 * never write texts themselves. Tests and callers should compare the code, because the wording may
 * change.
 */
export function leaveRefusal(code: LeaveRefusalCode): LeaveRefusal {
  // The spread makes a new object for each call, so a caller that adds fields doesn't alter the
  // table. Entries can hold only the two texts, so they can't overwrite `code`.
  return { code, ...TEXTS[code] };
}

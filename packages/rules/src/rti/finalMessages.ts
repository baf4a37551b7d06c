/** The texts of final submissions and of the scheme-ceased record. */
import type { OpenEmployee } from "@quorvex/contracts/finalSubmission";
import { inBothLanguages, quotable, type Texts } from "./fieldText.ts";

/** `{names}` stands for the employees that the text is about. */
export const FINAL_TEXTS = {
  FPS_FINAL_CHOICE_INVALID: {
    tr: "Son gönderim seçimi geçersiz: yok, yıl sonu ya da PAYE kapanışı olmalı.",
    en: "The final submission choice is not valid: it must be none, year end or scheme ceased.",
  },
  FPS_FINAL_NOT_ALLOWED: {
    tr: "Kapanmış bir vergi yılının düzeltmesi son gönderim olamaz.",
    en: "A correction for a closed tax year cannot be a final submission.",
  },
  FPS_FINAL_ALREADY: {
    tr: "Bu vergi yılının son gönderimi HMRC'ye zaten yapıldı (FPS ya da EPS ile). “Son gönderim” altında “Son gönderim değil” seçin.",
    en: "The final submission for this tax year has already gone to HMRC (on an FPS or an EPS). Under “Final submission”, choose “Not a final submission”.",
  },
  FPS_CEASED_NOT_SET: {
    tr: "Şirkette PAYE kapanış tarihi kayıtlı değil; önce şirket ayarlarında girin.",
    en: "The company has no date on which its PAYE scheme ceased; enter it in the company settings first.",
  },
  FPS_CEASED_DATE_FUTURE: {
    tr: "PAYE kapanış tarihi bugünden sonra; HMRC bildirimi o günden önce kabul etmez.",
    en: "The PAYE scheme ceases after today; HMRC does not accept the submission before that day.",
  },
  FPS_CEASED_DATE_YEAR: {
    tr: "PAYE kapanış tarihi bu ödemenin vergi yılında değil.",
    en: "The date on which the PAYE scheme ceased is not in the tax year of this payment.",
  },
  FPS_CEASED_LEAVER_MISSING: {
    tr: "PAYE kapanırken her çalışanın ayrılış tarihi olmalı. Eksik olanlar: {names}",
    en: "When a PAYE scheme ceases, every employee needs a leaving date. Missing for: {names}",
  },
  FPS_FINAL_TOO_EARLY: {
    tr: "Yılın son gönderimi yalnız 6 Mart - 5 Nisan arasındaki bir ödeme gününde yapılabilir.",
    en: "The final submission for the year can only be on a payday from 6 March to 5 April.",
  },
  FPS_FINAL_UNSENT: {
    tr: "Bu vergi yılının henüz gönderilmemiş başka bordroları var; önce onları gönderin.",
    en: "Other pay runs of this tax year are not sent yet; send them first.",
  },
  FPS_CEASED_NOT_MARKED: {
    tr: "PAYE bu vergi yılında kapandı, ama bu gönderim bunu bildirmiyor.",
    en: "The PAYE scheme ceased in this tax year, but this submission does not say so.",
  },
  FPS_FINAL_LOCKED: {
    tr: "Bu bordro HMRC'ye gönderildi; son gönderim seçimi artık değiştirilemez.",
    en: "This pay run has gone to HMRC; its final submission choice can no longer be changed.",
  },
  SCHEME_CEASED_DATE_REQUIRED: {
    tr: "PAYE kapanış tarihini girin.",
    en: "Enter the date on which the PAYE scheme ceased.",
  },
  SCHEME_CEASED_DATE_INVALID: {
    tr: "PAYE kapanış tarihi YYYY-AA-GG biçiminde gerçek bir tarih olmalı.",
    en: "The date on which the PAYE scheme ceased must be a real date written YYYY-MM-DD.",
  },
  SCHEME_CEASED_DATE_FUTURE: {
    tr: "PAYE kapanış tarihi bugünden sonra olamaz.",
    en: "The date on which the PAYE scheme ceased cannot be after today.",
  },
  SCHEME_CEASED_DATE_YEAR: {
    tr: "PAYE kapanış tarihi 6 Nisan 2025'ten önce olamaz.",
    en: "The date on which the PAYE scheme ceased cannot be before 6 April 2025.",
  },
  SCHEME_CEASED_REASON_INVALID: {
    tr: "Kapanış nedeni kapanma, birleşme, devralma, iflas ya da diğer olmalı.",
    en: "The reason must be closure, merger, acquisition, insolvency or other.",
  },
  SCHEME_CEASED_ALREADY_SENT: {
    tr: "PAYE kapanışı HMRC'ye bildirildi; kayıt artık değiştirilemez ya da kaldırılamaz.",
    en: "HMRC has been told that the PAYE scheme ceased; the record can no longer be changed or removed.",
  },
} as const satisfies Record<string, Texts>;

/**
 * The table is checked with `satisfies`, so these keys stay exact; annotating it as Record<string,
 * Texts> would widen this type to string. A code added to the table joins the type, and FINAL_MSG
 * gets its message with no further change.
 */
export type FinalCode = keyof typeof FINAL_TEXTS;

/** Each code's message in both languages. */
export const FINAL_MSG = Object.fromEntries(
  Object.entries(FINAL_TEXTS).map(([code, texts]) => [code, inBothLanguages(texts)]),
) as Readonly<Record<FinalCode, string>>;

/** The message of an error or warning with its employees' names; empty for an unknown code. */
export function finalMessage(issue: {
  /**
   * A plain string and not FinalCode, so that a code without an entry here can be passed too. The
   * lookup below answers it with "".
   */
  code: string;
  /**
   * Can be left out for texts without `{names}`. If it is missing for FPS_CEASED_LEAVER_MISSING,
   * the placeholder becomes empty and nothing follows the colon.
   */
  employees?: readonly Pick<OpenEmployee, "name">[];
}): string {
  // Looks at own keys, so "constructor" or "toString" counts as unknown. With `in`, such a code
  // would reach an inherited function, and replaceAll would throw on it. The cast to FinalCode
  // below relies on this check.
  if (!Object.hasOwn(FINAL_MSG, issue.code)) return "";
  // The message has one " / " between Turkish and English, and clients split there, so a name must
  // not add another. "Ann Lee" and "Bo / Co" give "Ann Lee, Bo/Co".
  const names = quotable((issue.employees ?? []).map(({ name }) => name).join(", "));
  // The message holds both languages, so `{names}` occurs twice in it and replaceAll is needed.
  // The replacement is a function because `$` patterns in a string would be interpreted: a name
  // with "$&" would put "{names}" back into the text.
  return FINAL_MSG[issue.code as FinalCode].replaceAll("{names}", () => names);
}

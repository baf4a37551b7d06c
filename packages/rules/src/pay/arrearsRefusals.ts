/** Why arrears of the closed tax year are refused. */
import type { Refusal } from "@quorvex/contracts/refusal";

/**
 * The keys of ARREARS_REFUSALS. A code added here doesn't compile until it has an entry there, and
 * an entry without a code here is refused too.
 */
export type ArrearsErrorCode =
  | "ARREARS_BAD_AMOUNT"
  | "ARREARS_COMBINATION"
  | "ARREARS_YEAR_OPEN"
  | "ARREARS_NO_CODE"
  | "ARREARS_NO_YEAR"
  | "ARREARS_NO_CONFIG";

/**
 * Looked up by code, and each entry repeats its key as code so that it can be passed on alone. The
 * type checks that no key is missing or extra, but it can't tie the inner code to its key, so a
 * copied entry needs both changed. The first message states the limits in words: zero is refused,
 * £1,000,000 is still allowed. Those words must change in both languages whenever the limits do.
 */
export const ARREARS_REFUSALS = {
  ARREARS_BAD_AMOUNT: {
    code: "ARREARS_BAD_AMOUNT",
    tr: "Geçen vergi yılından gecikmiş ödeme sıfırdan büyük, en çok £1,000,000 ve en çok iki ondalıklı olmalı.",
    en: "Arrears of the last tax year must be above zero, at most £1,000,000 and have at most two decimals.",
  },
  ARREARS_COMBINATION: {
    code: "ARREARS_COMBINATION",
    tr: "Geçen vergi yılından gecikmiş ödeme; ayrılış sonrası ödemeyle, aynı dönemin ek ödemesiyle ya da birkaç dönemi kapsayan ödemeyle birlikte ödenemez.",
    en: "Arrears of the last tax year cannot be paid with a payment after leaving, an extra payment in a paid period or a payment for several periods.",
  },
  ARREARS_YEAR_OPEN: {
    code: "ARREARS_YEAR_OPEN",
    tr: "Çalışanın geçen vergi yılında HMRC'nin henüz kabul etmediği bir bordrosu var.",
    en: "HMRC has not yet accepted every payroll of the employee in the last tax year.",
  },
  ARREARS_NO_CODE: {
    code: "ARREARS_NO_CODE",
    tr: "Çalışanın geçen vergi yılındaki son bordrosunda geçerli bir vergi kodu yok.",
    en: "The employee's last payroll of the last tax year has no valid tax code.",
  },
  ARREARS_NO_YEAR: {
    code: "ARREARS_NO_YEAR",
    tr: "Çalışanın geçen vergi yılında burada bordrosu yok.",
    en: "The employee has no payroll here in the last tax year.",
  },
  ARREARS_NO_CONFIG: {
    code: "ARREARS_NO_CONFIG",
    tr: "Geçen vergi yılının vergi dilimleri sistemde yok.",
    en: "The tax bands of the last tax year are not in the system.",
  },
} as const satisfies Record<ArrearsErrorCode, Refusal>;

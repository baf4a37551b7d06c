/** Why a sick record isn't stored. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { Refusal } from "@quorvex/contracts/refusal";

const TEXTS = {
  SSP_BAD_PATTERN: {
    tr: "Haftalık iş günleri geçersiz.",
    en: "Invalid qualifying days.",
  },
  SSP_BAD_DATES: {
    tr: "Yokluk tarihleri geçersiz (başlangıç zorunlu, bitiş başlangıçtan önce olamaz).",
    en: "Invalid absence dates (start required, end not before start).",
  },
  SSP_OVERLAP: {
    tr: "Yokluklar çakışıyor; her gün yalnız bir yoklukta olabilir.",
    en: "Absences overlap; a day can be in one absence only.",
  },
  SSP_AWE_NEEDED: {
    tr: "Bu yokluk için ortalama haftalık kazanç bulunamadı (öncesinde ödeme yok). Tutarı elle girin.",
    en: "No average weekly earnings could be found for this absence (no earlier pay). Enter it manually.",
  },
  SSP_BAD_AWE: {
    tr: "Ortalama haftalık kazanç geçersiz.",
    en: "Invalid average weekly earnings.",
  },
  SSP_TOO_MANY: {
    tr: "En fazla 100 yokluk kaydı tutulabilir.",
    en: "At most 100 absences can be kept.",
  },
} as const satisfies Record<string, Pick<Refusal, "tr" | "en">>;

export type SickRefusalCode = keyof typeof TEXTS;

export interface SickRefusal extends Refusal {
  code: SickRefusalCode;
  /**
   * The index of the invalid absence: in the list as sent or, for an overlap or missing earnings, sorted by
   * start.
   */
  index?: number;
  /** The first day of the absence whose earnings are missing. */
  start?: Day;
}

export function sickRefusal(code: SickRefusalCode, index?: number, start?: Day): SickRefusal {
  return {
    code,
    ...TEXTS[code],
    ...(index !== undefined && { index }),
    ...(start !== undefined && { start }),
  };
}

/** The refusals of the payroll ID settings. */
import type { Refusal } from "@quorvex/contracts/refusal";
import type { SettingsCode } from "./numberingSettings.ts";

/**
 * Keyed by SettingsCode, so a code added to that type doesn't compile until it has both texts
 * here. The entries leave out `code` because the key already is the code; `settingsRefused` puts
 * it back.
 */
export const SETTINGS_MSG: Readonly<Record<SettingsCode, Omit<Refusal, "code">>> = {
  SETTINGS_DIGITS: { tr: "Hane sayısı 1–4 olmalı", en: "Digits must be 1–4" },
  SETTINGS_SEPARATOR: { tr: "Ayraç geçersiz", en: "Invalid separator" },
  SETTINGS_PREFIX: {
    tr: "Önek 1–10 harf ya da rakam olmalı (Türkçe harfler çevrilir)",
    en: "The prefix must be 1–10 letters or digits",
  },
  SETTINGS_PREFIX_LETTERS: {
    tr: "Baş harf önekinde yalnız harf olur",
    en: "An initials prefix has letters only",
  },
  SETTINGS_PREFIX_NEEDS_SEPARATOR: {
    tr: 'Önek rakamla bitiyor: numarayla karışmasın diye bir ayraç seçin (ör. "-")',
    en: "The prefix ends with a digit: choose a separator so it does not run into the number",
  },
};
/**
 * Shares its code with ACCOUNT_ONLY, so a client can tell the two apart only by their texts.
 */
export const OWNER_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Numaralandırma ayarını yalnız şirketin hesap sahibi değiştirebilir",
  en: "Only the company's account owner can change the numbering",
};
export const ACCOUNT_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Yalnız hesap sahibi",
  en: "Account owner only",
};
/**
 * The limit of 35 is written out in both texts, so a change to it must be made in each of them.
 */
export const TOO_LONG: Refusal = {
  code: "SETTINGS_TOO_LONG",
  tr: "Bu biçimle numara 35 karakteri aşıyor",
  en: "IDs in this format would exceed 35 characters",
};
export const AMBIGUOUS: Refusal = {
  code: "SETTINGS_SERIES_AMBIGUOUS",
  tr: "Şirkette eşit sayıda iki ayrı numara düzeni var; hangisinin süreceğini biçim olarak seçin",
  en: "The company uses two numbering patterns equally; choose the format",
};
export const NEXT_NUMBER: Refusal = {
  code: "SETTINGS_NEXT_NUMBER",
  tr: "Sıradaki numara pozitif bir tam sayı olmalı",
  en: "The next number must be a positive whole number",
};
export const CUSTOM_DEFAULT: Refusal = {
  code: "SETTINGS_FORMAT",
  tr: 'Varsayılan için "kendi önekim" seçilemez (her şirkette ayrı ayarlanır)',
  en: "A custom prefix is set per company",
};
/**
 * Carries no HTTP status. `refusedWith`, for example, would answer it with 400 unless the caller
 * adds another status.
 */
export const COMPANY_NOT_FOUND: Refusal = {
  code: "COMPANY_NOT_FOUND",
  tr: "Şirket bulunamadı",
  en: "Company not found",
};
export const BAD_EMPLOYEE_ID: Refusal = {
  code: "BAD_EMPLOYEE_ID",
  tr: "Geçersiz çalışan",
  en: "Invalid employee",
};

/** A used number is never given again. */
export function nextNumberUsed(highest: string | null): Refusal {
  // A function rather than a constant, because both texts quote the highest used ID: with "EMP042"
  // the English one contains "(highest: EMP042)".
  return {
    code: "SETTINGS_NEXT_NUMBER_USED",
    tr: `Bu numara ya da daha büyüğü kullanıldı (kullanılmış en yüksek: ${highest}); kullanılmış bir numara yeniden verilmez`,
    en: `This number or a higher one was used (highest: ${highest}); used numbers are never given again`,
  };
}

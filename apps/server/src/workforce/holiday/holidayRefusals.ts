/*
 * Holds refusals of the holiday handlers, each with a code and its text in Turkish and English.
 * The HTTP status isn't part of them: the handler gives it when it refuses.
 */
import type { Refusal } from "@quorvex/contracts/refusal";

export const PAYDATE_INVALID: Refusal = {
  code: "HOLIDAY_PAYDATE_INVALID",
  tr: "Ödeme tarihi geçersiz",
  en: "The payment date is not valid",
};
export const DAY_INVALID: Refusal = {
  code: "HOLIDAY_DAY_INVALID",
  tr: "Tarih geçersiz",
  en: "The date is not valid",
};
export const EMPLOYEE_ID_INVALID: Refusal = {
  code: "EMPLOYEE_ID_INVALID",
  tr: "Çalışan kimliği geçersiz",
  en: "Invalid employee id",
};
export const EMPLOYEE_NOT_FOUND: Refusal = {
  code: "EMPLOYEE_NOT_FOUND",
  tr: "Çalışan bulunamadı",
  en: "Employee not found",
};
export const NOT_SIGNED_IN: Refusal = {
  code: "UNAUTHORIZED",
  tr: "Oturum bulunamadı",
  en: "Not signed in",
};
/**
 * The answer to a change of the holiday year when the owner check fails with a status other than
 * 401.
 */
export const OWNER_ONLY: Refusal = {
  code: "SETTINGS_NOT_ALLOWED",
  tr: "Tatil yılını yalnız şirketin hesap sahibi değiştirebilir",
  en: "Only the company's account owner can change the holiday year",
};
/**
 * `putPlan` looks up its refusal of a planned day under this same code, so tell the two apart by
 * their texts.
 */
export const PLAN_ID_INVALID: Refusal = {
  code: "HOLIDAY_PLAN_INVALID",
  tr: "Kayıt kimliği geçersiz",
  en: "Invalid record id",
};
export const PLAN_NOT_FOUND: Refusal = {
  code: "HOLIDAY_PLAN_NOT_FOUND",
  tr: "Planlı tatil bulunamadı",
  en: "Planned holiday not found",
};

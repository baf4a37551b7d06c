/*
 * Holds the refusals of the request services, each a tuple of HTTP status, code and a message in
 * Turkish and English. The services wrap a tuple in a `PhoneError` at the point where they refuse.
 * Field errors take another way: their tuple stays private, and `invalidFields` joins it to the
 * fields at fault.
 */
import type { FieldErrors } from "@quorvex/contracts/requestPayloads";
import { REQUEST_LIMITS } from "@quorvex/contracts/serviceRequest";
import { PhoneError, type PhoneRefusal } from "../phoneError.ts";

const VALIDATION: PhoneRefusal = [
  400,
  "MOBILE_VALIDATION",
  "Bazı alanlar eksik ya da geçersiz. / Some fields are missing or not valid.",
];

export const BAD_KIND: PhoneRefusal = [
  400,
  "MOBILE_BAD_KIND",
  "Bu talep türü buradan açılamaz. / This type of request cannot be opened here.",
];
/**
 * The 12 months are written out in the text, while the check in `assertNotLongGone` uses
 * `LEAVER_REQUEST_MS`; the two have to be changed together.
 */
export const LEAVER_CLOSED: PhoneRefusal = [
  403,
  "MOBILE_LEAVER_CLOSED",
  "İşten ayrılmanızın üzerinden 12 aydan fazla geçtiği için talep yazamazsınız. / You left more than 12 months ago, so you can no longer send requests.",
];
export const REQUEST_CLOSED: PhoneRefusal = [
  409,
  "MOBILE_REQUEST_CLOSED",
  "Bu talep kapandı. / This request is closed.",
];
export const REQUEST_FULL: PhoneRefusal = [
  409,
  "REQUEST_FULL",
  `Bir talepte en fazla ${REQUEST_LIMITS.messages} mesaj olabilir; lütfen yeni bir talep açın. / A request can have at most ${REQUEST_LIMITS.messages} messages; please open a new one.`,
];
/**
 * Covers both a move that the status rules forbid and a write that lost to a simultaneous change.
 */
export const BAD_TRANSITION: PhoneRefusal = [
  409,
  "REQUEST_BAD_TRANSITION",
  "Talep şu anki durumunda bu değişikliğe izin vermiyor. / The request cannot be changed this way in its current status.",
];
export const RESOLUTION_REQUIRED: PhoneRefusal = [
  400,
  "REQUEST_RESOLUTION_REQUIRED",
  "Talebi kapatmak için bir sonuç seçin. / Choose an outcome to close the request.",
];
export const REOPEN_NOT_CLOSED: PhoneRefusal = [
  409,
  "MOBILE_REOPEN_NOT_CLOSED",
  "Yalnız çözülen ya da reddedilen bir talep yeniden açılabilir. / Only a resolved or rejected request can be reopened.",
];
export const REOPEN_ALREADY: PhoneRefusal = [
  409,
  "MOBILE_REOPEN_ALREADY",
  "Bu talep zaten bir kez yeniden açıldı. / This request has already been reopened once.",
];
export const REOPEN_EXPIRED: PhoneRefusal = [
  409,
  "MOBILE_REOPEN_EXPIRED",
  "Yeniden açmak için 14 günlük süre doldu. / The 14 days for reopening have passed.",
];
export const NOT_CREATED: PhoneRefusal = [
  500,
  "MOBILE_SERVER_ERROR",
  "Talep oluşturulamadı. / Could not create the request.",
];

/**
 * Maps each field to a reason, such as `{ text: "too_long" }`. It returns the error and doesn't
 * throw it, so callers write `throw invalidFields(...)`.
 */
export function invalidFields(fields: FieldErrors): PhoneError {
  return new PhoneError(VALIDATION, { fields });
}

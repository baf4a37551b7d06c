/** Every refusal of the mobile API's own code: status, code and message. */
import type { MobileErrorCode, MobileErrorExtras } from "@quorvex/contracts/mobileErrors";
import { SERVER_ERROR_MESSAGE } from "../../../platform/requests/answers.ts";
import { NOT_FOUND, PERMISSION_DENIED, PhoneError } from "../../services/phoneError.ts";

/**
 * Shared by `stepUpLocked` and `codeLocked`, which both answer 423. Only their codes tell a client
 * which of the two checks is locked. `loginLocked` and `rateLimited` answer 429 and have texts of
 * their own, so a change here doesn't reach them.
 */
const TOO_MANY_ATTEMPTS = "Çok fazla deneme. / Too many attempts.";
/**
 * Stands in both `codeWrong` and `totpWrong`. A person reads the same sentence for either kind of
 * code, while the client can still tell them apart by `MOBILE_OTP_WRONG` and `MOBILE_TOTP_WRONG`.
 */
const WRONG_CODE = "Kod hatalı. / The code is incorrect.";
/**
 * `downloadInvalid` and `downloadExpired` show the same text, but differ in status and code: 401
 * with `MOBILE_UNAUTHORIZED` against 410 with `MOBILE_DL_EXPIRED`. A client that has to react
 * differently must look at those, not at the message.
 */
const INVALID_DOWNLOAD = "İndirme bağlantısı geçersiz. / Download link invalid.";
/**
 * Used with one code, `MOBILE_DOC_UNAVAILABLE`, under two statuses: 404 in `documentMissing` and
 * 502 in `documentUnavailable`. Here the status is the only thing that differs.
 */
const NO_DOCUMENT = "Belge alınamadı. / Document unavailable.";

/**
 * The key is the server's own name for a case, and the client doesn't get it from this tuple of
 * status, code and message. Names may therefore share a code: `sessionRevoked`, `deviceGone` and
 * `refreshReused` all send 401 with `MOBILE_SESSION_REVOKED`, each with its own text. Messages put
 * Turkish before English, divided by a slash. `satisfies` checks each code against the contract
 * but keeps the exact keys; a plain `Record<string, …>` annotation would widen them to `string`,
 * and `RefusalName` would then accept a misspelt name.
 */
const OWN_REFUSALS = {
  unreadableBody: [
    400,
    "MOBILE_BAD_REQUEST_BODY",
    "İstek gövdesi okunamadı. / The request body could not be read.",
  ],
  badRequest: [400, "MOBILE_BAD_REQUEST", "Geçersiz istek. / Invalid request."],
  invalidFields: [400, "MOBILE_VALIDATION", "Geçersiz alanlar. / Invalid fields."],
  updateRequired: [
    426,
    "MOBILE_UPDATE_REQUIRED",
    "Uygulamanızı güncelleyin. / Please update the app.",
  ],
  rateLimited: [429, "MOBILE_RATE_LIMITED", "Çok fazla istek. / Too many requests."],
  serverError: [500, "MOBILE_SERVER_ERROR", SERVER_ERROR_MESSAGE],
  shortServerError: [500, "MOBILE_SERVER_ERROR", "Sunucu hatası. / Server error."],

  unauthorized: [401, "MOBILE_UNAUTHORIZED", "Oturum gerekli. / Authentication required."],
  tokenExpired: [
    401,
    "MOBILE_TOKEN_EXPIRED",
    "Oturum süresi doldu, yenileniyor. / Your session has expired; refreshing.",
  ],
  sessionRevoked: [
    401,
    "MOBILE_SESSION_REVOKED",
    "Oturum sona erdi, yeniden giriş yapın. / Your session has ended; sign in again.",
  ],
  deviceGone: [401, "MOBILE_SESSION_REVOKED", "Oturum sona erdi. / Your session has ended."],
  stateUnavailable: [
    503,
    "MOBILE_AUTH_STATE_UNAVAILABLE",
    "Hesap durumu okunamadı. / The account state could not be read.",
  ],
  mfaRequired: [
    403,
    "MOBILE_MFA_REQUIRED",
    "İşveren bölümü için doğrulama gerekli. / Verification is required for the employer area.",
  ],

  stepUpRequired: [
    401,
    "MOBILE_STEPUP_REQUIRED",
    "Bu işlem için doğrulama gerekli. / This action needs verification.",
  ],
  stepUpUsed: [
    401,
    "MOBILE_STEPUP_USED",
    "Doğrulama süresi doldu, tekrar deneyin. / The verification has expired; try again.",
  ],
  stepUpLocked: [423, "MOBILE_STEPUP_LOCKED", TOO_MANY_ATTEMPTS],
  stepUpInvalid: [
    400,
    "MOBILE_STEPUP_INVALID",
    "Doğrulama geçersiz ya da süresi dolmuş. / The verification is invalid or has expired.",
  ],
  stepUpWrong: [
    400,
    "MOBILE_STEPUP_WRONG",
    "Parola ya da kod hatalı. / The password or code is incorrect.",
  ],
  unknownAction: [400, "MOBILE_BAD_REQUEST", "Bilinmeyen işlem. / Unknown action."],

  credentialsMissing: [
    400,
    "MOBILE_BAD_REQUEST",
    "E-posta, şifre ve cihaz gerekli. / Email, password and device are required.",
  ],
  loginLocked: [
    429,
    "MOBILE_LOGIN_LOCKED",
    "Çok fazla deneme, sonra tekrar deneyin. / Too many attempts; try again later.",
  ],
  badCredentials: [
    401,
    "MOBILE_BAD_CREDENTIALS",
    "E-posta veya şifre hatalı. / Email or password is incorrect.",
  ],
  challengeInvalid: [
    401,
    "MOBILE_CHALLENGE_INVALID",
    "Oturum adımı geçersiz. / The sign-in step is invalid.",
  ],
  refreshReused: [
    401,
    "MOBILE_SESSION_REVOKED",
    "Oturum güvenlik nedeniyle sona erdi, yeniden giriş yapın. / Your session ended for security; sign in again.",
  ],
  refreshInvalid: [
    401,
    "MOBILE_UNAUTHORIZED",
    "Yenileme tokenı geçersiz. / The refresh token is invalid.",
  ],

  tooManyCodes: [429, "MOBILE_RATE_LIMITED", "Çok fazla kod isteği. / Too many code requests."],
  codeLocked: [423, "MOBILE_OTP_LOCKED", TOO_MANY_ATTEMPTS],
  codeWrong: [400, "MOBILE_OTP_WRONG", WRONG_CODE],
  codeExpired: [
    400,
    "MOBILE_OTP_INVALID",
    "Kod geçersiz ya da süresi doldu. / The code is invalid or has expired.",
  ],
  codeInvalid: [400, "MOBILE_OTP_INVALID", "Kod geçersiz. / The code is invalid."],

  totpWrong: [400, "MOBILE_TOTP_WRONG", WRONG_CODE],
  totpNotEnabled: [
    400,
    "MOBILE_TOTP_NOT_ENABLED",
    "Doğrulayıcı açık değil. / The authenticator is not enabled.",
  ],
  totpAlready: [
    409,
    "MOBILE_TOTP_ALREADY",
    "Doğrulayıcı zaten açık. / The authenticator is already enabled.",
  ],
  totpNoSetup: [
    400,
    "MOBILE_TOTP_NO_SETUP",
    "Önce kurulum yapın. / Set up the authenticator first.",
  ],

  resetExpired: [
    400,
    "MOBILE_RESET_INVALID",
    "Bağlantı geçersiz ya da süresi dolmuş. / This link is invalid or has expired.",
  ],
  resetInvalid: [400, "MOBILE_RESET_INVALID", "Bağlantı geçersiz. / This link is invalid."],
  passwordReused: [
    400,
    "MOBILE_PASSWORD_REUSED",
    "Yeni şifre eskisiyle aynı olamaz. / The new password cannot be the same as the old one.",
  ],
  currentPasswordWrong: [
    400,
    "MOBILE_CURRENT_PASSWORD_WRONG",
    "Mevcut şifre hatalı. / The current password is incorrect.",
  ],

  accountNotFound: [404, "MOBILE_ACCOUNT_NOT_FOUND", "Hesap bulunamadı. / Account not found."],
  badLocale: [400, "MOBILE_BAD_REQUEST", "Dil en ya da tr olmalı. / Locale must be en or tr."],
  badPrefs: [
    400,
    "MOBILE_BAD_REQUEST",
    "Geçersiz bildirim tercihi. / Invalid notification preferences.",
  ],
  nothingToChange: [400, "MOBILE_BAD_REQUEST", "Değiştirilecek alan yok. / Nothing to change."],
  badProvider: [
    400,
    "MOBILE_BAD_REQUEST",
    "provider apns ya da fcm olmalı. / provider must be apns or fcm.",
  ],
  emailInvalid: [400, "MOBILE_EMAIL_INVALID", "Geçerli bir e-posta girin. / Enter a valid email."],
  emailSame: [
    400,
    "MOBILE_EMAIL_SAME",
    "Yeni e-posta mevcutla aynı. / The new email is the same as the current one.",
  ],
  emailTaken: [409, "MOBILE_EMAIL_TAKEN", "Bu e-posta kullanılıyor. / This email is in use."],
  accountExists: [
    409,
    "MOBILE_EMAIL_TAKEN",
    "Bu e-posta ile zaten bir hesap var; giriş yapın. / An account with this email already exists; please sign in.",
  ],
  exportUnavailable: [
    503,
    "MOBILE_EXPORT_UNAVAILABLE",
    "Dışa aktarma şu an başlatılamıyor, tekrar deneyin. / The export cannot be started right now, please try again.",
  ],
  inviteInvalid: [
    404,
    "MOBILE_INVITE_INVALID",
    "Davet bulunamadı ya da süresi doldu. / The invite was not found or has expired.",
  ],
  nothingToMark: [400, "MOBILE_BAD_REQUEST", "ids ya da all gerekli. / ids or all is required."],

  badDocumentKind: [400, "MOBILE_BAD_REQUEST", "Geçersiz belge türü. / Invalid document kind."],
  downloadInvalid: [401, "MOBILE_UNAUTHORIZED", INVALID_DOWNLOAD],
  downloadExpired: [410, "MOBILE_DL_EXPIRED", INVALID_DOWNLOAD],
  downloadOtherDevice: [401, "MOBILE_UNAUTHORIZED", "Bu cihaz için değil. / Not for this device."],
  downloadUsed: [410, "MOBILE_DL_USED", "Bağlantı zaten kullanıldı. / Link already used."],
  downloadUnavailable: [
    503,
    "MOBILE_DL_UNAVAILABLE",
    "İndirme şu an hazırlanamıyor, tekrar deneyin. / Download cannot be prepared right now, please try again.",
  ],
  documentMissing: [404, "MOBILE_DOC_UNAVAILABLE", NO_DOCUMENT],
  documentUnavailable: [502, "MOBILE_DOC_UNAVAILABLE", NO_DOCUMENT],
  pdfNotReady: [404, "MOBILE_PDF_NOT_READY", "MOBILE_PDF_NOT_READY"],
  uploadFieldsMissing: [
    400,
    "MOBILE_BAD_REQUEST",
    "name, mime, size gerekli. / name, mime, size required.",
  ],
  uploadUnavailable: [
    502,
    "MOBILE_UPLOAD_UNAVAILABLE",
    "Yükleme şu an yapılamıyor. / Upload is unavailable right now.",
  ],
  folderForbidden: [
    403,
    "MOBILE_FORBIDDEN",
    "Bu klasör erişiminizde değil. / This folder is not in your access.",
  ],

  notHourly: [
    400,
    "MOBILE_HOURS_NOT_HOURLY",
    "Saat girişi yalnız saatlik çalışanlar içindir. / Hours entry is for hourly employees only.",
  ],
  frequencyUnsupported: [
    400,
    "MOBILE_HOURS_FREQ_UNSUPPORTED",
    "Bu ödeme sıklığı için saat girişi desteklenmiyor. / Hours entry is not supported for this pay frequency.",
  ],
  noEmail: [400, "MOBILE_NO_EMAIL", "Geçerli bir e-posta gerekli. / A valid email is required."],
  appDisabled: [
    409,
    "MOBILE_APP_DISABLED",
    "Bu şirket için işveren uygulaması kapalı. / The employer app is off for this company.",
  ],
  transferUnavailable: [
    502,
    "MOBILE_TRANSFER_UNAVAILABLE",
    "Devir servisi geçici olarak kullanılamıyor. / The transfer service is temporarily unavailable.",
  ],
} as const satisfies Record<string, readonly [number, MobileErrorCode, string]>;

/**
 * The two shared refusals come from the services' `phoneError` module, so that a service can use
 * them without importing from the API layer. They are spread in last: an entry called `notFound`
 * or `permissionDenied` in the table above would be silently replaced by the imported one.
 */
const REFUSALS = { ...OWN_REFUSALS, notFound: NOT_FOUND, permissionDenied: PERMISSION_DENIED };

/**
 * Follows from the table, so a new entry is usable by name at once, and removing one breaks the
 * build wherever it is still named. `found` takes such a name for its `otherwise`, and the router
 * for its `unexpected` option.
 */
export type RefusalName = keyof typeof REFUSALS;

/**
 * Builds the error but doesn't throw it. A handler or guard has to write `throw refusal(...)`,
 * since a bare call has no effect. A middleware that answers by itself can hand the result to
 * `fail` instead, as the rate limiters do. `extra` carries values that belong to one occurrence:
 * the limiter with a window of 5 minutes passes `retryAfter: 300`, which is 300,000 ms divided by
 * 1000.
 */
export function refusal(name: RefusalName, extra: MobileErrorExtras = {}): PhoneError {
  // The tuple is shared by all refusals of that name, so nothing of a single request may be
  // written into it. The extras are copied, and a caller that later changes its own object doesn't
  // change the error. The copy is shallow.
  return new PhoneError(REFUSALS[name], { ...extra });
}

/** Another person's record must be refused exactly like a missing one. */
export function found<T>(record: T | null | undefined, otherwise: RefusalName = "notFound"): T {
  // Tests for any falsy value, not just null and undefined: `false`, 0 or an empty string are
  // refused too, so don't pass a value for which those are valid results. There is no check of
  // ownership here. The lookup itself must be limited to what the account may see and give nothing
  // for another person's record; then both cases take this same path and get the same status, code
  // and message.
  if (!record) throw refusal(otherwise);
  // Null and undefined are gone from the type here, so a lookup can be wrapped in one expression,
  // as in `found(await resolveInvite(params.token), "inviteInvalid")`.
  return record;
}

/** How the mobile API refuses. The phone chooses its texts by status and code. */
import type { PermissionKey } from "./phoneAccess.ts";

/** The mobile API's own codes. The services behind it add theirs, such as `MOBILE_CHAT_OFF` and `TRANSFER_RATE`. */
export type MobileErrorCode =
  | "MOBILE_BAD_REQUEST_BODY"
  | "MOBILE_BAD_REQUEST"
  | "MOBILE_VALIDATION"
  | "MOBILE_NOT_FOUND"
  | "MOBILE_FORBIDDEN"
  | "MOBILE_UPDATE_REQUIRED"
  | "MOBILE_RATE_LIMITED"
  | "MOBILE_SERVER_ERROR"
  // Access
  | "MOBILE_UNAUTHORIZED"
  | "MOBILE_TOKEN_EXPIRED"
  | "MOBILE_SESSION_REVOKED"
  | "MOBILE_AUTH_STATE_UNAVAILABLE"
  | "MOBILE_MFA_REQUIRED"
  | "MOBILE_PERMISSION_DENIED"
  | "MOBILE_STEPUP_REQUIRED"
  | "MOBILE_STEPUP_USED"
  | "MOBILE_STEPUP_LOCKED"
  | "MOBILE_STEPUP_INVALID"
  | "MOBILE_STEPUP_WRONG"
  // Sign-in and account
  | "MOBILE_LOGIN_LOCKED"
  | "MOBILE_BAD_CREDENTIALS"
  | "MOBILE_CHALLENGE_INVALID"
  | "MOBILE_OTP_LOCKED"
  | "MOBILE_OTP_WRONG"
  | "MOBILE_OTP_INVALID"
  | "MOBILE_TOTP_WRONG"
  | "MOBILE_TOTP_NOT_ENABLED"
  | "MOBILE_TOTP_ALREADY"
  | "MOBILE_TOTP_NO_SETUP"
  | "MOBILE_RESET_INVALID"
  | "MOBILE_PASSWORD_REUSED"
  | "MOBILE_PASSWORD_WEAK"
  | "MOBILE_CURRENT_PASSWORD_WRONG"
  | "MOBILE_ACCOUNT_NOT_FOUND"
  | "MOBILE_EMAIL_INVALID"
  | "MOBILE_EMAIL_SAME"
  | "MOBILE_EMAIL_TAKEN"
  | "MOBILE_EXPORT_UNAVAILABLE"
  // Documents and files
  | "MOBILE_DL_EXPIRED"
  | "MOBILE_DL_USED"
  | "MOBILE_DL_UNAVAILABLE"
  | "MOBILE_DOC_UNAVAILABLE"
  | "MOBILE_PDF_NOT_READY"
  | "MOBILE_UPLOAD_UNAVAILABLE"
  | "MOBILE_UPLOAD_FAILED"
  // Employers and invitations
  | "MOBILE_HOURS_NOT_HOURLY"
  | "MOBILE_HOURS_FREQ_UNSUPPORTED"
  | "MOBILE_INVITE_INVALID"
  | "MOBILE_INVITE_ACCEPTED"
  | "MOBILE_NO_EMAIL"
  | "MOBILE_APP_DISABLED"
  | "MOBILE_TRANSFER_UNAVAILABLE";

/** What some refusals carry beside their code. */
export interface MobileErrorExtras {
  /** With 426. */
  minAppVersion?: string;
  /** Seconds. */
  retryAfter?: number;
  /** The permission that the link lacks, or the unknown key that was sent. */
  key?: PermissionKey | (string & {});
  /** By field path: "required", "invalid", "too_long", "range"... */
  fields?: Record<string, string>;
  /** Tries left after a wrong code or answer. */
  remaining?: number;
  lockedUntil?: string;
  /** The stored version, with `MOBILE_PERMISSIONS_STALE`. */
  permissionsVersion?: number;
  /** The only address that can accept the invitation, masked. */
  email?: string;
}

export interface MobileErrorBody extends MobileErrorExtras {
  success: false;
  code: MobileErrorCode | (string & {});
  /** "Türkçe / English". */
  message: string;
}

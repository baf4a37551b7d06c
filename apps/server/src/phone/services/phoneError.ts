/** The refusals of the phone's services. The mobile API and the desktop's routes both answer them as they are. */
import type { Response } from "express";
import { refusedByCode } from "../../platform/requests/refused.ts";

/** The message is "Türkçe / English". */
export type PhoneRefusal = readonly [status: number, code: string, message?: string];

export class PhoneError extends Error {
  readonly status: number;
  readonly code: string;
  /** More members of the response body, such as `fields` or `lockedUntil`. */
  readonly extra: Readonly<Record<string, unknown>>;

  constructor([status, code, message]: PhoneRefusal, extra: PhoneError["extra"] = {}) {
    super(message);
    this.status = status;
    this.code = code;
    this.extra = extra;
  }
}

export const NOT_FOUND: PhoneRefusal = [404, "MOBILE_NOT_FOUND", "Bulunamadı. / Not found."];
export const PERMISSION_DENIED: PhoneRefusal = [
  403,
  "MOBILE_PERMISSION_DENIED",
  "Bu işlem için yetkiniz yok. / You do not have permission for this.",
];

export function sendPhoneError(res: Response, { status, code, message, extra }: PhoneError): void {
  refusedByCode(status, code, { ...(message && { message }), ...extra }).send(res);
}

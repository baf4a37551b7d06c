import type { MobileErrorBody } from "@quorvex/contracts/mobileErrors";
import type { TextKey } from "../i18n/translate";

export const ERR = {
  TOKEN_EXPIRED: "MOBILE_TOKEN_EXPIRED",
  BAD_CREDENTIALS: "MOBILE_BAD_CREDENTIALS",
  LOGIN_LOCKED: "MOBILE_LOGIN_LOCKED",
  SESSION_REVOKED: "MOBILE_SESSION_REVOKED",
} as const;

/** How a write can be asked whether it has arrived. Without either, it is sent again. */
export interface Asked {
  /** Reads the record that tells. Resolves with the answer that got lost, or null if nothing has arrived. */
  ask?: () => Promise<unknown>;
  /** Nobody can tell: what the person should do. */
  advice?: TextKey;
}

/** The status and the refusal's body. Without a response every member is absent. */
export type ErrorRecord = Partial<Omit<MobileErrorBody, "success">> &
  Asked & {
    status?: number;
    /** On a 401 whose token couldn't be renewed for this reason: the session may well be alive. */
    sessionUnknown?: "no_response" | "server_error";
    /** Some send of this write got no answer. Also on the refusal of a repeat, which says nothing about the first. */
    isLost?: boolean;
    /** When the last send of a write ended: a read that began later shows whether it has arrived. */
    failedAt?: number;
  };

export class ApiError extends Error {
  readonly record: ErrorRecord;

  constructor(record: ErrorRecord = {}) {
    super(record.status ? `${record.status} ${record.code ?? ""}` : "no response");
    this.record = record;
  }
}

export function errorOf(error: unknown): ErrorRecord {
  return error instanceof ApiError ? error.record : {};
}

/** True if a write may have been done all the same: without an answer, and after a failure of the server. */
export function isUnknown(error: unknown): boolean {
  const { status = 500, sessionUnknown } = errorOf(error);
  return status >= 500 && sessionUnknown === undefined;
}

/** True without a response, and for one that says nothing about what was asked for: a server error or a limit. */
export function isUnanswered(error: unknown): boolean {
  const { status = 0, sessionUnknown } = errorOf(error);
  return status === 0 || status === 429 || status >= 500 || sessionUnknown !== undefined;
}

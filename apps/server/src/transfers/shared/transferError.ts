/** Every refusal of the transfer service. */
import {
  type NotTransferableReason,
  type OpenItem,
  TRANSFER_LIMITS,
  type TransferErrorBody,
  type TransferErrorCode,
} from "@quorvex/contracts/companyTransfer";
import { bothLanguages } from "../../platform/requests/refused.ts";

/**
 * Turns each refusal of the transfer service into one error type that carries an HTTP status, a
 * code and a bilingual public text. Operations throw what a function of refusal builds; the
 * TransferError constructor looks its code up in REFUSALS, and refusalOf later tells such an error
 * from an unexpected one. TRANSFER_SERVER_ERROR is excluded, so it can't be thrown as a refusal;
 * the routes supply it themselves. unlessChanged serves callers for which a lost race is a normal
 * outcome.
 */
type Code = Exclude<TransferErrorCode, "TRANSFER_SERVER_ERROR">;
type Extra = Omit<TransferErrorBody, "success" | "code" | "message">;

/**
 * The satisfies clause makes a code of the contract without an entry here a compile error, so the
 * lookup in the constructor can't miss. Several codes share a status, such as 409 for
 * TRANSFER_STATE and TRANSFER_BLOCKED, so a client has to tell them apart by code.
 */
const REFUSALS = {
  TRANSFER_FORBIDDEN: [403, "Bu işlem için yetkiniz yok", "You are not allowed to do this"],
  TRANSFER_NOT_FOUND: [404, "Kayıt bulunamadı", "Not found"],
  TRANSFER_STATE: [
    409,
    "Devrin şu anki durumu bu işleme izin vermiyor",
    "The transfer's current state does not allow this",
  ],
  TRANSFER_ALREADY_OPEN: [
    409,
    "Bu şirket için açık bir devir zaten var",
    "This company already has an open transfer",
  ],
  TRANSFER_NOT_TRANSFERABLE: [422, "Bu şirket devredilemez", "This company cannot be transferred"],
  TRANSFER_TARGET_NOT_FOUND: [404, "Bu koda sahip bir agent yok", "No agent has this code"],
  TRANSFER_ALREADY_YOURS: [
    409,
    "Bu kod şirketin mevcut bürosuna ait",
    "This code belongs to the company's current agent",
  ],
  TRANSFER_RATE: [
    429,
    "Çok fazla deneme; daha sonra tekrar deneyin",
    "Too many attempts; try again later",
  ],
  TRANSFER_DECLARATION_REQUIRED: [
    400,
    "Devam etmek için beyanı onaylayın",
    "Confirm the declaration to continue",
  ],
  TRANSFER_BLOCKED: [
    409,
    "Tamamlanmamış bordro işleri devri engelliyor",
    "Open payroll work blocks the transfer",
  ],
  TRANSFER_BAD_INPUT: [400, "Girilen değer geçersiz", "The value entered is not valid"],
  TRANSFER_BAD_REASON: [
    400,
    `En çok ${TRANSFER_LIMITS.reason} karakterlik bir gerekçe yazın`,
    `Give a reason of at most ${TRANSFER_LIMITS.reason} characters`,
  ],
  TRANSFER_BAD_TEAM: [
    400,
    "Seçilen kişi ekibinizin etkin bir üyesi değil",
    "The person chosen is not an active member of your team",
  ],
  TRANSFER_REVERT_CLOSED: [
    409,
    "Bu devir artık geri alınamaz",
    "This transfer can no longer be reversed",
  ],
  TRANSFER_STEP_UP_REQUIRED: [
    403,
    "Devam etmek için kimliğinizi yeniden doğrulayın",
    "Confirm your identity again to continue",
  ],
  TRANSFER_DIRECTOR_OFF: [403, "Direktör onayı kapalı", "Director approval is switched off"],
  TRANSFER_DIRECTOR_TOO_NEW: [
    403,
    "Direktör bağı 14 günden yeni",
    "This director link is less than 14 days old",
  ],
  TRANSFER_CODE_FAILED: [500, "Kod üretilemedi", "Could not create a code"],
} as const satisfies Record<Code, readonly [status: number, tr: string, en: string]>;

export class TransferError extends Error {
  readonly status: number;
  readonly code: Code;
  readonly publicText: string;
  /** More fields of the response. */
  readonly extra: Extra;

  constructor(code: Code, extra: Extra = {}) {
    super(code);
    // For refusal.state() this reads the TRANSFER_STATE entry: status 409 and the two texts, with
    // extra left as an empty object. The Error's own message stays the bare code, and only
    // publicText holds the wording for people.
    const [status, tr, en] = REFUSALS[code];
    this.status = status;
    this.code = code;
    this.publicText = bothLanguages({ tr, en });
    this.extra = extra;
  }
}

/** Null for an unexpected error. */
export function refusalOf(error: unknown): TransferError | null {
  return error instanceof TransferError ? error : null;
}

/**
 * These functions build the error but don't throw it: a caller has to write throw refusal.state(),
 * or the refusal has no effect. The ones with a parameter put it into extra under the field name
 * that the response uses.
 */
export const refusal = {
  forbidden: () => new TransferError("TRANSFER_FORBIDDEN"),
  notFound: () => new TransferError("TRANSFER_NOT_FOUND"),
  state: () => new TransferError("TRANSFER_STATE"),
  open: () => new TransferError("TRANSFER_ALREADY_OPEN"),
  notTransferable: (reason: NotTransferableReason) =>
    new TransferError("TRANSFER_NOT_TRANSFERABLE", { reason }),
  target: () => new TransferError("TRANSFER_TARGET_NOT_FOUND"),
  self: () => new TransferError("TRANSFER_ALREADY_YOURS"),
  rate: (retryAfter: number) => new TransferError("TRANSFER_RATE", { retryAfter }),
  declaration: () => new TransferError("TRANSFER_DECLARATION_REQUIRED"),
  blocked: (blockers: OpenItem[]) => new TransferError("TRANSFER_BLOCKED", { blockers }),
  input: (field: string) => new TransferError("TRANSFER_BAD_INPUT", { field }),
  reason: () => new TransferError("TRANSFER_BAD_REASON"),
  team: () => new TransferError("TRANSFER_BAD_TEAM"),
  revertClosed: () => new TransferError("TRANSFER_REVERT_CLOSED"),
  stepUpNeeded: () => new TransferError("TRANSFER_STEP_UP_REQUIRED"),
  directorOff: () => new TransferError("TRANSFER_DIRECTOR_OFF"),
  directorTooNew: () => new TransferError("TRANSFER_DIRECTOR_TOO_NEW"),
  codeFailed: () => new TransferError("TRANSFER_CODE_FAILED"),
};

/** For a step that may lose a race: null if the transfer had changed meanwhile. */
export async function unlessChanged<T>(step: Promise<T>): Promise<T | null> {
  // The step has already started when it arrives here; this only waits for it. The await must stay
  // inside the try, because a promise returned without it would reject past the catch.
  try {
    return await step;
  } catch (error) {
    // Matches on the code, so a TRANSFER_STATE from a forbidden transition or an expired request
    // gives null just like a failed conditional write. A step that itself resolves to null can't
    // be told apart from a lost race.
    if (error instanceof TransferError && error.code === "TRANSFER_STATE") return null;
    throw error;
  }
}

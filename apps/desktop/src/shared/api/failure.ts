import { API_CONFIG } from "./config.ts";

/**
 * What went wrong, as screens and slices see it: the body of the server's refusal with its HTTP
 * status. `Extra` names the other fields of a particular refusal.
 */
export type Failure<Extra = unknown> = Partial<Extra> & {
  /** 0 if the server didn't answer. */
  statusCode: number;
  code?: string;
  message: string;
  messageEn?: string;
  /** The input field at fault. */
  field?: string;
  fields?: string[];
  /** On a write that may have been carried out although it failed. "repeatable": doing it again changes nothing more. */
  unconfirmed?: "repeatable" | "lookFirst";
  /** What a store action was doing, in the user's language. Shown if `message` can't be. */
  fallback?: string;
};

/** What a call rejects with. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly failure: Failure;

  constructor(failure: Failure) {
    super(failure.message || failure.code || `HTTP ${failure.statusCode}`);
    this.failure = failure;
  }
}

function isFailure(value: unknown): value is Failure {
  return typeof value === "object" && value !== null && "statusCode" in value;
}

/** Reads whatever a call or a store action's `unwrap()` has thrown. */
export function toFailure<Extra = unknown>(thrown: unknown): Failure<Extra> {
  const failure = thrown instanceof ApiError ? thrown.failure : thrown;
  if (isFailure(failure)) return failure;
  // Not a refusal but a fault in the client, which must not vanish behind a polite text.
  console.error("[client] unexpected error:", thrown);
  return { statusCode: 0, code: "CLIENT_ERROR", message: "" } as Failure<Extra>;
}

export function isUnanswered({ code }: Failure): boolean {
  return code === "NETWORK_ERROR" || code === "TIMEOUT";
}

/** True if the same read may succeed later. Never retry a write: it may have been carried out. */
export function isRetriableError(error: unknown): boolean {
  if (!error) return false;
  const failure = toFailure(error);
  return isUnanswered(failure) || API_CONFIG.RETRIABLE_STATUS_CODES.includes(failure.statusCode);
}

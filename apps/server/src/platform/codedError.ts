/** A failure that its callers tell apart by a code, and that knows which HTTP status it means. */
export class CodedError extends Error {
  readonly code: string;
  readonly status?: number;

  constructor(code: string, message: string, status?: number) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

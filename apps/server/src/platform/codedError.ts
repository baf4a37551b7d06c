/** An error with a code for callers to branch on, and optionally the HTTP status to answer with. */
export class CodedError extends Error {
  readonly code: string;
  readonly status?: number;

  constructor(code: string, message: string, status?: number) {
    super(message);
    this.code = code;
    this.status = status;
  }
}

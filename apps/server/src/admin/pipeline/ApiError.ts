/** A refusal of the admin API. Throw it anywhere below a handler; the error handler answers with it. */
export class ApiError extends Error {
  override readonly name = "ApiError";
  readonly isOperational = true;
  readonly statusCode: number;
  readonly code: string | undefined;
  readonly details: unknown;

  constructor(statusCode: number, message: string, code?: string, details?: unknown) {
    super(message);
    this.statusCode = statusCode;
    this.code = code;
    this.details = details;
  }

  static badRequest(message: string, code?: string, details?: unknown): ApiError {
    return new ApiError(400, message, code, details);
  }

  /** Only for the caller's own tokens: on a 401 the panel refreshes and repeats the request. */
  static unauthorized(message = "Unauthorized", code?: string): ApiError {
    return new ApiError(401, message, code);
  }

  static forbidden(message = "Forbidden", code?: string): ApiError {
    return new ApiError(403, message, code);
  }

  static notFound(message = "Not found", code?: string): ApiError {
    return new ApiError(404, message, code);
  }

  static conflict(message: string, code?: string): ApiError {
    return new ApiError(409, message, code);
  }

  static locked(message: string, code?: string): ApiError {
    return new ApiError(423, message, code);
  }

  static tooManyRequests(message: string, code?: string): ApiError {
    return new ApiError(429, message, code);
  }
}

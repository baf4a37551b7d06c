/** Log lines of the server processes: the module's tag in brackets, then one line of text. */

export interface Log {
  info(text: string): void;
  warn(text: string): void;
  /** Logs only the error's message: a client library's error object can hold credentials. */
  error(text: string, error?: unknown): void;
}

export function messageOf(error: unknown): string {
  if (!(error instanceof Error)) return String(error);
  // `fetch` says only this of every connection that fails.
  const isVague = error.message === "fetch failed" && error.cause !== undefined;
  return isVague ? `fetch failed: ${codeOf(error.cause)}` : error.message;
}

/** An error's code or name, for errors whose message may quote data that must not be logged. */
export function codeOf(error: unknown): string {
  const { code, name } = (error ?? {}) as { code?: string | number; name?: string };
  return String(code ?? name ?? "error");
}

export function logFor(tag: string): Log {
  return {
    info: (text) => console.log(`[${tag}] ${text}`),
    warn: (text) => console.warn(`[${tag}] ${text}`),
    error: (text, error) =>
      console.error(`[${tag}] ${text}${error === undefined ? "" : ` ${messageOf(error)}`}`),
  };
}

/**
 * For a `.catch` that goes on with a fallback: logs the error first, so that nobody has to guess why something is
 * missing.
 */
export function logged(tag: string, text: string): (error: unknown) => void;
export function logged<Fallback>(
  tag: string,
  text: string,
  fallback: Fallback,
): (error: unknown) => Fallback;
export function logged(tag: string, text: string, fallback?: unknown) {
  return (error: unknown) => {
    logFor(tag).error(text, error);
    return fallback;
  };
}

/** Where pino writes its JSON lines. Its own writer blocks the process for good when the disk is full. */
export const jsonLines = { write: (line: string) => console.log(line.trimEnd()) };

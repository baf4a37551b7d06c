/** One JSON object a line, on standard output. Never pass a whole token, a grant or an answer. */

const LEVELS = ["trace", "debug", "info", "warn", "error", "fatal", "silent"];

export function log(level: "info" | "error", fields: object): void {
  const configured = process.env.LOG_LEVEL ?? "";
  const lowest = LEVELS.includes(configured) ? configured : "info";
  if (LEVELS.indexOf(level) < LEVELS.indexOf(lowest)) return;
  console.log(JSON.stringify({ level, time: new Date().toISOString(), ...fields }));
}

export function maskToken(token: string): string {
  return token.length <= 8 ? "****" : `${token.slice(0, 4)}****${token.slice(-4)}`;
}

interface VerifyAttempt {
  token: string;
  /** Only for a failed view. */
  code?: string;
  durationMs: number;
  ip?: string;
}

export function logVerifyAttempt({ token, code, durationMs, ip }: VerifyAttempt): void {
  log("info", {
    event: "public_document_verify",
    token: maskToken(token),
    status: code === undefined ? "success" : "error",
    code,
    duration_ms: Math.round(durationMs),
    ip,
  });
}

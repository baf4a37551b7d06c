/** Redacts credentials from a request's headers and body before they are logged. */

export const REDACTED = "[redacted]";
const SECRET_HEADERS = new Set([
  "authorization",
  "cookie",
  "set-cookie",
  "x-api-key",
  "proxy-authorization",
]);
const SECRET_KEYS = new Set([
  "password",
  "newpassword",
  "currentpassword",
  "oldpassword",
  "token",
  "secret",
  "refreshtoken",
]);
const DEEPEST = 5;

function isSecretHeader(name: string): boolean {
  const lower = name.toLowerCase();
  return SECRET_HEADERS.has(lower) || lower.startsWith("x-internal-");
}

function isSecretKey(key: string): boolean {
  const lower = key.toLowerCase();
  return SECRET_KEYS.has(lower) || lower.endsWith("password");
}

export function redactHeaders(headers: unknown): Record<string, unknown> {
  if (typeof headers !== "object" || headers === null) return {};
  return Object.fromEntries(
    Object.entries(headers).map(([name, value]: [string, unknown]) => [
      name,
      isSecretHeader(name) ? REDACTED : value,
    ]),
  );
}

export function redactBody(body: unknown, depth = 0): unknown {
  if (typeof body !== "object" || body === null) return body;
  if (Array.isArray(body)) {
    return depth > DEEPEST ? [] : body.map((item) => redactBody(item, depth + 1));
  }
  if (depth > DEEPEST) return REDACTED;
  return Object.fromEntries(
    Object.entries(body).map(([key, value]: [string, unknown]) => [
      key,
      isSecretKey(key) ? REDACTED : redactBody(value, depth + 1),
    ]),
  );
}

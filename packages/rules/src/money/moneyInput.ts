/** The strict reading of a salary or an extra item of a payment. */

const PLAIN_DECIMAL = /^\s*(?:\d+\.?\d*|\.\d+)\s*$/;

/** An amount as it was typed or sent: 0 when it is missing, and nothing but a plain number otherwise. */
export function parseMoneyInput(input: unknown): { ok: true; value: number } | { ok: false } {
  if (input === undefined) return { ok: true, value: 0 };
  const isText = typeof input === "string" && PLAIN_DECIMAL.test(input);
  const value = isText ? Number(input) : input;
  return typeof value === "number" && Number.isFinite(value) && value >= 0
    ? { ok: true, value }
    : { ok: false };
}

/** The strict reading of a salary or an extra item of a payment. */

const PLAIN_DECIMAL = /^\s*(?:\d+(?:\.\d*)?|\.\d+)\s*$/;

/** Accepts only a non-negative number or a plain decimal string. `undefined` gives 0. */
export function parseMoneyInput(input: unknown): { ok: true; value: number } | { ok: false } {
  if (input === undefined) return { ok: true, value: 0 };
  const isText = typeof input === "string" && PLAIN_DECIMAL.test(input);
  const value = isText ? Number(input) : input;
  return typeof value === "number" && Number.isFinite(value) && value >= 0
    ? { ok: true, value }
    : { ok: false };
}

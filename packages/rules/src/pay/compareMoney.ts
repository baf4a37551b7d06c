/** The comparison of a desktop's figure with the server's own. */
import { penceOf, poundsOf } from "../money/pounds.ts";

export type MoneyComparison =
  | { ok: true }
  | { ok: false; reason: "NOT_A_NUMBER" }
  | { ok: false; difference: number };

/** Two figures agree when they are the same number of whole pence: there is no tolerance. */
export function compareMoney(frontend: unknown, backend: unknown): MoneyComparison {
  if (typeof frontend !== "number" || !Number.isFinite(frontend)) {
    return { ok: false, reason: "NOT_A_NUMBER" };
  }
  const backendPence = typeof backend === "number" ? penceOf(backend) : 0;
  const differencePence = Math.abs(penceOf(frontend) - backendPence);
  return differencePence === 0
    ? { ok: true }
    : { ok: false, difference: poundsOf(differencePence) };
}

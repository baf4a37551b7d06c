/** Normalises payroll IDs for comparison: an ID must never be reused, even with different formatting. */

/** Upper case, without separators and without the leading zeros of each number: "d 001" and "D-1" are both D1. */
export function payrollIdKey(id: string): string {
  return id
    .toUpperCase()
    .replace(/(?<!\d)0+(?=\d)/gu, "")
    .replace(/[^\p{L}\p{N}]/gu, "");
}

export function sameKey(a: string, b: string): boolean {
  return payrollIdKey(a) === payrollIdKey(b);
}

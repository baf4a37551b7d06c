/** Normalises payroll IDs for comparison: an ID must never be reused, even with different formatting. */

const LEADING_ZEROS = /(?<!\d)0+(?=\d)/gu;
const SEPARATORS = /[^\p{L}\p{N}]/gu;

/** Upper case, without separators and without the leading zeros of each number: "d 001" and "D-1" are both D1. */
export function payrollIdKey(id: string): string {
  return id.toUpperCase().replace(LEADING_ZEROS, "").replace(SEPARATORS, "");
}

/** Which payrolled benefits are Class 1 earnings. The others are liable to Class 1A (employer only). */

export interface BenefitItem {
  category?: string | null;
  /** Paid in cash, or a contract of the employee's own that the employer settles. */
  paidToEmployee?: boolean | null;
}

export const CLASS1_NONCASH_CATEGORIES: readonly string[] = ["vouchers"];

export function isClass1Benefit(item: BenefitItem | null | undefined): boolean {
  if (!item) return false;
  return item.paidToEmployee === true || CLASS1_NONCASH_CATEGORIES.includes(item.category ?? "");
}

/** Private medical cover, which the FPS reports in a group of its own from 2027-28. */
export function isPayrolledMedical(item: BenefitItem | null | undefined): boolean {
  return item?.category === "medical_insurance" && item.paidToEmployee !== true;
}

/**
 * The benefit categories and the defaults of a new record in each. For items that aren't paid to the
 * employee, the defaults assume that the employer holds the contract.
 */
import type {
  BenefitCategory,
  BenefitFrequency,
  BenefitRecurrence,
} from "@quorvex/contracts/employeeBenefit";

/**
 * Builds each category's defaults by spreading small presets over one another, then answers
 * questions about a category from that table. The lookups take any value, and go through
 * getCategoryDefaults, which gives null for an unknown category. The narrower functions then fall
 * back to a monthly, fixed-term benefit that is in the payroll and needs an end date, the same
 * answers as for other_taxable.
 */
export interface CategoryDefaults {
  recurrenceType: BenefitRecurrence;
  paymentFrequency: BenefitFrequency;
  includeInPayroll: boolean;
  paidToEmployee: boolean;
  requiresEndDate: boolean;
}

/**
 * The base of both cash and inKind. A later spread or property wins, which is how other_taxable
 * turns requiresEndDate on.
 */
const payrolled = { includeInPayroll: true, requiresEndDate: false };
const cash = { ...payrolled, paidToEmployee: true };
const inKind = { ...payrolled, paidToEmployee: false };
/**
 * Without "as const" the values would widen to string and no longer fit the union types of
 * CategoryDefaults.
 */
const monthly = { recurrenceType: "ongoing", paymentFrequency: "monthly" } as const;
const yearly = { recurrenceType: "ongoing", paymentFrequency: "annual" } as const;
const once = { recurrenceType: "one_time", paymentFrequency: "one-time" } as const;

/** In the order in which forms list them. */
export const BENEFIT_CATEGORY_DEFAULTS: Readonly<Record<BenefitCategory, CategoryDefaults>> = {
  childcare_payment: { ...cash, ...monthly },
  tool_allowances: { ...cash, ...monthly },
  mileage_excess: { ...cash, ...once },
  suggestion_scheme: { ...cash, ...once },
  director_income_tax: { ...cash, ...once },
  accommodation_refund: { ...cash, ...once },
  mobile_phone: { ...inKind, ...monthly },
  vouchers: { ...inKind, ...yearly },
  medical_insurance: { ...inKind, ...monthly },
  life_insurance: { ...inKind, ...monthly },
  gym_membership: { ...inKind, ...monthly },
  club_membership: { ...inKind, ...yearly },
  other_taxable: {
    ...cash,
    ...monthly,
    recurrenceType: "fixed_term",
    requiresEndDate: true,
  },
};

function isCategory(category: unknown): category is BenefitCategory {
  // Looks at own keys only, so an inherited name such as "toString" isn't taken for a category.
  return typeof category === "string" && Object.hasOwn(BENEFIT_CATEGORY_DEFAULTS, category);
}

/**
 * Returns the table's own object, not a copy, so a change to it would change the defaults for
 * everyone.
 */
export function getCategoryDefaults(category: unknown): CategoryDefaults | null {
  return isCategory(category) ? BENEFIT_CATEGORY_DEFAULTS[category] : null;
}

export function getDefaultRecurrenceType(category: unknown): BenefitRecurrence {
  return getCategoryDefaults(category)?.recurrenceType ?? "fixed_term";
}

export function getDefaultPaymentFrequency(category: unknown): BenefitFrequency {
  return getCategoryDefaults(category)?.paymentFrequency ?? "monthly";
}

/**
 * An unknown category needs an end date, in line with its fixed-term default: a recurring
 * fixed-term record without one is refused by benefitRecordErrors.
 */
export function requiresEndDate(category: unknown): boolean {
  return getCategoryDefaults(category)?.requiresEndDate ?? true;
}

export function shouldIncludeInPayroll(category: unknown): boolean {
  return getCategoryDefaults(category)?.includeInPayroll ?? true;
}

/** Normalisation applied to every benefit record when it is saved. */
import type { EmployeeBenefit } from "@quorvex/contracts/employeeBenefit";
import { taxYearOf } from "../calendar/taxCalendar.ts";
import { getCategoryDefaults } from "./benefitCategories.ts";
import { recordDay } from "./benefitYear.ts";

type Recurring = Pick<EmployeeBenefit, "paymentFrequency" | "recurrenceType" | "endDate">;

/**
 * A one-time amount becomes `one_time` with no end date. An ongoing record with an end becomes `fixed_term`.
 */
export function settledRecurrence<T extends Recurring>(record: T): T {
  if (record.paymentFrequency === "one-time") {
    return { ...record, recurrenceType: "one_time", endDate: null };
  }
  const hasEnd = record.recurrenceType === "ongoing" && Boolean(record.endDate);
  return hasEnd ? { ...record, recurrenceType: "fixed_term" } : record;
}

function withCategoryDefaults<T extends Recurring & Pick<EmployeeBenefit, "category">>(
  record: T,
): T {
  const defaults = getCategoryDefaults(record.category);
  if (!defaults) return record;
  const { recurrenceType, paymentFrequency, requiresEndDate } = defaults;
  const isEndless = recurrenceType === "ongoing" && !requiresEndDate;
  return {
    ...record,
    recurrenceType,
    // "monthly" is the default when no frequency was given, so the category's frequency replaces it.
    paymentFrequency:
      record.paymentFrequency === "monthly" ? paymentFrequency : record.paymentFrequency,
    ...(isEndless && { endDate: null }),
  };
}

export type BenefitToSave = Recurring &
  Pick<EmployeeBenefit, "category" | "effectiveDate"> & { taxYear?: number };

export type SavedBenefit =
  | { ok: true; value: Recurring & { taxYear?: number } }
  | { ok: false; message: string };

/**
 * The fields to store, or the reason why the record is invalid. A new record without a recurrence gets its
 * category's defaults.
 */
export function benefitSaveRule(
  record: BenefitToSave,
  { takesDefaults }: { takesDefaults: boolean },
): SavedBenefit {
  const settled = settledRecurrence(takesDefaults ? withCategoryDefaults(record) : record);
  const { paymentFrequency, recurrenceType } = settled;
  const start = recordDay(settled.effectiveDate);
  const taxYear = start === null ? settled.taxYear : taxYearOf(start).startYear;
  const value = { paymentFrequency, recurrenceType, endDate: null, taxYear };
  if (recurrenceType !== "fixed_term") return { ok: true, value };
  const end = recordDay(settled.endDate);
  if (end === null) return { ok: false, message: "Fixed term benefits require an end date" };
  return start !== null && end < start
    ? { ok: false, message: "End date must be after effective date" }
    : { ok: true, value: { ...value, endDate: settled.endDate } };
}

/** Creates, updates and deactivates benefit records. The pay calculation derives the amount per payroll. */
import type { BenefitInput } from "@quorvex/contracts/api/benefits";
import type { EmployeeBenefit as BenefitFields } from "@quorvex/contracts/employeeBenefit";
import {
  getCategoryDefaults,
  getDefaultPaymentFrequency,
  getDefaultRecurrenceType,
  shouldIncludeInPayroll,
} from "@quorvex/rules/benefits/benefitCategories";
import {
  type BenefitAnswers,
  benefitRecordErrors,
} from "@quorvex/rules/benefits/benefitRecordErrors";
import { settledRecurrence } from "@quorvex/rules/benefits/benefitSaveRule";
import { recordDay } from "@quorvex/rules/benefits/benefitYear";
import { benefitRecordRefusal } from "@quorvex/rules/benefits/recordRefusals";
import { isYes } from "@quorvex/rules/employment/typedAnswers";
import { poundsTyped } from "@quorvex/rules/money/typedAmounts";
import { retryOvertaken } from "../../platform/database/connection.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { Refused } from "../../platform/requests/refused.ts";
import {
  type EmployeeBenefit,
  type EmployeeBenefitRecord,
  EmployeeBenefits,
} from "../../records/workforce/employeeBenefits.ts";
import type { EmployeeRecord } from "../../records/workforce/employees.ts";
import { oneOffYearPaid } from "./oneOffYearPaid.ts";
import { recordRefused } from "./recordRefused.ts";

/**
 * A refusal is returned, not thrown, so callers must test for it before they use the record.
 */
export type SavedBenefit = EmployeeBenefitRecord | Refused;

type Readers = Readonly<Partial<Record<keyof BenefitInput, (value: unknown) => unknown>>>;
const asSent = (value: unknown) => value;

/** `recurrenceAfter` reads the recurrence. */
const CHECKED_FIELDS = {
  category: asSent,
  amount: asSent,
  paymentFrequency: asSent,
  effectiveDate: asSent,
  endDate: asSent,
} satisfies Readers;

/**
 * What remains of the input beside the checked fields and the recurrence. A new input field lands
 * here, and neither OTHER_FIELDS nor the defaults in create compile until they name it.
 */
type OtherField = Exclude<keyof BenefitInput, keyof typeof CHECKED_FIELDS | "recurrenceType">;

/** Complete by its type: an update drops a field that isn't named here. */
const OTHER_FIELDS = {
  includeInPayroll: isYes,
  paidToEmployee: isYes,
  description: asSent,
  isActive: asSent,
} satisfies Record<OtherField, (value: unknown) => unknown>;

/**
 * A day is stored as midnight UTC, so 2026-09-01 becomes 2026-09-01T00:00:00.000Z; no day becomes
 * null.
 */
function dateOf(value: unknown): Date | null {
  const day = recordDay(value);
  return day === null ? null : new Date(day);
}

/** Returns the interdependent fields in stored form, or the first error. */
function normaliseAndCheck(record: BenefitAnswers): BenefitAnswers | Refused {
  // The cast is safe: the rules validate any input.
  const settled: BenefitAnswers = settledRecurrence(record as BenefitFields);
  // Settling comes first, so that the rules judge the recurrence and dates as they will be stored.
  const error = benefitRecordErrors(settled);
  if (error) return recordRefused(benefitRecordRefusal(error));
  const { category, amount, paymentFrequency, recurrenceType, effectiveDate, endDate } = settled;
  // The amount is converted after the check: "12.50" becomes 12.5, while "abc" has already been
  // refused.
  return {
    category,
    amount: poundsTyped(amount),
    paymentFrequency,
    recurrenceType,
    effectiveDate: dateOf(effectiveDate),
    endDate: dateOf(endDate),
  };
}

/**
 * Create and update both end here. The year check takes the whole document because the payroll
 * flags count as well, so they must be set before this call.
 */
async function saved(benefit: EmployeeBenefitRecord): Promise<SavedBenefit> {
  const refusal = await oneOffYearPaid(benefit);
  return refusal ? recordRefused(refusal) : benefit.save();
}

/** Omitted fields default from the category. */
export async function create(
  employee: Pick<EmployeeRecord, "_id" | "companyId">,
  sent: BenefitAnswers,
  userId: string,
): Promise<SavedBenefit> {
  const { category } = sent;
  // With || an empty string takes the category's default as well, not just a missing value.
  const checked = normaliseAndCheck({
    ...sent,
    paymentFrequency: sent.paymentFrequency || getDefaultPaymentFrequency(category),
    recurrenceType: sent.recurrenceType || getDefaultRecurrenceType(category),
  });
  if (checked instanceof Refused) return checked;
  // Here ?? keeps an explicit false, which || would replace with the default.
  const others = {
    description: sent.description ?? "",
    isActive: sent.isActive ?? true,
    includeInPayroll: sent.includeInPayroll ?? shouldIncludeInPayroll(category),
    paidToEmployee: sent.paidToEmployee ?? getCategoryDefaults(category)?.paidToEmployee ?? true,
  } satisfies Record<OtherField, unknown>;
  // Both spreads hold named fields only, so a company or tax year in the request can't get
  // through; the owner comes from the employee record.
  const benefit = new EmployeeBenefits({
    ...checked,
    ...others,
    employee: employee._id,
    company: employee.companyId,
    createdBy: userId,
  });
  return saved(benefit);
}

/** The fields that the request has, each read in its way. */
function sentOf(sent: BenefitAnswers, fields: Readers): BenefitAnswers {
  // Only undefined counts as not sent. An empty end date is passed on and can clear the stored
  // one, while an omitted flag skips its reader and leaves the stored value alone.
  const given = Object.entries(fields).map(([field, read]) => {
    const value = sent[field as keyof BenefitInput];
    return [field, value === undefined ? undefined : read(value)] as const;
  });
  return Object.fromEntries(given.filter(([, value]) => value !== undefined));
}

/** A one-off benefit that gets another frequency becomes ongoing, until its end date if it has one. */
function recurrenceAfter(sent: BenefitAnswers, edited: BenefitAnswers): unknown {
  if (sent.recurrenceType) return sent.recurrenceType;
  // The edited recurrence is still the stored one. A stored one_time with monthly sent becomes
  // ongoing; with one-time unchanged it stays one_time.
  const goesOn = edited.recurrenceType === "one_time" && edited.paymentFrequency !== "one-time";
  return goesOn ? "ongoing" : edited.recurrenceType;
}

/** Null where there is no such record. */
export function update(
  benefitId: AnyId,
  sent: BenefitAnswers,
  userId: string,
): Promise<SavedBenefit | null> {
  // The read is inside the retry: after a concurrent save, the merge and the checks must start
  // again from the new record.
  return retryOvertaken(async () => {
    const benefit = await EmployeeBenefits.findById(benefitId);
    if (!benefit) return null;
    // Sent values lie over the stored ones, so a single changed field is checked against the rest
    // of the record.
    const edited = { ...benefit.toObject(), ...sentOf(sent, CHECKED_FIELDS) };
    const recurrenceType = recurrenceAfter(sent, edited);
    const checked = normaliseAndCheck({ ...edited, recurrenceType });
    if (checked instanceof Refused) return checked;
    // All interdependent fields are written, even those not sent, since a new frequency can change
    // the recurrence and clear the end date.
    benefit.set({
      ...sentOf(sent, OTHER_FIELDS),
      ...checked,
      updatedBy: userId,
    });
    return saved(benefit);
  });
}

/**
 * The record as it was, for the audit log, and as saved.
 */
export interface RemovedBenefit {
  before: EmployeeBenefit;
  benefit: EmployeeBenefitRecord;
}

/** A soft delete: an edit can restore the record. */
export function remove(benefitId: AnyId, userId: string): Promise<RemovedBenefit | null> {
  return retryOvertaken(async () => {
    const benefit = await EmployeeBenefits.findById(benefitId);
    if (!benefit) return null;
    // Copied before set, which changes the document in place; otherwise the copy would already say
    // inactive.
    const before = benefit.toObject();
    benefit.set({ isActive: false, updatedBy: userId });
    return { before, benefit: await benefit.save() };
  });
}

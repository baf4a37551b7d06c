/** The form of a benefit other than a car or a van. */
import type { FormErrors } from "@quorvex/ui/useForm.ts";
import { toYmd } from "@quorvex/rules/calendar/days";
import type { Json } from "@quorvex/contracts/api/route";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { T } from "../texts.ts";
import type { BenefitInput, ListedBenefit } from "@quorvex/contracts/api/benefits";
import type {
  BenefitCategory,
  BenefitFrequency,
  BenefitRecurrence,
} from "@quorvex/contracts/employeeBenefit";
import { BENEFIT_CATEGORY_DEFAULTS } from "@quorvex/rules/benefits/benefitCategories";
import { benefitRecordErrors } from "@quorvex/rules/benefits/benefitRecordErrors";

export type Benefit = Json<ListedBenefit>;

export interface BenefitForm extends Pick<
  Benefit,
  | "paymentFrequency"
  | "recurrenceType"
  | "includeInPayroll"
  | "paidToEmployee"
  | "description"
  | "isActive"
> {
  category: BenefitCategory | "";
  amount: number | null;
  effectiveDate: Day;
  endDate: Day;
}

export function benefitFormOf(benefit?: Benefit): BenefitForm {
  return {
    category: benefit?.category ?? "",
    amount: benefit?.amount ?? null,
    paymentFrequency: benefit?.paymentFrequency ?? "monthly",
    recurrenceType: benefit?.recurrenceType ?? "fixed_term",
    includeInPayroll: benefit?.includeInPayroll ?? true,
    paidToEmployee: benefit?.paidToEmployee ?? true,
    effectiveDate: toYmd(benefit?.effectiveDate) ?? "",
    endDate: toYmd(benefit?.endDate) ?? "",
    description: benefit?.description ?? "",
    isActive: benefit?.isActive ?? true,
  };
}

/** What a change is saved with: an amount is one a week or one a year, and only a fixed term ends. */
export const BENEFIT_WHOLES = [
  ["amount", "paymentFrequency"],
  ["recurrenceType", "endDate"],
] as const;

/** Call it only for a form without errors. */
export function benefitInput({ category, amount, endDate, ...rest }: BenefitForm): BenefitInput {
  return {
    ...rest,
    category: category as BenefitCategory,
    amount: amount ?? 0,
    endDate: endDate || null,
  };
}

/** Only a fixed term has an end: the server would turn any other record with one into a fixed term. */
export function withRecurrence(form: BenefitForm, recurrenceType: BenefitRecurrence): BenefitForm {
  return { ...form, recurrenceType, endDate: recurrenceType === "fixed_term" ? form.endDate : "" };
}

export function categoryHint(
  { category, paymentFrequency }: Pick<BenefitForm, "category" | "paymentFrequency">,
  t: T,
): string | undefined {
  if (category === "vouchers" && paymentFrequency === "one-time") return undefined;
  return t.find(`benefits.categoryHints.${category || "none"}`);
}

export function withCategoryDefaults(form: BenefitForm, category: BenefitCategory): BenefitForm {
  const { recurrenceType, paymentFrequency, includeInPayroll, paidToEmployee } =
    BENEFIT_CATEGORY_DEFAULTS[category];
  return withRecurrence(
    { ...form, category, paymentFrequency, includeInPayroll, paidToEmployee },
    recurrenceType,
  );
}

export function withFrequency(form: BenefitForm, paymentFrequency: BenefitFrequency): BenefitForm {
  const repeating = form.recurrenceType === "one_time" ? "ongoing" : form.recurrenceType;
  return withRecurrence(
    { ...form, paymentFrequency },
    paymentFrequency === "one-time" ? "one_time" : repeating,
  );
}

export function benefitErrors(form: BenefitForm, t: T): FormErrors<BenefitForm> {
  const { category, amount, effectiveDate, endDate, recurrenceType } = form;
  const errors = {
    category: !category && t("benefits.errors.categoryRequired"),
    amount: !amount && t("benefits.errors.amountRequired"),
    effectiveDate: !effectiveDate && t("benefits.errors.effectiveDateRequired"),
    endDate: endDate
      ? endDate < effectiveDate && t("benefits.errors.endDateInvalid")
      : recurrenceType === "fixed_term" && t("benefits.errors.endDateRequired"),
  };
  if (Object.values(errors).some(Boolean)) return errors;
  const field = benefitRecordErrors({ ...form, endDate: endDate || null })?.field;
  if (field === "amount") return { amount: t("benefits.errors.amountRange") };
  if (field === "recurrenceType")
    return { recurrenceType: t("benefits.errors.recurrenceTypeRequired") };
  return field ? { [field]: t("benefits.errors.dateFormat") } : {};
}

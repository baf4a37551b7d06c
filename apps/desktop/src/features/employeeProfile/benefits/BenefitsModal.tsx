/*
 * Holds the form that adds a benefit or edits one; the `benefit` prop decides which. The form
 * starts from `benefitFormOf`, is checked by `benefitErrors`, and is turned into the server's
 * shape by `benefitInput` on saving. A choice of category, frequency or recurrence can alter other
 * fields, so these go through helpers that return a whole new set of values. On success the owner
 * is told first and the dialog closed after it; on failure it stays open with what was typed.
 */
import { changedValues } from "@quorvex/ui/changedValues.ts";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { benefitsAPI } from "../../../shared/api/services/benefits.ts";
import { fullName } from "../../../shared/formats/names.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { ProfileEmployee } from "../profile.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import type { BenefitCategory } from "@quorvex/contracts/employeeBenefit";
import { BENEFIT_FREQUENCIES } from "@quorvex/rules/benefits/benefitRecordErrors";
import {
  Baby,
  Dumbbell,
  Gift,
  House,
  Landmark,
  Lightbulb,
  type LucideIcon,
  Route,
  ShieldCheck,
  Smartphone,
  Stethoscope,
  Ticket,
  Users,
  Wrench,
} from "lucide-react";
import {
  type Benefit,
  BENEFIT_WHOLES,
  benefitErrors,
  type BenefitForm,
  benefitFormOf,
  benefitInput,
  categoryHint,
  withCategoryDefaults,
  withFrequency,
  withRecurrence,
} from "./benefitForm.ts";
import { type EarlierPayments, oneOffPaidText, staysTaxedText } from "./earlierPayments.ts";
import { PaymentNote } from "./PaymentNote.tsx";

interface Props {
  employee: ProfileEmployee;
  /** The record to edit; without it a new one is made. */
  benefit?: Benefit;
  /**
   * Used only for the notes under the payroll checkbox, and so only when a stored benefit is
   * edited.
   */
  earlier: EarlierPayments;
  /**
   * Called after the server has accepted the record and before `onClose`, so the owner can refresh
   * its list.
   */
  onSuccess: () => void;
  onClose: () => void;
}

/**
 * The order here is the order in the select. Each value also needs a text under `benefitNames`,
 * from which its label is built.
 */
const CATEGORIES: [BenefitCategory, LucideIcon][] = [
  ["childcare_payment", Baby],
  ["tool_allowances", Wrench],
  ["mileage_excess", Route],
  ["suggestion_scheme", Lightbulb],
  ["director_income_tax", Landmark],
  ["accommodation_refund", House],
  ["mobile_phone", Smartphone],
  ["vouchers", Ticket],
  ["medical_insurance", Stethoscope],
  ["life_insurance", ShieldCheck],
  ["gym_membership", Dumbbell],
  ["club_membership", Users],
  ["other_taxable", Gift],
];
const RECURRENCES = ["ongoing", "fixed_term", "one_time"] as const;

export function BenefitsModal({ employee, benefit, earlier, onSuccess, onClose }: Props) {
  const t = useT(texts);
  // Starting values and checks are both given as functions. Without a benefit, `benefitFormOf`
  // gets undefined and supplies the values of a new one.
  const form = useForm(
    () => benefitFormOf(benefit),
    (values) => benefitErrors(values, t),
  );
  const { values } = form;
  // Follows the form and not the stored record, so the hints for repeated payments come and go as
  // the frequency is changed.
  const repeats = values.paymentFrequency !== "one-time";

  const save = useAction(
    async (filled: BenefitForm) => {
      const input = benefitInput(filled);
      // The stored record takes the same two conversions as the filled form. Otherwise a
      // difference made by the conversion alone would look like an edit.
      const opening = benefitInput(benefitFormOf(benefit));
      // An update sends the result of comparing the two inputs, under the benefit's own id. A new
      // benefit has nothing to compare with, so its whole input goes out under the employee's id.
      await (benefit
        ? benefitsAPI.update(benefit._id, changedValues(input, opening, BENEFIT_WHOLES))
        : benefitsAPI.create(employee._id, input));
      // Reached only when the request succeeded, since a failed one leaves the function at the
      // `await`.
      toast.success(t(benefit ? "benefits.messages.updated" : "benefits.messages.created"));
      onSuccess();
      onClose();
    },
    {
      onError: (failure) => {
        const text = serverErrorText(failure, t, t("benefits.messages.error"));
        // This refusal is shown at the start date, the field the user has to change. Other
        // failures belong to no single field here, so they appear as a toast.
        if (failure.code === "BENEFIT_YEAR_PAID") form.setErrors({ effectiveDate: text });
        else toast.error(text);
      },
    },
  );

  // In the frequency and recurrence selects `onChange` must stay after the spread of `form.field`,
  // because the later prop wins; before it, the helpers would never run. Changing the category of
  // a stored benefit keeps its other values, while a new one takes the category's defaults. The
  // end date can be typed only for "fixed_term". The first payment note compares the stored record
  // with the form: it appears when a benefit that was in payroll is unticked, and otherwise the
  // one-off note takes its place.
  return (
    <Dialog
      size="lg"
      icon={Gift}
      title={t(benefit ? "benefits.edit" : "benefits.add")}
      description={fullName(employee)}
      onClose={onClose}
      isChanged={form.isChanged}
      onSubmit={form.submit(save.attempt)}
      footer={<SaveFooter />}
    >
      <FormGrid>
        <CustomSelect
          required
          label={t("benefits.fields.category")}
          options={CATEGORIES.map(([value, icon]) => ({
            value,
            icon,
            label: t(`benefitNames.${value}`),
          }))}
          value={values.category}
          hint={categoryHint(values, t)}
          error={form.field("category").error}
          onChange={(category) =>
            form.reset(benefit ? { ...values, category } : withCategoryDefaults(values, category))
          }
        />
        <MoneyInput
          required
          label={t("benefits.fields.amount")}
          hint={
            <>
              {t(`benefits.per.${values.paymentFrequency}`)}
              {benefit && repeats && <p className="mt-1">{t("benefits.newAmountHint")}</p>}
            </>
          }
          {...form.field("amount")}
        />
        <CustomSelect
          label={t("benefits.fields.paymentFrequency")}
          options={BENEFIT_FREQUENCIES.map((value) => ({
            value,
            label: t(`benefits.frequencies.${value}`),
          }))}
          {...form.field("paymentFrequency")}
          onChange={(frequency) => form.reset(withFrequency(values, frequency))}
        />
        <CustomSelect
          label={t("benefits.fields.recurrenceType")}
          options={RECURRENCES.map((value) => ({
            value,
            label: t(`benefits.recurrences.${value}`),
          }))}
          {...form.field("recurrenceType")}
          onChange={(recurrence) => form.reset(withRecurrence(values, recurrence))}
        />
        <DateInput
          required
          label={t("benefits.fields.effectiveDate")}
          hint={repeats && values.paidToEmployee && t("benefits.firstDayHint")}
          {...form.field("effectiveDate")}
        />
        <DateInput
          label={t("benefits.fields.endDate")}
          disabled={values.recurrenceType !== "fixed_term"}
          {...form.field("endDate")}
        />
        <TextInput
          className="col-span-full"
          label={t("benefits.fields.description")}
          {...form.field("description")}
        />
      </FormGrid>
      <Checkbox
        label={t("benefits.fields.includeInPayroll")}
        hint={!values.paidToEmployee && t("benefits.includeInPayrollHint")}
        {...form.flag("includeInPayroll")}
      />
      {benefit &&
        (benefit.includeInPayroll && !values.includeInPayroll ? (
          <PaymentNote text={staysTaxedText(benefit, earlier, t)} />
        ) : (
          <PaymentNote tone="info" text={oneOffPaidText(benefit, earlier, t)} />
        ))}
      <Checkbox
        label={t("benefits.fields.paidToEmployee")}
        hint={t("benefits.paidToEmployeeHint")}
        {...form.flag("paidToEmployee")}
      />
    </Dialog>
  );
}

/*
 * Holds the inputs that the single and the batch payment dialogs share. The dialog calls
 * usePaymentForm itself and passes the form down, so it can read the values on submit.
 */
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { ukToday } from "@quorvex/rules/calendar/days";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";

/**
 * Sent to the server as they stand and used as the ends of text keys.
 */
const METHODS = ["bank_transfer", "direct_debit", "cheque", "other"] as const;

/**
 * Both dialogs take out day and spread the rest into their request, so a field added here is sent
 * by both. The cast lets the method change from its first value to another in METHODS.
 */
export function usePaymentForm() {
  return useForm({
    day: ukToday(),
    paymentMethod: "bank_transfer" as (typeof METHODS)[number],
    paymentReference: "",
  });
}

/** When and how the provider was paid. */
export function PaymentFields({ form }: { form: ReturnType<typeof usePaymentForm> }) {
  const t = useT(texts);
  return (
    <>
      <DateInput
        required
        label={t("employeeProfile.pension.payment.date")}
        {...form.field("day")}
      />
      <CustomSelect
        label={t("employeeProfile.pension.payment.method")}
        options={METHODS.map((value) => ({
          value,
          label: t(`employeeProfile.pension.payment.methods.${value}`),
        }))}
        {...form.field("paymentMethod")}
      />
      <TextInput
        label={t("employeeProfile.pension.payment.reference")}
        {...form.field("paymentReference")}
      />
    </>
  );
}

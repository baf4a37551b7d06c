/*
 * Records one payment for many contributions of a company in one tax year. The date, method and
 * reference come from the shared payment form, while a second small form holds an optional date
 * range. On submit both go to the server in one request, and its counts decide which messages
 * appear. After an answer the caller is told to reload and the dialog closes, also if some
 * contributions failed.
 */
import { Banner } from "@quorvex/ui/Banner";
import { DateInput } from "@quorvex/ui/DateInput";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { toast } from "@quorvex/ui/toast.ts";
import { useForm } from "@quorvex/ui/useForm.ts";
import { pensionContributionsAPI } from "../../../shared/api/services/benefits.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import { utcMidnight } from "./contributions.ts";
import { PaymentFields, usePaymentForm } from "./PaymentFields.tsx";

interface Props {
  companyId: string;
  /** A start year. Without it the server would pay a calendar year. */
  taxYear: number;
  onSuccess: () => void;
  onClose: () => void;
}

const KEY = "employeeProfile.pension.batchPaymentModal";
const WARNING_MS = 5000;

export function BatchPaymentModal({ companyId, taxYear, onSuccess, onClose }: Props) {
  const t = useT(texts);
  const form = usePaymentForm();
  // Kept apart from the payment form because its empty dates must be left out of the request. The
  // dialog therefore asks both forms whether something has changed.
  const range = useForm({ startDate: "", asOfDate: "" });

  const pay = useAction(
    async () => {
      // The day is taken out because the request carries it as paymentDate, in the form that
      // utcMidnight gives. The method and reference go along unchanged.
      const { day, ...payment } = form.values;
      // Returning here keeps the dialog open with everything that was typed.
      if (!day) {
        toast.error(t(`${KEY}.messages.error.dateRequired`));
        return;
      }
      const { data } = await pensionContributionsAPI.batchPayment(companyId, {
        ...payment,
        year: taxYear,
        taxYear,
        paymentDate: utcMidnight(day),
        startDate: range.values.startDate || undefined,
        asOfDate: range.values.asOfDate || undefined,
      });
      const { successful, failed, total } = data;
      toast.success(t(`${KEY}.messages.success`, { successful, total }));
      // Both messages can appear for one answer: with 12 in total and 3 failed, the first tells of
      // the successful ones and the second of the 3 out of 12.
      if (failed > 0)
        toast.error(t(`${KEY}.messages.warning`, { failed, total }), { durationMs: WARNING_MS });
      onSuccess();
      onClose();
    },
    { fallback: t(`${KEY}.messages.error.generic`) },
  );

  return (
    <Dialog
      title={t(`${KEY}.title`)}
      onClose={onClose}
      isChanged={form.isChanged || range.isChanged}
      onSubmit={pay.attempt}
      footer={<SaveFooter label={t(`${KEY}.confirm`)} />}
    >
      <Banner tone="warning">{t(`${KEY}.scope`, { year: formatTaxYear(taxYear) })}</Banner>
      <FormGrid>
        <DateInput label={t(`${KEY}.startDate`)} {...range.field("startDate")} />
        <DateInput label={t(`${KEY}.asOfDate`)} {...range.field("asOfDate")} />
        <PaymentFields form={form} />
      </FormGrid>
    </Dialog>
  );
}

/*
 * Records a payment against one pension contribution, in full or in part. The amount starts at
 * what is still unpaid and is held as text, next to the shared form for date, method and
 * reference. On submit paymentProblem checks the input first; only then is the text turned into
 * pounds and sent. After success the caller reloads and the dialog closes.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { FormGrid } from "@quorvex/ui/Form";
import { TextInput } from "@quorvex/ui/TextInput";
import { toast } from "@quorvex/ui/toast.ts";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { pensionContributionsAPI } from "../../../shared/api/services/benefits.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { formatMoney } from "../../../shared/formats/money.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { SaveFooter } from "../SaveFooter.tsx";
import type { ContributionRow } from "@quorvex/contracts/pensionContribution";
import { paymentProblem, roundedAsTyped, typedPounds, utcMidnight } from "./contributions.ts";
import { PaymentFields, usePaymentForm } from "./PaymentFields.tsx";

interface Props {
  contribution: ContributionRow;
  onSuccess: () => void;
  onClose: () => void;
}

const KEY = "employeeProfile.pension.markAsPaidModal";

export function MarkAsPaidModal({ contribution, onSuccess, onClose }: Props) {
  const t = useT(texts);
  // Text, not a number, so that the field can hold a half-typed amount. An unpaid 45.5 opens as
  // "45.50".
  const [amount, setAmount] = useState(contribution.unpaidAmount.toFixed(2));
  const form = usePaymentForm();
  // The amount lives outside the payment form, so the form's own isChanged would miss an edit to
  // it. This watches both.
  const isChanged = useIsChanged([amount, form.values]);
  const unpaid = formatMoney(contribution.unpaidAmount);

  const pay = useAction(
    async () => {
      const { day, ...payment } = form.values;
      // The problem is also the last part of a text key, so each value that paymentProblem can
      // return needs a message under messages.error. Returning early leaves the dialog open with
      // the input as it was.
      const problem = paymentProblem(contribution, amount, day);
      if (problem) {
        toast.error(t(`${KEY}.messages.error.${problem}`, { unpaid }));
        return;
      }
      // typedPounds and utcMidnight run only after the check has passed, so they get an amount and
      // a day that paymentProblem has accepted.
      await pensionContributionsAPI.markAsPaid(contribution.id, {
        ...payment,
        paidAmount: typedPounds(amount),
        paymentDate: utcMidnight(day),
      });
      toast.success(t(`${KEY}.messages.success`));
      onSuccess();
      onClose();
    },
    { fallback: t(`${KEY}.messages.error.failed`) },
  );

  return (
    <Dialog
      title={t(`${KEY}.title`)}
      description={t(`${KEY}.description`, { unpaid, date: formatDate(contribution.payrollDate) })}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={pay.attempt}
      footer={<SaveFooter label={t(`${KEY}.confirm`)} />}
    >
      <FormGrid>
        <TextInput
          required
          prefix="£"
          inputMode="decimal"
          inputClassName="text-right tabular-nums"
          label={t(`${KEY}.amount`)}
          value={amount}
          onChange={(text) => setAmount(roundedAsTyped(text))}
        />
        <PaymentFields form={form} />
      </FormGrid>
    </Dialog>
  );
}

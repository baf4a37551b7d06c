import type { ProviderPayment } from "@quorvex/contracts/api/pensionContributions";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { Dialog } from "@quorvex/ui/Dialog";
import { TextInput } from "@quorvex/ui/TextInput";
import { useIsChanged } from "@quorvex/ui/useIsChanged.ts";
import { useState } from "react";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

const METHODS = ["bank_transfer", "direct_debit", "cheque", "other"] as const;

type Props = {
  count: number;
  amount: number;
  onPay: (payment: ProviderPayment) => unknown;
  onClose: () => void;
};

export function BatchPaymentDialog({ count, amount, onPay, onClose }: Props) {
  const t = useT(texts);
  const [paymentMethod, setMethod] = useState<(typeof METHODS)[number]>("bank_transfer");
  const [reference, setReference] = useState("");
  const isChanged = useIsChanged([paymentMethod, reference]);
  return (
    <Dialog
      size="sm"
      title={t("pensionContributions.batch.title")}
      description={t("pensionContributions.batch.summary", { count, amount: formatMoney(amount) })}
      onClose={onClose}
      isChanged={isChanged}
      onSubmit={() => onPay({ paymentMethod, paymentReference: reference.trim() || undefined })}
      submitLabel={t("pensionContributions.confirmMarkPaid.confirm")}
    >
      <CustomSelect
        label={t("pensionContributions.batch.method")}
        options={METHODS.map((value) => ({
          value,
          label: t(`pensionContributions.methods.${value}`),
        }))}
        value={paymentMethod}
        onChange={setMethod}
      />
      <TextInput
        label={t("pensionContributions.batch.reference")}
        value={reference}
        onChange={setReference}
      />
    </Dialog>
  );
}

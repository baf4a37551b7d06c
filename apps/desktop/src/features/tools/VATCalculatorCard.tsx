import { calculateVatFromGross, calculateVatFromNet } from "@quorvex/rules/pay/vat";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { Switch } from "@quorvex/ui/Switch";
import { useForm } from "@quorvex/ui/useForm.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CalculatorCard } from "./CalculatorCard.tsx";
import { texts } from "./texts.ts";

export function VATCalculatorCard() {
  const t = useT(texts);
  const { values, field, flag } = useForm<{
    price: number | null;
    percent: number | null;
    isIncluded: boolean;
  }>({
    price: 100,
    percent: 20,
    isIncluded: false,
  });
  const calculate = values.isIncluded ? calculateVatFromGross : calculateVatFromNet;
  const { net, vat, gross } = calculate(values.price ?? 0, values.percent ?? 0);
  const results = [
    { label: t("tools.vatCalculator.outputs.netPrice"), value: formatMoney(net) },
    { label: t("tools.vatCalculator.outputs.taxAmount"), value: formatMoney(vat) },
    { label: t("tools.vatCalculator.outputs.grossPrice"), value: formatMoney(gross), strong: true },
  ];
  return (
    <CalculatorCard
      title={t("tools.vatCalculator.title")}
      description={t("tools.vatCalculator.description")}
      results={results}
    >
      <MoneyInput label={t("tools.vatCalculator.inputs.price")} {...field("price")} />
      <NumberInput
        label={t("tools.vatCalculator.inputs.taxRate")}
        suffix="%"
        {...field("percent")}
      />
      <Switch
        className="col-span-full"
        label={t("tools.vatCalculator.inputs.taxIncluded")}
        {...flag("isIncluded")}
      />
    </CalculatorCard>
  );
}

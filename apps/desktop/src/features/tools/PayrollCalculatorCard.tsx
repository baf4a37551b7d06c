import { ukToday } from "@quorvex/rules/calendar/days";
import { Button } from "@quorvex/ui/Button";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { DateInput } from "@quorvex/ui/DateInput";
import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { Switch } from "@quorvex/ui/Switch";
import { TextInput } from "@quorvex/ui/TextInput";
import { useForm } from "@quorvex/ui/useForm.ts";
import { Info } from "lucide-react";
import { useState } from "react";
import { formatMoney } from "../../shared/formats/money.ts";
import { formatPercent } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CalculatorCard, FrequencySelect } from "./CalculatorCard.tsx";
import { calculatePay, isWeekly, PAY_DEFAULTS } from "./calculators.ts";
import { type Rates, RatesDialog } from "./RatesDialog.tsx";
import { texts } from "./texts.ts";

export function PayrollCalculatorCard({ config, year }: Rates) {
  const t = useT(texts);
  const { values, field, flag } = useForm(PAY_DEFAULTS);
  const [showsRates, setShowsRates] = useState(false);
  const pay = calculatePay(values, config, ukToday());
  const results = [
    { label: t("tools.gross"), value: formatMoney(pay.grossSalary) },
    { label: t("tools.pay.incomeTax"), value: formatMoney(pay.incomeTax) },
    { label: t("tools.pay.employeeNic"), value: formatMoney(pay.employeeNIC) },
    !values.optOut && {
      label: t("tools.pay.employeePension"),
      value: formatMoney(pay.employeePension),
    },
    { label: t("tools.pay.net"), value: formatMoney(pay.netSalary), strong: true },
    { label: t("tools.pay.employerNic"), value: formatMoney(pay.employerNIC) },
    !values.optOut && {
      label: t("tools.pay.employerPension"),
      value: formatMoney(pay.employerPension),
    },
    { label: t("tools.pay.employerCost"), value: formatMoney(pay.totalEmployerCost), strong: true },
    { label: t("tools.pay.ratio"), value: formatPercent(pay.taxToGrossRatio, 1) },
    { label: t("tools.pay.band"), value: t(`tools.pay.bands.${pay.band}`) },
  ];
  const letters = Object.keys(config.nic.nicCategories).map((value) => ({ value, label: value }));
  const bases = (["nonCumulative", "cumulative"] as const).map((value) => ({
    value,
    label: t(`tools.pay.${value}`),
  }));

  return (
    <CalculatorCard
      title={t("tools.pay.title")}
      description={t("tools.pay.description")}
      results={results}
      actions={
        <Button size="sm" icon={Info} onClick={() => setShowsRates(true)}>
          {t("tools.rates.open")}
        </Button>
      }
    >
      <MoneyInput label={t("tools.gross")} {...field("gross")} />
      <FrequencySelect {...field("freq")} />
      <TextInput
        label={t("tools.pay.taxCode")}
        hint={!pay.hasTaxCode && t("tools.pay.noTaxCode")}
        {...field("taxCode")}
      />
      <CustomSelect label={t("tools.pay.basis")} options={bases} {...field("basis")} />
      {values.basis === "cumulative" && (
        <>
          <NumberInput
            label={t(isWeekly(values.freq) ? "tools.pay.taxWeek" : "tools.pay.taxMonth")}
            decimals={0}
            {...field("periodNumber")}
          />
          <MoneyInput
            label={t("tools.pay.grossToDate")}
            hint={t("tools.pay.grossToDateHint")}
            {...field("grossToDate")}
          />
        </>
      )}
      <CustomSelect label={t("tools.pay.category")} options={letters} {...field("category")} />
      {values.category === "V" && (
        <DateInput
          label={t("tools.pay.veteranStart")}
          hint={pay.categoryLetter !== "V" && t("tools.pay.veteranEnded")}
          {...field("veteranStart")}
        />
      )}
      <Switch
        className="col-span-full"
        label={t("tools.pay.optOut")}
        hint={t("tools.pay.pensionNote")}
        {...flag("optOut")}
      />
      {!values.optOut && (
        <>
          <NumberInput
            label={t("tools.pay.employeeRate")}
            suffix="%"
            {...field("employeePercent")}
          />
          <NumberInput
            label={t("tools.pay.employerRate")}
            suffix="%"
            {...field("employerPercent")}
          />
        </>
      )}
      {showsRates && (
        <RatesDialog config={config} year={year} onClose={() => setShowsRates(false)} />
      )}
    </CalculatorCard>
  );
}

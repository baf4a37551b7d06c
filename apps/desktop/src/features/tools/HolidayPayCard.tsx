import { MoneyInput, NumberInput } from "@quorvex/ui/NumberInput";
import { RadioGroup } from "@quorvex/ui/RadioGroup";
import { Tooltip } from "@quorvex/ui/Tooltip";
import { useForm } from "@quorvex/ui/useForm.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import { formatNumber } from "../../shared/formats/numbers.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CalculatorCard } from "./CalculatorCard.tsx";
import { calculateHoliday, HOLIDAY_DEFAULTS } from "./calculators.ts";
import { texts } from "./texts.ts";

export function HolidayPayCard() {
  const t = useT(texts);
  const { values, field } = useForm(HOLIDAY_DEFAULTS);
  const holiday = calculateHoliday(values);
  const isRegular = values.workerType === "regular";
  const explained = (name: "rolledUp" | "inLieu") => ({
    label: t(`tools.holiday.${name}`),
    value: (
      <span className="inline-flex items-center gap-1">
        <Tooltip content={t(`tools.holiday.${name}Help`)} />
        {formatMoney(holiday?.[name])}
      </span>
    ),
  });
  const results = [
    isRegular
      ? { label: t("tools.holiday.days"), value: formatNumber(holiday?.days) }
      : { label: t("tools.holiday.totalPay"), value: formatMoney(holiday?.totalPay) },
    { label: t("tools.holiday.hours"), value: formatNumber(holiday?.hours) },
    isRegular
      ? { label: t("tools.holiday.hourlyRate"), value: formatMoney(holiday?.hourlyRate) }
      : explained("rolledUp"),
    { label: t("tools.holiday.hoursDue"), value: formatNumber(holiday?.hoursDue) },
    {
      ...explained("inLieu"),
      ...(holiday?.isUnrounded && { label: t("tools.holiday.inLieuUnrounded") }),
      strong: true,
    },
  ];
  const workerTypes = (["irregular_hours", "regular"] as const).map((value) => ({
    value,
    label: t(`tools.holiday.${value}`),
  }));

  return (
    <CalculatorCard
      title={t("tools.holiday.title")}
      description={t("tools.holiday.description")}
      results={results}
    >
      <RadioGroup
        className="col-span-full"
        label={t("tools.holiday.workerType")}
        layout="row"
        options={workerTypes}
        {...field("workerType")}
      />
      {isRegular && (
        <MoneyInput label={t("tools.holiday.monthlySalary")} {...field("monthlySalary")} />
      )}
      {isRegular && (
        <NumberInput label={t("tools.holiday.weeklyHours")} {...field("weeklyHours")} />
      )}
      {isRegular && (
        <NumberInput label={t("tools.holiday.daysPerWeek")} {...field("daysPerWeek")} />
      )}
      {isRegular && (
        <NumberInput
          label={t("tools.holiday.daysEmployed")}
          help={t("tools.holiday.daysEmployedHelp")}
          placeholder="365"
          {...field("daysEmployed")}
        />
      )}
      {!isRegular && (
        <NumberInput label={t("tools.holiday.hoursWorked")} {...field("hoursWorked")} />
      )}
      {!isRegular && <MoneyInput label={t("tools.holiday.hourlyRate")} {...field("hourlyRate")} />}
      <NumberInput
        label={t("tools.holiday.weeks")}
        help={t("tools.holiday.weeksHelp")}
        {...field("weeks")}
        error={holiday ? undefined : t("tools.holiday.weeksInvalid")}
      />
      <NumberInput
        label={t("tools.holiday.hoursTaken")}
        help={t("tools.holiday.hoursTakenHelp")}
        {...field("hoursTaken")}
      />
    </CalculatorCard>
  );
}

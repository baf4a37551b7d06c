import { MoneyInput } from "@quorvex/ui/NumberInput";
import type { ComponentProps } from "react";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { texts } from "./texts.ts";

/** Says what the earnings come to in a month, so that a month's pay in this field is noticed. */
export function WeeklyEarningsInput({ hint, ...field }: ComponentProps<typeof MoneyInput>) {
  const t = useT(texts);
  const amount = field.value && formatMoney((field.value * 52) / 12);
  const monthly = amount && (
    <strong className="text-sm text-ink">{t("aweMonthly", { amount })}</strong>
  );
  return <MoneyInput {...field} hint={monthly || hint} />;
}

import { NumberInput } from "@quorvex/ui/NumberInput";
import type { ComponentProps } from "react";
import { useT } from "../i18n/language.tsx";
import { sharedTexts } from "../i18n/translate.ts";

type Props = Omit<ComponentProps<typeof NumberInput>, "suffix" | "decimals" | "hint"> & {
  isEmployeeRate?: boolean;
};

/** The rate of a contribution to the workplace pension. A scheme that counts the whole pay needs four decimals. */
export function PensionRateInput({ isEmployeeRate, ...props }: Props) {
  const t = useT(sharedTexts);
  const hints = [t("pensionRateHint"), ...(isEmployeeRate ? [t("pensionReliefHint")] : [])];
  return <NumberInput {...props} suffix="%" decimals={4} hint={hints.join(" ")} />;
}

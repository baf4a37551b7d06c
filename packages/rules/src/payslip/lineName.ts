/*
 * Picks the name of a payslip line in the chosen language.
 */
import { FLEX_LABELS, isFlexibleType } from "../pensions/flexibleTypes.ts";
import { PAYSLIP_LABELS } from "./payslipLabels.ts";
import { FLEX_LABELS_TR, PAYSLIP_LABELS_TR } from "./payslipLabelsTr.ts";
import type { PayslipLine } from "./payslipSource.ts";

/** A name that the clerk typed is the same in both languages. */
export function lineName(
  { label, ownLabel, flexType }: Pick<PayslipLine, "label" | "ownLabel" | "flexType">,
  language: "en" | "tr" = "en",
): string {
  const [labels, flexLabels] =
    language === "tr" ? [PAYSLIP_LABELS_TR, FLEX_LABELS_TR] : [PAYSLIP_LABELS, FLEX_LABELS];
  // An empty `ownLabel` counts as none because of `||`. A known `flexType` then goes before
  // `label`, which is the general "flexDefault" on such lines.
  return ownLabel || (isFlexibleType(flexType) ? flexLabels[flexType] : labels[label]);
}

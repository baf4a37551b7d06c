/** The fields that take one of a few values, with the words of the employee's own form. */
import { normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { PLANS } from "@quorvex/rules/loans/loanPlans";
import { HOURS_BANDS, type HoursBand } from "@quorvex/rules/rti/hoursBand";
import type { SelectOption } from "@quorvex/ui/CustomSelect";
import { frequencyOptions, niLetterOptions } from "../../employeeForms/form/options.ts";
import type { T as FormT } from "../../employeeForms/texts.ts";
import { _coerce } from "../core/coerce.ts";
import { EMPLOYEE_IMPORT_FIELDS, type FieldKey } from "../core/fields.ts";

const BANDS = Object.keys(HOURS_BANDS) as HoursBand[];

const yesOrNo = (t: FormT): SelectOption[] => [
  { value: "true", label: t("common.yes") },
  { value: "false", label: t("common.no") },
];

const OPTIONS: Partial<Record<FieldKey, (t: FormT) => SelectOption[]>> = {
  gender: (t) => [
    { value: "female", label: t("form.female") },
    { value: "male", label: t("form.male") },
  ],
  payrollType: frequencyOptions,
  salaryType: (t) => [
    { value: "hourly", label: t("form.hourly") },
    { value: "fixed", label: t("form.fixed") },
  ],
  hoursBand: (t) =>
    BANDS.map((band) => ({ value: band, label: `${band} · ${t(`hoursBands.${band}`)}` })),
  starterType: (t) =>
    (["A", "B", "C"] as const).map((letter) => ({
      value: letter,
      label: t("starterInfo.statementName", { letter }),
      description: t(`starterInfo.statements.${letter}`),
    })),
  basisNonCumulative: yesOrNo,
  nicCategory: niLetterOptions,
  studentLoan: (t) => [
    { value: "yes", label: t("common.yes") },
    { value: "no", label: t("common.no") },
  ],
  studentLoanPlan: () => Object.entries(PLANS).map(([value, label]) => ({ value, label })),
  pgLoan: yesOrNo,
  workplacePension: (t) => [
    { value: "opt-in", label: t("form.optIn") },
    { value: "opt-out", label: t("form.optOut") },
  ],
};

export function optionsOf(key: FieldKey, t: FormT): SelectOption[] | undefined {
  return OPTIONS[key]?.(t);
}

/** The option that a text means, if any. */
export function chosenOption(key: FieldKey, text: string): string {
  if (key === "payrollType") return normaliseFreq(text) ?? "";
  const type = EMPLOYEE_IMPORT_FIELDS.find((field) => field.key === key)?.type;
  return String(_coerce(type, text) ?? "");
}

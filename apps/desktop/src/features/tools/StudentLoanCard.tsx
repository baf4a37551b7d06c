import {
  calculatePostgraduateLoan,
  calculateStudentLoan,
  PLAN_KEY,
} from "@quorvex/rules/loans/loanDeductions";
import type { LoanPlanName } from "@quorvex/rules/loans/loanPlans";
import { CustomSelect } from "@quorvex/ui/CustomSelect";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { Switch } from "@quorvex/ui/Switch";
import { useForm } from "@quorvex/ui/useForm.ts";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { CalculatorCard, FrequencySelect } from "./CalculatorCard.tsx";
import type { Frequency } from "./calculators.ts";
import type { Rates } from "./RatesDialog.tsx";
import { texts } from "./texts.ts";

const DEFAULTS = {
  gross: 3000 as number | null,
  freq: "M1" as Frequency,
  plan: "Plan 2" as LoanPlanName | "none",
  hasPostgraduate: false,
};

export function StudentLoanCard({ config }: Pick<Rates, "config">) {
  const t = useT(texts);
  const { values, field, flag } = useForm(DEFAULTS);
  const { plan, hasPostgraduate } = values;
  const payment = {
    grossSalary: values.gross ?? 0,
    payFreq: values.freq,
    config: config.studentLoan,
  };
  const student = plan === "none" ? null : calculateStudentLoan({ ...payment, plan });
  const postgraduate = hasPostgraduate ? calculatePostgraduateLoan(payment) : null;
  const linesOf = (loan: string, threshold: number, deduction: number) => [
    { label: t("tools.loan.threshold", { loan }), value: formatMoney(threshold) },
    { label: t("tools.loan.deduction", { loan }), value: formatMoney(deduction) },
  ];
  const results = [
    ...(student ? linesOf(student.plan, student.threshold, student.studentLoan) : []),
    ...(postgraduate
      ? linesOf(t("tools.loan.postgraduate"), postgraduate.threshold, postgraduate.pgLoan)
      : []),
    {
      label: t("tools.loan.total"),
      value: formatMoney((student?.studentLoan ?? 0) + (postgraduate?.pgLoan ?? 0)),
      strong: true,
    },
  ];
  const plans = [
    { value: "none" as const, label: t("tools.loan.noPlan") },
    ...(Object.keys(PLAN_KEY) as LoanPlanName[]).map((value) => ({ value, label: value })),
  ];

  return (
    <CalculatorCard
      title={t("tools.loan.title")}
      description={t("tools.loan.description")}
      results={results}
    >
      <MoneyInput label={t("tools.gross")} {...field("gross")} />
      <FrequencySelect {...field("freq")} />
      <CustomSelect label={t("tools.loan.plan")} options={plans} {...field("plan")} />
      <Switch
        className="col-span-full"
        label={t("tools.loan.postgraduate")}
        {...flag("hasPostgraduate")}
      />
    </CalculatorCard>
  );
}

import { arrearsBasis } from "@quorvex/rules/pay/closedYearArrears";
import { Button } from "@quorvex/ui/Button";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { Tooltip } from "@quorvex/ui/Tooltip";
import { Plus } from "lucide-react";
import { formatMoney } from "../../../shared/formats/money.ts";
import { formatTaxYear } from "../../../shared/formats/taxYears.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { SectionProblem } from "./SectionProblem.tsx";

export function ClosedYearArrearsInput({ run, worked, row, facts, change }: SectionProps) {
  const t = useT(texts);
  if (row.pal || row.supplementary) return null;
  const basis = arrearsBasis(facts.recentPayrolls, run.paymentDate);
  const year = basis.ok ? formatTaxYear(basis.label) : "";
  if (!row.closedYearArrears) {
    if (!basis.ok && basis.reason === "NO_YEAR") return null;
    return (
      <div className="flex items-center gap-1">
        <Button
          size="sm"
          variant="link"
          icon={Plus}
          onClick={() => change({ closedYearArrears: { amount: null } })}
        >
          {t("createPayrollModal.arrears.add", { year })}
        </Button>
        <Tooltip content={t("createPayrollModal.arrears.why")} />
      </div>
    );
  }
  const { summary } = worked;
  const result =
    basis.ok && summary?.arrears
      ? t("createPayrollModal.arrears.result", {
          tax: formatMoney(summary.arrearsTax),
          year,
          code: basis.code + (basis.basisNonCumulative ? " W1/M1" : ""),
        })
      : t("createPayrollModal.arrears.hint");
  return (
    <PanelSection
      title={t("createPayrollModal.arrears.title", { year })}
      help={t("createPayrollModal.arrears.why")}
      aside={
        <Button size="sm" variant="link" onClick={() => change({ closedYearArrears: null })}>
          {t("createPayrollModal.arrears.remove")}
        </Button>
      }
    >
      <MoneyInput
        size="sm"
        className="w-36"
        hideLabel
        label={t("createPayrollModal.arrears.amount")}
        value={row.closedYearArrears.amount}
        onChange={(amount) => change({ closedYearArrears: { amount } })}
      />
      <SectionProblem
        text={t.find(`createPayrollModal.arrears.err.${worked.refusal?.code ?? ""}`)}
        otherwise={result}
      />
      {basis.ok && (
        <p className="text-sm text-muted">{t("createPayrollModal.arrears.p60", { year })}</p>
      )}
    </PanelSection>
  );
}

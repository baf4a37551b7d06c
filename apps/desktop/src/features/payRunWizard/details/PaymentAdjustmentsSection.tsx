import { ADJ_LABEL_MAX, ADJ_MAX_ROWS } from "@quorvex/rules/pay/adjustments/adjustmentInput";
import { Button, IconButton } from "@quorvex/ui/Button";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { Disclosure } from "@quorvex/ui/Disclosure";
import { MoneyInput } from "@quorvex/ui/NumberInput";
import { TextInput } from "@quorvex/ui/TextInput";
import { Plus, X } from "lucide-react";
import { useState } from "react";
import { useT } from "../../../shared/i18n/language.tsx";
import { type AdjustmentLine, NO_ADJUSTMENTS, type RowAdjustments } from "../payment/runRow.ts";
import { texts } from "../texts.ts";
import { PanelSection } from "../parts/PanelSection.tsx";
import type { SectionProps } from "../parts/sectionProps.ts";
import { SectionProblem } from "./SectionProblem.tsx";

interface LinesProps {
  kind: "nonTaxOrNIC" | "fromNetPay";
  lines: AdjustmentLine[];
  onChange: (lines: AdjustmentLine[]) => void;
}

function AdjustmentLines({ kind, lines, onChange }: LinesProps) {
  const t = useT(texts);
  const edit = (line: AdjustmentLine, patch: Partial<AdjustmentLine>) =>
    onChange(lines.map((other) => (other === line ? { ...line, ...patch } : other)));
  const add = () =>
    onChange([...lines, { key: (lines.at(-1)?.key ?? 0) + 1, label: "", amount: null }]);
  const label = t("createPayrollModal.adjustments.label");
  return (
    <PanelSection
      title={t(`createPayrollModal.adjustments.${kind}`)}
      help={t(`createPayrollModal.adjustments.${kind}Hint`)}
    >
      {lines.map((line) => (
        <div key={line.key} className="flex items-start gap-1.5">
          <TextInput
            size="sm"
            hideLabel
            className="flex-1"
            label={label}
            placeholder={label}
            maxLength={ADJ_LABEL_MAX}
            value={line.label}
            onChange={(text) => edit(line, { label: text })}
          />
          <MoneyInput
            size="sm"
            hideLabel
            className="w-24"
            label={t("createPayrollModal.adjustments.amount")}
            placeholder="0.00"
            value={line.amount}
            onChange={(amount) => edit(line, { amount })}
          />
          <IconButton
            icon={X}
            size="sm"
            variant="ghost"
            label={t("createPayrollModal.adjustments.remove")}
            onClick={() => onChange(lines.filter((other) => other !== line))}
          />
        </div>
      ))}
      {lines.length < ADJ_MAX_ROWS && (
        <Button size="sm" icon={Plus} className="w-fit" onClick={add}>
          {t("createPayrollModal.adjustments.add")}
        </Button>
      )}
    </PanelSection>
  );
}

export function PaymentAdjustmentsSection({ worked, row, change }: SectionProps) {
  const t = useT(texts);
  const adjustments = row.adjustments ?? NO_ADJUSTMENTS;
  const { nonTaxOrNIC, fromNetPay, payrollGiving } = adjustments;
  const [startsOpen] = useState(
    nonTaxOrNIC.length + fromNetPay.length > 0 || Boolean(payrollGiving) || row.onStrike === true,
  );
  const edit = (patch: Partial<RowAdjustments>) =>
    change({ adjustments: { ...adjustments, ...patch } });
  const giving = t("createPayrollModal.adjustments.payrollGiving");
  return (
    <Disclosure title={t("createPayrollModal.adjustments.title")} defaultOpen={startsOpen}>
      <div className="grid items-start gap-x-8 gap-y-4 @2xl:grid-cols-[1fr_1fr_auto]">
        {(["nonTaxOrNIC", "fromNetPay"] as const).map((kind) => (
          <AdjustmentLines
            key={kind}
            kind={kind}
            lines={adjustments[kind]}
            onChange={(lines) => edit({ [kind]: lines })}
          />
        ))}
        <PanelSection title={giving} help={t("createPayrollModal.adjustments.payrollGivingHint")}>
          <MoneyInput
            size="sm"
            hideLabel
            className="w-32"
            label={giving}
            placeholder="0.00"
            value={payrollGiving}
            onChange={(pounds) => edit({ payrollGiving: pounds })}
          />
          <Checkbox
            label={t("createPayrollModal.adjustments.onStrike")}
            help={t("createPayrollModal.adjustments.onStrikeHint")}
            checked={row.onStrike === true}
            onChange={(onStrike) => change({ onStrike })}
          />
        </PanelSection>
      </div>
      <SectionProblem
        text={t.find(`createPayrollModal.adjustments.err.${worked.refusal?.code ?? ""}`)}
      />
    </Disclosure>
  );
}

import type { PayFrequencyPlan, PayFrequencyWarning } from "@quorvex/contracts/payFrequencyPlan";
import { formatPeriodLabel, formatPeriodRange } from "@quorvex/rules/calendar/periodLabels";
import { Banner } from "@quorvex/ui/Banner";
import { Checkbox } from "@quorvex/ui/Checkbox";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Lightbulb } from "lucide-react";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import { alternativeText, warningText } from "./planTexts.ts";

export type Acknowledged = Partial<Record<PayFrequencyWarning["code"], boolean>>;

type Props = {
  plan: PayFrequencyPlan;
  acknowledged: Acknowledged;
  onAcknowledge: (acknowledged: Acknowledged) => void;
};

export function PlanDetails({ plan, acknowledged, onAcknowledge }: Props) {
  const t = useT(texts);
  if (plan.blockedBy) {
    return <Banner tone="danger">{t(`payFrequency.blocked.${plan.blockedBy}`)}</Banner>;
  }
  const toConfirm = plan.warnings.filter(({ mustAck }) => mustAck);
  const notes = plan.warnings.filter(({ mustAck }) => !mustAck);

  return (
    <>
      <DescriptionList
        columns={2}
        className="rounded-lg border bg-sunken p-4"
        items={[
          {
            label: t("payFrequency.lastPaid"),
            value: formatPeriodRange(plan.lastPaid, t.language) || t("payFrequency.neverPaid"),
          },
          {
            label: t("payFrequency.firstPeriod"),
            value: formatPeriodLabel(plan.firstPeriod, t.language),
          },
        ]}
      />
      {plan.betterSwitchPoints.map((point) => (
        <Banner key={point.oldPayments} icon={Lightbulb} title={t("payFrequency.betterDate")}>
          {alternativeText(point, plan, t)}
        </Banner>
      ))}
      {toConfirm.length > 0 && (
        <fieldset className="flex flex-col gap-3 text-sm">
          <legend className="mb-2 font-semibold">{t("payFrequency.confirmEach")}</legend>
          {toConfirm.map((warning) => (
            <Checkbox
              key={warning.code}
              label={warningText(warning, plan, t)}
              checked={acknowledged[warning.code] === true}
              onChange={(checked) => onAcknowledge({ ...acknowledged, [warning.code]: checked })}
            />
          ))}
        </fieldset>
      )}
      <ul className="list-disc space-y-1.5 pl-5 text-sm text-muted empty:hidden">
        {notes.map((warning) => (
          <li key={warning.code}>{warningText(warning, plan, t)}</li>
        ))}
      </ul>
    </>
  );
}

import type { TaxYearConfig } from "@quorvex/contracts/taxYearConfig";
import { getNicThresholds } from "@quorvex/rules/pay/salaryCalculator";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { Dialog } from "@quorvex/ui/Dialog";
import { FormSection } from "@quorvex/ui/Form";
import { formatMoney } from "../../shared/formats/money.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { bandRows } from "./calculators.ts";
import { texts } from "./texts.ts";

export interface Rates {
  config: TaxYearConfig;
  /** For display: "2026-27". */
  year: string;
}

export function RatesDialog({ config, year, onClose }: Rates & { onClose: () => void }) {
  const t = useT(texts);
  const thresholds = getNicThresholds("MA", config.nic);
  const { lowerLimit, upperLimit } = config.pensionLimits;
  return (
    <Dialog title={t("tools.rates.title", { year })} onClose={onClose}>
      <FormSection title={t("tools.rates.nic")}>
        <DescriptionList
          items={(["LEL", "PT", "ST", "UEL"] as const).map((name) => ({
            label: t(`tools.rates.${name}`),
            value: formatMoney(thresholds[name]),
          }))}
        />
      </FormSection>
      {(["england", "scotland"] as const).map((region) => (
        <FormSection key={region} title={t(`tools.rates.${region}`)}>
          <ul lang="en" className="flex flex-col gap-1 text-sm tabular-nums">
            {bandRows(config.taxBands[region]).map((row) => (
              <li key={row}>{row}</li>
            ))}
          </ul>
        </FormSection>
      ))}
      <FormSection title={t("tools.rates.pension")}>
        <DescriptionList
          items={[
            { label: t("tools.rates.lower"), value: formatMoney(lowerLimit) },
            { label: t("tools.rates.upper"), value: formatMoney(upperLimit) },
          ]}
        />
      </FormSection>
    </Dialog>
  );
}

import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { DescriptionList } from "@quorvex/ui/DescriptionList";
import { useState } from "react";
import { NO_VALUE } from "../../../shared/formats/money.ts";
import { formatPercent } from "../../../shared/formats/numbers.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { texts } from "../texts.ts";
import type { SectionProps } from "../profile.ts";
import { Settings2 } from "lucide-react";
import { FlexiblePensionPaymentsModal } from "./FlexiblePensionPaymentsModal.tsx";
import { PensionSection } from "./PensionSection.tsx";
import { PensionSettingsModal } from "./PensionSettingsModal.tsx";
import { TrivialCommutationPaymentsModal } from "./TrivialCommutationPaymentsModal.tsx";

const SETTINGS = "employeeProfile.pension.settings";

export function PensionTab({ reload, ...section }: SectionProps & { reload: () => void }) {
  const t = useT(texts);
  const { employee } = section;
  const [dialog, setDialog] = useState<"settings" | "lumpSums" | "flexible">();
  const props = { ...section, onClose: () => setDialog(undefined) };
  const isMember = employee.workplacePension === "opt-in";
  const rate = (percent: number | undefined) => (isMember ? formatPercent(percent, 4) : NO_VALUE);

  const actions = (
    <>
      {employee.pensionPayee && (
        <>
          <Button size="sm" onClick={() => setDialog("lumpSums")}>
            {t("employeeProfile.trivialCommutationPayments.title")}
          </Button>
          <Button size="sm" onClick={() => setDialog("flexible")}>
            {t("employeeProfile.flexiblePensionPayments.title")}
          </Button>
        </>
      )}
      <Button size="sm" icon={Settings2} onClick={() => setDialog("settings")}>
        {t(`${SETTINGS}.title`)}
      </Button>
    </>
  );

  return (
    <div className="flex flex-col gap-5">
      <Card title={t(`${SETTINGS}.workplace`)} actions={employee.status === "active" && actions}>
        <DescriptionList
          columns={4}
          items={[
            {
              label: t(`${SETTINGS}.membership`),
              value: t(`${SETTINGS}.${isMember ? "opt-in" : "opt-out"}`),
            },
            { label: t(`${SETTINGS}.employeeRate`), value: rate(employee.employeeRate) },
            { label: t(`${SETTINGS}.employerRate`), value: rate(employee.employerRate) },
            {
              label: t(`${SETTINGS}.relief`),
              value: t(`${SETTINGS}.reliefs.${employee.pensionReliefMethod || "company"}`),
            },
          ]}
        />
      </Card>
      <PensionSection {...section} />
      {dialog === "settings" && (
        <PensionSettingsModal employee={employee} onSaved={reload} onClose={props.onClose} />
      )}
      {dialog === "lumpSums" && <TrivialCommutationPaymentsModal {...props} />}
      {dialog === "flexible" && <FlexiblePensionPaymentsModal {...props} />}
    </div>
  );
}

/*
 * Gathers a company's settings in one dialog with five tabs. TABS sets their order, their label
 * keys and the values that initialTab may take, while the panels are written out one by one below.
 * Each panel is handed only the company's id.
 */
import { Dialog } from "@quorvex/ui/Dialog";
import { KeptTab, Tabs } from "@quorvex/ui/Tabs";
import { Settings } from "lucide-react";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { TimesheetMappingsSettings } from "../hoursImport/TimesheetMappingsSettings.tsx";
import { HolidayYearSettings } from "./HolidayYearSettings.tsx";
import { NiAssociationSettings } from "./NiAssociationSettings.tsx";
import { PayrollNumberingSettings } from "./PayrollNumberingSettings.tsx";
import { PensionSchemeSettings } from "./PensionSchemeSettings.tsx";
import { SchemeCeasedSettings } from "./SchemeCeasedSettings.tsx";
import { texts } from "./texts.ts";

/**
 * A value added here also needs a label under companySettingsModal.tabs and a KeptTab of its own;
 * without the panel its tab would open on nothing.
 */
const TABS = ["payroll", "association", "holiday", "timesheets", "scheme"] as const;

type Props = {
  companyId: string;
  companyName?: string;
  initialTab?: (typeof TABS)[number];
  onClose: () => void;
};

export function CompanySettingsModal({
  companyId,
  companyName,
  initialTab = "payroll",
  onClose,
}: Props) {
  const t = useT(texts);
  // initialTab counts only when the dialog is first mounted; changing the prop later doesn't
  // switch the tab.
  const [tab, setTab] = useState(initialTab);
  const tabs = TABS.map((value) => ({ value, label: t(`companySettingsModal.tabs.${value}`) }));
  // The key on Tabs makes React build the panels anew for another companyId, so no state held in
  // them for one company is carried over to the next. The chosen tab is kept outside Tabs and
  // therefore stays.
  return (
    <Dialog
      title={t("companySettingsModal.title")}
      description={companyName}
      icon={Settings}
      size="lg"
      onClose={onClose}
    >
      <Tabs
        key={companyId}
        label={t("companySettingsModal.title")}
        tabs={tabs}
        value={tab}
        onChange={setTab}
        // One height for every tab, so that the tabs don't move under the pointer.
        className="-mt-3 min-h-[min(46rem,100vh-11rem)]"
      >
        <KeptTab isShown={tab === "payroll"}>
          <PensionSchemeSettings companyId={companyId} />
          <PayrollNumberingSettings companyId={companyId} />
        </KeptTab>
        <KeptTab isShown={tab === "association"}>
          <NiAssociationSettings companyId={companyId} />
        </KeptTab>
        <KeptTab isShown={tab === "holiday"}>
          <HolidayYearSettings companyId={companyId} />
        </KeptTab>
        <KeptTab isShown={tab === "timesheets"}>
          <TimesheetMappingsSettings companyId={companyId} />
        </KeptTab>
        <KeptTab isShown={tab === "scheme"}>
          <SchemeCeasedSettings companyId={companyId} />
        </KeptTab>
      </Tabs>
    </Dialog>
  );
}

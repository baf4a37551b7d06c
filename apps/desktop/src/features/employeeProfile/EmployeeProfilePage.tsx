import { isPensionPayee } from "@quorvex/rules/pensions/pensionPayments";
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { KeptTab, Tabs } from "@quorvex/ui/Tabs";
import { useState } from "react";
import { useParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { employeesAPI } from "../../shared/api/services/employees.ts";
import { useCompanyVisit } from "../../shared/hooks/useCompanyVisit.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { useReloadOnRemovalDecision } from "../../shared/realtime/removalDecisions.ts";
import { texts } from "./texts.ts";
import type { Profile, SectionProps } from "./profile.ts";
import { ProfileHeader } from "./ProfileHeader.tsx";
import { BenefitsTab } from "./benefits/BenefitsTab.tsx";
import { DetailCards } from "./details/DetailCards.tsx";
import { LeaverBanner } from "./details/LeaverBanner.tsx";
import { NiAggregationNote } from "./details/NiAggregationNote.tsx";
import { HolidayTab } from "./holiday/HolidayTab.tsx";
import { PensionTab } from "./pension/PensionTab.tsx";
import { EmployeeAppCard } from "./phoneApp/EmployeeAppCard.tsx";
import { FilesCard } from "./records/FilesCard.tsx";
import { HistoryCard } from "./records/HistoryCard.tsx";
import { PayslipsCard } from "./records/PayslipsCard.tsx";
import { StatutorySummary } from "./statutory/StatutorySummary.tsx";

const TABS = ["details", "payslips", "holiday", "benefits", "pension", "files", "history"] as const;

export default function EmployeeProfilePage() {
  const t = useT(texts);
  const { employeeId = "" } = useParams();
  const { data, error, reload, setData } = useLoad(
    async () => (await employeesAPI.getById(employeeId)).data,
    [employeeId],
  );
  useReloadOnRemovalDecision(reload);
  useCompanyVisit(data?.employee.companyId);
  const [tab, setTab] = useState<(typeof TABS)[number]>("details");

  const patch: SectionProps["patch"] = (stored) =>
    setData((profile) => ({ ...profile, employee: { ...profile.employee, ...stored } }));

  function openTab(next: typeof tab) {
    // The audit entries of this visit's edits aren't in the loaded profile.
    if (next === "history") reload();
    setTab(next);
  }

  function content(profile: Profile) {
    const { employee } = profile;
    const section = { employee, patch };
    const hasHoliday = !employee.offPayrollWorker && !isPensionPayee(employee);
    const tabs = TABS.filter((value) => value !== "holiday" || hasHoliday);
    // The tab stays open when another employee is opened, who may not have it.
    const shown = tabs.includes(tab) ? tab : "details";
    return (
      <>
        <ProfileHeader profile={profile} patch={patch} reload={reload} />
        <LeaverBanner employee={employee} onReported={reload} />
        <Tabs
          label={t("employeeProfile.tabs.label")}
          tabs={tabs.map((value) => ({ value, label: t(`employeeProfile.tabs.${value}`) }))}
          value={shown}
          onChange={openTab}
        >
          <KeptTab isShown={shown === "details"}>
            <NiAggregationNote {...section} />
            <StatutorySummary employee={employee} />
            <div className="grid gap-5 @3xl:grid-cols-2">
              <DetailCards {...section} />
              {employee.status === "active" && <EmployeeAppCard employee={employee} />}
            </div>
          </KeptTab>
          {shown === "payslips" && <PayslipsCard profile={profile} />}
          {shown === "holiday" && <HolidayTab {...section} payrolls={profile.payrolls} />}
          {shown === "benefits" && <BenefitsTab {...section} payrolls={profile.payrolls} />}
          {shown === "pension" && <PensionTab {...section} reload={reload} />}
          {shown === "files" && <FilesCard employeeId={employee._id} />}
          {shown === "history" && <HistoryCard logs={profile.logs} />}
        </Tabs>
      </>
    );
  }

  return (
    <Page>
      {!data && <PageHeader title={t("employeeProfile.title")} />}
      <DataView
        data={data}
        error={serverErrorText(error, t, t("slices.employees.fetchFailed"))}
        onRetry={reload}
      >
        {content}
      </DataView>
    </Page>
  );
}

import { Badge } from "@quorvex/ui/Badge";
import { Banner } from "@quorvex/ui/Banner";
import { DataView } from "@quorvex/ui/DataView";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { buttonClass } from "@quorvex/ui/styles.ts";
import { KeptTab, Tabs } from "@quorvex/ui/Tabs";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { Link, useLocation, useNavigate, useParams, useSearchParams } from "react-router";
import { serverErrorText } from "../../shared/api/serverErrorText.ts";
import { companiesAPI } from "../../shared/api/services/companies.ts";
import { useLoad } from "../../shared/hooks/useLoad.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type CompanyRecord, payeReferenceOf, typeText } from "../companies/companyFields.ts";
import { texts as companyTexts } from "../companies/texts.ts";
import { ActivityCard } from "./activity/ActivityCard.tsx";
import { DocumentsCard } from "./DocumentsCard.tsx";
import { CompanyFieldCards } from "./fields/CompanyFieldCards.tsx";
import type { CompanyPatch } from "./fields/fieldPatch.ts";
import { HmrcPaymentsCard } from "./HmrcPaymentsCard.tsx";
import { PayHistoryCard } from "./PayHistoryCard.tsx";
import { CompanyAppAccessCard } from "./phone/CompanyAppAccessCard.tsx";
import { type OpenedCompany, StatusButton } from "./StatusButton.tsx";
import { texts } from "./texts.ts";
import { answeredFields } from "./usePendingChanges.ts";

const TABS = ["overview", "payHistory", "hmrc", "phone"] as const;

function useCompany(companyId: string) {
  const t = useT(texts);
  const stored = useLoad<OpenedCompany>(
    async () => (await companiesAPI.getById(companyId)).data,
    [companyId],
  );
  const [changes, setChanges] = useState(0);
  function take(fields: Partial<CompanyRecord>) {
    stored.setData((company) => ({ ...company, ...fields }));
    setChanges((count) => count + 1);
  }
  async function saveEdit(patch: CompanyPatch): Promise<void> {
    take(answeredFields(patch, (await companiesAPI.update(companyId, patch)).data));
    toast.success(t("common.saved"));
  }
  return { stored, company: stored.data, changes, take, saveEdit };
}

export default function CompanyDetailsPage() {
  const t = useT(texts);
  const companyT = useT(companyTexts);
  const navigate = useNavigate();
  const { companyId = "" } = useParams();
  const { stored, company, changes, take, saveEdit } = useCompany(companyId);
  // The address has the tab, so that a notice also changes it on an open page.
  const [query, setQuery] = useSearchParams();
  const { key: visit } = useLocation();
  const chosenTab = TABS.find((tab) => tab === query.get("tab")) ?? "overview";
  const setTab = (chosen: string) => setQuery({ tab: chosen }, { replace: true });
  const isActive = company?.status === "active";
  // A deactivated company keeps its history and may still owe HMRC, but nobody is invited to it.
  const tab = !isActive && chosenTab === "phone" ? "overview" : chosenTab;
  const tabs = TABS.map((value) => ({
    value,
    label: t(`companyDetails.tabs.${value}`),
    disabled: !isActive && value === "phone",
  }));

  const actions = company && (
    <>
      <StatusButton company={company} onChanged={take} />
      {isActive && (
        <Link to={`/employees/${companyId}`} className={buttonClass("secondary")}>
          {companyT("companyCard.buttons.employeeList")}
        </Link>
      )}
      {isActive && (
        <Link to={`/payroll/${companyId}`} className={buttonClass("primary")}>
          {companyT("companyCard.buttons.payroll")}
        </Link>
      )}
    </>
  );

  return (
    <Page>
      <PageHeader
        back={{ label: t("companyDetails.back"), onClick: () => void navigate("/companies") }}
        title={company?.companyName || t("companyDetails.title")}
        description={
          company &&
          [typeText(company, companyT), payeReferenceOf(company)].filter(Boolean).join(" · ")
        }
        meta={
          company && (
            <Badge dot tone={isActive ? "success" : "neutral"}>
              {companyT(`companies.status.${company.status}`)}
            </Badge>
          )
        }
        actions={actions}
      />
      <DataView data={company} error={serverErrorText(stored.error, t)} onRetry={stored.reload}>
        {(shown) => (
          <Tabs label={t("companyDetails.title")} tabs={tabs} value={tab} onChange={setTab}>
            {!isActive && <Banner tone="warning">{t("companyDetails.companyStatus.note")}</Banner>}
            {isActive && tab === "overview" && !typeText(shown, companyT) && (
              <Banner>{t("companyDetails.typeFirst")}</Banner>
            )}
            <KeptTab isShown={tab === "overview"}>
              <div className="grid items-start gap-5 *:flex *:min-w-0 *:flex-col *:gap-5 @3xl:grid-cols-[3fr_2fr]">
                <div>
                  <CompanyFieldCards company={shown} onSave={saveEdit} />
                </div>
                <div>
                  <ActivityCard companyId={companyId} version={changes} />
                  <DocumentsCard companyId={companyId} />
                </div>
              </div>
            </KeptTab>
            {tab === "payHistory" && <PayHistoryCard companyId={companyId} />}
            {tab === "hmrc" && <HmrcPaymentsCard key={visit} companyId={companyId} />}
            {tab === "phone" && <CompanyAppAccessCard companyId={companyId} />}
          </Tabs>
        )}
      </DataView>
    </Page>
  );
}

import type { PayRunTotals } from "@quorvex/contracts/payRunViews";
import { ukToday } from "@quorvex/rules/calendar/days";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { Banner } from "@quorvex/ui/Banner";
import { Button } from "@quorvex/ui/Button";
import { Card } from "@quorvex/ui/Card";
import { LoadingModal } from "@quorvex/ui/LoadingModal";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { Tabs } from "@quorvex/ui/Tabs";
import { Landmark, PiggyBank, Plus, X } from "lucide-react";
import { useState } from "react";
import { useLocation, useNavigate, useParams } from "react-router";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { formatDate } from "../../shared/formats/dates.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { type NoticeState, yearLedTo } from "../../shared/notices/noticeTarget.ts";
import { WaitingPhoneHours } from "../hoursImport/WaitingPhoneHours.tsx";
import type { ShareAction } from "../sharing/ShareMenuItems.tsx";
import { KeptRuns } from "./banner/KeptRuns.tsx";
import { PendingSubmissionsBanner } from "./banner/PendingSubmissionsBanner.tsx";
import { CompanyRecords } from "./records/CompanyRecords.tsx";
import { PayRunsList } from "./runs/PayRunsList.tsx";
import { PayRunShare } from "./storedRun/PayRunShare.tsx";
import { usePayRunPdf } from "./storedRun/usePayRunPdf.ts";
import { texts } from "./texts.ts";
import { usePayrollData } from "./usePayrollData.ts";

export default function Payroll() {
  const t = useT(texts);
  const navigate = useNavigate();
  const { companyId = "" } = useParams();
  const location = useLocation();
  const [year, setYear] = useState(() => yearLedTo(location) ?? taxYearOf(ukToday()).startYear);
  const [arrival, setArrival] = useState(location);
  // The page can be open already: a wizard that closes leads here first, and then to the year of its run.
  if (arrival !== location) {
    setArrival(location);
    setYear(yearLedTo(location) ?? year);
  }
  const [tab, setTab] = useState<"runs" | "payslips">("runs");
  const [payslipsOf, setPayslipsOf] = useState<PayRunTotals>();
  const [sharing, setSharing] = useState<{ batchId: string; action: ShareAction }>();
  const { newest, ofYear, kept, reload, patch } = usePayrollData(companyId, year);
  const { company, batches = [] } = newest.data ?? {};
  const rejectedCount = batches.filter((run) => run.submissionStatus === "rejected").length;
  const pdf = usePayRunPdf();

  const go = (path: string) => () => void navigate(path);
  const openRun = (batchId: string) => void navigate(`/payroll/${companyId}/run/${batchId}`);
  // The dashboard's card and the bell say which payday is due.
  const { payday } = (location.state ?? {}) as NoticeState;
  const newRun = () => void navigate(`/payroll/${companyId}/new`, { state: { payday } });
  const retry = (
    <Button size="sm" onClick={reload}>
      {t("common.retry")}
    </Button>
  );

  return (
    <Page>
      <PageHeader
        title={t("payroll.title")}
        description={company?.companyName ?? "\u00A0"}
        back={{ label: t("payroll.company"), onClick: go(`/company-details/${companyId}`) }}
        actions={
          <>
            <Button icon={Landmark} onClick={go(`/eps/${companyId}`)}>
              {t("payroll.eps")}
            </Button>
            <Button icon={PiggyBank} onClick={go(`/pension-contributions/${companyId}`)}>
              {t("payroll.pensions")}
            </Button>
            <Button variant="primary" icon={Plus} onClick={newRun}>
              {t("payroll.newRun")}
            </Button>
          </>
        }
      />
      {/* Without the banner a rejected run would go unnoticed. */}
      {newest.status === "failed" && ofYear.data && (
        <Banner tone="warning" actions={retry}>
          {t("banner.loadFailed")}
        </Banner>
      )}
      <KeptRuns companyId={companyId} runs={kept.data ?? []} onChanged={kept.reload} />
      <WaitingPhoneHours
        companyId={companyId}
        version={[batches.length, batches[0]?.batchId, rejectedCount]}
      />
      <PendingSubmissionsBanner
        companyId={companyId}
        batches={batches}
        runs={ofYear.data?.runs ?? []}
        patch={patch}
        onChanged={reload}
        onOpen={openRun}
      />
      <Tabs
        label={t("payroll.title")}
        value={tab}
        onChange={setTab}
        tabs={[
          { value: "runs", label: t("payroll.runs.title") },
          { value: "payslips", label: t("payroll.payslips") },
        ]}
      >
        <div hidden={tab !== "runs"}>
          <PayRunsList
            load={ofYear}
            year={year}
            onYearChange={setYear}
            onHmrcPayments={go(`/company-details/${companyId}?tab=hmrc`)}
            firstRunAction={
              <Button icon={Plus} onClick={newRun}>
                {t("payroll.firstRun")}
              </Button>
            }
            onOpen={(run) => openRun(run._id)}
            onPdf={(run) =>
              pdf.run(async () => (await payrollAPI.getBatchDetail(companyId, run._id)).data)
            }
            onShare={(run, action) => setSharing({ batchId: run._id, action })}
            onPayslips={(run) => {
              setPayslipsOf(run);
              setTab("payslips");
            }}
          />
        </div>
        {tab === "payslips" && (
          <Card
            flush
            title={
              payslipsOf && t("payroll.records.ofRun", { date: formatDate(payslipsOf.payDate) })
            }
            actions={
              payslipsOf && (
                <Button size="sm" icon={X} onClick={() => setPayslipsOf(undefined)}>
                  {t("payroll.records.showAll")}
                </Button>
              )
            }
          >
            <CompanyRecords
              companyId={companyId}
              run={payslipsOf?.batchId}
              version={[batches.length, batches[0]?.batchId, rejectedCount]}
            />
          </Card>
        )}
      </Tabs>
      {sharing && (
        <PayRunShare companyId={companyId} {...sharing} onClose={() => setSharing(undefined)} />
      )}
      <LoadingModal
        isOpen={pdf.pending}
        title={t("payRun.makingPdf")}
        description={t("payRun.share.moment")}
      />
    </Page>
  );
}

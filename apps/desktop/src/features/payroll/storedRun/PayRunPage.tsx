import { Button } from "@quorvex/ui/Button";
import { DataView } from "@quorvex/ui/DataView";
import { Dialog } from "@quorvex/ui/Dialog";
import { Menu } from "@quorvex/ui/Menu";
import { Page, PageHeader } from "@quorvex/ui/Page";
import { toast } from "@quorvex/ui/toast.ts";
import { Download, ReceiptText, Share2 } from "lucide-react";
import { useMemo, useState } from "react";
import { useNavigate, useParams } from "react-router";
import { serverErrorText } from "../../../shared/api/serverErrorText.ts";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { useLiveReload } from "../../../shared/realtime/useLive.ts";
import { SubmissionStatusBadge } from "../../fpsMessages/SubmissionStatusBadge.tsx";
import { RunReview } from "../../payRunWizard/review/RunReview.tsx";
import { type ShareAction, ShareMenuItems } from "../../sharing/ShareMenuItems.tsx";
import { monthLabel } from "../banner/listedRuns.ts";
import { CompanyRecords } from "../records/CompanyRecords.tsx";
import { texts } from "../texts.ts";
import { PayRunPublish } from "./PayRunPublish.tsx";
import { PayRunShare } from "./PayRunShare.tsx";
import type { PublishAction } from "./publication.ts";
import { storedRun } from "./storedRun.ts";
import { usePayRunPdf } from "./usePayRunPdf.ts";

export default function PayRunPage() {
  const t = useT(texts);
  const navigate = useNavigate();
  const { companyId = "", batchId = "" } = useParams();
  const [dialog, setDialog] = useState<ShareAction | "payslips">();
  const close = () => setDialog(undefined);
  const load = useLoad(
    async () => (await payrollAPI.getBatchDetail(companyId, batchId)).data,
    [companyId, batchId],
  );
  const pub = useLoad(
    async () => (await payrollAPI.getPublish(companyId, batchId)).data,
    [companyId, batchId],
  );
  useLiveReload("submission:update", load.reload, ({ id }) => id === batchId);
  useLiveReload("submission:update", pub.reload, ({ id }) => id === batchId);
  const detail = load.data;
  const run = useMemo(() => detail && storedRun(detail), [detail]);
  const pdf = usePayRunPdf();

  const doPublish = useAction(
    async (action: PublishAction) => {
      await payrollAPI.setPublish(companyId, batchId, action);
      toast.success(t(`payRun.publish.done.${action}`));
      pub.reload();
    },
    {
      onError: (failure) =>
        toast.error(
          failure.code === "BATCH_NOT_ACCEPTED"
            ? t("payRun.publish.notAcceptedHint")
            : serverErrorText(failure, t, t("payRun.publish.failed")),
        ),
    },
  );

  function badgeOf({ id }: { id: string }) {
    const row = pub.data?.rows.find(({ payrollId }) => payrollId === id);
    if (!row?.published) return undefined;
    const kind = row.seen ? "seen" : "published";
    return { kind, label: t(`payRun.publish.${kind}`) } as const;
  }

  return (
    <Page>
      <PageHeader
        title={t("payRun.title")}
        description={detail && `${detail.company.companyName} · ${monthLabel(detail.batch, t)}`}
        meta={run && <SubmissionStatusBadge status={run.fpsStatus} />}
        back={{ label: t("payroll.title"), onClick: () => void navigate(`/payroll/${companyId}`) }}
        actions={
          detail && (
            <>
              <Button icon={ReceiptText} onClick={() => setDialog("payslips")}>
                {t("payroll.payslips")}
              </Button>
              <Menu trigger={<Button icon={Share2}>{t("payRun.share.title")}</Button>}>
                <ShareMenuItems emailLabel={t("payRun.share.email")} onChoose={setDialog} />
              </Menu>
              <Button variant="primary" icon={Download} onClick={() => pdf.attempt(() => detail)}>
                {t("payRun.downloadPdf")}
              </Button>
            </>
          )
        }
      />
      <PayRunPublish pub={pub.data} busy={doPublish.pending} onAction={doPublish.attempt} />
      <DataView data={run} error={serverErrorText(load.error, t)} onRetry={load.reload}>
        {(loaded) => <RunReview run={loaded} badgeOf={badgeOf} />}
      </DataView>
      {detail && dialog === "payslips" && (
        <Dialog
          flush
          size="xl"
          icon={ReceiptText}
          title={t("payroll.payslips")}
          description={monthLabel(detail.batch, t)}
          onClose={close}
        >
          <CompanyRecords companyId={companyId} run={detail.batch.batchId} />
        </Dialog>
      )}
      {dialog && dialog !== "payslips" && (
        <PayRunShare companyId={companyId} batchId={batchId} action={dialog} onClose={close} />
      )}
    </Page>
  );
}

import { escapeHtml } from "@quorvex/rules/mail/escapeHtml";
import { LoadingModal } from "@quorvex/ui/LoadingModal";
import { toast } from "@quorvex/ui/toast.ts";
import { useEffect, useEffectEvent } from "react";
import { payrollAPI } from "../../../shared/api/services/payroll.ts";
import { formatDate } from "../../../shared/formats/dates.ts";
import { useLoad } from "../../../shared/hooks/useLoad.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { RevokeLinksModal } from "../../sharing/RevokeLinksModal.tsx";
import { SendEmailModal } from "../../sharing/SendEmailModal.tsx";
import { SendWhatsappModal } from "../../sharing/SendWhatsappModal.tsx";
import { ShareLinkModal } from "../../sharing/ShareLinkModal.tsx";
import type { ShareAction } from "../../sharing/ShareMenuItems.tsx";
import { type T, texts } from "../texts.ts";
import { payRunPdfFromDetail } from "./payRunPdf.ts";

/** Stores the run's summary page, which is what links and mails show. */
async function prepareSummary(companyId: string, batchId: string, t: T) {
  const { data } = await payrollAPI.getBatchDetail(companyId, batchId);
  const { html, run } = payRunPdfFromDetail(data, t);
  const { id, title } = await payrollAPI.saveBatchShareDoc(companyId, batchId, html);
  const { companyName: company = "", companyEmail: email, companyTelephone: phone } = data.company;
  const date = formatDate(run.paymentDate);
  const subject = t("payRun.share.emailSubject", { company, date });
  const body = t("payRun.share.emailBody", {
    company: escapeHtml(company),
    date: escapeHtml(date),
  });
  return { id, title, email, phone, subject, body };
}

type Props = { companyId: string; batchId: string; action: ShareAction; onClose: () => void };

export function PayRunShare({ companyId, batchId, action, onClose }: Props) {
  const t = useT(texts);
  const { data: summary, status } = useLoad(
    () => prepareSummary(companyId, batchId, t),
    [companyId, batchId],
  );
  const giveUp = useEffectEvent(() => {
    toast.error(t("payRun.share.failed"));
    onClose();
  });
  useEffect(() => {
    if (status === "failed") giveUp();
  }, [status]);

  if (!summary)
    return (
      <LoadingModal
        isOpen
        title={t("payRun.share.preparing")}
        description={t("payRun.share.moment")}
      />
    );
  const { id, title, phone } = summary;
  if (action === "whatsapp")
    return (
      <SendWhatsappModal
        doc={{ _id: id, title }}
        linkKind="payrun"
        phone={phone}
        onClose={onClose}
      />
    );
  if (action === "copyLink")
    return <ShareLinkModal kind="payrun" resourceId={id} title={title} onClose={onClose} />;
  if (action === "revokeLinks")
    return <RevokeLinksModal kind="payrun" id={id} title={title} onClose={onClose} />;
  return <SendEmailModal payRun={summary} onClose={onClose} />;
}

import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import { idText } from "@quorvex/rules/rti/fieldText";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { payrollAPI } from "../../shared/api/services/payroll.ts";
import { useT } from "../../shared/i18n/language.tsx";
import { PayslipModal } from "../payslip/PayslipModal.tsx";
import { linkFailureText, urlOf } from "./linkErrors.ts";
import { RevokeLinksModal } from "./RevokeLinksModal.tsx";
import { SendEmailModal } from "./SendEmailModal.tsx";
import { SendWhatsappModal } from "./SendWhatsappModal.tsx";
import { payslipTitle, phoneOf, type SharedPayroll, type ShareInput } from "./shareTarget.ts";
import { texts } from "./texts.ts";

export type PayslipAction = "payslip" | "email" | "whatsapp" | "copyLink" | "revokeLinks";

interface OpenDialog {
  action: Exclude<PayslipAction, "copyLink">;
  payroll: SharedPayroll;
  url?: string;
}

/** Without `employee`, each payroll's `_employee` is used. Render `modals` in the calling screen. */
export function usePayslipShare({ employee, company }: Pick<ShareInput, "employee" | "company">) {
  const t = useT(texts);
  const [open, setOpen] = useState<OpenDialog | null>(null);
  const [copyLinkPendingId, setCopyLinkPendingId] = useState<string | null>(null);
  const close = () => setOpen(null);

  async function createLink(payroll: SharedPayroll, channel: "whatsapp" | "copyLink") {
    const html = generatePayslipHtmlString({ payroll, employee, company });
    return urlOf(await payrollAPI.generateShareLink(idText(payroll._id), html, channel));
  }

  async function copyLink(payroll: SharedPayroll) {
    setCopyLinkPendingId(idText(payroll._id));
    try {
      await navigator.clipboard.writeText(await createLink(payroll, "copyLink"));
      toast.success(t("employeeProfile.toasts.publicLinkCopied"));
    } catch (error) {
      toast.error(linkFailureText(error, t));
    } finally {
      setCopyLinkPendingId(null);
    }
  }

  async function fillWhatsappLink(dialog: OpenDialog) {
    // A late link must never reach a dialog that was opened for another employee meanwhile.
    const replaceWith = (next: OpenDialog | null) =>
      setOpen((current) => (current === dialog ? next : current));
    try {
      replaceWith({ ...dialog, url: await createLink(dialog.payroll, "whatsapp") });
    } catch (error) {
      replaceWith(null);
      toast.error(linkFailureText(error, t));
    }
  }

  async function openShare(payroll: SharedPayroll, action: PayslipAction): Promise<void> {
    if (action === "copyLink") return copyLink(payroll);
    const dialog = { action, payroll };
    setOpen(dialog);
    if (action === "whatsapp") await fillWhatsappLink(dialog);
  }

  function dialogOf({ action, payroll, url = "" }: OpenDialog) {
    const source = { payroll, employee, company };
    if (action === "payslip") return <PayslipModal {...source} onClose={close} />;
    if (action === "email") {
      return (
        <SendEmailModal
          {...source}
          onClose={close}
          onSuccess={() => toast.success(t("employeeProfile.toasts.payslipEmailSent"))}
        />
      );
    }
    if (action === "whatsapp") {
      return (
        <SendWhatsappModal
          title={payslipTitle(payroll, t)}
          phone={phoneOf(employee ?? payroll._employee)}
          shareUrl={url}
          onClose={close}
        />
      );
    }
    return (
      <RevokeLinksModal
        kind="payslip"
        id={idText(payroll._id)}
        title={t("linkProtection.revokePayslipTitle")}
        onClose={close}
      />
    );
  }

  return {
    openShare,
    copyLinkPendingId,
    modals: open && dialogOf(open),
    isShareOpen: open !== null,
    employee,
    company,
  };
}

export type PayslipShare = ReturnType<typeof usePayslipShare>;

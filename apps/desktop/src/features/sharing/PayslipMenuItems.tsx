/*
 * Builds the menu entries for one payslip: view it, download it as PDF or JPG, or share it. It
 * keeps no state of its own. Viewing and sharing go through `share`, downloads go through
 * `download`, and both objects also report which work is still running.
 */
import { idText } from "@quorvex/rules/rti/fieldText";
import { MenuItem, MenuSeparator } from "@quorvex/ui/Menu";
import { Download, Image, ReceiptText } from "lucide-react";
import { useT } from "../../shared/i18n/language.tsx";
import type { usePayslipDownload } from "../payslip/usePayslipDownload.ts";
import { ShareMenuItems } from "./ShareMenuItems.tsx";
import type { SharedPayroll } from "./shareTarget.ts";
import { texts } from "./texts.ts";
import type { PayslipShare } from "./usePayslipShare.tsx";

type Props = {
  payroll: SharedPayroll;
  share: PayslipShare;
  download: ReturnType<typeof usePayslipDownload>;
};

/** Everything that can be done with one payslip, for use inside a `Menu`. */
export function PayslipMenuItems({ payroll, share, download }: Props) {
  const t = useT(texts);
  // Pending work is matched by this text id. A download key also holds the format, as in `id:pdf`,
  // so fetching the PDF disables that entry and leaves the JPG entry usable.
  const id = idText(payroll._id);
  const source = { payroll, employee: share.employee, company: share.company };
  return (
    <>
      <MenuItem icon={ReceiptText} onClick={() => share.openShare(payroll, "payslip")}>
        {t("sharing.viewPayslip")}
      </MenuItem>
      {(["pdf", "jpg"] as const).map((format) => (
        <MenuItem
          key={format}
          icon={format === "pdf" ? Download : Image}
          disabled={download.pendingKey === `${id}:${format}`}
          onClick={() => download.download(source, format)}
        >
          {t(`sharing.${format}`)}
        </MenuItem>
      ))}
      <MenuSeparator />
      <ShareMenuItems
        isCopying={share.copyLinkPendingId === id}
        onChoose={(action) => share.openShare(payroll, action)}
      />
    </>
  );
}

import type { PayslipSource } from "@quorvex/rules/payslip/payslipSource";
import { toast } from "@quorvex/ui/toast.ts";
import { useState } from "react";
import { useT } from "../../shared/i18n/language.tsx";
import { downloadPayslip, type PayslipFormat } from "./downloadPayslip.ts";
import { texts } from "./texts.ts";

type Source = PayslipSource & { payroll: { _id?: unknown } };

/** `pendingKey` is the payroll's id, ":" and the format while that payslip is being drawn. */
export function usePayslipDownload() {
  const t = useT(texts);
  const [pendingKey, setPendingKey] = useState<string | null>(null);

  async function download(source: Source, format: PayslipFormat): Promise<void> {
    const key = `${String(source.payroll._id)}:${format}`;
    setPendingKey(key);
    try {
      await downloadPayslip(source, format);
      toast.success(t("payrollModal.downloadDone"));
    } catch (error) {
      console.error("[payslip] download failed:", error);
      toast.error(t("common.error"));
    } finally {
      setPendingKey((current) => (current === key ? null : current));
    }
  }

  return { download, pendingKey };
}

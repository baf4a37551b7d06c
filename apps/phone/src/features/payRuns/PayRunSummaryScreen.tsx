/*
 * Shows the summary PDF of the pay run whose batchId is in the route, and passes no document
 * reference if the parameter is empty.
 */
import { useEmployer } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { useParam } from "../../lib/navigation";
import { PdfViewer } from "../pdfViewer/PdfViewer";

export function PayRunSummaryScreen() {
  const t = useT();
  const batchId = useParam("batchId");
  return (
    <PdfViewer
      title={t("payslips.payRunSummary")}
      active={useEmployer()}
      docRef={batchId ? { kind: "payrun", batchId } : null}
      captureKey="payrun-summary"
    />
  );
}

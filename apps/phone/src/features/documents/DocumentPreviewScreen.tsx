import { useEmployment } from "../../hooks/useActiveLink";
import { useT } from "../../i18n/language";
import { useParam } from "../../lib/navigation";
import { PdfViewer } from "../pdfViewer/PdfViewer";

/** A P60 or a P45. */
export function DocumentPreviewScreen() {
  const t = useT();
  const kind = useParam("kind") === "p45" ? "p45" : "p60";
  const taxYear = useParam("taxYear");
  return (
    <PdfViewer
      title={useParam("title") || t(kind === "p45" ? "payslips.p45" : "payslips.p60sTitle")}
      active={useEmployment()}
      docRef={{ kind, ...(taxYear && { taxYear }) }}
      captureKey="doc-preview"
    />
  );
}

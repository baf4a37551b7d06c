import type { PayRunDetail } from "@quorvex/contracts/payRunViews";
import { toast } from "@quorvex/ui/toast.ts";
import { documentsAPI } from "../../../shared/api/services/documents.ts";
import { useAction } from "../../../shared/hooks/useAction.ts";
import { useT } from "../../../shared/i18n/language.tsx";
import { saveBlob } from "../../../shared/saveBlob.ts";
import { texts } from "../texts.ts";
import { payRunPdfFromDetail } from "./payRunPdf.ts";

/** Downloads a run's summary. The action takes the function that gives the run. */
export function usePayRunPdf() {
  const t = useT(texts);
  return useAction(
    async (detailOf: () => PayRunDetail | Promise<PayRunDetail>) => {
      const { html, run } = payRunPdfFromDetail(await detailOf(), t);
      saveBlob(await documentsAPI.downloadPdf(html), `pay-run-${run.paymentDate ?? "summary"}.pdf`);
    },
    { onError: () => toast.error(t("payRun.pdfFailed")) },
  );
}

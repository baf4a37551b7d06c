/** Stores a pay run's summary as last shared. Its links, its e-mails and the phone app show this HTML. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { refused } from "../../platform/requests/refused.ts";
import { retryDuplicate } from "../../platform/database/connection.ts";
import { HTML_TOO_COMPLEX } from "../../platform/htmlSanitiser/htmlSanitize.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { isRecordId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { PayRunDocuments } from "../../records/payRuns/payRunDocuments.ts";
import { findRun } from "../runFrame.ts";

const NO_CONTENT: Refusal = {
  code: "PDF_NO_CONTENT",
  tr: "PDF üretimi için içerik yok",
  en: "No content for the PDF",
};
/**
 * A malformed id, an unknown run and a run of another company get this same answer, so a caller
 * can't tell them apart.
 */
const NOT_FOUND: Refusal = {
  code: "NOT_FOUND",
  tr: "Batch bulunamadı",
  en: "Pay run not found",
};

/** Always in English, like the payslip's. */
export function payRunTitle(payDate: string | undefined): string {
  // An empty string counts as no date too, which is what `saveShareDoc` passes for a run without
  // one.
  return payDate ? `Pay run summary — ${payDate}` : "Pay run summary";
}

export const saveShareDoc = routeHandler<typeof payrollApi.saveShareDoc>(
  "payRunShareController saveShareDoc",
  async (req, res) => {
    const { html } = req.body;
    if (typeof html !== "string" || html.trim() === "") return refused(400, NO_CONTENT);
    const company = companyOf(req);
    const { batchId } = req.params;
    // An id such as "abc" never reaches the lookup; it counts as a run that wasn't found.
    const run = isRecordId(batchId) ? await findRun(company, batchId) : null;
    if (!run) return refused(404, NOT_FOUND);
    const clean = await sanitizeHtml("rich", html, company.agentId);
    if (clean === null) return refused(400, HTML_TOO_COMPLEX);
    const { payDate = "" } = run;
    const title = payRunTitle(payDate);
    // Every share overwrites all of these, so `createdBy` is whoever shared last and not who
    // shared first.
    const fields = {
      agentId: company.agentId,
      title,
      payDate,
      html: clean,
      createdBy: callerId(req),
    };
    // Two first shares at the same time can both find no document and both try to insert one. The
    // attempt that fails as a duplicate is run again, finds the other's document and updates it,
    // so both callers get the same id. The filter holds the run and the company, which an upsert
    // also writes into a new document.
    const saved = await retryDuplicate(() =>
      PayRunDocuments.findOneAndUpdate(
        { batch: run._id, company: company._id },
        { $set: fields },
        { upsert: true, returnDocument: "after", projection: { _id: 1 } },
      )
        .orFail()
        .lean(),
    );
    return res.json({ success: true, id: String(saved._id), title });
  },
);

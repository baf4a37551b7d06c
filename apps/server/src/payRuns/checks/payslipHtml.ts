/** Stores the payslip HTML rendered by the desktop. Links, PDFs and the phone app show this HTML. */
import type { payrollApi } from "@quorvex/contracts/api/payroll";
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyOf } from "../../core/access/signedInRequest.ts";
import { auditLog } from "../../core/audit/auditLog.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { type AnyId, isRecordId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { pick } from "../../platform/database/pick.ts";
import { Payrolls } from "../../records/payRuns/payrolls.ts";
import { PayslipPublications } from "../../records/phone/payslipPublications.ts";
import { findRun } from "../runFrame.ts";

const MOST_ITEMS = 1_000;

const NO_ITEMS: Refusal = {
  code: "PAYSLIP_HTML_ITEMS_REQUIRED",
  tr: "items gerekli",
  en: "items required",
};
const TOO_MANY: Refusal = { code: "TOO_MANY_ITEMS", tr: "Çok fazla öğe", en: "too many items" };

interface Page {
  payrollId: string;
  html: string;
}

/** Skips items that have empty HTML or don't name a payroll of the company. */
async function pagesOf(company: AnyId, items: readonly unknown[]): Promise<Page[]> {
  const pages = items.flatMap((item) => {
    const { payrollId, html } = Object(item) as Partial<Record<keyof Page, unknown>>;
    const isPage = isRecordId(payrollId) && typeof html === "string" && html.trim() !== "";
    return isPage ? [{ payrollId: payrollId.toLowerCase(), html }] : [];
  });
  const _id = { $in: pages.map(({ payrollId }) => payrollId) };
  const payrolls = await pick(Payrolls, ["_id"]).find({ _id, company });
  const known = new Set(payrolls.map((payroll) => String(payroll._id)));
  return pages.filter(({ payrollId }) => known.has(payrollId));
}

/** Also updates payslips that are already published. Returns false if the HTML can't be sanitised. */
async function keepPage({ payrollId, html }: Page, account: AnyId): Promise<boolean> {
  const payslipHtml = await sanitizeHtml("rich", html, account);
  if (payslipHtml === null) return false;
  await Payrolls.updateOne({ _id: payrollId }, { $set: { payslipHtml } });
  await PayslipPublications.updateMany(
    { payrollId, publishedAt: { $ne: null }, withdrawnAt: null },
    { $set: { html: payslipHtml } },
  );
  return true;
}

export const setBatchPayslipHtml = routeHandler<typeof payrollApi.setPayslipHtml>(
  "payrollController setBatchPayslipHtml",
  async (req, res) => {
    const { items } = req.body;
    if (!Array.isArray(items) || items.length === 0) return refused(400, NO_ITEMS);
    if (items.length > MOST_ITEMS) return refused(400, TOO_MANY);
    const company = companyOf(req);
    const run = await findRun(company, req.params.batchId);
    if (!run) return refusedInWords(404, "Run not found");
    let written = 0;
    for (const page of await pagesOf(run.company, items)) {
      if (await keepPage(page, company.agentId)) written += 1;
    }
    await auditLog({
      req,
      action: "payroll.batch.payslip-html",
      entity: { type: "PayrollBatch", id: run._id, name: String(run._id) },
      companyId: run.company,
      meta: { items: items.length, written },
    });
    return res.json({ success: true, data: { written } });
  },
);

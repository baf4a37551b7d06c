/** The payslips as the desktop draws them: links, PDFs and the phone app show these pages. */
import type { Refusal } from "@quorvex/contracts/refusal";
import { companyOf } from "../../access/signedInRequest.ts";
import { auditLog } from "../../audit/auditLog.ts";
import { handler, refuse, refuseInWords } from "../../platform/answers.ts";
import { sanitizeHtml } from "../../platform/htmlSanitiser/htmlSanitizePool.ts";
import { type AnyId, isRecordId } from "../../platform/recordId.ts";
import { Payrolls } from "../../records/payrolls.ts";
import { PayslipPublications } from "../../records/payslipPublications.ts";
import { findRun } from "../runFrame.ts";

const MOST_ITEMS = 1_000;

const NO_ITEMS: Refusal = {
  code: "PAYSLIP_HTML_ITEMS_REQUIRED",
  tr: "items gerekli",
  en: "items required",
};
const TOO_MANY: Refusal = { code: "TOO_MANY_ITEMS", tr: "Çok fazla öğe", en: "too many items" };

/** A payslip that was published before its page came shows it from now on. False for what can't be kept. */
async function keepPage(company: AnyId, item: unknown): Promise<boolean> {
  const { payrollId, html } = Object(item) as { payrollId?: unknown; html?: unknown };
  if (!isRecordId(payrollId) || typeof html !== "string" || html.trim() === "") return false;
  const payroll = { _id: payrollId, company };
  if (!(await Payrolls.exists(payroll))) return false;
  const payslipHtml = await sanitizeHtml("rich", html);
  if (payslipHtml === null) return false;
  await Payrolls.updateOne(payroll, { $set: { payslipHtml } });
  await PayslipPublications.updateMany(
    { payrollId, publishedAt: { $ne: null }, withdrawnAt: null },
    { $set: { html: payslipHtml } },
  );
  return true;
}

export const setBatchPayslipHtml = handler(
  "payrollController setBatchPayslipHtml",
  async (req, res) => {
    const { items } = req.body as { items?: unknown };
    if (!Array.isArray(items) || items.length === 0) return refuse(res, 400, NO_ITEMS);
    if (items.length > MOST_ITEMS) return refuse(res, 400, TOO_MANY);
    const run = await findRun(companyOf(req), req.params["batchId"]);
    if (!run) return refuseInWords(res, 404, "Run not found");
    let written = 0;
    for (const item of items as unknown[]) {
      // One after another, so that one run doesn't take every thread that cleans pages.
      // eslint-disable-next-line no-await-in-loop
      if (await keepPage(run.company, item)) written += 1;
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

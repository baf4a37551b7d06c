/** Shares a payslip or a pay run's summary by e-mail. */
import type { emailsApi } from "@quorvex/contracts/api/emails";
import { ACTIONS, auditLog } from "../../../core/audit/auditLog.ts";
import { countRecipients } from "../../../core/mail/recipients.ts";
import { sanitizeOrRefuse } from "../../../core/mail/userContent.ts";
import { auditPayslip, payslipPeriod } from "../../../payRuns/sharing/payslipLinks.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { pdfFor, safe } from "../../pdf/documentPdf.ts";
import { resolveDocumentHighlights } from "../../pdf/highlights.ts";
import { refusedInWords } from "../../../platform/requests/refused.ts";
import { mailHandler } from "../mailHandler.ts";
import { sendShare } from "./sendShare.ts";
import { loadParties } from "./shareContext.ts";
import { loadTarget, missingField, readShareRequest } from "./shareRequest.ts";
import { textIn } from "../../../platform/requests/texts.ts";

async function printPayslip(title: string, html: string, account: AnyId) {
  const payslip = { kind: "payslip", html: resolveDocumentHighlights(html) } as const;
  const { buffer } = await pdfFor(payslip, account);
  return { buffer, filename: `${safe(title, "payslip")}.pdf` };
}

export const sharePayslip = mailHandler<typeof emailsApi.sendPayslipShare>(
  "/emails payslip-share",
  async (req, res) => {
    const request = readShareRequest(req);
    const payslipHtml = textIn(req.body.payslipHtml);
    const refusal = missingField(request, { payrollId: req.body.payrollId, payslipHtml });
    if (refusal) return refusal;
    const target = await loadTarget(req, "payslip", req.body.payrollId);
    const html = await sanitizeOrRefuse("rich", payslipHtml, target.agentId);
    // An empty snapshot would break this link and all earlier links to the payslip.
    if (!html.trim()) return refusedInWords(400, "payslipHtml zorunlu");
    const { _id } = target.resource;
    const period = payslipPeriod(target.resource);
    const title = `Payslip — ${period}`.trim();
    const parties = await loadParties(target, req.body);
    const { delivery, recipients } = request;

    const response = await sendShare(request, {
      target,
      parties,
      document: { title, type: "payslip" },
      template: "payslip-share",
      source: "payrolls.share",
      metadata: { payrollId: String(_id), payslipTitle: title, period },
      // Every link to the payslip shows this snapshot.
      storeForLink: () => Payrolls.updateOne({ _id }, { $set: { payslipHtml: html } }),
      makePdf: (account) => printPayslip(title, html, account),
    });
    await auditPayslip(req, target, {
      action: ACTIONS.PAYSLIP_EMAIL_SHARED,
      nameless: () => title,
      meta: {
        channel: "email",
        channelLabel: "Email",
        delivery,
        recipientCount: countRecipients(recipients),
        outboxId: response.outboxId,
        source: "employee-profil",
      },
    });
    return res.json(response);
  },
);

export const sharePayRun = mailHandler<typeof emailsApi.sendPayRunShare>(
  "/emails payrun-share",
  async (req, res) => {
    const request = readShareRequest(req);
    const refusal = missingField(request, { payRunDocId: req.body.payRunDocId });
    if (refusal) return refusal;
    const target = await loadTarget(req, "payrun", req.body.payRunDocId);
    const { _id, batch, title, payDate } = target.resource;
    const payRunDocId = String(_id);
    const response = await sendShare(request, {
      target,
      parties: await loadParties(target, { companyId: req.body.companyId }),
      document: { title, type: "payrun" },
      template: "document-share",
      source: "payrun.share",
      metadata: { payRunDocId, batchId: String(batch), payDate },
      makePdf: (account) => pdfFor(target, account),
    });
    const { delivery, recipients } = request;
    await auditLog({
      req,
      action: ACTIONS.PAYRUN_EMAIL_SHARED,
      entity: { type: "PayRun", id: batch, name: title },
      companyId: target.company._id,
      meta: { payRunDocId, delivery, recipientCount: countRecipients(recipients) },
    });
    return res.json(response);
  },
);

/** Giving out a P45 or a P60: as a protected link or as a PDF. */
import type { taxFormsApi } from "@quorvex/contracts/api/taxForms";
import { p60Required } from "@quorvex/rules/employment/p60";
import type { Request } from "express";
import { callerId } from "../../core/access/signedInRequest.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { sendServerError } from "../../platform/requests/answers.ts";
import { codeOf, logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import { routeHandler } from "../../platform/requests/routes.ts";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { oneOf } from "../../platform/oneOf.ts";
import { renderP45Pdf, renderP60Pdf } from "../pdf/documentPdf.ts";
import { answeredLinkError } from "../publicLinks/linkFailure.ts";
import { createLinkFor } from "../publicLinks/shareTargets.ts";
import { Refused, refused, refusedInWords } from "../../platform/requests/refused.ts";
import { sendPdf } from "../sendDownload.ts";
import type { FormSubject } from "./formSubject.ts";
import { ensureP45 } from "./p45Snapshots.ts";
import { ensureP60, loadP60 } from "./p60Snapshots.ts";
import { trimmedIn } from "../../platform/requests/texts.ts";

/** "email" is not among them: the mail routes create their own link. */
const LINK_CHANNELS = ["copyLink", "whatsapp"] as const;

const P60_PRINT_FAILURES: Readonly<Record<string, Refused>> = {
  PDF_DEPS_MISSING: refused(501, {
    code: "PDF_DEPS_MISSING",
    tr: "PDF üretimi kurulu değil",
    en: "PDF generation is not installed",
  }),
  PDF_PAGE_FAILED: refused(503, {
    code: "PDF_PAGE_FAILED",
    tr: "P60 sayfası basılamadı",
    en: "The P60 page could not be printed",
  }),
};

export function yearOf(value: unknown): number {
  return typeof value === "number" || trimmedIn(value) ? Number(value) : Number.NaN;
}

function asciiFileName(name: string): string {
  return `${name.replaceAll(/[^\w-]/gu, "")}.pdf`;
}

async function linkTo(
  req: Request,
  kind: "p45" | "p60",
  { employee, company, doc }: FormSubject & { doc: { _id: AnyId } },
  channel: (typeof LINK_CHANNELS)[number],
): Promise<string> {
  const target = { kind, viewType: kind, resource: doc, agentId: company.agentId };
  const choices = { channel, createdBy: callerId(req) };
  return (await createLinkFor({ ...target, company, employee }, choices)).url;
}

function auditForm(
  req: Request,
  { employee, company }: FormSubject,
  entity: { type: "P45" | "P60"; id: AnyId },
  details: AuditEntry["meta"],
): Promise<void> {
  const name = employeeName(employee);
  const { payrollId } = employee;
  return auditLog({
    req,
    action: ACTIONS[`${entity.type}_GENERATED`],
    entity: { ...entity, name },
    companyId: company._id,
    meta: { employeeName: name, payrollId, companyName: company.companyName, ...details },
  });
}

export const generateP45 = routeHandler<typeof taxFormsApi.generateP45>(
  "generateP45",
  async (req, res) => {
    const channel = oneOf(LINK_CHANNELS, req.body.channel) ?? null;
    const snapshot = await ensureP45(req.params.id, callerId(req));
    if (snapshot instanceof Refused) return snapshot;
    const url = channel && (await linkTo(req, "p45", snapshot, channel));
    const leavingDate = snapshot.employee.leavingDetails?.dateOfLeaving;
    await auditForm(req, snapshot, { type: "P45", id: snapshot.doc._id }, { leavingDate, channel });
    return res.json({ success: true, url, data: snapshot.data });
  },
  (res, error, name) => {
    if (answeredLinkError(res, error)) return;
    logFor(name).error("error:", error);
    refusedInWords(500, "Sunucu hatası").send(res);
  },
);

export const downloadP45Pdf = routeHandler<typeof taxFormsApi.downloadP45Pdf>(
  "downloadP45Pdf",
  async (req, res) => {
    const snapshot = await ensureP45(req.params.id, callerId(req));
    if (snapshot instanceof Refused) return snapshot;
    const { firstNames, surname } = snapshot.data;
    const filename = asciiFileName(`${firstNames}_${surname}_P45`);
    return sendPdf(res, await renderP45Pdf(snapshot.doc, snapshot.company.agentId), filename);
  },
  (res, error, name) => {
    logFor(name).error("error:", error);
    const refusal =
      codeOf(error) === "PDF_DEPS_MISSING"
        ? refusedInWords(501, "PDF üretimi kurulu değil (Chromium)")
        : refusedInWords(500, "P45 PDF üretilemedi");
    refusal.send(res);
  },
);

export const getP60Data = routeHandler<typeof taxFormsApi.getP60Data>(
  "GET /employees/:id/p60",
  async (req, res) => {
    const loaded = await loadP60(req.params.id, callerId(req), yearOf(req.query.taxYear));
    if (loaded instanceof Refused) return loaded;
    return res.json({ success: true, data: loaded.data, required: p60Required(loaded.data) });
  },
);

export const downloadP60Pdf = routeHandler<typeof taxFormsApi.downloadP60Pdf>(
  "GET /employees/:id/p60/pdf",
  async (req, res) => {
    const snapshot = await ensureP60(req.params.id, callerId(req), yearOf(req.query.taxYear));
    if (snapshot instanceof Refused) return snapshot;
    const pdf = await renderP60Pdf(snapshot.doc, snapshot.company.agentId);
    const { taxYear } = snapshot.data;
    await auditForm(req, snapshot, { type: "P60", id: snapshot.employee._id }, { taxYear });
    const name = employeeName(snapshot.employee).replaceAll(/\s+/gu, "_");
    return sendPdf(res, pdf, asciiFileName(`${name}_P60_${taxYear}`));
  },
  (res, error, name) => {
    const refusal = P60_PRINT_FAILURES[codeOf(error)];
    if (!refusal) return sendServerError(res, error, name);
    logFor("downloadP60Pdf").error("error:", error);
    return refusal.send(res);
  },
);

export const generateP60 = routeHandler<typeof taxFormsApi.generateP60>(
  "POST /employees/:id/p60",
  async (req, res) => {
    const channel = oneOf(LINK_CHANNELS, req.body.channel);
    const startYear = yearOf(req.body.taxYear);
    if (!channel) {
      // Only a check, which the desktop makes before it opens the e-mail window: nothing is stored.
      const loaded = await loadP60(req.params.id, callerId(req), startYear);
      if (loaded instanceof Refused) return loaded;
      return res.json({ success: true, url: null, taxYear: loaded.data.taxYear });
    }
    const snapshot = await ensureP60(req.params.id, callerId(req), startYear);
    if (snapshot instanceof Refused) return snapshot;
    const url = await linkTo(req, "p60", snapshot, channel);
    const { taxYear } = snapshot.data;
    await auditForm(req, snapshot, { type: "P60", id: snapshot.doc._id }, { taxYear, channel });
    return res.json({ success: true, url, taxYear });
  },
  (res, error, name) => answeredLinkError(res, error) || sendServerError(res, error, name),
);

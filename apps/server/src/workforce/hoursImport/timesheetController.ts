/** The HTTP handlers of the hours import. */
import type { Route } from "@quorvex/contracts/api/route";
import type { timesheetImportsApi as api } from "@quorvex/contracts/api/timesheetImports";
import type { ImportPreview } from "@quorvex/contracts/hoursImport";
import type { Request, Response } from "express";
import { needs } from "../../core/access/clientRevision.ts";
import { getUserType } from "../../core/access/companyAccess.ts";
import { callerId, companyOf } from "../../core/access/signedInRequest.ts";
import { ACTIONS, type AuditEntry, auditLog } from "../../core/audit/auditLog.ts";
import { refused, refusedInWords } from "../../platform/requests/refused.ts";
import { readPaging } from "../../platform/requests/paging.ts";
import { inPrivateFolder } from "../../platform/privateFolder.ts";
import { answerInPieces } from "../../platform/requests/rowByRow.ts";
import {
  type RouteHandler,
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../platform/requests/routes.ts";
import type { TimesheetImportRecord } from "../../records/workforce/timesheetImports.ts";
import { apply, readIds, readOverrides } from "./apply/applyImport.ts";
import { discard } from "./discardImport.ts";
import { findImport, type ImportContext } from "./importContext.ts";
import { map } from "./mapping/mapImport.ts";
import { deleteMapping, listMappings, renameMapping } from "./mapping/savedMappings.ts";
import { appliedFor, previewFor } from "./reads/earlierClients.ts";
import { holidayRatesOf } from "./reads/holidayRatesOf.ts";
import { listEmployees, listRows } from "./reads/importPages.ts";
import { discoverMobile } from "./reads/mobileHours.ts";
import { reportCsv } from "./reads/problemsReport.ts";
import { sampleCsv, templateList } from "./reads/templateFiles.ts";
import { refusalOf, TimesheetError } from "./refusals.ts";
import { receiveUpload } from "./upload/receiveUpload.ts";
import { upload } from "./upload/uploadHours.ts";

const PAGE_LENGTH = 100;

/** Wraps an import handler: builds the `ImportContext` and turns a `TimesheetError` into its refusal. */
function importHandler<R extends Route>(
  name: string,
  work: (ctx: ImportContext, req: RouteRequest<R>, res: RouteResponse<R>) => Promise<void>,
): RouteHandler<R> {
  return routeHandler<R>(`timesheetImportController ${name}`, async (req, res) => {
    const userId = callerId(req);
    const caller = await getUserType(userId);
    if (!caller) return refusedInWords(401, "Kullanıcı bulunamadı");
    try {
      return await work({ company: companyOf(req), userId, userType: caller.userType }, req, res);
    } catch (error) {
      const refusal = refusalOf(error);
      if (!refusal) throw error;
      return refusal;
    }
  });
}

/** Names hold letters, digits, dots, hyphens and underscores only. */
function asCsvFile(res: Response, filename: string): Response {
  return res
    .type("text/csv; charset=utf-8")
    .set("content-disposition", `attachment; filename="${filename}"`)
    .set("x-content-type-options", "nosniff");
}

function auditImport(
  req: Request,
  { _id, companyId, file }: TimesheetImportRecord,
  action: AuditEntry["action"],
  meta: AuditEntry["meta"] = {},
): Promise<void> {
  return auditLog({
    req,
    action,
    entity: { type: "TimesheetImport", id: _id, name: file?.name },
    companyId,
    meta: { importId: String(_id), ...meta },
  });
}

function auditPreview(
  req: Request,
  imp: TimesheetImportRecord,
  { matched, unmatched, errors, warnings }: ImportPreview,
): Promise<void> {
  const meta = { matched, unmatched, errors, warnings };
  return auditImport(req, imp, ACTIONS.PAYROLL_TIMESHEET_PREVIEWED, meta);
}

export const uploadImport = importHandler<typeof api.upload>("upload", async (ctx, req, res) => {
  const closed = new AbortController();
  res.once("close", () => closed.abort(new TimesheetError("TIMESHEET_UPLOAD_INVALID")));
  const uploaded = await inPrivateFolder(async (folder) => {
    const { file, fields } = await receiveUpload(req, folder);
    return upload(ctx, {
      file,
      payDate: fields.payDate,
      freq: fields.freq,
      isFreqGuessed: fields.isFreqGuessed === "1",
      arrears: fields.arrears === "1" ? 1 : 0,
      sheet: fields.sheet || null,
      asksPeople: !needs(req, "asksForNoPeople"),
      gone: closed.signal,
    });
  });
  const { import: imp, suggestion, rows, preview } = uploaded;
  await auditImport(req, imp, ACTIONS.PAYROLL_TIMESHEET_UPLOADED, {
    fileName: imp.file?.name,
    bytes: imp.file?.bytes,
    sha256: imp.file?.sha256,
    format: imp.file?.format,
    rows,
    template: suggestion.template,
    mappingName: suggestion.mappingName,
  });
  if (preview) await auditPreview(req, imp, preview);
  res.status(201).json({ success: true, data: uploaded });
});

export const mapImport = importHandler<typeof api.map>("map", async (ctx, req, res) => {
  const { mapping, start, end, freq, saveAs } = req.body;
  const mapped = await map(ctx, req.params.importId, { mapping, start, end, freq, saveAs });
  await auditPreview(req, mapped.import, mapped.summary);
  res.json({ success: true, data: mapped });
});

export const applyImport = importHandler<typeof api.apply>("apply", async (ctx, req, res) => {
  const { useFileRates, saveRates, paysSalaries, useHolidayRates } = req.body;
  const { nmwOverrides, otherFrequency } = req.body;
  const overrides = readOverrides(nmwOverrides);
  const choices = {
    useFileRates: useFileRates === true,
    saveRates: saveRates === true,
    paysSalaries: paysSalaries === true,
    useHolidayRates: useHolidayRates === true,
    overrides,
    otherFrequency: needs(req, "cannotTickFrequency")
      ? ("everybody" as const)
      : readIds(otherFrequency),
  };
  const { imp, applied } = await apply(ctx, req.params.importId, choices);
  await auditImport(req, imp, ACTIONS.PAYROLL_TIMESHEET_APPLIED, {
    rows: applied.rows.length,
    skipped: applied.skipped.length,
    useFileRates: choices.useFileRates,
    useHolidayRates: choices.useHolidayRates,
    rateUpdates: applied.rateUpdates,
    overrides: applied.overrides.map(({ employeeId, reason }) => {
      const { note } = overrides.get(employeeId) ?? {};
      return { employeeId, reason, note };
    }),
  });
  res.json({ success: true, data: appliedFor(req, applied) });
});

export const discardImport = importHandler<typeof api.discard>("discard", async (ctx, req, res) => {
  const imp = await discard(ctx, req.params.importId);
  await auditImport(req, imp, ACTIONS.PAYROLL_TIMESHEET_DISCARDED);
  res.json({ success: true });
});

export const getImport = importHandler<typeof api.get>("get", async (ctx, req, res) => {
  const data = await findImport(ctx, req.params.importId);
  res.json({ success: true, data });
});

export const getRows = importHandler<typeof api.rows>("rows", async (ctx, req, res) => {
  const paging = readPaging(req.query, PAGE_LENGTH);
  const data = await listRows(ctx, req.params.importId, req.query, paging);
  res.json({ success: true, data: previewFor(req, data) });
});

export const getEmployees = importHandler<typeof api.employees>(
  "employees",
  async (ctx, req, res) => {
    const paging = readPaging(req.query, PAGE_LENGTH);
    const data = await listEmployees(ctx, req.params.importId, req.query, paging);
    res.json({ success: true, data: previewFor(req, data) });
  },
);

export const getReport = importHandler<typeof api.report>("report", async (ctx, req, res) => {
  const { filename, writeCsv } = await reportCsv(ctx, req.params.importId);
  await answerInPieces(res, () => asCsvFile(res, filename), writeCsv);
});

export const getMobileHours = importHandler<typeof api.mobileHours>(
  "mobile",
  async (ctx, req, res) => {
    const data = await discoverMobile(ctx, req.query);
    res.json({ success: true, data });
  },
);

export const getHolidayRates = importHandler<typeof api.holidayRates>(
  "holiday-rates",
  async (ctx, req, res) => {
    const data = await holidayRatesOf(ctx, req.query);
    res.json({ success: true, data });
  },
);

export const getMappings = importHandler<typeof api.mappings>(
  "mappings",
  async (ctx, _req, res) => {
    const data = await listMappings(ctx);
    res.json({ success: true, data });
  },
);

export const putMapping = importHandler<typeof api.renameMapping>(
  "rename mapping",
  async (ctx, req, res) => {
    const { name } = req.body;
    const { before, mapping } = await renameMapping(ctx, req.params.mappingId, name);
    await auditLog({
      req,
      action: ACTIONS.PAYROLL_TIMESHEET_MAPPING_RENAMED,
      entity: { type: "TimesheetMapping", id: mapping._id, name: mapping.name },
      companyId: ctx.company._id,
      before: { name: before },
      after: { name: mapping.name },
    });
    res.json({ success: true, data: mapping });
  },
);

export const removeMapping = importHandler<typeof api.deleteMapping>(
  "delete mapping",
  async (ctx, req, res) => {
    const { _id, name } = await deleteMapping(ctx, req.params.mappingId);
    await auditLog({
      req,
      action: ACTIONS.PAYROLL_TIMESHEET_MAPPING_DELETED,
      entity: { type: "TimesheetMapping", id: _id, name },
      companyId: ctx.company._id,
    });
    res.json({ success: true });
  },
);

export const getTemplates = routeHandler<typeof api.templates>("getTemplates", (_req, res) => {
  res.json({ success: true, data: templateList() });
});

export const getSample = routeHandler<typeof api.sample>("getSample", (req, res) => {
  const { key } = req.params;
  const csv = sampleCsv(key);
  if (csv === null) {
    return refused(404, {
      code: "TIMESHEET_TEMPLATE_NOT_FOUND",
      tr: "Şablon bulunamadı",
      en: "Template not found",
    });
  }
  return asCsvFile(res, `${key}-sample.csv`).send(csv);
});

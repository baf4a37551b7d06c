/**
 * Imports employees from a file. Each row is created separately, so a refused row doesn't affect the others.
 */
import type { employeesApi, ImportRowResult } from "@quorvex/contracts/api/employees";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import type { Request } from "express";
import { ownerCheck } from "../../../core/access/ownerCheck.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { refuse, SERVER_ERROR, SERVER_ERROR_MESSAGE } from "../../../platform/answers.ts";
import { logFor } from "../../../platform/log.ts";
import { routeHandler, type RouteRequest, type RouteResponse } from "../../../platform/routes.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureCompanyOfBody } from "../employeeScope.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { auditNumbering } from "../payrollIds/numberingAudit.ts";
import { normaliseSettings, storeSettings } from "../payrollIds/numberingSettings.ts";
import { refuseSettings } from "../payrollIds/settingsFrame.ts";
import { readUsedIds } from "../payrollIds/usedIds.ts";
import { createEmployee, type CreateRequest } from "./createEmployee.ts";

const log = logFor("employee import");
/** The desktop sends 50 at a time. */
const MOST_ROWS = 500;

type RowKey = ImportRowResult["key"];

/** Saves the numbering chosen for this file as the company's setting, if the caller is the owner. */
async function keepNumbering(
  req: Request,
  company: CompanyRecord,
  settings: NumberingSettings,
): Promise<void> {
  if (!(await ownerCheck(req, company)).ok) return;
  const stored = { ...settings, updatedAt: new Date(), updatedBy: callerId(req) };
  const before = await storeSettings(company._id, stored);
  company.payrollIdSettings = stored;
  const meta = { source: "import" };
  await auditNumbering(req, company, { before, settings: stored, meta });
}

async function importRow(
  req: Request,
  key: RowKey,
  request: CreateRequest,
): Promise<ImportRowResult> {
  const created = await createEmployee(request);
  if ("status" in created) {
    const { code, field, message } = created.body;
    return { key, status: "failed", code, field, message };
  }
  const { employee, payrollIdAssigned } = created;
  const action = "employee.created";
  const after = employeeToClient(employee);
  const meta = { source: "import" };
  await _empAudit({ req, action, employee, company: request.company, after, meta });
  const { changed, previewed } = payrollIdAssigned ?? {};
  return { key, status: "created", payrollId: employee.payrollId ?? "", changed, previewed };
}

function failedRow(key: RowKey, error: unknown): ImportRowResult {
  log.error("row not imported:", error);
  return { key, status: "failed", code: SERVER_ERROR.code, message: SERVER_ERROR_MESSAGE };
}

function rowsOf({ rows }: Answers): Answers[] | null {
  return Array.isArray(rows) && rows.length <= MOST_ROWS ? rows.map(answersIn) : null;
}

async function answerImport(
  req: RouteRequest<typeof employeesApi.bulkImport>,
  res: RouteResponse<typeof employeesApi.bulkImport>,
): Promise<unknown> {
  const body = answersIn(req.body);
  const scope = await ensureCompanyOfBody(req, res);
  if (!scope) return null;
  const { company } = scope;
  const rows = rowsOf(body);
  if (!rows) {
    const tr = `rows en fazla ${MOST_ROWS} satırlık bir liste olmalı`;
    const en = `rows must be a list of at most ${MOST_ROWS} rows`;
    return refuse(res, 400, { code: "IMPORT_ROWS_INVALID", tr, en }, { field: "rows" });
  }
  const { missingSettings } = body;
  const read = missingSettings
    ? normaliseSettings(missingSettings, company.companyName ?? "")
    : undefined;
  if (read?.ok === false) return refuseSettings(res, read);
  const numbering = read?.value;
  if (numbering && body["saveAsCompanySetting"] === true) {
    await keepNumbering(req, company, numbering);
  }

  const used = await readUsedIds(company._id);
  const results: ImportRowResult[] = [];
  for (const { key: sentKey, payload } of rows) {
    const key = typeof sentKey === "string" || typeof sentKey === "number" ? sentKey : undefined;
    const request = { company, body: answersIn(payload), numbering, used };
    // Sequential, in file order: each row is validated against the rows before it.
    // eslint-disable-next-line no-await-in-loop
    results.push(await importRow(req, key, request).catch((error) => failedRow(key, error)));
  }
  return res.json({ success: true, data: { results } });
}

export const bulkImportEmployees = routeHandler<typeof employeesApi.bulkImport>(
  "employeeController bulkImportEmployees",
  answerImport,
);

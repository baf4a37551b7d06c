/**
 * Imports employees from a file. Each row is created separately, so a refused row doesn't affect the others.
 */
import type { employeesApi, ImportRowResult } from "@quorvex/contracts/api/employees";
import type { NumberingSettings } from "@quorvex/contracts/payrollIds";
import { withImpliedAnswers } from "@quorvex/rules/employment/impliedAnswers";
import { type Answers, answersIn } from "@quorvex/rules/employment/typedAnswers";
import type { Request } from "express";
import { ownerCheck } from "../../../core/access/ownerCheck.ts";
import { callerId } from "../../../core/access/signedInRequest.ts";
import { SERVER_ERROR, SERVER_ERROR_MESSAGE } from "../../../platform/requests/answers.ts";
import { Refused, refused } from "../../../platform/requests/refused.ts";
import { logFor } from "../../../platform/log.ts";
import { oneByOne } from "../../../platform/oneByOne.ts";
import {
  routeHandler,
  type RouteRequest,
  type RouteResponse,
} from "../../../platform/requests/routes.ts";
import type { CompanyRecord } from "../../../records/workforce/companies.ts";
import { _empAudit } from "../employeeAudit.ts";
import { ensureCompanyOfBody } from "../employeeScope.ts";
import { employeeToClient } from "../employeeToClient.ts";
import { saveUnlessAdded } from "../input/samePeople.ts";
import { auditNumbering } from "../payrollIds/numberingAudit.ts";
import { normaliseSettings, storeSettings } from "../payrollIds/numberingSettings.ts";
import { settingsRefused } from "../payrollIds/settingsFrame.ts";
import { readUsedIds } from "../payrollIds/usedIds.ts";
import { createEmployee, type CreateRequest } from "./createEmployee.ts";
import { importHealth } from "./importHealth.ts";
import { importProblem } from "./importProblem.ts";
import { previewRows } from "./previewImport.ts";

const log = logFor("employee import");
/** The desktop sends 50 at a time. */
const MOST_ROWS = 500;
/** Nothing is stored, so a whole file fits in one request. */
const MOST_PREVIEWED = 5000;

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
  { key, others }: { key: RowKey; others: unknown },
  request: CreateRequest,
): Promise<ImportRowResult> {
  const create = () => createEmployee(request);
  // Older desktops don't say how many people like this one their user knew of.
  const created =
    typeof others === "number"
      ? await saveUnlessAdded(request.company._id, request.body, others, create)
      : await create();
  if (created instanceof Refused) return { key, status: "failed", ...importProblem(created) };
  const { employee, payrollIdAssigned } = created;
  const action = "employee.created";
  const after = employeeToClient(employee);
  const meta = { source: "import" };
  await _empAudit({ req, action, employee, company: request.company, after, meta });
  const { changed, previewed } = payrollIdAssigned ?? {};
  const errors = importHealth(employee, request.company, ({ severity }) => severity === "error");
  const payrollId = employee.payrollId ?? "";
  return { key, status: "created", payrollId, changed, previewed, errors };
}

function failedRow(key: RowKey, error: unknown): ImportRowResult {
  log.error("row not imported:", error);
  return { key, status: "failed", code: SERVER_ERROR.code, message: SERVER_ERROR_MESSAGE };
}

function rowsOf({ rows }: Answers, most: number): Answers[] | null {
  if (!Array.isArray(rows) || rows.length > most) return null;
  return rows.map(answersIn).map((row) => {
    return { ...row, payload: withImpliedAnswers(answersIn(row["payload"])) };
  });
}

function keyOf({ key }: Answers): RowKey {
  return typeof key === "string" || typeof key === "number" ? key : undefined;
}

interface ImportRequest {
  company: CompanyRecord;
  rows: Answers[];
  numbering: NumberingSettings | undefined;
}

async function readImport(req: Request, mostRows: number): Promise<ImportRequest | Refused> {
  const body = answersIn(req.body);
  const scope = await ensureCompanyOfBody(req);
  if (scope instanceof Refused) return scope;
  const { company } = scope;
  const rows = rowsOf(body, mostRows);
  if (!rows) {
    const tr = `rows en fazla ${mostRows} satırlık bir liste olmalı`;
    const en = `rows must be a list of at most ${mostRows} rows`;
    return refused(400, { code: "IMPORT_ROWS_INVALID", tr, en }, { field: "rows" });
  }
  const { missingSettings } = body;
  const read = missingSettings
    ? normaliseSettings(missingSettings, company.companyName ?? "")
    : undefined;
  if (read?.ok === false) return settingsRefused(read);
  return { company, rows, numbering: read?.value };
}

async function answerImport(
  req: RouteRequest<typeof employeesApi.bulkImport>,
  res: RouteResponse<typeof employeesApi.bulkImport>,
): Promise<unknown> {
  const asked = await readImport(req, MOST_ROWS);
  if (asked instanceof Refused) return asked;
  const { company, rows, numbering } = asked;
  if (numbering && answersIn(req.body)["saveAsCompanySetting"] === true) {
    await keepNumbering(req, company, numbering);
  }

  let used = await readUsedIds(company._id);
  // In file order: each row is validated against the rows before it.
  const results = await oneByOne(rows, async (row): Promise<ImportRowResult> => {
    const key = keyOf(row);
    const { others } = row;
    const request = { company, body: answersIn(row["payload"]), numbering, used };
    const importing = importRow(req, { key, others }, request);
    const result = await importing.catch((error) => failedRow(key, error));
    // The file's own IDs may begin the series that the next automatic one continues.
    const id = result.status === "created" && result.payrollId;
    if (id) used = { ...used, ids: [...used.ids, id] };
    return result;
  });
  return res.json({ success: true, data: { results } });
}

export const bulkImportEmployees = routeHandler<typeof employeesApi.bulkImport>(
  "employeeController bulkImportEmployees",
  answerImport,
);

export const previewBulkImport = routeHandler<typeof employeesApi.previewImport>(
  "employeeController previewBulkImport",
  async (req, res) => {
    const asked = await readImport(req, MOST_PREVIEWED);
    if (asked instanceof Refused) return asked;
    const { company, rows, numbering } = asked;
    const previews = await previewRows(company, rows, numbering);
    const results = previews.map((preview, index) => ({
      key: keyOf(rows[index] ?? {}),
      ...preview,
    }));
    return res.json({ success: true, data: { results } });
  },
);

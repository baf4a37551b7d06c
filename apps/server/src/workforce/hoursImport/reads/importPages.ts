/** An import's rows and employees, page by page. */
import type { ImportEmployeeRow, ImportPage } from "@quorvex/contracts/api/timesheetImports";
import type { ImportRowStatus, MatchedRow } from "@quorvex/contracts/hoursImport";
import { isOneOf } from "@quorvex/rules/hoursImport/vocabulary";
import type { QueryFilter } from "mongoose";
import type { Paging } from "../../../platform/paging.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImportRow,
  TimesheetImportRows,
} from "../../../records/workforce/timesheetImportRows.ts";
import { findImport, type ImportContext } from "../importContext.ts";
import { rowsForReader } from "./otherCompanies.ts";

const MAPPED: readonly ImportRowStatus[] = ["matched", "unmatched", "error"];
const ISSUE_CODE = /^[A-Z_]{2,40}$/u;

const ROW_FIELDS = [
  "-_id",
  "rowNo",
  "payrollId",
  "nino",
  "displayName",
  "date",
  "start",
  "end",
  "periodStart",
  "periodEnd",
  "entries",
  "issues",
  "status",
  "employeeId",
  "matchedBy",
].join(" ");

const EMPLOYEE_FIELDS = [
  "-_id",
  "employeeId",
  "name",
  "payrollId",
  "matchedBy",
  "rowNos",
  "entries",
  "sickDays",
  "issues",
  "applicable",
  "holidayRate",
].join(" ");

export async function listRows(
  ctx: ImportContext,
  importId: unknown,
  { status, code }: { status?: unknown; code?: unknown },
  { page, limit, skip }: Paging,
): Promise<ImportPage<MatchedRow>> {
  const { _id } = await findImport(ctx, importId);
  const filter: QueryFilter<TimesheetImportRow> = {
    importId: _id,
    status: isOneOf(MAPPED, status) ? status : { $in: MAPPED },
    ...(typeof code === "string" && ISSUE_CODE.test(code) && { "issues.code": code }),
  };
  const [forReader, total, rows] = await Promise.all([
    rowsForReader(ctx),
    TimesheetImportRows.countDocuments(filter),
    TimesheetImportRows.find(filter)
      .select(ROW_FIELDS)
      .sort({ rowNo: 1 })
      .skip(skip)
      .limit(limit)
      .lean<MatchedRow[]>(),
  ]);
  return { total, page, limit, items: rows.map(forReader) };
}

/** Only "true" and "false" filter the list; other values are ignored. */
function applicableFilter(applicable: unknown): QueryFilter<TimesheetImportEmployee> {
  const asked = String(applicable);
  return asked === "true" || asked === "false" ? { applicable: asked === "true" } : {};
}

export async function listEmployees(
  ctx: ImportContext,
  importId: unknown,
  { applicable }: { applicable?: unknown },
  { page, limit, skip }: Paging,
): Promise<ImportPage<ImportEmployeeRow>> {
  const { _id } = await findImport(ctx, importId);
  const filter = { importId: _id, ...applicableFilter(applicable) };
  const [total, items] = await Promise.all([
    TimesheetImportEmployees.countDocuments(filter),
    TimesheetImportEmployees.find(filter)
      .select(EMPLOYEE_FIELDS)
      .sort({ name: 1, _id: 1 })
      .skip(skip)
      .limit(limit)
      .lean<ImportEmployeeRow[]>(),
  ]);
  return { total, page, limit, items };
}

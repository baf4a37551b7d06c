/** An import's rows and employees, page by page. */
import type { ImportEmployeeRow, ImportPage } from "@quorvex/contracts/api/timesheetImports";
import type { ImportRowStatus, MatchedRow } from "@quorvex/contracts/hoursImport";
import { importedPence } from "@quorvex/rules/hoursImport/totals/buildApply";
import { isOneOf } from "@quorvex/rules/hoursImport/cells/vocabulary";
import type { QueryFilter, Types } from "mongoose";
import type { Paging } from "../../../platform/requests/paging.ts";
import {
  type TimesheetImportEmployee,
  TimesheetImportEmployees,
} from "../../../records/workforce/timesheetImportEmployees.ts";
import {
  type TimesheetImportRow,
  TimesheetImportRows,
} from "../../../records/workforce/timesheetImportRows.ts";
import type { TimesheetImportRecord } from "../../../records/workforce/timesheetImports.ts";
import { findImport, type ImportContext } from "../importContext.ts";
import { importEmployees } from "../mapping/companyFacts.ts";
import { isWaitingFromPhone } from "../phoneEntries.ts";
import { rowsForReader } from "./otherCompanies.ts";
import { checkedPhoneTotals } from "./phoneTotals.ts";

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

interface EmployeesQuery {
  applicable?: unknown;
  useFileRates?: unknown;
  useHolidayRates?: unknown;
}

/** Undefined for all employees: other values than "true" and "false" are ignored. */
function wantedOf({ applicable }: EmployeesQuery): boolean | undefined {
  const asked = String(applicable);
  return asked === "true" || asked === "false" ? asked === "true" : undefined;
}

type StoredRow = Omit<ImportEmployeeRow, "paidPence" | "hasSalary" | "employeeId"> & {
  employeeId: Types.ObjectId;
};

async function phoneRows(
  ctx: ImportContext,
  imp: TimesheetImportRecord,
  wanted: boolean | undefined,
  { skip, limit }: Paging,
): Promise<{ total: number; items: StoredRow[] }> {
  const all = await checkedPhoneTotals(ctx, imp);
  const listed = all.filter(({ applicable }) => wanted === undefined || applicable === wanted);
  const items = listed
    .slice(skip, skip + limit)
    .map(({ employeeId, name, payrollId, rowNos, entries, issues, applicable }) => {
      return { employeeId, name, payrollId, rowNos, entries, issues, applicable };
    });
  return { total: listed.length, items };
}

/** Who can be paid at the rates of the file, or who can't: only there may somebody miss or reach the minimum wage. */
function readyAtFileRates(isReady: boolean): QueryFilter<TimesheetImportEmployee> {
  const isOpen = { level: "error", "params.fixedByFileRates": { $ne: true } } as const;
  const blocked: QueryFilter<TimesheetImportEmployee>[] = [
    { "issues.code": "BELOW_NMW_FILE_RATES" },
    { issues: { $elemMatch: isOpen } },
    { applicable: false, "issues.level": { $ne: "error" } },
  ];
  return isReady ? { $nor: blocked } : { $or: blocked };
}

async function fileRows(
  { _id: importId }: TimesheetImportRecord,
  wanted: boolean | undefined,
  useFileRates: boolean,
  { skip, limit }: Paging,
): Promise<{ total: number; items: StoredRow[] }> {
  const atRates = (isReady: boolean) =>
    useFileRates ? readyAtFileRates(isReady) : { applicable: isReady };
  const filter = { importId, ...(wanted !== undefined && atRates(wanted)) };
  const [total, items] = await Promise.all([
    TimesheetImportEmployees.countDocuments(filter),
    TimesheetImportEmployees.find(filter)
      .select(EMPLOYEE_FIELDS)
      .sort({ name: 1, _id: 1 })
      .skip(skip)
      .limit(limit)
      .lean<StoredRow[]>(),
  ]);
  return { total, items };
}

export async function listEmployees(
  ctx: ImportContext,
  importId: unknown,
  query: EmployeesQuery,
  paging: Paging,
): Promise<ImportPage<ImportEmployeeRow>> {
  const imp = await findImport(ctx, importId);
  const wanted = wantedOf(query);
  const useFileRates = String(query.useFileRates) === "true";
  const { total, items } = isWaitingFromPhone(imp)
    ? await phoneRows(ctx, imp, wanted, paging)
    : await fileRows(imp, wanted, useFileRates, paging);
  const ids = items.map(({ employeeId }) => employeeId);
  const employees = await importEmployees(ctx.company._id, ids);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const useHolidayRate = String(query.useHolidayRates) === "true";
  const priced = items.map((agg) => {
    const emp = byId.get(String(agg.employeeId));
    const paidPence = emp ? importedPence({ agg, emp, useFileRates, useHolidayRate }) : null;
    const hasSalary = emp !== undefined && emp.salaryType !== "hourly";
    return { ...agg, paidPence, ...(hasSalary && { hasSalary }) };
  });
  const { page, limit } = paging;
  return { total, page, limit, items: priced };
}

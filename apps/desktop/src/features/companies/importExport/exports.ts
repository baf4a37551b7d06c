/** The export of all companies, and of one company's employees. */
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { parseDate } from "@quorvex/rules/rti/dateInput";
import { loadingToast } from "@quorvex/ui/toast.ts";
import { companiesAPI } from "../../../shared/api/services/companies.ts";
import { employeesAPI } from "../../../shared/api/services/employees.ts";
import { saveBlob } from "../../../shared/saveBlob.ts";
import { tableToCsv } from "../../employeeImport/core/csvWriter.ts";
import { employeesToExportTable } from "../../employeeImport/core/exportTable.ts";
import type { TextTable } from "../../employeeImport/core/table.ts";
import { COMPANY_FIELDS, type CompanyField, type CompanyRecord } from "../companyFields.ts";
import type { T } from "../texts.ts";

export const EXPORT_FORMATS = [
  ["csv", "CSV"],
  ["xlsx", "Excel"],
] as const;
type ExportFormat = (typeof EXPORT_FORMATS)[number][0];

const XLSX_MIME = "application/vnd.openxmlformats-officedocument.spreadsheetml.sheet";
const PAGE_SIZE = 200;
const MOST_PAGES = 100;

function exportCell(company: Partial<CompanyRecord>, field: CompanyField): string {
  const text = company[field] ?? "";
  if (field === "establishmentDate") return parseDate(text.slice(0, 10)) ?? "";
  return field === "taxYear" && !/^\d{4}-\d{2}$/u.test(text) ? "" : text;
}

/** The headers are the field keys, so the import matches every column by itself. */
export function companiesToExportTable(companies: Partial<CompanyRecord>[]): TextTable {
  return {
    headers: COMPANY_FIELDS,
    rows: companies.map((company) => COMPANY_FIELDS.map((field) => exportCell(company, field))),
  };
}

async function activeCompanies(page = 1): Promise<CompanyRecord[]> {
  const { data, pagination } = await companiesAPI.getAll({
    page,
    limit: PAGE_SIZE,
    status: "active",
  });
  const hasMore = page < Math.min(pagination.totalPages, MOST_PAGES);
  return hasMore ? [...data, ...(await activeCompanies(page + 1))] : data;
}

async function fileOf(table: TextTable, format: ExportFormat, sheetName: string): Promise<Blob> {
  if (format === "csv") return new Blob([tableToCsv(table)], { type: "text/csv;charset=utf-8" });
  const { utils, write } = await import("@e965/xlsx");
  const book = utils.book_new(utils.aoa_to_sheet([table.headers, ...table.rows]), sheetName);
  return new Blob([write(book, { type: "array", bookType: "xlsx" }) as ArrayBuffer], {
    type: XLSX_MIME,
  });
}

interface Export {
  messages: "companiesPage" | "companyCard";
  sheetName: string;
  fileName: string;
  load: () => Promise<TextTable>;
}

async function runExport(
  { messages, sheetName, fileName, load }: Export,
  format: ExportFormat,
  t: T,
): Promise<void> {
  const outcome = loadingToast(t(`${messages}.export.preparing`));
  try {
    const table = await load();
    const count = table.rows.length;
    if (count === 0) {
      outcome.error(t(`${messages}.export.empty`));
      return;
    }
    saveBlob(await fileOf(table, format, sheetName), `${fileName}.${format}`);
    outcome.success(t(`${messages}.export.done`, { count }));
  } catch {
    outcome.error(t(`${messages}.export.error`));
  }
}

export function exportCompanies(format: ExportFormat, t: T): Promise<void> {
  const load = async () => companiesToExportTable(await activeCompanies());
  return runExport(
    { messages: "companiesPage", sheetName: "Companies", fileName: "companies", load },
    format,
    t,
  );
}

export function employeesFileName(companyName: string | undefined): string {
  return `${(companyName || "company").replaceAll(/[^\w.-]+/gu, "_")}_employees`;
}

export function exportEmployees(
  { _id, companyName }: CompanyRecord,
  format: ExportFormat,
  t: T,
): Promise<void> {
  const load = async () => {
    const { data } = await employeesAPI.getByCompany(_id);
    // Removed people may be another client's.
    return employeesToExportTable(data.filter((employee) => !isRemoved(employee)));
  };
  return runExport(
    {
      messages: "companyCard",
      sheetName: "Employees",
      fileName: employeesFileName(companyName),
      load,
    },
    format,
    t,
  );
}

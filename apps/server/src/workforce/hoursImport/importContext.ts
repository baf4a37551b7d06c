/** The user and company of an import request. Imports are only ever looked up within that company. */
import type { PersonType } from "@quorvex/contracts/account";
import type { ImportStatus } from "@quorvex/contracts/hoursImport";
import { isRecordId } from "../../platform/database/recordId.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";
import { MAX_SHEET_NAME_CHARS } from "./reading/limits.ts";
import { TimesheetError } from "./refusals.ts";

export interface ImportContext {
  company: CompanyRecord;
  userId: string;
  userType: PersonType;
}

/** The statuses in which an import can be mapped, or replaced by a newer file for the same payday. */
export const OPEN: readonly ImportStatus[] = ["parsed", "previewed"];
/** Imports that a pay run can be given. */
export const READY: readonly ImportStatus[] = ["previewed", "awaiting_review"];

export async function findImport(
  { company }: Pick<ImportContext, "company">,
  importId: unknown,
): Promise<TimesheetImportRecord> {
  const found = isRecordId(importId)
    ? await TimesheetImports.findOne({ _id: importId, companyId: company._id })
    : null;
  if (!found) throw new TimesheetError("TIMESHEET_IMPORT_NOT_FOUND");
  return found;
}

/** The name of the sheet. Earlier releases have stored longer ones than Excel's. */
export function sheetOf({ file }: { file?: { sheet?: string } | undefined }): string | null {
  return file?.sheet?.slice(0, MAX_SHEET_NAME_CHARS) ?? null;
}

/** Removes invisible characters from a typed name or file name, and truncates it. */
export function cleanName(name: string, maxLength: number): string {
  return name
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]+/gu, "")
    .trim()
    .slice(0, maxLength)
    .trim();
}

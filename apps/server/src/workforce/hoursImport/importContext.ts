/** For whom an import is worked on, and how one is found: only ever within the company of the request. */
import type { PersonType } from "@quorvex/contracts/account";
import type { ImportStatus } from "@quorvex/contracts/hoursImport";
import { isRecordId } from "../../platform/recordId.ts";
import type { CompanyRecord } from "../../records/workforce/companies.ts";
import {
  type TimesheetImportRecord,
  TimesheetImports,
} from "../../records/workforce/timesheetImports.ts";
import { TimesheetError } from "./refusals.ts";

export interface ImportContext {
  company: CompanyRecord;
  userId: string;
  userType: PersonType;
}

/** Imports that can be mapped, and that a newer file for the same payday takes the place of. */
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

/** A name that somebody typed, or that a file had, without what can't be seen. */
export function cleanName(name: string, maxLength: number): string {
  return name
    .replace(/[\p{Cc}\p{Cf}\p{Zl}\p{Zp}]+/gu, "")
    .trim()
    .slice(0, maxLength)
    .trim();
}

import type { PayrollIdAtHmrc } from "@quorvex/contracts/employee";
import type { Types } from "mongoose";

/** The employee fields that the payroll-ID backfill reads. An old record may lack any of them. */
export interface OldEmployee {
  _id: Types.ObjectId;
  companyId?: Types.ObjectId;
  payrollId?: string | null;
  previousPayrollId?: { oldId?: string | null } | null;
  firstName?: string;
  lastName?: string;
  nicNumber?: string | null;
  dateOfBirth?: Date | string | null;
  starterType?: { source?: string } | null;
  payrollIdHmrc?: PayrollIdAtHmrc | null;
}

export const EMPLOYEE_FIELDS = {
  projection: {
    companyId: 1,
    payrollId: 1,
    "previousPayrollId.oldId": 1,
    firstName: 1,
    lastName: 1,
    nicNumber: 1,
    dateOfBirth: 1,
    "starterType.source": 1,
    payrollIdHmrc: 1,
  },
};

/** An earlier registration form stored "unknown" as the payroll ID. */
export function isPlaceholder(id: string | null | undefined): boolean {
  return String(id).trim().toLowerCase() === "unknown";
}

/** The trimmed ID, or "" if there is none or it is the placeholder. */
export function usableId(id: string | number | null | undefined): string {
  const text = String(id ?? "").trim();
  return isPlaceholder(text) ? "" : text;
}

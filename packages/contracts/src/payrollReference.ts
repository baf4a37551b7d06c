/** The fields that the pay-run wizard gives each of its rows. */
import type { StoredDate } from "./employee.ts";

export interface RowField {
  id: string;
  defaultValue: number;
}

export interface PayrollReference {
  payrollFields: {
    /** How basic pay is entered: as a salary, or as hours and their rate. */
    salaryTypes: { fields: RowField[] }[];
    additionalFields: RowField[];
    deductionFields: RowField[];
  };
  /** Only older desktops read it (`readsFpsReference` in `olderDesktops.ts`). */
  fps: Readonly<Record<string, unknown>>;
  createdAt: StoredDate;
  updatedAt: StoredDate;
}

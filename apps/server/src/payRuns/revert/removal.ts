/** The payrolls being removed: the input of the undo steps. */
import type { RecordId, StoredDate } from "@quorvex/contracts/employee";
import type { PayrollUndo } from "@quorvex/contracts/payroll";
import type { Types } from "mongoose";
import type { AnyId } from "../../platform/database/recordId.ts";

export interface RemovedPayroll {
  _id: Types.ObjectId;
  employee: RecordId;
  createdAt: StoredDate;
  undo?: PayrollUndo;
}

export interface Removal {
  company: AnyId;
  /** Newest first, so that the oldest snapshot of an employee is restored last. */
  payrolls: readonly RemovedPayroll[];
  ids: readonly Types.ObjectId[];
  employees: readonly RecordId[];
}

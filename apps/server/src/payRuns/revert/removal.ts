/** The payrolls that are taken back, as the steps that undo their effects are given them. */
import type { PayrollUndo } from "@quorvex/contracts/payroll";
import type { Types } from "mongoose";
import type { AnyId } from "../../platform/recordId.ts";

export interface RemovedPayroll {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  createdAt: Date;
  undo?: PayrollUndo;
}

export interface Removal {
  company: AnyId;
  /** The newest first, so that of two copies of one employee the older one is restored last. */
  payrolls: readonly RemovedPayroll[];
  ids: readonly Types.ObjectId[];
  employees: readonly Types.ObjectId[];
}

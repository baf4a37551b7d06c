/** The payrolls of a new run as they are stored, each with what taking it back has to restore. */
import type { FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import type { Payroll, PayrollUndo } from "@quorvex/contracts/payroll";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import type { StoredEmployee } from "../../employees/employeeToClient.ts";
import { basisKey } from "../../niAssociation/linkedRows.ts";
import type { CheckedRow } from "./runRows.ts";

export interface NewPayroll extends Payroll {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  undo: PayrollUndo;
}

export interface RunOfPayrolls {
  _id: Types.ObjectId;
  /** Its key. */
  batchId: string;
  company: Types.ObjectId;
  createdBy: Types.ObjectId;
}

/** Somebody who was made inactive before keeps the date and the person. */
export function becomesInactive({ employee, payment }: CheckedRow): boolean {
  return payment.effects.isFinal && employee.status === "active";
}

/** What the payment took over from the payroll of a rejected run. */
function pensionLinks({ employee, payment }: CheckedRow): PayrollUndo["pensionLinks"] {
  const taken = new Set(payment.effects.pensionPaymentIds.map((id) => idText(id)));
  const records: readonly (PensionLumpSum | FlexiblePensionPayment)[] = [
    ...(employee.trivialCommutationPayments ?? []),
    ...(employee.flexiblePensionPayments ?? []),
  ];
  return records.flatMap(({ _id: id, payrollId }) =>
    id && payrollId && taken.has(idText(id)) ? [{ id, payrollId }] : [],
  );
}

function employeeBefore({ status, deletedAt, deletedBy }: StoredEmployee) {
  return { status, deletedAt: deletedAt ?? null, deletedBy: deletedBy ?? null };
}

function undoOf(row: CheckedRow, at: Date): PayrollUndo {
  const { oneTimeBenefitIds, pensionPaymentIds } = row.payment.effects;
  return {
    ...(becomesInactive(row) && { employee: employeeBefore(row.employee) }),
    oneTimeBenefitIds: oneTimeBenefitIds.map((id) => new Types.ObjectId(id)),
    ...(pensionPaymentIds.length > 0 && { pensionLinks: pensionLinks(row) }),
    at,
  };
}

/** Payrolls at other companies are named by one-way keys. */
function paymentOf({ payroll, effects }: CheckedRow["payment"]): Payroll["payment"] {
  const { payment } = payroll;
  const { linkedPayrollIds } = effects;
  if (linkedPayrollIds.length === 0) return payment;
  const niAggregation = { ...payment.niAggregation, payrollIds: linkedPayrollIds.map(basisKey) };
  return { ...payment, niAggregation };
}

export function newPayroll(run: RunOfPayrolls, row: CheckedRow, createdAt: Date): NewPayroll {
  return {
    _id: new Types.ObjectId(),
    employee: row.employee._id,
    company: run.company,
    batchId: run._id,
    multiPayrollId: run.batchId,
    isMultiPayroll: true,
    createdBy: run.createdBy,
    status: "processing",
    ...row.payment.payroll,
    payment: paymentOf(row.payment),
    undo: undoOf(row, createdAt),
    createdAt,
    updatedAt: createdAt,
  };
}

/** Builds the payroll records of a new run, each with the undo data needed to discard it. */
import type { FlexiblePensionPayment, PensionLumpSum } from "@quorvex/contracts/employee";
import type { PaymentEffects } from "@quorvex/contracts/paymentResult";
import type { Payroll, PayrollPayment, PayrollUndo } from "@quorvex/contracts/payroll";
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import { Types } from "mongoose";
import type { StoredEmployee } from "../../workforce/employees/employeeToClient.ts";
import type { ImportedDays } from "../../workforce/hoursImport/apply/usedImports.ts";
import { basisKey } from "../../workforce/niAssociation/linkedRows.ts";
import type { CheckedRow } from "./checkRows.ts";
import { withImportedDays } from "./importedDays.ts";

export interface NewPayroll extends Payroll {
  _id: Types.ObjectId;
  employee: Types.ObjectId;
  undo: PayrollUndo;
}

export interface RunOfPayrolls {
  _id: Types.ObjectId;
  /** The run's text key. */
  batchId: string;
  company: Types.ObjectId;
  createdBy: Types.ObjectId;
}

/** An employee who is already inactive keeps the original deactivation date and user. */
export function becomesInactive({ employee, payment }: CheckedRow): boolean {
  return payment.effects.isFinal && employee.status === "active";
}

/** The pension payments that this payroll took over from a rejected run's payroll. */
function pensionLinks({ employee, payment }: CheckedRow): PayrollUndo["pensionLinks"] {
  const taken = new Set(payment.effects.pensionPaymentIds.map((id) => idText(id)));
  const records = PENSION_LISTS.flatMap(
    (list): readonly (PensionLumpSum | FlexiblePensionPayment)[] => employee[list] ?? [],
  );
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

/** Payrolls of other companies are referenced by one-way keys, not by their ids. */
function withLinkedPayrolls(
  payment: PayrollPayment,
  { linkedPayrollIds }: PaymentEffects,
): PayrollPayment {
  if (linkedPayrollIds.length === 0) return payment;
  const niAggregation = { ...payment.niAggregation, payrollIds: linkedPayrollIds.map(basisKey) };
  return { ...payment, niAggregation };
}

export function newPayroll(
  run: RunOfPayrolls,
  row: CheckedRow,
  importedDays: ImportedDays | undefined,
  createdAt: Date,
): NewPayroll {
  const { payroll, effects } = row.payment;
  return {
    _id: new Types.ObjectId(),
    employee: row.employee._id,
    company: run.company,
    batchId: run._id,
    multiPayrollId: run.batchId,
    isMultiPayroll: true,
    createdBy: run.createdBy,
    status: "processing",
    ...payroll,
    payment: withImportedDays(withLinkedPayrolls(payroll.payment, effects), importedDays),
    undo: undoOf(row, createdAt),
    createdAt,
    updatedAt: createdAt,
  };
}

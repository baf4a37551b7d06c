/**
 * Applies a new run's changes to other records, in bulk. The payrolls are stored first, with the undo data.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyBulkWriteOperation } from "mongoose";
import { bumpPayrollRev } from "../../workforce/employees/payFrequency/payFrequencyService.ts";
import { recordHolidays } from "../../workforce/holiday/payrollHolidays.ts";
import { createContributions } from "../../workforce/pensions/contributions/payrollContributions.ts";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { CheckedRow } from "./checkRows.ts";
import { becomesInactive, type NewPayroll, type RunOfPayrolls } from "./newPayrolls.ts";

export interface PaidRow {
  row: CheckedRow;
  payroll: NewPayroll;
}

type EmployeeChange = AnyBulkWriteOperation<Employee>;

/** Stores the first payroll's starter decision, which later payrolls follow. */
function starterChange({ employee, payment }: CheckedRow): Record<string, unknown> {
  const { starterDecision: decision } = payment.effects;
  if (!decision) return {};
  const { startDec, usePreviousPay, taxYearStart } = decision;
  const letter = startDec ?? "";
  return {
    ...((employee.starterType?.letter ?? "") !== letter && { "starterType.letter": letter }),
    ...(employee.previousEmployment && {
      "previousEmployment.usePreviousPay": usePreviousPay,
      "previousEmployment.taxYearStart": taxYearStart,
    }),
  };
}

function recordChange(row: CheckedRow, { createdBy }: RunOfPayrolls, now: Date): EmployeeChange[] {
  const change = {
    ...starterChange(row),
    ...(becomesInactive(row) && {
      status: "inactive",
      deletedAt: now,
      deletedBy: String(createdBy),
    }),
  };
  if (Object.keys(change).length === 0) return [];
  return [{ updateOne: { filter: { _id: row.employee._id }, update: { $set: change } } }];
}

/** Conditional on all the payments still existing: a user may have deleted one since it was read. */
function pensionChanges({ row, payroll }: PaidRow): EmployeeChange[] {
  const taken = new Set(row.payment.effects.pensionPaymentIds.map((id) => idText(id)));
  return PENSION_LISTS.flatMap((list) => {
    const ids = (row.employee[list] ?? []).flatMap(({ _id }) =>
      _id && taken.has(idText(_id)) ? [_id] : [],
    );
    if (ids.length === 0) return [];
    return [
      {
        updateOne: {
          filter: { _id: row.employee._id, [`${list}._id`]: { $all: ids } },
          update: { $set: { [`${list}.$[taken].payrollId`]: payroll._id } },
          arrayFilters: [{ "taken._id": { $in: ids } }],
        },
      },
    ];
  });
}

/** To be awaited before the FPS is built, which reads these records. */
export async function changeEmployees(rows: readonly PaidRow[], run: RunOfPayrolls): Promise<void> {
  const now = new Date();
  const changes = rows.flatMap((one) => [
    ...recordChange(one.row, run, now),
    ...pensionChanges(one),
  ]);
  if (changes.length === 0) return;
  const { matchedCount } = await Employees.bulkWrite(changes);
  if (matchedCount < changes.length) throw new Error("an employee's record changed meanwhile");
}

async function consumeBenefits(
  rows: readonly PaidRow[],
  { company }: RunOfPayrolls,
): Promise<void> {
  const ids = rows.flatMap(({ row }) => row.payment.effects.oneTimeBenefitIds);
  if (ids.length === 0) return;
  const used = { _id: { $in: ids }, company };
  await EmployeeBenefits.updateMany(used, { $set: { includeInPayroll: false } });
}

function hasPension({ employerPension, deductions }: NewPayroll): boolean {
  return Boolean(employerPension) || Boolean(deductions?.pension);
}

/** The changes to records that the FPS doesn't read. */
export async function applyOtherEffects(
  rows: readonly PaidRow[],
  run: RunOfPayrolls,
): Promise<void> {
  const payrolls = rows.map(({ payroll }) => payroll);
  const withHoliday = payrolls.filter(({ payment }) => payment.holiday);
  const steps = [
    consumeBenefits(rows, run),
    createContributions(payrolls.filter(hasPension), run.createdBy),
    recordHolidays(
      run.company,
      withHoliday.map(({ _id }) => _id),
      run.createdBy,
    ),
    bumpPayrollRev(payrolls.map(({ employee }) => employee)),
  ];
  // Wait for every step before throwing, so that the rollback doesn't race with a running step.
  await Promise.allSettled(steps);
  await Promise.all(steps);
}

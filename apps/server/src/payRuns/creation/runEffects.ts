/**
 * What a new run changes outside its payrolls, for all of them at once. The payrolls are stored before, with what it
 * takes to undo all this.
 */
import type { Employee } from "@quorvex/contracts/employee";
import { PENSION_LISTS } from "@quorvex/rules/pensions/pensionPayments";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { AnyBulkWriteOperation } from "mongoose";
import { bumpPayrollRev } from "../../workforce/employees/payFrequency/payFrequencyService.ts";
import { recordHolidays } from "../../workforce/holiday/payrollHolidays.ts";
import { createFromPayrolls } from "../../workforce/pensions/contributions/payrollContributions.ts";
import { EmployeeBenefits } from "../../records/workforce/employeeBenefits.ts";
import { Employees } from "../../records/workforce/employees.ts";
import type { CheckedRow } from "./checkRows.ts";
import { becomesInactive, type NewPayroll, type RunOfPayrolls } from "./newPayrolls.ts";

export interface PaidRow {
  row: CheckedRow;
  payroll: NewPayroll;
}

type EmployeeChange = AnyBulkWriteOperation<Employee>;

/** A starter's later payrolls keep to what the first one has decided. */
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

/** Only while all of them are there: somebody may have deleted one since it was read. */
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

async function changeEmployees(rows: readonly PaidRow[], run: RunOfPayrolls): Promise<void> {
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

export async function applyEffects(rows: readonly PaidRow[], run: RunOfPayrolls): Promise<void> {
  const payrolls = rows.map(({ payroll }) => payroll);
  const idsOf = (some: readonly NewPayroll[]) => some.map(({ _id }) => _id);
  const withHoliday = payrolls.filter(({ payment }) => payment.holiday);
  const steps = [
    changeEmployees(rows, run),
    consumeBenefits(rows, run),
    createFromPayrolls(idsOf(payrolls.filter(hasPension)), run.createdBy),
    recordHolidays(run.company, idsOf(withHoliday), run.createdBy),
    bumpPayrollRev(payrolls.map(({ employee }) => employee)),
  ];
  // Whoever undoes a failed one has to find the others done.
  await Promise.allSettled(steps);
  await Promise.all(steps);
}

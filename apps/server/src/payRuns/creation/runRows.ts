/**
 * The rows of a new pay run, each judged and worked out again from facts that are read afresh. The first one that
 * doesn't hold refuses the whole run.
 */
import { setImmediate as otherRequests } from "node:timers/promises";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { leavingDayOf } from "@quorvex/rules/employment/leavingDay";
import {
  HISTORY_UNAVAILABLE,
  validatePayrollCalculations,
} from "@quorvex/rules/pay/check/validatePayrollCalculations";
import { validationFailure } from "@quorvex/rules/pay/check/validationFailure";
import { rowRefusal } from "@quorvex/rules/pay/guards/rowGuards";
import { takenPeriodRefusal } from "@quorvex/rules/pay/guards/takenPeriod";
import { idText } from "@quorvex/rules/rti/fieldText";
import { employeeName } from "../../employees/employeeName.ts";
import type { StoredEmployee } from "../../employees/employeeToClient.ts";
import { payableEmployees } from "../../employees/payrollCreate/payableEmployees.ts";
import { payrollCreateRows } from "../../employees/payrollCreate/payrollCreateRows.ts";
import { type RefusalAnswer, refusedWith } from "../../employees/refusalAnswer.ts";
import { findOverlappingRuns } from "../../payrollHistory/samePeriodGuard.ts";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import type { Company } from "../../records/companies.ts";
import type { PhaseTimer } from "./phaseTimer.ts";
import { repeatedPayment, repeatedRefusal } from "./repeatedPayment.ts";

const log = logFor("pay run");
/** Rows that are worked out at one go. */
const ROWS_AT_ONCE = 20;

export interface RowsToCheck {
  company: Company;
  entries: readonly SentPayRunEntry[];
  rates: TaxYearRates;
  timer: PhaseTimer;
}

export interface CheckedRow {
  /** As it is stored. */
  employee: StoredEmployee;
  facts: PayrollCreateRow;
  entry: SentPayRunEntry;
  payment: CalculatedPayment;
}

type Row = Omit<CheckedRow, "payment">;

type Checked<T> = { rows: T[] } | { refusal: RefusalAnswer };

/** Nothing is decided on half of a history. */
async function factsOf({ company, rates }: RowsToCheck, employees: readonly StoredEmployee[]) {
  try {
    const today = clock.today();
    const query = { company, employees, rates, today, withCompanyNames: false };
    const facts = await payrollCreateRows(query);
    const isWhole = facts.every((row) => leavingDayOf(row) === null || row.palInfo);
    return isWhole ? new Map(facts.map((row) => [idText(row._id), row])) : null;
  } catch (error) {
    log.error("the payroll history can't be read:", error);
    return null;
  }
}

async function readRows(run: RowsToCheck): Promise<Checked<Row>> {
  const ids = run.entries.map(({ employeeId }) => employeeId);
  const employees = await payableEmployees(run.company._id, ids);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const missing = ids.find((id) => !byId.has(id));
  if (missing !== undefined) return { refusal: notPayable(missing) };
  const facts = await factsOf(run, employees);
  const [first] = employees;
  if (!facts && first) return { refusal: validationFailure(HISTORY_UNAVAILABLE, first) };
  return {
    rows: run.entries.flatMap((entry) => {
      const [employee, row] = [byId.get(entry.employeeId), facts?.get(entry.employeeId)];
      return employee && row ? [{ employee, facts: row, entry }] : [];
    }),
  };
}

export function notPayable(employeeId: string): RefusalAnswer {
  const refusal = {
    status: 404,
    code: "EMPLOYEE_NOT_FOUND",
    tr: "Çalışan bu şirkette bulunamadı ya da kaydı kapatılmış.",
    en: "The employee is not on this company's payroll, or the record was removed.",
  };
  return refusedWith(refusal, { data: { employeeId } });
}

/** One refusal for everybody whose pay period another run has paid. */
async function periodsTaken(
  { company }: RowsToCheck,
  rows: readonly Row[],
): Promise<RefusalAnswer | null> {
  const payments = rows.map(({ facts, entry }) => ({
    employeeId: entry.employeeId,
    paymentDate: entry.paymentDate,
    freq: facts.payrollType,
    supplementary: entry.supplementary === true,
  }));
  const runs = await findOverlappingRuns(company._id, payments);
  const employees = rows.flatMap(({ facts, entry: { employeeId } }) => {
    const run = runs.get(employeeId);
    return run ? [{ employeeId, employeeName: employeeName(facts), ...run }] : [];
  });
  if (employees.length === 0) return null;
  return refusedWith({ status: 409, ...takenPeriodRefusal(employees) }, { data: { employees } });
}

function workOut(row: Row, rates: TaxYearRates): CalculatedPayment | RefusalAnswer {
  const { facts, entry } = row;
  const { payment, ...check } = validatePayrollCalculations(facts, entry, rates);
  if (check.thrown) log.error(`Çalışan ${entry.employeeId} için hata:`, check.thrown);
  if (!check.isValid || !payment) return validationFailure(check, facts);
  const earlier = repeatedPayment(facts, payment.payroll);
  if (!earlier) return payment;
  return refusedWith({ status: 409, ...repeatedRefusal(facts, earlier) });
}

async function workOutAll(rows: readonly Row[], rates: TaxYearRates): Promise<Checked<CheckedRow>> {
  const checked: CheckedRow[] = [];
  for (const [index, row] of rows.entries()) {
    // eslint-disable-next-line no-await-in-loop
    if (index % ROWS_AT_ONCE === 0) await otherRequests();
    const payment = workOut(row, rates);
    if ("status" in payment) return { refusal: payment };
    checked.push({ ...row, payment });
  }
  return { rows: checked };
}

/** To be called under the run lock of all employees. Nothing is written for the run. */
export async function checkRows(run: RowsToCheck): Promise<Checked<CheckedRow>> {
  const read = await readRows(run);
  if ("refusal" in read) return read;
  const today = clock.today();
  for (const { facts, entry } of read.rows) {
    const refusal = rowRefusal(facts, entry, today);
    if (refusal) return { refusal };
  }
  const taken = await periodsTaken(run, read.rows);
  if (taken) return { refusal: taken };
  run.timer.end("database");
  const checked = await workOutAll(read.rows, run.rates);
  run.timer.end("calculation");
  return checked;
}

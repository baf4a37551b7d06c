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
/**
 * Earlier payrolls that are held at one time: those of 1,000 people paid monthly. A run of as many people paid weekly
 * has four times as many, which would fill the process, and is checked in parts.
 */
const HISTORY_AT_ONCE = 25_000;
/** In the two tax years that are read; the other frequencies have fewer. */
const EARLIER_PAYROLLS: Readonly<Partial<Record<string, number>>> = { W1: 106, W2: 54, W4: 28 };
const MONTHLY_PAYROLLS = 24;

export interface RowsToCheck {
  company: Company;
  entries: readonly SentPayRunEntry[];
  rates: TaxYearRates;
  timer: PhaseTimer;
}

interface AskedRow {
  /** As it is stored. */
  employee: StoredEmployee;
  entry: SentPayRunEntry;
}

interface Row extends AskedRow {
  facts: PayrollCreateRow;
}

export interface CheckedRow extends AskedRow {
  payment: CalculatedPayment;
}

type Checked<T> = { rows: T[] } | { refusal: RefusalAnswer };

export function notPayable(employeeId: string): RefusalAnswer {
  const refusal = {
    status: 404,
    code: "EMPLOYEE_NOT_FOUND",
    tr: "Çalışan bu şirkette bulunamadı ya da kaydı kapatılmış.",
    en: "The employee is not on this company's payroll, or the record was removed.",
  };
  return refusedWith(refusal, { data: { employeeId } });
}

async function askedRows({ company, entries }: RowsToCheck): Promise<Checked<AskedRow>> {
  const ids = entries.map(({ employeeId }) => employeeId);
  const employees = await payableEmployees(company._id, ids);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const missing = ids.find((id) => !byId.has(id));
  if (missing !== undefined) return { refusal: notPayable(missing) };
  return {
    rows: entries.flatMap((entry) => {
      const employee = byId.get(entry.employeeId);
      return employee ? [{ employee, entry }] : [];
    }),
  };
}

function inParts(rows: readonly AskedRow[]): AskedRow[][] {
  const parts: AskedRow[][] = [];
  let room = 0;
  for (const row of rows) {
    const payrolls = EARLIER_PAYROLLS[row.employee.payrollType ?? ""] ?? MONTHLY_PAYROLLS;
    if (payrolls > room) {
      parts.push([]);
      room = HISTORY_AT_ONCE;
    }
    parts.at(-1)?.push(row);
    room -= payrolls;
  }
  return parts;
}

/** Null where they can't be read whole: nothing is decided on half of a history. */
async function withFacts(
  { company, rates }: RowsToCheck,
  rows: readonly AskedRow[],
): Promise<Row[] | null> {
  try {
    const employees = rows.map(({ employee }) => employee);
    const today = clock.today();
    const query = { company, employees, rates, today, withCompanyNames: false };
    const facts = await payrollCreateRows(query);
    const isWhole = facts.every((one) => leavingDayOf(one) === null || one.palInfo);
    const byId = new Map(facts.map((one) => [idText(one._id), one]));
    const complete = rows.flatMap((row) => {
      const own = byId.get(row.entry.employeeId);
      return own ? [{ ...row, facts: own }] : [];
    });
    return isWhole && complete.length === rows.length ? complete : null;
  } catch (error) {
    log.error("the payroll history can't be read:", error);
    return null;
  }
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

function workOut({ facts, entry }: Row, rates: TaxYearRates): CalculatedPayment | RefusalAnswer {
  const check = validatePayrollCalculations(facts, entry, rates);
  if (check.thrown) log.error(`Çalışan ${entry.employeeId} için hata:`, check.thrown);
  const { isValid, payment } = check;
  if (!isValid || !payment) return validationFailure(check, facts);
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
    checked.push({ employee: row.employee, entry: row.entry, payment });
  }
  return { rows: checked };
}

async function checkPart(
  run: RowsToCheck,
  asked: readonly AskedRow[],
): Promise<Checked<CheckedRow>> {
  const rows = await withFacts(run, asked);
  const [first] = asked;
  if (!rows && first) return { refusal: validationFailure(HISTORY_UNAVAILABLE, first.employee) };
  const today = clock.today();
  for (const { facts, entry } of rows ?? []) {
    const refusal = rowRefusal(facts, entry, today);
    if (refusal) return { refusal };
  }
  const taken = await periodsTaken(run, rows ?? []);
  if (taken) return { refusal: taken };
  run.timer.end("database");
  const checked = await workOutAll(rows ?? [], run.rates);
  run.timer.end("calculation");
  return checked;
}

/** To be called under the run lock of all employees. Nothing is written for the run. */
export async function checkRows(run: RowsToCheck): Promise<Checked<CheckedRow>> {
  const asked = await askedRows(run);
  if ("refusal" in asked) return asked;
  const rows: CheckedRow[] = [];
  for (const part of inParts(asked.rows)) {
    // The history of one part makes room for that of the next.
    // eslint-disable-next-line no-await-in-loop
    const checked = await checkPart(run, part);
    if ("refusal" in checked) return checked;
    rows.push(...checked.rows);
  }
  return { rows };
}

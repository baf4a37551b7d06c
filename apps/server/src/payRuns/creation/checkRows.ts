/** Validates and recalculates the rows of a new pay run. The first invalid row refuses the whole run. */
import { setImmediate as nextTurn } from "node:timers/promises";
import type { CalculatedPayment } from "@quorvex/contracts/paymentResult";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { validatePayrollCalculations } from "@quorvex/rules/pay/check/validatePayrollCalculations";
import { validationFailure } from "@quorvex/rules/pay/check/validationFailure";
import { rowRefusal } from "@quorvex/rules/pay/guards/rowGuards";
import { takenPeriodRefusal } from "@quorvex/rules/pay/guards/takenPeriod";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import { historyParts } from "../../workforce/employees/payrollCreate/historyParts.ts";
import { Refused, refused, refusedByRules } from "../../platform/requests/refused.ts";
import { findOverlappingRuns } from "../../workforce/payrollHistory/samePeriodGuard.ts";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import { readAhead } from "../../platform/readAhead.ts";
import { startOnce } from "../../platform/startOnce.ts";
import type { PhaseTimer } from "./phaseTimer.ts";
import { repeatedPayment, repeatedRefusal } from "./repeatedPayment.ts";
import {
  type AskedRow,
  askedRows,
  type Rows,
  type RowsQuery,
  type RowWithFacts,
  withFacts,
} from "./rowFacts.ts";

const log = logFor("pay run");
/** Rows calculated before yielding to the event loop. */
const ROWS_AT_ONCE = 20;

export interface RowsToCheck extends RowsQuery {
  timer: PhaseTimer;
}

export interface CheckedRow extends AskedRow {
  payment: CalculatedPayment;
}

/** One refusal listing all employees whose pay period another run has already paid. */
async function periodsTaken(
  { company }: RowsToCheck,
  rows: readonly AskedRow[],
): Promise<Refused | null> {
  const payments = rows.map(({ employee, entry }) => ({
    employeeId: entry.employeeId,
    paymentDate: entry.paymentDate,
    freq: employee.payrollType,
    supplementary: entry.supplementary === true,
  }));
  const runs = await findOverlappingRuns(company._id, payments);
  const employees = rows.flatMap(({ employee, entry: { employeeId } }) => {
    const run = runs.get(employeeId);
    return run ? [{ employeeId, employeeName: employeeName(employee), ...run }] : [];
  });
  if (employees.length === 0) return null;
  return refused(409, takenPeriodRefusal(employees), { data: { employees } });
}

function workOut({ facts, entry }: RowWithFacts, rates: TaxYearRates): CalculatedPayment | Refused {
  const check = validatePayrollCalculations(facts, entry, rates);
  if (check.thrown) log.error(`Çalışan ${entry.employeeId} için hata:`, check.thrown);
  const { isValid, payment } = check;
  if (!isValid || !payment) return refusedByRules(validationFailure(check, facts));
  const earlier = repeatedPayment(facts, payment.payroll);
  if (!earlier) return payment;
  return refused(409, repeatedRefusal(facts, earlier));
}

async function workOutAll(
  rows: readonly RowWithFacts[],
  rates: TaxYearRates,
): Promise<Rows<CheckedRow>> {
  const checked: CheckedRow[] = [];
  for (const [index, row] of rows.entries()) {
    if (index % ROWS_AT_ONCE === 0) await nextTurn();
    const payment = workOut(row, rates);
    if (payment instanceof Refused) return payment;
    checked.push({ employee: row.employee, entry: row.entry, payment });
  }
  return checked;
}

/** Reads what the calculation of these rows needs, and refuses what needs no calculation. */
async function readPart(
  run: RowsToCheck,
  part: readonly AskedRow[],
  all: readonly AskedRow[],
): Promise<Rows<RowWithFacts>> {
  // Both read the payroll history. If that fails, the answer is the refusal of `withFacts`.
  const findTaken = startOnce(() => periodsTaken(run, part));
  void findTaken();
  const read = await withFacts(run, part);
  if (read instanceof Refused) return read;
  const today = clock.today();
  for (const { facts, entry } of read) {
    const refusal = rowRefusal(facts, entry, today);
    if (refusal) return refusedByRules(refusal);
  }
  const taken = await findTaken();
  // List the conflicts of all chunks, so that the user can remove these employees and retry just once.
  return taken ? ((await periodsTaken(run, all)) ?? taken) : read;
}

/** The caller must hold the run lock of all employees. Writes nothing for the run. */
export async function checkRows(run: RowsToCheck): Promise<Rows<CheckedRow>> {
  const asked = await askedRows(run);
  if (asked instanceof Refused) return asked;
  const rows: CheckedRow[] = [];
  // One chunk is calculated while the next one is read.
  const parts = historyParts(asked, ({ employee }) => employee, 2);
  for await (const read of readAhead(parts, (part) => readPart(run, part, asked))) {
    if (read instanceof Refused) return read;
    run.timer.end("database");
    const checked = await workOutAll(read, run.rates);
    if (checked instanceof Refused) return checked;
    run.timer.end("calculation");
    rows.push(...checked);
  }
  return rows;
}

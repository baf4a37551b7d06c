/** Loads the employees to pay and the facts for each calculation from the database, never from the client. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { HISTORY_UNAVAILABLE } from "@quorvex/rules/pay/check/validatePayrollCalculations";
import { validationFailure } from "@quorvex/rules/pay/check/validationFailure";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { StoredEmployee } from "../../workforce/employees/employeeToClient.ts";
import { payableEmployees } from "../../workforce/employees/payrollCreate/payableEmployees.ts";
import { payrollCreateRows } from "../../workforce/employees/payrollCreate/payrollCreateRows.ts";
import { type RefusalAnswer, refusedWith } from "../../workforce/employees/refusalAnswer.ts";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import type { Company } from "../../records/workforce/companies.ts";

const log = logFor("pay run");

export interface RowsQuery {
  company: Company;
  entries: readonly SentPayRunEntry[];
  rates: TaxYearRates;
}

export interface AskedRow {
  employee: StoredEmployee;
  entry: SentPayRunEntry;
}

export interface RowWithFacts extends AskedRow {
  facts: PayrollCreateRow;
}

/** All rows, or the refusal of the run. */
export type Rows<T> = { rows: T[] } | { refusal: RefusalAnswer };

export function notPayable(employeeId: string): RefusalAnswer {
  const refusal = {
    status: 404,
    code: "EMPLOYEE_NOT_FOUND",
    tr: "Çalışan bu şirkette bulunamadı ya da kaydı kapatılmış.",
    en: "The employee is not on this company's payroll, or the record was removed.",
  };
  return refusedWith(refusal, { data: { employeeId } });
}

export async function askedRows({ company, entries }: RowsQuery): Promise<Rows<AskedRow>> {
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

/** False for a leaver whose reported payrolls could not be read. */
function isWhole(facts: PayrollCreateRow): boolean {
  return leavingDayOf(facts) === null || facts.palInfo !== undefined;
}

async function readFacts(
  { company, rates }: RowsQuery,
  rows: readonly AskedRow[],
): Promise<Map<string, PayrollCreateRow>> {
  try {
    const employees = rows.map(({ employee }) => employee);
    const today = clock.today();
    const query = { company, employees, rates, today, withCompanyNames: false };
    const facts = await payrollCreateRows(query);
    return new Map(facts.filter(isWhole).map((one) => [idText(one._id), one]));
  } catch (error) {
    log.error("the payroll history can't be read:", error);
    return new Map();
  }
}

/** Refuses the run if any employee's history is incomplete. */
export async function withFacts(
  query: RowsQuery,
  rows: readonly AskedRow[],
): Promise<Rows<RowWithFacts>> {
  const byId = await readFacts(query, rows);
  const complete: RowWithFacts[] = [];
  for (const row of rows) {
    const facts = byId.get(row.entry.employeeId);
    if (!facts) return { refusal: validationFailure(HISTORY_UNAVAILABLE, row.employee) };
    complete.push({ ...row, facts });
  }
  return { rows: complete };
}

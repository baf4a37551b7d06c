/** Loads the employees to pay and the facts for each calculation from the database, never from the client. */
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { SentPayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { atEarlierFrequency } from "@quorvex/rules/employment/payFrequencyChange";
import { HISTORY_UNAVAILABLE } from "@quorvex/rules/pay/check/validatePayrollCalculations";
import { validationFailure } from "@quorvex/rules/pay/check/validationFailure";
import { idText, quotable } from "@quorvex/rules/rti/fieldText";
import { employeeName } from "../../workforce/employees/employeeName.ts";
import type { StoredEmployee } from "../../workforce/employees/employeeToClient.ts";
import type { FirstRunOf } from "../../workforce/employees/payrollCreate/noEarlierPay.ts";
import { payableEmployees } from "../../workforce/employees/payrollCreate/payableEmployees.ts";
import { payrollCreateRows } from "../../workforce/employees/payrollCreate/payrollCreateRows.ts";
import { type Refused, refused, refusedByRules } from "../../platform/requests/refused.ts";
import { clock } from "../../platform/clock.ts";
import { logFor } from "../../platform/log.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import type { Company } from "../../records/workforce/companies.ts";
import { pick } from "../../platform/database/pick.ts";
import { Employees } from "../../records/workforce/employees.ts";

const log = logFor("pay run");

export interface RowsQuery {
  company: Company;
  entries: readonly SentPayRunEntry[];
  /** The people of the discarded run that this one replaces. */
  madeAgain: ReadonlySet<string>;
  rates: TaxYearRates;
  firstRunOf: FirstRunOf;
}

export interface AskedRow {
  employee: StoredEmployee;
  entry: SentPayRunEntry;
}

export interface RowWithFacts extends AskedRow {
  facts: PayrollCreateRow;
}

/** All rows, or the refusal of the run. */
export type Rows<T> = T[] | Refused;

/** Names an employee of this company. Of anybody else only the id is repeated: the caller may not know them. */
export async function notPayable(employeeId: string, companyId: AnyId): Promise<Refused> {
  const own = await pick(Employees, ["firstName", "lastName"]).findOne({
    _id: employeeId,
    companyId,
  });
  const employee = (own && employeeName(own)) || employeeId;
  const who = quotable(employee);
  const refusal = {
    code: "EMPLOYEE_NOT_FOUND",
    tr: `${who}: bu şirketin çalışanı değil ya da kaydı kapatılmış.`,
    en: `${who} is not on this company's payroll, or the record was removed.`,
  };
  return refused(404, refusal, { details: { employee, employeeId }, data: { employeeId } });
}

export async function askedRows({
  company,
  entries,
  madeAgain,
}: RowsQuery): Promise<Rows<AskedRow>> {
  const ids = entries.map(({ employeeId }) => employeeId);
  const employees = await payableEmployees(company._id, ids);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const missing = ids.find((id) => !byId.has(id));
  if (missing !== undefined) return notPayable(missing, company._id);
  return entries.flatMap((entry) => {
    const employee = byId.get(entry.employeeId);
    if (!employee) return [];
    const isAgain = madeAgain.has(entry.employeeId);
    return [
      { entry, employee: isAgain ? atEarlierFrequency(employee, entry.paymentDate) : employee },
    ];
  });
}

/** False for a leaver whose reported payrolls could not be read. */
function isWhole(facts: PayrollCreateRow): boolean {
  return leavingDayOf(facts) === null || facts.palInfo !== undefined;
}

async function readFacts(
  { company, rates, firstRunOf }: RowsQuery,
  rows: readonly AskedRow[],
): Promise<Map<string, PayrollCreateRow>> {
  try {
    const employees = rows.map(({ employee }) => employee);
    const today = clock.today();
    const query = { company, employees, rates, today, withCompanyNames: false, firstRunOf };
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
    if (!facts) return refusedByRules(validationFailure(HISTORY_UNAVAILABLE, row.employee));
    complete.push({ ...row, facts });
  }
  return complete;
}

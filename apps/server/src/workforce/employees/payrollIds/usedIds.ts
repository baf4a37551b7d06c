/** Which payroll IDs a company has used, and whose they are. */
import type { EmployeeStatus } from "@quorvex/contracts/employee";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { refText } from "@quorvex/rules/rti/fieldText";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { PayrollIdLedger } from "../../../records/workforce/payrollIdLedger.ts";
import { employeeName } from "../employeeName.ts";

export interface HeldId {
  id: string;
  key: string;
  /** The holder of some legacy IDs is unknown. */
  employee?: AnyId | null;
}

/**
 * The current and previous ID of every employee, including leavers and removed employees. They count as used
 * even without a ledger row, because some records predate the ledger.
 */
export async function legacyIds(companyId: AnyId): Promise<HeldId[]> {
  const employees = await Employees.find({ companyId })
    .select("payrollId previousPayrollId")
    .lean();
  return employees.flatMap(({ _id, payrollId, previousPayrollId }) =>
    [payrollId, previousPayrollId?.oldId]
      .map(refText)
      .filter(Boolean)
      .map((id) => ({ id, key: payrollIdKey(id), employee: _id })),
  );
}

export interface UsedIds {
  /** For each ID ever used, one spelling and its holder. */
  byKey: ReadonlyMap<string, HeldId>;
  ids: readonly string[];
  legacy: readonly HeldId[];
}

/**
 * A snapshot for a request that assigns several IDs. It may go stale, because the ledger has the final say.
 */
export async function readUsedIds(companyId: AnyId): Promise<UsedIds> {
  const [rows, legacy] = await Promise.all([
    PayrollIdLedger.find({ company: companyId }).select("id key employee").lean(),
    legacyIds(companyId),
  ]);
  const byKey = new Map<string, HeldId>();
  for (const held of [...rows, ...legacy]) {
    if (!byKey.has(held.key)) byKey.set(held.key, held);
  }
  return { byKey, ids: [...byKey.values()].map(({ id }) => id), legacy };
}

export async function allCompanyIds(companyId: AnyId): Promise<readonly string[]> {
  return (await readUsedIds(companyId)).ids;
}

/** An ID's holder, as shown in refusals. */
export interface IdOwner {
  _id: AnyId;
  name: string;
  status: EmployeeStatus;
}

export async function idOwner(employeeId: AnyId | null | undefined): Promise<IdOwner | null> {
  const employee = await Employees.findById(employeeId).select("firstName lastName status").lean();
  return employee && { _id: employee._id, name: employeeName(employee), status: employee.status };
}

/**
 * Returns the other employee who holds the ID, true if the holder is unknown, or null if it is free for this
 * employee (or for a new one, without `employeeId`).
 */
export async function takenBy(
  companyId: AnyId,
  employeeId: AnyId | null,
  id: string,
): Promise<AnyId | true | null> {
  const key = payrollIdKey(id);
  const [rows, legacy] = await Promise.all([
    PayrollIdLedger.find({ company: companyId, key }).select("employee").lean(),
    legacyIds(companyId),
  ]);
  const holders = [...rows, ...legacy.filter((one) => one.key === key)];
  const other = holders.find(({ employee }) => !isSameId(employee, employeeId));
  return other ? (other.employee ?? true) : null;
}

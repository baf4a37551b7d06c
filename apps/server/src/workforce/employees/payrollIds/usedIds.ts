/** Which payroll IDs a company has used, and whose they are. */
import type { Employee, EmployeeStatus } from "@quorvex/contracts/employee";
import { isRemoved } from "@quorvex/rules/employment/isRemoved";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { refText } from "@quorvex/rules/rti/fieldText";
import { type Picked, pick } from "../../../platform/database/pick.ts";
import { type AnyId, isSameId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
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

const HOLDER_FIELDS = [
  "payrollId",
  "previousPayrollId",
  "payrollIdHmrc",
  "payrollIdInFlight",
  "payrollIdMaybeSent",
  "deletedAt",
  "leavingDetails",
] as const;

type Holder = Picked<Employee, (typeof HOLDER_FIELDS)[number]>;

/** True if the holder was removed, or has another ID by now that is also the one HMRC holds. */
function hasGivenUp(holder: Holder, key: string): boolean {
  const { payrollId, payrollIdHmrc, previousPayrollId } = holder;
  const isSent = [holder.payrollIdInFlight, holder.payrollIdMaybeSent].some((ids) => ids?.length);
  const current = isRemoved(holder) ? [] : [payrollId, payrollIdHmrc?.id];
  const ids = [...current, previousPayrollId?.oldId];
  return !isSent && !ids.some((id) => payrollIdKey(refText(id)) === key);
}

/**
 * Those of the taken IDs that somebody who moves here from other software may have all the same: HMRC knows them by
 * this ID, and its holders were never in a pay run here, so they were only entered with it by mistake.
 */
export async function freeForMovers(
  companyId: AnyId,
  keys: readonly string[],
  { legacy, except }: { legacy?: readonly HeldId[]; except?: AnyId | null } = {},
): Promise<Set<string>> {
  const [rows, others] = await Promise.all([
    PayrollIdLedger.find({ company: companyId, key: { $in: keys } })
      .select("key employee state")
      .lean(),
    legacy ?? legacyIds(companyId),
  ]);
  const asked = new Set(keys);
  const held = [...rows, ...others.filter(({ key }) => asked.has(key))].filter(
    ({ employee }) => !except || !isSameId(employee, except),
  );
  const employee = { $in: [...new Set(held.flatMap((one) => one.employee ?? []).map(String))] };
  const [holders, paid] = await Promise.all([
    pick(Employees, HOLDER_FIELDS).find({ _id: employee }),
    Payrolls.distinct("employee", { employee }),
  ]);
  const isPaid = new Set(paid.map(String));
  const unpaid = new Map(holders.map((one) => [String(one._id), one]));
  for (const id of isPaid) unpaid.delete(id);
  const isKept = (one: { key: string; employee?: AnyId | null; state?: string }): boolean => {
    const holder = unpaid.get(String(one.employee));
    return one.state === "conflict" || !holder || !hasGivenUp(holder, one.key);
  };
  const kept = new Set(held.filter(isKept).map(({ key }) => key));
  return new Set(held.map(({ key }) => key).filter((key) => !kept.has(key)));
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
  isMoving = false,
): Promise<AnyId | true | null> {
  const key = payrollIdKey(id);
  const [rows, legacy] = await Promise.all([
    PayrollIdLedger.find({ company: companyId, key }).select("employee").lean(),
    legacyIds(companyId),
  ]);
  const holders = [...rows, ...legacy.filter((one) => one.key === key)];
  const other = holders.find(({ employee }) => !isSameId(employee, employeeId));
  if (!other) return null;
  const free = isMoving
    ? await freeForMovers(companyId, [key], { legacy, except: employeeId })
    : undefined;
  return free?.has(key) ? null : (other.employee ?? true);
}

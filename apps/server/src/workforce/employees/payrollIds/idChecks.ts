/** Whether IDs that a user types or imports are free, and who has them if not. */
import type { Employee, EmployeeStatus } from "@quorvex/contracts/employee";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import type { BulkCheck, IdCheck, RecordedPay, ShownOwner } from "@quorvex/contracts/payrollIds";
import { IRREGULAR, normaliseFreq } from "@quorvex/rules/calendar/payPeriods";
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import { textOf } from "@quorvex/rules/rti/fieldText";
import { normaliseNino } from "@quorvex/rules/rti/nino";
import { validatePayrollId } from "@quorvex/rules/rti/payId";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { employeeName } from "../employeeName.ts";
import { freeForMovers, readUsedIds } from "./usedIds.ts";

const SHOWN = "firstName lastName status leavingDetails payrollId";

type Shown = Parameters<typeof employeeName>[0] & {
  status: EmployeeStatus;
  leavingDetails?: { status?: boolean };
  payrollId?: string;
};

function shown(employee: Shown): ShownOwner {
  const { status, leavingDetails, payrollId = "" } = employee;
  return { name: employeeName(employee), status, left: leavingDetails?.status === true, payrollId };
}

const PAY = "salaryType fixedSalary hourlyPrice hoursTotal";

function recordedPay(employee: Partial<Employee>): RecordedPay {
  const { salaryType, fixedSalary, hourlyPrice, hoursTotal: hours } = employee;
  return salaryType === "hourly"
    ? { isHourly: true, pounds: hourlyPrice ?? 0, ...(hours && { hours }) }
    : { isHourly: false, pounds: fixedSalary ?? 0 };
}

/** One or two people may be the directors, who are often paid otherwise than their staff. */
const FEWEST_TO_FOLLOW = 3;

function commonFrequency(employees: readonly Partial<Employee>[]): PayFrequency | undefined {
  const [freq, ...others] = new Set(employees.map((one) => normaliseFreq(one.payrollType)));
  const isCommon = employees.length >= FEWEST_TO_FOLLOW && others.length === 0;
  return freq && isCommon && !IRREGULAR.includes(freq) ? freq : undefined;
}

/** `true` means that the ID's holder is unknown. */
export async function ownerToShow(holder: AnyId | true): Promise<ShownOwner | null> {
  const employee = holder === true ? null : await Employees.findById(holder).select(SHOWN).lean();
  return employee && shown(employee);
}

export async function bulkCheck(
  companyId: AnyId,
  ids: readonly unknown[],
  nicNumbers: readonly string[],
  isMoving: boolean,
): Promise<BulkCheck> {
  const [{ byKey, legacy }, employees] = await Promise.all([
    readUsedIds(companyId),
    Employees.find({ companyId }).select(`${SHOWN} ${PAY} nicNumber payrollType`).lean(),
  ]);
  const byId = new Map(employees.map((employee) => [String(employee._id), employee]));
  const active = employees.filter(({ status }) => status !== "inactive").toReversed();
  const byNino = new Map(active.map((employee) => [normaliseNino(employee.nicNumber), employee]));
  byNino.delete("");

  const asked = ids.flatMap((sent) => {
    const valid = validatePayrollId(sent);
    return valid.ok ? payrollIdKey(valid.id) : [];
  });
  const taken = isMoving ? asked.filter((key) => byKey.has(key)) : [];
  // Who moves here isn't known yet. The import's preview refuses these IDs to new starters.
  const free = taken.length > 0 ? await freeForMovers(companyId, taken, { legacy }) : new Set();

  const check = (sent: unknown): IdCheck => {
    const valid = validatePayrollId(sent);
    if (!valid.ok) return { ...valid, id: textOf(sent), bad: valid.bad ?? "" };
    const { id } = valid;
    const key = payrollIdKey(id);
    const held = byKey.get(key);
    if (!held || free.has(key)) return { id, ok: true };
    const owner = byId.get(String(held.employee));
    return { id, ok: false, reason: "taken", owner: owner ? shown(owner) : null };
  };
  const found = nicNumbers.flatMap((nino) => {
    const employee = byNino.get(normaliseNino(nino));
    if (!employee) return [];
    const { name, payrollId } = shown(employee);
    return [[nino, { name, payrollId, pay: recordedPay(employee) }] as const];
  });
  const payFrequency = commonFrequency(active);
  return {
    ids: ids.map(check),
    existingNi: Object.fromEntries(found),
    ...(payFrequency && { payFrequency }),
  };
}

/**
 * Calculates leave earnings whose relevant period has now ended, before a pay run is prepared, so that the
 * run pays from the stored figure.
 */
import type { LeaveEarnings, StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { RecentPayroll } from "@quorvex/contracts/recentPayroll";
import type { StatutoryRates } from "@quorvex/contracts/statutoryPay";
import type { LeaveRecordField } from "@quorvex/rules/statutory/leaveTypes";
import type { PaymentInHistory } from "@quorvex/rules/statutory/paymentHistory";
import { finalisePending, leavesToFinalise } from "@quorvex/rules/statutory/pendingEarnings";
import { logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import type { ClientEmployee } from "../employeeToClient.ts";
import { paymentHistories } from "./earningsFacts.ts";

const log = logFor("pending earnings");

/** The leave fields that the earnings depend on. */
const JUDGED = ["status", "relevantDate", "birthDate", "basis", "sameAs", "manualAwe"] as const;

/**
 * Shared by all employees of one call, so they are judged by the same day and rates.
 */
interface Facts {
  /**
   * Keyed by the employee id as text.
   */
  recent: ReadonlyMap<string, readonly RecentPayroll[]>;
  rates: StatutoryRates;
  today: Day;
}

/** False if the leave was changed since it was read, because the figure may then be for another child. */
async function store(
  employee: ClientEmployee,
  field: LeaveRecordField,
  awe: LeaveEarnings | null,
): Promise<boolean> {
  // A missing value is looked for as null, which in a MongoDB filter matches both null and an
  // absent field. Without this, a leave that never had a manualAwe would not match.
  const read = JUDGED.map((key) => [`${field}.${key}`, employee[field]?.[key] ?? null] as const);
  // The comparison and the write are one operation, so no change can slip in between them. A null
  // figure is stored with awePending true, and a real one with false.
  const { matchedCount } = await Employees.updateOne(
    { _id: employee._id, ...Object.fromEntries(read) },
    { $set: { [`${field}.awe`]: awe, [`${field}.awePending`]: awe === null } },
  );
  // Counts matches and not modifications, so writing a figure that is already stored still
  // succeeds.
  return matchedCount === 1;
}

/**
 * Works out one employee's figures, stores each on its own and returns a copy that shows only
 * those stored.
 */
async function finalise(
  employee: ClientEmployee,
  types: readonly StatutoryLeaveType[],
  payments: readonly PaymentInHistory[],
  { rates, today }: Facts,
): Promise<ClientEmployee> {
  const earnings = finalisePending(types, { employee, payments, rates, today, now: new Date() });
  const fields = Object.entries(earnings) as [LeaveRecordField, LeaveEarnings | null][];
  // If a leave was changed meanwhile, its entry is an empty list, which flat() removes. The copy
  // then keeps the values that were read, while the employee's other leaves are still updated.
  const stored = await Promise.all(
    fields.map(async ([field, awe]) =>
      (await store(employee, field, awe))
        ? [[field, { ...employee[field], awe, awePending: awe === null }] as const]
        : [],
    ),
  );
  return { ...employee, ...Object.fromEntries(stored.flat()) };
}

/** Returns the employees, updated where the earnings could be calculated. */
export async function withFinalEarnings(
  companyId: AnyId,
  employees: readonly ClientEmployee[],
  facts: Facts,
): Promise<ClientEmployee[]> {
  // The keys are the employee objects themselves, so the lookup below works only with the same
  // objects from the same array.
  const typesOf = new Map(
    employees.flatMap((employee) => {
      const own = facts.recent.get(String(employee._id)) ?? [];
      const types = leavesToFinalise(employee, own, facts.today);
      return types.length > 0 ? [[employee, types] as const] : [];
    }),
  );
  // Payment histories are loaded in one query, and only for employees who have a leave to
  // finalise.
  const ids = [...typesOf.keys()].map(({ _id }) => _id);
  const histories = await paymentHistories(companyId, ids);
  // The result has the same length and order as the input, and employees with nothing to finalise
  // are returned as the same objects.
  return Promise.all(
    employees.map(async (employee) => {
      const types = typesOf.get(employee);
      if (!types) return employee;
      const payments = histories.get(String(employee._id)) ?? [];
      // The error is caught for each employee, so one failure is logged and that employee goes on
      // as read, without stopping the others.
      return finalise(employee, types, payments, facts).catch((error: unknown) => {
        log.error(`${String(employee._id)} left as it is:`, error);
        return employee;
      });
    }),
  );
}

/** Fills the ledger with the current and previous payroll IDs of a company's employees. */
import { payrollIdKey } from "@quorvex/rules/employment/payrollIdKey";
import type { mongo, Types } from "mongoose";
import { isDuplicateKey } from "../../../platform/database/connection.ts";
import { isSameId } from "../../../platform/database/recordId.ts";
import { PayrollIdLedger, type PayrollIdRow } from "../../../records/workforce/payrollIdLedger.ts";
import { EMPLOYEE_FIELDS, type OldEmployee, usableId } from "./oldEmployee.ts";

interface Holder {
  employee: Types.ObjectId;
  name: string;
  id: string;
  isCurrent: boolean;
}

/** One entry an employee under each key. The current ID is added first, so its spelling wins. */
function holdersByKey(employees: readonly OldEmployee[]): Map<string, Holder[]> {
  const byKey = new Map<string, Holder[]>();
  for (const { _id, firstName = "", lastName = "", payrollId, previousPayrollId } of employees) {
    const ids = [usableId(payrollId), usableId(previousPayrollId?.oldId)];
    for (const [index, id] of ids.entries()) {
      const key = payrollIdKey(id);
      const holders = byKey.get(key) ?? [];
      if (!key || holders.some(({ employee }) => employee === _id)) continue;
      const name = `${firstName} ${lastName}`.trim();
      byKey.set(key, [...holders, { employee: _id, name, id, isCurrent: index === 0 }]);
    }
  }
  return byKey;
}

/** A shared ID gets "conflict" rows without a claim, which stop anybody else from taking it. */
function stateOf(key: string, holder: Holder, isShared: boolean) {
  if (isShared) return { state: "conflict" } as const;
  return { state: holder.isCurrent ? "active" : "retired", claim: key } as const;
}

/** False if the live system has claimed the key since the ledger was read. */
async function insertRow(row: Partial<PayrollIdRow>): Promise<boolean> {
  try {
    await PayrollIdLedger.create(row);
    return true;
  } catch (error) {
    if (isDuplicateKey(error)) return false;
    throw error;
  }
}

/** Returns the number of rows written, or that a dry run would write. */
export async function fillLedger(
  db: mongo.Db,
  { company, payeRef }: { company: Types.ObjectId; payeRef: string },
  apply: boolean,
): Promise<number> {
  const [employees, stored] = await Promise.all([
    db.collection<OldEmployee>("employees").find({ companyId: company }, EMPLOYEE_FIELDS).toArray(),
    PayrollIdLedger.find({ company }).select("key claim employee").lean(),
  ]);
  const storedPairs = new Set(stored.map(({ key, employee }) => `${String(employee)} ${key}`));
  const claimants = new Map(stored.map(({ claim, employee }) => [claim, employee]));
  let written = 0;
  for (const [key, holders] of holdersByKey(employees)) {
    const isShared = holders.length > 1;
    const where = `company ${company.toHexString()}, ID ${key}`;
    if (isShared)
      console.log(`  conflict: ${where}: ${holders.map(({ name }) => name).join(", ")}`);
    for (const holder of holders) {
      const { employee, id, name } = holder;
      if (storedPairs.has(`${employee.toHexString()} ${key}`)) continue;
      const isTaken = !isShared && claimants.has(key) && !isSameId(claimants.get(key), employee);
      const row = { company, payeRef, id, key, employee, ...stateOf(key, holder, isShared) };
      if (!isTaken && (!apply || (await insertRow({ ...row, source: "backfill" })))) written += 1;
      else console.log(`  already claimed: ${where}: not written for ${name}`);
    }
  }
  return written;
}

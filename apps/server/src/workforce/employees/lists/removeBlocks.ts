import type { RemoveBlock } from "@quorvex/contracts/api/employees";
import type { Employee } from "@quorvex/contracts/employee";
import { idText } from "@quorvex/rules/rti/fieldText";
import type { Types } from "mongoose";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";

type Removable = Pick<
  Employee,
  "companyId" | "payrollIdHmrc" | "payrollIdInFlight" | "payrollIdMaybeSent"
> & { _id: Types.ObjectId };

function isKnownToHmrc(employee: Removable): boolean {
  const { payrollIdHmrc, payrollIdInFlight, payrollIdMaybeSent } = employee;
  const isHeld = Boolean(payrollIdHmrc?.id) || payrollIdHmrc?.unknownOld === true;
  return isHeld || Boolean(payrollIdInFlight?.length) || Boolean(payrollIdMaybeSent?.length);
}

/** Why "Remove employee" isn't offered, by employee id. Removable employees have no entry. */
export async function removeBlocks(
  employees: readonly (Removable | null | undefined)[],
): Promise<Map<string, RemoveBlock>> {
  const known = employees.filter((employee) => Boolean(employee)) as Removable[];
  if (known.length === 0) return new Map();
  const companies = new Set(known.map(({ companyId }) => idText(companyId)));
  const paid = await Payrolls.distinct("employee", {
    company: { $in: [...companies] },
    employee: { $in: known.map(({ _id }) => _id) },
  });
  const blocks = new Map<string, RemoveBlock>();
  for (const id of paid) blocks.set(idText(id), "EMPLOYEE_HAS_PAYROLLS");
  for (const employee of known) {
    const id = String(employee._id);
    // Whoever HMRC knows only from other software can be removed, but not after a payroll here.
    const isPaidHere = employee.payrollIdHmrc?.source === "previous-software" && blocks.has(id);
    if (isKnownToHmrc(employee) && !isPaidHere) blocks.set(id, "EMPLOYEE_DELETE_HMRC_KNOWN");
  }
  return blocks;
}

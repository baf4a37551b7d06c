/** Employee settings that are incompatible with being a pension payee. */
import { penceTyped } from "../money/typedAmounts.ts";
import { textOf } from "../rti/fieldText.ts";
import { isPensionPayee } from "./pensionPayments.ts";

/** The fields of an employee's record, stored or as it will be after a change. */
export interface PayeeSettings {
  pensionPayee?: unknown;
  workplacePension?: unknown;
  director?: { code?: unknown } | null;
  jobTitle?: unknown;
  offPayrollWorker?: unknown;
}

/** The first conflicting setting. Membership of an occupational scheme is not a conflict. */
export function pensionPayeeConflict(
  employee: PayeeSettings,
): "workplacePension" | "director" | "offPayrollWorker" | null {
  if (!isPensionPayee(employee)) return null;
  if (employee.workplacePension === "opt-in") return "workplacePension";
  const isDirector =
    textOf(employee.director?.code).trim() !== "" ||
    textOf(employee.jobTitle).trim().toLowerCase() === "director";
  if (isDirector) return "director";
  return employee.offPayrollWorker === true ? "offPayrollWorker" : null;
}

/** Whether a new pensioner's annual pension can be reported. */
export function occPensionAmountOk(amount: unknown): boolean {
  const pence = penceTyped(amount);
  return pence !== null && pence > 0;
}

/** Checks the built FPS for errors that HMRC's schema allows but that would make HMRC's records wrong. */
import type { FpsEntry } from "@quorvex/contracts/fps";
import type { FpsValidation } from "@quorvex/contracts/fpsValidation";
import { isYes } from "@quorvex/rules/rti/finalSubmission";
import { fpsPayIdProblem } from "@quorvex/rules/rti/payId";
import { fpsEmployeeGroups } from "../fpsXml.ts";
import { stopNaming } from "./gateCodes.ts";

/** The schema's limit per employee. */
const MOST_EMPLOYMENTS = 15;

function nameOf(entry: FpsEntry): string {
  return [entry.forename, entry.surname].filter(Boolean).join(" ");
}

/**
 * A person can't have two current jobs in one PAYE scheme. A pension or an ended job is a separate
 * employment.
 */
function isDoubled(employments: readonly FpsEntry[]): boolean {
  const jobs = employments.filter((entry) => !isYes(entry.occPenInd) && !entry.leavingDate);
  const payIds = employments.flatMap(({ payId }) => payId || []);
  return jobs.length > 1 || new Set(payIds).size < payIds.length;
}

function payIdAtFault(entry: FpsEntry): string[] {
  const problem = fpsPayIdProblem(entry.payId, entry.payIdChgd?.oldPayrollId);
  if (!problem) return [];
  const { value, bad } = problem;
  return [`${nameOf(entry)} — "${value}"${bad === "" ? "" : ` (${bad})`}`];
}

export function fpsPreChecks(employeeData: readonly FpsEntry[]): FpsValidation | null {
  const people = fpsEmployeeGroups(employeeData).map(({ employments }) =>
    employments.flatMap((index) => employeeData[index] ?? []),
  );
  const namesWhere = (isWrong: (employments: readonly FpsEntry[]) => boolean) =>
    people.filter(isWrong).flatMap(([first]) => (first ? [nameOf(first)] : []));
  return (
    stopNaming("DUPLICATE_EMPLOYMENT_NINO", namesWhere(isDoubled)) ??
    stopNaming(
      "EMPLOYMENT_LIMIT",
      namesWhere(({ length }) => length > MOST_EMPLOYMENTS),
    ) ??
    stopNaming("PAY_ID_INVALID", employeeData.flatMap(payIdAtFault))
  );
}

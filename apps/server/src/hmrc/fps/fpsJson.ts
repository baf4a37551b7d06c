/** Builds a pay run's FPS JSON from its payrolls and the current records. No database access. */
import type { FinalSubmission } from "@quorvex/contracts/finalSubmission";
import type { FpsFinalSubmission, FpsJson } from "@quorvex/contracts/fps";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { companyPayeRef } from "@quorvex/rules/employment/payrollIdAtHmrc";
import { idText } from "@quorvex/rules/rti/fieldText";
import { type FpsEmployee, fpsEntry, type FpsPayroll } from "./fpsEntry.ts";
import { fpsHeader, type HeaderSources } from "./fpsHeader.ts";
import { formatCurrencyJSONCompact } from "./jsonFormatter.ts";

export interface FpsSources extends HeaderSources {
  /** The run's payrolls, oldest first; there is at least one. */
  payrolls: readonly FpsPayroll[];
  /** Their employees' records, of this company only. */
  employees: readonly FpsEmployee[];
  finalSubmission?: FinalSubmission | null;
  /** The payrolls that report starter details. */
  starterPayrollIds: ReadonlySet<string>;
}

function finalFlags(final: FinalSubmission): FpsFinalSubmission {
  return "becauseSchemeCeased" in final
    ? { becauseSchemeCeased: "yes", dateSchemeCeased: final.dateSchemeCeased, forYear: "yes" }
    : { forYear: "yes" };
}

/** Returns the stored form, with amounts as text. Throws for a record that can't be reported. */
export function createFPSJSON(sources: FpsSources): FpsJson {
  const { payrolls, employees, company, finalSubmission, starterPayrollIds } = sources;
  const payeRef = companyPayeRef(company);
  const employeeOf = new Map(employees.map((employee) => [idText(employee._id), employee]));
  const employeeData = payrolls.map((payroll) => {
    const employee = employeeOf.get(idText(payroll.employee));
    const id = idText(payroll._id);
    // Omitting the payroll would under-report the run.
    if (!employee) throw new RangeError(`payroll ${id}: the company has no such employee`);
    return fpsEntry(payroll, employee, { payeRef, reportsStart: starterPayrollIds.has(id) });
  });
  const fps: FpsJson = {
    ...fpsHeader(sources),
    paymentData: { periodEnd: taxYearOf(payrolls[0]?.payment.paymentDate).end },
    employeeData,
    ...(finalSubmission && { finalSubmission: finalFlags(finalSubmission) }),
  };
  return JSON.parse(formatCurrencyJSONCompact(fps)) as FpsJson;
}

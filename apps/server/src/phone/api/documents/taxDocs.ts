/** Which P60s and P45 an employee has and, where one is missing, why. The payroll team makes them. */
import type { P45State, P60Item } from "@quorvex/contracts/api/mobile/employee";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { clock } from "../../../platform/clock.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { type Employment, formsOf } from "./payslips.ts";

const labelOf = (startYear: number): string => `${startYear}-${String(startYear + 1).slice(-2)}`;

/** The years that have a P60, and the current one; newest first. */
export async function p60List(employment: Employment): Promise<P60Item[]> {
  const [forms, employee] = await Promise.all([
    P60Documents.find(formsOf(employment)).select("taxYear").lean(),
    Employees.findById(employment.employeeId).select("leavingDetails").lean(),
  ]);
  const issued = new Set(forms.map(({ taxYear }) => taxYear));
  const { startYear, end } = taxYearOf(clock.today());
  const leftOn = employee && leavingDayOf(employee);
  // Whoever leaves before 5 April never gets a P60 for the year.
  const missing: Omit<P60Item, "taxYear"> =
    leftOn && leftOn < end
      ? { state: "not_eligible", reasonCode: "P60_LEAVER" }
      : { state: "not_ended", reasonCode: "P60_YEAR_NOT_ENDED" };
  const years = [...new Set([...issued, startYear])].toSorted((a, b) => b - a);
  return years.map((year) => ({
    taxYear: labelOf(year),
    ...(issued.has(year) ? { state: "ready" as const } : missing),
  }));
}

/** The P60 of the tax year that ended last, if it has been issued. */
export async function latestP60(employment: Employment): Promise<{ taxYear: string } | undefined> {
  const taxYear = taxYearStartOf(clock.today()) - 1;
  return (await P60Documents.exists({ ...formsOf(employment), taxYear }))
    ? { taxYear: labelOf(taxYear) }
    : undefined;
}

export async function p45State(employment: Employment): Promise<P45State> {
  if (await P45Documents.exists(formsOf(employment))) return { state: "ready" };
  const employee = await Employees.findById(employment.employeeId).select("leavingDetails").lean();
  const leaving = employee?.leavingDetails;
  // HMRC: no P45 is issued for an employee who has died.
  if (leaving?.reasonForLeaving === "DTH")
    return { state: "not_given", reasonCode: "P45_DECEASED" };
  return { state: leaving?.status || leaving?.dateOfLeaving ? "not_ready" : "not_left" };
}

/** Which P60s and P45 an employee has and, where one is missing, why. The payroll team makes them. */
import type { P45State, P60Item } from "@quorvex/contracts/api/mobile/employee";
import type { Day } from "@quorvex/contracts/payPeriod";
import { leavingDayOf } from "@quorvex/rules/calendar/leavingDay";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { taxYearStartOf } from "@quorvex/rules/rti/epsCalendar";
import { clock } from "../../../platform/clock.ts";
import { P45Documents } from "../../../records/documents/p45Documents.ts";
import { P60Documents } from "../../../records/documents/p60Documents.ts";
import { Employees } from "../../../records/workforce/employees.ts";
import { type Employment, formsOf, paidYears } from "./payslips.ts";

const labelOf = (startYear: number): string => `${startYear}-${String(startYear + 1).slice(-2)}`;

/** Whoever leaves before 5 April gets no P60 for that year. The others get it by 31 May (HMRC, "Give employees a P60"). */
function missingP60(
  startYear: number,
  leftOn: Day | null,
  paid: ReadonlySet<unknown>,
): Omit<P60Item, "taxYear"> {
  const { label, start, end } = taxYearFromStart(startYear);
  if (leftOn && leftOn < start && !paid.has(label))
    return { state: "not_eligible", reasonCode: "P60_NO_PAY" };
  if (leftOn && leftOn < end) return { state: "not_eligible", reasonCode: "P60_LEAVER" };
  const dueBy: Day = `${startYear + 1}-05-31`;
  return { state: "not_ended", reasonCode: "P60_YEAR_NOT_ENDED", dueBy };
}

/** The years that have a P60, the current one, and the one before it if it has a payslip here; newest first. */
export async function p60List(employment: Employment): Promise<P60Item[]> {
  const { startYear } = taxYearOf(clock.today());
  const lastYear = startYear - 1;
  const [forms, employee, paid] = await Promise.all([
    P60Documents.find(formsOf(employment)).select("taxYear").lean(),
    Employees.findById(employment.employeeId).select("leavingDetails").lean(),
    paidYears(employment),
  ]);
  const issued = new Set(forms.map(({ taxYear }) => taxYear));
  const years = new Set([
    ...issued,
    startYear,
    ...(paid.has(taxYearFromStart(lastYear).label) ? [lastYear] : []),
  ]);
  return [...years]
    .toSorted((a, b) => b - a)
    .map((year) => ({
      taxYear: labelOf(year),
      ...(issued.has(year)
        ? { state: "ready" as const }
        : missingP60(year, leavingDayOf(employee), paid)),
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

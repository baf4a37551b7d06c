/** An employee's pension contributions of a tax year, added up from the records of the single payments. */
import type { Day } from "@quorvex/contracts/payPeriod";
import type { PensionYtdValues } from "@quorvex/contracts/pensionContribution";
import { taxYearFromStart, taxYearOf } from "@quorvex/rules/calendar/taxCalendar";
import { openingForTaxYear, openingYtdFor } from "@quorvex/rules/employment/openingYtd";
import { addPounds, sumPounds } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { taxYearStartOf } from "../../payrollHistory/priorPayrolls.ts";
import { clock } from "../../../platform/clock.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { type EmployeeRecord, Employees } from "../../../records/workforce/employees.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { PensionContributions } from "../../../records/workforce/pensionContributions.ts";
import { countedByHmrc, endOf, paidWithin, periodMatch } from "./countedContributions.ts";

/** By the start year of the tax year; with a payday, only what was paid up to it. */
type YearToDate = (
  employee: Pick<EmployeeRecord, "_id" | "companyId">,
  year: number,
  upToPayDay?: Day | null,
) => Promise<number>;

function yearToDateOf(item: "empeePenContribnsPaid" | "empeePenContribnsNotPaid"): YearToDate {
  return async ({ _id, companyId }, year, upToPayDay = null) => {
    const records = await PensionContributions.find({
      employee: _id,
      ...(await countedByHmrc(idText(companyId))),
      ...periodMatch({ taxYear: year }),
      ...paidWithin({ $lt: endOf(upToPayDay) }),
    })
      .select(`fpsData.${item}`)
      .lean();
    return sumPounds(records.map(({ fpsData }) => fpsData?.[item]));
  };
}

export const getYTDaid = yearToDateOf("empeePenContribnsPaid");
export const getYTDNotPaid = yearToDateOf("empeePenContribnsNotPaid");

/** Includes contributions that earlier payroll software deducted in the same employment and tax year. */
export async function getYTDValues(
  employeeId: AnyId,
  year: number,
  upToPayDay: Day | null = null,
): Promise<PensionYtdValues> {
  const employee = await Employees.findById(employeeId)
    .select("companyId openingYtd starterType")
    .orFail();
  const [paid, notPaid] = await Promise.all([
    getYTDaid(employee, year, upToPayDay),
    getYTDNotPaid(employee, year, upToPayDay),
  ]);
  const applying = upToPayDay
    ? openingYtdFor(employee, upToPayDay)
    : openingForTaxYear(employee, taxYearFromStart(year).end);
  const opening = applying?.taxYearStart === year ? applying : null;
  return {
    empeePenContribnsPaidYTD: addPounds(paid, opening?.pensionPaid),
    empeePenContribnsNotPaidYTD: addPounds(notPaid, opening?.pensionNotPaid),
  };
}

/**
 * Marks a payroll's contribution as reported and returns the year to date; null if the payroll has none. The
 * record keeps its per-payment amounts: storing year totals there would count them twice.
 */
export async function updateFPSDataForPayroll(payrollId: AnyId): Promise<PensionYtdValues | null> {
  const payroll = await Payrolls.findById(payrollId).select("employee payment").lean();
  if (!payroll) throw new Error("Payroll bulunamadı");
  if (!(await PensionContributions.exists({ payroll: payrollId }))) return null;
  const year = taxYearStartOf(payroll) ?? taxYearOf(clock.today()).startYear;
  const values = await getYTDValues(idText(payroll.employee), year);
  await PensionContributions.updateOne(
    { payroll: payrollId },
    { "fpsData.reportedInFPS": true, "fpsData.fpsSubmissionDate": new Date() },
  );
  return values;
}

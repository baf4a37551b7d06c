/** Totals of the benefits that begin in a tax year, per employee or per company. */
import type {
  BenefitsByCategory,
  BenefitTotal,
  CompanyBenefitSummary,
  EmployeeBenefitSummary,
} from "@quorvex/contracts/employeeBenefit";
import { taxYearFromStart } from "@quorvex/rules/calendar/taxCalendar";
import { sumPounds, toPenny } from "@quorvex/rules/money/pounds";
import { idText } from "@quorvex/rules/rti/fieldText";
import { getPriorPayroll } from "../payrollHistory/priorPayrolls.ts";
import { groupBy } from "../../platform/groupBy.ts";
import type { AnyId } from "../../platform/database/recordId.ts";
import {
  type EmployeeBenefit,
  EmployeeBenefits,
} from "../../records/workforce/employeeBenefits.ts";
import { type EmployeeRecord, Employees } from "../../records/workforce/employees.ts";

/**
 * Just what the totals need, so that full records and the company query's narrower selection both
 * fit.
 */
type Entry = Pick<EmployeeBenefit, "category" | "amount">;

/**
 * Amounts go through sumPounds because plain addition leaves binary remainders: 0.1 + 0.2 must
 * come out as 0.3.
 */
function totalOf(benefits: readonly Entry[]): BenefitTotal {
  return { count: benefits.length, total: sumPounds(benefits.map(({ amount }) => amount)) };
}

/**
 * Only categories that occur get a key, so an empty list gives an empty object.
 */
function byCategory(benefits: readonly Entry[]): BenefitsByCategory {
  const categories = groupBy(benefits, ({ category }) => category);
  return Object.fromEntries([...categories].map(([category, own]) => [category, totalOf(own)]));
}

/**
 * The benefits taxed so far in the tax year, in pounds: the latest payroll's year to date. Includes cars,
 * vans, medical cover and figures from earlier software.
 */
export async function payrolledYTD(
  { _id, companyId }: Pick<EmployeeRecord, "_id" | "companyId">,
  taxYear: number,
): Promise<number> {
  // With the year's last day as payment date, the prior payroll is the latest one of that year.
  // Its figure is already cumulative, so nothing is added up here.
  const latest = await getPriorPayroll({
    companyId: idText(companyId),
    employeeId: _id,
    paymentDate: taxYearFromStart(taxYear).end,
  });
  // Without such a payroll the figure is undefined and comes out as 0.
  return toPenny(latest?.figuresToDate?.benefitsTaxedViaPayrollYTD);
}

/**
 * The total comes from the active records and ytd from the payrolls, so the two can differ, as in
 * 50.30 recorded against 120.30 taxed.
 */
export async function getEmployeeSummary(
  employee: Pick<EmployeeRecord, "_id" | "companyId">,
  taxYear: number,
): Promise<EmployeeBenefitSummary> {
  const [ytd, benefits] = await Promise.all([
    payrolledYTD(employee, taxYear),
    EmployeeBenefits.find({ employee: employee._id, taxYear, isActive: true }).lean(),
  ]);
  return { summary: { ...totalOf(benefits), ytd, byCategory: byCategory(benefits) }, benefits };
}

export async function getCompanySummary(
  companyId: AnyId,
  taxYear: number,
): Promise<CompanyBenefitSummary> {
  const benefits = await EmployeeBenefits.find({ company: companyId, taxYear, isActive: true })
    .select("employee category amount")
    .lean();
  // Ids become strings here and in the map of people, since a Map compares ObjectId objects by
  // identity and would find no match.
  const ofEmployee = groupBy(benefits, ({ employee }) => String(employee));
  const people = await Employees.find({ _id: { $in: [...ofEmployee.keys()] } })
    .select("firstName lastName")
    .lean();
  const person = new Map(people.map((employee) => [String(employee._id), employee]));
  const { total: companyTotal, count: totalCount } = totalOf(benefits);
  // An employee whose record isn't found keeps a row with just the id, so the rows still add up to
  // the company's total.
  return {
    companyTotal,
    totalCount,
    byCategory: byCategory(benefits),
    byEmployee: [...ofEmployee].map(([id, own]) => ({
      employee: person.get(id) ?? { _id: id },
      ...totalOf(own),
    })),
  };
}

/**
 * The payslip's page for a payroll that has none stored. The desktop sends the pages once, after it has created
 * the run, so a lost connection or a closed window would leave the employee without a page and a PDF.
 */
import { PAYSLIP_COMPANY_FIELDS, PAYSLIP_PERSON_FIELDS } from "@quorvex/contracts/payRunViews";
import { generatePayslipHtmlString } from "@quorvex/rules/payslip/payslipHtml";
import { codeOf, logFor } from "../../../platform/log.ts";
import type { AnyId } from "../../../platform/database/recordId.ts";
import { Payrolls } from "../../../records/payRuns/payrolls.ts";
import { companyReadModel } from "../../../records/readModels.ts";
import { Employees } from "../../../records/workforce/employees.ts";

function readCompany(companyId: AnyId) {
  return companyReadModel()
    .findById(companyId)
    .select([...PAYSLIP_COMPANY_FIELDS])
    .lean()
    .exec();
}

export type ReadCompany = typeof readCompany;

/** For the payslips of one run: reads their company when the first is drawn, and not again. */
export function readCompanyOnce(): ReadCompany {
  let company: ReturnType<ReadCompany> | undefined;
  return (companyId) => (company ??= readCompany(companyId));
}

/** The same page as the desktop's. It needs no sanitising: the builder escapes every text. */
export async function drawPayslip(
  ids: { payrollId: AnyId; employeeId: AnyId; companyId: AnyId },
  companyOf: ReadCompany = readCompany,
): Promise<string | undefined> {
  const [payroll, employee, company] = await Promise.all([
    Payrolls.findById(ids.payrollId).select("-undo").orFail().lean(),
    Employees.findById(ids.employeeId)
      .select([...PAYSLIP_PERSON_FIELDS])
      .lean(),
    companyOf(ids.companyId),
  ]);
  try {
    return generatePayslipHtmlString({ payroll, employee, company });
  } catch (error) {
    // A malformed older payroll must not keep its run from being published.
    logFor("mobile publish").error(`payroll ${String(ids.payrollId)} not drawn: ${codeOf(error)}`);
    return undefined;
  }
}

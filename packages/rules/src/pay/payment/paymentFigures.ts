/** The figures of a payment as the desktop shows and sends them, and the server compares them. */
import type { PaymentFigures } from "@quorvex/contracts/paymentResult";
import type { PayrollDeductions } from "@quorvex/contracts/payroll";
import { poundsOf, sumPounds } from "../../money/pounds.ts";
import { nonTaxOrNICTotal, payAfterStatDedns } from "../adjustments/paymentItems.ts";
import { employerCost } from "../employerCost.ts";
import type { WorkedPayment } from "./workedPayment.ts";

export function deductionsOf(
  worked: WorkedPayment,
): Required<Omit<PayrollDeductions, "priorYearTax">> {
  const { tax, nic, pension, loans } = worked;
  return {
    incomeTax: tax.tax,
    nino: nic.employee,
    pension: pension.employee?.deducted ?? 0,
    studentLoan: loans.studentLoan,
    pgLoan: loans.pgLoan,
  };
}

/** Gross pay including payrolled benefits. Excludes arrears of the closed tax year. */
function grossSalary({ pay, benefits, payee }: WorkedPayment): number {
  return sumPounds([pay, benefits.taxable, payee.grossAdd]);
}

function netSalary({ netBefore, adjustments }: WorkedPayment): number {
  const { nonTaxOrNIC, fromNetPay, payrollGiving } = adjustments.totals;
  return sumPounds([netBefore, nonTaxOrNIC, -fromNetPay, -payrollGiving]);
}

export function paymentFigures(worked: WorkedPayment): PaymentFigures {
  const { absence, adjustments, arrears, benefits, inputs, nic, payee, pension, taxable } = worked;
  const deductions = deductionsOf(worked);
  const gross = grossSalary(worked);
  const leave = absence.leave?.periods;
  return {
    deductionDetails: { ...deductions, ...(arrears && { arrearsTax: arrears.tax }) },
    calculatedValues: {
      grossSalary: gross,
      netSalary: netSalary(worked),
      employerNIC: nic.employer,
      employerPension: pension.employer,
      totalEmployerCost: employerCost({
        gross,
        prevYearArrears: arrears?.amount,
        employerNIC: nic.employer,
        employerPension: pension.employer,
        class1A: benefits.bik?.class1A.period,
      }),
      totalAdditions: inputs.additionsTotal,
      totalDeductions: sumPounds([...Object.values(deductions), arrears?.tax]),
      sspPeriod: poundsOf(absence.sick?.sspPence ?? 0),
      smpPeriod: leave?.smpPeriod ?? 0,
      sapPeriod: leave?.sapPeriod ?? 0,
      sppPeriod: leave?.sppPeriod ?? 0,
      shPPPeriod: leave?.shPPPeriod ?? 0,
      spbpPeriod: leave?.spbpPeriod ?? 0,
      sncpPeriod: leave?.sncpPeriod ?? 0,
      bikMedicalPeriod: benefits.bik?.medical.period ?? 0,
      itemsSubjectToClass1NIC: sumPounds([benefits.class1Only, adjustments.totals.payrollGiving]),
      nonTaxOrNICPmt: nonTaxOrNICTotal({
        pensionTaxFree: payee.nonTaxAdd,
        lines: adjustments.adjustments?.nonTaxOrNIC,
      }),
      dednsFromNetPay: sumPounds([adjustments.totals.fromNetPay, pension.employee?.notPaid]),
      payAfterStatDedns: payAfterStatDedns({
        taxablePay: taxable,
        taxDeducted: deductions.incomeTax,
        employeeNIC: deductions.nino,
        studentLoan: deductions.studentLoan,
        pgLoan: deductions.pgLoan,
      }),
    },
    benefitsTotalForTaxAndNIC: benefits.totals.all,
    benefitsTotalForNetSalary: benefits.totals.cash,
    benefitsTotalForClass1NIC: benefits.totals.class1,
  };
}

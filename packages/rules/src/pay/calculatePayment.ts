/** Every figure and every refusal of one payment: the desktop shows them, and the server works them out again. */
import type {
  CalculationError,
  PaymentEffects,
  PaymentResult,
} from "@quorvex/contracts/paymentResult";
import type { PayrollCreateRow } from "@quorvex/contracts/payrollCreateRow";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import type { TaxYearRates } from "@quorvex/contracts/taxYearConfig";
import { missingForPay } from "../employment/missingForPay.ts";
import { poundsOf, sumPounds } from "../money/pounds.ts";
import { absencePay } from "./payment/absencePay.ts";
import { coveredPeriods } from "./payment/coveredPeriods.ts";
import { extraPayment } from "./payment/extraPayment.ts";
import { incomeTax } from "./payment/incomeTax.ts";
import { loanRepayments } from "./payment/loanRepayments.ts";
import { nationalInsurance } from "./payment/nationalInsurance.ts";
import { payeePension } from "./payment/payeePension.ts";
import { payInputs } from "./payment/payInputs.ts";
import {
  adjustmentsBesidePay,
  paymentAdjustments,
  paymentArrears,
} from "./payment/paymentAdjustments.ts";
import { paymentBenefits } from "./payment/paymentBenefits.ts";
import { paymentFigures } from "./payment/paymentFigures.ts";
import { paymentSetup } from "./payment/paymentSetup.ts";
import { payrollRecord } from "./payment/payrollRecord.ts";
import { recordErrors } from "./payment/recordRules.ts";
import { refused } from "./payment/refused.ts";
import { workplacePension } from "./payment/workplacePension.ts";
import type { WorkedPayment } from "./payment/workedPayment.ts";
import { yearToDate } from "./payment/yearToDate.ts";

function effectsOf({ setup, benefits, payee, nic }: WorkedPayment): PaymentEffects {
  const { isFinal, starterDecision } = setup;
  const { tcp = [], flex = null } = payee.pending ?? {};
  return {
    isFinal,
    oneTimeBenefitIds: benefits.oneTimeBenefitIds,
    pensionPaymentIds: [...tcp, ...(flex ? [flex] : [])].flatMap(({ _id }) => _id ?? []),
    starterDecision: starterDecision && {
      startDec: starterDecision.startDec,
      usePreviousPay: starterDecision.usePreviousPay,
      taxYearStart: starterDecision.taxYearStart,
    },
    linkedPayrollIds: nic.aggregated?.linkedPayrollIds ?? [],
    ...(nic.isOtherRecordLeftOut && { isOtherRecordLeftOut: true }),
  };
}

export function calculatePayment(
  facts: PayrollCreateRow,
  entry: PayRunEntry,
  rates: TaxYearRates,
): PaymentResult {
  const missing = missingForPay(facts, entry);
  if (missing) return { ok: false, errors: refused("employee", missing) };
  const setup = paymentSetup(facts, entry, rates);
  const periods = coveredPeriods(setup);
  const { extra, errors: extraErrors } = extraPayment(setup);

  // Gross pay.
  const inputs = payInputs(setup, periods);
  const absence = absencePay(setup, inputs, periods);
  const benefits = paymentBenefits(setup, periods);
  const payee = payeePension(setup, absence, benefits);
  const { arrears, errors: arrearsErrors } = paymentArrears(setup, periods);
  const adjustments = paymentAdjustments(entry);
  const { payrollGiving } = adjustments.totals;
  const pay = sumPounds([poundsOf(absence.basicPence + absence.addedPence), inputs.additionsTotal]);

  // Deductions.
  const pension = workplacePension(setup, periods, extra, absence, pay);
  const class1Benefits = [benefits.totals.class1, benefits.class1Only];
  const earnings = sumPounds([pay, ...class1Benefits, arrears?.amount]);
  const nic = nationalInsurance(setup, periods, extra, earnings);
  const loans = loanRepayments(setup, periods, extra, nic, earnings);
  const taxRelief = pension.employee?.taxRelief ?? 0;
  const beforeGiving = sumPounds([pay, payee.taxableAdd, benefits.taxable, -taxRelief]);
  const taxable = sumPounds([beforeGiving, -payrollGiving]);
  const tax = incomeTax(setup, periods, extra, taxable, benefits.inKind);
  const netBefore = sumPounds([
    pay,
    payee.grossAdd,
    benefits.totals.cash,
    arrears?.amount,
    -tax.tax,
    -(arrears?.tax ?? 0),
    -nic.employee,
    -loans.studentLoan,
    -loans.pgLoan,
    -(pension.employee?.deducted ?? 0),
  ]);

  const worked: WorkedPayment = {
    setup,
    periods,
    extra,
    inputs,
    absence,
    benefits,
    payee,
    arrears,
    adjustments,
    pay,
    pension,
    earnings,
    nic,
    loans,
    taxable,
    tax,
    netBefore,
  };
  const toDate = yearToDate(worked);
  const errors: CalculationError[] = [
    ...setup.errors,
    ...periods.errors,
    ...extraErrors,
    ...inputs.errors,
    ...absence.errors,
    ...benefits.errors,
    ...payee.errors,
    ...arrearsErrors,
    ...adjustments.errors,
    ...pension.errors,
    ...nic.errors,
    ...loans.errors,
    ...recordErrors(setup, nic, toDate),
  ];
  // Check the adjustments against the pay only if the figures so far are valid.
  if (errors.length === 0) {
    const before = { taxablePay: beforeGiving, netBefore, nic: nic.employee };
    errors.push(...adjustmentsBesidePay(adjustments, before));
  }
  if (errors.length > 0) {
    return { ok: false, errors, ...(periods.coverage && { coverage: periods.coverage }) };
  }
  const figures = paymentFigures(worked);
  return {
    ok: true,
    figures,
    payroll: payrollRecord(worked, figures, toDate),
    effects: effectsOf(worked),
  };
}

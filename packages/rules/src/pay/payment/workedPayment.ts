/**
 * The results of all calculation steps of one payment. Its figures and payroll record are built from them.
 */
import type { AbsencePay } from "./absencePay.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { ExtraPayment } from "./extraPayment.ts";
import type { TaxOnPayment } from "./incomeTax.ts";
import type { LoanRepayments } from "./loanRepayments.ts";
import type { PaymentNic } from "./nationalInsurance.ts";
import type { PayeePension } from "./payeePension.ts";
import type { PayInputs } from "./payInputs.ts";
import type { PaymentAdjustments, PaymentArrears } from "./paymentAdjustments.ts";
import type { PaymentBenefits } from "./paymentBenefits.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import type { WorkplacePension } from "./workplacePension.ts";

export interface WorkedPayment {
  setup: PaymentSetup;
  periods: CoveredPeriods;
  extra: ExtraPayment | null;
  inputs: PayInputs;
  absence: AbsencePay;
  benefits: PaymentBenefits;
  payee: PayeePension;
  arrears: PaymentArrears["arrears"];
  adjustments: PaymentAdjustments;

  /** Cash pay in pounds: basic pay, extra items, statutory pay. */
  pay: number;
  pension: WorkplacePension;
  /** The earnings for Class 1 NICs. */
  earnings: number;
  nic: PaymentNic;
  loans: LoanRepayments;
  taxable: number;
  tax: TaxOnPayment;
  /** After tax, NICs, loans and pension, before the adjustments. */
  netBefore: number;
}

/** Pension lump sums and flexible payments in a payroll, and the items not allowed for a pension payee. */
import type { StatutoryLeaveType } from "@quorvex/contracts/employee";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { BENEFITS_ITEM } from "../../pensions/pensionErrors.ts";
import {
  pendingFor,
  type PendingPayments,
  pendingPaymentError,
  type PensionAmounts,
  pensionAmounts,
} from "../../pensions/pensionPayments.ts";
import { LEAVE_TYPES } from "../../statutory/leaveTypes.ts";
import type { AbsencePay } from "./absencePay.ts";
import type { PaymentBenefits } from "./paymentBenefits.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface PayeePension extends PensionAmounts {
  pending: PendingPayments | null;
  errors: readonly CalculationError[];
}

const NO_PAYMENTS: PayeePension = {
  taxableAdd: 0,
  nonTaxAdd: 0,
  grossAdd: 0,
  pending: null,
  errors: NO_ERRORS,
};
const LEAVE_NAMES: Readonly<Record<StatutoryLeaveType, string>> = {
  smp: "SMP",
  sap: "SAP",
  spp: "SPP",
  shpp: "ShPP",
  spbp: "SPBP",
  sncp: "SNCP",
};

function itemsNotAllowed({ leave, sick }: AbsencePay, benefits: PaymentBenefits): string[] {
  const leavePaid = LEAVE_TYPES.filter(({ key }) => (leave?.types[key].pence ?? 0) > 0);
  return [
    ...((sick?.sspPence ?? 0) > 0 ? ["SSP"] : []),
    ...leavePaid.map(({ key }) => LEAVE_NAMES[key]),
    ...(benefits.taxable !== 0 || benefits.class1Only !== 0 ? [BENEFITS_ITEM] : []),
  ];
}

export function payeePension(
  { facts, period, isPensionPayee }: PaymentSetup,
  absence: AbsencePay,
  benefits: PaymentBenefits,
): PayeePension {
  const problem = pendingPaymentError(facts, period.taxYear);
  if (problem) return { ...NO_PAYMENTS, errors: refused("pensionPayments", problem.code) };
  if (!isPensionPayee) return NO_PAYMENTS;
  const pending = pendingFor(facts);
  return {
    ...pensionAmounts(pending),
    pending,
    errors: itemsNotAllowed(absence, benefits).map(
      (item) => refused(item, "PENSION_PAYEE_ITEM_NOT_ALLOWED")[0],
    ),
  };
}

/** Payments and deductions outside tax, payroll giving, the strike indicator, and arrears of the closed tax year. */
import type { ClosedYearArrears } from "@quorvex/contracts/closedYearArrears";
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import type { PaymentAdjustments as Adjustments } from "@quorvex/contracts/payroll";
import type { PayRunEntry } from "@quorvex/contracts/payRunEntry";
import {
  isStrikeIndicator,
  type PayBefore,
  validateAdjustments,
} from "../adjustments/adjustmentInput.ts";
import { type AdjustmentTotals, adjustmentTotals } from "../adjustments/paymentItems.ts";
import { sumPounds } from "../../money/pounds.ts";
import { arrearsForPayroll } from "../closedYearArrears.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface PaymentAdjustments {
  /** Null for none. */
  adjustments: Adjustments | null;
  totals: AdjustmentTotals;
  errors: readonly CalculationError[];
}

const NO_TOTALS: AdjustmentTotals = { nonTaxOrNIC: 0, fromNetPay: 0, payrollGiving: 0 };
const NO_ADJUSTMENTS: PaymentAdjustments = {
  adjustments: null,
  totals: NO_TOTALS,
  errors: NO_ERRORS,
};

/** Validates the format only. `adjustmentsBesidePay` checks the amounts against the pay. */
export function paymentAdjustments({
  adjustments: sent,
  onStrike,
}: PayRunEntry): PaymentAdjustments {
  const strike = isStrikeIndicator(onStrike)
    ? NO_ERRORS
    : refused("adjustments", "ON_STRIKE_INVALID");
  if (sent === undefined || sent === null) return { ...NO_ADJUSTMENTS, errors: strike };
  const read = validateAdjustments(sent);
  if (!read.ok) {
    const errors = [...refused("adjustments", read.code, { reason: read.field }), ...strike];
    return { ...NO_ADJUSTMENTS, errors };
  }
  const { adjustments } = read;
  const totals = adjustmentTotals(adjustments);
  const isEmpty = adjustments.nonTaxOrNIC.length + adjustments.fromNetPay.length === 0;
  const isNone = isEmpty && totals.payrollGiving === 0;
  return { adjustments: isNone ? null : adjustments, totals, errors: strike };
}

/**
 * Checks that payroll giving doesn't exceed taxable pay and that net pay isn't negative. Runs even without
 * adjustments, because a director's year-end balancing NICs can exceed the last payment.
 */
export function adjustmentsBesidePay(
  { adjustments, totals }: PaymentAdjustments,
  { netBefore, nic, ...pay }: Required<PayBefore> & { nic: number },
): readonly CalculationError[] {
  const check = validateAdjustments(adjustments, { netBefore, ...pay });
  if (check.ok) return NO_ERRORS;
  const { nonTaxOrNIC, fromNetPay, payrollGiving } = totals;
  const shortfall = sumPounds([-netBefore, -nonTaxOrNIC, fromNetPay, payrollGiving]);
  const isTooSmall = check.code === "ADJ_NET_NEGATIVE" && netBefore < 0;
  return refused("adjustments", check.code, {
    reason: check.field,
    ...(isTooSmall && { nic, shortfall }),
  });
}

export interface PaymentArrears {
  arrears: ClosedYearArrears | null;
  errors: readonly CalculationError[];
}

const NO_ARREARS: PaymentArrears = { arrears: null, errors: NO_ERRORS };

function combinedWith({ pal, isExtra }: PaymentSetup, { count }: CoveredPeriods): string {
  if (pal !== null) return "paymentAfterLeaving";
  if (isExtra) return "supplementary";
  return count > 1 ? "periodsCovered" : "";
}

export function paymentArrears(setup: PaymentSetup, periods: CoveredPeriods): PaymentArrears {
  const { facts, entry, payDay } = setup;
  if (!entry.closedYearArrears) return NO_ARREARS;
  const found = arrearsForPayroll({
    requested: entry.closedYearArrears,
    recent: facts.recentPayrolls,
    payDay,
    taxBandsOf: (label) => facts.arrearsTaxBands[label],
    combination: combinedWith(setup, periods),
  });
  if (found === null) return NO_ARREARS;
  if (!("error" in found)) return { arrears: found, errors: NO_ERRORS };
  const reason = found.with ?? found.taxYear;
  return {
    arrears: null,
    errors: refused("closedYearArrears", found.error, reason ? { reason } : {}),
  };
}

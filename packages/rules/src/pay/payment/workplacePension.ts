/** The workplace pension contributions of a payment, and the tax relief on the employee's. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { addPounds, poundsOf } from "../../money/pounds.ts";
import { contributionsOf } from "../../pensions/paymentContributions.ts";
import { pensionDeduction, type PensionDeduction } from "../../pensions/pensionRelief.ts";
import { dueNow } from "../samePeriod.ts";
import type { AbsencePay } from "./absencePay.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { ExtraPayment } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
import { payMissedOnLeave } from "./payMissedOnLeave.ts";
import { NO_ERRORS, refused } from "./refused.ts";

export interface WorkplacePension {
  /** Null for somebody who isn't in the pension. */
  employee: PensionDeduction | null;
  employer: number;
  errors: readonly CalculationError[];
}

const NO_PENSION: WorkplacePension = { employee: null, employer: 0, errors: NO_ERRORS };

function isMember({ facts, isOffPayroll, isPensionPayee, isAfterDeath }: PaymentSetup): boolean {
  const isOutside = isOffPayroll || isPensionPayee || isAfterDeath;
  return facts.workplacePension === "opt-in" && !isOutside;
}

/**
 * Calculated on cash pay; the employer's on the usual pay while a leave is paid. For an extra payment: due on the period's
 * total, minus earlier contributions.
 */
export function workplacePension(
  setup: PaymentSetup,
  periods: CoveredPeriods,
  extra: ExtraPayment | null,
  absence: AbsencePay,
  pay: number,
): WorkplacePension {
  if (!isMember(setup)) return NO_PENSION;
  const { facts, config, freq, earningsPeriod } = setup;
  const method = facts.pensionReliefEffective;
  if (method === null) {
    const errors = refused("pension", "PENSION_RELIEF_METHOD_REQUIRED");
    return { ...NO_PENSION, errors };
  }
  const earlier = extra?.totals;
  const dueOn = (counted: number) =>
    contributionsOf(
      {
        pay: addPounds(counted, earlier?.pensionEarnings),
        freq,
        employeeRate: facts.employeeRate ?? 0,
        employerRate: facts.employerRate ?? 0,
        periodsCovered: periods.count,
        earningsPeriod,
      },
      config.pensionLimits,
    );
  const { employee } = dueOn(pay);
  const missed = poundsOf(payMissedOnLeave(setup, periods, absence));
  const { employer } = dueOn(addPounds(pay, missed));
  const grossContribution = earlier ? dueNow(employee, earlier.eePensionGross) : employee;
  return {
    employee: pensionDeduction({ grossContribution, method }),
    employer: earlier ? dueNow(employer, earlier.erPension) : employer,
    errors: NO_ERRORS,
  };
}

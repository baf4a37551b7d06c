/** The workplace pension contributions of a payment, and the tax relief on the employee's. */
import type { CalculationError } from "@quorvex/contracts/paymentResult";
import { addPounds } from "../../money/pounds.ts";
import { contributionsOf } from "../../pensions/paymentContributions.ts";
import { pensionDeduction, type PensionDeduction } from "../../pensions/pensionRelief.ts";
import { dueNow } from "../samePeriod.ts";
import type { CoveredPeriods } from "./coveredPeriods.ts";
import type { ExtraPayment } from "./extraPayment.ts";
import type { PaymentSetup } from "./paymentSetup.ts";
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

/** Calculated on cash pay. For an extra payment: due on the period's total, minus earlier contributions. */
export function workplacePension(
  setup: PaymentSetup,
  periods: CoveredPeriods,
  extra: ExtraPayment | null,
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
  const due = contributionsOf(
    {
      pay: addPounds(pay, earlier?.pensionEarnings),
      freq,
      employeeRate: facts.employeeRate ?? 0,
      employerRate: facts.employerRate ?? 0,
      periodsCovered: periods.count,
      earningsPeriod,
    },
    config.pensionLimits,
  );
  const grossContribution = earlier ? dueNow(due.employee, earlier.eePensionGross) : due.employee;
  return {
    employee: pensionDeduction({ grossContribution, method }),
    employer: earlier ? dueNow(due.employer, earlier.erPension) : due.employer,
    errors: NO_ERRORS,
  };
}

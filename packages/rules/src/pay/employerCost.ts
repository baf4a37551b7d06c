/** What payments cost the employer, one by one and over a pay run. */
import type { PayrollBatch } from "@quorvex/contracts/payRun";
import type { Payroll } from "@quorvex/contracts/payroll";
import { poundsOf } from "../money/pounds.ts";
import { pence } from "../hours/hourLinesPence.ts";

function sumPence(amounts: readonly unknown[]): number {
  return amounts.reduce<number>((sum, amount) => sum + (pence(amount) ?? 0), 0);
}

export interface EmployerCostParts {
  /** Payrolled benefits included. */
  gross?: unknown;
  /** Arrears of the closed tax year. */
  prevYearArrears?: unknown;
  employerNIC?: unknown;
  employerPension?: unknown;
  /** On payrolled benefits, where they must go through the payroll. */
  class1A?: unknown;
}

export function employerCost(parts: EmployerCostParts): number {
  const { gross, prevYearArrears, employerNIC, employerPension, class1A } = parts;
  return poundsOf(sumPence([gross, prevYearArrears, employerNIC, employerPension, class1A]));
}

export type BatchTotals = Pick<
  PayrollBatch,
  | "totalGrossAmount"
  | "totalNetAmount"
  | "totalEmployerNIC"
  | "totalEmployerPension"
  | "totalEmployerCost"
>;

type TotalledPayroll = Partial<
  Record<
    keyof Pick<
      Payroll,
      "grossSalary" | "netSalary" | "employerNIC" | "employerPension" | "totalEmployerCost"
    >,
    unknown
  >
>;

/** Over the payrolls as they are stored. */
export function batchTotals(payrolls: readonly TotalledPayroll[] | null | undefined): BatchTotals {
  const total = (field: keyof TotalledPayroll): number =>
    poundsOf(sumPence((payrolls ?? []).map((payroll) => payroll[field])));
  return {
    totalGrossAmount: total("grossSalary"),
    totalNetAmount: total("netSalary"),
    totalEmployerNIC: total("employerNIC"),
    totalEmployerPension: total("employerPension"),
    totalEmployerCost: total("totalEmployerCost"),
  };
}

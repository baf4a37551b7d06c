/** Limits an aggregation refund to the NICs that this employment has paid to date. */
import type { NiLetterBlock } from "@quorvex/contracts/niFigures";
import type { Day } from "@quorvex/contracts/payPeriod";
import type { AggregatedNic } from "./aggregateNic.ts";
import type { Contributions } from "./class1Nic.ts";
import { niLetterOf } from "./niLetters.ts";
import { subtractPounds } from "../money/pounds.ts";

/**
 * The rest of a refund. The company that over-deducted repays it with an extra payment in the same period.
 */
export interface RefundRemainder extends Contributions {
  from: Day;
  to: Day;
}

export interface CappedNic extends Contributions {
  remainder: RefundRemainder | null;
}

function cap(carried: number, paidToDate: number | undefined): number {
  return Math.max(carried, 0 - Math.max(0, paidToDate ?? 0));
}

/** An employment's year-to-date NICs of a letter can't be reported below 0, so a refund stops there. */
export function capToOwnYtd(
  result: AggregatedNic,
  blocks: readonly NiLetterBlock[],
  letter: string | null | undefined,
): CappedNic {
  const block = blocks.find(({ niLetter }) => niLetter === niLetterOf(letter));
  const employee = cap(result.employee, block?.empeeContribnsYTD);
  const employer = cap(result.employer, block?.totalEmpNICYTD);
  const left = {
    employee: subtractPounds(employee, result.employee),
    employer: subtractPounds(employer, result.employer),
  };
  // Directors have no remainder: the next payment at either company uses the year to date and corrects it.
  const { range } = result;
  const isLeft = range !== undefined && (left.employee > 0 || left.employer > 0);
  const remainder = isLeft ? { ...left, from: range.start, to: range.end } : null;
  return { employee, employer, remainder };
}

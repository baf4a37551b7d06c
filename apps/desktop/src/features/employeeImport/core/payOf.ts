/** What a person of the file will be paid in each pay period, for the user to compare with the file. */
import type { NewEmployeeFields } from "@quorvex/contracts/employeeInput";
import type { PayFrequency } from "@quorvex/contracts/payPeriod";
import { normaliseFreq, periodShareOfAnnual } from "@quorvex/rules/calendar/payPeriods";
import { toPenny } from "@quorvex/rules/money/pounds";
import { amountIn, isPaidByHour } from "./readPay.ts";

export interface Pay {
  freq: PayFrequency;
  /** The salary of one pay period, or the rate of an hour. */
  pounds: number;
  isHourly: boolean;
  /** The usual hours of a pay period, if the file has them. */
  hours?: number;
  /** What the file says instead, unless the amount is plainly the same. */
  inFile?: string;
}

type PayFields = Pick<
  NewEmployeeFields,
  "payrollType" | "salaryType" | "fixedSalary" | "hourlyPrice" | "hoursTotal"
>;

/** Undefined while the pay or its frequency is missing. `cell` is where the amount comes from. */
export function payOf(fields: PayFields, cell = ""): Pay | undefined {
  const { payrollType, salaryType, fixedSalary, hourlyPrice, hoursTotal } = fields;
  const freq = normaliseFreq(payrollType);
  const isHourly = isPaidByHour({ salaryType, fixedSalary, hourlyPrice });
  const amount = isHourly ? hourlyPrice : fixedSalary;
  if (!freq || typeof amount !== "number" || amount <= 0) return undefined;
  const pounds = isHourly ? toPenny(amount) : periodShareOfAnnual(amount, freq);
  const written = amountIn(cell);
  const isSame = written === undefined || [pounds, toPenny(amount)].includes(toPenny(written));
  return {
    freq,
    pounds,
    isHourly,
    ...(isHourly && typeof hoursTotal === "number" && { hours: hoursTotal }),
    ...(!isSame && { inFile: cell }),
  };
}

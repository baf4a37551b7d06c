/** An employee's usual basic pay by the record, and what differs from it in a payment. */
import type { Employee } from "@quorvex/contracts/employee";
import type { TypedPay } from "@quorvex/contracts/payroll";
import { normaliseFreq, periodShareOfAnnual } from "../calendar/payPeriods.ts";
import { toPenny } from "../money/pounds.ts";

type PayRecord = Pick<
  Employee,
  "payrollType" | "salaryType" | "fixedSalary" | "hoursTotal" | "hourlyPrice"
>;

export function periodSalaryOf({ fixedSalary, payrollType }: PayRecord): number {
  const freq = normaliseFreq(payrollType);
  return freq === null ? 0 : periodShareOfAnnual(fixedSalary ?? 0, freq);
}

export interface UsualPay {
  salary: number;
  workingHours: number | null;
  hourlyPrice: number | null;
}

/** The record's basic pay for this many periods. */
export function usualPay(record: PayRecord, periods: number): UsualPay {
  return {
    salary: toPenny(periodSalaryOf(record) * periods),
    workingHours: record.hoursTotal ? toPenny(record.hoursTotal * periods) : null,
    hourlyPrice: record.hourlyPrice ?? null,
  };
}

export interface BasicPay {
  isHourly: boolean;
  /** Pounds. */
  salary: number;
  workingHours: number;
  hourlyPrice: number;
  /** The hours and the rate come from imported lines. */
  isImported: boolean;
  /** An extra payment: the record has no usual pay for it. */
  isExtra: boolean;
}

function typedPartOf(record: PayRecord, usual: UsualPay, pay: BasicPay): TypedPay {
  const { isHourly, salary, workingHours, hourlyPrice, isImported, isExtra } = pay;
  const isOtherKind = (record.salaryType === "hourly") !== isHourly;
  if (!isHourly) {
    const isUsual = salary === (isExtra ? 0 : usual.salary);
    return isUsual && !isOtherKind ? {} : { salary };
  }
  const usualHours = isExtra ? 0 : (usual.workingHours ?? 0);
  const all = isImported || isOtherKind;
  return {
    ...((all || workingHours !== usualHours) && { workingHours }),
    ...((all || hourlyPrice !== toPenny(usual.hourlyPrice ?? 0)) && { hourlyPrice }),
  };
}

export function typedPayOf(record: PayRecord, usual: UsualPay, pay: BasicPay): TypedPay {
  const typed = typedPartOf(record, usual, pay);
  if (Object.keys(typed).length === 0) return typed;
  return record.salaryType === "hourly"
    ? { ...typed, usualRate: toPenny(record.hourlyPrice ?? 0) }
    : { ...typed, usualSalary: toPenny(periodSalaryOf(record)) };
}

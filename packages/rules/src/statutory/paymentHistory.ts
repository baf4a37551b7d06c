/** The payments that average weekly earnings are worked on. */
import type { Day, PayFrequency } from "@quorvex/contracts/payPeriod";
import type { Payroll, PayrollPayment } from "@quorvex/contracts/payroll";
import { toYmd } from "../calendar/days.ts";
import { penceOf } from "../money/pounds.ts";

export interface PaymentInHistory {
  payday: Day;
  /** Class 1 NI earnings; taxable pay would be lower by a pension under a net pay arrangement. */
  niablePence: number;
  /** An extra payment in a period that was already paid. Its payday doesn't count as a normal payday. */
  extra: boolean;
  freq: PayFrequency | null;
  /** How many pay periods it paid, when more than one. */
  periodsCovered?: number;
}

/** The fields that are read from a stored payroll. */
export interface HistoryPayroll extends Partial<Pick<Payroll, "grossSalary">> {
  NIlettersAndValues?: Partial<Payroll["NIlettersAndValues"]>;
  payment?: Partial<
    Pick<
      PayrollPayment,
      | "paymentDate"
      | "payFreq"
      | "periodsCovered"
      | "supplementary"
      | "inPeriod"
      | "leaverOnly"
      | "ytdCorrection"
    >
  >;
}

/**
 * Older payrolls have no `inPeriod`, and the oldest have no NI earnings either, so fall back to gross pay.
 */
function niEarnings({ payment, NIlettersAndValues, grossSalary }: HistoryPayroll): number {
  const ofLetter = NIlettersAndValues?.grossEarningsForNICsInPd ?? 0;
  return payment?.inPeriod?.nicEarnings ?? (ofLetter > 0 ? ofLetter : (grossSalary ?? 0));
}

/**
 * The real payments among an employee's payrolls; the caller passes only payrolls of runs that count. Skips
 * closed-year corrections (they repeat a payday) and leaver-only reports (they pay nothing), because both
 * would be mistaken for a normal payday.
 */
export function paymentHistory(payrolls: readonly HistoryPayroll[]): PaymentInHistory[] {
  return payrolls.flatMap((payroll) => {
    const { payment = {} } = payroll;
    const payday = toYmd(payment.paymentDate);
    if (payday === null || payment.leaverOnly || payment.ytdCorrection?.reason) return [];
    return [
      {
        payday,
        niablePence: penceOf(niEarnings(payroll)),
        extra: payment.supplementary === true,
        freq: payment.payFreq ?? null,
        periodsCovered: payment.periodsCovered ?? 1,
      },
    ];
  });
}
